"""Creates the hunter's hawk, which sits on the shoulder: rigid parts that its clips rotate. It looks straight ahead,
and its claws are at the origin."""
import numpy as np

from kit.mesh import join, rotation
from kit.shapes import board, loft, ring, tuft

BACK, BREAST, WING, BARS, CLAWS = "6D4A33", "E3CFA6", "7C5738", "4A3325", "DCA336"
SHOULDER, WRIST = (.045, .155, .055), .15  # metres: the joint of the left wing, and the length of its arm
SIDES = (1, "left"), (-1, "right")
ONCE = "h_start", "h_end", "h_str_run_front_start"  # the other clips loop


# ---- Its parts

def _body():
    rows = ((-.125, .018, .016, .10), (-.06, .052, .046, .115), (.02, .066, .062, .13), (.08, .05, .05, .155),
            (.105, .034, .034, .17))
    return loft([ring(8, wide, high, (0, y, z), (1, 0, 0), (0, 1, 0)) for z, wide, high, y in rows],
                bands=[[BACK] * 4 + [BREAST] * 4] * 4, smooth=40)


def _legs():
    return join(*(join(tuft((side * .026, .015, .01), (0, -1, -.1), .105, .020, BREAST, up=(0, 0, 1)),
                       tuft((side * .026, -.078, -.012), (0, -.1, 1), .055, .009, CLAWS)) for side, _ in SIDES))


def _head():
    rows = ((-.02, .030, 0), (.008, .036, .012), (.036, .029, .012), (.052, .014, .006))
    skull = loft([ring(8, size, size, (0, y, z), (1, 0, 0), (0, 1, 0)) for z, size, y in rows], BACK, smooth=40)
    eyes = [tuft((side * .026, .022, .028), (side * .2, 0, 1), .012, .006, "1E1712") for side, _ in SIDES]
    return join(skull, tuft((0, .008, .048), (0, -.45, 1), .034, .012, CLAWS), *eyes)


def _flat(outline, paint):
    """A shape in the plane of x and z."""
    return board(outline, .009, paint).rotate("x", 90)


def _wing(side):
    """The arm, and the hand that folds back onto it. Both point away from the body."""
    arm = join(_flat([(0, .045), (side * WRIST, .055), (side * WRIST, -.10), (side * .02, -.095)], WING),
               _flat([(side * .012, -.07), (side * WRIST, -.075), (side * WRIST, -.118), (side * .02, -.115)], BARS))
    feathers = [_flat([(0, near), (side * .10, near + .006), (side * long, far), (side * .08, near - .034),
                       (0, near - .036)], BARS if i % 2 else WING).move(0, -.001 * i, 0)
                for i, (near, long, far) in enumerate(((.055, .29, .01), (.022, .28, -.035), (-.012, .25, -.075),
                                                       (-.046, .20, -.11), (-.074, .13, -.128)))]
    return arm, join(*feathers)


def _tail():
    return join(*(_flat([(-.012, 0), (.012, 0), (.022, -.16), (-.022, -.16)], BARS if i % 2 else WING)
                  .rotate("y", (i - 2) * 7).move(0, .001 * abs(i - 2), 0) for i in range(5)))


# ---- Its motions

def _wing_rotations(side, fold, lift, tip):
    """With a `fold` of 1, the wing is at the body. `lift` and `tip` raise the arm and the hand by this many degrees."""
    arm = rotation("y", side * 86 * fold) @ rotation("x", -78 * fold) @ rotation("z", side * lift * (1 - fold))
    return arm, rotation("y", side * 7 * fold) @ rotation("z", side * tip * (1 - fold))


def _flaps(times, beats, height, fold=0.):
    """Returns the arguments of _wing_rotations for each time. `beats` is the number of beats per second. The arms
    swing up and down around 8 degrees, and the hands bend the other way, a little later."""
    phase = np.asarray(times) * beats * 2 * np.pi
    return [(fold, height * np.cos(now) + 8, -height * .7 * np.cos(now - 1.1)) for now in phase]


