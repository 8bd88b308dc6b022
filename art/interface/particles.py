"""Creates the shapes of particles in battles. Most are white: effects colour and move them."""
from math import cos, pi, sin

from interface.svg import INK, line, ngon, polygon, render_all, save
from kit.rng import uniform

SIDE = 64


def _star(points, inner, radius=30.):
    return [(32 + (radius if i % 2 == 0 else inner) * sin(pi * i / points),
             32 - (radius if i % 2 == 0 else inner) * cos(pi * i / points)) for i in range(2 * points)]


def _puff():
    """A small cloud with soft edges, so that many of them look like smoke instead of discs."""
    knobs = [(32 + 13 * sin(i * pi / 2.5 + .4), 32 + 13 * cos(i * pi / 2.5 + .4), 14 + 2.5 * (i % 3)) for i in range(5)]
    return "".join(f'<circle cx="{x:.1f}" cy="{y:.1f}" r="{radius}" fill="url(#glow)" fill-opacity=".6"/>'
                   for x, y, radius in [(32, 32, 26), *knobs])


def _slash():
    """A crescent across the picture, brightest at its outer edge."""
    def crescent(width, reach, opacity):
        angles = [reach * (i / 12 - 1) for i in range(25)]
        inner = [124 - width * cos(pi / 2 * angle / reach) for angle in angles]
        return polygon([(128 + 124 * sin(angle), 128 - 124 * cos(angle)) for angle in angles] +
                       [(128 + away * sin(angle), 128 - away * cos(angle))
                        for away, angle in zip(inner[::-1], angles[::-1])], "#fff", fill_opacity=opacity)
    return crescent(62, 1.9, .3) + crescent(38, 1.7, .45) + crescent(15, 1.5, 1)


def _trail():
    """The trail of a blade. The upper edge of the picture follows the tip of the blade."""
    return "".join(f'<rect width="64" height="{height}" fill="#fff" fill-opacity="{opacity}"/>'
                   for height, opacity in ((64, .16), (40, .25), (18, .4), (6, 1.)))


def _strokes(lines, width):
    return "".join(line(path, "#fff", width, stroke_linejoin="miter", stroke_linecap="butt") for path in lines)


def _spiral():
    points = [(32 + i * 1.15 * cos(i * .55), 32 + i * 1.15 * sin(i * .55)) for i in range(25)]
    return _strokes(["M32 32" + "".join(f"L{x:.1f} {y:.1f}" for x, y in points)], 6)


def _flake():
    """A snowflake with six arms."""
    arms = [pi / 3 * i for i in range(6)]
    def at(distance, angle):
        return f"{32 + distance * sin(angle):.1f} {32 - distance * cos(angle):.1f}"
    return _strokes([f"M32 32L{at(29, arm)}" for arm in arms] +
                    [f"M{at(24, arm - .42)}L{at(14, arm)}L{at(24, arm + .42)}" for arm in arms], 4.5)


def _stars():
    """Four stars on a circle."""
    return "".join(polygon([(64 + 46 * cos(angle) + (x - 32) * .5, 64 + 46 * sin(angle) + (y - 32) * .5)
                            for x, y in _star(5, 13)], "#fff") for angle in (0, pi / 2, pi, pi * 1.5))


def _cracks():
    """Jagged cracks from the centre of a hit."""
    cracks = []
    for i in range(9):
        angle, distance, points = i * pi / 4.5, 0, []
        while distance < 116:
            points.append((128 + distance * cos(angle), 128 + distance * sin(angle), 9 * (1 - distance / 118)))
            distance, angle = distance + uniform(14, 26), angle + uniform(-.28, .28)
        left_edge = [(x - w * sin(i * pi / 4.5), y + w * cos(i * pi / 4.5)) for x, y, w in points]
        right_edge = [(x + w * sin(i * pi / 4.5), y - w * cos(i * pi / 4.5)) for x, y, w in points]
        cracks.append(polygon(left_edge + right_edge[::-1], "#fff"))
    return "".join(cracks)


def _bang(sign):
    """Shows that a hit has damaged a gate. Unlike most particles, this one has its own colours."""
    def burst(far, near, paint):
        corners = [(128 + away * sin(pi * i / 11), 128 - away * cos(pi * i / 11) * .86)
                   for i in range(22) for away in [(far - 9 * (i % 3)) if i % 2 == 0 else near]]
        return polygon(corners, paint, stroke=INK, stroke_width=7, stroke_linejoin="round")
    return burst(122, 84, "#D9531E") + burst(98, 68, "#FFCB45") + sign


def _exclamations():
    return "".join(polygon([(x - 13 + lean, 80), (x + 13 + lean, 80), (x + 8, 132), (x - 6, 132)], INK) +
                   polygon(ngon(8, 10, x, 152), INK) for x, lean in ((112, -4), (148, 4)))


