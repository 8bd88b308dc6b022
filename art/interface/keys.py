"""Creates the pictures of keys, mouse buttons and parts of a gamepad, for screens that show players what to press."""
from pathlib import Path

from PIL import ImageDraw, ImageFont

from interface.svg import INK, cut_box, inked, ngon, polygon, render_all, save

SIZE, SCALE = 36, 2
FONT = Path(__file__).resolve().parents[2] / "content/resources/fonts/AlegreyaSans-Black.ttf"
LIGHT, DARK, PRESSED = "#EFE7D3", "#9A8E72", "#E5533D"


def key():
    return polygon(cut_box(2, 2, 32, 32, 7), INK) + polygon(cut_box(4, 4, 28, 28, 6), DARK) + \
        polygon(cut_box(4, 4, 28, 23, 6), LIGHT)


def mouse(button):
    """The middle button is the wheel."""
    body = [(11, 5), (18, 3), (25, 5), (29, 11), (29, 25), (24, 33), (12, 33), (7, 25), (7, 11)]
    sides = dict(left=[(18, 3), (11, 5), (7, 11), (7, 17), (18, 17)],
                 right=[(18, 3), (25, 5), (29, 11), (29, 17), (18, 17)])
    return inked(body, 2) + polygon(body, LIGHT) + (polygon(sides[button], PRESSED) if button in sides else "") + \
        polygon([(7, 17), (29, 17), (29, 18.5), (7, 18.5)], INK) + \
        polygon(cut_box(15.5, 6, 5, 9, 2), PRESSED if button == "middle" else INK)


def space_key():
    """A key with a flat bracket, the symbol for a space."""
    return key() + polygon([(8, 14), (11, 14), (11, 18), (25, 18), (25, 14), (28, 14), (28, 21), (8, 21)], INK)


def stick(colour="#5B7288"):
    """The stick is red if it has to be pressed instead of moved."""
    return polygon(ngon(12, 17, 18, 18, .5), INK) + polygon(ngon(12, 14.5, 18, 18, .5), "#33475A") + \
        polygon(ngon(12, 11, 18, 18, .5), INK) + polygon(ngon(12, 9.5, 18, 18, .5), colour)


def round_button(colour):
    return polygon(ngon(12, 16, 18, 18, .5), INK) + polygon(ngon(12, 13.5, 18, 18, .5), colour)


def shoulder():
    return polygon(cut_box(1, 6, 34, 24, 7), INK) + polygon(cut_box(3, 8, 30, 20, 6), "#5B7288")


def cross(side):
    """The D-pad, with the pressed direction highlighted."""
    body = [(13, 3), (23, 3), (23, 13), (33, 13), (33, 23), (23, 23),
            (23, 33), (13, 33), (13, 23), (3, 23), (3, 13), (13, 13)]
    arms = dict(up=(13, 3), down=(13, 23), left=(3, 13), right=(23, 13))
    x, y = arms[side]
    arm = [(x, y), (x + 10, y), (x + 10, y + 10), (x, y + 10)]
    return inked(body, 2) + polygon(body, "#5B7288") + polygon(arm, LIGHT)


# The shape and the text of each key or button, and the text's size, colour and vertical position. Keyboards of other
# languages have further characters in place of English letters. Their pictures are named after their character codes.
KEYS = {
    **{letter: (key(), letter.upper(), 21, INK, 15) for letter in "1234abcdefghijklmnopqrstuvwxyz"},
    **{str(ord(letter)): (key(), letter.upper(), 21, INK, 15) for letter in ",.;'àçèéêöüąğıūž"},
    "tab": (key(), "Tab", 13, INK, 15),
    "space": (space_key(), ""),
    "mouse": (mouse(None), ""),
    **{f"mouse_{button}": (mouse(button), "") for button in ("left", "right", "middle")},
    **{f"pad_stick_{side.lower()}": (stick(), side, 15, "#FFFFFF", 17.5) for side in "LR"},
    **{f"pad_stick_{side.lower()}_press": (stick(PRESSED), side, 15, "#FFFFFF", 17.5) for side in "LR"},
    **{f"pad_{letter.lower()}": (round_button(colour), letter, 20, "#FFFFFF", 17.5) for letter, colour in
       dict(A="#5DA03C", B="#D8452F", X="#2F7FD0", Y="#E0A02E").items()},
    **{f"pad_{name.lower()}": (shoulder(), name, 17, "#FFFFFF", 17.5) for name in ("LB", "RB", "LT", "RT")},
    "pad_back": (shoulder(), "···", 20, "#FFFFFF", 16),
    **{f"pad_{side}": (cross(side), "") for side in ("up", "down", "left", "right")},
}


def _write(picture, text, size, colour, middle):
    font = ImageFont.truetype(str(FONT), size * SCALE)
    ImageDraw.Draw(picture).text((SIZE * SCALE / 2, middle * SCALE), text, colour, font, "mm")


def make(folder):
    pictures = render_all([(content, SIZE, SIZE) for content, *_ in KEYS.values()], SCALE)
    for picture, (_, text, *style) in zip(pictures, KEYS.values()):
        if text:
            _write(picture, text, *style)
    return [save(picture, folder / f"resources/gui/keys/{name}.png", 100 * SCALE)
            for name, picture in zip(KEYS, pictures)]