def _clips():
    """Returns for each clip its name and times, and for each time the wings (the arguments of _wing_rotations), how far
    the hawk leans forward, the yaw of the head, and how far the legs are pulled up."""
    wait = np.linspace(0, 4, 17)
    head_yaws = np.interp(wait, (0, .8, 1., 1.9, 2.1, 3.2, 3.5, 4), (0, 0, 42, 42, -35, -35, 0, 0))
    yield "h_str_idle_wait", wait, [(1, 0, 0)] * 17, [-28] * 17, head_yaws, [0] * 17
    run = np.linspace(0, .6, 9)
    yield "h_str_run_front", run, _flaps(run, 1 / .3, 14, .55), [-8 + 5 * np.sin(t * 2 * np.pi / .3) for t in run], \
        [0] * 9, [0] * 9
    start = np.linspace(0, .35, 6)
    yield "h_str_run_front_start", start, [(1 - .45 * t / .35, 10, 0) for t in start], -28 + 20 * start / .35, \
        [0] * 6, [0] * 6
    up = np.linspace(0, 1.2, 25)
    spread = np.clip(1 - up / .3, 0, 1)
    yield "h_start", up, [(fold, lift, tip) for fold, (_, lift, tip) in zip(spread, _flaps(up, 5, 52))], \
        np.interp(up, (0, .3, 1.2), (-28, -38, 0)), [0] * 25, np.interp(up, (0, .4, .8), (0, 0, 75))
    fly = np.linspace(0, 3.2, 65)
    # It flaps, then it glides: the strength of the beats falls to 0.
    strengths = np.where(fly < 1.2, 1, np.clip((1.4 - fly) / .2, 0, 1)) * np.clip(fly / .1, 0, 1)
    yield "h_flying", fly, [(0, 8 + (lift - 8) * strength, tip * strength) for strength, (_, lift, tip) in
                            zip(strengths, _flaps(fly, 2.5, 34))], [4] * 65, \
        12 * np.sin(fly * 2 * np.pi / 3.2), [75] * 65
    down = np.linspace(0, 1.6, 33)
    yield "h_end", down, [(fold, lift, tip) for fold, (_, lift, tip) in
                          zip(np.clip((down - 1.2) / .35, 0, 1), _flaps(down, 4, 46))], \
        np.interp(down, (0, .6, 1.3, 1.6), (4, -48, -40, -28)), [0] * 33, np.interp(down, (0, .5, 1.6), (75, -25, 0))


def hawk(model):
    root = model.part("hawk")
    body = model.part("body", _body(), root)
    head = model.part("head", _head(), body, (0, .19, .10))
    legs = model.part("legs", _legs(), body, (0, .085, 0))
    model.part("tail", _tail(), body, (0, .105, -.11))
    model.part("tag_effect", parent=body, at=(0, .14, 0))
    wings = []
    for side, name in SIDES:
        arm, hand = _wing(side)
        shoulder = model.part(f"wing_{name}", arm, body, (side * SHOULDER[0], *SHOULDER[1:]))
        wings.append((side, shoulder, model.part(f"hand_{name}", hand, shoulder, (side * WRIST, 0, 0))))
    for name, times, poses, body_pitches, head_yaws, leg_pitches in _clips():
        tracks = [model.axis_rotation_track(body, "x", body_pitches), model.axis_rotation_track(head, "y", head_yaws),
                  model.axis_rotation_track(legs, "x", leg_pitches)]
        for side, arm, hand in wings:
            rotations = [_wing_rotations(side, *pose) for pose in poses]
            tracks += [model.rotation_track(arm, [arm_rotation for arm_rotation, _ in rotations]),
                       model.rotation_track(hand, [hand_rotation for _, hand_rotation in rotations])]
        model.clip(name, times, tracks, **({} if name in ONCE else dict(loop=True)))
