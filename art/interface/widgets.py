"""Creates panels, buttons, bars and the other widgets of all screens. Most of them can be stretched."""
import dataclasses
from math import cos, pi, sin

from interface.icons import icon
from interface.progress_masks import radial_progress_mask
from interface.svg import INK, cut_box, inked, line, ngon, polygon, render_all, save

SCALE = 2  # pixels for each unit of a screen that is 720 units high


@dataclasses.dataclass
class Widget:
    content: str
    width: float
    height: float
    border: tuple = (0, 0, 0, 0)  # the edges that aren't stretched: left, lower, right, upper


# ---- Panels

def _corner_knot(x, y, across, down, size=.8):
    """Two crossed bands. `across` and `down` are 1, or -1 to mirror them."""
    bands = "M4 44 L4 16 L16 4 L44 4 M-3 27 L27 -3 M10 34 L34 10 L44 20 M34 10 L20 -4"
    strokes = "".join(line(bands, colour, width, stroke_linecap="square")
                      for colour, width in ((INK, 9), ("#E9B952", 4.6)))
    return f'<g transform="translate({x} {y}) scale({across * size} {down * size})">{strokes}</g>'


def panel(knots=True):
    size, margin, cut = 176, 10, 20
    edge = size - 2 * margin

    def layer(inset, fill, corner, **style):
        return polygon(cut_box(margin + inset, margin + inset, edge - 2 * inset, edge - 2 * inset, corner), fill,
                       **style)
    content = (polygon(cut_box(margin - 4, margin + 2, edge + 8, edge + 6, cut + 2), "#000", opacity=".38") +
               layer(-3, INK, cut + 1) + layer(0, "url(#frame)", cut) + layer(7, INK, cut - 3) +
               layer(9, "url(#body)", cut - 4) +
               layer(14, "none", cut - 6, stroke="#C9953F", stroke_width=1.6, opacity=".7"))
    if knots:
        low, high = margin + 2, size - margin - 2
        content += "".join(_corner_knot(x, y, across, down) for x, across in ((low, 1), (high, -1))
                           for y, down in ((low, 1), (high, -1)))
    return Widget(content, size, size, (54,) * 4)


def inset_panel():
    """A darker area on a panel, for rows and lists."""
    content = polygon(cut_box(1, 1, 62, 62, 9), "#111B25", opacity=".55") + \
        polygon(cut_box(2, 2, 60, 60, 8), "none", stroke="#5B7288", stroke_width=1.2, opacity=".35")
    return Widget(content, 64, 64, (14,) * 4)


def title_plank():
    """A carved plank with notched ends."""
    left, right, top, bottom, middle = 8, 192, 8, 58, 33
    outline = [(left, top), (right, top), (right - 14, middle), (right, bottom), (left, bottom), (left + 14, middle)]
    studs = "".join(polygon(ngon(4, 6, x, middle), "#F0C15A", stroke=INK, stroke_width=2.5)
                    for x in (left + 32, right - 32))
    light = [(left + 3, top + 1.5), (right - 3, top + 1.5), (right - 5, top + 5), (left + 5, top + 5)]
    content = polygon([(x, y + 4) for x, y in outline], "#000", opacity=".35", stroke="#000", stroke_width=6) + \
        inked(outline, 4) + polygon(outline, "url(#plank)") + polygon(light, "#E2AC74", opacity=".8") + studs
    return Widget(content, 200, 68, (54, 20, 54, 20))


def tab(active):
    outline = [(14, 4), (106, 4), (116, 42), (4, 42)]
    light = [(14, 4), (106, 4), (107, 8), (13, 8)]
    return Widget(inked(outline, 3.5) + polygon(outline, "url(#plank)" if active else "#33475A") +
                  polygon(light, "#fff", opacity=".25"), 120, 46, (24, 8, 24, 12))


def tooltip():
    return Widget(polygon(cut_box(2, 4, 60, 60, 10), "#000", opacity=".35") + polygon(cut_box(1, 1, 62, 60, 10), INK) +
                  polygon(cut_box(3, 3, 58, 56, 9), "#243444") +
                  polygon(cut_box(5, 5, 54, 52, 8), "none", stroke="#C9953F", stroke_width=1.2, opacity=".7"),
                  64, 66, (16, 18, 16, 16))


def separator():
    return Widget(line("M2 8 H126", "#C9953F", 1.5, opacity=".45") + polygon(ngon(4, 6, 64, 8), "#E9B952"), 128, 16)


