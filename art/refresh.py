"""Runs make.py if a file that it may read has changed since it last did, or something that it made has gone. Mostly
there is nothing to do, and then this takes a tenth of the time: who starts the game waits for it."""
import json
import os
import runpy
import time
from pathlib import Path

from interface.kinds import headers

ROOT = Path(__file__).resolve().parent.parent
MADE = ROOT / "content/generated"
STAMP = MADE / ".fresh"  # as old as the last time that went well


def _sources():
    yield from headers()
    for top in ("art", "content"):
        for folder, folders, files in os.walk(ROOT / top):
            folders[:] = [name for name in folders if name not in ("generated", "__pycache__")]
            yield folder  # which changes when a file goes
            yield from (os.path.join(folder, name) for name in files)


def is_fresh():
    if not STAMP.exists():
        return False
    made = json.loads((MADE / ".made.json").read_text())
    last = STAMP.stat().st_mtime
    return (all(os.stat(path).st_mtime < last for path in _sources()) and
            all(os.path.exists(MADE / path) for entry in made.values() for path in entry["files"]))


if __name__ == "__main__" and not is_fresh():
    started = time.time()
    runpy.run_path(str(ROOT / "art/make.py"), run_name="__main__")
    STAMP.touch()
    os.utime(STAMP, (started, started))
