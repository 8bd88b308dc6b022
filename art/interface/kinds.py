"""The values that the game's own headers declare: pictures are named after them."""
import re
from pathlib import Path

SOURCES = Path(__file__).resolve().parents[2] / "src/game/data"


def headers():
    return tuple(sorted(SOURCES.rglob("*.h")))


def values_of(enumeration):
    """Each name with its number, in their order."""
    for header in headers():
        found = re.search(rf"(?:ENUM|FLAGS)(?:_VALUES)?\({enumeration}, \w+,([^)]*)\)", header.read_text())
        if found:
            values, number = {}, -1
            for entry in found.group(1).split(","):
                name, _, given = (part.strip() for part in entry.partition("="))
                number = int(given) if given else number + 1
                values[name] = number
            return values
    raise KeyError(enumeration)


def underscored(name):
    """StiresmanFirst gives stiresman_first, Default1 gives default_1."""
    return re.sub(r"(?<=[a-z])(?=[A-Z0-9])|(?<=[A-Z])(?=[A-Z][a-z])", "_", name).lower()
