"""Reads the enumerations in the game's headers, since pictures are named after their values."""
import re
from pathlib import Path

SOURCES = Path(__file__).resolve().parents[2] / "src/game/data"


def enum_headers():
    return tuple(sorted(SOURCES.rglob("*.h")))


def enum_values(enumeration):
    """Returns the names and numbers of the values, in order."""
    for header in enum_headers():
        match = re.search(rf"(?:ENUM|FLAGS)(?:_VALUES)?\({enumeration}, \w+,([^)]*)\)", header.read_text())
        if match:
            values, number = {}, -1
            for entry in match.group(1).split(","):
                name, _, explicit = (part.strip() for part in entry.partition("="))
                number = int(explicit) if explicit else number + 1
                values[name] = number
            return values
    raise KeyError(enumeration)


def snake_case(name):
    """Converts StiresmanFirst to stiresman_first, and Default1 to default_1."""
    return re.sub(r"(?<=[a-z])(?=[A-Z0-9])|(?<=[A-Z])(?=[A-Z][a-z])", "_", name).lower()
