"""Draws the game's name in carved letters: straight strokes like on rune stones, light at the top and dark at the
bottom."""
from interface.icons import icon
from interface.svg import INK, polygon

# The width and the outlines of each letter, at a height of 100. The first outline is the letter itself, and the others
# are holes.
LETTERS = dict(
    R=(72, "0,0 46,0 70,18 70,44 50,58 74,100 48,100 28,62 24,62 24,100 0,100", "24,22 24,42 40,42 46,36 46,28 40,22"),
    I=(26, "0,0 24,0 24,100 0,100"),
    M=(92, "0,0 22,0 45,38 68,0 90,0 90,100 66,100 66,46 45,78 24,46 24,100 0,100"),
    E=(62, "0,0 60,0 52,22 24,22 24,38 50,38 46,58 24,58 24,78 60,78 54,100 0,100"),
    H=(76, "0,0 24,0 24,34 50,42 50,0 74,0 74,100 50,100 50,66 24,58 24,100 0,100"),
    O=(82, "22,0 58,0 80,24 80,76 58,100 22,100 0,76 0,24", "32,24 24,33 24,67 32,76 48,76 56,67 56,33 48,24"),
    L=(60, "0,0 24,0 24,77 58,70 58,92 24,100 0,100"),
    D=(78, "0,0 46,0 76,26 76,74 46,100 0,100", "24,24 24,76 40,76 52,64 52,36 40,24"))
SPACE = 9


def _width(word):
    return sum(LETTERS[letter][0] for letter in word) + SPACE * (len(word) - 1)


def title(word, x, y, height):
    """Returns the word as SVG paths, with its middle at x and its top at y."""
    size, x_offset, outlines = height / 100, 0, []
    for letter in word:
        width, *shapes = LETTERS[letter]
        for shape in shapes:
            corners = (corner.split(",") for corner in shape.split())
            outlines.append("M" + " L".join(f"{float(x) + x_offset:.1f},{y}" for x, y in corners) + "Z")
        x_offset += width + SPACE
    path = " ".join(outlines)

    def layer(fill, stroke=None, width=0, **more):
        line = f' stroke="{stroke}" stroke-width="{width}" stroke-linejoin="round"' if stroke else ""
        extra = "".join(f' {name.replace("_", "-")}="{value}"' for name, value in more.items())
        return f'<path d="{path}" fill-rule="evenodd" fill="{fill}"{line}{extra}/>'
    half_width = _width(word) / 2
    zigzag = " ".join(f"{fraction * 2 * half_width:.0f},{46 + (7 if i % 2 else -5)}"
                      for i, fraction in enumerate((0, .2, .34, .5, .66, .82, 1)))
    lower = f'<clipPath id="lower"><polygon points="{zigzag} {2 * half_width},120 0,120"/></clipPath>'
    return (f'<g transform="translate({x - half_width * size} {y}) scale({size})">{lower}' +
            layer("#000", "#000", 22, opacity=".4", transform="translate(0 7)") + layer(INK, INK, 22) +
            layer("#E9B040", "#E9B040", 11) + layer(INK, INK, 5) + layer("#F4FBFD") +
            layer("#8FC3DC", clip_path="url(#lower)") + "</g>")


def emblem(x, y, size):
    """Two axes behind a shield."""
    axe = f'<g transform="rotate(14 {x} {y})">' + icon("axe", x, y, size, 4) + "</g>"
    return axe + f'<g transform="translate({2 * x} 0) scale(-1 1)">{axe}</g>' + icon("shield", x, y, size * .5, 6)


def shade(width, height):
    """Darkens the edges of a picture. The gradient is defined in svg.py."""
    return polygon([(0, 0), (width, 0), (width, height), (0, height)], "url(#vignette)")
