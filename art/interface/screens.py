"""Creates more widgets, mostly for the screens of the village. The others are in widgets.py."""
from interface.icons import icon
from interface.svg import INK, cut_box, inked, line, ngon, polygon
from interface.widgets import QUALITIES, Widget, save_all

# The colours of a card of each quality: light, face, foot, border.
DEPTHS = dict(grey=("#71808E", "#46535F", "#2C3741", "#9DACB8"), green=("#6FA148", "#3F6B2F", "#274721", "#A8D96A"),
              blue=("#4A8ED2", "#235E9E", "#173D6B", "#7CC0F6"), violet=("#9760C4", "#6A3A98", "#432462", "#CF9BEF"),
              gold=("#D99A3E", "#A8691F", "#6E4214", "#FFE08A"))


def _clipped(name, corners, content):
    return f'<clipPath id="{name}">{polygon(corners, "#000")}</clipPath><g clip-path="url(#{name})">{content}</g>'


def shade_top():
    """The shade below the header, on top of any picture."""
    strips = "".join(f'<rect y="{i * 4}" width="16" height="4" fill="#0B141C" shape-rendering="crispEdges" '
                     f'opacity="{.76 * (1 - i / 30) ** 1.5:.3f}"/>' for i in range(30))
    return Widget(strips, 16, 120)


def chip():
    """The background of a short text on a picture."""
    return Widget(polygon(cut_box(0, 0, 40, 28, 7), INK, opacity=".84"), 40, 28, (12, 12, 12, 12))


def plate(fill="#1B2A38", rim="#C9953F", opacity=".92"):
    """The background of things that float above the world: names of buildings, the task line, toasts."""
    return Widget(polygon(cut_box(2, 5, 76, 56, 12), "#000", opacity=".32") + polygon(cut_box(1, 1, 78, 56, 13), INK) +
                  polygon(cut_box(3, 3, 74, 52, 11), fill, opacity=opacity) +
                  polygon([(14, 3), (66, 3), (77, 14), (77, 26), (3, 26), (3, 14)], "#fff", opacity=".06") +
                  polygon(cut_box(5, 5, 70, 48, 10), "none", stroke=rim, stroke_width=1.5, opacity=".85"),
                  80, 64, (18, 22, 18, 18))


def plate_point(rim="#C9953F"):
    """The tip below a plate, which points at what it belongs to."""
    return Widget(polygon([(0, 0), (28, 0), (14, 17)], INK) + polygon([(4, -2), (24, -2), (14, 11.5)], "#1B2A38") +
                  line("M4.6 0 L14 11 L23.4 0", rim, 1.5, opacity=".85"), 28, 18)


def row(fill, rim, opacity=".62", width=1.4):
    return Widget(polygon(cut_box(1, 1, 62, 62, 10), fill, opacity=opacity) +
                  polygon([(11, 1), (53, 1), (63, 11), (63, 30), (1, 30), (1, 11)], "#fff", opacity=".035") +
                  polygon(cut_box(2, 2, 60, 60, 9), "none", stroke=rim, stroke_width=width), 64, 64, (16,) * 4)


def card(quality, is_back=False):
    """A card from a chest or sack, or a prize. The name is on its dark foot."""
    light, face, foot, rim = DEPTHS[quality]
    inside = cut_box(9, 9, 126, 178, 9)
    shine = "".join(polygon([(x, 0), (x + width, 0), (x + width - 130, 200), (x - 130, 200)], "#fff", opacity=".07")
                    for x, width in ((96, 26), (138, 60)))
    glow = '<ellipse cx="72" cy="74" rx="64" ry="66" fill="url(#glow)" opacity=".34"/>'
    content = polygon(cut_box(3, 7, 138, 188, 15), "#000", opacity=".35") + \
        polygon(cut_box(1, 1, 142, 194, 16), INK) + polygon(cut_box(4, 4, 136, 188, 14), rim) + \
        polygon(cut_box(4, 150, 136, 42, 14), foot, opacity=".4") + \
        polygon(inside, INK) + polygon(cut_box(11, 11, 122, 174, 8), face) + \
        _clipped(f"card_{quality}_{is_back}", cut_box(11, 11, 122, 174, 8),
                 polygon([(0, 0), (144, 0), (144, 66), (0, 98)], light, opacity=".75") + glow + shine +
                 ("" if is_back else f'<rect x="8" y="136" width="128" height="60" fill="#111B25" opacity=".8"/>'
                  f'<rect x="8" y="135" width="128" height="1.6" fill="{rim}" opacity=".9"/>'))
    if is_back:
        content += polygon(ngon(4, 52, 72, 98), "none", stroke=rim, stroke_width=3, opacity=".8") + \
            polygon(ngon(4, 40, 72, 98), foot, opacity=".75") + icon("rune", 72, 98, 52, 6)
    return Widget(content, 144, 200, (24, 66, 24, 24))


