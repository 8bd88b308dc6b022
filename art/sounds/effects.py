"""All sounds of the game, sorted by scheme: how each is generated, and its loudness relative to the others."""
from functools import partial

import numpy as np

from kit.chance import between
from sounds.music import battle_theme, fanfare, hall_theme, lost_theme, march_theme, ting_theme, village_theme, won_theme
from sounds.names import VARIANTS, variants
from sounds.synth import (band, blown, drummed, fading, growled, hiss, in_valley, looped, mixed, seconds,
                          struck, whoosh, wind, wrapped)


def wood(size=1., length=.35):
    """A knock on wood: larger pieces sound deeper."""
    return struck(length, ((190 / size, 1, .16), (430 / size, .7, .10), (910 / size, .4, .06), (1500 / size, .2, .04)),
                  .5)


def iron(size=1., length=.9, ring=1.):
    return struck(length, ((760 / size, .5, .5 * ring), (1870 / size, 1, .7 * ring), (3120 / size, .8, .5 * ring),
                           (4630 / size, .5, .35 * ring), (6900 / size, .3, .2 * ring)), .9)


def coins(count):
    return mixed(.9, *((i * .07 + between(0, .03), between(.5, 1), iron(.42 + between(-.05, .05), .4, .35))
                       for i in range(count)))


def crack(length=.5, size=1.):
    """Breaking boards."""
    return mixed(length + .3, *((between(0, length * .5), between(.3, 1), wood(size * between(.6, 1.4), .25))
                                for _ in range(9)),
                 (0, .5, band(hiss(length), 400, 5000) * fading(length, .001, length * .6)))


def step():
    """Heel and toe in grass."""
    low = between(450, 1500)
    blades = [(start, between(.5, 1),
               band(hiss(.16), low, low * between(2.5, 5)) * fading(.16, .006, between(.06, .14)))
              for start in (0, between(.03, .08))]
    return mixed(.26, *blades, (0, .3, drummed(.16, between(60, 85), .1)))


def step_in_snow():
    """A step in snow, which creaks and gives way."""
    grains = ((between(0, .15), between(.2, 1), burst(between(1400, 3200), 7500, between(.008, .02)))
              for _ in range(26))
    return mixed(.3, *grains, (.02, .5, band(hiss(.2), 500, 1400) * fading(.2, .04, .15)),
                 (.05, .25, drummed(.16, between(60, 80), .1)))


def step_on_stone():
    """Heel and toe, with a little sand between them."""
    tone = between(480, 640)
    knocks = [(start, strength, struck(.12, ((tone * size, 1, .05), (tone * size * 2.7, .6, .03)), .8))
              for start, strength, size in ((0, 1, 1), (between(.06, .09), .5, 1.3))]
    return mixed(.26, *knocks, (.02, .25, burst(2500, 7000, .1)), (0, .25, drummed(.12, between(80, 100), .2)))


def fire(length=6.):
    sparks = ((between(0, length), between(.1, .9), band(hiss(.02), 1200, 9000) * fading(.02, .0005, .01))
              for _ in range(int(length * 14)))
    return looped(mixed(length, (0, .25, wind(length, 90, 700)), *sparks))


def sea(length=9.):
    """While a wave runs out, one farther away breaks."""
    t = seconds(length)
    waves = sum(strength * band(hiss(length), 200 + 300 * i, 900 + 1500 * i) *
                (.5 + .5 * np.sin(2 * np.pi * (t / length * 2 + i * .13 + start))) ** 2
                for start, strength in ((0, 1), (.5, .6)) for i in range(3))
    return looped(waves + .25 * wind(length, 80, 500))


def surf(length=15.):
    """The open sea: each wave breaks on rocks with a boom, and foam runs back."""
    def wave():
        return mixed(6.5, (0, 4, band(hiss(3.), 45, 170) * fading(3., .3, 2.4)),
                     (.3, .5, band(hiss(6.), 1200, 7000) * fading(6., .8, 4.5)))
    waves = ((start + between(0, 1), between(.7, 1), wave()) for start in (0, 5, 10))
    return wrapped(mixed(length + 6.5, (0, .15, wind(length, 200, 2000)), *waves), length)


