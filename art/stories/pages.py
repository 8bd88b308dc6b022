"""Creates the pages of a story: the layout of their frames, their texts, and the template for the game."""
import dataclasses
import functools
import html
import re
from pathlib import Path

import numpy as np
from PIL import Image, ImageDraw, ImageFont

CONTENT = Path(__file__).resolve().parents[2] / "content/resources"
LANGUAGES = [CONTENT / f"config/languages/{language}/stories.xml" for language in ("english", "russian")]
UNIT = 100  # pixels per unit of the scene; canvases count in pixels
WIDTH, HEIGHT = 1700, 970
GAP, RIM = 16, 7  # the gap between frames, and the paper around each
LEAN = 26  # how far a line between two frames is slanted
PAPER, INK = "#F6EEDC", "#0C0B12"
SPEECH_COLOUR, NARRATION_COLOUR = "#FBF7EC", "#F3D58C"  # behind the texts
LETTERS, LINE = 32, 37  # the sizes of letters and lines
EDGE = np.array([30, 22])  # the border of a speech bubble around its text
SECONDS_PER_LETTER, SECONDS_TO_LOOK = .052, 1.6


@dataclasses.dataclass
class Words:
    """A text of a character or of the narrator. `who` is an actor, None for the narrator, or the position in the frame
    from which the words come. `at` is the middle of the text. Positions are fractions of the frame from its upper left
    corner. `width` is the maximum width of a line in pixels."""
    at: tuple
    who: object = None
    width: int = 330
    is_loud: bool = False


# ---- Texts

@functools.cache
def texts():
    """Returns the texts by key, in all languages, since speech bubbles have room for the longest one."""
    texts_by_key = {}
    for path in LANGUAGES:
        for key, text in re.findall(r'<word id="(\w+)" text="([^"]*)"', path.read_text()):
            texts_by_key.setdefault(key, []).append(html.unescape(text))
    return texts_by_key


@functools.cache
def _font(size):
    return ImageFont.truetype(str(CONTENT / "fonts/AlegreyaSans-ExtraBold.ttf"), size)


def _widths(text, limit, font):
    """Returns the widths of the lines. The game's letters may be slightly wider."""
    widths, line = [], ""
    for word in text.split(" "):  # other spaces don't allow line breaks
        longer = f"{line} {word}".strip()
        if line and font.getlength(longer) * 1.03 > limit:
            widths.append(font.getlength(line))
            longer = word
        line = longer
    return [*widths, font.getlength(line)]


def room_for(key, words, frame):
    """Returns the middle of the text and its size, in pixels. The text is moved if necessary, so that the whole speech
    bubble is in the frame. `frame` is the size of the frame."""
    size = LETTERS * (1.25 if words.is_loud else 1)
    lines = [_widths(text, words.width, _font(round(size))) for text in texts()[key]]
    room = np.array([max(map(max, lines)) * 1.05 + 6, max(map(len, lines)) * LINE * size / LETTERS])
    edge = room / 2 + EDGE + RIM + 8 + (LEAN, 0)
    return np.clip(np.array(words.at) * frame, edge, np.maximum(frame - edge, edge)), room


def seconds_for(keys):
    return SECONDS_TO_LOOK + SECONDS_PER_LETTER * sum(max(map(len, texts()[key])) for key in keys)


# ---- Frames

def frames_of(rows):
    """Returns the corners of each frame. `rows` are (height, widths), all as fractions of the page. The lines between
    frames are slanted in alternating directions."""
    corners, top = [], 0.
    for number, (height, widths) in enumerate(rows):
        bottom, left = top + height * HEIGHT, 0.
        for i, width in enumerate(widths):
            right = left + width * WIDTH
            lean = [0 if edge in (0, len(widths)) else (LEAN, -LEAN)[(edge + number) % 2] for edge in (i, i + 1)]
            corners.append(np.array([
                (left + lean[0] + GAP / 2, top + GAP / 2), (right + lean[1] - GAP / 2, top + GAP / 2),
                (right - lean[1] - GAP / 2, bottom - GAP / 2), (left - lean[0] + GAP / 2, bottom - GAP / 2)]))
            left = right
        top = bottom
    return corners


def box_of(corners):
    """Returns the left, upper, right and lower edge in whole pixels."""
    return (*np.floor(corners.min(0)).astype(int), *np.ceil(corners.max(0)).astype(int))


def _inset(corners, distance):
    middle = corners.mean(0)
    return middle + (corners - middle) * (1 - 2 * distance / np.ptp(corners, 0))


def cut_out(picture, corners):
    """Returns the frame with its line and the paper around it, on a transparent background."""
    left, top, *_ = box_of(corners)
    scale = 3

    def mask(shape):
        area = Image.new("L", (picture.width * scale, picture.height * scale))
        ImageDraw.Draw(area).polygon([tuple((point - (left, top)) * scale) for point in shape], fill=255)
        return area.resize(picture.size, Image.BOX)
    frame = Image.new("RGBA", picture.size)
    for paint, distance in ((PAPER, 0), (INK, RIM), (picture, RIM + 5)):
        frame.paste(paint, (0, 0), mask(_inset(corners, distance)))
    frame.putalpha(mask(corners))
    return frame


