"""Renders pictures of characters and their equipment from their models, with an ink outline."""
import numpy as np
from PIL import Image

from figures.character_motions import relaxed_pose
from figures.characters import Model
from figures.clothes import Figure
from figures.motion import mirror_pose
from figures.skeleton import Build
from figures.weapons import LOOKS, forged_weapon
from interface.svg import save
from kit import rng
from pictures.lighting import STUDIO
from pictures.renderer import Scene, portrait


def _add_golden_background(picture):
    """A round golden background with soft edges."""
    x, y = np.mgrid[-1:1:picture.width * 1j, -1:1:picture.height * 1j]
    opacity = np.clip((.97 - np.hypot(x, y)) * picture.width / 4, 0, 1)
    ground = Image.new("RGBA", picture.size, "#D99A2B")
    ground.putalpha(Image.fromarray((opacity * 255).astype("uint8")))
    return Image.alpha_composite(ground, picture)


def _with_short_spear(row):
    """Shortens a spear for pictures, which are scaled to their content: with the full length, the character would look
    like a child."""
    return row | {hand: row[hand] | dict(length=.5)
                  for hand in ("right", "left") if row.get(hand, {}).get("kind") == "spear"}


def make(folder, name, row, hold, is_hero, team="own"):
    """Renders the head and shoulders, the whole character, and a small head for the lists in battles. Heroes also have
    a portrait for the second hero of their type, who has the same body but looks the other way, on a golden
    background. `row` is the character's row of the cast, and `hold` is how they hold their weapons."""
    model = Model(name, _with_short_spear(row), hold)
    pose = relaxed_pose(row["style"])
    if row.get("is_left_handed"):
        pose = mirror_pose(pose)
    rotations, positions = model.poser.solve(pose)
    mesh, ao = model.pose(rotations, positions)
    scene = Scene().add(mesh, team, ao, is_figure=True)
    head = positions["Head"] + np.array([[x, y, z] for x in (-.40, .40) for y in (-.24, .52) for z in (-.2, .2)])
    # The last three numbers are the yaw, the pitch and the width of the outline.
    close = portrait(scene, head, STUDIO, (256, 256), -20, 5, 3)
    full_body = portrait(scene, mesh.points, STUDIO, (512, 640), -22, 7, 3.5)
    gui = folder / "resources/gui"
    small = close.resize((96, 96))
    kind = "log_characters/log_" if is_hero else "log_npc/log_npc_"
    # The sprites have 200 pixels per unit.
    paths = [save(close, gui / f"hud/characters/character_{name}.png", 200),
             save(full_body, gui / f"hud/characters/character_{name}_big.png", 200),
             save(small, gui / f"hud/battle_icons/{kind}{name}.png", 200)]
    if is_hero:
        second_hero = _add_golden_background(portrait(scene, head, STUDIO, (256, 256), 20, 5, 3))
        paths += [save(second_hero, gui / f"hud/characters/character_{name}_other.png", 200),
                  save(close, gui / f"village/history_icons/history_{name}.png", 200),
                  save(full_body.resize((320, 400)), gui / f"village/comics_bundles_icons/comics_bundle_{name}.png",
                       200)]
    return paths


def make_group(folder, heroes):
    """Renders three heroes together, for things that belong to all heroes. `heroes` contains the `row` and the `hold`
    of each: see make."""
    scene, points = Scene(), []
    for i, (name, (row, hold)) in enumerate(heroes.items()):
        model = Model(name, row, hold)
        mesh, ao = model.pose(*model.poser.solve(relaxed_pose(row["style"])))
        x = (0, -.68, .68)[i]
        mesh = mesh.put(x, 0, -abs(x) * .7, -x * 25)
        scene.add(mesh, "own", ao, is_figure=True)
        points.append(mesh.points.reshape(-1, 3))
    all_points = np.concatenate(points)
    gui = folder / "resources/gui/village"
    busts = all_points[(all_points[:, 1] > 1.1) & (all_points[:, 1] < 1.95) & (np.abs(all_points[:, 0]) < .92)]
    return [save(portrait(scene, busts, STUDIO, (256, 256), -8, 5, 3), gui / "history_icons/history_all_characters.png",
                 200),
            save(portrait(scene, all_points, STUDIO, (320, 400), -8, 7, 2.5),
                 gui / "comics_bundles_icons/comics_bundle_allcharacters.png", 200)]


# ---- Weapons and armour: each look has its own metals and cloth

CLOTHS = ("8A6A44", "5F7A4C", "4F6E8C", "7A4A86", "B9473A", "CF962B", "3E8C86", "A8557A", "3D4E73", "8C2F3A", "E9E4D4")


def _weapon(kind, **options):
    return lambda look, cloth: forged_weapon(kind, look, **options)


def _shield(radius, pattern, tall=1.):
    return lambda look, cloth: forged_weapon("shield", look, radius=radius, face=cloth, pattern=pattern, tall=tall)


def _armour(*pieces):
    """Makes armour without a character."""
    def make_piece(look, cloth):
        blade, trim, _ = LOOKS[look - 1]
        figure = Figure(Build(bulk=1.1))
        for name, options in pieces:
            colours = dict(blade=blade, trim=trim, cloth=cloth)
            getattr(figure, name)(**{key: colours.get(value, value) for key, value in options.items()})
        return figure.mesh()
    return make_piece


ITEMS = dict(
    light_sword=_weapon("sword", length=.50, curve=.06), standard_sword=_weapon("sword"),
    broadsword=_weapon("sword", width=.074), heavy_sword=_weapon("sword", length=1., width=.070, hilt=.28),
    spear=_weapon("spear", length=.6, low=-.4), staff=_weapon("staff", length=.6, low=-.4),
    light_axe=_weapon("axe", length=.48, size=.9, low=-.2), standard_axe=_weapon("axe"),
    heavy_axe=_weapon("axe", length=.7, size=1.4), double_sharp_axe=_weapon("axe", length=.66, is_double=True),
    small_shield=_shield(.24, "ring"), large_shield=_shield(.34, "cross"), big_shield=_shield(.34, "half", 1.4),
    helmet=_armour(("headgear", dict(kind="nasal", paint="blade", trim="trim"))),
    hood=_armour(("headgear", dict(kind="hood", paint="cloth", trim="trim"))),
    chest=_armour(("breastplate", dict(paint="cloth", trim="trim", metal=.1)),
                  ("shoulder_plates", dict(paint="cloth", trim="trim"))),
    heavy_chest=_armour(("breastplate", dict(paint="blade", trim="trim")),
                        ("shoulder_plates", dict(paint="blade", trim="trim", metal=.8)),
                        ("fur_collar", dict(paint="cloth"))))
LEANING = ("sword", "axe", "spear", "staff")


def make_items(folder, name):
    paths = []
    for look, cloth in enumerate(CLOTHS, 1):
        rng.seed(name)
        item = ITEMS[name](look, cloth)
        if name.endswith(LEANING):
            item = item.rotate("y", -90).rotate("z", -42)
        scene = Scene(ao_directions=24).add(item, "own", is_figure=True)
        picture = portrait(scene, item.points, STUDIO, (192, 192), 12, 10, 3)
        paths.append(save(picture, folder / f"resources/gui/village/equipment_icons/{name}_{look:02}.png", 200))
    return paths
