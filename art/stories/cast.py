"""Creates the actors of the stories: the game's characters with poses and facial expressions, and the ravens."""
import numpy as np

from figures.characters import apply_pose, create_figure, create_poser, create_weapons, weapon_in_hand
from figures.heroes import CAST, VARIANTS
from figures.motion import stance
from figures.villagers import VILLAGERS
from figures.weapons import make_weapon
from kit.mesh import join, rotation
from kit.shapes import board, loft, ring, tuft
from stories.ink import apply_team_colour

def _like(name, hair, build=None, **wears):
    """Returns a character of the game in other clothes. None removes a piece."""
    row = (CAST | VILLAGERS)[name]
    return row | dict(hair=hair, build=build or row["build"], wears=row["wears"] | wears)


# The game's characters, and some who are only in the stories.
PEOPLE = CAST | VILLAGERS | VARIANTS | dict(
    old=_like("peasant", "DAD6CC", beard=dict(length=.17), face=dict(anger=-14, has_mouth=False)),
    young_gunnar=_like("gunnar", "6B3F22", beard=dict(kind="short"), headgear=None, fur_collar=None,
                       shoulder_plates=None,
                       hair_cut=dict(kind="long"), breastplate=None, strap=dict(paint="3B2A22")),
    orm=_like("smith", "8A7A66", beard=dict(length=.24, width=1.05)),
    asa=_like("brynhildr", "A8502A", torso=dict(shirt="7E8F86", bust=.018),
              arms=dict(sleeve="7E8F86", cuff="5B3824", bracer="3A2C25"),
              legs=dict(trousers="5A4C3C", boot="3A2C25"), skirt=dict(paint="6D4229", hem="3A261B", low=.50),
              breastplate=None,
              belt=dict(paint="3A261B", buckle="59636E", width=.08), shoulder_plates=None, cloak=None, headgear=None,
              hair_cut=dict(kind="braids"), face=dict(anger=5, brows="6B3018")),
    lad=_like("militiaman", "C9803A", build=dict(height=.90, bulk=.90, head=1.08), beard=None, cloak=dict(length=.6),
              face=dict(anger=-10)))

# Poses don't include what the hands hold: person() adds it. figures/posing.py explains the values.
STANDING = stance(hips=(-.02, -.02, 0), hips_turn=(-6, 0, 0), chest=(3, -3, 0), head=(4, 0, 0),
                  right=(-.31, -.30, .10), right_dir=(-.2, -.2, 1), left=(.31, -.30, .10), left_dir=(.2, -.2, 1),
                  left_foot=(.16, 0, .05, 20, 0), right_foot=(-.15, 0, -.05, -20, 0))
