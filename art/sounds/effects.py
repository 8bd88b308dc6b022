"""Every sound of the game by the scheme that it belongs to: how it arises, and how loud it is beside the others."""
import numpy as np

from kit.chance import between
from sounds.music import battle_theme, fanfare, village_theme, waiting_theme
from sounds.synth import (band, blown, drummed, fading, growled, hiss, in_valley, looped, mixed, plucked, seconds,
                          struck, whoosh, wind)


def wood(size=1., length=.35):
    """A knock: the larger, the deeper."""
    return struck(length, ((190 / size, 1, .16), (430 / size, .7, .10), (910 / size, .4, .06), (1500 / size, .2, .04)),
                  .5)


def iron(size=1., length=.9, ring=1.):
    return struck(length, ((760 / size, .5, .5 * ring), (1870 / size, 1, .7 * ring), (3120 / size, .8, .5 * ring),
                           (4630 / size, .5, .35 * ring), (6900 / size, .3, .2 * ring)), .9)


def coins(count):
    return mixed(.9, *((i * .07 + between(0, .03), between(.5, 1), iron(.42 + between(-.05, .05), .4, .35))
                       for i in range(count)))


def crack(length=.5, size=1.):
    """Boards that break."""
    return mixed(length + .3, *((between(0, length * .5), between(.3, 1), wood(size * between(.6, 1.4), .25))
                                for _ in range(9)),
                 (0, .5, band(hiss(length), 400, 5000) * fading(length, .001, length * .6)))


def step(low, high, weight=.5):
    return mixed(.22, (0, 1., band(hiss(.2), low, high) * fading(.2, .008, .14)), (0, weight, drummed(.16, 70, .1)))


def fire(length=6.):
    sparks = ((between(0, length), between(.1, .9), band(hiss(.02), 1200, 9000) * fading(.02, .0005, .01))
              for _ in range(int(length * 14)))
    return looped(mixed(length, (0, .25, wind(length, 90, 700)), *sparks))


def sea(length=9.):
    t = seconds(length)
    waves = sum(band(hiss(length), 200 + 300 * i,
                     900 + 1500 * i) * np.clip(np.sin(2 * np.pi * (t / length * 2 + i * .13)), 0, 1) ** 2
                for i in range(3))
    return looped(waves + .25 * wind(length, 80, 500))


def cry(top, length=.45):
    """A bird."""
    t = seconds(length)
    return np.sin(2 * np.pi * np.cumsum(top * (.72 + .28 * np.sin(np.pi * (t / length) ** .6))) /
                  44100) * np.sin(np.pi * t / length) ** .7


def shard():
    """Ice that breaks off."""
    tone = between(1900, 4800)
    return struck(.3, ((tone, 1, .2), (tone * 1.52, .6, .1)), .7)


def splash(length, low):
    return mixed(length, (0, 1, band(hiss(length * .8), low, 3600) * fading(length * .8, .02, length * .4)),
                 (.05, .4, drummed(.12, 150, .1)))


def gulls():
    return in_valley(mixed(3.2, (.1, 1, cry(1500)), (.6, .8, cry(1650)), (1.05, .9, cry(1420)), (2.1, .5, cry(1700))),
                     1.2, .4)


def hit(material, weight=1.):
    return mixed(.7, (0, weight, drummed(.3, 80, .6)), (0, .8, material))


def horn_call(*notes):
    return fanfare(" ".join(notes))