def quay(length=11.):
    """Water that hits walls and hulls, with creaking planks and ropes."""
    slaps = ((between(0, length), between(.2, 1), splash(between(.15, .35), between(260, 480))) for _ in range(34))
    creaks = ((between(0, length), between(.2, .5), growled(between(.5, 1.1), between(38, 62), (310, 760), .4))
              for _ in range(5))
    knocks = ((between(0, length), between(.1, .3), wood(between(1.4, 2.2), .25)) for _ in range(5))
    return wrapped(mixed(length + 1.2, (0, .15, wind(length, 200, 900)), *slaps, *creaks, *knocks), length)


def under_ice(length=13.):
    """A frozen fjord: water below the ice, grinding floes, and sometimes a long crack."""
    def floe():
        return struck(.4, ((between(210, 330), 1, .15), (between(480, 640), .6, .1)), .3)

    def long_crack():
        t = seconds(.7)
        pitch = 170 + between(1100, 1900) * np.exp(-t * 13)
        return in_valley(np.sin(2 * np.pi * np.cumsum(pitch) / 44100) * np.exp(-t * 7), 1.6, .5)
    parts = [(between(0, length), between(low, high), sound()) for sound, count, low, high in (
        (floe, 16, .1, .5), (shard, 12, .04, .16), (long_crack, 4, .3, .6)) for _ in range(count)]
    return wrapped(mixed(length + 2.4, (0, .8, wind(length, 70, 260, .3)), *parts), length)


def pond(length=12.):
    """A pond at night: nearly still water, drops from the trees, and frogs."""
    def drop():
        t = seconds(.14)
        return np.sin(2 * np.pi * np.cumsum(between(620, 1200) * (1 + t * 5)) / 44100) * np.exp(-t * 32)

    def frog():
        tone = between(95, 135)
        return mixed(.7, *((i * .16, 1, growled(.12, tone, (560, 1350), .5)) for i in range(int(between(2, 4.9)))))
    drops = ((between(0, length), between(.1, .6), drop()) for _ in range(18))
    frogs = ((between(0, length), between(.1, .4), frog()) for _ in range(7))
    return wrapped(mixed(length + .8, (0, .5, wind(length, 180, 800, .5)), *drops, *frogs), length)


def cry(top, length=.45):
    """A bird."""
    t = seconds(length)
    return np.sin(2 * np.pi * np.cumsum(top * (.72 + .28 * np.sin(np.pi * (t / length) ** .6))) /
                  44100) * np.sin(np.pi * t / length) ** .7


def shard():
    """Breaking ice."""
    tone = between(1900, 4800)
    return struck(.3, ((tone, 1, .2), (tone * 1.52, .6, .1)), .7)


def splash(length, low):
    return mixed(length, (0, 1, band(hiss(length * .8), low, 3600) * fading(length * .8, .02, length * .4)),
                 (.05, .4, drummed(.12, 150, .1)))


def chirp():
    """A small bird that calls three or four times."""
    tone, times = between(3200, 4600), int(between(3, 5.9))
    return mixed(times * .13 + .1, *((i * .13, 1, cry(tone * between(.96, 1.05), .09)) for i in range(times)))


def birds(length=26.):
    """Gulls over the bay now and then, and small birds in the trees."""
    calls = [(start + i * between(.4, .6), strength, cry(between(1400, 1700))) for start, strength in
             ((2., 1), (13., .6), (20., .8)) for i in range(int(between(2, 4.9)))]
    return looped(in_valley(mixed(length, *calls, *((between(0, length - 1), between(.1, .3), chirp())
                                                    for _ in range(13))), 1.4, .4))


def crowd(length=11.):
    """People who talk and drink, a fire, and the dishes on their tables."""
    voices = (((i + between(0, 1)) / 14, between(.2, .7), growled(  # somebody is always talking
        between(.12, .34), between(95, 190), (between(420, 720), between(1000, 1500)), .1))
              for i in range(int(length * 14)))
    things = ((between(0, length), between(.1, .35), wood(between(.6, 1.1), .2)) for _ in range(int(length * 1.2)))
    return wrapped(in_valley(band(mixed(length + .5, *voices, *things), 140, 3000), .6, .3), length)


def at_work(stroke, beat, length=9.6):
    """The tools of several workers."""
    parts = [(start + between(0, .05), strength, stroke()) for first, strength in ((0, 1), (beat * .37, .5))
             for start in np.arange(first, length, beat * (1 if strength == 1 else 1.6))]
    return wrapped(mixed(length + 1, *parts), length) + .5 * fire(length + 1)


def swish(length, low, high):
    """The swing of a weapon, which is loudest when it arrives. Its start is the "swing" marker in clips.xml."""
    return whoosh(length, low, high, .135 / length)