POSES = dict(
    stand={},
    welcome=dict(right=(-.56, .26, .16), right_dir=(-.5, 1, .2), left=(.56, .30, .16), left_dir=(.5, 1, .2),
                 chest=(0, -10, 0),
                 head=(0, -8, 0), hips=(0, -.03, .02)),
    shrug=dict(right=(-.44, .02, .26), right_dir=(-1, .3, .5), left=(.44, .04, .26), left_dir=(1, .3, .5),
               head=(-10, 4, 10)),
    call=dict(right=(-.12, .34, .30), right_dir=(.3, 1, .2), left=(.36, -.22, .06), chest=(0, -8, 0), head=(0, -10, 0)),
    point=dict(right=(-.30, .20, .56), right_dir=(0, .05, 1), left=(.33, -.26, .02), chest=(14, 0, 0), head=(6, 0, 0)),
    point_up=dict(right=(-.34, .48, .38), right_dir=(-.1, .8, 1), left=(.33, -.26, .02), chest=(10, -10, 0),
                  head=(0, -18, 0)),
    folded=dict(right=(.08, .02, .30), right_dir=(1, .25, .1), left=(-.08, -.04, .32), left_dir=(-1, .2, .1),
                chest=(0, -4, 0), head=(0, 4, 0)),
    heart=dict(right=(.02, .10, .28), right_dir=(1, .3, .1), left=(.33, -.28, .04), head=(0, 8, 0)),
    give=dict(right=(-.12, .02, .50), right_dir=(1, .1, .05), left=(.16, .02, .50), left_dir=(-1, .1, .05),
              chest=(0, 8, 0),
              head=(0, 8, 0)),
    take=dict(right=(-.20, -.02, .46), right_dir=(1, .1, .2), left=(.24, .02, .44), left_dir=(-1, .2, .2),
              chest=(0, 4, 0),
              head=(0, 12, 0)),
    grab=dict(right=(-.12, .16, .50), right_dir=(.2, .9, .4), left=(.12, .16, .50), left_dir=(-.2, .9, .4),
              chest=(0, 14, 0),
              hips=(0, -.08, .06), left_foot=(.15, 0, .28, 8, 0)),
    raise_it=dict(right=(-.28, .58, .14), right_dir=(0, 1, .1), left=(.34, -.18, .12), chest=(0, -12, 0),
                  head=(0, -16, 0)),
    brood=dict(right=(-.20, -.16, .30), right_dir=(.4, -.2, 1), left=(.20, -.16, .30), left_dir=(-.4, -.2, 1),
               chest=(0, 16, 0), head=(0, 24, 0), hips=(0, -.03, -.02)),
    kneel=dict(hips=(0, -.44, 0), chest=(0, 12, 0), head=(0, 18, 0), right=(-.18, -.14, .38), right_dir=(.3, .2, 1),
               left=(.24, -.10, .34), left_dir=(-.3, .3, 1), left_foot=(.16, 0, .30, 8, 0),
               right_foot=(-.13, 0, -.46, -8, 72)),
    sit=dict(hips=(0, -.40, -.06), chest=(0, 8, 0), right=(-.22, -.20, .36), right_dir=(.3, .1, 1),
             left=(.22, -.20, .36),
             left_dir=(-.3, .1, 1), left_foot=(.17, 0, .44, 14, 0), right_foot=(-.15, 0, .40, -14, 0)),
    walk=dict(hips=(0, -.03, 0), hips_turn=(8, 3, 0), chest=(-10, 4, 0), left=(.34, -.18, .28),
              right=(-.34, -.24, -.10),
              left_foot=(.11, 0, -.26, 4, 34), right_foot=(-.11, 0, .32, -4, -8)),
    run=dict(hips=(0, -.05, 0), hips_turn=(10, 14, 0), chest=(-16, 16, 0), head=(0, -8, 0), left=(.32, -.02, .36),
             left_dir=(.2, .8, .6), right=(-.36, -.16, -.18), left_foot=(.11, .22, -.44, 4, 80),
             right_foot=(-.11, .02, .46, -4, -12)),
    strike=dict(hips=(0, -.10, .05), hips_turn=(-20, 8, 0), chest=(-18, 4, 0), right=(-.30, .52, -.02),
                right_dir=(-.3, .6, -.8),
                left=(.30, .12, .40), left_dir=(.6, .1, 1), left_foot=(.15, 0, .42, 6, 0),
                right_foot=(-.15, 0, -.24, -42, 26)),
    struck=dict(hips=(0, -.14, .06), hips_turn=(16, 10, 0), chest=(26, 18, -6), right=(.16, -.02, .48),
                right_dir=(.7, -.3, .7),
                left=(.38, .02, .10), left_dir=(1, .1, .3), left_foot=(.15, 0, .46, 6, 0),
                right_foot=(-.15, 0, -.20, -40, 34)),
    fall=dict(hips=(0, .06, -.10), hips_turn=(0, -38, 10), chest=(0, -26, 10), head=(0, 26, 0), right=(-.52, .34, .10),
              right_dir=(-1, .4, 0), left=(.50, .30, .14), left_dir=(1, .4, 0), left_foot=(.18, .42, .44, 10, -40),
              right_foot=(-.16, .26, .34, -10, -30)),
    guard=dict(hips=(0, -.13, 0), hips_turn=(-20, 6, 0), chest=(0, 8, 0), right=(-.34, .04, .22),
               right_dir=(.2, .7, .7),
               left=(.12, .10, .40), left_dir=(.3, .05, 1), left_foot=(.16, 0, .24, 8, 0),
               right_foot=(-.16, 0, -.22, -46, 0)),
    row=dict(hips=(0, -.42, -.08), chest=(0, -14, 0), right=(-.14, .02, .40), right_dir=(-1, .1, .3),
             left=(.14, .02, .40),
             left_dir=(-1, .1, .3), left_foot=(.14, 0, .46, 6, 0), right_foot=(-.14, 0, .46, -6, 0)))


