"""Renders the rings that players show next to their names. Each title has its own kind of band, in several degrees: the
lowest is plain iron, the highest has runes. All other rings have a seal with an emblem, such as a creature."""
import numpy as np

from figures.body import BRONZE, GOLD
from interface.emotes import EMOTES, SIZE as EMOTE_SIZE, face
from interface.enums import enum_values, snake_case
from interface.icons import icon
from interface.svg import render_all, save
from kit import rng
from kit.mesh import METAL, join
from kit.shapes import lathe, tube
from pictures.lighting import STUDIO
from pictures.renderer import Scene, portrait

SIDE = 192
ANGLES = np.linspace(0, 2 * np.pi, 33)
SILVER, AMBER, GARNET, RUNE = "C3CED6", "E8601A", "C4182C", "8FE3E0"


# ---- The band of each title

def _hoop(paint, radius=1., thick=.19, flatness=1., z=0.):
    """A ring that is seen from the front."""
    return tube(np.c_[radius * np.sin(ANGLES), radius * np.cos(ANGLES), np.full(len(ANGLES), z)], thick, 8, paint,
                flat=flatness, surface=METAL)


def _edged(paint):
    """A broad band between two edges."""
    return join(_hoop(paint, thick=.12, flatness=4.), [_hoop(paint, 1.06, .15, z=z) for z in (-.46, .46)])


def _twisted(paint):
    """A band of two twisted wires."""
    radius, depth = 1 + .16 * np.cos(ANGLES * 5), .16 * np.sin(ANGLES * 5)
    wires = [np.c_[radius * np.sin(ANGLES), radius * np.cos(ANGLES), depth],
             np.c_[(2 - radius) * np.sin(ANGLES), (2 - radius) * np.cos(ANGLES), -depth]]
    return join([tube(wire, .17, 6, paint, surface=METAL) for wire in wires])


def _crowned(paint):
    """A band with points like a crown."""
    return join(_hoop(paint, thick=.17, flatness=2.),
                [lathe([(.24, 0), (.17, .2), (.01, .62)], 4, paint, surface=METAL).move(y=1.05).rotate("z", angle)
                 for angle in (-74, -47, 47, 74)])


BANDS = dict(Stiresman=_hoop, Hevding=_edged, Jarl=_twisted, Konung=_crowned)


# ---- Stones, runes and seals

def _stone(paint, size=.42, angle=0, setting=GOLD):
    """A cut stone in its setting."""
    return join(lathe([(size * .6, -.1), (size * 1.14, size * .42)], 8, setting, surface=METAL),
                lathe([(size, size * .3), (size, size * .6), (size * .55, size)], 8, paint, vary=.12)) \
        .move(y=1.08).rotate("z", angle)


def _runes():
    """Runes around the band, except at its top, where the stone is."""
    return [lathe([(.09, 0), (.09, .05)], 4, RUNE).scale(.6, 1, 2.).glowing().move(y=1.2).rotate("z", angle)
            for angle in range(40, 330, 29)]


# The metal and the stones of each degree, from the lowest to the highest.
DEGREES = dict(Default=("7E716B", []), First=(SILVER, [(SILVER, .32)]), Second=(GOLD, [(GOLD, .4)]),
               Third=(GOLD, [(AMBER, .6)]), Fourth=(GOLD, [(GARNET, .5), (GARNET, .36, 38), (GARNET, .36, -38)]),
               Fifth=("3D4E73", [(RUNE, .6)]))


def _title_ring(title, degree):
    metal, stones = DEGREES[degree]
    return join(BANDS[title](metal), [_stone(*stone, setting=metal) for stone in stones],
                _runes() if degree == "Fifth" else None)


SEAL_RADIUS = .92
# The emblems of the rings that don't belong to a title. The ring of an event shows the emote with the same name.
EMBLEMS = dict(Yule=icon("tree", 64, 62, 96, 5), BrynhildrRing=face("braids dots smile winged", hair="blond", size=82),
               Moderator=icon("scroll", 64, 64, 96, 5)) | {name: emote.body for name, emote in EMOTES.items()}


def _seal(metal, enamel):
    """A ring with a seal on top. The seal faces the viewer and has room for an emblem."""
    rim = [(SEAL_RADIUS * .8, -.2), (SEAL_RADIUS, -.08), (SEAL_RADIUS, .08), (SEAL_RADIUS * .86, .12)]
    plate = join(lathe(rim, 16, metal, surface=METAL),
                 lathe([(SEAL_RADIUS * .86, 0), (SEAL_RADIUS * .86, .13)], 16, enamel))
    return join(_hoop(metal, .86), plate.rotate("x", 90).move(0, .95, .3))


ENAMELS = (GOLD, "2C4A6E"), (SILVER, "7A2E2A"), (BRONZE, "2F5D50"), (GOLD, "4E2A74")


def _render(mesh, yaw=0, pitch=0):
    return portrait(Scene(24).add(mesh, "none", is_figure=True), mesh.points, STUDIO, (SIDE, SIDE), yaw, pitch, 3)


def _add_emblem(picture, mesh, emblem):
    """Draws the emblem in the middle of the seal, which is at y = .95."""
    low, high = mesh.points.reshape(-1, 3).min(0), mesh.points.reshape(-1, 3).max(0)
    scale = SIDE / (max(high - low) * 1.06)  # pixels per unit, with the margin of portrait()
    x, y = SIDE / 2, SIDE / 2 - (.95 - (low[1] + high[1]) / 2) * scale
    size = 1.62 * SEAL_RADIUS * scale / EMOTE_SIZE
    placed = f'<g transform="translate({x - 64 * size} {y - 64 * size}) scale({size})">{emblem}</g>'
    drawing, = render_all([(placed, SIDE, SIDE)])
    picture.alpha_composite(drawing)
    return picture


def make(folder):
    paths = []
    for number, name in enumerate(enum_values("VIPRingType")):
        rng.seed(name)
        title = next((title for title in BANDS if name.startswith(title)), None)
        if title:
            picture = _render(_title_ring(title, name.removeprefix(title)), 24, 16)
        elif name in EMBLEMS:
            mesh = _seal(*ENAMELS[number % len(ENAMELS)])
            picture = _add_emblem(_render(mesh), mesh, EMBLEMS[name])
        else:
            continue  # no ring is shown for this type
        paths.append(save(picture, folder / f"resources/gui/village/ring_icons/ring_icon_{snake_case(name)}.png", 200))
    return paths