def shimmer(*tones):
    """Runes: glassy tones that follow one another."""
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
        click=(lambda: wood(.55, .12), -24), back=(lambda: wood(.8, .14), -25), tab=(lambda: wood(.45, .10), -27),
        toggle=(lambda: mixed(.2, (0, 1, wood(.5, .1)), (.06, .7, wood(.4, .1))), -26),
        slide=(lambda: wood(.35, .06), -32),
        panel_open=(lambda: mixed(.5, (0, .8, whoosh(.3, 300, 1400)), (.2, 1, wood(1.2))), -24),
        panel_close=(lambda: mixed(.45, (0, .8, whoosh(.25, 1200, 300)), (.16, .8, wood(1.5))), -26),
        buy_money=(lambda: coins(7), -21),
        reward=(lambda: mixed(1.4, (0, .8, coins(5)), (.2, 1, shimmer(880, 1175, 1568))), -20),
        level_up=(lambda: horn_call("D3", "1", "F3", "1", "A3", "1", "D4", "3"), -19),
        error=(lambda: drummed(.3, 110, .2), -24),
        message=(lambda: shimmer(1175, 1568), -25), countdown=(lambda: drummed(.4, 74), -21),
        work_done=(lambda: mixed(.9, (0, 1, iron(1.1)), (.16, .7, iron(.9))), -22)),
    player_village=dict(
        village_theme=(village_theme, -23), village_sea=(sea, -33),
        village_wind=(lambda: looped(wind(8., 150, 900)), -38),
        village_gulls=(gulls, -34), village_fire=(fire, -33),
        smith_hammer=(lambda: mixed(1., (0, 1, iron(1.15, .9)), (0, .5, drummed(.2, 120))), -24),
        carpenter=(lambda: mixed(.8, (0, 1, wood(1.1)), (.32, .8, wood(1.05))), -26), skald_lyre=(
            lambda: mixed(2.4, *((i * .28, .8, plucked(1.4, tone, .4))
                                 for i, tone in enumerate((220, 262, 294, 349, 294, 262)))), -26),
        shrine_runes=(lambda: shimmer(587, 880, 1175, 1760), -25),
        shrine_work=(lambda: looped(mixed(6., (0, 1, blown(6, 73, .2, 0, .004)), (0, .5, blown(6, 110, .1, 0, .005)))),
                     -33),
        chest_open=(lambda: mixed(1.2, (0, 1, wood(1.4)), (.18, .8, coins(5))), -22),
        building_done=(lambda: mixed(2.2, (0, .7, crack(.3, .8)), (.3, 1, horn_call("D3", "1", "A3", "2"))), -21)),
    battle_common=dict(
        battle_horn=(lambda: in_valley(mixed(2.8, (0, 1, blown(2.6, 98, .9)), (.05, .6, blown(2.5, 147, .7))), 2., .5),
                     -17),
        battle_won=(lambda: horn_call("D3", "1", "D3", "1", "A3", "2", "F3", "1", "G3", "1", "A3", "4"), -17),
        battle_lost=(lambda: horn_call("A2", "3", "G2", "2", "F2", "2", "D2", "5"), -18),
        swing_light=(lambda: whoosh(.22, 900, 4200, .6), -27), swing_heavy=(lambda: whoosh(.36, 350, 2300, .6), -25),
        swing_spear=(lambda: whoosh(.18, 1400, 5200, .7), -28),
        hit_body=(lambda: hit(band(hiss(.25), 200, 1800) * fading(.25, .001, .12)), -20),
        hit_wood=(lambda: hit(wood(1.2), .6), -20), hit_iron=(lambda: hit(iron(1., .6, .5), .6), -20),
        block_wood=(lambda: hit(wood(1.6), .8), -20), block_metal=(lambda: hit(iron(1.25, .8, .8), .5), -20),
        **{f"step_sand_{i}": (lambda i=i: step(300 + 60 * i, 2600), -36) for i in range(1, 4)},
        **{f"step_grass_{i}": (lambda i=i: step(900 + 90 * i, 5200, .35), -37) for i in range(1, 4)},
        throw=(lambda: whoosh(.4, 500, 2600, .4), -26),
        javelin_hit=(lambda: mixed(.7, (0, 1, wood(.9)), (.01, .5, struck(.6, ((96, 1, .5), (131, .5, .4)), 0))), -21),
        fire_start=(lambda: mixed(1.2, (0, 1, whoosh(.9, 120, 1200, .25)), (.2, .3, fire(3.)[:44100])), -22),
        ship_burning=(fire, -28),
        ship_sinking=(lambda: in_valley(mixed(3.4, (0, 1, crack(1.2, 1.6)), (.5, .8, whoosh(2.6, 90, 700, .3)),
                                              (1., .5, blown(1.8, 82, .4, -.1))), 1.4, .3), -18),
        gate_hit=(lambda: hit(wood(2.6, .6), 1.), -19), gate_broken=(lambda: in_valley(crack(1., 1.9), 1.2, .3), -17),
        gate_open=(lambda: mixed(1.6, (0, .6, struck(1.2, ((140, 1, .9), (210, .5, .7)),
                                                     0) * (1 + np.sin(seconds(1.2) * 90))), (1.2, 1, wood(2.4))), -22),
        jar_broken=(lambda: mixed(.7, (0, .7, wood(.7, .15)), *((between(.01, .2), between(.3, .8), shard())
                                                                for _ in range(7))), -23),
        barrel_broken=(lambda: crack(.4, .9), -20),
        door_broken=(lambda: mixed(.9, (0, 1, hit(wood(1.8), 1.)), (.05, .8, crack(.4, 1.1))), -19),
        key_found=(lambda: mixed(.9, (0, .7, iron(.5, .5, .4)), (.12, 1, shimmer(1175, 1760))), -21),
        loot=(lambda: coins(6), -22),
        # Enemies' torches come near the ships: the watch strikes its bell more and more often.
        **{f"alarm_{zone}": (lambda zone=zone: in_valley(mixed(2., *((i * .24, 1, iron(1.3, 1.1))
                                                                    for i in range(zone + 1))), 1.2, .25), -25 + zone)
           for zone in range(4)},
        torch_lit=(lambda: whoosh(.5, 200, 1500, .3), -25), torch_burning=(fire, -38),
        grail=(lambda: shimmer(784, 1175, 1568, 2349), -20),
        hammer_thunder=(thunder, -17),
        ability_ready=(lambda: shimmer(880, 1320), -25),
        landing=(lambda: mixed(.8, (0, 1.2, drummed(.7, 66, .8)), (0, .5, band(hiss(.4), 200, 2200) * fading(.4))),
                 -18),
        whirl=(lambda: whoosh(.42, 400, 2600), -23),
        war_cry=(lambda: in_valley(mixed(1.2, (0, 1, growled(1., 150, (700, 1150, 2500))),
                                         (.01, .7, growled(1., 112, (560, 1050)))), 1.2, .35), -18),
        **{f"hurt_{i}": (lambda i=i: growled(.22 + .05 * i, 120 + 22 * i, (640 + 60 * i, 1200)), -23)
           for i in range(1, 4)},
        death=(lambda: mixed(1., (0, 1, growled(.7, 118, (520, 950))), (.55, .8, drummed(.4, 60, .6))), -21),
        **{f"step_water_{i}": (lambda i=i: splash(.3, 500 + 90 * i), -33) for i in range(1, 4)},
        healed=(lambda: shimmer(523, 659, 784, 1047), -24),
        fire_blow=(lambda: mixed(1.3, (0, 1, drummed(.6, 60, .8)), (0, .9, whoosh(1.1, 110, 1500, .15))), -18),
        ice_blow=(lambda: in_valley(mixed(.9, (0, .8, drummed(.3, 90)), *((between(0, .2), between(.3, .8), shard())
                                                                        for _ in range(7))), .7, .3), -20),
        lightning=(lambda: in_valley(mixed(1.2, (0, 1, band(hiss(.9), 300, 7000) * fading(.9, .001, .35)),
                                           (.02, .8, drummed(.8, 64, .9))), 1.2, .35), -18),
        venom=(lambda: mixed(.8, (0, 1, band(hiss(.7), 2600, 7500) * fading(.7, .05, .5)),
                             (0, .5, growled(.5, 70))), -24),
        fear_scream=(lambda: in_valley(mixed(1.4, (0, 1, growled(1.2, 260, (900, 1900, 3100), .5)),
                                             (.02, .8, growled(1.2, 174, (760, 1500), .5))), 1.5, .45), -18),
        spirits=(lambda: in_valley(mixed(1.6, (0, 1, blown(1.4, 392, .2, -.1, .02)), (0, .5, shimmer(1568, 2093)),
                                         (.15, .8, blown(1.3, 523, .2, -.1, .02))), 1.4, .5), -23),
        vanish=(lambda: mixed(.9, (0, 1, whoosh(.7, 1800, 240, .2)), (.1, .3, shimmer(784, 622))), -25),
        quick=(lambda: whoosh(.45, 300, 4200, .75), -24),
        shield_up=(lambda: mixed(1., (0, 1, iron(1.5, .8, .7)), (.03, .6, wood(1.7))), -22),
        hawk_cry=(lambda: in_valley(mixed(1., (0, 1, cry(2500, .5)), (.42, .6, cry(2300, .4))), 1.2, .4), -22),
        charge_step=(lambda: mixed(.5, (0, 1, drummed(.3, 74, .6)), (0, .5, iron(.8, .2, .2))), -25),
        stunned=(lambda: mixed(.9, (0, .8, iron(2.2, .8, .9)), (0, .6, drummed(.4, 90))), -21)),
    battle_breendalen=dict(
        breendalen_theme=(battle_theme, -24), breendalen_waiting=(waiting_theme, -25), breendalen_sea=(sea, -35),
        breendalen_wind=(lambda: looped(wind(9., 120, 800, .5)), -38)))