# ---- Speech bubbles

def _blob(room, is_loud):
    """The outline of a speech bubble: soft, or with spikes for shouting."""
    angles = np.linspace(0, 2 * np.pi, 44 if is_loud else 60, endpoint=False)
    directions = np.stack([np.cos(angles), np.sin(angles)], 1)
    points = np.sign(directions) * np.abs(directions) ** .62 * (room / 2 + EDGE)
    return points * (1 + .09 * (np.arange(len(angles)) % 2))[:, None] if is_loud else points


def _tail(middle, mouth, reach):
    """The tail of a speech bubble, up to the edge of a face."""
    direction = mouth - middle
    length = np.hypot(*direction)
    direction = direction / max(length, 1)
    across = np.array([-direction[1], direction[0]]) * 20
    return np.array([middle + across, middle + direction * max(length - reach, 40), middle - across])


def draw_bubble(frame, middle, room, is_loud, mouth=None, reach=0):
    """Draws a speech bubble without its text. `mouth` is the position of the speaker's face, and `reach` its size. The
    narrator has no `mouth`."""
    scale = 3
    area = Image.new("L", (frame.width * scale, frame.height * scale))
    outline = area.copy()
    if mouth is None:
        shapes = [np.array([(-1, -1), (1, -1.08), (1, 1), (-1, 1.06)]) * (room / 2 + EDGE * .6) + middle]
    else:
        shapes = [_blob(room, is_loud) + middle, _tail(middle, mouth, reach)]
    for target, line in ((outline, 5), (area, 0)):
        pen = ImageDraw.Draw(target)
        for shape in shapes:
            points = [tuple(point * scale) for point in shape]
            pen.polygon(points, fill=255)
            if line:
                pen.line([*points, *points[:2]], fill=255, width=2 * line * scale, joint="curve")
    frame.paste(INK, (0, 0), outline.resize(frame.size, Image.BOX))
    frame.paste(NARRATION_COLOUR if mouth is None else SPEECH_COLOUR, (0, 0), area.resize(frame.size, Image.BOX))


def covers(middle, room, face, reach):
    """Returns whether a speech bubble covers a face with this position and size in pixels."""
    return bool((np.abs(face - middle) < room / 2 + EDGE + reach).all())


# ---- The template

def frame_template(episode, name, corners, keys, words, order):
    """Returns the template of a frame. `name` is "2_3" for the third frame of page 2."""
    left, top, right, bottom = box_of(corners)
    centre = [(left + right) / 2 - WIDTH / 2, HEIGHT / 2 - (top + bottom) / 2]
    page, _ = name.split("_")
    size, path = np.array([right - left, bottom - top]), f"@pages/{page}/{name}"

    def text(number, key, bubble):
        middle, room = room_for(key, bubble, size)
        position = (middle - size / 2) * (1, -1)
        return {"name": str(number), "template": "templates/ui/comics/words", "components": [
            {"type": "Rectangle", "AnchoredPosition": position.round().tolist(),
             "SizeDelta": (room + 10).round().tolist()},
            {"type": "ZRText", "m_localizationId": key, "Style": {"Size": LETTERS * (1.25 if bubble.is_loud else 1)}}]}
    return {"name": name, "layer": "UI", "position": [round(float(x) / UNIT, 3) for x in centre] + [0], "components": [
        {"type": "ComicsFrame", "m_showingTime": round(seconds_for(keys), 1)},
        {"type": "SpriteRenderer", "Size": (size / UNIT).tolist(), "SortingOrder": order},
        {"type": "ComicsSprite", "m_spriteRenderer": path,
         "m_comicsSpriteContainer": {"m_spriteFolderName": episode, "m_spriteName": name}},
        {"type": "ComicsItemFade", "m_mode": "Show", "m_time": .35}],
            "children": [{"name": "words", "layer": "UI", "scale": [1 / UNIT] * 3, "components": [
            {"type": "Rectangle", "SizeDelta": size.tolist()}, {"type": "Canvas", "SortingOrder": order + 1}],
            "children": [text(i + 1, key, each) for i, (key, each) in enumerate(zip(keys, words))]}]}


def template(episode, pages, music):
    """Returns the template of an episode. Each of the `pages` has the templates of its frames, and its sounds."""
    names = [str(i + 1) for i in range(len(pages))]
    return {"name": episode, "template": "templates/ui/comics/episode", "children": [{"name": "pages", "components": [
        {"type": "ComicsScreenContainer", "m_screens": [f"@pages/{name}" for name in names],
         "m_comicsThemeSoundItems": music}], "children": [
        {"name": name, "components": [
            {"type": "ComicsFrameContainer", "m_items": [f"@pages/{name}/{frame['name']}" for frame in frames],
             "m_soundItems": sounds}], "children": frames}
        for name, (frames, sounds) in zip(names, pages)]}]}