def person(name, pose="stand", brow=None, shouts=False, holds=(None, None), team=None, **changes):
    """Returns a character's mesh, and the middle of the face. The character stands at the origin and faces +z. `brow`
    is in degrees: positive for anger, negative for worry. `holds` is for the right and the left hand: the arguments of
    make_weapon() as a dictionary, "own" for the character's own weapon, or None. `team` is the colour of a character
    from another team. `changes` replace the colour of the hair, pieces of clothing, or values of the pose."""
    row = PEOPLE[name]
    wears = {piece: changes.pop(piece, options) for piece, options in row["wears"].items()}
    if brow is not None:
        wears["face"] = wears["face"] | dict(anger=brow)
    hands = {side: row.get(side) if item == "own" else item for side, item in zip(("right", "left"), holds)}
    row = {key: value for key, value in row.items() if key not in ("right", "left", "is_left_handed")}
    row |= dict(hair=changes.pop("hair", row.get("hair", "7A4A26")),
                wears={piece: options for piece, options in wears.items() if options is not None})
    row |= {side: item for side, item in hands.items() if item}
    figure = create_figure(row)
    if shouts:
        figure.block("head", figure.skull_point(.038, 0, 1, .052), figure._sized(.052, .042, .03), "5A1512", "Head",
                     cut=.4)
    has_shield = bool(hands["left"]) and hands["left"]["kind"] == "shield"
    weapons = create_weapons(row)
    poser = create_poser(row, figure.bind_pose, "shield" if has_shield else "dual", weapons)
    values = STANDING | {key: np.array(value, float) for key, value in (POSES[pose] | changes).items()}
    rotations, positions = poser.solve(values)
    mesh = join(apply_pose(figure.mesh(), figure.bind_pose, rotations, positions),
                [weapon_in_hand(weapon, side, rotations, positions) for side, weapon in weapons.items()])
    return apply_team_colour(mesh, team) if team else mesh, positions["Head"] + rotations["Head"] @ (
        0, .13 * figure.size, .05)


def thing(**options):
    """Creates a weapon or tool that nobody holds, such as a sword in the ground."""
    return make_weapon(**options)


# ---- Ravens

BLACK, GLOSS, BEAK = "20222C", "343A4E", "4A4540"


def raven(is_flying=False, lift=20.):
    """Creates a raven that looks straight ahead. Its claws are at the origin. `lift` is how far the wings
    are raised in flight, in degrees."""
    body = loft([ring(8, wide, high, (0, y, z), (1, 0, 0), (0, 1, 0)) for z, wide, high, y in (
        (-.17, .02, .014, .07), (-.08, .062, .05, .10), (.02, .078, .072, .13), (.10, .056, .056, .17),
        (.15, .044, .044, .215), (.19, .045, .042, .235), (.225, .026, .026, .232))], BLACK, smooth=40)
    beak = join(tuft((0, .236, .215), (0, -.10, 1), .085, .020, BEAK),
                tuft((0, .222, .215), (0, -.06, 1), .062, .014, BLACK))
    eyes = [tuft((side * .034, .250, .200), (side, .1, .3), .012, .010, "F0E6C8") for side in (-1, 1)]
    tail = [board([(-.018, 0), (.018, 0), (.026, -.20), (-.026, -.20)], .008,
                  BLACK).rotate("x", 90).rotate("y", (i - 1) * 9).move(0, .085, -.12) for i in range(3)]
    legs = [tuft((side * .028, .08, .03), (0, -1, 0), .09, .010, BEAK, up=(0, 0, 1)) for side in (-1, 1)]
    wings = []
    for side in (-1, 1):
        if is_flying:
            feathers = [board([(0, .05), (.30, .07), (.58 - .05 * i, .02 - .07 * i), (.30, -.08 - .02 * i), (0, -.10)],
                              .010,
                              GLOSS if i % 2 else BLACK).move(0, 0, .004 * i) for i in range(4)]
            wing = join(feathers).rotate("x", 90)
            if side < 0:
                wing = wing.scale(-1, 1, 1)
            wings.append(wing.rotate("z", side * lift).move(side * .05, .16, .04))
        else:
            wings.append(loft([ring(6, wide, high, (side * .062, y, z), (1, 0, 0), (0, 1, 0)) for z, wide, high, y in (
                (-.24, .008, .010, .07), (-.10, .020, .040, .11), (.04, .026, .055, .145), (.10, .010, .020, .16))],
                              GLOSS, smooth=30))
    return join(body, beak, eyes, tail, legs if not is_flying else None, wings)


def ghost(mesh):
    """Makes a mesh pale and glowing."""
    brightness = mesh.colours[..., :3] @ np.array([.3, .6, .1])
    colours = mesh.colours.copy()
    colours[..., :3] = np.array([.50, .82, .86]) + (brightness[..., None] - .4) * np.array([.55, .50, .45])
    colours[..., 3] = 0  # no team colour
    return mesh.replace(colours=np.clip(colours, 0, 1))


def put(actor, x, y, z, yaw):
    """Returns the mesh and the face of an actor at this position."""
    mesh, face = actor
    return mesh.put(x, y, z, yaw), rotation("y", yaw) @ face + (x, y, z)
