"""Creates the pictures that only the battle screen uses, such as its score, its map, and the bars above characters'
heads."""
from PIL import Image

from interface.icons import icon
from interface.svg import INK, cut_box, inked, ngon, polygon, render_all, save
from interface.widgets import BAR_COLOURS, SCALE, Widget

TEAMS = dict(own=("#5FA9EE", "#2A71C2", "#1B4A82", -1), enemy=("#EF7A60", "#C93C2C", "#84231B", 1))


# ---- The score

def score_plate(team):
    """One half of the score. It leans away from the middle, where the clock covers its end."""
    light, face, foot, side = TEAMS[team]

    def shape(corners):
        return [(104 + side * (x - 104), y) for x, y in corners]
    outline = shape([(6, 6), (202, 6), (184, 52), (6, 52)])
    return Widget(inked(outline, 4) + polygon(outline, face) +
                  polygon(shape([(6, 6), (202, 6), (193, 27), (6, 27)]), light, opacity=".6") +
                  polygon(shape([(6, 46), (186, 46), (184, 52), (6, 52)]), foot) +
                  icon("star", 104 + side * 76, 29, 28, 6), 208, 60)


def score_clock():
    return Widget(polygon(ngon(10, 47, 52, 52, .5), INK, stroke=INK, stroke_width=6) + icon("shield", 52, 52, 98, 0),
                  104, 104)


def score_time():
    return Widget(polygon(cut_box(2, 2, 74, 30, 8), INK, opacity=".9"), 78, 34)


def ship(is_burned):
    signs = icon("drakkar", 22, 21, 27, 4, is_burned) + (icon("flame", 23, 19, 26, 4) if is_burned else "")
    return Widget(polygon(ngon(8, 19, 22, 22, .5), INK, opacity=".8") + signs, 44, 44)


def torch_mark():
    """Shown once for each torchbearer of a team."""
    return Widget(polygon(ngon(8, 13, 16, 16, .5), INK, opacity=".8") + icon("torch", 16, 16, 22, 6), 32, 32)


def torch_arrow():
    """The fewer arrows, the closer the torches are to the ships."""
    outline = [(4, 4), (14, 4), (22, 12), (14, 20), (4, 20), (12, 12)]
    return Widget(inked(outline, 2.5) + polygon(outline, "#FFB02E"), 26, 24)


def point(has_edge):
    """A control point. The game sets its colour."""
    edge = polygon(ngon(8, 19, 20, 20, .5), INK) if has_edge else ""
    return Widget(edge + polygon(ngon(8, 16, 20, 20, .5), "#FFFFFF"), 40, 40)


# ---- The result

def _pair(name, x, size, grey=False):
    """Draws an icon on both sides of the middle, which is at 0."""
    drawing = icon(name, x, 0, size, 5, grey)
    return drawing + f'<g transform="scale(-1 1)">{drawing}</g>'


def emblem(has_won):
    """Swords behind a shield: with wings and a crown after a victory, with ravens and a skull after a defeat."""
    signs = (_pair("wing", 108, 150) + _pair("sword", 0, 210) + icon("shield", 0, 10, 128, 5) +
             icon("crown", 0, -70, 84, 6)) if has_won else \
            (_pair("raven", -118, 104) + _pair("sword", 0, 204, True) + icon("shield", 0, 10, 128, 5, True) +
             icon("skull", 0, 10, 86, 6))
    return Widget(f'<g transform="translate(190 116)">{signs}</g>', 380, 232)


def level_plate():
    return Widget(polygon(ngon(8, 15.5, 16, 16, .5), INK) + polygon(ngon(8, 13, 16, 16, .5), "#C9953F") +
                  polygon(ngon(8, 10.5, 16, 16, .5), "#2B3E50"), 32, 32)


# ---- The feed

def feed_plate():
    """The background of a line of the feed. Its left end is slanted."""
    return Widget(polygon([(12, 0), (64, 0), (64, 28), (2, 28)], INK, opacity=".72"), 64, 28, (16, 8, 8, 8))


