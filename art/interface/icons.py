"""Creates icons from facets, with an ink line around the whole shape."""
from math import cos, pi, sin

from interface.icon_shapes import SHAPES
from interface.svg import INK, ngon, polygon

# Four tones from light to dark.
MATERIALS = dict(
    steel=("EAF1F3", "B4C2CA", "7A8B98", "556572"), gold=("FFE9A0", "F0BE52", "C4862E", "8E5A20"),
    wood=("D9A468", "A8713F", "7A4C2C", "55331F"), leather=("C98552", "A0603A", "74412A", "50291B"),
    red=("F78A6E", "DC4A34", "A83026", "741E1C"), blue=("86C4F7", "3A8BE0", "2463AE", "18447C"),
    bone=("FFFAE6", "EFE2BE", "CDB88C", "9A8460"), ice=("E8FFFB", "9BEAE2", "4CAFAC", "2B7A80"),
    fire=("FFF0A8", "FFB63E", "F0702A", "B83A1E"), green=("CBE58A", "8DB84C", "5D8A3A", "3D6430"),
    violet=("E0B6F5", "A968D8", "7440A4", "4E2A74"), dark=("5A6C7E", "3C4C5C", "28353F", "1B252E"))


def _parse_faces(text):
    """Returns the faces as (material, tone, corners). icon_shapes.py explains the text."""
    faces, mirrored = [], []
    for row in text.split("\n"):
        if not row.strip():
            continue
        material_and_tone, *corners = row.split()
        material, tone = material_and_tone.lstrip("+").split("-")
        corners = [tuple(float(number) for number in corner.split(",")) for corner in corners]
        faces.append((material, int(tone), corners))
        if material_and_tone.startswith("+"):
            mirrored.append((material, min(3, int(tone) + 1), [(100 - x, y) for x, y in corners]))
    return mirrored + faces


def _rotate_faces(faces, degrees, size=1., x=0., y=0.):
    """Rotates and scales faces around the middle, and then moves them."""
    cosine, sine = size * cos(degrees * pi / 180), size * sin(degrees * pi / 180)
    return [(material, tone,
             [(50 + x + (a - 50) * cosine - (b - 50) * sine, 50 + y + (a - 50) * sine + (b - 50) * cosine)
              for a, b in corners]) for material, tone, corners in faces]


def _disc(material, count, radius, inner, x=50., y=50., face=None):
    """A disc with a border that is lit from the upper left. `face` is the material inside the border."""
    outside, inside = ngon(count, radius, x, y, .5), ngon(count, inner, x, y, .5)
    rim = []
    for i in range(count):
        light = cos(2 * pi * (i + 1) / count - 1.25 * pi)
        tone = 0 if light > .6 else 1 if light > -.1 else 2 if light > -.75 else 3
        following = (i + 1) % count
        rim.append((material, tone, [outside[i], outside[following], inside[following], inside[i]]))
    return rim + [(face or material, 1, inside)]


def _round_shield():
    rim = ngon(20, 39)
    quarters = [("blue" if i % 2 == 0 else "bone", (2, 1, 0, 1)[i],
                 [rim[(i * 5 + k) % 20] for k in range(6)] + [(50, 50)]) for i in range(4)]
    return _disc("wood", 10, 46, 40) + quarters + _disc("steel", 8, 14, 7)


def _coin(material):
    rune = [[(47, 26), (54, 26), (54, 74), (47, 74)], [(54, 26), (70, 38), (66, 44), (54, 35)],
            [(54, 44), (70, 56), (66, 62), (54, 53)]]
    return _disc(material, 12, 46, 34) + [(material, 2, corners) for corners in rune]


def _logs():
    return [face for x, y in ((28, 66), (70, 66), (49, 32)) for face in
            _disc("wood", 9, 24, 17, x, y) + [("wood", tone, ngon(count, radius, x, y, .5))
                                              for tone, count, radius in ((0, 9, 15), (2, 8, 7), (0, 8, 4))]]


def _cog():
    teeth = [("steel", 1, [(50 + radius * cos(angle), 50 + radius * sin(angle)) for radius, angle in
                           ((28, middle - .34), (47, middle - .2), (47, middle + .2), (28, middle + .34))])
             for middle in (i * pi / 4 for i in range(8))]
    return teeth + _disc("steel", 12, 34, 15, face="dark")


def _clock():
    hands = [[(47, 22), (53, 22), (53, 53), (47, 53)], [(50, 47), (72, 58), (69, 64), (48, 54)]]
    return _disc("gold", 12, 46, 36, face="bone") + [("dark", 2, corners) for corners in hands]


def _slash(material, tone):
    return [(material, tone, [(12, 66), (20, 34), (46, 12), (78, 10), (50, 20), (30, 38)])]


def _all_icons():
    icons = {name: _parse_faces(text) for name, text in SHAPES.items()}
    icons["key"] = _disc("gold", 10, 24, 12, 32, 30, "dark") + _parse_faces(
        "gold-1 44,40 50,34 94,78 88,84\ngold-2 72,68 62,80 68,86 79,74\ngold-2 84,80 75,90 82,96 92,86")
    icons["flame"] = [(material, tone, [(50 + (x - 50) * 1.9, 2 + y * 1.9) for x, y in corners])
                      for material, tone, corners in icons["torch"][-3:]]  # its fire, without the handle
    icons |= dict(shield=_round_shield(), silver=_coin("steel"), gold=_coin("gold"), logs=_logs(), settings=_cog(),
                  clock=_clock())
    icons["attack"] = _slash("bone", 0) + _rotate_faces(icons["axe"], 38, .92, 4, 4)
    icons["strong_attack"] = (_slash("fire", 1) + [(material, tone, [(x + 9, y + 9) for x, y in corners])
                                                   for material, tone, corners in _slash("fire", 0)] +
                              _rotate_faces(icons["hammer"], 38, .88, 8, 6))
    icons["throw"] = _rotate_faces(icons["spear"], 48,
                                   1.05) + _parse_faces("bone-0 2,70 26,58 8,76\nbone-0 18,92 40,74 24,96")
    icons["crossed"] = _rotate_faces([(m, t, [(100 - x, y) for x, y in c]) for m, t, c in icons["axe"]], -40) + \
        _rotate_faces(icons["sword"], 40)
    for name, degrees in dict(sword=40, axe=28, spear=40, hammer=24, staff=30, pitchfork=36).items():
        icons[name] = _rotate_faces(icons[name], degrees)
    return icons


ICONS = _all_icons()


def icon(name, x, y, size, ink=7, grey=False, opacity=1.):
    """Returns SVG text with the icon's middle at x and y. `ink` is the width of the line around an icon of size 100."""
    def fill(material, tone):
        colour = MATERIALS[material][tone]
        if not grey:
            return "#" + colour
        channels = [int(colour[i:i + 2], 16) for i in (0, 2, 4)]
        dark_grey = sum(channels) * .24
        return "#" + "".join(f"{int(dark_grey * .85 + channel * .15):02x}" for channel in channels)
    faces = ICONS[name]
    outline = [polygon(corners, INK, stroke=INK, stroke_width=2 * ink, stroke_linejoin="round")
               for _, _, corners in faces] if ink else []
    painted = [polygon(corners, fill(material, tone), stroke=fill(material, tone), stroke_width=.7,
                       stroke_linejoin="round") for material, tone, corners in faces]
    return (f'<g transform="translate({x - size / 2:.2f} {y - size / 2:.2f}) scale({size / 100:.4f})" '
            f'opacity="{opacity}">{"".join(outline + painted)}</g>')
