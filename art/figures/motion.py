"""Motions as functions that return a pose for a time: between keys, with steps, mirrored, or blended."""
import dataclasses
from math import sqrt
from typing import Callable

import numpy as np

FEET = ("left_foot", "right_foot")
WAYS = ("right_way", "left_way")
# Hands move in arcs around the shoulders.
SHOULDERS = dict(right=np.array([-.20, .17, 0]), left=np.array([.20, .17, 0]))

EASES = dict(
    line=lambda t: t, smooth=lambda t: t * t * (3 - 2 * t),
    into=lambda t: t ** 2.2,             # an attack accelerates
    out=lambda t: 1 - (1 - t) ** 2.6)    # and slows down

# How many seconds a part is ahead or behind: the hips lead, and the blade comes last. This makes motions look heavy.
LEADS = dict(hips=.03, hips_turn=.045, chest=.015, head=.05, right=-.012, right_way=-.035, left=-.012, left_way=-.02)

HOME = "home"    # back to the stance, wherever the character is by then
AGAIN = "again"  # back to the start of the clip


def stance(**values):
    """Returns a whole pose. Values that aren't given are those at rest."""
    rest = dict(hips=(0, -.06, 0), hips_turn=(0, 0, 0), chest=(0, 0, 0), head=(0, 0, 0),
                right=(-.3, 0, .2), right_way=(0, 1, .4), right_elbow=(-.75, -.8, -.35),
                left=(.3, 0, .2), left_way=(0, 1, .4), left_elbow=(.75, -.8, -.35),
                right_foot=(-.14, 0, -.1, -20, 0), left_foot=(.14, 0, .1, 10, 0),
                slide=0., is_free=0., open_hand=0., spin=0.)
    return _numbers(rest | values)


def _numbers(values):
    return {name: np.array(value, float) for name, value in values.items()}


@dataclasses.dataclass
class Motion:
    """`at` returns the pose at a time, with the feet in world space. `travel` returns how far the character has moved
    by then, forward and to the left."""
    at: Callable
    length: float
    is_loop: bool = False
    travel: Callable = lambda time: np.zeros(2)

    def relative_to_character(self, time):
        """Returns the pose relative to the character: the game moves the character, so the feet slide back by the same
        distance."""
        pose = dict(self.at(time))
        forward, left = self.travel(time)
        for foot in FEET:
            pose[foot] = pose[foot] - [left, 0, forward, 0, 0]
        return pose


# ---- For single vectors and numbers, since motions need hundreds of thousands: numpy takes five times as long

def _length(vector):
    return sqrt(vector @ vector)


def _unit(vector):
    return vector / (_length(vector) + 1e-12)


def _limited(value, low, high):
    return low if value < low else high if value > high else value


# ---- From pose to pose

def _swung(start, end, share):
    """Rotates directions, and interpolates lengths."""
    long, longer = _length(start), _length(end)
    first, second = _unit(start), _unit(end)
    angle = np.arccos(_limited(first @ second, -1, 1))
    if angle < 1e-3 or angle > 3.13:
        way = first * (1 - share) + second * share
    else:
        way = (np.sin((1 - share) * angle) * first + np.sin(share * angle) * second) / np.sin(angle)
    return _unit(way) * (long + (longer - long) * share)


def blend(name, start, end, share):
    """Interpolates a value between two poses."""
    if name in WAYS:
        return _swung(start, end, share)
    if name in SHOULDERS:
        return SHOULDERS[name] + _swung(start - SHOULDERS[name], end - SHOULDERS[name], share)
    return start + (end - start) * share


def keyed(base, keys, length, is_loop=False, travel=None):
    """`keys` are seconds, the ease into them, and changes. A change stays until the next one. None returns a value to
    `base`."""
    travel = travel or (lambda time: np.zeros(2))
    poses, current = [(0., "smooth", base)], base
    for time, ease, changes in keys:
        extra = {}
        if isinstance(changes, tuple):  # HOME, with other changes
            changes, extra = changes
        if changes == AGAIN:
            current = poses[0][2]
        elif changes == HOME:
            forward, left = travel(length)
            current = {name: value + [left, 0, forward, 0, 0] if name in FEET else value
                       for name, value in base.items()}
        else:
            current = current | {name: base[name] if value is None else np.array(value, float)
                                 for name, value in changes.items()}
        current = current | _numbers(extra)
        if time == 0:
            poses[0] = (0., "smooth", current)
        else:
            poses.append((time, ease, current))
    times = np.array([time for time, _, _ in poses])

    def value(name, time):
        time = time % length if is_loop else _limited(time, 0, length)
        i = min(int(np.searchsorted(times, time + 1e-9, "right")) - 1, len(poses) - 1)
        if i == len(poses) - 1:
            return poses[i][2][name]
        (start_time, _, start), (end_time, ease, end) = poses[i], poses[i + 1]
        share = EASES[ease](_limited((time - start_time) / (end_time - start_time), 0, 1))
        result = blend(name, start[name], end[name], share)
        if name in FEET and np.hypot(*(end[name] - start[name])[[0, 2]]) > .03:
            result = result + [0, np.sin(np.pi * share) * .07, 0, 0, 0]  # feet don't drag over the ground
        return result

    def at(time):
        lead = 1. if is_loop else _limited(time / .12, 0, 1) * _limited((length - time) / .12, 0, 1)
        return {name: value(name, time + LEADS.get(name, 0) * lead) for name in base}
    return Motion(at, length, is_loop, travel)


