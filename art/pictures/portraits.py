"""Pictures of fighters and of what they wear, drawn from their models with an ink line round them."""
import numpy as np
from PIL import Image

from figures.body import BONE, BRONZE, GOLD, IRON, STEEL
from figures.dress import Model
from figures.motion import mirrored
from figures.motions import at_ease
from figures.skeleton import Build
from figures.wear import Figure
from figures.weapons import make_weapon
from interface.svg import save
from kit import chance
from kit.colours import mix
from pictures.moods import STUDIO
from pictures.painter import Scene, portrait


def _on_gold(picture):
    """A round ground behind him, with soft edges."""
    x, y = np.mgrid[-1:1:picture.width * 1j, -1:1:picture.height * 1j]
    share = np.clip((.97 - np.hypot(x, y)) * picture.width / 4, 0, 1)
    ground = Image.new("RGBA", picture.size, "#D99A2B")
    ground.putalpha(Image.fromarray((share * 255).astype("uint8")))
    return Image.alpha_composite(ground, picture)


def make(folder, name, row, hold, is_hero, team="own"):
    """Head and shoulders, the whole figure, and a small head for the lists of a battle. Heroes also have a portrait for
    the second of their class, whose body is the same: he looks the other way, before a golden ground."""
    model = Model(name, row, hold)
    pose = at_ease(row["style"])
    if row.get("is_left_handed"):
        pose = mirrored(pose)
    turns, places = model.poser.solve(pose)
    mesh, sky = model.posed(turns, places)
    scene = Scene().add(mesh, team, sky, is_figure=True)
    head = places["Head"] + np.array([[x, y, z] for x in (-.40, .40) for y in (-.24, .52) for z in (-.2, .2)])
    close = portrait(scene, head, STUDIO, (256, 256), -20, 5, 3)
    whole = portrait(scene, mesh.points, STUDIO, (512, 640), -22, 7, 3.5)
    gui = folder / "resources/gui"
    small = close.resize((96, 96))
    kind = "log_characters/log_" if is_hero else "log_npc/log_npc_"
    paths = [save(close, gui / f"hud/characters/character_{name}.png", 200),
             save(whole, gui / f"hud/characters/character_{name}_big.png", 200),
             save(small, gui / f"hud/battle_icons/{kind}{name}.png", 200)]
    if is_hero:
        other = _on_gold(portrait(scene, head, STUDIO, (256, 256), 20, 5, 3))
        paths += [save(other, gui / f"hud/characters/character_{name}_other.png", 200),
                  save(close, gui / f"village/history_icons/history_{name}.png", 200),
                  save(whole.resize((320, 400)), gui / f"village/comics_bundles_icons/comics_bundle_{name}.png", 200)]
    return paths


def make_group(folder, heroes):
    """For what belongs to all heroes. `heroes`: rows of some, with how they hold their weapons."""
    scene, points = Scene(), []
    for i, (name, (row, hold)) in enumerate(heroes.items()):
        model = Model(name, row, hold)
        mesh, sky = model.posed(*model.poser.solve(at_ease(row["style"])))
        place = (0, -.68, .68)[i]
        mesh = mesh.put(place, 0, -abs(place) * .7, -place * 25)
        scene.add(mesh, "own", sky, is_figure=True)
        points.append(mesh.points.reshape(-1, 3))
    whole = np.concatenate(points)
    gui = folder / "resources/gui/village"
    busts = whole[(whole[:, 1] > 1.1) & (whole[:, 1] < 1.95) & (np.abs(whole[:, 0]) < .92)]
    return [save(portrait(scene, busts, STUDIO, (256, 256), -8, 5, 3), gui / "history_icons/history_all_characters.png",
                 200),
            save(portrait(scene, whole, STUDIO, (320, 400), -8, 7, 2.5),
                 gui / "comics_bundles_icons/comics_bundle_allcharacters.png", 200)]


# ---- Weapons and armour: the look's number chooses metals and colours

