"""The palette, and conversions of colours. Functions take a colour as a `paint`: a name of the palette, "team", six
hexadecimal digits, or numbers from 0 to 1 for red, green, blue and the fraction of the team's colour."""
import contextlib

import numpy as np

PALETTE = dict(
    ink="1E2A38", slate="56708A", slate_dark="435A73", snow="EFF4F6", white="F2EAD8", bone="EADBB3",
    rock_dark="46535F", rock="6E7C88", rock_light="A3ACAE",
    grass="88964F", grass_dark="667A49", grass_dry="B9A663", moss="4E6B48",
    sand="CDB78E", sand_wet="A08B6C", path="B39068",
    wood_light="C99158", wood="93603A", wood_dark="5B3B2B", tar="332A29", leather="7A4A2E",
    straw="CBA468", straw_dark="A57C45", linen="E8DCC2", wall="D8C49A", wall_dark="B9A27A",
    pine="2C5B4D", pine_light="477D58", birch="E9B03C", birch_dark="D98B2E", bark="E6E1D3", rowan="C64A30",
    gold="D6943A", iron="7C8894", steel="BFC8CE", clan="3E8C86", rune="8FE3E0",
    fire_foot="FFF0A0", fire="FFB02E", fire_tip="E8421A",
    oak="7D9443", oak_dark="4F6E3A", stone="A8A294", stone_dark="7F7A70", ice="CFE6EE",
)

# Cloth in the colour of its team, which replaces this grey in the game. Only the brightness of the grey matters.
TEAM = (.725, .725, .725, 1.)


@contextlib.contextmanager
def override_palette(colours):
    """Replaces colours of the palette for everything that is created inside the `with` block."""
    original = dict(PALETTE)
    PALETTE.update(colours)
    try:
        yield
    finally:
        PALETTE.clear()
        PALETTE.update(original)


def colour(paint):
    """Returns red, green, blue and the fraction of the team's colour."""
    if isinstance(paint, str):
        if paint == "team":
            return np.array(TEAM)
        digits = PALETTE.get(paint, paint)
        return np.array([int(digits[i:i + 2], 16) / 255 for i in (0, 2, 4)] + [0.])
    numbers = np.asarray(paint, float)
    return numbers if len(numbers) == 4 else np.append(numbers, 0.)


def mix(first, second, weight):
    """`weight` is that of the second colour."""
    return colour(first) * (1 - weight) + colour(second) * weight


def toned(paint, factor):
    """Returns a lighter or darker tone of the colour."""
    return np.clip(colour(paint) * [factor, factor, factor, 1], 0, 1)


def to_linear(srgb):
    return np.where(srgb <= .04045, srgb / 12.92, ((srgb + .055) / 1.055) ** 2.4)


def to_srgb(linear_light):
    return np.where(linear_light <= .0031308, linear_light * 12.92, 1.055 * linear_light ** (1 / 2.4) - .055)