def ribbon(light, face, foot):
    """A cloth with folded ends, for the name of an event."""
    middle = [(46, 6), (274, 6), (274, 62), (46, 62)]
    ends = [[(160 + side * (x - 160), y) for x, y in ((8, 16), (62, 16), (62, 72), (8, 72), (24, 44))]
            for side in (1, -1)]
    folds = [[(160 + side * (x - 160), y) for x, y in ((46, 62), (62, 62), (62, 72))] for side in (1, -1)]
    return Widget("".join(inked(end, 3.5) + polygon(end, foot) for end in ends) +
                  "".join(polygon(fold, INK) for fold in folds) + inked(middle, 3.5) + polygon(middle, face) +
                  polygon([(46, 6), (274, 6), (274, 33), (46, 33)], light, opacity=".7") +
                  line("M48 12 H272 M48 56 H272", "#FFE59A", 1.6, opacity=".75"), 320, 80, (76, 0, 76, 0))


def side_tab(is_active):
    """A tab in a column. The selected one points at its page."""
    if not is_active:
        return row("#111B25", "#3A4C5D", ".55", 1.2)
    outline = [(10, 2), (60, 2), (60, 62), (10, 62), (2, 54), (2, 10)]
    return Widget(inked(outline, 1.5) + polygon(outline, "url(#plank)") +
                  polygon([(10, 2), (60, 2), (60, 5), (7, 5)], "#E2AC74", opacity=".8") +
                  polygon([(2, 10), (6, 6), (6, 58), (2, 54)], "#FFD978"), 64, 64, (16, 16, 6, 16))


def side_tab_point():
    return Widget(inked([(0, 2), (14, 31), (0, 60)], 1.5) + polygon([(0, 2), (14, 31), (0, 60)], "#8B5731") +
                  polygon([(0, 2), (14, 31), (0, 31)], "#A86C3E"), 18, 62)


def picture_frame():
    """Covers the edges of a picture."""
    return Widget(polygon(cut_box(2, 2, 60, 60, 10), "none", stroke=INK, stroke_width=4) +
                  polygon(cut_box(5, 5, 54, 54, 8), "none", stroke="#7990A5", stroke_width=2), 64, 64, (16,) * 4)


def stamp(name, light, face):
    """A mark on the corner of something that is taken, locked or new."""
    return Widget(polygon(ngon(8, 19, 20, 20, .5), INK) + polygon(ngon(8, 16, 20, 20, .5), face) +
                  polygon([(6, 15), (14, 6), (26, 6), (34, 15)], light, opacity=".8") +
                  icon(name, 20, 20, 22, 7), 40, 40)


def pennant():
    """A pennant for a reduced price."""
    outline = [(2, 2), (78, 2), (68, 17), (78, 32), (2, 32)]
    return Widget(inked(outline, 2) + polygon(outline, "#D8452F") +
                  polygon([(2, 2), (78, 2), (68, 17), (2, 17)], "#F58468", opacity=".7"), 80, 34, (10, 0, 20, 0))


def die(pips):
    """A roll from 1 to 6; 0 is the place for a die."""
    if not pips:
        return Widget(polygon(cut_box(3, 3, 66, 70, 14), "#0E1720", opacity=".7") +
                      polygon(cut_box(4, 4, 64, 68, 13), "none", stroke="#5B7288", stroke_width=2,
                              stroke_dasharray="7 5"), 72, 76)
    is_best = pips == 6
    face, light, lip, dot = ("#F2BC4C", "#FFE08A", "#9A5E1C", "#4A2A10") if is_best else \
        ("#E9DCC0", "#FFFAE6", "#A08C68", "#26323E")
    positions = {1: ((1, 1),), 2: ((0, 0), (2, 2)), 3: ((0, 0), (1, 1), (2, 2)), 4: ((0, 0), (2, 0), (0, 2), (2, 2)),
                 5: ((0, 0), (2, 0), (1, 1), (0, 2), (2, 2)), 6: ((0, 0), (2, 0), (0, 1), (2, 1), (0, 2), (2, 2))}[pips]
    return Widget(polygon(cut_box(1, 1, 70, 74, 15), INK) + polygon(cut_box(4, 4, 64, 68, 13), lip) +
                  polygon(cut_box(4, 4, 64, 60, 13), face) +
                  polygon([(17, 4), (55, 4), (68, 17), (4, 48), (4, 17)], light, opacity=".8") +
                  "".join(polygon(ngon(8, 6.6, 18 + 18 * x, 17 + 17 * y, .5), dot) for x, y in positions), 72, 76)


