"""The enumerations in the game's headers. Pictures are named after their values."""
import re
from pathlib import Path

SOURCES = Path(__file__).resolve().parents[2] / "src/game/data"


def headers():
    return tuple(sorted(SOURCES.rglob("*.h")))


def values_of(enumeration):
    """Returns the names and numbers of the values, in order."""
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
    """Converts StiresmanFirst to stiresman_first, and Default1 to default_1."""
    return re.sub(r"(?<=[a-z])(?=[A-Z0-9])|(?<=[A-Z])(?=[A-Z][a-z])", "_", name).lower()