def hit(material, weight=1.):
    return mixed(.7, (0, weight, drummed(.3, 80, .6)), (0, .8, material))


# The targets of hits can be distinguished without any bass: shields knock, gates rattle, other wood splinters, and
# bodies have no tone at all.


def burst(low, high, length):
    """Noise that starts immediately."""
    return band(hiss(length), low, high) * fading(length, .0005, length * .7)


def shield():
    tone = between(560, 800)
    return mixed(.4, (0, .3, drummed(.2, 105, .4)),
                 (0, 1, struck(.35, ((tone, 1, .16), (tone * 1.53, .7, .12), (tone * 2.2, .35, .07)), .6)))


def gate():
    size = between(.85, 1.2)
    chains = ((between(.05, .3), between(.08, .2), iron(between(1., 1.6), .15, .2)) for _ in range(5))
    return mixed(.8, (0, .5, drummed(.35, 66 / size, .5)), *chains, (0, 1, struck(
        .6, ((165 / size, .5, .4), (350 / size, 1, .34), (470 / size, .7, .28), (615 / size, .4, .2)), .5)))


def splinters():
    chips = ((between(.015, .16), between(.2, .5), burst(between(1200, 2500), 7000, .03)) for _ in range(6))
    return mixed(.4, (0, .3, drummed(.2, 100, .4)), (0, 1, wood(between(.45, .65), .2)),
                 (0, 1.2, burst(900, 4500, .1)), *chips)


def cut():
    """A blade cuts through leather and what is below it."""
    return mixed(.4, (0, .3, drummed(.2, between(95, 125), .5)),
                 (0, 1.4, burst(between(260, 420), between(700, 1500), .14)),
                 (.004, between(.4, .9), band(hiss(.2), between(2200, 3600), 8500) * fading(.2, .02, .16)))


def chop():
    """Breaking bones."""
    bones = ((between(.004, .07), between(.6, 1.6), burst(between(700, 1900), 4000, .025)) for _ in range(4))
    return mixed(.45, (0, .4, drummed(.28, between(72, 95), .7)),
                 (0, 3, burst(between(240, 380), between(550, 1000), .2)), *bones)


def stab():
    """A blade goes in, and out again."""
    return mixed(.4, (0, .25, drummed(.15, between(115, 150), .4)),
                 (0, 1.8, burst(between(500, 900), between(1500, 2600), .07)),
                 (between(.07, .1), .5, band(hiss(.16), 1500, between(3000, 5000)) * fading(.16, .05, .14)))


def thud():
    return mixed(.4, (0, .3, drummed(.28, between(85, 120), .5)),
                 (0, 3, burst(between(300, 450), between(600, 1000), .16)))


def hurt(low, high, *vowel):
    """A cry of pain, at a pitch between these two."""
    return growled(between(.2, .42), between(low, high), [formant * between(1, 1.35) for formant in vowel])


def death(low, high, *vowel):
    cry_out = growled(between(.5, .8), between(low, high), [formant * between(1, 1.2) for formant in vowel])
    return mixed(1., (0, 1, cry_out), (.55, .5, drummed(.4, 60, .6)))


def robbery(*others):
    """A robbery, heard through the wall of the house: everything in it is turned over. It ends when the robber
    leaves."""
    things = lambda: crack(.25, .7), lambda: wood(between(.7, 1.6)), lambda: coins(3)
    return band(mixed(9., *(((i + between(0, .9)) * .35, between(.4, 1), things[i % 3]()) for i in range(24)), *others),
                120, 2600)


def horn_call(*notes):
    return fanfare(" ".join(notes))


def alarm(strokes):
    return in_valley(mixed(2., *((i * .24, 1, iron(1.3, 1.1)) for i in range(strokes))), 1.2, .25)


def shimmer(*tones):
    """Runes: a sequence of glassy tones."""
    return in_valley(mixed(.9, *((i * .06, .7,
                                  struck(.7, ((tone, 1, .6), (tone * 2.01, .4, .4), (tone * 3.02, .2, .2)), .05))
                                 for i, tone in enumerate(tones))), .9, .4)


def thunder():
    t = seconds(2.2)
    return in_valley(mixed(2.4, (0, 1, band(hiss(2.2), 40, 900) * np.exp(-t * 2.4) * (1 + .5 * np.sin(t * 31))),
                           (0, .8, iron(1.6)),
                           (0, 1, drummed(1.2, 58))), 1.6, .4)


