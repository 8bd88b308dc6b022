"""Generates music in old modes: drums, a drone, horns and a lyre. All themes loop seamlessly."""

from kit.rng import uniform
from sounds.synth import add_reverb, drum, horn, mix, modal_hit, pluck, wrap_tail

NOTES = {name: 2 ** ((i - 2) / 12)
         for i, name in enumerate(("C", "C#", "D", "D#", "E", "F", "F#", "G", "G#", "A", "A#", "B"))}


def pitch(note):
    """Returns the frequency of a note. D3 is 147 Hz. Octaves start with C."""
    return 146.83 * NOTES[note[:-1]] * 2 ** (int(note[-1]) - 3)


def play_notes(text, beat, play):
    """Plays notes with their beats, such as "A3 2 - 1"; "-" is a pause. Returns the parts for `mix`, and the length."""
    parts, start_beat = [], 0.
    words = text.split()
    for note, beats in zip(words[::2], words[1::2]):
        if note != "-":
            parts.append((start_beat * beat, 1., play(pitch(note), float(beats) * beat)))
        start_beat += float(beats)
    return parts, start_beat * beat


def _drums(pattern, beat, bars):
    """x is a stroke, o a soft one, and . a pause. A bar of four beats has eight of these signs."""
    strokes = dict(x=(1., 58), o=(.45, 84))
    return [((bar * 8 + i) * beat / 2 + uniform(-.004, .004), strokes[sign][0], drum(frequency=strokes[sign][1]))
            for bar in range(bars) for i, sign in enumerate(pattern[bar % len(pattern)]) if sign in strokes]


def _drone(root, length, strength=.2):
    return [(0, strength, horn(length + 1, pitch(root), .25, 0, .002)),
            (0, strength * .6, horn(length + 1, pitch(root) * 1.5, .2, 0, .003))]


def battle_theme():
    """Horns, a lyre, and horns with another tune: it mustn't get tiring in a long battle. Warriors beat their
    shields to the rhythm."""
    beat = 60 / 112
    horns = ("D3 3 F3 1 G3 2 A3 2 C4 3 A3 1 G3 4 F3 2 G3 2 A3 2 F3 2 G3 2 E3 2 D3 4 "
             "A3 3 C4 1 D4 4 C4 2 A3 2 G3 4 F3 2 A3 2 G3 2 E3 2 D3 8 - 32 "
             "F3 4 A3 2 C4 2 D4 6 C4 2 A#3 4 A3 2 G3 2 A3 8 D4 3 C4 1 A3 4 G3 3 A3 1 F3 4 D3 3 F3 1 G3 2 E3 2 D3 8")
    riff = "D4 1 D4 .5 F4 .5 G4 1 F4 .5 E4 .5 D4 2 C4 1 D4 1 ", "A4 1 G4 .5 F4 .5 G4 1 E4 1 D4 2 A3 1 C4 1 "
    melody, length = play_notes(horns, beat, _horn)
    lyre = play_notes("- 64 " + "".join(riff) * 2, beat, lambda tone, time: pluck(time + .8, tone, .25))[0]
    deep = play_notes("- 8 D2 4 C2 4 D2 4 F2 4 D2 4 C2 4 D2 8 F2 4 G2 4 D2 4 C2 4 D2 8 D2 8 F2 8 G2 8 D2 8 "
                      "F2 8 A#2 8 C3 8 A2 8 D2 8 F2 8 G2 4 A2 4 D2 8", beat, lambda tone, time: horn(time, tone, .9))[0]
    bars = round(length / beat / 4)
    shields = [((bar * 4 + beat_in_bar) * beat + uniform(-.008, .008), uniform(.15, .25),
                modal_hit(.18, ((uniform(520, 640), 1, .09), (1430, .7, .06), (2600, .4, .05)), .9))
               for bar in range(1, bars) for beat_in_bar in ((1, 3) if bar % 4 < 3 else (1, 2.5, 3, 3.5))]
    strokes = ("x.oxx.o.", "x.oxx.xx") * 8 + ("x.xoo.xo", "x.xoo.xx") * 4 + ("x...x.o.", "x.o.x.xx") * 8
    drums = [(start, .4 * strength, sound) for start, strength, sound in _drums(strokes, beat, bars)]
    whole = mix(length + 2, *drums,
                *_drone("D2", length, .07), *[(start, .42, sound) for start, _, sound in melody],
                *[(start, 2.4, sound) for start, _, sound in lyre],
                *[(start, .12, sound) for start, _, sound in deep], *shields)
    return wrap_tail(add_reverb(whole, 1.6, .25), length)


