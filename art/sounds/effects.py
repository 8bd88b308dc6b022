"""Generates all sounds of the game, sorted by scheme, and defines their loudness relative to each other."""
from functools import partial

import numpy as np

from kit.rng import uniform
from sounds.music import (battle_theme, fanfare, hall_theme, lost_theme, march_theme, ting_theme, village_theme,
                          won_theme)
from sounds.names import VARIANTS, variants
from sounds.synth import (add_reverb, band_filter, crossfade_loop, decay_envelope, drum, horn, mix, modal_hit, noise,
                          seconds, vocal, whoosh, wind, wrap_tail)


def wood(size=1., length=.35):
    """A knock on wood: larger pieces sound deeper."""
    return modal_hit(length, ((190 / size, 1, .16), (430 / size, .7, .10), (910 / size, .4, .06),
                              (1500 / size, .2, .04)),
                     .5)


def iron(size=1., length=.9, ring=1.):
    return modal_hit(length, ((760 / size, .5, .5 * ring), (1870 / size, 1, .7 * ring), (3120 / size, .8, .5 * ring),
                              (4630 / size, .5, .35 * ring), (6900 / size, .3, .2 * ring)), .9)


def coins(count):
    return mix(.9, *((i * .07 + uniform(0, .03), uniform(.5, 1), iron(.42 + uniform(-.05, .05), .4, .35))
                     for i in range(count)))


def crack(length=.5, size=1.):
    """Breaking boards."""
    return mix(length + .3, *((uniform(0, length * .5), uniform(.3, 1), wood(size * uniform(.6, 1.4), .25))
                              for _ in range(9)),
               (0, .5, band_filter(noise(length), 400, 5000) * decay_envelope(length, .001, length * .6)))


def step():
    """Heel and toe in grass."""
    low = uniform(450, 1500)
    blades = [(start, uniform(.5, 1),
               band_filter(noise(.16), low, low * uniform(2.5, 5)) * decay_envelope(.16, .006, uniform(.06, .14)))
              for start in (0, uniform(.03, .08))]
    return mix(.26, *blades, (0, .3, drum(.16, uniform(60, 85), .1)))


def step_in_snow():
    """A step in snow, which creaks and gives way."""
    grains = ((uniform(0, .15), uniform(.2, 1), noise_burst(uniform(1400, 3200), 7500, uniform(.008, .02)))
              for _ in range(26))
    return mix(.3, *grains, (.02, .5, band_filter(noise(.2), 500, 1400) * decay_envelope(.2, .04, .15)),
               (.05, .25, drum(.16, uniform(60, 80), .1)))


def step_on_stone():
    """Heel and toe, with a little sand between them."""
    tone = uniform(480, 640)
    knocks = [(start, strength, modal_hit(.12, ((tone * size, 1, .05), (tone * size * 2.7, .6, .03)), .8))
              for start, strength, size in ((0, 1, 1), (uniform(.06, .09), .5, 1.3))]
    return mix(.26, *knocks, (.02, .25, noise_burst(2500, 7000, .1)), (0, .25, drum(.12, uniform(80, 100), .2)))


def fire(length=6.):
    sparks = ((uniform(0, length), uniform(.1, .9),
               band_filter(noise(.02), 1200, 9000) * decay_envelope(.02, .0005, .01)) for _ in range(int(length * 14)))
    return crossfade_loop(mix(length, (0, .25, wind(length, 90, 700)), *sparks))


def sea(length=9.):
    """While one wave runs out, another breaks farther away."""
    t = seconds(length)
    waves = sum(strength * band_filter(noise(length), 200 + 300 * i, 900 + 1500 * i) *
                (.5 + .5 * np.sin(2 * np.pi * (t / length * 2 + i * .13 + start))) ** 2
                for start, strength in ((0, 1), (.5, .6)) for i in range(3))
    return crossfade_loop(waves + .25 * wind(length, 80, 500))


def surf(length=15.):
    """The open sea: each wave breaks on rocks with a boom, and foam runs back."""
    def wave():
        return mix(6.5, (0, 4, band_filter(noise(3.), 45, 170) * decay_envelope(3., .3, 2.4)),
                   (.3, .5, band_filter(noise(6.), 1200, 7000) * decay_envelope(6., .8, 4.5)))
    waves = ((start + uniform(0, 1), uniform(.7, 1), wave()) for start in (0, 5, 10))
    return wrap_tail(mix(length + 6.5, (0, .15, wind(length, 200, 2000)), *waves), length)


