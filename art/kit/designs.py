"""Writes files that describe things of the game, as designers would."""
import json


def write(path, design):
    path.parent.mkdir(parents=True, exist_ok=True)
    path.write_text(json.dumps(design, indent=1))
    return path