SCHEMES = dict(
    interface=dict(
        title_theme=(village_theme, -17),
        click=(lambda: wood(.55, .12), -24), back=(lambda: wood(.8, .14), -25), tab=(lambda: wood(.45, .10), -27),
        toggle=(lambda: mixed(.2, (0, 1, wood(.5, .1)), (.06, .7, wood(.4, .1))), -26),
        panel_open=(lambda: mixed(.5, (0, .8, whoosh(.3, 300, 1400)), (.2, 1, wood(1.2))), -24),
        panel_close=(lambda: mixed(.45, (0, .8, whoosh(.25, 1200, 300)), (.16, .8, wood(1.5))), -26),
        buy_money=(lambda: coins(7), -21),
        chest_bursts=(lambda: mixed(2., *((t, .8, wood(1.3, .2)) for t in (0, .08, .17)), (.3, .7, whoosh(.35, 300, 1600)),
                                    (.55, .8, wood(1.8)), (.45, .7, coins(6)), (.5, 1, shimmer(659, 880, 1319, 1760))), -20),
        reward=(lambda: mixed(1.4, (0, .8, coins(5)), (.2, 1, shimmer(880, 1175, 1568))), -20),
        level_up=(lambda: horn_call("D3", "1", "F3", "1", "A3", "1", "D4", "3"), -19),
        counting_up=(lambda: mixed(2.3, *((i * .1, .3 + i / 30, struck(.16, ((440 * 1.045 ** i, 1, .1),
                                                                              (880 * 1.045 ** i, .3, .06)), 0))
                                          for i in range(21))), -30),
        error=(lambda: drummed(.3, 110, .2), -24),
        dice=(lambda: mixed(.9, *((t, 1 - t, wood(between(.35, .55), .08)) for t in (0, .14, .25, .4, .48, .7))), -23),
        message=(lambda: shimmer(1175, 1568), -25), countdown=(lambda: drummed(.4, 74), -21),
        work_done=(lambda: mixed(.9, (0, 1, iron(1.1)), (.16, .7, iron(.9))), -22),
        gh_hire_character=(lambda: mixed(1.8, (0, .6, drummed(.4, 74)), (.1, 1, horn_call("D3", "1", "A3", "2"))), -21)),
    player_village=dict(
        village_theme=(village_theme, -15), village_sea=(sea, -33),
        smith_hammer=(lambda: mixed(1., (0, 1, iron(1.15, .9)), (0, .5, drummed(.2, 120))), -24),
        village_birds=(birds, -35), village_fire=(fire, -33),
        great_hall_theme=(hall_theme, -18), great_hall=(crowd, -32), ting_theme=(ting_theme, -17),
        smithy=(lambda: at_work(lambda: mixed(1., (0, 1, iron(between(1.05, 1.25), .9)), (0, .5, drummed(.2, 120))),
                                1.2), -28),
        carpenters=(lambda: at_work(lambda: wood(between(.9, 1.3)), .6), -30),
        shrine=(lambda: looped(mixed(12., (0, .3, wind(12., 90, 600)), *((between(0, 10), between(.2, .6),
                                                                          shimmer(tone))
                                                                        for tone in (587, 784, 880, 1175)))), -36),
        glyph_done=(lambda: shimmer(880, 1175, 1760, 2349), -23),
        rune_dust=(lambda: mixed(1.6, (0, 1, band(hiss(1.5), 2500, 9000) * fading(1.5, .2, .9)),
                                 (.1, .4, shimmer(1760, 2349))), -30),
        premium_bought=(lambda: mixed(2.6, (0, .8, coins(9)), (.3, 1, horn_call("D3", "1", "A3", "1", "D4", "3"))),
                        -19),
        shrine_runes=(lambda: shimmer(587, 880, 1175, 1760), -25),
        shrine_work=(lambda: looped(mixed(6., (0, 1, blown(6, 73, .2, 0, .004)), (0, .5, blown(6, 110, .1, 0, .005)))),
                     -33),
        chest_open=(lambda: mixed(1.2, (0, 1, wood(1.4)), (.18, .8, coins(5))), -22),
        building_done=(lambda: mixed(2.2, (0, .7, crack(.3, .8)), (.3, 1, horn_call("D3", "1", "A3", "2"))), -21)),
    battle_common=dict(
        battle_horn=(lambda: in_valley(mixed(2.8, (0, 1, blown(2.6, 98, .9)), (.05, .6, blown(2.5, 147, .7))), 2., .5),
                     -20),
        won_theme=(won_theme, -14), lost_theme=(lost_theme, -14),
        # Attacks
        swing_light=(lambda: swish(between(.2, .25), between(750, 1050), between(3600, 4900)), -27),
        swing_heavy=(lambda: swish(between(.3, .38), between(280, 420), between(2000, 2700)), -26),
        swing_spear=(lambda: swish(between(.18, .21), between(1200, 1600), between(4600, 5800)), -28),
        hit_sword=(cut, -20), hit_axe=(chop, -19), hit_spear=(stab, -20), hit_blunt=(thud, -20),
        hit_wood=(splinters, -20), hit_iron=(lambda: hit(iron(between(.9, 1.1), .6, .5), .6), -20),
        block_wood=(shield, -19),
        block_metal=(lambda: hit(iron(between(1.1, 1.4), .8, .8), .4), -19),
        throw=(lambda: whoosh(.4, between(450, 550), between(2300, 2900), .4), -26),
        javelin_hit=(lambda: mixed(.6, (0, 1, stab()),
                                   (.01, .25, struck(.5, ((between(270, 340), 1, .5), (131, .5, .4)), 0))), -21),
        # Characters
        step_water=(lambda: splash(.3, between(450, 900)), -31),
        hurt_man=(lambda: hurt(125, 200, 620, 1100), -24), death_man=(lambda: death(105, 135, 480, 950), -20),
        hurt_giant=(lambda: hurt(78, 118, 480, 880), -24), death_giant=(lambda: death(66, 86, 380, 800), -20),
        hurt_woman=(lambda: hurt(250, 390, 820, 1500), -24), death_woman=(lambda: death(215, 275, 680, 1350), -20),
        landing=(lambda: mixed(.5, (0, .8, drummed(.3, between(80, 100), .8)),
                               (0, 1, band(hiss(.4), 180, between(1500, 2400)) * fading(.4))), -24),
        stunned=(lambda: mixed(.9, (0, .8, iron(2.2, .8, .9)), (0, .6, drummed(.4, 90))), -24),
        spirits=(lambda: in_valley(mixed(1.6, (0, 1, blown(1.4, 392, .2, -.1, .02)), (0, .5, shimmer(1568, 2093)),
                                         (.15, .8, blown(1.3, 523, .2, -.1, .02))), 1.4, .5), -28),
        dive=(lambda: mixed(1., (0, 1, whoosh(.9, 110, 800, .3)),
                            (.1, .3, band(hiss(.7), 90, 900) * fading(.7, .2))), -30),
        valkyrie=(lambda: shimmer(1047, 1319, 1568, 2093), -31),
        # Ships, houses and other objects
        fire_start=(lambda: mixed(1.2, (0, 1, whoosh(.9, 120, 1200, .25)), (.2, .3, fire(3.)[:44100])), -22),
        ship_burning=(fire, -22), fireplace=(fire, -28), torch_burning=(fire, -31),
        ship_sinking=(lambda: in_valley(mixed(3.4, (0, 1, crack(1.2, 1.6)), (.5, .8, whoosh(2.6, 90, 700, .3)),
                                              (1., .5, blown(1.8, 82, .4, -.1))), 1.4, .3), -15),
        gate_hit=(gate, -20),
        gate_broken=(lambda: in_valley(crack(1., 1.9), 1.2, .3), -17),
        gate_open=(lambda: mixed(1.6, (0, .6, struck(1.2, ((140, 1, .9), (210, .5, .7)),
                                                     0) * (1 + np.sin(seconds(1.2) * 90))), (1.2, 1, wood(2.4))), -20),
        jar_broken=(lambda: mixed(.7, (0, .7, wood(.7, .15)), *((between(.01, .2), between(.3, .8), shard())
                                                                for _ in range(7))), -21),
        barrel_broken=(lambda: crack(.4, .9), -21),
        door_broken=(lambda: mixed(.9, (0, 1, hit(wood(1.8), 1.)), (.05, .8, crack(.4, 1.1))), -19),
        robbery=(robbery, -20),
        robbery_fight=(lambda: robbery(*((between(.3, 7), 2.5, growled(between(.3, .7), between(120, 200)))
                                         for _ in range(6))), -19),
        torch_lit=(lambda: whoosh(.5, 200, 1500, .3), -25),
        # Loot
        key_found=(lambda: mixed(.9, (0, .7, iron(.5, .5, .4)), (.12, 1, shimmer(1175, 1760))), -21),
        loot=(lambda: coins(6), -22), grail=(lambda: shimmer(784, 1175, 1568, 2349), -20),
        hammer_thunder=(thunder, -20),
        # Enemies' torches come close to the ships, and have arrived at level 0: the watchman rings a bell more and more
        # often.
        **{f"alarm_{zone}": (lambda zone=zone: alarm(4 - zone), -20 - 2 * zone) for zone in range(4)},
        score=(lambda: mixed(1.2, *((start, 1, drummed(.7, 66, .5)) for start in (0, .22)), (.22, .3, iron(1.6))), -21),
        # Abilities
        ability_ready=(lambda: shimmer(880, 1320), -25), whirl=(lambda: swish(.42, 400, between(2300, 2900)), -25),
        war_cry=(lambda: in_valley(mixed(1.2, (0, 1, growled(1., 150, (700, 1150, 2500))),
                                         (.01, .7, growled(1., 112, (560, 1050)))), 1.2, .35), -20),
        healed=(lambda: shimmer(523, 659, 784, 1047), -24),
        finishing_blow=(lambda: in_valley(mixed(1.9, (0, 1.2, drummed(1.3, 44, 1.)), (0, 1, chop()), (0, .7, iron(.45, 1., .5)),
                                                (.03, .5, blown(1.5, 73, .9, -.15))), 2.2, .55), -13),
        fire_blow=(lambda: mixed(1.3, (0, .7, drummed(.6, 70, .8)), (0, 1, whoosh(1.1, 140, 1700, .15))), -19),
        ice_blow=(lambda: in_valley(mixed(.9, (0, .8, drummed(.3, 90)), *((between(0, .2), between(.3, .8), shard())
                                                                        for _ in range(7))), .7, .3), -20),
        lightning=(lambda: in_valley(mixed(1.2, (0, 1, band(hiss(.9), 300, 7000) * fading(.9, .001, .35)),
                                           (.02, .8, drummed(.8, 64, .9))), 1.2, .35), -18),
        venom=(lambda: mixed(.8, (0, 1, band(hiss(.7), 2600, 7500) * fading(.7, .05, .5)),
                             (0, .5, growled(.5, 70))), -22),
        fear_scream=(lambda: in_valley(mixed(1.4, (0, 1, growled(1.2, 260, (900, 1900, 3100), .5)),
                                             (.02, .8, growled(1.2, 174, (760, 1500), .5))), 1.5, .45), -20),
        vanish=(lambda: mixed(.9, (0, 1, whoosh(.7, 1800, 240, .2)), (.1, .3, shimmer(784, 622))), -25),
        quick=(lambda: swish(.45, between(270, 340), between(3700, 4600)), -25),
        shield_up=(lambda: mixed(1., (0, 1, iron(1.5, .8, .7)), (.03, .6, wood(1.7))), -21),
        hawk_cry=(lambda: in_valley(mixed(1., (0, 1, cry(2500, .5)), (.42, .6, cry(2300, .4))), 1.2, .4), -26),
        charge_step=(lambda: mixed(.4, (0, .8, drummed(.25, between(70, 115), .6)), (0, .5, step()),
                                   (between(0, .05), between(.3, .7), iron(between(.6, 1.3), .2, .2))), -28)),
    # The music of each arena, its water, its wind (the range of pitches, and the gusts), and its ground.
    **{f"battle_{arena}": {f"{arena}_theme": (theme, -16), f"{arena}_sea": (water, -30),
                           f"{arena}_wind": (lambda air=air: looped(wind(9., *air)), -33), "step": (ground, -32)}
       for arena, theme, water, air, ground in (
           ("breendalen", battle_theme, sea, (120, 800), step),
           ("lindisfarne", partial(march_theme, "lindisfarne"), surf, (180, 1200), step),
           ("nemeton", partial(march_theme, "nemeton"), pond, (90, 500, .2), step),
           ("paris", partial(march_theme, "paris"), quay, (140, 700, .2), step_on_stone),
           ("trollheim", partial(march_theme, "trollheim"), under_ice, (240, 1600, .6), step_in_snow))})

