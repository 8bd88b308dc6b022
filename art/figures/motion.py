"""Creates motions, which have a pose for each time: from keyframes or steps, by mirroring, or by blending two motions.
posing.py explains the values of poses."""
import dataclasses
from math import sqrt
from typing import Callable

import numpy as np

FEET = ("left_foot", "right_foot")
DIRECTIONS = ("right_dir", "left_dir")
# The centres of the arcs in which hands move.
SHOULDERS = dict(right=np.array([-.20, .17, 0]), left=np.array([.20, .17, 0]))

EASINGS = dict(
    linear=lambda t: t,
    smooth=lambda t: t * t * (3 - 2 * t),
    ease_in=lambda t: t ** 2.2,  # for attacks, which accelerate
    ease_out=lambda t: 1 - (1 - t) ** 2.6)

# How many seconds a value is ahead of the others, or behind them: the head and hips lead, and the weapons come last.
# This makes motions look heavy.
TIME_OFFSETS = dict(hips=.03, hips_turn=.045, chest=.015, head=.05, right=-.012, right_dir=-.035, left=-.012,
                    left_dir=-.02)

# These replace the changes of a keyframe.
TO_STANCE = "to_stance"  # returns to the stance, at the position that the character reaches by the end of the clip
TO_START = "to_start"  # returns to the pose at the start of the clip


def stance(**values):
    """Returns a whole pose. Values that aren't given have defaults."""
    defaults = dict(hips=(0, -.06, 0), hips_turn=(0, 0, 0), chest=(0, 0, 0), head=(0, 0, 0),
                    right=(-.3, 0, .2), right_dir=(0, 1, .4), right_elbow=(-.75, -.8, -.35),
                    left=(.3, 0, .2), left_dir=(0, 1, .4), left_elbow=(.75, -.8, -.35),
                    right_foot=(-.14, 0, -.1, -20, 0), left_foot=(.14, 0, .1, 10, 0),
                    slide=0., is_free=0., open_hand=0., spin=0.)
    return _numbers(defaults | values)


def _numbers(values):
    return {name: np.array(value, float) for name, value in values.items()}


@dataclasses.dataclass
class Motion:
    """`pose_at` returns the pose at a time, with the feet in world space. `travel` returns how far the character has
    moved by then, forward and to the left."""
    pose_at: Callable
    length: float
    is_loop: bool = False
    travel: Callable = lambda time: np.zeros(2)

    def relative_to_character(self, time):
        """Returns the pose relative to the character: the game moves the character, so the feet slide back by the same
        distance."""
        pose = dict(self.pose_at(time))
        forward, left = self.travel(time)
        for foot in FEET:
            pose[foot] = pose[foot] - [left, 0, forward, 0, 0]
        return pose


# ---- For single vectors and numbers. Motions call these hundreds of thousands of times, and numpy's functions take
# five times as long.

def _length(vector):
    return sqrt(vector @ vector)


def _unit(vector):
    return vector / (_length(vector) + 1e-12)


def _clamp(value, low, high):
    return low if value < low else high if value > high else value


# ---- Keyframes

def _slerp(start, end, t):
    """Rotates the direction from `start` to `end`, and interpolates the length."""
    start_length, end_length = _length(start), _length(end)
    start_direction, end_direction = _unit(start), _unit(end)
    angle = np.arccos(_clamp(start_direction @ end_direction, -1, 1))
    if angle < 1e-3 or angle > 3.13:
        direction = start_direction * (1 - t) + end_direction * t
    else:
        direction = (np.sin((1 - t) * angle) * start_direction + np.sin(t * angle) * end_direction) / np.sin(angle)
    return _unit(direction) * (start_length + (end_length - start_length) * t)


def blend(name, start, end, t):
    """Interpolates the value with this name between two poses."""
    if name in DIRECTIONS:
        return _slerp(start, end, t)
    if name in SHOULDERS:
        return SHOULDERS[name] + _slerp(start - SHOULDERS[name], end - SHOULDERS[name], t)
    return start + (end - start) * t