# ---- Buttons

# The upper half, the lower half, and the edge below the face.
FACES = dict(gold=("#FFD978", "#EFA93A", "#A8621F"), blue=("#6DB4F0", "#2F7FD0", "#1B4A82"),
             red=("#F58468", "#D8452F", "#8A2119"), slate=("#6C8499", "#48607A", "#28394A"),
             green=("#B9DB6C", "#7FAE3E", "#466C25"))


def button(face, state):
    """A button with a golden border when it is under the pointer. When it is pressed, its face sinks onto its edge."""
    upper, lower, lip = ("#6A747C", "#525C65", "#333C44") if state == "off" else FACES[face]
    if state == "hover":
        upper, lower = ("#FFE79E", "#F8BC4E") if face == "gold" else (upper, upper)
    sunk = 5 if state == "down" else 0
    x, y, width, height, cut = 6, 6 + sunk, 84, 48, 9
    upper_half = [(x + cut, y), (x + width - cut, y), (x + width, y + cut), (x + width, y + height * .48),
                  (x, y + height * .48), (x, y + cut)]
    shine = [(x + cut, y + 1.5), (x + width - cut, y + 1.5), (x + width - cut - 2, y + 4), (x + cut + 2, y + 4)]
    outline = cut_box(x - 3, y - 3, width + 6, height + 12 - sunk, cut + 2)
    content = polygon(outline, INK) + polygon(cut_box(x, y, width, height + 6 - sunk, cut), lip) + \
        polygon(cut_box(x, y, width, height, cut), lower) + polygon(upper_half, upper, opacity=".55") + \
        polygon(shine, "#fff", opacity=".55")
    if state == "hover":
        content += polygon(outline, "none", stroke="#FFE59A", stroke_width=2.5)
    return Widget(content, 96, 66, (20, 24, 20, 20))


def round_button(rim, face="url(#dark)", ready=False):
    """A button with sixteen sides, whose brightness depends on their direction. `rim` is their colour, without #."""
    radius, middle = 72, 90
    outline, inner = ngon(16, radius, middle, middle, .5), ngon(16, radius * .87, middle, middle, .5)
    content = polygon([(x, y + 6) for x, y in outline], "#000", opacity=".3") + inked(outline, 3)
    if ready:
        content += polygon(ngon(16, radius + 12, middle, middle, .5), "none", stroke="#FFB63E", stroke_width=9,
                           opacity=".28") + \
            polygon(ngon(16, radius + 6, middle, middle, .5), "none", stroke="#FFD873", stroke_width=6, opacity=".9")
    for i in range(16):
        following = (i + 1) % 16
        (ax, ay), (bx, by) = outline[i], outline[following]
        light = -(ax + bx + ay + by - 4 * middle) / (2.83 * radius)  # from -1 at the lower right to 1 at the upper left
        shade = "#" + "".join(f"{min(255, max(0, int(int(rim[k:k + 2], 16) * (.82 + .38 * light)))):02x}"
                              for k in (0, 2, 4))
        content += polygon([outline[i], outline[following], inner[following], inner[i]], shade, stroke=shade,
                           stroke_width=.6)
    shine = [(middle + radius * .8 * cos(angle), middle + radius * .8 * sin(angle))
             for angle in (pi + i * pi / 8 for i in range(9))]
    content += polygon(ngon(16, radius * .86, middle, middle, .5), face, stroke=INK, stroke_width=3) + \
        polygon(shine, "#fff", opacity=".07")
    return Widget(content, 2 * middle, 2 * middle)


def round_shade():
    """Covers a round button that can't be used yet, and disappears clockwise while the player waits. The game sets its
    colour."""
    return Widget(polygon(ngon(16, 80, 90, 90, .5), "#fff"), 180, 180)


def round_halo():
    """Surrounds a button that is useful now. The game sets its colour."""
    rings = [polygon(ngon(16, radius, 90, 90, .5), "none", stroke="#fff", stroke_width=width, opacity=opacity)
             for radius, width, opacity in ((79, 18, ".3"), (76, 8, "1"))]
    return Widget("".join(rings), 180, 180)


def closing_button():
    background = round_button("E2644C", "#A83026")
    return Widget(background.content + icon("cross", 90, 90, 84, ink=5), 180, 180)


