"""Creates the elements of clan emblems: a wreath, a shield on top of it, and an emblem on that. Clans store indices of
these lists, so add new elements at the end."""
from math import cos, pi, sin

from interface.icons import icon
from interface.svg import INK, inked, ngon, polygon, render_all, save

SIZE, SCALE = 96, 2
MIDDLE = SIZE / 2

EMBLEMS = ("axe", "wolf", "raven", "drakkar", "hammer", "crown", "tree", "flame")
SHIELDS = (  # outline, light side, dark side
    ([(18, 16), (48, 9), (78, 16), (76, 54), (48, 86), (20, 54)], "#3A8BE0", "#2463AE"),
    (ngon(14, 37, MIDDLE, MIDDLE, .5), "#DC4A34", "#A83026"),
    ([(22, 12), (48, 12), (74, 12), (78, 24), (74, 62), (48, 84), (22, 62), (18, 24)], "#8DB84C", "#5D8A3A"),
    ([(48, 9), (82, 48), (48, 87), (14, 48)], "#A968D8", "#7440A4"),
    ([(14, 18), (36, 12), (48, 18), (60, 12), (82, 18), (76, 60), (48, 86), (20, 60)], "#7A8B98", "#556572"))
WREATHS = (  # two tones, the number of leaves on each branch, and their length
    ("#8DB84C", "#5D8A3A", 9, 15), ("#F0BE52", "#C4862E", 9, 15), ("#B4C2CA", "#7A8B98", 7, 20))


def _shield(outline, light, dark):
    """A shield, lit from the left."""
    heights = [y for x, y in outline if abs(x - MIDDLE) < 1] or [y for _, y in outline]
    right = sorted((y, x) for x, y in outline if x > MIDDLE + 1)
    shade = [(MIDDLE, min(heights)), *((x, y) for y, x in right), (MIDDLE, max(heights))]
    return inked(outline, 3) + polygon(outline, light, stroke="#F0BE52", stroke_width=4) + \
        polygon(shade, dark, opacity=".7")


def _wreath(light, dark, leaf_count, length):
    """Two branches, from below the shield up to both sides."""
    leaves = ""
    for side in (-1, 1):
        for i in range(leaf_count):
            angle = pi / 2 - side * (.22 + i * 2.5 / leaf_count)
            x, y = MIDDLE + 40 * cos(angle), MIDDLE + 40 * sin(angle)
            tip = angle - side * .75
            corners = [(x + along * length * cos(tip) - across * sin(tip),
                        y + along * length * sin(tip) + across * cos(tip))
                       for along, across in ((-.5, 0), (0, 4.5), (.6, 0), (0, -4.5))]
            leaves += polygon(corners, light if (side < 0) == (i % 2 == 0) else dark, stroke=INK, stroke_width=2)
    return leaves


def make(folder):
    drawings = dict(emblem=[icon(name, MIDDLE, MIDDLE - 2, 42, 6) for name in EMBLEMS],
                    shield=[_shield(*shield) for shield in SHIELDS], wreath=[_wreath(*wreath) for wreath in WREATHS])
    names = [f"{kind}_{number}" for kind, pictures in drawings.items() for number in range(1, len(pictures) + 1)]
    contents = [picture for pictures in drawings.values() for picture in pictures]
    return [save(picture, folder / f"resources/gui/village/clan_emblems/{name}.png", pixels_per_unit=100 * SCALE)
            for name, picture in zip(names, render_all([(content, SIZE, SIZE) for content in contents], SCALE))]