def _broken_plank():
    """The two halves of a broken plank."""
    return "".join(polygon(corners, "#8A5A36", stroke=INK, stroke_width=6, stroke_linejoin="round") for corners in (
        [(74, 136), (112, 108), (122, 120), (117, 131), (127, 137), (88, 163)],
        [(138, 102), (150, 107), (176, 85), (188, 106), (150, 134), (143, 124), (133, 120)]))


def _blows():
    """Three cuts from an axe."""
    return "".join(polygon([(x - 34, y + 30), (x + 30, y - 34), (x - 14, y + 42)], INK)
                   for x, y in ((98, 104), (130, 124), (162, 146)))


def _rays():
    """The rays of a sun that rises behind somebody. They fade out."""
    corners = [(128 + away * cos(angle + side), 128 - away * sin(angle + side)) for angle in
               (pi * (i + .5) / 9 for i in range(9)) for away, side in ((0, 0), (126, -.09), (126, .09))]
    wheel = polygon([*corners, (128, 128), (128, 254)], "url(#glow)")  # the last point keeps the glow centred
    return wheel + '<circle cx="128" cy="128" r="52" fill="url(#glow)" fill-opacity=".8"/>'


def _billow():
    """Thick smoke, with an edge that is visible from afar."""
    knobs = [(64 + 25 * cos(i * pi / 3.5), 64 + 25 * sin(i * pi / 3.5), 27 + 4 * (i % 3)) for i in range(7)]
    return "".join(polygon(ngon(8, radius, x, y, i * .3), ("#fff", "#ddd", "#c4c4c4")[i % 3])
                   for i, (x, y, radius) in enumerate([(64, 64, 34), *knobs]))


SHAPES = dict(
    puff=_puff,
    flake=_flake,
    spark=lambda: polygon(_star(2, 5), "#fff"),
    star=lambda: polygon(_star(4, 8), "#fff"),
    flame=lambda: polygon([(32, 2), (42, 22), (50, 42), (40, 60), (24, 60), (14, 44), (22, 26)], "#fff"),
    splinter=lambda: polygon([(26, 4), (40, 8), (36, 58), (24, 60)], "#fff"),
    coin=lambda: polygon(ngon(10, 26, 32, 32), "#fff") + polygon(ngon(10, 17, 32, 32), "#C9C9C9"),
    glow=lambda: '<circle cx="32" cy="32" r="31" fill="url(#glow)"/>',
    drop=lambda: polygon([(32, 3), (44, 26), (49, 42), (40, 57), (24, 57), (15, 42), (20, 26)], "#fff"),
    shard=lambda: polygon([(32, 2), (46, 26), (34, 62), (18, 30)], "#fff"),
    streak=lambda: polygon([(32, 0), (38, 22), (36, 50), (32, 64), (28, 48), (26, 20)], "#fff", fill_opacity=.55) +
    polygon([(32, 6), (34, 26), (32, 56), (30, 24)], "#fff"),
    feather=lambda: polygon([(34, 2), (46, 20), (42, 46), (34, 62), (24, 44), (22, 18)], "#fff"),
    chevron=lambda: polygon([(32, 8), (58, 34), (58, 52), (32, 28), (6, 52), (6, 34)], "#fff"),
    plus=lambda: polygon([(23, 4), (41, 4), (41, 23), (60, 23), (60, 41), (41, 41), (41, 60), (23, 60), (23, 41),
                          (4, 41), (4, 23), (23, 23)], "#fff"),
    warning=lambda: "".join(
        polygon(corners, "#fff", stroke=INK, stroke_width=5, stroke_linejoin="round", paint_order="stroke")
        for corners in ([(23, 5), (41, 5), (37, 36), (27, 36)], ngon(8, 7, 32, 51))),
    hit=lambda: polygon(_star(7, 13, 28), "#fff", stroke=INK, stroke_width=2.6, stroke_linejoin="round"),
    spiral=_spiral,
    trail=_trail)
LARGE = dict(  # shapes that need larger pictures, with the side in pixels
    ring=(128, lambda: polygon(ngon(24, 56, 64, 64), "none", stroke="#fff", stroke_width=7)),
    stars=(128, _stars), rays=(256, _rays), billow=(128, _billow),
    slash=(256, _slash),
    bolt=(256, lambda: _strokes(["M140 0L112 70L146 92L104 168L134 184L124 256"], 6) +
          _strokes(["M112 70L78 110L88 128", "M134 184L168 214"], 3.5)),
    crack=(256, _cracks),
    bang_1=(256, lambda: _bang(_exclamations())),
    bang_2=(256, lambda: _bang(_broken_plank())),
    bang_3=(256, lambda: _bang(_blows())))


def make(folder):
    shapes = {name: (SIDE, shape) for name, shape in SHAPES.items()} | LARGE
    pictures = render_all([(shape(), side, side) for side, shape in shapes.values()])
    return [save(picture, folder / f"resources/particles/{name}.png") for name, picture in zip(shapes, pictures)]
