"""Writes the sounds of a scheme as FLAC files, and the JSON files that list them."""
import soundfile

from kit import rng
from kit.json_files import write_json
from sounds.effects import SCHEMES
from sounds.synth import RATE, normalize_loudness


def make(folder, scheme, lists=None):
    """`lists` contains the names of the JSON files; the default is only `scheme`. Each file has a copy for the high
    sound quality, with the same sounds."""
    paths = []
    for name, (sound, decibels) in SCHEMES[scheme].items():
        rng.seed(name)
        paths.append(_saved(folder / f"resources/audio/clips/{scheme}/{name}.flac",
                            normalize_loudness(sound(), decibels)))
    clips = [f"res:audio/clips/{scheme}/{name}" for name in SCHEMES[scheme]]
    return paths + [write_json(folder / f"resources/audio/schemes/{listed}{quality}.json",
                               dict(type="SoundScheme", m_clips=clips))
                    for listed in lists or [scheme] for quality in ("", "_high")]


def _saved(path, sound):
    path.parent.mkdir(parents=True, exist_ok=True)
    soundfile.write(path, sound.clip(-1, 1), RATE, "PCM_16")
    return path