def news_plate():
    """The background of important messages: a dark ribbon that fades at both ends."""
    strips = "".join(polygon([(i * 4, 2), (i * 4 + 4, 2), (i * 4 + 4, 62), (i * 4, 62)], INK,
                             opacity=f"{.78 * min(1, i / 14, (63 - i) / 14):.3f}") for i in range(64))
    edges = "".join(polygon([(i * 4, y), (i * 4 + 4, y), (i * 4 + 4, y + 2), (i * 4, y + 2)], "#C9953F",
                            opacity=f"{.8 * min(1, i / 20, (63 - i) / 20):.3f}") for i in range(64) for y in (2, 60))
    return Widget(strips + edges, 256, 64, (80, 10, 80, 10))


def task_plate():
    return Widget(polygon(cut_box(1, 1, 62, 42, 10), INK, opacity=".78") +
                  polygon(cut_box(3, 3, 58, 38, 8), "none", stroke="#E9B952", stroke_width=1.6, opacity=".8"),
                  64, 44, (16, 14, 16, 14))


# ---- The plate behind statistics, and the bars above characters' heads. The game colours the health, so it is white.

WIDTH, HEIGHT, SLANT = 110, 13, 5


def stats_plate():
    return Widget(polygon(cut_box(1, 1, 62, 62, 12), INK, opacity=".74"), 64, 64, (16, 16, 16, 16))


def _slanted(top, bottom, margin=0.):
    left = [4 + SLANT * (1 - y / HEIGHT) for y in (top, bottom)]
    return [(left[0] - margin, 4 + top - margin), (left[0] + WIDTH + margin, 4 + top - margin),
            (left[1] + WIDTH + margin, 4 + bottom + margin), (left[1] - margin, 4 + bottom + margin)]


def world_bar_frame():
    return Widget(polygon(_slanted(0, HEIGHT, 2.6), INK) + polygon(_slanted(0, HEIGHT), "#2A3642"), 124, 21)


def world_bar_filling(upper="#FFFFFF", middle="#D4D4D4", foot="#8C8C8C"):
    return Widget(polygon(_slanted(0, HEIGHT), middle) + polygon(_slanted(0, HEIGHT * .42), upper) +
                  polygon(_slanted(HEIGHT * .8, HEIGHT), foot), 124, 21)


def world_bar_notches():
    return Widget("".join(polygon([(x + SLANT, 4), (x + SLANT + 1.6, 4), (x + 1.6, 4 + HEIGHT), (x, 4 + HEIGHT)], INK,
                                  opacity=".6") for x in (4 + WIDTH * i / 4 for i in (1, 2, 3))), 124, 21)


# ---- The player's lineup

def pointer_down():
    outline = [(4, 4), (30, 4), (17, 20)]
    return Widget(inked(outline, 2.5) + polygon(outline, "#E9B952"), 34, 26)


# ---- Signals between players

SIGNALS = dict(attack=("crossed", "#E5533D", "#A32E1E"), avoid=("warning", "#F2B632", "#B87A12"),
               on_my_way=("boot", "#4A9BEA", "#245F9F"), get_together=("people", "#5DB84B", "#33802A"))


def signal(sign, face, foot):
    """A pin whose tip points at the signal's position."""
    point = [(30, 80), (66, 80), (48, 112)]
    return Widget(inked(point, 4) + polygon(point, foot) + polygon(ngon(14, 44, 48, 48, .5), INK) +
                  polygon(ngon(14, 39, 48, 48, .5), foot) + polygon(ngon(14, 36, 48, 46, .5), face) +
                  icon(sign, 48, 46, 48, 5), 96, 116)


# ---- The map

def map_frame():
    """The frame of the minimap. Its hole is slightly smaller than the map, so that no gap is visible."""
    ring = [polygon(ngon(24, r, 92, 92), "none", stroke=colour, stroke_width=width)
            for r, colour, width in ((83, INK, 13), (83, "#7C8A99", 7.5), (84.6, "#A9B6C3", 2.4))]
    return Widget("".join(ring), 184, 184)


def map_arrow():
    outline = [(16, 3), (28, 29), (16, 22), (4, 29)]
    return Widget(inked(outline, 3) + polygon(outline, "#FFFFFF") +
                  polygon([(16, 3), (28, 29), (16, 22)], "#CFDDEA"), 32, 32)


def map_dot():
    """The game sets its colour."""
    return Widget(polygon(ngon(12, 7.5, 9, 9), INK) + polygon(ngon(12, 5.6, 9, 9), "#FFFFFF"), 18, 18)