def quay(length=11.):
    """Water that hits walls and hulls, with creaking planks and ropes."""
    slaps = ((uniform(0, length), uniform(.2, 1), splash(uniform(.15, .35), uniform(260, 480))) for _ in range(34))
    creaks = ((uniform(0, length), uniform(.2, .5), vocal(uniform(.5, 1.1), uniform(38, 62), (310, 760), .4))
              for _ in range(5))
    knocks = ((uniform(0, length), uniform(.1, .3), wood(uniform(1.4, 2.2), .25)) for _ in range(5))
    return wrap_tail(mix(length + 1.2, (0, .15, wind(length, 200, 900)), *slaps, *creaks, *knocks), length)


def under_ice(length=13.):
    """A frozen fjord: water below the ice, grinding floes, and sometimes a long crack."""
    def floe():
        return modal_hit(.4, ((uniform(210, 330), 1, .15), (uniform(480, 640), .6, .1)), .3)

    def long_crack():
        t = seconds(.7)
        pitch = 170 + uniform(1100, 1900) * np.exp(-t * 13)
        return add_reverb(np.sin(2 * np.pi * np.cumsum(pitch) / 44100) * np.exp(-t * 7), 1.6, .5)
    parts = [(uniform(0, length), uniform(low, high), sound()) for sound, count, low, high in (
        (floe, 16, .1, .5), (shard, 12, .04, .16), (long_crack, 4, .3, .6)) for _ in range(count)]
    return wrap_tail(mix(length + 2.4, (0, .8, wind(length, 70, 260, .3)), *parts), length)


def pond(length=12.):
    """A pond at night: nearly still water, drops from the trees, and frogs."""
    def drop():
        t = seconds(.14)
        return np.sin(2 * np.pi * np.cumsum(uniform(620, 1200) * (1 + t * 5)) / 44100) * np.exp(-t * 32)

    def frog():
        tone = uniform(95, 135)
        return mix(.7, *((i * .16, 1, vocal(.12, tone, (560, 1350), .5)) for i in range(int(uniform(2, 4.9)))))
    drops = ((uniform(0, length), uniform(.1, .6), drop()) for _ in range(18))
    frogs = ((uniform(0, length), uniform(.1, .4), frog()) for _ in range(7))
    return wrap_tail(mix(length + .8, (0, .5, wind(length, 180, 800, .5)), *drops, *frogs), length)


def cry(top, length=.45):
    """A bird."""
    t = seconds(length)
    return np.sin(2 * np.pi * np.cumsum(top * (.72 + .28 * np.sin(np.pi * (t / length) ** .6))) /
                  44100) * np.sin(np.pi * t / length) ** .7


def shard():
    """Breaking ice."""
    tone = uniform(1900, 4800)
    return modal_hit(.3, ((tone, 1, .2), (tone * 1.52, .6, .1)), .7)


def splash(length, low):
    return mix(length,
               (0, 1, band_filter(noise(length * .8), low, 3600) * decay_envelope(length * .8, .02, length * .4)),
               (.05, .4, drum(.12, 150, .1)))


def chirp():
    """A small bird that calls three to five times."""
    tone, times = uniform(3200, 4600), int(uniform(3, 5.9))
    return mix(times * .13 + .1, *((i * .13, 1, cry(tone * uniform(.96, 1.05), .09)) for i in range(times)))


def birds(length=26.):
    """Gulls over the bay now and then, and small birds in the trees."""
    calls = [(start + i * uniform(.4, .6), strength, cry(uniform(1400, 1700))) for start, strength in
             ((2., 1), (13., .6), (20., .8)) for i in range(int(uniform(2, 4.9)))]
    return crossfade_loop(add_reverb(mix(length, *calls, *((uniform(0, length - 1), uniform(.1, .3), chirp())
                                                           for _ in range(13))), 1.4, .4))


