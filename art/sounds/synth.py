"""Generates the basic sounds: struck objects, filtered noise, wind, string and drum tones, and the echo of a valley."""
import numpy as np
from scipy.signal import butter, fftconvolve, lfilter, sosfilt

from kit.rng import uniform

RATE = 44100


def seconds(length):
    return np.arange(int(length * RATE)) / RATE


def noise(length):
    return uniform(-1, 1, int(length * RATE))


def band_filter(sound, low=None, high=None, order=2):
    """Removes the frequencies below `low` and above `high`. Either can be omitted."""
    edges, kind = ([low, high], "bandpass") if low and high else (low, "highpass") if low else (high, "lowpass")
    return sosfilt(butter(order, edges, kind, fs=RATE, output="sos"), sound)


def fade_out(length, fade=.012):
    """An envelope that fades out the end, so that there is no click."""
    return np.minimum((length - seconds(length)) / fade, 1)


def decay_envelope(length, attack=.002, decay=None, curve=5.):
    """An envelope that starts immediately and fades out."""
    t = seconds(length)
    return np.minimum(t / attack, 1) * np.exp(-t * curve / (decay or length)) * fade_out(length)


def modal_hit(length, modes, hardness=.3):
    """A ringing object. `modes` are (frequency, strength, seconds). Hard objects start with a click."""
    t = seconds(length)
    sound = sum(strength * np.sin(2 * np.pi * frequency * uniform(.99, 1.01) * t) * np.exp(-t * 5 / ring)
                for frequency, strength, ring in modes)
    return (sound + band_filter(noise(length), 1500, 9000) * np.exp(-t * 400) * hardness) * fade_out(length)


def whoosh(length, low, high, middle=.5):
    """Moving air, loudest at `middle`, a fraction of the length. Its pitch goes from `low` to `high` and back."""
    t = seconds(length) / length
    shape = np.where(t < middle, t / middle, (1 - t) / (1 - middle)).clip(0) ** 1.6
    steps = np.linspace(low, high, 6)
    layers = [band_filter(noise(length), frequency * .75, frequency * 1.35) * np.exp(-((shape - i / 5) * 3.2) ** 2)
              for i, frequency in enumerate(steps)]
    return sum(layers) * shape


def horn(length, frequency, brightness=1., scoop=.06, vibrato=.006):
    """A horn: its tone starts lower, and gets brighter while it swells."""
    t = seconds(length)
    pitch = frequency * (1 - scoop * np.exp(-t * 18)) * (1 + vibrato * np.sin(2 * np.pi * 5.2 * t) *
                                                         np.minimum(t / .5, 1))
    phase = (2 * np.pi * (np.cumsum(pitch) / RATE % 1)).astype("f4")
    swell = (np.minimum(t / .09, 1) * np.minimum((length - t) / .14, 1).clip(0)).astype("f4")
    softness = np.float32(-1.9) + np.float32(.75 * brightness) * swell
    tones = sum(np.sin(phase * np.float32(n)) * np.exp(softness * np.float32(np.log(n)))
                for n in range(1, 13) if frequency * n < 9000)
    return (tones + band_filter(noise(length), frequency, frequency * 6) * .05) * swell


def pluck(length, frequency, softness=.5):
    """A string: a short noise that repeats and gets softer."""
    period = int(RATE / frequency)
    line = band_filter(noise(.1), high=1500 + 6000 * (1 - softness))[:period]
    rounds, sound = int(length * RATE / period) + 1, []
    for _ in range(rounds):
        sound.append(line)
        line = .996 * (.5 * line + .5 * np.roll(line, 1))
    return np.concatenate(sound)[:int(length * RATE)] * np.minimum((length - seconds(length)) / .05, 1)


def drum(length=.7, frequency=62., slap=.35):
    """A drum: its pitch falls, and the stick is audible. Short strokes are damped."""
    t = seconds(length)
    phase = 2 * np.pi * np.cumsum(frequency * (1 + 1.1 * np.exp(-t * 38))) / RATE
    skin = np.sin(phase) * np.exp(-t * max(6.5, 4 / length)) + .4 * np.sin(phase * 1.59) * np.exp(-t * 16)
    return (skin + band_filter(noise(length), 300, 3500) * np.exp(-t * 70) * slap) * fade_out(length)


def vocal(length, frequency, vowel=(620, 1100), roughness=.25):
    """A voice. `vowel` contains the frequencies that make up its sound."""
    t = seconds(length)
    pitch = frequency * (1.1 - .35 * t / length + roughness * .25 * band_filter(noise(length), high=40))
    phase = np.cumsum(pitch) / RATE % 1
    source = (2 * phase - 1) + noise(length) * roughness
    shape = np.minimum(t / .03, 1) * np.minimum((length - t) / (.5 * length), 1).clip(0)
    return sum(band_filter(source, formant * .8, formant * 1.25) for formant in vowel) * shape


def wind(length, low, high, gust=.35):
    """Slow waves of noise."""
    t = seconds(length)
    swell = 1 - gust + gust * np.sin(2 * np.pi * t * 2 / length + 1) * np.sin(2 * np.pi * t * 3 / length)
    return band_filter(noise(length), low, high) * swell


def mix(length, *parts):
    """Adds up sounds. `parts` are (start in seconds, strength, sound)."""
    whole = np.zeros(int(length * RATE))
    for start, strength, sound in parts:
        first = max(int(start * RATE), 0)
        room = len(whole) - first
        if room > 0:
            whole[first:first + len(sound)] += strength * sound[:room]
    return whole


def add_reverb(sound, echo=1.2, wet=.3):
    """Adds the echo of distant cliffs, which makes the sound longer."""
    t = seconds(echo)
    echoes = band_filter(noise(echo) * np.exp(-t * 6 / echo) * (t > .018), 150, 5000)
    echoes /= np.sqrt((echoes ** 2).sum())
    return np.concatenate([sound, np.zeros(len(t) - 1)]) + fftconvolve(sound, echoes) * wet


def crossfade_loop(sound, overlap=1.):
    """Blends the end into the start."""
    count = int(overlap * RATE)
    gain = np.sqrt(np.linspace(0, 1, count))
    start, end = sound[:count], sound[-count:]
    return np.concatenate([start * gain + end * gain[::-1], sound[count:-count]])


def wrap_tail(sound, length):
    """For looped music: what still rings after the end is heard at the start."""
    count = int(length * RATE)
    whole = sound[:count].copy()
    tail = sound[count:2 * count]
    whole[:len(tail)] += tail
    return whole


def k_weighted(sound):
    """Weights frequencies like the ear: ITU-R BS.1770, with its filters for this sample rate."""
    shelf = lfilter([1.5308, -2.6510, 1.1690], [1, -1.6637, .7126], sound, axis=0)
    return lfilter([1, -2, 1], [1, -1.98917, .98920], shelf, axis=0)


def loudness(sound):
    """Returns the loudness of the loudest fifth of a second in LUFS."""
    energy = np.cumsum(np.r_[0, k_weighted(sound) ** 2])
    window = min(len(sound), RATE // 5)
    return 10 * np.log10((energy[window:] - energy[:-window]).max() / window + 1e-12) - .69


def normalize_loudness(sound, decibels):
    """Sets the loudness, and rounds off peaks."""
    sound = sound * 10 ** ((decibels - loudness(sound)) / 20)
    return np.tanh(sound * .9) / .9 * .98 if np.abs(sound).max() > .7 else sound
