"""Bakes the clips of a character into files of their own. Their lengths, markers and travel come from the game's
tables, and so does the list of clips that the character needs."""
import re
from xml.etree import ElementTree

import numpy as np

from figures.dress import poser_for, weapons_of
from figures.follow import follow
from figures.motion import AGAIN, keyed, stance
from figures.motions import Repertoire, as_left_handed, at_ease
from figures.posing import local_turns, swung
from figures.skeleton import JOINTS, PARENTS
from figures.villagers import AT_HOME
from kit.gltf import Model, quaternions

FRAMES_PER_SECOND = 30
CLIPS = "streaming/assetBundles/Android/animation/imported/in-game/main_characters"
OPPOSITE = {"left": "right", "right": "left", "l": "r", "r": "l"}


class Tables:
    """content/config/characters: the actions of characters, and their durations."""

    def __init__(self, folder):
        self.rows = {row.get("Name"): row for row in ElementTree.parse(folder / "clips.xml").getroot()}
        self._types = ElementTree.parse(folder / "types.xml").getroot()
        self._tasks = ElementTree.parse(folder / "tasks.xml").getroot()

    def attribute(self, fighter, name):
        """Returns an attribute of the character, or the common one if the character has none. Names in braces refer to
        other attributes."""
        row = next(row for row in self._types if row.get("Name").lower() == fighter)
        text = row.get(name, self._types.get(name))
        return self._filled(fighter, text)

    def _filled(self, fighter, text):
        return re.sub(r"{(\w+)}", lambda found: self.attribute(fighter, found[1]), text)

    def clips_of(self, fighter):
        """Returns the names of the clips with their seconds, travel and markers."""
        names = {self._filled(fighter, row.get(kind)) for row in self._tasks.iter("Task") for kind in ("Clip", "Torch")
                 if row.get(kind)}
        return {name: self._clip(name) for name in sorted(names)}

    def _clip(self, name):
        row = self.rows[name] if name in self.rows else self.rows[name.removesuffix("_left")]
        return dict(length=float(row.get("Length")), forward=_keys(row.get("Forward")), right=_keys(row.get("Right")),
                    strikes=_strikes(row.get("Markers", "")))


def _keys(text):
    return [tuple(float(number) for number in key.split()) for key in (text or "0 0").split(", ")]


def _strikes(markers):
    """Returns when the weapon causes damage, as shares of the clip."""
    moments = dict(marker.split() for marker in markers.replace("\n", " ").split(", ") if marker.strip())
    return [(float(moments[f"attack_{hand}_start"]), float(moments[f"attack_{hand}_end"])) for hand in ("right", "left")
            if f"attack_{hand}_start" in moments]


def motion_of(name, clip, hold, style, size, is_left_handed=False):
    """Returns the motion for the values in the game's tables."""
    forward, right = (np.array(clip[way]) for way in ("forward", "right"))
    sign = -1 if is_left_handed else 1

    def travel(time):
        return np.array([np.interp(time, *forward.T), -sign * np.interp(time, *right.T)])
    name = name.removesuffix("_left") if name.endswith("_left") and not name.startswith(("hit", "strafe")) else name
    if is_left_handed:  # the left hand does what the right one does for others
        name = "_".join(OPPOSITE.get(word, word) if name.startswith(("hit", "strafe", "move_stop")) else word
                        for word in name.split("_"))
    motion = Repertoire(hold, style, size).motion(name, clip["length"], travel)
    return as_left_handed(motion) if is_left_handed else motion


def baked(poser, motion, forward=None):
    """Returns the times, and for each the rotations and positions of all joints."""
    count = max(2, round(motion.length * FRAMES_PER_SECOND) + 1)
    times = np.linspace(0, motion.length, count)
    poses = [motion.relative_to_character(time) for time in times]
    turns, places = poser.solve({name: np.array([pose[name] for pose in poses]) for name in poses[0]})
    way = np.interp(times, *np.array(forward).T) if forward else np.zeros(count)
    follow(poser, turns, places, way, motion.is_loop, FRAMES_PER_SECOND)
    return times, turns, places


