"""Writes the files of a character: the skeleton and meshes, the view in battles, and the weapons."""
from functools import partial

import numpy as np

from figures.body import PARTS
from figures.characters import create_figure, create_weapons, figure_ao
from figures.skeleton import ARM_DIRECTION, BONES, GRIP, PARENTS, SIDES, grip_axes
from figures.views import TAGS, fighter_view, voice_of, weapon_view
from figures.weapons import LOOKS, forged_weapon, make_weapon
from kit import rng
from kit.gltf import Model
from kit.json_files import write_json
from kit.mesh import join

CROWD_DETAIL = .5


def _skeleton(model, bind_pose):
    """Adds the bones to the model. Returns their nodes, the root node, and the skin."""
    root = model.node("mesh")
    nodes = {}
    for name in BONES:
        parent = PARENTS[name]
        nodes[name] = model.node(name, nodes[parent] if parent else root,
                                 at=bind_pose[name] - (bind_pose[parent] if parent else 0))
    return nodes, root, model.skin([nodes[name] for name in BONES], [bind_pose[name] for name in BONES])


def _add_tags(model, nodes, root):
    for _, side in SIDES:
        model.node("hand_weapon_" + side[0].lower(), nodes[side + "Hand"], at=ARM_DIRECTION[side] * GRIP,
                   rotation=grip_axes(side))
    for tag, (bone, position) in TAGS.items():
        model.node(tag, nodes[bone] if bone else root, at=position)


def make(folder, name, row, view, can_lose_parts=False):
    """Writes the skeleton, and each mesh in a file of its own, since a battle loads only those that it shows. `view` is
    the game's name for the character's view in battles."""
    rng.seed(name)
    figure, models = create_figure(row), folder / "resources/models/characters"
    model = Model()
    nodes, root, _ = _skeleton(model, figure.bind_pose)
    _add_tags(model, nodes, root)
    detailed, simple_figure = figure.mesh(), create_figure(row, CROWD_DETAIL)
    paths = [_save_model(model, models / f"{name}.glb"),
             *(_save_mesh(models / f"{name}/{detail}.glb", mesh, figure_ao(mesh), figure.bind_pose)
               for detail, mesh in dict(solid=detailed, simple=simple_figure.mesh()).items())]
    part_boxes = {}
    if can_lose_parts:
        cuts = figure.cuts()
        for part in PARTS:
            attached, loose = join(figure.mesh(part), cuts[part]), join(simple_figure.mesh(part), cuts[part])
            low, high = loose.points.reshape(-1, 3).min(0), loose.points.reshape(-1, 3).max(0)
            middle = (low + high) / 2
            part_boxes[part] = middle, high - low
            paths += [_save_mesh(models / f"{name}/{part}_precut.glb", attached, figure_ao(attached, detailed),
                                 figure.bind_pose),
                      _save_mesh(models / f"{name}/{part}_cutoff.glb", loose.move(*-middle), figure_ao(loose))]
    return [*paths, write_json(folder / f"resources/entity/renderers/characters/{view}.json",
                               fighter_view(view, name, voice_of(row["build"]), figure.bind_pose, part_boxes))]


def _save_mesh(path, mesh, ao, bind_pose=None):
    """With a bind pose, the mesh is skinned."""
    model = Model()
    model.node(path.stem, mesh=mesh, ao=ao, skin=None if bind_pose is None else _skeleton(model, bind_pose)[2])
    return _save_model(model, path)


def _save_model(model, path):
    model.save(path)
    return path


def make_villager(folder, name, row, model_folder="village"):
    """Writes a villager with two levels of detail. Tools are a part of the mesh."""
    rng.seed(name)
    figure, simple = create_figure(row), create_figure(row, CROWD_DETAIL)
    for side, tool in create_weapons(row).items():
        for any_figure in (figure, simple):
            any_figure.hold(side, tool)
    return [_save_figure(folder / f"resources/models/{model_folder}/{name}.glb", figure, simple)]


def _save_figure(path, figure, simple):
    model = Model()
    nodes, root, skin = _skeleton(model, figure.bind_pose)
    _add_tags(model, nodes, root)
    detailed, simple_mesh = figure.mesh(), simple.mesh()
    model.node("mesh_solid", root, detailed, ao=figure_ao(detailed), skin=skin)
    model.node("mesh_solid_lod_01", root, simple_mesh, ao=figure_ao(simple_mesh, detailed), skin=skin)
    return _save_model(model, path)


def make_weapons(folder, name, row, hold, is_hero=False):
    """Writes a weapon for each hand, and one that fits either hand. A hero's weapons have a different look for each
    recipe. Looks after the first are only meshes, which the game puts into the weapon with the first look."""
    weapons = {hand: row[hand] for hand in ("right", "left") if hand in row}
    create = partial(forged_weapon, look=1) if is_hero else make_weapon
    main_hand = "left" if row.get("is_left_handed") else "right"
    paths = [path for hand, options in (weapons | dict(any=weapons[main_hand])).items()
             for path in _save_weapon(folder, f"{name}/weapon_{hand}_01", options["kind"], hold, create(**options))]
    for hand, options in weapons.items() if is_hero else ():
        for look in range(2, len(LOOKS) + 1):
            weapon = forged_weapon(look=look, **options)
            paths.append(_save_mesh(folder / f"resources/models/weapons/{name}/weapon_{hand}_{look:02}.glb", weapon,
                                    _weapon_ao(weapon)))
    return paths


def _weapon_ao(weapon):
    return np.maximum(figure_ao(weapon), .55)


def make_throwables(folder):
    return [path for name, kind in (("javelins/javelin", "javelin"), ("torchs/torch", "torch"))
            for path in _save_weapon(folder, name, kind, "one", make_weapon(kind))]


def _save_weapon(folder, name, kind, hold, weapon):
    """Writes the weapon's model, and its view in battles."""
    model = Model()
    root = model.node("weapon", mesh=weapon, ao=_weapon_ao(weapon))
    low, high = weapon.points.reshape(-1, 3).min(0), weapon.points.reshape(-1, 3).max(0)
    model.node("collider", root, at=(low + high) / 2, size=[round(float(x), 3) for x in high - low])
    model.node("tag_effect", root, at=(0, high[1] * .8, 0))
    return [_save_model(model, folder / f"resources/models/weapons/{name}.glb"),
            write_json(folder / f"resources/templates/objects/weapons/{name}.json",
                       weapon_view(name, kind, hold, low, high))]