def _horn(tone, time):
    return horn(time * .95, tone, 1.7) + .5 * horn(time * .95, tone * 2, 1.3)


def _low_horn(tone, time):
    return horn(time * .95, tone, 1.2) + .9 * horn(time * .95, tone / 2, 1.6)


def _pipe(tone, time):
    return horn(time * .95, tone, .4, .02, .008) + .5 * horn(time * .95, tone * 2, .1, .02, .01)


# For each arena: beats per minute, two tunes of eight bars, two bars of the lyre, the deep horns, the drums, and the
# leading instrument.
MARCHES = dict(
    lindisfarne=(  # pipes by the sea, like the singing of monks
        100, "A3 3 B3 1 C4 2 B3 2 A3 4 E3 4 G3 3 A3 1 B3 2 G3 2 A3 8 ",
        "C4 3 D4 1 E4 4 D4 2 C4 2 B3 4 A3 2 C4 2 B3 2 G3 2 A3 8 ",
        "E4 1 C4 .5 D4 .5 E4 1 G4 1 A4 2 E4 2 ", "A2 8 E2 8 G2 8 A2 8 ", ("x...o.o.", "x.o...o."), _pipe),
    paris=(  # proud, for attacks on walls
        120, "G3 2 G3 1 A3 1 B3 2 D4 2 C4 3 B3 1 A3 4 B3 2 G3 2 F3 2 A3 2 G3 8 ",
        "D4 3 C4 1 B3 2 C4 2 D4 4 G3 4 F4 2 D4 2 C4 2 A3 2 G3 8 ",
        "G4 .5 G4 .5 B4 1 A4 1 G4 1 F4 1 D4 1 G4 2 ", "G2 8 F2 8 C3 8 G2 8 ", ("x.xxx.x.", "x.xxx.xx"), _horn),
    trollheim=(  # slow and deep, like walking mountains
        90, "D3 4 D#3 2 D3 2 G3 4 F3 4 D#3 3 F3 1 D#3 2 C3 2 D3 8 ",
        "A3 4 A#3 2 A3 2 G3 4 D3 4 F3 3 G3 1 F3 2 D#3 2 D3 8 ",
        "D4 1 D4 1 D#4 1 D4 1 C4 1 A#3 1 D4 2 ", "D2 8 D#2 8 C2 8 D2 8 ", ("x..xx..o", "x..xx.xx"), _low_horn),
    nemeton=(  # a dance around the stones, in a rhythm of threes and a two
        108, "E4 1.5 F#4 1.5 G4 1 F#4 1.5 E4 1.5 D4 1 B3 4 D4 4 E4 1.5 D4 1.5 B3 1 A3 1.5 B3 1.5 D4 1 E4 8 ",
        "B4 3 A4 1 G4 1.5 A4 1.5 F#4 1 E4 4 D4 4 G4 1.5 F#4 1.5 D4 1 B3 1.5 D4 1.5 F#4 1 E4 8 ",
        "E4 .5 G4 .5 B4 .5 E4 .5 G4 .5 B4 .5 A4 1 D4 .5 F#4 .5 A4 .5 D4 .5 F#4 .5 A4 .5 G4 1 ",
        "E2 8 D2 8 A2 8 E2 8 ", ("x.ox.ox.", "x.ox.oxo"), _pipe))