def crowd(length=11.):
    """People who talk and drink, and the dishes on their tables."""
    voices = (((i + uniform(0, 1)) / 14, uniform(.2, .7), vocal(  # somebody is always talking
        uniform(.12, .34), uniform(95, 190), (uniform(420, 720), uniform(1000, 1500)), .1))
              for i in range(int(length * 14)))
    things = ((uniform(0, length), uniform(.1, .35), wood(uniform(.6, 1.1), .2)) for _ in range(int(length * 1.2)))
    return wrap_tail(add_reverb(band_filter(mix(length + .5, *voices, *things), 140, 3000), .6, .3), length)


def at_work(stroke, beat, length=9.6):
    """The tools of several workers, next to a fire."""
    parts = [(start + uniform(0, .05), strength, stroke()) for first, strength in ((0, 1), (beat * .37, .5))
             for start in np.arange(first, length, beat * (1 if strength == 1 else 1.6))]
    return wrap_tail(mix(length + 1, *parts), length) + .5 * fire(length + 1)  # fire returns a second less


def swish(length, low, high):
    """The swing of a weapon. It starts at the "swing" marker in clips.xml, and is loudest when the weapon hits."""
    return whoosh(length, low, high, .135 / length)


def hit(material, weight=1.):
    return mix(.7, (0, weight, drum(.3, 80, .6)), (0, .8, material))


# The targets of hits can be distinguished without any bass: shields knock, gates rattle, other wood splinters, and
# bodies have no tone at all.


def noise_burst(low, high, length):
    """Noise that starts immediately."""
    return band_filter(noise(length), low, high) * decay_envelope(length, .0005, length * .7)


def shield():
    tone = uniform(560, 800)
    return mix(.4, (0, .3, drum(.2, 105, .4)),
               (0, 1, modal_hit(.35, ((tone, 1, .16), (tone * 1.53, .7, .12), (tone * 2.2, .35, .07)), .6)))


def gate():
    size = uniform(.85, 1.2)
    chains = ((uniform(.05, .3), uniform(.08, .2), iron(uniform(1., 1.6), .15, .2)) for _ in range(5))
    return mix(.8, (0, .5, drum(.35, 66 / size, .5)), *chains, (0, 1, modal_hit(
        .6, ((165 / size, .5, .4), (350 / size, 1, .34), (470 / size, .7, .28), (615 / size, .4, .2)), .5)))


def splinters():
    chips = ((uniform(.015, .16), uniform(.2, .5), noise_burst(uniform(1200, 2500), 7000, .03)) for _ in range(6))
    return mix(.4, (0, .3, drum(.2, 100, .4)), (0, 1, wood(uniform(.45, .65), .2)),
               (0, 1.2, noise_burst(900, 4500, .1)), *chips)


def cut():
    """A blade cuts through leather and what is below it."""
    return mix(
        .4, (0, .3, drum(.2, uniform(95, 125), .5)), (0, 1.4, noise_burst(uniform(260, 420), uniform(700, 1500), .14)),
        (.004, uniform(.4, .9), band_filter(noise(.2), uniform(2200, 3600), 8500) * decay_envelope(.2, .02, .16)))


def chop():
    """Breaking bones."""
    bones = ((uniform(.004, .07), uniform(.6, 1.6), noise_burst(uniform(700, 1900), 4000, .025)) for _ in range(4))
    return mix(.45, (0, .4, drum(.28, uniform(72, 95), .7)),
               (0, 3, noise_burst(uniform(240, 380), uniform(550, 1000), .2)), *bones)


def stab():
    """A blade goes in, and out again."""
    return mix(.4, (0, .25, drum(.15, uniform(115, 150), .4)),
               (0, 1.8, noise_burst(uniform(500, 900), uniform(1500, 2600), .07)),
               (uniform(.07, .1), .5,
                band_filter(noise(.16), 1500, uniform(3000, 5000)) * decay_envelope(.16, .05, .14)))


def thud():
    return mix(.4, (0, .3, drum(.28, uniform(85, 120), .5)),
               (0, 3, noise_burst(uniform(300, 450), uniform(600, 1000), .16)))


def hurt(low, high, *vowel):
    """A cry of pain, at a pitch between these two."""
    return vocal(uniform(.2, .42), uniform(low, high), [formant * uniform(1, 1.35) for formant in vowel])