def stick_base():
    arrows = "".join(polygon([(190, 90), (202, 100), (190, 110)], "#EAF3F8", opacity=".75",
                             transform=f"rotate({angle} 104 100)") for angle in (0, 90, 180, 270))
    return Widget(polygon(ngon(24, 98, 104, 100), "#10202E", opacity=".34", stroke="#DCE8F0", stroke_width=3) +
                  arrows, 208, 200)


def stick_knob():
    return Widget(polygon(ngon(16, 44, 50, 54, .5), "#000", opacity=".3") + polygon(
        ngon(16, 43, 50, 48, .5), "#3C5064", stroke=INK, stroke_width=4) +
        polygon(ngon(16, 36, 50, 48, .5), "#7990A5") + polygon(ngon(16, 28, 50, 50, .5), "#5B7288"), 100, 100)


# ---- Bars: slanted ends, a light upper half, a dark foot

BAR_COLOURS = dict(own=("#A6E36B", "#5DB33C", "#3A7A2C"), ally=("#7CC0F6", "#2F7FD6", "#1F5596"),
                   enemy=("#F78A6E", "#D8412F", "#8E241D"), gold=("#FFE59A", "#E9B040", "#A86E24"),
                   experience=("#C9FFF6", "#5CC4BC", "#2B7A80"), lost=("#FFF8E4", "#FFF3D0", "#E6D2A0"),
                   shielded=("#FFFFFF", "#E3ECF2", "#B4C2CA"))
BAR_WIDTH, BAR_HEIGHT, SLANT = 72, 24, 11


def _slanted(start, end, margin=0.):
    """The slanted part of a bar between `start` and `end`, where 0 is the top of the bar and 1 is its foot."""
    top, bottom = 4 + BAR_HEIGHT * start, 4 + BAR_HEIGHT * end
    left = [4 + SLANT * (1 - y) for y in (start, end)]
    return [(left[0] - margin, top - margin), (left[0] + BAR_WIDTH + margin, top - margin),
            (left[1] + BAR_WIDTH + margin * .6, bottom + margin), (left[1] - margin * 1.4, bottom + margin)]


def bar_frame():
    return Widget(polygon(_slanted(0, 1, 3), INK) + polygon(_slanted(0, 1), "#2A3642"), 92, 32, (24, 10, 24, 10))


def bar_filling(kind):
    upper, middle, foot = BAR_COLOURS[kind]
    return Widget(polygon(_slanted(0, 1), middle) + polygon(_slanted(0, .42), upper) + polygon(_slanted(.8, 1), foot),
                  92, 32, (24, 10, 24, 10))


def bar_notches():
    """A notch at each quarter of a bar."""
    return Widget("".join(line(f"M{4 + SLANT + BAR_WIDTH * i / 4} 4 L{4 + BAR_WIDTH * i / 4} 28", INK, 1.6,
                               opacity=".55")
                          for i in (1, 2, 3)), 92, 32)


# ---- Parts of lists and options

QUALITIES = dict(grey=("#93A2AE", "#4E5C68"), green=("#A8D96A", "#4B7A34"), blue=("#7CC0F6", "#235E9E"),
                 violet=("#CF9BEF", "#6A3A98"), gold=("#FFE08A", "#A8691F"))


def slot(quality):
    """A slot for an item. Its border shows the quality."""
    rim, face = QUALITIES[quality]
    shine = [(24, 12), (72, 12), (84, 24), (12, 60), (12, 24)]
    return Widget(polygon(cut_box(5, 5, 86, 86, 12), INK) + polygon(cut_box(8, 8, 80, 80, 11), rim) +
                  polygon(cut_box(12, 12, 72, 72, 9), face) + polygon(shine, "#fff", opacity=".12"), 96, 96, (26,) * 4)


def slot_selection():
    return Widget(polygon(cut_box(3, 3, 90, 90, 14), "none", stroke="#FFE08A", stroke_width=5), 96, 96, (26,) * 4)


def counter():
    """The background of an amount of money or material."""
    return Widget(polygon(cut_box(1, 1, 78, 34, 8), INK, opacity=".82") +
                  polygon(cut_box(3, 3, 74, 30, 7), "none", stroke="#C9953F", stroke_width=1.3, opacity=".6"),
                  80, 36, (14,) * 4)


