"""Describes the story of how Rurik lost everything, and what he found, frame by frame."""
from functools import partial

from kit.mesh import join
from places import props
from places.ships import Ship
from stories import sets
from stories.cast import raven
from stories.shots import Shot, actor, says, told

PIER = 1.02  # the height of its floor
AFLOAT = .35  # the y position of a floating ship

# The side from which the light comes.
EAST, NORTH, SOUTH = (dict(to_sun=direction) for direction in ((.70, .30, -.40), (.45, .45, .65), (-.25, .35, -.80)))

# The arguments of sets.village are the level of its buildings, whether it is winter, and whether anybody lives there.
village = partial(sets.village, 4)
deserted = partial(sets.village, 4, False, False)
paris = partial(sets.arena, "paris")
hall = partial(sets.room, "great_hall")


def ship(x, z, yaw, y=AFLOAT, stripe="rowan"):
    return Ship().whole(stripe=stripe).put(x, y, z, yaw)


def _sacks(ground, x, z, count=7):
    return [props.sack().scale(1.5).put(x + (i % 4) * .62 - .3 * (i // 4), ground(x, z) + .5 * (i // 4),
                                        z + .3 * (i % 2), i * 50)
            for i in range(count)]


def _burning(ground, faces):
    flames = [props.flame(3.4 - .25 * abs(i - 3), .9).move(-1.5 + (i - 3) * .35, 1.2,
                                                           -12.5 + (i - 3) * 1.25) for i in range(7)]
    return [ship(-1.5, -12.5, 20, .2), join(flames).glowing()]


def _strange_ship(ground, faces):
    return [ship(4.6, -20, -38, AFLOAT, "slate"),
            *(raven().scale(4).put(4.6 + (i - 1) * 1.5, 7.05, -19.6 + (i - 1) * 1.1, 150 + 30 * i) for i in range(3))]


def _raven_on(name, away, yaw, size=1.5):
    """A raven next to a face."""
    return lambda ground, faces: [raven().scale(size).put(*faces[name] + away, yaw)]


# Each page consists of the heights and widths of its frames, see pages.frames_of, and a shot for each frame.
HARBOUR = (
    # Rurik comes home, and nobody is there.
    (((.52, (1,)), (.48, (.37, .25, .38))), (
        Shot(deserted, sets.DUSK, (-.6, 3.4, -8), 196, 23, 0, 2.6, 38, cast=(
            actor("rurik", -1.9, -19.6, 10, "welcome", 2.4),), things=lambda ground, faces: [ship(-1.2, -16, 8)],
             words=(told(0, 0, 400), says("rurik", .18, .62, 300)), sounds=(("village_sea", 0),), reach=40),
        Shot(deserted, sets.DUSK, "rurik", 172, 3.7, -.12, cast=(
            actor("rurik", -4.6, -9, 176, "welcome", PIER, shouts=True, brow=2),),
             words=(says("rurik", .5, 0, 430, True),)),
        Shot(deserted, sets.DUSK, "rurik", 172, 1.45, -.06, cast=(
            actor("rurik", -4.6, -8, 178, "stand", PIER, brow=-18),), words=(says("rurik", .5, 0, 190),)),
        Shot(deserted, sets.DUSK, (-.2, 2.4, 4), 184, 17, 0, 3.4, 46, cast=(
            actor("rurik", -.6, -3.4, 2, "stand"),), words=(told(0, 0, 230),), reach=40))),
    # Somebody tells Rurik why.
    (((.5, (.56, .44)), (.5, (.42, .58))), (
        Shot(deserted, sets.DUSK | EAST, ("old", "rurik"), 74, 4.1, .2, cast=(
            actor("old", -4.5, -4.0, 176, "point", brow=-22, shouts=True),
            actor("rurik", -4.6, -6.9, 20, "shrug", PIER, brow=-4)),
             words=(says("old", 0, 0, 260), says("rurik", 1, 0, 330))),
        Shot(deserted, sets.DUSK, "old", 205, 1.75, -.05, cast=(
            actor("old", -4.2, -4.2, 200, "heart", brow=-16),), words=(says("old", .5, 0, 520),)),
        Shot(deserted, sets.DUSK, ("old", "rurik"), 262, 3.1, -.04, cast=(
            actor("old", -4.2, -4.1, 186, "stand", brow=-20),
            actor("rurik", -4.4, -5.1, 8, "grab", .62, brow=12, shouts=True)),
             words=(says("rurik", .36, 0, 330, True),)),
        Shot(deserted, sets.DUSK, (-7.05, 1.95, -5.1), 190, 1.9, 0, .1, 44, cast=(
            actor("rurik", -7.6, -5.1, 200, "stand", brow=-24, head=(0, 10, 0)),),
             words=(says((-.05, .5), 0, 0, 330), says((-.05, .9), 0, 1, 330))))),
    # Rurik burns his ship as a signal.
    (((.47, (.46, .54)), (.53, (.60, .40))), (
        Shot(deserted, sets.NIGHT, (1.8, 1.75, -3.6), 200, 3.9, 0, .4, cast=(
            actor("rurik", 1.2, -3.2, 190, "sit", brow=-14),), things=lambda ground, faces: [
                *_sacks(ground, 2.2, -3.4), props.crate().put(1.2, ground(1.2, -2.9) - .25, -2.9)],
             words=(says("rurik", .8, 0, 390),), fires=((-.4, 1.6, -5, 6),)),
        Shot(deserted, sets.NIGHT, ("old", "rurik"), 100, 4.4, -.1, cast=(
            actor("rurik", -4.4, -8.2, 60, "raise_it", PIER, brow=10, holds=(dict(kind="torch"), None)),
            actor("old", -4.5, -5.6, 150, "shrug", .6, brow=-22, shouts=True)),
             words=(says("old", 0, 0, 280), says("rurik", 1, 1, 420)), fires=((-3.6, 3.2, -7.6, 6),)),
        Shot(deserted, sets.NIGHT, (-1.5, 3.4, -9), 158, 20, 0, 3.4, cast=(
            actor("rurik", -5.2, -18.2, 60, "folded", PIER), actor("old", -3.7, -18.4, 40, "stand", PIER)),
             things=_burning,
             words=(told(0, 0, 470),), fires=((-1.5, 3, -12.5, 17), (-1, 3, -14.5, 13)), sounds=(("village_fire", 0),),
             reach=40),
        Shot(deserted, sets.DAWN, (1.6, 5.2, -20), 4, 15, 0, -.6, 46, things=_strange_ship, words=(told(0, 0, 270),),
             sounds=(("village_sea", 0),), reach=40))),
)


def _letter(ground, faces):
    """The ravens' ship, and three ravens instead of a letter: one on a barrel, two in the air."""
    return [ship(11, -24, -50, -.1, "slate"), props.barrel().put(.1, ground(.1, -4.8), -4.8),
            *(raven(flies).scale(2.2).put(x, ground(.1, -4.8) + up, z, yaw) for x, up, z, yaw, flies in
              ((.1, 1., -4.8, 60, False), (.6, 2.3, -6, -40, True), (-2.9, 2.2, -7, 60, True)))]


def _voyage(ground, faces):
    return [ship(0, -33, 190, AFLOAT, "slate"), raven(True, 28).scale(3.4).put(3.2, 6.6, -35.5, 160)]


def _both_ravens(ground, faces):
    return [raven().scale(1.5).put(*faces["lancelot01"] + (0, .24, 0), 215),
            raven().scale(1.8).put(7, ground(7, -5.9), -5.9, 330)]


CAPTIVES = ("skald", 7.4, -20), ("smith", 8.5, 12), ("shipman", 9.6, -8), ("trader", 10.7, -16)

RAVENS = (
    # Rurik gets a letter.
    (((.52, (1,)), (.48, (.5, .5))), (
        Shot(village, sets.DAWN | NORTH, ("rurik", "witch"), 2, 2.9, -.2, 0, 50, cast=(
            actor("witch", -1.5, -4.7, 40, "stand", holds=("own", None)),
            actor("rurik", 1.7, -4.5, -6, "folded", brow=-6)),
             things=_letter, words=(says("witch", 0, 0, 300), says("rurik", .88, 0, 260)), sounds=(("village_sea", 0),),
             reach=40),
        Shot(village, sets.DAWN | SOUTH, "witch", 186, 1.9, -.08, cast=(
            actor("witch", .6, -5, 196, "point_up", brow=6),), words=(says("witch", 1, 0, 330),)),
        Shot(village, sets.DAWN, "rurik", 176, 1.8, -.1, cast=(
            actor("rurik", 2.4, -5.4, 170, "raise_it", brow=-8, head=(-14, -4, 0)),),
             things=_raven_on("rurik", (.36, .24, -.12), 130, 1.2),
             words=(says("rurik", 1, 0, 260), says((-.05, .8), 0, 1, 260))))),
    # The ravens lead Rurik to somebody.
    (((.46, (.55, .45)), (.54, (.5, .5))), (
        Shot(village, sets.DAY | NORTH, (-1, 4, -33), 15, 15, 0, .6, 44, cast=(
            actor("rurik", .5, -29.2, 150, "point_up", 2.4),), things=_voyage, words=(told(0, 0, 330),),
             sounds=(("village_sea", 0),),
             reach=40),
        Shot(paris, sets.DAY, "lancelot01", 180, 2.3, -.1, cast=(
            actor("lancelot01", 6, -5, 184, "shrug", head=(0, -6, 0)),),
             things=_raven_on("lancelot01", (0, .24, 0), 215),
             words=(says("lancelot01", 0, 0, 200, True), told(1, 1, 250))),
        Shot(paris, sets.DAY, ("rurik", "lancelot01"), 250, 4.1, .06, cast=(
            actor("rurik", 6.3, -6.9, 0, "welcome", brow=2), actor("lancelot01", 6.5, -4.7, 196, "stand",
                                                                   holds=("own", None)),
            actor("guardian", 8.6, -3.6, 210, "guard", holds=("own", "own"))),
             things=_both_ravens, words=(says("rurik", 0, 0, 300), says("lancelot01", 1, .55, 200))),
        Shot(paris, sets.DAY, ("smith", "shipman"), 186, 4., .1, cast=tuple(
            actor(name, x, -3.4, 186 + yaw, pose, brow=-18, shouts=pose == "call") for (name, x, yaw), pose in
            zip(CAPTIVES, ("shrug", "brood", "call", "heart"))), words=(says((-.05, .5), 0, 0, 230),)))),
    # Rurik pays.
    (((.5, (.5, .5)), (.5, (.56, .44))), (
        Shot(paris, sets.DAY, ("lancelot01", "rurik"), 190, 3.9, -.34, .3, cast=(
            actor("lancelot01", 7.7, -4.4, 210, "folded"), actor("rurik", 5.9, -4.7, 164, "welcome", brow=0)),
             things=lambda ground, faces: _sacks(ground, 6.0, -5.7, 4),
             words=(says("lancelot01", 0, 0, 250), says("rurik", 1, 0, 330)), sounds=(("buy_money", 1.5),)),
        Shot(paris, sets.DAY, ("shipman", "rurik"), 184, 2.5, .02, cast=(
            actor("shipman", 8.7, -5, 206, "heart", brow=-14), actor("rurik", 7.5, -5.1, 160, "stand", brow=-4)),
             words=(says("shipman", 0, 0, 270), says("rurik", 1, 1, 380))),
        Shot(hall, sets.INDOORS, "rurik", 4, 4.6, .1, .3, 50, cast=(
            actor("rurik", 0, 2.4, 4, "raise_it", brow=-6, shouts=True, holds=(dict(kind="mug"), None)),
            actor("smith", 1.5, 2., -14, "raise_it", holds=(dict(kind="mug"), None)),
            actor("shipman", -1.5, 2.1, 24, "raise_it", shouts=True, holds=(dict(kind="mug"), None)),
            actor("old", -2.8, 2.6, 40, "welcome", shouts=True), actor("trader", 2.9, 2.4, -30, "heart")),
             words=(told(0, 0, 420), says("rurik", 1, 0, 330)), fires=((0, 1.2, 3.9, 5.5),),
             sounds=(("great_hall", 0),)),
        Shot(hall, sets.INDOORS, ("rurik", "witch"), 2, 2.5, .10, cast=(
            actor("rurik", -2.0, .6, 26, "stand", brow=-4), actor("witch", -.8, .5, -24, "stand", brow=-2)),
             things=_raven_on("witch", (.52, -.16, -.10), 310, 1.9),
             words=(says("rurik", 0, 0, 300), says("witch", 1, 1, 330)), fires=((-.6, 1.4, 2.6, 3.4),)))),
)

# Each theme has the pages on which it starts and ends, counted from 0.
EPISODES = dict(
    comics_6_1=dict(music=[("ting_theme", 0, 2)], pages=HARBOUR),
    comics_6_2=dict(music=[("village_theme", 0, 1), ("great_hall_theme", 2, 2)], pages=RAVENS))
