"""Writes sounds as FLAC files, and the list of each scheme."""
import soundfile

from kit import rng
from kit.json_files import write_json
from sounds.effects import SCHEMES
from sounds.synth import RATE, normalize_loudness


def make(folder, scheme, lists=None):
    """`lists` are the schemes with these clips, if their names differ from `scheme`. Both sound qualities have the
    same clips."""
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
