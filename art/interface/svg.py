"""Draws flat shapes as SVG text, and renders pictures from them."""
import io
import math
import subprocess
from math import cos, pi, sin

from PIL import Image, PngImagePlugin

INK = "#16202C"

DEFINITIONS = """<defs>
<linearGradient id="frame" x2="0" y2="1"><stop offset="0" stop-color="#5B7288"/>
<stop offset=".12" stop-color="#3C5064"/><stop offset="1" stop-color="#202D3B"/></linearGradient>
<linearGradient id="body" x2="0" y2="1"><stop offset="0" stop-color="#2B3E50"/>
<stop offset="1" stop-color="#1A2733"/></linearGradient>
<linearGradient id="plank" x2="0" y2="1"><stop offset="0" stop-color="#B87B47"/>
<stop offset=".48" stop-color="#935C34"/><stop offset=".5" stop-color="#7E4C2B"/>
<stop offset="1" stop-color="#6A3E25"/></linearGradient>
<linearGradient id="gold" x2="0" y2="1"><stop offset="0" stop-color="#FFE59A"/>
<stop offset="1" stop-color="#C98A34"/></linearGradient>
<radialGradient id="dark"><stop offset="0" stop-color="#33475A"/>
<stop offset="1" stop-color="#16212C"/></radialGradient>
<radialGradient id="vignette" r=".75"><stop offset=".55" stop-color="#0A1118" stop-opacity="0"/>
<stop offset="1" stop-color="#0A1118" stop-opacity=".62"/></radialGradient>
<radialGradient id="glow"><stop offset="0" stop-color="#fff"/><stop offset="1" stop-color="#fff" stop-opacity="0"/>
</radialGradient></defs>"""


def polygon(corners, fill, **style):
    """`style` contains SVG attributes, with _ instead of the hyphen."""
    points = " ".join(f"{x:.2f},{y:.2f}" for x, y in corners)
    attributes = "".join(f' {name.replace("_", "-")}="{value}"' for name, value in style.items())
    return f'<polygon points="{points}" fill="{fill}"{attributes}/>'


def line(path, colour, width, **style):
    attributes = "".join(f' {name.replace("_", "-")}="{value}"' for name, value in style.items())
    return f'<path d="{path}" fill="none" stroke="{colour}" stroke-width="{width}"{attributes}/>'


def inked(corners, width):
    """The dark outline behind a shape, wider by `width` on all sides."""
    return polygon(corners, INK, stroke=INK, stroke_width=2 * width, stroke_linejoin="round")


def cut_box(x, y, width, height, cut):
    """A rectangle with its corners cut off."""
    right, bottom = x + width, y + height
    return [(x + cut, y), (right - cut, y), (right, y + cut), (right, bottom - cut),
            (right - cut, bottom), (x + cut, bottom), (x, bottom - cut), (x, y + cut)]


def ngon(count, radius, x=50., y=50., phase=0.):
    """Returns the corners of a regular shape, clockwise from the right. `phase` turns it: by 1, to the next corner."""
    return [(x + radius * cos(2 * pi * (i + phase) / count), y + radius * sin(2 * pi * (i + phase) / count))
            for i in range(count)]


def render_all(drawings, scale=1.):
    """Renders drawings, which are (content, width, height). They share one sheet, since starting the converter takes
    longer than rendering a picture. Returns the pictures."""
    positions, x, y, row_height, sheet_width = [], 0, 0, 0, 2000
    for _, width, height in drawings:
        if x + width > sheet_width:
            x, y, row_height = 0, y + row_height, 0
        positions.append((x, y))
        x, row_height = x + math.ceil(width), max(row_height, math.ceil(height))
    sheet_height = y + row_height
    parts = "".join(f'<svg x="{x}" y="{y}" width="{width}" height="{height}" viewBox="0 0 {width} {height}">'
                    f'{content}</svg>'
                    for (content, width, height), (x, y) in zip(drawings, positions))
    text = (f'<svg xmlns="http://www.w3.org/2000/svg" width="{sheet_width * scale}" height="{sheet_height * scale}" '
            f'viewBox="0 0 {sheet_width} {sheet_height}">{DEFINITIONS}{parts}</svg>')
    result = subprocess.run(["rsvg-convert", "--unlimited"], input=text.encode(), capture_output=True, check=True)
    sheet = Image.open(io.BytesIO(result.stdout)).convert("RGBA")
    return [sheet.crop([round(edge * scale) for edge in (x, y, x + width, y + height)])
            for (_, width, height), (x, y) in zip(drawings, positions)]


def save(picture, path, pixels_per_unit=100, border=None):
    """`border` contains the widths of the left, lower, right and upper edge that keep their size when the sprite is
    stretched, in pixels. Only PNG files can store the border and `pixels_per_unit`; JPEG is for full screens."""
    path.parent.mkdir(parents=True, exist_ok=True)
    if path.suffix == ".jpg":
        picture.convert("RGB").save(path, quality=90)
        return path
    notes = PngImagePlugin.PngInfo()
    notes.add_text("PixelsPerUnit", str(pixels_per_unit))
    if border:
        notes.add_text("Border", " ".join(str(round(edge)) for edge in border))
    picture.save(path, pnginfo=notes, compress_level=6)
    return path