def march_theme(arena):
    """A lyre follows each tune, and then plays along with the first one."""
    tempo, first_tune, second_tune, riff, deep, strokes, lead = MARCHES[arena]
    beat = 60 / tempo
    melody, length = play_notes(first_tune + "- 16 " + second_tune + "- 16 " + first_tune, beat, lead)
    lyre = play_notes("- 32 " + riff * 2 + "- 32 " + riff * 6, beat, lambda tone, time: pluck(time + .8, tone, .3))[0]
    low = play_notes(deep * 4, beat, lambda tone, time: horn(time, tone, .9))[0]
    whole = mix(length + 2, *[(start, .42, sound) for start, _, sound in melody],
                *[(start, 2.2, sound) for start, _, sound in lyre], *[(start, .14, sound) for start, _, sound in low],
                *[(start, .4 * strength, sound) for start, strength, sound in _drums(strokes, beat, 32)])
    return wrap_tail(add_reverb(whole, 1.6, .25), length)


def village_theme():
    beat = 60 / 84
    tune = ("D4 1 A3 1 F4 2 E4 1 C4 1 A3 2 G3 1 A#3 1 D4 2 C4 1 A3 1 F3 2 "
            "D4 1 F4 1 G4 2 F4 1 E4 1 C4 2 A3 1 C4 1 D4 4 - 2 ")
    melody, length = play_notes(tune + tune.replace("D4 4 - 2", "D4 2 F4 1 E4 1 C4 1 A3 1"), beat,
                                lambda tone, time: pluck(time + 1.4, tone, .45))
    deep = play_notes("D2 4 A2 4 A#2 4 F2 4 G2 4 C3 4 D2 4 A2 4 " * 2, beat,
                      lambda tone, time: pluck(time + 1, tone, .8))[0]
    pipe = play_notes("- 32 A4 3 G4 1 F4 4 E4 3 F4 1 D4 4 - 4 A4 4 G4 2 E4 2 D4 2", beat,
                      lambda tone, time: horn(time, tone, .05, .02, .01))[0]
    soft = _drums(("o...o.o.", "o...o..o"), beat, round(length / beat / 4))
    whole = mix(length + 2.5, *[(start, .8, sound) for start, _, sound in melody],
                *[(start, .7, sound) for start, _, sound in deep],
                *[(start, .12, sound) for start, _, sound in pipe],
                *[(start, .5 * strength, sound) for start, strength, sound in soft])
    return wrap_tail(add_reverb(whole, 1.4, .3), length)


def hall_theme():
    """The skald plays for drinking guests."""
    beat = 60 / 126
    tune = ("D4 1 F4 .5 G4 .5 A4 1 G4 .5 F4 .5 E4 1 C4 1 E4 1 D4 1 F4 1 A4 .5 G4 .5 F4 1 E4 .5 F4 .5 G4 1 E4 1 D4 2 ",
            "A4 1 C5 .5 A4 .5 D5 1 C5 .5 A4 .5 G4 1 E4 1 F4 .5 G4 .5 A4 1 "
            "A4 1 G4 .5 F4 .5 E4 1 D4 .5 E4 .5 F4 1 E4 1 D4 2 ")
    melody, length = play_notes((tune[0] * 2 + tune[1] * 2) * 2, beat, lambda tone, time: pluck(time + .9, tone, .3))
    deep = play_notes("D2 2 A2 2 C3 2 G2 2 F2 2 A2 2 C3 2 D2 2 " * 8, beat,
                      lambda tone, time: pluck(time + .6, tone, .7))[0]
    pipe = play_notes("- 64 " + tune[0] * 2, beat, lambda tone, time: horn(time * .9, tone * 2, .05, .02, .01))[0]
    whole = mix(length + 2, *[(start, .8, sound) for start, _, sound in melody],
                *[(start, .8, sound) for start, _, sound in deep], *[(start, .1, sound) for start, _, sound in pipe],
                *[(start, .35 * strength, sound)
                  for start, strength, sound in _drums(("x.o.x.oo", "x.o.xoo."), beat, round(length / beat / 4))])
    return wrap_tail(add_reverb(whole, .7, .2), length)


