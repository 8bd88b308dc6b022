"""Renders pictures of figureheads, for the shop and for selecting one."""
from interface.enums import enum_values
from interface.svg import save
from kit import rng
from pictures.lighting import STUDIO
from pictures.renderer import Scene, portrait
from places.buildings import LEVELS
from places.figureheads import figurehead
from places.ships import ship_look


def _render(kind, look):
    rng.seed(kind)
    head = figurehead(kind, look)
    return portrait(Scene(24).add(head), head.points, STUDIO, (192, 192), yaw=56, pitch=12)


def make(folder):
    """Only the default figurehead shows the level of the ship. The others have the second look, light wood."""
    icons = {name: _render(name.lower(), 2) for name in enum_values("DrakkarHeadType")}
    looks = {look: _render("default", look) for look in {ship_look(level) for level in LEVELS}}
    icons |= {f"default_{level}": looks[ship_look(level)] for level in LEVELS}
    return [save(icon, folder / f"resources/gui/village/drakkar_heads_icons/drakkar_head_icon_{name}.png", 200)
            for name, icon in icons.items()]
