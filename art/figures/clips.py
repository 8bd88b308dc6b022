"""Writes the animation clips of characters, each in its own file. The game's tables list the clips that a character
needs in battles, with their lengths, markers and travel."""
import re
from xml.etree import ElementTree

import numpy as np

from figures.character_motions import CharacterMotions, mirror_motion, relaxed_pose
from figures.characters import create_poser, create_weapons
from figures.cloth_simulation import simulate_chains
from figures.motion import TO_START, keyframe_motion, stance
from figures.posing import local_rotations, rotate_vector
from figures.skeleton import BONES, PARENTS
from figures.villagers import HERO_ACTIONS
from kit.gltf import Model, quaternions

FRAMES_PER_SECOND = 30
CLIPS = "streaming/assetBundles/Android/animation/imported/in-game/main_characters"
OPPOSITE = {"left": "right", "right": "left", "l": "r", "r": "l"}


class Tables:
    """The tables in content/config/characters: the types of characters, their actions, and the clips."""

    def __init__(self, folder):
        self.rows = {row.get("Name"): row for row in ElementTree.parse(folder / "clips.xml").getroot()}
        self._types = ElementTree.parse(folder / "types.xml").getroot()
        self._tasks = ElementTree.parse(folder / "tasks.xml").getroot()

    def attribute(self, fighter, name):
        """Returns an attribute of the character, or the common one if the character has none. Names in braces refer to
        other attributes."""
        row = next(row for row in self._types if row.get("Name").lower() == fighter)
        text = row.get(name, self._types.get(name))
        return self._resolve(fighter, text)

    def _resolve(self, fighter, text):
        return re.sub(r"{(\w+)}", lambda match: self.attribute(fighter, match[1]), text)

    def clips_of(self, fighter):
        """Returns the lengths, travel and strikes of the character's clips, by name."""
        names = {self._resolve(fighter, row.get(column)) for row in self._tasks.iter("Task")
                 for column in ("Clip", "Torch") if row.get(column)}
        return {name: self._clip_data(name) for name in sorted(names)}

    def _clip_data(self, name):
        """A clip for a weapon in the left hand has no row of its own. It uses that of the clip for the right hand."""
        row = self.rows[name] if name in self.rows else self.rows[name.removesuffix("_left")]
        return dict(length=float(row.get("Length")), forward=_parse_keys(row.get("Forward")),
                    right=_parse_keys(row.get("Right")), strikes=_parse_strikes(row.get("Markers", "")))


def _parse_keys(text):
    return [tuple(float(number) for number in key.split()) for key in (text or "0 0").split(", ")]


def _parse_strikes(markers):
    """Returns when the weapon causes damage: start and end, as fractions of the clip."""
    times = dict(marker.split() for marker in markers.replace("\n", " ").split(", ") if marker.strip())
    return [(float(times[f"attack_{hand}_start"]), float(times[f"attack_{hand}_end"])) for hand in ("right", "left")
            if f"attack_{hand}_start" in times]


def create_motion(name, clip, hold, style, size, is_left_handed=False):
    """Returns the motion for a clip. `clip` is its entry in Tables.clips_of."""
    forward, right = (np.array(clip[column]) for column in ("forward", "right"))
    sign = -1 if is_left_handed else 1

    def travel(time):
        return np.array([np.interp(time, *forward.T), -sign * np.interp(time, *right.T)])
    # At the end of a name, "_left" is the hand with the weapon, except for hits and strafing, where it is a direction.
    name = name.removesuffix("_left") if name.endswith("_left") and not name.startswith(("hit", "strafe")) else name
    # For left-handed characters, the whole motion is mirrored below. This would turn "hit_left" into "hit_right", so
    # the sides in such names are swapped first.
    if is_left_handed:
        name = "_".join(OPPOSITE.get(word, word) if name.startswith(("hit", "strafe", "move_stop")) else word
                        for word in name.split("_"))
    motion = CharacterMotions(hold, style, size).motion(name, clip["length"], travel)
    return mirror_motion(motion) if is_left_handed else motion


def bake(poser, motion, forward=None):
    """Returns the time of each frame, and the rotations and positions of all bones at these times."""
    count = max(2, round(motion.length * FRAMES_PER_SECOND) + 1)
    times = np.linspace(0, motion.length, count)
    poses = [motion.relative_to_character(time) for time in times]
    rotations, positions = poser.solve({name: np.array([pose[name] for pose in poses]) for name in poses[0]})
    distances = np.interp(times, *np.array(forward).T) if forward else np.zeros(count)
    simulate_chains(poser, rotations, positions, distances, motion.is_loop, FRAMES_PER_SECOND)
    return times, rotations, positions


