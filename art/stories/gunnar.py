"""Describes Gunnar's story, frame by frame: his debt, and a night among ghosts."""
from functools import partial

from kit.mesh import join
from places import props
from places.ships import Ship
from stories import sets
from stories.cast import ghost, thing
from stories.shots import Shot, actor, says, told

smithy = partial(sets.room, "smithy")
winter = partial(sets.village, 2, is_winter=True)
lindisfarne = partial(sets.arena, "lindisfarne")
trollheim = partial(sets.arena, "trollheim", is_winter=True, has_fires=False)

SWORD = dict(kind="sword", length=.82, width=.062, guard="C9A04A")
HAMMER = dict(kind="hammer")
RED = (.70, .16, .14)
FORGE, LAMP = (-2.2, 1.4, -1.6, 3.4), (-.6, 1.7, 2.6, 4.2)  # x, y, z and range of their light
NORTH = dict(to_sun=(-.4, .5, .62))  # the light comes from there


def _wreck(ground, faces):
    burning = join([props.flame(2.6 - .3 * abs(i - 2), .8).move(4 + (i - 2) * 1.1, .9,
                                                                -25 + (i - 2) * .5) for i in range(5)])
    blades = [thing(**SWORD).rotate("x", 180).put(x, ground(x, z) + .75, z, yaw) for x, z, yaw in
              ((-3.4, -14, 20), (-1.8, -16, 70), (2.6, -15, 130), (4.4, -13.4, 10))]
    shields = [props.shield(paint, "white").rotate("x", 16).put(x, ground(x, z) + .1, z, 40) for x, z, paint in
               ((-2.6, -15, "rowan"), (1.6, -13.6, "slate"), (3.4, -16, "rowan"))]
    return [Ship().hull().rotate("z", 34).put(4, -.6, -25, 66), burning.glowing(), *blades, *shields]


# Each page consists of the heights and widths of its frames, see pages.frames_of, and a shot for each frame.
DEBT = (
    # Gunnar gets a sword, and laughs.
    (((.5, (.58, .42)), (.5, (.38, .62))), (
        Shot(smithy, sets.INDOORS, ("orm", "young_gunnar"), 4, 3.5, -.12, .2, 44, cast=(
            actor("orm", -1.7, .3, 30, "folded"),
            actor("young_gunnar", .1, .3, -16, "raise_it", brow=-6, shouts=True, holds=(SWORD, None))),
             words=(told(0, 0, 240), says("young_gunnar", 1, 0, 230), says("orm", 0, 1, 160)), fires=(FORGE, LAMP),
             sounds=(("smith_hammer", 0),)),
        Shot(smithy, sets.INDOORS, "orm", 16, 1.6, -.04, cast=(actor("orm", -1.7, .3, 26, "folded", brow=-2),),
             words=(says("orm", 1, 0, 280),), fires=(FORGE, LAMP)),
        Shot(smithy, sets.INDOORS, "young_gunnar", -10, 1.7, -.1, cast=(
            actor("young_gunnar", .1, .3, -16, "welcome", brow=-10, shouts=True, head=(0, -14, 6)),),
             words=(says("young_gunnar", .5, 0, 350, True),), fires=(FORGE, LAMP)),
        Shot(lindisfarne, sets.DUSK, (.8, 2.1, -16), 8, 11, 0, 1.6, 44, cast=(
            actor("young_gunnar", .2, -12.6, 172, "kneel", holds=(SWORD, None)),), things=_wreck,
             words=(told(0, 0, 330),),
             sounds=(("village_sea", 0), ("village_fire", 0)), reach=40))),
    # Gunnar comes to pay.
    (((.48, (.5, .5)), (.52, (.36, .64))), (
        Shot(winter, sets.SNOW, (-15, 3.6, 3), 160, 13, 0, 1.6, 44, cast=(
            actor("gunnar", -14.2, -3.4, -14, "walk", holds=(SWORD, None)),), words=(told(0, 0, 330),), reach=40),
        Shot(smithy, sets.INDOORS, ("gunnar", "asa"), 2, 3., .1, .2, 44, cast=(
            actor("gunnar", -1.5, .4, 40, "stand", brow=-6, holds=(SWORD, None)),
            actor("asa", .2, .3, -40, "folded", brow=10)),
             words=(says("gunnar", 0, 0, 280), says("asa", 1, 0, 300)), fires=(FORGE, LAMP)),
        Shot(smithy, sets.INDOORS, "asa", -14, 1.6, -.12, cast=(actor("asa", .2, .3, -24, "folded", brow=12),),
             words=(says("asa", .5, 0, 300),), fires=(FORGE, LAMP)),
        Shot(smithy, sets.INDOORS, ("gunnar", "asa"), 6, 2.7, .2, .4, 44, cast=(
            actor("gunnar", -1.4, .5, 60, "give", brow=-20, holds=(SWORD, None)),
            actor("asa", .15, .4, -64, "take", brow=-12)),
             words=(says("gunnar", 0, 0, 330), says((1.05, .3), 1, 0, 260, True)), fires=(FORGE, LAMP),
             sounds=(("gh_hire_character", 3),)))),
    # Gunnar pays once more.
    (((.5, (.46, .54)), (.5, (.56, .44))), (
        Shot(winter, sets.SNOW | NORTH, ("axefighter", "berserk", "eogan"), 0, 4.3, -.2, 0, cast=(
            actor("axefighter", -6, -1, 4, "point", brow=20, shouts=True, holds=("own", "own"), team=RED),
            actor("berserk", -4.6, -1.8, -6, "strike", brow=20, holds=("own", None), team=RED),
            actor("eogan", -7.5, -1.8, 12, "guard", holds=("own", "own"), team=RED)),
             words=(says("axefighter", .5, 0, 380, True),)),
        Shot(smithy, sets.INDOORS, ("asa", "gunnar"), 4, 2.9, .0, .2, 44, cast=(
            actor("asa", .3, .2, -30, "grab", brow=-20, shouts=True, holds=(SWORD, None)),
            actor("gunnar", -1.5, .4, 14, "raise_it", brow=16, holds=(HAMMER, None))),
             words=(says("asa", 1, 0, 260), says("gunnar", 0, 1, 300)), fires=(FORGE, LAMP)),
        Shot(winter, sets.SNOW, ("gunnar", "axefighter"), 138, 3.3, .15, -.3, 46, 7, cast=(
            actor("gunnar", -6, 1., 218, "struck", brow=20, holds=(HAMMER, None)),
            actor("axefighter", -7.4, -.2, 50, "fall", 1.7, shouts=True, brow=-24, holds=("own", None), team=RED)),
             words=(says((.47, .55), .42, 0, 300, True),), sounds=(("smith_hammer", .2), ("smith_hammer", .7))),
        Shot(winter, sets.SNOW | NORTH, ("asa", "gunnar"), 6, 2.8, -.02, cast=(
            actor("gunnar", -6.7, 1., 40, "shrug", brow=-14),
            actor("asa", -5.3, 1., -44, "give", brow=-4, holds=(SWORD, None))),
             words=(says("gunnar", 0, 0, 260), says("asa", 1, 0, 300))))),
)

