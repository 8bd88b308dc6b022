"""What flies through the air in battles: white shapes with corners, which effects colour and move."""
from math import cos, pi, sin

from interface.svg import draw_all, polygon, rounds, save

SIDE = 64


def _star(points, inner, radius=30.):
    return [(32 + (radius if i % 2 == 0 else inner) * sin(pi * i / points),
             32 - (radius if i % 2 == 0 else inner) * cos(pi * i / points)) for i in range(2 * points)]


def _puff():
    """Three shells, so that its edge is soft."""
    return "".join(polygon(rounds(9, radius, 32, 32, phase), "#fff", fill_opacity=opacity)
                   for radius, opacity, phase in ((30, .3, 0), (24, .45, .3), (16, .7, .6)))


SHAPES = dict(
    puff=_puff,
    spark=lambda: polygon(_star(2, 5), "#fff"),
    star=lambda: polygon(_star(4, 8), "#fff"),
    flame=lambda: polygon([(32, 2), (42, 22), (50, 42), (40, 60), (24, 60), (14, 44), (22, 26)], "#fff"),
    splinter=lambda: polygon([(26, 4), (40, 8), (36, 58), (24, 60)], "#fff"),
    coin=lambda: polygon(rounds(10, 26, 32, 32), "#fff") + polygon(rounds(10, 17, 32, 32), "#C9C9C9"),
    glow='<circle cx="32" cy="32" r="31" fill="url(#glow)"/>'.__str__,
    ring=lambda: polygon(rounds(16, 27, 32, 32), "none", stroke="#fff", stroke_width=5))


def make(folder):
    pictures = draw_all([(shape(), SIDE, SIDE) for shape in SHAPES.values()])
    return [save(picture, folder / f"resources/particles/{name}.png") for name, picture in zip(SHAPES, pictures)]