def moment(poser, motion, share, forward=None):
    """Returns the rotations and positions of all joints after this share of the motion."""
    times, turns, places = baked(poser, motion, forward)
    i = round(share * (len(times) - 1))
    return {name: turn[i] for name, turn in turns.items()}, {name: place[i] for name, place in places.items()}


def _check_strikes(name, turns, places, strikes):
    """Checks that the weapon is fastest while it causes damage."""
    tips = [places[side + "Hand"] + swung(turns[side + "Hand"], (0, 0, .8)) for side in ("Left", "Right")]
    speeds = np.max([np.linalg.norm(np.diff(line, axis=0), axis=1) for line in tips], 0)
    fastest = (speeds.argmax() + .5) / len(speeds)
    if strikes and not any(start - .08 <= fastest <= end + .08 for start, end in strikes):
        raise ValueError(f"{name}: the blow falls at {fastest:.2f} of the clip, its markers say {strikes}.")


def make(folder, fighter, joints, hold, clips, row):
    joints = {name: np.array(place) for name, place in joints.items()}
    poser, paths = poser_for(row, joints, hold, weapons_of(row)), []
    for name, clip in clips.items():
        motion = motion_of(name, clip, hold, row["style"], poser.size, row.get("is_left_handed", False))
        times, turns, places = baked(poser, motion, clip["forward"])
        _check_strikes(f"{fighter}, {name}", turns, places, clip["strikes"])
        path = folder / CLIPS / fighter / f"{name}.glb"
        save(path, name, times, turns, places, joints)
        paths.append(path)
    return paths


def make_village(folder, fighter, joints, row, doings):
    """The actions of people in the village: seconds, whether the clip loops, how it starts, its keys, and its
    events."""
    joints = {name: np.array(place) for name, place in joints.items()}
    poser = poser_for(row, joints, "shield", {})
    poser.hold = "dual"  # villagers don't hold up a shield
    return [_village_clip(folder, fighter, name, joints, baked(poser, keyed(stance(**start), keys, length, is_loop)),
                          dict(loop=True) if is_loop else {}, *calls)
            for name, (length, is_loop, start, keys, *calls) in doings.items()]


def make_hero_at_home(folder, fighter, joints, hold, row, doings):
    """The hero keeps their weapons, and stands like in the portraits. `doings` are the AT_HOME names of the clips."""
    joints = {name: np.array(place) for name, place in joints.items()}
    poser, paths = poser_for(row, joints, hold, weapons_of(row)), []
    for name, doing in doings.items():
        length, keys = AT_HOME[doing]
        is_loop = keys[-1][2] == AGAIN
        motion = keyed(at_ease(row["style"]), keys, length, is_loop)
        if row.get("is_left_handed", False):
            motion = as_left_handed(motion)
        extras = dict(loop=True) if is_loop else {}
        paths.append(_village_clip(folder, fighter, name, joints, baked(poser, motion), extras))
    return paths


def _village_clip(folder, fighter, name, joints, frames, extras, calls=None):
    path = folder / f"resources/animation/village/characters/{fighter}/{name}.glb"
    save(path, name, *frames, joints, **extras, **(dict(calls=calls) if calls else {}))
    return path


def save(path, name, times, turns, places, joints, **extras):
    """Writes the rotations of joints, which the animation player finds by name. Joints that don't move have no
    track."""
    model, nodes = Model(), {}
    for joint in JOINTS:
        parent = PARENTS[joint]
        nodes[joint] = model.node(joint, nodes.get(parent), at=joints[joint] - (joints[parent] if parent else 0))
    tracks = [(nodes["Hips"], "translation", places["Hips"])]
    for joint, turn in local_turns(turns).items():
        track = quaternions(turn)
        if np.abs(track - [0, 0, 0, 1]).max() > 1e-3:
            tracks.append((nodes[joint], "rotation", track))
    model.clip(name, times, tracks, **extras)
    model.save(path)