def rays():
    """Rays behind a reward or a victory. They are white, and each screen colours them. The picture is small, because a
    large one would delay the frame in which a chest opens. Soft rays can be enlarged."""
    # The first corner of ngon(360, ..., angle) is the point of a circle at this angle, in degrees.
    beams = "".join(polygon([(128, 128), *ngon(360, 125, 128, 128, i * 22.5 - 5)[:1],
                             *ngon(360, 125, 128, 128, i * 22.5 + 5)[:1]], "url(#beam)") for i in range(16))
    return Widget('<radialGradient id="beam" gradientUnits="userSpaceOnUse" cx="128" cy="128" r="125">'
                  '<stop offset=".1" stop-color="#fff" stop-opacity=".85"/><stop offset="1" stop-color="#fff" '
                  f'stop-opacity="0"/></radialGradient>{beams}', 256, 256)


def focus():
    """The border of the widget that a gamepad or the keyboard has selected."""
    corners = "".join(f'<g transform="translate({x} {y}) scale({across} {down})">' +
                      line("M6 26 L6 17 L17 6 L26 6", INK, 10, stroke_linecap="square") +
                      line("M6 26 L6 17 L17 6 L26 6", "#FFE59A", 5.5, stroke_linecap="square") + "</g>"
                      for x, across in ((0, 1), (112, -1)) for y, down in ((0, 1), (112, -1)))
    return Widget(polygon(cut_box(6, 6, 100, 100, 14), "none", stroke="#FFB63E", stroke_width=10, opacity=".38") +
                  polygon(cut_box(6, 6, 100, 100, 14), "none", stroke="#FFD873", stroke_width=3) + corners, 112, 112,
                  (34,) * 4)


def fits():
    """Marks where the selected item fits."""
    return Widget(polygon(cut_box(3, 3, 90, 90, 14), "#A8D96A", opacity=".14") +
                  polygon(cut_box(3, 3, 90, 90, 14), "none", stroke="#CBE58A", stroke_width=4, stroke_dasharray="16 8"),
                  96, 96, (26,) * 4)


def groove_on():
    """The groove of a toggle that is switched on."""
    return Widget(polygon(cut_box(1, 1, 30, 14, 5), INK) + polygon(cut_box(3, 3, 26, 10, 4), "#5E8F34"), 32, 16,
                  (9, 7, 9, 7))


def track(is_full):
    """The bar that shows the progress through a season or a league. `track_mark` marks the steps on it."""
    return Widget(f'<rect width="16" height="16" fill="{INK}"/>' +
                  ('<rect y="3" width="16" height="10" fill="#E9B040"/>'
                   '<rect y="3" width="16" height="4.4" fill="#FFE59A"/>'
                   if is_full else '<rect y="3" width="16" height="10" fill="#2A3642"/>'), 16, 16)


def track_mark(is_full):
    rim, face = ("#FFE59A", "#B9762A") if is_full else ("#7990A5", "#2A3642")
    return Widget(polygon(ngon(4, 24, 26, 26), INK) + polygon(ngon(4, 20, 26, 26), rim) +
                  polygon(ngon(4, 15, 26, 26), face), 52, 52)


WIDGETS = {
    "shade_top": shade_top(), "chip": chip(), "plate": plate(), "plate_point": plate_point(),
    "plate_wait": plate("#1F4F78", "#9CCBFF"), "plate_alert": plate("#5E241C", "#F58468"),
    "row": row("#111B25", "#3A4C5D"), "row_chosen": row("#1F4F78", "#FFE08A", ".85", 2.6),
    "row_own": row("#235E9E", "#7CC0F6", ".55"), "row_enemy": row("#7A2A22", "#F58468", ".5"),
    "row_off": row("#18222B", "#2C3843", ".5"),
    **{f"card_{quality}": card(quality) for quality in QUALITIES},
    **{f"card_{quality}_back": card(quality, True) for quality in QUALITIES},
    "ribbon_blue": ribbon("#6DB4F0", "#2F7FD0", "#1B4A82"), "ribbon_red": ribbon("#F58468", "#C93C2C", "#7E221A"),
    "ribbon_gold": ribbon("#FFD978", "#E0962E", "#8E5A20"), "ribbon_slate": ribbon("#7990A5", "#4E6478", "#2C3B4A"),
    "side_tab": side_tab(False), "side_tab_active": side_tab(True), "side_tab_point": side_tab_point(),
    "picture_frame": picture_frame(), "stamp_taken": stamp("tick", "#A6C97A", "#3F6B2F"),
    "stamp_locked": stamp("lock", "#6C8499", "#2B3E50"), "stamp_new": stamp("star", "#F58468", "#B93A28"),
    "pennant": pennant(), **{f"die_{pips}": die(pips) for pips in range(7)}, "rays": rays(),
    "focus": focus(), "fits": fits(), "groove_on": groove_on(),
    "track": track(False), "track_full": track(True),
    "track_mark": track_mark(False), "track_mark_full": track_mark(True),
}


def make(folder):
    return save_all(WIDGETS, folder)
