"""Runs make.py if a file that it may read has changed since the last run, or if a generated file is missing. Usually
there is nothing to do, and this check takes a tenth of the time of make.py. That matters, since it runs at each start
of the game."""
import json
import os
import runpy
import time
from pathlib import Path

from interface.enums import enum_headers

ROOT = Path(__file__).resolve().parent.parent
GENERATED = ROOT / "content/generated"
STAMP = GENERATED / ".fresh"  # its modification time is the start of the last successful run


def _sources():
    yield from enum_headers()
    for top in ("art", "content"):
        for folder, folders, files in os.walk(ROOT / top):
            folders[:] = [name for name in folders if name not in ("generated", "__pycache__")]
            yield folder  # its modification time changes if a file is deleted
            yield from (os.path.join(folder, name) for name in files)


def is_fresh():
    if not STAMP.exists():
        return False
    jobs = json.loads((GENERATED / ".made.json").read_text())
    last = STAMP.stat().st_mtime
    return (all(os.stat(path).st_mtime < last for path in _sources()) and
            all(os.path.exists(GENERATED / path) for entry in jobs.values() for path in entry["files"]))


if __name__ == "__main__" and not is_fresh():
    started = time.time()
    runpy.run_path(str(ROOT / "art/make.py"), run_name="__main__")
    STAMP.touch()
    os.utime(STAMP, (started, started))
