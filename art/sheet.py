#!/usr/bin/python3
"""Renders overviews of all generated content into build/looks, for review: art/sheet.py [NAME...]"""
import concurrent.futures
import functools
import sys

import numpy as np
import soundfile
from PIL import Image, ImageDraw

from figures.character_motions import relaxed_pose
from figures.characters import Model
from figures.clips import Tables, create_motion, pose_at_fraction
from figures.heroes import CAST, HEROES, VARIANTS
from figures.motion import mirror_pose
from kit import rng
from kit.colours import override_palette
from kit.gltf import read
from kit.mesh import join
from kit.shapes import box
from make import CONTENT, ROOT
from pictures.arenas import LIGHTING, create_scenery
from pictures.lighting import DAY, INDOORS, STUDIO
from pictures.renderer import Scene, portrait
from places.buildings import BUILDINGS, complete_building
from places.figureheads import FIGUREHEADS, figurehead
from places.regions import COVERS, REGIONS, THINGS
from places.rooms import ROOMS
from sounds.synth import RATE, loudness
from stories import pages
from stories.episodes import EPISODES, draw_page

GENERATED, SHEETS = CONTENT / "generated/resources", ROOT / "build/looks"
GROUND = "8A9670"


def _contact_sheet(paths, cell, width=1600, colour="#33475A"):
    """Arranges small pictures side by side, without duplicates."""
    pictures, seen_data = [], set()
    for path in paths:
        picture = Image.open(path).convert("RGBA")
        if (data := picture.tobytes()) not in seen_data:
            seen_data.add(data)
            picture.thumbnail((cell, cell))
            pictures.append((path.stem, picture))
    columns, row = width // (cell + 6), max(picture.height for _, picture in pictures) + 18
    sheet = Image.new("RGB", (width, row * -(-len(pictures) // columns)), colour)
    for i, (name, picture) in enumerate(pictures):
        x, y = i % columns * (cell + 6) + 3, i // columns * row + 3
        sheet.paste(picture, (x, y), picture)
        ImageDraw.Draw(sheet).text((x, y + row - 18), name[:cell // 6], "#CFDDE8")
    return sheet


def interface():
    return _contact_sheet(sorted((GENERATED / "gui/kit").glob("*.png")), 150)


def icons():
    return _contact_sheet(sorted((GENERATED / "gui/icons").glob("*.png")), 84)


def emblems():
    return _contact_sheet(sorted(path for folder in ("hud", "village")
                                 for path in (GENERATED / "gui" / folder).rglob("*.png")), 84)


def _labelled_cells(pictures, width=1600, colour="#33475A"):
    """Arranges pictures of the same size with their names."""
    side = next(iter(pictures.values())).width
    columns = width // side
    sheet = Image.new("RGB", (width, (side + 14) * -(-len(pictures) // columns)), colour)
    for i, (name, picture) in enumerate(pictures.items()):
        x, y = i % columns * side, i // columns * (side + 14)
        sheet.paste(picture, (x, y), picture)
        ImageDraw.Draw(sheet).text((x + 4, y + side), name[-side // 6:], "#CFDDE8")
    return sheet


def models():
    """The models of objects with all their parts. Stages of damage are side by side."""
    pictures = {}
    for path in sorted((GENERATED / "models").rglob("*.glb")):
        if path.parts[-2] in ("arenas", "characters") or path.parts[-3] in ("characters", "houses"):
            continue
        scene, points = Scene(), []
        for name, mesh, ao in read(path):
            stage = int(name[6]) if name.startswith("stage_") else 0
            mesh = mesh.move(stage * 1.3 * mesh.size()[0])
            scene.add(mesh, "own", ao, is_figure=path.parts[-2] == "weapons")
            points.append(mesh.points)
        if points:
            pictures[path.relative_to(GENERATED / "models").with_suffix("").as_posix()] = \
                portrait(scene, np.concatenate(points), STUDIO, (160, 160), yaw=-30, pitch=20, outline=1.5)
    return _labelled_cells(pictures)


def _tables():
    return Tables(CONTENT / "config/characters")


def _stage():
    scene = Scene(24)
    floor = box(90, .2, 90, GROUND, low=-.2)
    return scene.add(floor, "none", np.ones((len(floor), 3)))


def fighters():
    """All characters from the game's camera: from behind, and from the front in the colour of the other team."""
    scene, tables = _stage(), _tables()
    for i, (name, row) in enumerate(CAST.items()):
        model = Model(name, row, tables.attribute(name, "Set"))
        clip = tables.attribute(name, "Set") + "_idle"
        motion = create_motion(clip, tables.clips_of(name)[clip], tables.attribute(name, "Set"), row["style"],
                               model.poser.size, row.get("is_left_handed", False))
        mesh, ao = model.pose(*pose_at_fraction(model.poser, motion, 0))
        for yaw, team, z in ((0, "enemy", 0), (180, "own", 2.4)):
            scene.add(mesh.put((i % 11 - 5) * 1.45, 0, z + i // 11 * 5.2, yaw), team, ao, True)
    return scene.render((0, 7.5, 21), (0, .6, 3.2), DAY, (1600, 900), angle=34, shadow_range=14)


def heroes():
    """All characters and their variants from the front, in rows."""
    scene, tables = _stage(), _tables()
    for i, (name, row) in enumerate((CAST | VARIANTS).items()):
        hold = tables.attribute(name, "Set") if name in CAST else row["style"]  # the tables have no variants
        model = Model(name, row, hold)
        pose = relaxed_pose(row["style"])
        mesh, ao = model.pose(*model.poser.solve(mirror_pose(pose) if row.get("is_left_handed") else pose))
        scene.add(mesh.put((i % 9 - 4) * 1.62, i // 9 * 2.35, i // 9 * -2.35, -14), "own" if i % 2 else "enemy", ao,
                  True)
    return scene.render((0, 3.3, 40), (0, 3.3, 0), STUDIO, (2000, 1000), angle=10.4, shadow_range=14, near=5)


def _strip(name, model, clip, timing, hold):
    """The frames of an animation clip from left to right."""
    row, scene = CAST[name], _stage()
    motion = create_motion(clip, timing, hold, row["style"], model.poser.size, row.get("is_left_handed", False))
    for i in range(8):
        mesh, ao = model.pose(*pose_at_fraction(model.poser, motion, i / 7, timing["forward"]))
        scene.add(mesh.put((i - 3.5) * 1.9, 0, 0, 60), "own", ao, True)
    strip = scene.render((0, 2.6, 42), (0, 1., 0), STUDIO, (760, 130), angle=3.4, shadow_range=11, shadow_size=1024,
                         near=5)
    ImageDraw.Draw(strip).text((4, 4), f"{name}, {clip}  {timing['length']} s", "#1E2A38")
    return strip


def _in_columns(strips, columns=3):
    rows = -(-len(strips) // columns)
    sheet = Image.new("RGB", (760 * columns, 130 * rows))
    for i, strip in enumerate(strips):
        sheet.paste(strip, (i // rows * 760, i % rows * 130))
    return sheet


def clips(name):
    """All animation clips of a character."""
    tables, hold = _tables(), _tables().attribute(name, "Set")
    model = Model(name, CAST[name], hold)
    return _in_columns([_strip(name, model, clip, timing, hold) for clip, timing in tables.clips_of(name).items()])


def abilities():
    """The animation clips of each hero's own abilities."""
    tables, strips = _tables(), []
    for name in HEROES:
        hold = tables.attribute(name, "Set")
        model, timings = Model(name, CAST[name], hold), tables.clips_of(name)
        used = {tables.attribute(name, key) + tables.attribute(name, "Hand") for key in
                ("Ability1", "Ability1RightHand", "Ability1End", "Ability2")}
        strips += [_strip(name, model, clip, timings[clip], hold) for clip in sorted(used)]
    return _in_columns(strips, 2)


def buildings():
    """Each building at some of its levels."""
    levels, scene, x = (1, 4, 7, 10), _stage(), -52.
    for name in BUILDINGS:
        row = [complete_building(name, level) for level in levels]
        half_width = max(mesh.size()[0] for mesh in row) / 2
        for i, mesh in enumerate(row):
            scene.add(mesh.move(x + half_width, 0, 22 - 17 * i))
        x += 2 * half_width + 1.6
    return scene.render((-2, 62, 84), (-2, .2, -5), DAY | dict(sun_direction=(.35, .72, .62)), (1600, 900), angle=28,
                        shadow_range=70)


def figureheads():
    scene = _stage()
    for i, kind in enumerate(FIGUREHEADS):
        for level in (1, 2, 3):
            scene.add(figurehead(kind, level).move(i * 2.4 - 9.6, .6, 4.5 - level * 3))
    return scene.render((9, 8, 24), (0, .9, -1.8), DAY, (1600, 560), angle=17, shadow_range=24)


def things():
    """The objects in the arenas of all regions."""
    kinds = {build for region in REGIONS.values() for build in region.things.values()}
    meshes = [build() for build in [*THINGS.values(), *sorted(kinds - set(THINGS.values()), key=lambda k: k.__name__)]]
    trees = dict.fromkeys(region.cover(kind).make for region in REGIONS.values() for kind in COVERS)
    meshes += [join(make()) for make in trees]
    meshes += [build() for region in REGIONS.values() for build in dict.fromkeys(mark[0] for mark in region.landmarks)]
    meshes = sorted((mesh for mesh in meshes if mesh.size().max() < 8), key=lambda mesh: -mesh.size().max())
    scene, x, z = _stage(), -13., -9.
    for mesh in meshes:
        half_width = max(mesh.size()[0], mesh.size()[2]) / 2 + .35
        if x + 2 * half_width > 13:
            x, z = -13., z + 4.5
        scene.add(mesh.rotate("y", 15).move(x + half_width, 0, z))
        x += 2 * half_width
    return scene.render((0, 15, 36), (0, 1.2, -3), DAY, (2000, 900), angle=21, shadow_range=26)


def rooms():
    pictures = []
    for name, build in ROOMS.items():
        rng.seed(name)
        room, scene = build(), Scene()
        scene.add(room.mesh)
        for fire in room.fires:
            scene.add_fire(*fire)
        pictures.append(scene.render((0, 5.2, 11.5), (0, 1.5, -1), INDOORS, (800, 450), angle=42, shadow_range=14))
    sheet = Image.new("RGB", (2400, 900))
    for i, picture in enumerate(pictures):
        sheet.paste(picture, (i % 3 * 800, i // 3 * 450))
    return sheet


# Positions of heroes in an arena in model space, and their directions.
STANDS = (0, -9, 0), (-21, -4, 40), (1, 17.5, 4), (14, 22, -60), (-14, 38, 100), (24, 9, -75)


def arena(name):
    """An arena from the game's camera: 8.6 m behind a hero and 5 m above the ground."""
    row, views = CAST["swordsman"], []
    with override_palette(REGIONS[name].palette):
        battlefield, scenery = create_scenery(name)
        scene, model = scenery.scene(), Model("swordsman", row, "shield")
    mesh, ao = model.pose(*model.poser.solve(relaxed_pose(row["style"])))
    for x, z, yaw in STANDS:
        scene.add(mesh.put(x, battlefield.land.y(x, z), z, yaw), "own", ao, True)
    for x, z, yaw in STANDS:
        ahead, ground = np.array([np.sin(np.radians(yaw)), 0, np.cos(np.radians(yaw))]), battlefield.land.y(x, z)
        views.append(scene.render(np.array([x, ground + 5, z]) - ahead * 8.6, np.array([x, ground, z]) + ahead * 5,
                                  LIGHTING[name], (960, 540), angle=46, sharpness=1, shadow_range=30))
    sheet = Image.new("RGB", (1920, 1620))
    for i, view in enumerate(views):
        sheet.paste(view, (i % 2 * 960, i // 2 * 540))
    return sheet


def whole_screens():
    """The pictures that fill the screen while the game loads or the player logs in."""
    return _contact_sheet(sorted(GENERATED.rglob("gui/**/*.jpg")), 780)


def story(name):
    """The pages of an episode. Only the game fills the speech bubbles."""
    rows_and_shots = EPISODES[name]["pages"]
    sheet = Image.new("RGB", (pages.WIDTH, pages.HEIGHT * len(rows_and_shots)), "#0E1219")
    for i, (rows, shots) in enumerate(rows_and_shots):
        for (_, picture, _), corners in zip(draw_page(name, i + 1, rows, shots), pages.frames_of(rows)):
            left, top, *_ = pages.box_of(corners)
            sheet.paste(picture, (int(left), int(top) + i * pages.HEIGHT), picture)
    return sheet


def sounds():
    """The loudness and spectrogram of each sound. The frequencies are from 60 to 12,000 Hz."""
    cells = []
    for path in sorted((GENERATED / "audio/clips").rglob("*.flac")):
        sound, _ = soundfile.read(path)
        step = max(len(sound) // 150, 64)
        window = np.hanning(2048)
        slices = np.array([np.abs(np.fft.rfft(np.pad(sound[i:i + 2048],
                                                     (0, max(0, 2048 - len(sound[i:i + 2048])))) * window))
                           for i in range(0, len(sound), step)][:150])
        rows = np.geomspace(60, 12000, 80) / RATE * 2048
        levels = np.clip((20 * np.log10(slices[:, rows.astype(int)] + 1e-4) + 50) * 3, 0, 255)
        picture = Image.fromarray(levels.T[::-1].astype("u1")).resize((150, 80))
        cell = Image.new("L", (156, 104), 30)
        cell.paste(picture, (3, 3))
        ImageDraw.Draw(cell).text((3, 84), f"{path.stem[:17]} {loudness(sound):.0f}", 230)
        cells.append(cell)
    sheet = Image.new("L", (1560, 104 * -(-len(cells) // 10)))
    for i, cell in enumerate(cells):
        sheet.paste(cell, (i % 10 * 156, i // 10 * 104))
    return sheet


OVERVIEWS = dict(
    interface=interface, icons=icons, emblems=emblems, heroes=heroes, fighters=fighters, models=models,
    abilities=abilities, buildings=buildings, things=things, rooms=rooms, figureheads=figureheads,
    screens=whole_screens, sounds=sounds, **{name: functools.partial(story, name) for name in EPISODES},
    **{f"arena_{name}": functools.partial(arena, name) for name in REGIONS},
    **{f"clips_{name}": functools.partial(clips, name)
       for name in ("swordsman", "brynhildr", "berserk", "ingvarr", "gunnar", "witch", "axefighter")})


def _save(name):
    OVERVIEWS[name]().save(SHEETS / f"{name}.png")
    return SHEETS / f"{name}.png"


if __name__ == "__main__":
    SHEETS.mkdir(parents=True, exist_ok=True)
    with concurrent.futures.ProcessPoolExecutor() as pool:
        for path in pool.map(_save, sys.argv[1:] or OVERVIEWS):
            print(path)
