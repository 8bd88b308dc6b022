"""Writes sounds as FLAC files, and the list of each scheme."""
import json

import soundfile

from kit import chance
from sounds.effects import SCHEMES
from sounds.synth import RATE, levelled


def make(folder, scheme, lists=None):
    """`lists`: the schemes that have these clips, where it isn't one of the same name."""
    paths = []
    for name, (sound, decibels) in SCHEMES[scheme].items():
        chance.seed(name)
        paths.append(_saved(folder / f"resources/audio/clips/{scheme}/{name}.flac", levelled(sound(), decibels)))
    clips = [f"res:audio/clips/{scheme}/{name}" for name in SCHEMES[scheme]]
    for name in [listed + quality for listed in lists or [scheme] for quality in ("", "_high")]:
        path = folder / f"resources/audio/schemes/{name}.json"
        path.parent.mkdir(parents=True, exist_ok=True)
        path.write_text(json.dumps(dict(type="SoundScheme", m_clips=clips), indent=1))
        paths.append(path)
    return paths


def _saved(path, sound):
    path.parent.mkdir(parents=True, exist_ok=True)
    soundfile.write(path, sound.clip(-1, 1), RATE, "PCM_16")
    return path