def death(low, high, *vowel):
    cry_out = vocal(uniform(.5, .8), uniform(low, high), [formant * uniform(1, 1.2) for formant in vowel])
    return mix(1., (0, 1, cry_out), (.55, .5, drum(.4, 60, .6)))


def robbery(*extra_parts):
    """A robbery, heard through the wall of the house: everything in it is turned over. The game stops the sound
    when the robber leaves."""
    things = (lambda: crack(.25, .7), lambda: wood(uniform(.7, 1.6)), lambda: coins(3))
    return band_filter(mix(9., *(((i + uniform(0, .9)) * .35, uniform(.4, 1), things[i % 3]()) for i in range(24)),
                           *extra_parts),
                       120, 2600)


def horn_call(*notes):
    return fanfare(" ".join(notes))


def alarm(strokes):
    return add_reverb(mix(2., *((i * .24, 1, iron(2.6, 1.1)) for i in range(strokes))), 1.2, .25)


def shimmer(*tones):
    """Runes: a sequence of glassy tones."""
    return add_reverb(mix(.9, *((i * .06, .7,
                                 modal_hit(.7, ((tone, 1, .6), (tone * 2.01, .4, .4), (tone * 3.02, .2, .2)), .05))
                                for i, tone in enumerate(tones))), .9, .4)


def thunder():
    t = seconds(2.2)
    return add_reverb(mix(2.4, (0, 1, band_filter(noise(2.2), 40, 900) * np.exp(-t * 2.4) * (1 + .5 * np.sin(t * 31))),
                          (0, .8, iron(1.6)),
                          (0, 1, drum(1.2, 58))), 1.6, .4)


