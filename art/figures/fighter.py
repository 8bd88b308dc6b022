"""The files of a character: the joints and meshes, the view in battles, and the weapons."""
from functools import partial

import numpy as np

from figures.body import PARTS
from figures.dress import dressed, figure_sky, weapons_of
from figures.skeleton import ARM, GRIP, JOINTS, PARENTS, SIDES, grip_axes
from figures.views import TAGS, fighter_view, voice_of, weapon_view
from figures.weapons import LOOKS, forged, make_weapon
from kit import chance
from kit.designs import write
from kit.gltf import Model
from kit.mesh import join

CROWD_DETAIL = .5


def _skeleton(model, joints):
    """Returns the nodes of the joints, the root node, and the skin."""
    root = model.node("mesh")
    nodes = {}
    for name in JOINTS:
        parent = PARENTS[name]
        nodes[name] = model.node(name, nodes[parent] if parent else root,
                                 at=joints[name] - (joints[parent] if parent else 0))
    return nodes, root, model.skin([nodes[name] for name in JOINTS], [joints[name] for name in JOINTS])


def _add_tags(model, nodes, root):
    for _, side in SIDES:
        model.node("hand_weapon_" + side[0].lower(), nodes[side + "Hand"], at=ARM[side] * GRIP, turn=grip_axes(side))
    for tag, (joint, place) in TAGS.items():
        model.node(tag, nodes[joint] if joint else root, at=place)


def make(folder, name, row, view, can_lose_parts=False):
    """Writes the joints, and each mesh in a file of its own, since a battle loads only those that it shows. `view` is
    the game's name for the character's view in battles."""
    chance.seed(name)
    figure, models = dressed(row), folder / "resources/models/characters"
    model = Model()
    nodes, root, _ = _skeleton(model, figure.joints)
    _add_tags(model, nodes, root)
    whole, simple = figure.mesh(), dressed(row, CROWD_DETAIL)
    paths = [_saved(model, models / f"{name}.glb"),
             *(_save_mesh(models / f"{name}/{detail}.glb", mesh, figure_sky(mesh), figure.joints)
               for detail, mesh in dict(solid=whole, simple=simple.mesh()).items())]
    pieces = {}
    if can_lose_parts:
        cuts = figure.cuts()
        for part in PARTS:
            attached, loose = join(figure.mesh(part), cuts[part]), join(simple.mesh(part), cuts[part])
            low, high = loose.points.reshape(-1, 3).min(0), loose.points.reshape(-1, 3).max(0)
            middle = (low + high) / 2
            pieces[part] = middle, high - low
            paths += [_save_mesh(models / f"{name}/{part}_precut.glb", attached, figure_sky(attached, whole),
                                 figure.joints),
                      _save_mesh(models / f"{name}/{part}_cutoff.glb", loose.move(*-middle), figure_sky(loose))]
    return [*paths, write(folder / f"resources/entity/renderers/characters/{view}.json",
                          fighter_view(view, name, voice_of(row["build"]), figure.joints, pieces))]


def _save_mesh(path, mesh, sky, joints=None):
    """With joints, the mesh follows them."""
    model = Model()
    model.node(path.stem, mesh=mesh, sky=sky, skin=None if joints is None else _skeleton(model, joints)[2])
    return _saved(model, path)


def _saved(model, path):
    model.save(path)
    return path


def make_villager(folder, name, row, place="village"):
    """Tools are a part of the villager."""
    chance.seed(name)
    figure, simple = dressed(row), dressed(row, CROWD_DETAIL)
    for side, tool in weapons_of(row).items():
        for body in (figure, simple):
            body.hold(side, tool)
    return [_save_figure(folder / f"resources/models/{place}/{name}.glb", figure, simple)]


def _save_figure(path, figure, simple):
    model = Model()
    nodes, root, skin = _skeleton(model, figure.joints)
    _add_tags(model, nodes, root)
    body, crowd = figure.mesh(), simple.mesh()
    model.node("mesh_solid", root, body, sky=figure_sky(body), skin=skin)
    model.node("mesh_solid_lod_01", root, crowd, sky=figure_sky(crowd, body), skin=skin)
    return _saved(model, path)


def make_weapons(folder, name, row, hold, is_hero=False):
    """Writes a weapon for each hand, and one for the hand that the game chooses. A hero's weapons have another look for
    each recipe. These looks are only meshes, which the game puts into the first one."""
    held = {hand: row[hand] for hand in ("right", "left") if hand in row}
    make = partial(forged, look=1) if is_hero else make_weapon
    main = "left" if row.get("is_left_handed") else "right"
    paths = [path for hand, options in (held | dict(any=held[main])).items()
             for path in _save_weapon(folder, f"{name}/weapon_{hand}_01", options["kind"], hold, make(**options))]
    for hand, options in held.items() if is_hero else ():
        for look in range(2, len(LOOKS) + 1):
            weapon = forged(look=look, **options)
            paths.append(_save_mesh(folder / f"resources/models/weapons/{name}/weapon_{hand}_{look:02}.glb", weapon,
                                    _sky_of(weapon)))
    return paths


def _sky_of(weapon):
    return np.maximum(figure_sky(weapon), .55)


def make_throwables(folder):
    return [path for name, kind in (("javelins/javelin", "javelin"), ("torchs/torch", "torch"))
            for path in _save_weapon(folder, name, kind, "one", make_weapon(kind))]


def _save_weapon(folder, name, kind, hold, weapon):
    """Writes the weapon's model, and its view in battles."""
    model = Model()
    root = model.node("weapon", mesh=weapon, sky=_sky_of(weapon))
    low, high = weapon.points.reshape(-1, 3).min(0), weapon.points.reshape(-1, 3).max(0)
    model.node("collider", root, at=(low + high) / 2, size=[round(float(x), 3) for x in high - low])
    model.node("tag_effect", root, at=(0, high[1] * .8, 0))
    return [_saved(model, folder / f"resources/models/weapons/{name}.glb"),
            write(folder / f"resources/templates/objects/weapons/{name}.json",
                  weapon_view(name, kind, hold, low, high))]