def text_field():
    return Widget(polygon(cut_box(1, 1, 78, 46, 8), INK) + polygon(cut_box(4, 4, 72, 40, 6), "#101922") +
                  polygon([(10, 4), (70, 4), (76, 10), (4, 10)], "#000", opacity=".45") +
                  line("M9 43 H71", "#5B7288", 1.4, opacity=".7"), 80, 48, (16,) * 4)


def tick_box(ticked):
    return Widget(polygon(cut_box(2, 2, 44, 44, 8), INK) + polygon(cut_box(5, 5, 38, 38, 7), "#5B7288") +
                  polygon(cut_box(8, 8, 32, 32, 5), "#17222D") + (icon("tick", 24, 23, 36, ink=6) if ticked else ""),
                  48, 48)


def groove():
    """The groove of a slider or a scroll bar."""
    return Widget(polygon(cut_box(1, 1, 30, 14, 5), INK) + polygon(cut_box(3, 3, 26, 10, 4), "#0E1720"), 32, 16,
                  (9, 7, 9, 7))


def knob(side, face, middle):
    return Widget(polygon(ngon(8, 21, 24, 24, .5), INK) + polygon(ngon(8, 18, 24, 24, .5), side) +
                  polygon(ngon(8, 18, 24, 22, .5), face) + polygon(ngon(8, 9, 24, 22, .5), middle), 48, 48)


def badge():
    """The background of the number of new things."""
    return Widget(polygon(ngon(8, 19, 20, 20, .5), INK) + polygon(ngon(8, 16, 20, 20, .5), "#D8452F") +
                  polygon([(6, 15), (14, 6), (26, 6), (34, 15)], "#F58468", opacity=".8"), 40, 40)


def round_frame(inside):
    """The frame of a round portrait."""
    return Widget(inked(ngon(12, 58, 64, 64, .5), 3) + polygon(ngon(12, 58, 64, 64, .5), "url(#gold)") +
                  polygon(ngon(12, 50, 64, 64, .5), inside, stroke=INK, stroke_width=3), 128, 128)


def flat():
    return Widget('<rect width="8" height="8" fill="#fff"/>', 8, 8)


def vignette():
    return Widget('<rect width="320" height="180" fill="url(#vignette)"/>', 320, 180)


def glow():
    return Widget('<circle cx="64" cy="64" r="64" fill="url(#glow)"/>', 128, 128)


WIDGETS = {
    "panel": panel(), "panel_plain": panel(knots=False), "panel_inset": inset_panel(), "title": title_plank(),
    "tab": tab(False), "tab_active": tab(True), "tooltip": tooltip(), "separator": separator(),
    **{f"button_{face}{suffix}": button(face, state) for face in FACES
       for state, suffix in (("normal", ""), ("hover", "_hover"), ("down", "_down"), ("off", "_off"))},
    "round": round_button("8CA0B2"), "round_attack": round_button("E2644C", "#8E2A22"),
    "round_ready": round_button("E9B952", ready=True), "round_shade": round_shade(), "round_halo": round_halo(),
    "close": closing_button(),
    "stick": stick_base(), "stick_knob": stick_knob(),
    "bar": bar_frame(), "bar_notches": bar_notches(), **{f"bar_{kind}": bar_filling(kind) for kind in BAR_COLOURS},
    **{f"slot_{quality}": slot(quality) for quality in QUALITIES}, "slot_selected": slot_selection(),
    "counter": counter(), "field": text_field(), "tick_box": tick_box(False), "tick_box_on": tick_box(True),
    "groove": groove(), "knob": knob("#A8691F", "#EFB54A", "#FFE59A"),
    "knob_off": knob("#74706A", "#B5B0A4", "#D9D3C2"), "badge": badge(),
    "portrait_own": round_frame("#2F6FB4"), "portrait_enemy": round_frame("#A83A30"),
    "portrait": round_frame("#48607A"),
    "flat": flat(), "vignette": vignette(), "glow": glow(),
}


def save_all(widgets, folder):
    pictures = render_all([(widget.content, widget.width, widget.height) for widget in widgets.values()], SCALE)
    return [save(radial_progress_mask(picture) if name == "round_shade" else picture,
                 folder / f"resources/gui/kit/{name}.png",
                 pixels_per_unit=100 * SCALE,
                 border=[edge * SCALE for edge in widget.border] if any(widget.border) else None)
            for (name, widget), picture in zip(widgets.items(), pictures)]


def make(folder):
    return save_all(WIDGETS, folder)