# A scheme's sounds are loaded together. Each has a function that generates it, and a loudness in decibels.
SCHEMES = dict(
    interface=dict(
        title_theme=(village_theme, -17),
        click=(lambda: wood(.55, .12), -24), back=(lambda: wood(.8, .14), -25), tab=(lambda: wood(.45, .10), -27),
        toggle=(lambda: mix(.2, (0, 1, wood(.5, .1)), (.06, .7, wood(.4, .1))), -26),
        panel_open=(lambda: mix(.5, (0, .8, whoosh(.3, 300, 1400)), (.2, 1, wood(1.2))), -24),
        panel_close=(lambda: mix(.45, (0, .8, whoosh(.25, 1200, 300)), (.16, .8, wood(1.5))), -26),
        buy_money=(lambda: coins(7), -21),
        chest_bursts=(lambda: mix(2., *((t, .8, wood(1.3, .2)) for t in (0, .08, .17)),
                                  (.3, .7, whoosh(.35, 300, 1600)),
                                  (.55, .8, wood(1.8)), (.45, .7, coins(6)), (.5, 1, shimmer(659, 880, 1319, 1760))),
                      -20),
        reward=(lambda: mix(1.4, (0, .8, coins(5)), (.2, 1, shimmer(880, 1175, 1568))), -20),
        level_up=(lambda: horn_call("D3", "1", "F3", "1", "A3", "1", "D4", "3"), -19),
        counting_up=(lambda: mix(2.3, *((i * .1, .3 + i / 30, modal_hit(.16, ((440 * 1.045 ** i, 1, .1),
                                                                              (880 * 1.045 ** i, .3, .06)), 0))
                                        for i in range(21))), -30),
        error=(lambda: drum(.3, 110, .2), -24),
        dice=(lambda: mix(.9, *((t, 1 - t, wood(uniform(.35, .55), .08)) for t in (0, .14, .25, .4, .48, .7))), -23),
        message=(lambda: shimmer(1175, 1568), -25), countdown=(lambda: drum(.4, 74), -21),
        work_done=(lambda: mix(.9, (0, 1, iron(1.1)), (.16, .7, iron(.9))), -22),
        gh_hire_character=(lambda: mix(1.8, (0, .6, drum(.4, 74)), (.1, 1, horn_call("D3", "1", "A3", "2"))), -21)),
    player_village=dict(
        village_theme=(village_theme, -15), village_sea=(sea, -33),
        smith_hammer=(lambda: mix(1., (0, 1, iron(1.15, .9)), (0, .5, drum(.2, 120))), -24),
        village_birds=(birds, -35), village_fire=(fire, -33),
        great_hall_theme=(hall_theme, -18), great_hall=(crowd, -32), ting_theme=(ting_theme, -17),
        smithy=(lambda: at_work(lambda: mix(1., (0, 1, iron(uniform(1.05, 1.25), .9)), (0, .5, drum(.2, 120))),
                                1.2), -28),
        carpenters=(lambda: at_work(lambda: wood(uniform(.9, 1.3)), .6), -30),
        shrine=(lambda: crossfade_loop(mix(12., (0, .3, wind(12., 90, 600)), *((uniform(0, 10), uniform(.2, .6),
                                                                                shimmer(tone))
                                                                               for tone in (587, 784, 880, 1175)))),
                -36),
        glyph_done=(lambda: shimmer(880, 1175, 1760, 2349), -23),
        rune_dust=(lambda: mix(1.6, (0, 1, band_filter(noise(1.5), 2500, 9000) * decay_envelope(1.5, .2, .9)),
                               (.1, .4, shimmer(1760, 2349))), -30),
        premium_bought=(lambda: mix(2.6, (0, .8, coins(9)), (.3, 1, horn_call("D3", "1", "A3", "1", "D4", "3"))),
                        -19),
        shrine_runes=(lambda: shimmer(587, 880, 1175, 1760), -25),
        shrine_work=(lambda: crossfade_loop(mix(6., (0, 1, horn(6, 73, .2, 0, .004)),
                                                (0, .5, horn(6, 110, .1, 0, .005)))),
                     -33),
        chest_open=(lambda: mix(1.2, (0, 1, wood(1.4)), (.18, .8, coins(5))), -22),
        building_done=(lambda: mix(2.2, (0, .7, crack(.3, .8)), (.3, 1, horn_call("D3", "1", "A3", "2"))), -21)),
    battle_common=dict(
        battle_horn=(lambda: add_reverb(mix(2.8, (0, 1, horn(2.6, 98, .9)), (.05, .6, horn(2.5, 147, .7))), 2., .5),
                     -20),
        won_theme=(won_theme, -14), lost_theme=(lost_theme, -14),
        # Attacks
        swing_light=(lambda: swish(uniform(.2, .25), uniform(750, 1050), uniform(3600, 4900)), -27),
        swing_heavy=(lambda: swish(uniform(.3, .38), uniform(280, 420), uniform(2000, 2700)), -26),
        swing_spear=(lambda: swish(uniform(.18, .21), uniform(1200, 1600), uniform(4600, 5800)), -28),
        hit_sword=(cut, -20), hit_axe=(chop, -19), hit_spear=(stab, -20), hit_blunt=(thud, -20),
        hit_wood=(splinters, -20), hit_iron=(lambda: hit(iron(uniform(.9, 1.1), .6, .5), .6), -20),
        block_wood=(shield, -19),
        block_metal=(lambda: hit(iron(uniform(1.1, 1.4), .8, .8), .4), -19),
        throw=(lambda: whoosh(.4, uniform(450, 550), uniform(2300, 2900), .4), -26),
        javelin_hit=(lambda: mix(.6, (0, 1, stab()),
                                 (.01, .25, modal_hit(.5, ((uniform(270, 340), 1, .5), (131, .5, .4)), 0))), -21),
        # Characters
        step_water=(lambda: splash(.3, uniform(450, 900)), -31),
        hurt_man=(lambda: hurt(125, 200, 620, 1100), -24), death_man=(lambda: death(105, 135, 480, 950), -20),
        hurt_giant=(lambda: hurt(78, 118, 480, 880), -24), death_giant=(lambda: death(66, 86, 380, 800), -20),
        hurt_woman=(lambda: hurt(250, 390, 820, 1500), -24), death_woman=(lambda: death(215, 275, 680, 1350), -20),
        landing=(lambda: mix(.5, (0, .8, drum(.3, uniform(80, 100), .8)),
                             (0, 1, band_filter(noise(.4), 180, uniform(1500, 2400)) * decay_envelope(.4))), -24),
        stunned=(lambda: mix(.9, (0, .8, iron(2.2, .8, .9)), (0, .6, drum(.4, 90))), -24),
        spirits=(lambda: add_reverb(mix(1.6, (0, 1, horn(1.4, 392, .2, -.1, .02)), (0, .5, shimmer(1568, 2093)),
                                        (.15, .8, horn(1.3, 523, .2, -.1, .02))), 1.4, .5), -28),
        dive=(lambda: mix(1., (0, 1, whoosh(.9, 110, 800, .3)),
                          (.1, .3, band_filter(noise(.7), 90, 900) * decay_envelope(.7, .2))), -30),
        valkyrie=(lambda: shimmer(1047, 1319, 1568, 2093), -31),
        # Ships, houses and other objects
        fire_start=(lambda: mix(1.2, (0, 1, whoosh(.9, 120, 1200, .25)), (.2, .3, fire(3.)[:44100])), -22),
        ship_burning=(fire, -22), fireplace=(fire, -28), torch_burning=(fire, -31),
        ship_sinking=(lambda: add_reverb(mix(3.4, (0, 1, crack(1.2, 1.6)), (.5, .8, whoosh(2.6, 90, 700, .3)),
                                             (1., .5, horn(1.8, 82, .4, -.1))), 1.4, .3), -15),
        gate_hit=(gate, -20),
        gate_broken=(lambda: add_reverb(crack(1., 1.9), 1.2, .3), -17),
        gate_open=(lambda: mix(1.6, (0, .6, modal_hit(1.2, ((140, 1, .9), (210, .5, .7)),
                                                      0) * (1 + np.sin(seconds(1.2) * 90))), (1.2, 1, wood(2.4))), -20),
        jar_broken=(lambda: mix(.7, (0, .7, wood(.7, .15)), *((uniform(.01, .2), uniform(.3, .8), shard())
                                                              for _ in range(7))), -21),
        barrel_broken=(lambda: crack(.4, .9), -21),
        door_broken=(lambda: mix(.9, (0, 1, hit(wood(1.8), 1.)), (.05, .8, crack(.4, 1.1))), -19),
        robbery=(robbery, -20),
        robbery_fight=(lambda: robbery(*((uniform(.3, 7), 2.5, vocal(uniform(.3, .7), uniform(120, 200)))
                                         for _ in range(6))), -19),
        torch_lit=(lambda: whoosh(.5, 200, 1500, .3), -25),
        # Loot
        key_found=(lambda: mix(.9, (0, .7, iron(.5, .5, .4)), (.12, 1, shimmer(1175, 1760))), -21),
        loot=(lambda: coins(6), -22), grail=(lambda: shimmer(784, 1175, 1568, 2349), -20),
        hammer_thunder=(thunder, -20),
        # The closer the enemies' torches are to the ships, the more often the watchman rings a bell. In zone 0, the
        # torches have arrived.
        **{f"alarm_{zone}": (lambda zone=zone: alarm(4 - zone), -20 - 2 * zone) for zone in range(4)},
        score=(lambda: mix(1.2, *((start, 1, drum(.7, 66, .5)) for start in (0, .22)), (.22, .3, iron(1.6))), -21),
        # Abilities
        ability_ready=(lambda: shimmer(880, 1320), -25), whirl=(lambda: swish(.42, 400, uniform(2300, 2900)), -25),
        war_cry=(lambda: add_reverb(mix(1.2, (0, 1, vocal(1., 150, (700, 1150, 2500))),
                                        (.01, .7, vocal(1., 112, (560, 1050)))), 1.2, .35), -20),
        healed=(lambda: shimmer(523, 659, 784, 1047), -24),
        finishing_blow=(lambda: add_reverb(mix(1.9, (0, 1.2, drum(1.3, 44, 1.)), (0, 1, chop()),
                                               (0, .7, iron(.45, 1., .5)),
                                               (.03, .5, horn(1.5, 73, .9, -.15))), 2.2, .55), -13),
        fire_blow=(lambda: mix(1.3, (0, .7, drum(.6, 70, .8)), (0, 1, whoosh(1.1, 140, 1700, .15))), -19),
        ice_blow=(lambda: add_reverb(mix(.9, (0, .8, drum(.3, 90)), *((uniform(0, .2), uniform(.3, .8), shard())
                                                                      for _ in range(7))), .7, .3), -20),
        lightning=(lambda: add_reverb(mix(1.2, (0, 1, band_filter(noise(.9), 300, 7000) * decay_envelope(.9, .001,
                                                                                                         .35)),
                                          (.02, .8, drum(.8, 64, .9))), 1.2, .35), -18),
        venom=(lambda: mix(.8, (0, 1, band_filter(noise(.7), 2600, 7500) * decay_envelope(.7, .05, .5)),
                           (0, .5, vocal(.5, 70))), -22),
        fear_scream=(lambda: add_reverb(mix(1.4, (0, 1, vocal(1.2, 260, (900, 1900, 3100), .5)),
                                            (.02, .8, vocal(1.2, 174, (760, 1500), .5))), 1.5, .45), -20),
        vanish=(lambda: mix(.9, (0, 1, whoosh(.7, 1800, 240, .2)), (.1, .3, shimmer(784, 622))), -25),
        quick=(lambda: swish(.45, uniform(270, 340), uniform(3700, 4600)), -25),
        shield_up=(lambda: mix(1., (0, 1, iron(1.5, .8, .7)), (.03, .6, wood(1.7))), -21),
        hawk_cry=(lambda: add_reverb(mix(1., (0, 1, cry(2500, .5)), (.42, .6, cry(2300, .4))), 1.2, .4), -26),
        charge_step=(lambda: mix(.4, (0, .8, drum(.25, uniform(70, 115), .6)), (0, .5, step()),
                                 (uniform(0, .05), uniform(.3, .7), iron(uniform(.6, 1.3), .2, .2))), -28)),
    # The music of each arena, its water, its wind (the range of pitches, and the gusts), and its ground.
    **{f"battle_{arena}": {f"{arena}_theme": (theme, -16), f"{arena}_sea": (water, -30),
                           f"{arena}_wind": (lambda air=air: crossfade_loop(wind(9., *air)), -33),
                           "step": (ground, -32)}
       for arena, theme, water, air, ground in (
           ("breendalen", battle_theme, sea, (120, 800), step),
           ("lindisfarne", partial(march_theme, "lindisfarne"), surf, (180, 1200), step),
           ("nemeton", partial(march_theme, "nemeton"), pond, (90, 500, .2), step),
           ("paris", partial(march_theme, "paris"), quay, (140, 700, .2), step_on_stone),
           ("trollheim", partial(march_theme, "trollheim"), under_ice, (240, 1600, .6), step_in_snow))})

