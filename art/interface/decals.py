"""Creates decals on the ground. One picture contains the stains that hits leave: a large one, and four small ones next
to it. The other pictures are marks, such as the ring below the player's hero."""
import numpy as np

from interface.svg import polygon, render_all, save
from kit.rng import uniform

SIDE = 512
FRESH, DRY = "#8E1F1B", "#6B1512"


def _stain(x, y, radius):
    """A puddle with corners, and drops next to it."""
    def puddle(scale, paint):
        return polygon([(x + np.cos(angle) * radius * scale * relative_radius,
                         y + np.sin(angle) * radius * scale * relative_radius)
                        for angle, relative_radius in zip(angles, relative_radii)], paint)
    count = 15
    angles = np.arange(count) * 2 * np.pi / count + uniform(-.12, .12, count)
    relative_radii = uniform(.38, .62, count) + np.where(np.arange(count) % 4 == 0, uniform(.1, .25, count), 0)
    drops = []
    for angle in uniform(0, 2 * np.pi, 9):
        away, size = radius * uniform(.66, .84), radius * uniform(.025, .07)
        corners = [(x + np.cos(angle) * (away + size * 2 * np.cos(corner_angle)) -
                    np.sin(angle) * size * np.sin(corner_angle),
                    y + np.sin(angle) * (away + size * 2 * np.cos(corner_angle)) +
                    np.cos(angle) * size * np.sin(corner_angle))
                   for corner_angle in np.arange(6) * np.pi / 3]
        drops.append(polygon(corners, DRY))
    return puddle(1, DRY) + puddle(.82, FRESH) + "".join(drops)


def make(folder):
    half, quarter = SIDE / 2, SIDE / 4
    small = [(SIDE + quarter + half * column, quarter + half * row) for row in (0, 1) for column in (0, 1)]
    stains = _stain(half, half, half) + "".join(_stain(x, y, quarter) for x, y in small)
    return [save(picture, folder / "resources/decals/blood_decals.png")
            for picture in render_all([(stains, SIDE * 2, SIDE)])]


def make_marks(folder):
    """A ring below the player's hero; a ring with four points below the player's target; an arrow towards the
    objective; and a soft shadow below each character. The pictures are white, and the game colours them. It makes the
    hero's ring green, so the ring has a dark border that is visible on grass."""
    side, middle = 256, 128
    ring = f'<circle cx="{middle}" cy="{middle}" r="%d" fill="none" stroke="#FFFFFF" stroke-width="%d"/>'
    points = "".join(polygon([(middle + np.cos(angle + lean) * away, middle + np.sin(angle + lean) * away)
                              for lean, away in ((-.17, 118), (0, 84), (.17, 118))], "#FFFFFF")
                     for angle in np.arange(4) * np.pi / 2 + np.pi / 4)
    arrow = polygon([(middle, 30), (226, 128), (226, 206), (middle, 108), (30, 206), (30, 128)], "#FFFFFF")
    shadow = f'<circle cx="{middle}" cy="{middle}" r="126" fill="url(#glow)"/>' * 2  # drawn twice, to make it denser
    rim = ring.replace("#FFFFFF", "#000000") % (104, 20)
    marks = dict(player_mark=rim + ring % (104, 12) + ring % (86, 3), target_mark=ring % (104, 8) + points,
                 way_mark=arrow, shadow=shadow)
    pictures = render_all([(mark, side, side) for mark in marks.values()])
    return [save(picture, folder / f"resources/decals/{name}.png") for name, picture in zip(marks, pictures)]
