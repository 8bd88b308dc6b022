"""Three themes on old scales: drums, a drone, horns and a lyre. All go round without a seam."""

from kit.chance import between
from sounds.synth import blown, drummed, in_valley, mixed, plucked, struck, wrapped

NOTES = {name: 2 ** (i / 12)
         for i, name in enumerate(("D", "D#", "E", "F", "F#", "G", "G#", "A", "A#", "B", "C", "C#"))}


def pitch(note):
    """D3 is 147 Hz."""
    return 146.83 * NOTES[note[:-1]] * 2 ** (int(note[-1]) - 3)


def line(text, beat, play):
    """Notes with their beats, as "A3 2 - 1": answers the parts and the length."""
    parts, at = [], 0.
    words = text.split()
    for note, beats in zip(words[::2], words[1::2]):
        if note != "-":
            parts.append((at * beat, 1., play(pitch(note), float(beats) * beat)))
        at += float(beats)
    return parts, at * beat


def _drums(pattern, beat, bars):
    """x is a stroke, o a soft one, . none; eight to a bar of four beats."""
    strokes = dict(x=(1., 58), o=(.45, 84))
    return [((bar * 8 + i) * beat / 2 + between(-.004, .004), strokes[sign][0], drummed(frequency=strokes[sign][1]))
            for bar in range(bars) for i, sign in enumerate(pattern[bar % len(pattern)]) if sign in strokes]


def _drone(root, length, strength=.2):
    return [(0, strength, blown(length + 1, pitch(root), .25, 0, .002)),
            (0, strength * .6, blown(length + 1, pitch(root) * 1.5, .2, 0, .003))]


def battle_theme():
    beat = 60 / 112
    melody, length = line("D3 3 F3 1 G3 2 A3 2 C4 3 A3 1 G3 4 F3 2 G3 2 A3 2 F3 2 G3 2 E3 2 D3 4 "
                          "A3 3 C4 1 D4 4 C4 2 A3 2 G3 4 F3 2 A3 2 G3 2 E3 2 D3 8", beat,
                          lambda tone, time: blown(time * .95, tone, .9))
    bars = round(length / beat / 4)
    answers = [(start, .3, sound)
               for start, _, sound in line("- 8 D2 4 C2 4 D2 4 F2 4 D2 4 C2 4 D2 8 F2 4 G2 4 D2 4 C2 4 D2 8", beat,
                                           lambda tone, time: blown(time, tone, .5))[0]]
    iron = [((bar * 4 + 2) * beat, .12, struck(.5, ((2300, 1, .3), (3700, .6, .2)))) for bar in range(1, bars, 2)]
    whole = mixed(length + 2, *_drums(("x.oxx.o.", "x.oxx.xx"), beat, bars), *_drone("D2", length),
                  *[(start, .42, sound) for start, _, sound in melody], *answers, *iron)
    return wrapped(in_valley(whole, 1.6, .25), length)


def village_theme():
    beat = 60 / 84
    tune = ("D4 1 A3 1 F4 2 E4 1 C4 1 A3 2 G3 1 A#3 1 D4 2 C4 1 A3 1 F3 2 "
            "D4 1 F4 1 G4 2 F4 1 E4 1 C4 2 A3 1 C4 1 D4 4 - 2 ")
    melody, length = line(tune + tune.replace("D4 4 - 2", "D4 6"), beat,
                          lambda tone, time: plucked(time + 1.4, tone, .45))
    deep = line("D2 4 A2 4 A#2 4 F2 4 G2 4 C3 4 D2 6 " * 2, beat, lambda tone, time: plucked(time + 1, tone, .8))[0]
    pipe = line("- 30 A4 3 G4 1 F4 4 E4 3 F4 1 D4 4 - 4 A4 4 G4 2 E4 2 D4 2", beat,
                lambda tone, time: blown(time, tone, .05, .02, .01))[0]
    soft = _drums(("o...o.o.", "o...o..o"), beat, round(length / beat / 4))
    whole = mixed(length + 2.5, *[(start, .8, sound) for start, _, sound in melody],
                  *[(start, .7, sound) for start, _, sound in deep],
                  *[(start, .12, sound) for start, _, sound in pipe],
                  *[(start, .5 * strength, sound) for start, strength, sound in soft])
    return wrapped(in_valley(whole, 1.4, .3), length)


def waiting_theme():
    beat = 60 / 70
    horns, length = line("D2 4 F2 4 G2 4 A2 4 C3 4 A2 4 G2 4 D2 4", beat, lambda tone, time: blown(time, tone, .5))
    whole = mixed(length + 2, *_drums(("x.......", "x...o..."), beat, 8), *_drone("D2", length, .15),
                  *[(start, .35, sound) for start, _, sound in horns])
    return wrapped(in_valley(whole, 2., .4), length)


def fanfare(notes, beat=.2):
    """A short call with drums under it."""
    tones, length = line(notes, beat, lambda tone, time: blown(time * 1.05, tone, 1.))
    fifths = [(start, .5, sound)
              for start, _, sound in line(notes, beat, lambda tone, time: blown(time * 1.05, tone / 1.5, .7))[0]]
    beats = [(start, .9, drummed()) for start, _, _ in tones[::2]]
    return in_valley(mixed(length + .3, *tones, *fifths, *beats), 1.4, .35)