# A short call for each message of the announcer, until there are voice recordings. It is the same in all languages.
# The notes rise if the news is good for the player's team, and fall if it is bad.
CALLS = dict(
    WelcomeToLocation="D3 2 G3 1 A3 3",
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
    """`syllables` are (start, length, factor for `pitch`)."""
    return mix(max(start + length for start, length, _ in syllables) + .05, *(
        (start, 1, vocal(length, pitch * height, vowel, roughness)) for start, length, height in syllables))


def laughter(pitch, count=5, pace=.15, vowel=(760, 1250)):
    return voice(pitch, *((i * pace, pace * .8, 1.15 - .05 * i) for i in range(count)), vowel=vowel)


def strokes(material, *starts):
    return mix(max(starts) + .9, *((start, 1, material()) for start in starts))


# The sounds of emotes.
EMOTES = dict(
    laugh=lambda: laughter(175), cry=lambda: voice(330, (0, .35, 1.1), (.42, .25, 1), (.7, .5, .85), vowel=(520, 1700)),
    evil=lambda: laughter(92, 4, .24, (560, 950)),
    cool=lambda: mix(.9, *((i * .13, 1, shimmer(tone)[:30000]) for i, tone in enumerate((587, 784)))),
    bad=lambda: voice(118, (0, .3, 1.2), (.3, .5, .8), vowel=(420, 850), roughness=.5),
    beer=lambda: mix(1.1, (0, 1, wood(1.4)), (.03, .5, splash(.4, 500)), (.3, .8, laughter(140, 3))),
    crazy=lambda: laughter(330, 7, .09, (820, 1900)),
    facepalm=lambda: mix(1., (0, 1, thud()), (.25, .5, vocal(.6, 110, (480, 900)))),
    berserk=lambda: vocal(.9, 145, (780, 1250), .6),
    raven=lambda: voice(410, (0, .22, 1), (.3, .28, .95), vowel=(1150, 2300), roughness=.7),
    hel=lambda: mix(1.3, (0, 1, horn(1.2, 147, .2, -.1, .02)), (.1, .3, shimmer(784, 740, 698))),
    ragnarok=lambda: mix(1.4, (0, 1, thunder()), (.1, .7, whoosh(1.1, 120, 1200, .3))),
    jotunheim=lambda: mix(1.1, (0, 1, vocal(.9, 68, (420, 820), .4)), (.2, .4, shard()), (.5, .3, shard())),
    strider=lambda: mix(.8, (0, 1, whoosh(.3, 700, 4200, .7)), (.28, .8, wood(.8))),
    berserkerrest=lambda: mix(1.5, (0, 1, vocal(.7, 62, (300, 720), .7)), (.8, .12, cry(900, .5))),
    thorfishing=lambda: mix(1.1, (0, 1, splash(.5, 300)), (.35, .5, laughter(125, 3, .17))),
    trollsecret=lambda: band_filter(noise(.8), 2300, 7000) * decay_envelope(.8, .08, .9),
    dwarfdungeon=lambda: strokes(lambda: iron(.8, .5, .5), 0, .28, .56),
    jormungand=lambda: mix(1., (0, 1, band_filter(noise(.8), 3500, 9000) * decay_envelope(.8, .15, .8)),
                           (.3, .6, splash(.5, 250))),
    axemanstrength=lambda: mix(.9, (0, .6, drum(.5, 70)), (.05, 1, vocal(.7, 105, (600, 1000), .4))),
    ymirstomp=lambda: mix(1.1, (0, 1, drum(.9, 46, .9)), *((uniform(.02, .3), .3, shard()) for _ in range(5))),
    longhike=lambda: mix(1.5, *((i * .25, 1, step()) for i in range(4)), (.95, .3, vocal(.5, 115))),
    surtforge=lambda: mix(1.3, (0, 1, iron(1.5, .9)), (.45, 1, iron(1.4, .8)), (.1, .5, whoosh(1., 140, 1400, .3))),
    valkyriesfly=lambda: mix(1.1, (0, .8, horn(.4, 392)), (.3, 1, horn(.7, 587)), (0, .4, whoosh(1., 250, 1500))),
    yggdrasilroots=lambda: mix(1., (0, .7, crack(.5, 1.7)),
                               (.2, .3, band_filter(noise(.7), 2500, 7000) * decay_envelope(.7, .3))),
    whirlofblades=lambda: mix(1., *((i * .2, 1, whoosh(.25, 500, 3400)) for i in range(3)), (.6, .5, iron(.6, .4))),
    feastofaces=lambda: mix(1.1, (0, .8, crack(.15, .5)), (.2, .8, crack(.15, .5)), (.5, .7, laughter(150, 3))),
    ratatoskmessage=lambda: mix(1., (0, .8, chirp()),
                                (.4, .4, band_filter(noise(.3), 1800, 6000) * decay_envelope(.3))),
    fenrirshunger=lambda: voice(230, (0, .25, .7), (.2, .9, 1.25), vowel=(430, 820), roughness=.15),
    druidsgrove=lambda: mix(1.3, (0, .7, chirp()), (.2, .5, shimmer(659, 988))),
    evilamongshadows=lambda: mix(1.1, (0, .6, whoosh(1., 900, 180, .3)), (.2, 1, laughter(70, 3, .25, (480, 800)))),
    fafnirsrebirth=lambda: mix(1.3, (0, 1, vocal(.9, 88, (700, 1500), .7)), (.3, .8, whoosh(1., 150, 1700, .2))),
    utgardexpedition=lambda: mix(1.2, (0, .5, wind(1.1, 300, 1400) * decay_envelope(1.1, .2)),
                                 *((.1 + i * .07, .5, wood(.35, .08)) for i in range(12))),
    baldursmessage=lambda: shimmer(523, 784, 1047, 1319), dwarventreasure=lambda: coins(10))
SCHEMES["battle_common"] |= {f"emote_{name}": (sound, -24) for name, sound in EMOTES.items()}
# Each variant of a sound is generated separately, so it gets its own random values.
SCHEMES = {scheme: {variant: row for name, row in sounds.items()
                    for variant in (variants(name) if name in VARIANTS else [name])}
           for scheme, sounds in SCHEMES.items()}