METALS = ((STEEL, BRONZE), (STEEL, GOLD), (IRON, STEEL), ("B9C9D6", GOLD), ("8FA7C4", BONE), ("D9C48A", "B9473A"),
          ("DDE6EC", "4F6E8C"), ("E3B94A", STEEL), ("6E7F9C", "E06A3A"), ("F0DFA0", "7A4A86"), ("BFE8EE", GOLD))
CLOTHS = ("8A6A44", "5F7A4C", "4F6E8C", "7A4A86", "B9473A", "CF962B", "3E8C86", "A8557A", "3D4E73", "8C2F3A", "E9E4D4")


def _shield(radius, pattern, tall=1.):
    return lambda blade, trim, cloth: make_weapon("shield", radius=radius, face=cloth, rim=trim, boss=blade,
                                                  pattern=pattern, tall=tall)


def _worn(*pieces):
    """What it looks like without anybody in it."""
    def make_piece(blade, trim, cloth):
        figure = Figure(Build(bulk=1.1))
        figure.torso(cloth)
        for part in figure.parts.values():
            part.clear()
        for name, options in pieces:
            colours = dict(blade=blade, trim=trim, cloth=cloth)
            getattr(figure, name)(**{key: colours.get(value, value) for key, value in options.items()})
        return figure.mesh()
    return make_piece


ITEMS = dict(
    light_sword=lambda blade, trim, cloth: make_weapon("sword", length=.50, blade=blade, guard=trim, curve=.06),
    standard_sword=lambda blade, trim, cloth: make_weapon("sword", blade=blade, guard=trim),
    broadsword=lambda blade, trim, cloth: make_weapon("sword", width=.074, blade=blade, guard=trim),
    heavy_sword=lambda blade, trim, cloth: make_weapon("sword", length=1., width=.070, hilt=.28, blade=blade,
                                                       guard=trim),
    spear=lambda blade, trim, cloth: make_weapon("spear", length=.6, low=-.4, head=blade, trim=trim),
    staff=lambda blade, trim, cloth: make_weapon("staff", length=.6, low=-.4, gem=mix(cloth, "FFFFFF", .4)),
    light_axe=lambda blade, trim, cloth: make_weapon("axe", length=.48, size=.9, low=-.2, trim=trim),
    standard_axe=lambda blade, trim, cloth: make_weapon("axe", trim=trim),
    heavy_axe=lambda blade, trim, cloth: make_weapon("axe", length=.7, size=1.4, trim=trim),
    double_sharp_axe=lambda blade, trim, cloth: make_weapon("axe", length=.66, is_double=True, trim=trim),
    small_shield=_shield(.24, "ring"), large_shield=_shield(.34, "cross"), big_shield=_shield(.34, "half", 1.4),
    helmet=_worn(("headgear", dict(kind="nasal", paint="blade", trim="trim"))),
    hood=_worn(("headgear", dict(kind="hood", paint="cloth", trim="trim"))),
    chest=_worn(("breastplate", dict(paint="cloth", trim="trim", metal=.1)),
                ("shoulder_plates", dict(paint="cloth", trim="trim"))),
    heavy_chest=_worn(("breastplate", dict(paint="blade", trim="trim")),
                      ("shoulder_plates", dict(paint="blade", trim="trim", metal=.8)),
                      ("fur_collar", dict(paint="cloth"))))
LEANING = ("sword", "axe", "spear", "staff")


def make_items(folder, name):
    paths = []
    for look, (metals, cloth) in enumerate(zip(METALS, CLOTHS), 1):
        chance.seed(name)
        item = ITEMS[name](*metals, cloth)
        if name.endswith(LEANING):
            item = item.turn("y", -90).turn("z", -42)
        scene = Scene(24).add(item, "own", is_figure=True)
        picture = portrait(scene, item.points, STUDIO, (192, 192), 12, 10, 3)
        paths.append(save(picture, folder / f"resources/gui/village/equipment_icons/{name}_{look:02}.png", 200))
    return paths