# A short call for each message of the announcer, until there are voice recordings. It is the same in all languages.
# Calls that are good for the player's team rise, and bad ones fall.
CALLS = dict(
    WelcomeToLocation="D3 2 G3 1 A3 3", PrepareForBattle="D2 2 D2 1 A2 3",
    BattleBegins="D3 .5 D3 .5 D3 1 A3 1 F3 1 A3 3",
    BattleTimeLeft="A3 1 A3 1", BattleTimeLeft_last="A3 .5 A3 .5 A3 .5 A3 1.5", DominationTimeLeft="G3 1 G3 1 G3 1",
    BattleResult="G3 1 A3 1 G3 3", BattleResult_won="D3 1 F3 1 A3 1 D4 4", BattleResult_lost="A3 1 F3 1 D3 1 A2 4",
    # Ships and places
    DrakkarBurned="D3 1 A3 1 C4 3", DrakkarBurned_own="D3 1 C3 1 A2 3", DrakkarProtected="A2 1 D3 2",
    DrakkarsUnderAttack="D3 1 D3 1 G3 1 D3 1",
    ControlPointCaptured="G3 1 C4 2", ControlPointCaptured_enemy="G3 1 D3 2",
    TeamDomination="F3 1 A3 1 C4 1 F4 3", TeamDomination_enemy="F4 1 C4 1 A3 1 F3 3", GatesOpened="D3 1 F3 1 G3 2",
    # Fights
    FirstBlood="A3 1 F3 1 D3 2", KillStreak="D3 1 F3 2", KillStreak_3="D3 1 F3 1 A3 2",
    KillStreak_5="D3 1 F3 1 A3 1 C4 3",
    DeathStreak="A2 1 F2 1 D2 2", PlayerAvenged="D3 1 A3 1 A3 2", CharacterSaved="F3 1 A3 2",
    FlawlessNeutralGore="D3 1 G3 1 C4 2",
    KnightKilled="F3 1 D3 1 A3 2", KnightKilled_enemy="F3 1 D3 1 A2 2", BuildingRobberyEscape="F3 1 G3 1 C4 2",
    TorchDropped="C3 1 E3 1", TorchDropped_own="E3 1 C3 1", TorchInterrupted="D3 1 E3 1",
    TorchInterrupted_own="E3 1 D3 1",
    # Loot
    KeyFound="C4 1 D4 2", GrailDropped="A3 1 E3 2", LootingSpree="A3 1 C4 1 A3 1 C4 2", ThorHammerSpawned="G2 2 G3 2",
    ThorHammerPickedUp="G2 1 D3 1 G3 3", ThorHammerPickedUp_enemy="G3 1 D3 1 G2 3",
    # Players who leave and return
    SessionStateChanged="G3 1 F3 1", SessionStateChanged_back="F3 1 G3 1", SurrenderStateChanged="A3 1 G3 1 E3 2")