# ---- The second episode

CAMPFIRE = (6, 2.0, -10.5, 6.5)
COLD = dict(fire=(.50, 1.0, 1.30))  # the colour of the ghosts' fire


def _fire(ground, faces, x=6., z=-10.5):
    return [props.hearth(False).put(x, ground(x, z), z), props.flame(1.5, .55).put(x, ground(x, z) + .2, z).glowing()]


def _blue_fire(ground, faces, x, z):
    stones, flame = _fire(ground, faces, x, z)
    return [stones, ghost(flame).tint((.30, .80, 1.25)).glowing()]


def _ghost_ship(x, z, yaw):
    return lambda ground, faces: [ghost(Ship().whole(stripe="slate").put(x, .4, z, yaw))]


NIGHT_WATCH = (
    # Somebody keeps the fire burning.
    (((.52, (1,)), (.48, (.52, .48))), (
        Shot(trollheim, sets.SNOWY_NIGHT, (6, 2.5, -11.6), 100, 7.2, 0, -.1, 46, cast=(
            actor("gunnar", 6.2, -9.0, 130, "sit"), actor("lad", 6.2, -12.0, 50, "sit")), things=_fire,
             words=(told(1, 0, 470),), fires=(CAMPFIRE,), sounds=(("village_fire", 0),), reach=40),
        Shot(trollheim, sets.SNOWY_NIGHT, ("lad", "gunnar"), 184, 3.7, .1, .3, cast=(
            actor("lad", 7.3, -9.6, 210, "heart", brow=-20), actor("gunnar", 4.9, -9.4, 160, "folded")), things=_fire,
             words=(says("lad", 0, 0, 280), says("gunnar", 1, 0, 240)), fires=((6, 1.6, -11.4, 4.6),)),
        Shot(trollheim, sets.SNOWY_NIGHT, "gunnar", 176, 1.6, .02,
             cast=(actor("gunnar", 4.9, -9.4, 168, "stand", brow=-8),),
             words=(says((-.05, .7), 0, 0, 240), says("gunnar", 1, 1, 260)), fires=((6.2, 1.6, -11, 3.6),)))),
    # The strangers arrive.
    (((.5, (.62, .38)), (.5, (.44, .56))), (
        Shot(trollheim, sets.SNOWY_NIGHT | COLD, ("swordsman", "spearman", "strider"), 10, 8.4, -.2, .8, cast=(
            actor("lad", 3.2, -10.3, 190, "shrug", brow=-20), actor("gunnar", 1.2, -10.6, 176, "stand"),
            actor("swordsman", 1.6, -15.4, 10, "walk", is_ghost=True, holds=("own", "own")),
            actor("spearman", -.4, -16.4, 16, "walk", is_ghost=True, holds=("own", "own")),
            actor("strider", 2.5, -16.8, 0, "walk", is_ghost=True)), things=lambda ground, faces: [
                *_blue_fire(ground, faces, 4.9, -13.2), *_ghost_ship(-2, -24, 40)(ground, faces)],
             words=(told(0, 0, 330),),
             fires=((4.9, 2, -13.2, 6.5),), reach=40),
        Shot(trollheim, sets.SNOWY_NIGHT | COLD, "swordsman", 8, 1.8, -.08, cast=(
            actor("swordsman", 2.4, -13, 12, "shrug", is_ghost=True),), words=(says("swordsman", .5, 0, 300),)),
        Shot(trollheim, sets.SNOWY_NIGHT | COLD, ("swordsman", "gunnar"), 92, 3., .0, cast=(
            actor("swordsman", 3.2, -13.2, 24, "point", is_ghost=True),
            actor("gunnar", 3.2, -11.2, 160, "brood", brow=-22)),
             words=(says("swordsman", 1, 0, 300),), fires=((6, 1.8, -10.5, 4.5),)),
        Shot(trollheim, sets.SNOWY_NIGHT | COLD, ("swordsman", "lad", "gunnar"), 92, 3.8, .1, 0, 44, -6, cast=(
            actor("swordsman", 3.2, -13.8, 24, "stand", is_ghost=True),
            actor("lad", 3.5, -11.9, 160, "guard", brow=-24, shouts=True, holds=(dict(kind="spear"), None)),
            actor("gunnar", 2.9, -10.3, 150, "shrug", brow=-18)),
             words=(says("lad", .4, 0, 330, True),), fires=((6, 1.8, -10.5, 4.5),)))),
    # The strangers leave.
    (((.5, (.48, .52)), (.5, (.62, .38))), (
        Shot(trollheim, sets.SNOWY_NIGHT | COLD, ("swordsman", "spearman", "strider"), 10, 3.6, -.2, .1, 44, cast=(
            actor("swordsman", 2.4, -13.4, 12, "welcome", is_ghost=True, shouts=True, head=(0, -16, 6)),
            actor("spearman", 1., -14, 20, "point", is_ghost=True, shouts=True),
            actor("strider", 3.9, -14, 0, "folded", is_ghost=True)),
             words=(says("swordsman", .5, 0, 520),)),
        Shot(trollheim, sets.SNOWY_NIGHT | COLD, ("gunnar", "lad"), 184, 2.6, .06, cast=(
            actor("gunnar", 3.5, -10.6, 172, "stand", brow=-6, left=(.50, .10, .10), left_dir=(1, .2, .3)),
            actor("lad", 4.5, -10.7, 196, "stand", brow=-16)),
             words=(says("gunnar", 1, 0, 330), says((-.05, .9), 0, 1, 280)), fires=((6, 1.8, -12, 4.),)),
        Shot(trollheim, sets.DAWN | NORTH, ("gunnar", "lad"), 4, 4.6, -.5, .3, 46, cast=(
            actor("gunnar", 1.9, -11, 176, "stand"), actor("lad", .7, -11, 184, "stand",
                                                           holds=(dict(kind="spear"), None))),
             things=_ghost_ship(7.5, -34, 160), words=(says("lad", 0, 0, 260), says("gunnar", 1, 1, 220)),
             sounds=(("village_sea", 0),), reach=40),
        Shot(trollheim, sets.DAWN | dict(to_sun=(.5, .4, -.7)), "gunnar", 178, 1.7, -.16, cast=(
            actor("gunnar", .6, -11, 172, "stand", brow=-2),), words=(says("gunnar", .5, 0, 480),)))),
)

EPISODES = dict(
    comics_7_1=dict(music=[("village_theme", 0, 2)], pages=DEBT),
    comics_7_2=dict(music=[("ting_theme", 0, 2)], pages=NIGHT_WATCH))