@dataclasses.dataclass
class Gait:
    """How a character walks or runs: the seconds and metres for two steps, and how long a foot stays on the ground."""
    seconds: float
    stride: float
    lift: float = .30
    down: float = .27
    bob: float = .04
    lean: float = 27
    sway: float = .012
    swing: float = 1.1
    low: float = -.065
    back: float = .10
    kick: float = 1.  # how high the heels go

    def pose(self, base, time, sideways=0):
        """The feet move on cycloids, the hips drop at each contact, and the chest turns against them. `sideways` is 1
        to the left."""
        phase, pose = time / self.seconds % 1, dict(base)
        for out, foot, offset in ((1, "left_foot", 0), (-1, "right_foot", .5)):
            along, height, pitch = self._foot((phase + offset) % 1)
            height, pitch = height * self.kick, pitch * (self.kick if pitch > 0 else 1)
            pose[foot] = np.array([out * .15 + sideways * along, height, out * .15, base[foot][3], max(pitch, 0) * .35]
                                  if sideways else [out * .095, height, along - self.back, out * 7, pitch])
        bounce = np.cos(4 * np.pi * (phase - self.down * .42))
        twist, roll = np.cos(2 * np.pi * phase) * self.swing, np.sin(2 * np.pi * phase) * self.swing
        pose |= _numbers(dict(
            hips=(self.sway * np.cos(2 * np.pi * (phase - self.down / 2)), self.low - self.bob * bounce, 0),
            hips_turn=(-9 * twist, self.lean * .5, 3.5 * roll),
            chest=(17 * twist + base["chest"][0] * .25, self.lean * .6 + 2 * bounce, -3 * roll),
            head=(0, 2 - 2 * bounce, 0)))
        pose["right"] = base["right"] + [0, .025 * bounce, -.10 * twist]
        pose["left"] = base["left"] + [0, .02 * bounce, .06 * twist]
        return pose

    def _foot(self, phase):
        """Returns the position along the way, the height and the pitch."""
        if phase < self.down:
            share = phase / self.down
            return (self.stride * self.down * (.5 - share), 0,
                    -16 * max(0, 1 - share * 6) + 48 * max(0, (share - .62) / .38) ** 1.6)
        share = (phase - self.down) / (1 - self.down)
        eased = share * share * (3 - 2 * share)
        pitch = 48 + 22 * np.sin(np.pi / 2 * share / .35) if share < .35 else \
            70 * (1 - (share - .35) / .65) ** 1.2 - 16 * ((share - .35) / .65) ** 2
        return self.stride * self.down * (-.5 + eased), self.lift * np.sin(np.pi * share ** .75), pitch


def walking(base, gait, length=None, sideways=0, is_loop=True):
    """The positions of the feet are already relative to the body."""
    length = length or gait.seconds
    return Motion(lambda time: gait.pose(base, time, sideways), length, is_loop)


def turning_into(first, second, length, start=0., end=1., travel=None):
    """Blends two functions that return a pose for a time. The transition lasts from `start` to `end`, as shares of the
    length."""
    def at(time):
        share = EASES["smooth"](_limited((time / length - start) / (end - start), 0, 1))
        one, other = first(time), second(time)
        return {name: blend(name, one[name], other[name], share) for name in one}
    return Motion(at, length, travel=travel or (lambda time: np.zeros(2)))


def mirrored(pose):
    """Returns the motion for a weapon in the left hand."""
    result = dict(pose)
    for one, other in (("right", "left"), ("right_way", "left_way"), ("right_elbow", "left_elbow")):
        result[one], result[other] = pose[other] * [-1, 1, 1], pose[one] * [-1, 1, 1]
    result["left_foot"], result["right_foot"] = (pose[name] * [-1, 1, 1, -1, 1] for name in ("right_foot", "left_foot"))
    result["hips"] = pose["hips"] * [-1, 1, 1]
    for name in ("hips_turn", "chest", "head"):
        result[name] = pose[name] * [-1, 1, -1]
    result["spin"] = -pose["spin"]
    return result