def keyframe_motion(base, keyframes, length, is_loop=False, travel=None):
    """`keyframes` are (seconds, easing, changes of the pose). A change lasts until a later keyframe replaces it. None
    resets a value to `base`."""
    travel = travel or (lambda time: np.zeros(2))
    poses, current = [(0., "smooth", base)], base
    for time, easing, changes in keyframes:
        extra = {}
        if isinstance(changes, tuple):  # TO_STANCE with further changes
            changes, extra = changes
        if changes == TO_START:
            current = poses[0][2]
        elif changes == TO_STANCE:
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
            poses.append((time, easing, current))
    times = np.array([time for time, _, _ in poses])

    def value_at(name, time):
        time = time % length if is_loop else _clamp(time, 0, length)
        i = min(int(np.searchsorted(times, time + 1e-9, "right")) - 1, len(poses) - 1)
        if i == len(poses) - 1:
            return poses[i][2][name]
        (start_time, _, start), (end_time, easing, end) = poses[i], poses[i + 1]
        t = EASINGS[easing](_clamp((time - start_time) / (end_time - start_time), 0, 1))
        result = blend(name, start[name], end[name], t)
        if name in FEET and np.hypot(*(end[name] - start[name])[[0, 2]]) > .03:
            result = result + [0, np.sin(np.pi * t) * .07, 0, 0, 0]  # lifts the foot
        return result

    def pose_at(time):
        # Clips that don't loop start and end exactly in their first and last pose.
        offset_factor = 1. if is_loop else _clamp(time / .12, 0, 1) * _clamp((length - time) / .12, 0, 1)
        return {name: value_at(name, time + TIME_OFFSETS.get(name, 0) * offset_factor) for name in base}
    return Motion(pose_at, length, is_loop, travel)


@dataclasses.dataclass
class Gait:
    """How a character walks or runs. Lengths are in metres."""
    seconds: float        # for two steps
    stride: float         # the length of two steps
    lift: float = .30     # of the feet
    down: float = .27     # the fraction of the time that a foot is on the ground
    bob: float = .04      # of the hips, up and down
    lean: float = 27      # degrees
    sway: float = .012    # of the hips, to the sides
    swing: float = 1.1    # factor for the rotation of the body
    low: float = -.065    # the mean offset of the hips
    back: float = .10     # how far the feet are behind the hips
    kick: float = 1.      # factor for the height and pitch of the feet

    def pose(self, base, time, sideways=0):
        """The hips drop at each contact with the ground, and the chest turns against the hips. `sideways` is 1 for
        steps to the left, -1 to the right, and 0 forward."""
        phase, pose = time / self.seconds % 1, dict(base)
        for sign, foot, offset in ((1, "left_foot", 0), (-1, "right_foot", .5)):
            forward, height, pitch = self._foot((phase + offset) % 1)
            height, pitch = height * self.kick, pitch * (self.kick if pitch > 0 else 1)
            pose[foot] = np.array([sign * .15 + sideways * forward, height, sign * .15, base[foot][3],
                                   max(pitch, 0) * .35]
                                  if sideways else [sign * .095, height, forward - self.back, sign * 7, pitch])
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
        """Returns the position along the stride, the height and the pitch."""
        if phase < self.down:
            t = phase / self.down
            return (self.stride * self.down * (.5 - t), 0,
                    -16 * max(0, 1 - t * 6) + 48 * max(0, (t - .62) / .38) ** 1.6)
        t = (phase - self.down) / (1 - self.down)
        eased = t * t * (3 - 2 * t)
        pitch = 48 + 22 * np.sin(np.pi / 2 * t / .35) if t < .35 else \
            70 * (1 - (t - .35) / .65) ** 1.2 - 16 * ((t - .35) / .65) ** 2
        return self.stride * self.down * (-.5 + eased), self.lift * np.sin(np.pi * t ** .75), pitch


def walk_motion(base, gait, length=None, sideways=0, is_loop=True):
    """The positions of the feet are already relative to the body, so there is no travel."""
    length = length or gait.seconds
    return Motion(lambda time: gait.pose(base, time, sideways), length, is_loop)


def transition(first_pose_at, second_pose_at, length, start=0., end=1., travel=None):
    """Blends two functions that return a pose for a time. The transition lasts from `start` to `end`, as fractions of
    the length."""
    def pose_at(time):
        t = EASINGS["smooth"](_clamp((time / length - start) / (end - start), 0, 1))
        first_pose, second_pose = first_pose_at(time), second_pose_at(time)
        return {name: blend(name, first_pose[name], second_pose[name], t) for name in first_pose}
    return Motion(pose_at, length, travel=travel or (lambda time: np.zeros(2)))


def mirror_pose(pose):
    """Returns the pose for a weapon in the left hand."""
    result = dict(pose)
    for right, left in (("right", "left"), ("right_dir", "left_dir"), ("right_elbow", "left_elbow")):
        result[right], result[left] = pose[left] * [-1, 1, 1], pose[right] * [-1, 1, 1]
    result["left_foot"], result["right_foot"] = (pose[name] * [-1, 1, 1, -1, 1] for name in ("right_foot", "left_foot"))
    result["hips"] = pose["hips"] * [-1, 1, 1]
    for name in ("hips_turn", "chest", "head"):
        result[name] = pose[name] * [-1, 1, -1]
    result["spin"] = -pose["spin"]
    return result