def ting_theme():
    """Slow, for serious talks in the open."""
    beat = 60 / 72
    horns, length = play_notes("D3 4 F3 2 G3 2 A3 6 - 2 C4 3 A3 1 G3 4 F3 4 E3 2 D3 6 - 4 "
                               "A3 4 C4 2 D4 2 C4 4 A3 4 G3 4 F3 2 G3 2 D3 8 ", beat,
                               lambda tone, time: horn(time * .95, tone, .35, .04))
    lyre = play_notes("- 8 D4 1 A3 1 F4 2 E4 1 C4 1 A3 2 - 8 D4 1 F4 1 G4 2 E4 2 D4 4 - 16 A4 1 G4 1 F4 2 E4 2 D4 2 ",
                      beat, lambda tone, time: pluck(time + 1.6, tone, .45))[0]
    whole = mix(length + 3, *_drone("D2", length, .12), *[(start, .35, sound) for start, _, sound in horns],
                *[(start, 1.4, sound) for start, _, sound in lyre],
                *[(start, .6 * strength, sound)
                  for start, strength, sound in _drums(("x.......", "o...o..."), beat, round(length / beat / 4))])
    return wrap_tail(add_reverb(whole, 2., .4), length)


def _chord(root, length, step):
    """An arpeggio that lasts as long as its bass."""
    return mix(length + 1, *[(i * step, 1, pluck(1.6, root * (2, 3, 4, 3)[i % 4], .6))
                             for i in range(round(length / step))])


def _result_theme(call, tune, deep, tempo, strokes):
    """Horns announce the result, then a lyre plays while players read the numbers. Chords continue when the lyre
    pauses."""
    beat = 60 / tempo
    horns, length = play_notes(call + "- 56", beat, lambda tone, time: horn(time, tone, .9))
    lyre = play_notes("- 16 " + tune, beat, lambda tone, time: pluck(time + 1.4, tone, .4))[0]
    low = play_notes(deep, beat, lambda tone, time: horn(time, tone, .25, 0, .003))[0]
    chords = play_notes(deep, beat, lambda tone, time: _chord(tone, time, beat / 2))[0]
    whole = mix(length + 2, *[(start, .8, sound) for start, _, sound in horns],
                *[(start, 3.5, sound) for start, _, sound in lyre], *[(start, .45, sound) for start, _, sound in low],
                *[(start, 2., sound) for start, _, sound in chords],
                # The drums are louder while the horns play.
                *[(start, .5 * strength, sound) for start, strength, sound in _drums(strokes, beat, 4)],
                *[(start, .25 * strength, sound) for start, strength, sound in _drums(strokes, beat, 18)])
    return wrap_tail(add_reverb(whole, 1.8, .35), length)


def won_theme():
    return _result_theme("D3 1 D3 1 A3 2 F3 1 G3 1 A3 2 D4 6 - 2 ",
                         "D4 1 F4 1 A4 2 G4 1 F4 1 E4 2 F4 1 G4 1 A4 2 D4 4 "
                         "C5 2 A4 1 G4 1 A4 2 F4 2 G4 1 F4 1 E4 2 D4 4 D4 1 E4 1 F4 2 C4 2 A3 2 D4 12",
                         "D2 8 D2 8 D2 8 C2 8 F2 8 C2 8 D2 8 A2 8 D2 8", 92, ("x...o.o.", "x.o.o..o"))


def lost_theme():
    return _result_theme("A3 3 G3 1 F3 4 E3 2 D3 6 ",
                         "A3 4 C4 2 A3 2 G3 4 E3 4 F3 4 G3 2 F3 2 D3 8 D4 4 C4 2 A3 2 A#3 4 G3 4 A3 8",
                         "D2 8 A2 8 F2 8 C2 8 D2 8 A#2 8 G2 8 A2 8 D2 8", 66, ("x.......", "o......."))


def fanfare(notes, beat=.2):
    """A short call with drums."""
    tones, length = play_notes(notes, beat, lambda tone, time: horn(time * 1.05, tone, 1.))
    fifths = [(start, .5, sound)
              for start, _, sound in play_notes(notes, beat, lambda tone, time: horn(time * 1.05, tone / 1.5, .7))[0]]
    beats = [(start, .9, drum()) for start, _, _ in tones[::2]]
    return add_reverb(mix(length + .3, *tones, *fifths, *beats), 1.4, .35)