def pose_at_fraction(poser, motion, fraction, forward=None):
    """Returns the rotations and positions of all bones after this fraction of the motion."""
    times, rotations, positions = bake(poser, motion, forward)
    i = round(fraction * (len(times) - 1))
    return ({name: matrices[i] for name, matrices in rotations.items()},
            {name: position[i] for name, position in positions.items()})


def _check_strikes(name, rotations, positions, strikes):
    """Checks that the weapon is fastest while it causes damage."""
    tips = [positions[side + "Hand"] + rotate_vector(rotations[side + "Hand"], (0, 0, .8))
            for side in ("Left", "Right")]
    speeds = np.max([np.linalg.norm(np.diff(path, axis=0), axis=1) for path in tips], 0)
    fastest = (speeds.argmax() + .5) / len(speeds)
    if strikes and not any(start - .08 <= fastest <= end + .08 for start, end in strikes):
        raise ValueError(f"{name}: the blow falls at {fastest:.2f} of the clip, its markers say {strikes}.")


def make(folder, fighter, bind_pose, hold, clips, row):
    """Writes the clips of a character in battles. `clips` comes from Tables.clips_of."""
    bind_pose = {name: np.array(position) for name, position in bind_pose.items()}
    poser, paths = create_poser(row, bind_pose, hold, create_weapons(row)), []
    for name, clip in clips.items():
        motion = create_motion(name, clip, hold, row["style"], poser.size, row.get("is_left_handed", False))
        times, rotations, positions = bake(poser, motion, clip["forward"])
        _check_strikes(f"{fighter}, {name}", rotations, positions, clip["strikes"])
        path = folder / CLIPS / fighter / f"{name}.glb"
        save(path, name, times, rotations, positions, bind_pose)
        paths.append(path)
    return paths


def make_villager_clips(folder, fighter, bind_pose, row, actions):
    """Writes the clips of a villager. `actions` is described at ACTIONS in villagers.py."""
    bind_pose = {name: np.array(position) for name, position in bind_pose.items()}
    poser = create_poser(row, bind_pose, "dual", {})  # "dual": each hand moves on its own
    return [_village_clip(folder, fighter, name, bind_pose,
                          bake(poser, keyframe_motion(stance(**start), keyframes, length, is_loop)),
                          dict(loop=True) if is_loop else {}, *events)
            for name, (length, is_loop, start, keyframes, *events) in actions.items()]


def make_hero_village_clips(folder, fighter, bind_pose, hold, row, actions):
    """Writes the clips of a hero in the village, who keeps the weapons and stands like in the portraits. `actions` maps
    the names of the clips to names in HERO_ACTIONS."""
    bind_pose = {name: np.array(position) for name, position in bind_pose.items()}
    poser, paths = create_poser(row, bind_pose, hold, create_weapons(row)), []
    for name, action in actions.items():
        length, keyframes = HERO_ACTIONS[action]
        is_loop = keyframes[-1][2] == TO_START
        motion = keyframe_motion(relaxed_pose(row["style"]), keyframes, length, is_loop)
        if row.get("is_left_handed", False):
            motion = mirror_motion(motion)
        extras = dict(loop=True) if is_loop else {}
        paths.append(_village_clip(folder, fighter, name, bind_pose, bake(poser, motion), extras))
    return paths


def _village_clip(folder, fighter, name, bind_pose, baked_motion, extras, events=None):
    path = folder / f"resources/animation/village/characters/{fighter}/{name}.glb"
    save(path, name, *baked_motion, bind_pose, **extras, **(dict(calls=events) if events else {}))
    return path


def save(path, name, times, rotations, positions, bind_pose, **extras):
    """Writes a clip. The animation player finds bones by name. Bones that aren't rotated have no rotation track."""
    model, nodes = Model(), {}
    for bone in BONES:
        parent = PARENTS[bone]
        nodes[bone] = model.node(bone, nodes.get(parent), at=bind_pose[bone] - (bind_pose[parent] if parent else 0))
    tracks = [(nodes["Hips"], "translation", positions["Hips"])]
    for bone, matrices in local_rotations(rotations).items():
        quaternion_track = quaternions(matrices)
        if np.abs(quaternion_track - [0, 0, 0, 1]).max() > 1e-3:
            tracks.append((nodes[bone], "rotation", quaternion_track))
    model.clip(name, times, tracks, **extras)
    model.save(path)