# A call for each thing that the battle's crier tells, until he has a voice: the same in all languages.
CALLS = dict(
    BattleBegins="D3 1 A3 2", BattleResult="D3 1 F3 1 A3 1 D4 3", BattleTimeLeft="A3 1 A3 1",
    BuildingRobberyEscape="F3 1 G3 1 C4 2",
    CharacterSaved="F3 1 A3 2", ControlPointCaptured="G3 1 C4 2", DeathStreak="A2 1 F2 1 D2 2",
    DominationTimeLeft="G3 1 G3 1 G3 1",
    DrakkarBurned="D3 1 C3 1 A2 3", DrakkarProtected="A2 1 D3 2", DrakkarsUnderAttack="D3 1 D3 1 G3 1 D3 1",
    FirstBlood="A3 1 F3 1 D3 2",
    FlawlessNeutralGore="D3 1 G3 1 A3 1", GatesOpened="D3 1 F3 1 G3 2", GrailDropped="A3 1 E3 2", KeyFound="C4 1 D4 2",
    KillStreak="D3 1 F3 1 A3 2", KnightKilled="F3 1 D3 1 A3 2", LootingSpree="A3 1 C4 1 A3 1 C4 2",
    PlayerAvenged="D3 1 A3 1 A3 2",
    PrepareForBattle="D2 2 D2 1 A2 3", SessionStateChanged="G3 1 F3 1", SurrenderStateChanged="A3 1 G3 1 E3 2",
    TeamDomination="D3 1 A3 1 D4 3", ThorHammerPickedUp="G2 1 D3 1 G3 3", ThorHammerSpawned="G2 2 G3 2",
    TorchDropped="E3 1 C3 1", TorchInterrupted="E3 1 D3 1", WelcomeToLocation="D3 2 G3 1 A3 3")
SCHEMES["battle_narration"] = {f"narration_{name}": (lambda notes=notes: fanfare(notes), -18)
                               for name, notes in CALLS.items()}
