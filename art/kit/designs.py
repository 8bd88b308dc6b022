"""Writes files that describe objects of the game, in the format that designers use."""
import json


def write(path, design):
    path.parent.mkdir(parents=True, exist_ok=True)
    path.write_text(json.dumps(design, indent=1))
    return path