def map_point():
    return Widget(polygon(ngon(14, 15, 16, 16), INK, opacity=".85") +
                  polygon(ngon(14, 11, 16, 16), "none", stroke="#FFFFFF", stroke_width=4), 32, 32)


def map_ring(colour):
    return Widget(polygon(ngon(16, 17, 20, 20), "none", stroke=INK, stroke_width=6.5) +
                  polygon(ngon(16, 17, 20, 20), "none", stroke=colour, stroke_width=3.6), 40, 40)


def map_pointer():
    """The pointer of gamepads."""
    bars = [[(18, 2), (22, 2), (22, 14), (18, 14)], [(18, 26), (22, 26), (22, 38), (18, 38)]]
    bars += [[(y, x) for x, y in bar] for bar in bars]
    return Widget("".join(inked(bar, 3) for bar in bars) + "".join(polygon(bar, "#FFFFFF") for bar in bars), 40, 40)


def map_ship(team):
    return Widget(polygon(ngon(10, 11.5, 13, 13), INK) + polygon(ngon(10, 9.6, 13, 13), TEAMS[team][1]) +
                  icon("drakkar", 13, 12.5, 17, 0), 26, 26)


def _with_ramp(picture, from_right=False, lead=0):
    """Makes the picture more and more transparent from its left end, which is opaque. A bar shows the pixels that are
    opaque enough. `lead` makes the visible part longer by that much."""
    picture, ramp = picture.copy(), Image.new("L", picture.size)
    alpha = picture.getchannel("A")
    for y in range(picture.height):
        left = (4 + SLANT * (1 - min(max(y / SCALE - 4, 0), HEIGHT) / HEIGHT)) * SCALE
        for x in range(picture.width):
            t = (x - left) / (WIDTH * SCALE)
            t = (1 - t if from_right else t) - lead / WIDTH
            ramp.putpixel((x, y), round(255 - 250 * min(max(t, 0), 1)) if alpha.getpixel((x, y)) > 127 else 0)
    picture.putalpha(ramp)
    return picture


WIDGETS = {
    **{f"score_{team}": score_plate(team) for team in TEAMS}, "score_clock": score_clock(),
    "score_time": score_time(),
    "ship": ship(False), "ship_burned": ship(True), "torch_mark": torch_mark(), "torch_arrow": torch_arrow(),
    "point": point(True), "point_taken": point(False),
    "victory": emblem(True), "defeat": emblem(False), "level": level_plate(),
    "feed": feed_plate(), "news": news_plate(), "task": task_plate(), "stats": stats_plate(),
    **{f"signal_{name}": signal(*drawing) for name, drawing in SIGNALS.items()},
    "map_frame": map_frame(), "map_player": map_arrow(), "map_dot": map_dot(), "map_point": map_point(),
    "map_goal": map_ring("#FFD23E"), "map_call": map_ring("#FFFFFF"), "map_alert": map_ring("#FF5A36"),
    "map_pointer": map_pointer(),
    **{f"map_ship_{team}": map_ship(team) for team in TEAMS},
    "health_frame": world_bar_frame(), "health_notches": world_bar_notches(),
    "pointer_down": pointer_down(),
}
# In the lineup, the bars of the player's hero and of companions have different colours.
FILLINGS = {"health": world_bar_filling(), "shield": world_bar_filling("#FFFFFF", "#DDE8F2", "#93A6B8"),
            "shield_edge": world_bar_filling(INK, INK, INK),
            **{f"slot_health_{owner}": world_bar_filling(*BAR_COLOURS[owner]) for owner in ("own", "ally")}}
# Bars that don't fill from the left.
RAMPS = dict(shield=dict(from_right=True), shield_edge=dict(from_right=True, lead=2.2))


def make(folder):
    widgets = WIDGETS | FILLINGS
    pictures = render_all([(widget.content, widget.width, widget.height) for widget in widgets.values()], SCALE)
    paths = []
    for (name, widget), picture in zip(widgets.items(), pictures):
        if name in FILLINGS:
            picture = _with_ramp(picture, **RAMPS.get(name, {}))
        paths.append(save(picture, folder / f"resources/gui/battle/{name}.png",
                          100 * SCALE, [edge * SCALE for edge in widget.border] if any(widget.border) else None))
    return paths
