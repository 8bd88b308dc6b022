"""Pictures of figureheads, for the shop and for selecting one."""
from interface.kinds import values_of
from interface.svg import save
from kit import chance
from pictures.moods import STUDIO
from pictures.painter import Scene, portrait
from places.buildings import LEVELS
from places.figureheads import figurehead
from places.ships import ship_look


def _render(kind, look):
    chance.seed(kind)
    head = figurehead(kind, look)
    return portrait(Scene(24).add(head), head.points, STUDIO, (192, 192), 56, 12, 3)


def make(folder):
    """The default figurehead shows the level of the ship."""
    icons = {name: _render(name.lower(), 2) for name in values_of("DrakkarHeadType")}
    looks = {look: _render("default", look) for look in {ship_look(level) for level in LEVELS}}
    icons |= {f"default_{level}": looks[ship_look(level)] for level in LEVELS}
    return [save(icon, folder / f"resources/gui/village/drakkar_heads_icons/drakkar_head_icon_{name}.png", 200)
            for name, icon in icons.items()]