SCHEMES["battle_narration"] = {f"narration_{name}": (lambda notes=notes: fanfare(notes), -21)
                               for name, notes in CALLS.items()}


def voice(pitch, *syllables, vowel=(620, 1100), roughness=.2):
    """`syllables` are (second, length, pitch relative to the first one)."""
    return mixed(max(start + length for start, length, _ in syllables) + .05, *(
        (start, 1, growled(length, pitch * height, vowel, roughness)) for start, length, height in syllables))


def laughter(pitch, count=5, pace=.15, vowel=(760, 1250)):
    return voice(pitch, *((i * pace, pace * .8, 1.15 - .05 * i) for i in range(count)), vowel=vowel)


def strokes(material, *starts):
    return mixed(max(starts) + .9, *((start, 1, material()) for start in starts))


# The sounds of emotes.
EMOTES = dict(
    laugh=lambda: laughter(175), cry=lambda: voice(330, (0, .35, 1.1), (.42, .25, 1), (.7, .5, .85), vowel=(520, 1700)),
    evil=lambda: laughter(92, 4, .24, (560, 950)),
    cool=lambda: mixed(.9, *((i * .13, 1, shimmer(tone)[:30000]) for i, tone in enumerate((587, 784)))),
    bad=lambda: voice(118, (0, .3, 1.2), (.3, .5, .8), vowel=(420, 850), roughness=.5),
    beer=lambda: mixed(1.1, (0, 1, wood(1.4)), (.03, .5, splash(.4, 500)), (.3, .8, laughter(140, 3))),
    crazy=lambda: laughter(330, 7, .09, (820, 1900)),
    facepalm=lambda: mixed(1., (0, 1, thud()), (.25, .5, growled(.6, 110, (480, 900)))),
    berserk=lambda: growled(.9, 145, (780, 1250), .6),
    raven=lambda: voice(410, (0, .22, 1), (.3, .28, .95), vowel=(1150, 2300), roughness=.7),
    hel=lambda: mixed(1.3, (0, 1, blown(1.2, 147, .2, -.1, .02)), (.1, .3, shimmer(784, 740, 698))),
    ragnarok=lambda: mixed(1.4, (0, 1, thunder()), (.1, .7, whoosh(1.1, 120, 1200, .3))),
    jotunheim=lambda: mixed(1.1, (0, 1, growled(.9, 68, (420, 820), .4)), (.2, .4, shard()), (.5, .3, shard())),
    strider=lambda: mixed(.8, (0, 1, whoosh(.3, 700, 4200, .7)), (.28, .8, wood(.8))),
    berserkerrest=lambda: mixed(1.5, (0, 1, growled(.7, 62, (300, 720), .7)), (.8, .12, cry(900, .5))),
    thorfishing=lambda: mixed(1.1, (0, 1, splash(.5, 300)), (.35, .5, laughter(125, 3, .17))),
    trollsecret=lambda: band(hiss(.8), 2300, 7000) * fading(.8, .08, .9),
    dwarfdungeon=lambda: strokes(lambda: iron(.8, .5, .5), 0, .28, .56),
    jormungand=lambda: mixed(1., (0, 1, band(hiss(.8), 3500, 9000) * fading(.8, .15, .8)), (.3, .6, splash(.5, 250))),
    axemanstrength=lambda: mixed(.9, (0, .6, drummed(.5, 70)), (.05, 1, growled(.7, 105, (600, 1000), .4))),
    ymirstomp=lambda: mixed(1.1, (0, 1, drummed(.9, 46, .9)), *((between(.02, .3), .3, shard()) for _ in range(5))),
    longhike=lambda: mixed(1.5, *((i * .25, 1, step()) for i in range(4)), (.95, .3, growled(.5, 115))),
    surtforge=lambda: mixed(1.3, (0, 1, iron(1.5, .9)), (.45, 1, iron(1.4, .8)), (.1, .5, whoosh(1., 140, 1400, .3))),
    valkyriesfly=lambda: mixed(1.1, (0, .8, blown(.4, 392)), (.3, 1, blown(.7, 587)), (0, .4, whoosh(1., 250, 1500))),
    yggdrasilroots=lambda: mixed(1., (0, .7, crack(.5, 1.7)), (.2, .3, band(hiss(.7), 2500, 7000) * fading(.7, .3))),
    whirlofblades=lambda: mixed(1., *((i * .2, 1, whoosh(.25, 500, 3400)) for i in range(3)), (.6, .5, iron(.6, .4))),
    feastofaces=lambda: mixed(1.1, (0, .8, crack(.15, .5)), (.2, .8, crack(.15, .5)), (.5, .7, laughter(150, 3))),
    ratatoskmessage=lambda: mixed(1., (0, .8, chirp()), (.4, .4, band(hiss(.3), 1800, 6000) * fading(.3))),
    fenrirshunger=lambda: voice(230, (0, .25, .7), (.2, .9, 1.25), vowel=(430, 820), roughness=.15),
    druidsgrove=lambda: mixed(1.3, (0, .7, chirp()), (.2, .5, shimmer(659, 988))),
    evilamongshadows=lambda: mixed(1.1, (0, .6, whoosh(1., 900, 180, .3)), (.2, 1, laughter(70, 3, .25, (480, 800)))),
    fafnirsrebirth=lambda: mixed(1.3, (0, 1, growled(.9, 88, (700, 1500), .7)), (.3, .8, whoosh(1., 150, 1700, .2))),
    utgardexpedition=lambda: mixed(1.2, (0, .5, wind(1.1, 300, 1400) * fading(1.1, .2)),
                                   *((.1 + i * .07, .5, wood(.35, .08)) for i in range(12))),
    baldursmessage=lambda: shimmer(523, 784, 1047, 1319), dwarventreasure=lambda: coins(10))
SCHEMES["battle_common"] |= {f"emote_{name}": (sound, -24) for name, sound in EMOTES.items()}
SCHEMES = {scheme: {variant: row for name, row in sounds.items()
                    for variant in (variants(name) if name in VARIANTS else [name])}
           for scheme, sounds in SCHEMES.items()}
