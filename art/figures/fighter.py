"""The files of a fighter: his model with two levels of detail, his parts for when he loses them, his weapons."""
import numpy as np

from figures.body import PARTS
from figures.dress import dressed, figure_sky, weapons_of
from figures.skeleton import ARM, GRIP, JOINTS, PARENTS, SIDES, grip_axes
from figures.weapons import make_weapon
from kit import chance
from kit.gltf import Model
from kit.mesh import join

# Places that the game's code asks for: the joint that each hangs on, and where.
TAGS = dict(tag_head=("Head", (0, .16, 0)), tag_head_effect=("Head", (0, .34, 0)), tag_health_bar=(None, (0, 2.25, 0)),
            tag_flag=(None, (0, 2.45, 0)), tag_target=("Spine1", (0, .08, 0)), tag_pet=("LeftShoulder", (.13, .10, 0)),
            tag_body=("Spine", (0, 0, 0)), tag_leftarm=("LeftArm", (0, 0, 0)), tag_rightarm=("RightArm", (0, 0, 0)),
            tag_leftleg=("LeftUpLeg", (0, 0, 0)), tag_rightleg=("RightUpLeg", (0, 0, 0)),
            hand_chest_l=("LeftHand", (.05, -.06, .08)))
CROWD_DETAIL = .5


def _skeleton(model, joints):
    """Answers the nodes of the joints, the one that all hang on, and the skin."""
    root = model.node("mesh")
    nodes = {}
    for name in JOINTS:
        parent = PARENTS[name]
        nodes[name] = model.node(name, nodes[parent] if parent else root,
                                 at=joints[name] - (joints[parent] if parent else 0))
    return nodes, root, model.skin([nodes[name] for name in JOINTS], [joints[name] for name in JOINTS])


def make(folder, name, row):
    chance.seed(name)
    return [_save_figure(folder / f"resources/models/characters/{name}.glb", dressed(row), dressed(row, CROWD_DETAIL))]


def make_villager(folder, name, row):
    """What he works with belongs to him."""
    chance.seed(name)
    figure, simple = dressed(row), dressed(row, CROWD_DETAIL)
    for side, tool in weapons_of(row).items():
        for body in (figure, simple):
            body.hold(side, tool)
    return [_save_figure(folder / f"resources/models/village/{name}.glb", figure, simple)]


def _save_figure(path, figure, simple):
    model = Model()
    nodes, root, skin = _skeleton(model, figure.joints)
    for _, side in SIDES:
        model.node("hand_weapon_" + side[0].lower(), nodes[side + "Hand"], at=ARM[side] * GRIP, turn=grip_axes(side))
    for tag, (joint, place) in TAGS.items():
        model.node(tag, nodes[joint] if joint else root, at=place)
    body, crowd = figure.mesh(), simple.mesh()
    model.node("mesh_solid", root, body, sky=figure_sky(body), skin=skin)
    model.node("mesh_solid_lod_01", root, crowd, sky=figure_sky(crowd, body), skin=skin)
    model.save(path)
    return path


def make_parts(folder, name, row):
    """For each part a skin that still follows the joints, and a loose piece."""
    chance.seed(name)
    figure, simple = dressed(row), dressed(row, CROWD_DETAIL)
    model = Model()
    _, root, skin = _skeleton(model, figure.joints)
    gore = model.node("mesh_gore_generic", root)
    whole, cuts = figure.mesh(), figure.cuts()
    for part in PARTS:
        held, loose = join(figure.mesh(part), cuts[part]), join(simple.mesh(part), cuts[part])
        model.node(part + "_precut", gore, held, sky=figure_sky(held, whole), skin=skin)
        middle = loose.centres().mean(0)
        model.node(part + "_cutoff", gore, loose.move(*-middle), at=middle, sky=figure_sky(loose))
    path = folder / f"resources/models/characters/{name}_parts.glb"
    model.save(path)
    return [path]


def make_weapons(folder, name, row):
    """One for each hand, and one for the hand that the game leaves open."""
    weapons = {side.lower(): weapon for side, weapon in weapons_of(row).items()}
    main = "left" if row.get("is_left_handed") else "right"
    return [_save_weapon(folder / f"resources/models/weapons/{name}/weapon_{hand}_01.glb", weapon)
            for hand, weapon in (weapons | dict(any=weapons[main])).items()]


def make_throwables(folder):
    return [_save_weapon(folder / f"resources/models/weapons/{path}.glb", make_weapon(kind))
            for path, kind in (("javelins/javelin", "javelin"), ("torchs/torch", "torch"))]


def _save_weapon(path, weapon):
    model = Model()
    root = model.node("weapon", mesh=weapon, sky=np.maximum(figure_sky(weapon), .55))
    low, high = weapon.points.reshape(-1, 3).min(0), weapon.points.reshape(-1, 3).max(0)
    model.node("collider", root, at=(low + high) / 2, size=[round(float(x), 3) for x in high - low])
    model.node("tag_effect", root, at=(0, high[1] * .8, 0))
    model.save(path)
    return path
