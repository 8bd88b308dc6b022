"""Turns a pose with a dozen values into a rotation for each joint. Hands, weapons and feet have positions; arms and
legs follow by inverse kinematics, and the wrists are calculated.

A pose's values, in metres and degrees, for a body with the hips at .90:
hips                    their offset from the bind pose
hips_turn, chest, head  yaw, pitch, roll; the chest's relative to the hips, the head's in the world
right, left             the grips, relative to the chest
right_way, left_way     the directions of the weapons, relative to the chest's heading: its lean doesn't matter
right_elbow, left_elbow the directions of the elbows
right_foot, left_foot   x, height, z, yaw, pitch; a positive pitch lifts the heel
slide                   for a weapon in both hands: where the second hand holds it
is_free                 1 when the second hand lets go
open_hand               1 when the weapon's hand is open
spin                    rotates everything

All frames of a clip are solved together: each value may have one row for each frame."""
import numpy as np

from figures.skeleton import ARM, GRIP, JOINTS, PARENTS, SIDES, X, Y, Z, turned
from kit.mesh import cross, rotation, unit


def swung(matrix, vector):
    """Returns the rotated vector."""
    return (matrix * np.asarray(vector)[..., None, :]).sum(-1)


def dot(a, b):
    return (a * b).sum(-1, keepdims=True)


def length(vector):
    return np.linalg.norm(vector, axis=-1, keepdims=True)


def between(start, end):
    """Returns the shortest rotation from one direction to another."""
    start, end = np.broadcast_arrays(unit(start), unit(end))
    axis, cosine = cross(start, end), dot(start, end)[..., None]
    turn = np.eye(3) * cosine + axis[..., :, None] * axis[..., None, :] / np.maximum(1 + cosine, 1e-9)
    x, y, z = np.moveaxis(axis, -1, 0)
    turn[..., [2, 0, 1], [1, 2, 0]] += np.stack([x, y, z], -1)
    turn[..., [1, 2, 0], [2, 0, 1]] -= np.stack([x, y, z], -1)
    return np.where(cosine < -.9999, rotation("x", 180), turn)


def across(vector, axis):
    """Returns the part of the vector that is perpendicular to the axis."""
    return unit(vector - axis * dot(vector, axis))


def frame(first, second):
    """Returns the matrix whose columns are two axes and their perpendicular."""
    first, second = np.broadcast_arrays(first, second)
    return np.stack([first, second, cross(first, second)], -1)


def reach(start, end, upper, lower, pole):
    """Bends a limb. Takes the positions of its joint and its end, and the direction in which it bends."""
    way = end - start
    within = np.minimum(length(way), (upper + lower) * .998)
    way = unit(way)
    bend = across(pole, way)
    cosine = np.clip((upper ** 2 + within ** 2 - lower ** 2) / (2 * upper * within), -1, 1)
    return start + way * cosine * upper + bend * np.sqrt(1 - cosine ** 2) * upper, start + way * within, bend


class Poser:
    """`hold` is "shield", "dual" or "two". `weapon_side` is the hand of a single weapon. `lengths` are those of the
    weapons, by hand."""

    def __init__(self, joints, hold, weapon_side="Right", lengths=None, second_grip=1.):
        self.places, self.hold, self.second_grip = joints, hold, second_grip
        self.weapon_side, self.other_side = weapon_side, "Left" if weapon_side == "Right" else "Right"
        self.lengths = lengths or {}
        self.size = joints["Hips"][1] / .90
        self.arm_size = self._length("LeftArm", "LeftForeArm") / .27

    def _length(self, start, end):
        return float(np.linalg.norm(self.places[end] - self.places[start]))

    def solve(self, pose):
        """Returns the rotations and positions in the world, by joint."""
        turns, places = {}, {"Hips": self.places["Hips"] + pose["hips"] * self.size}

        def place(name):
            parent = PARENTS[name]
            places[name] = places[parent] + swung(turns[parent], self.places[name] - self.places[parent])
            return places[name]
        turns["Hips"] = turned(pose["hips_turn"])
        place("Spine")
        turns["Spine"] = turns["Hips"] @ turned(pose["chest"] * .45)
        place("Spine1")
        chest = turns["Spine1"] = turns["Hips"] @ turned(pose["chest"])
        self._head(pose, chest, turns, place)
        heading = rotation("y", pose["hips_turn"][..., 0] + pose["chest"][..., 0])
        self._arms(pose, chest, heading, turns, places, place)
        self._legs(pose, turns, places, place)
        for name in ("Cloak1", "Cloak2", "Cloak3"):
            turns[name] = chest
        turns["Beard"] = turns["Head"]
        if np.any(pose["spin"]):
            spin = rotation("y", pose["spin"])
            turns = {name: spin @ turn for name, turn in turns.items()}
            places = {name: swung(spin, at) for name, at in places.items()}
        return turns, places

    def _head(self, pose, chest, turns, place):
        """The head looks in its own direction, and leans slightly with the chest."""
        place("Neck")
        half_way = (pose["head"][..., 0] + np.degrees(np.arctan2(chest[..., 0, 2], chest[..., 2, 2]))) / 2
        up = swung(chest, Y)
        turns["Neck"] = between(Y, Y * .6 + up * .4) @ rotation("y", half_way)
        place("Head")
        turns["Head"] = between(Y, Y * .82 + up * .18) @ turned(pose["head"])

    # ---- Arms

    def _arms(self, pose, chest, heading, turns, places, place):
        grips = {side: places["Spine1"] + swung(chest, pose[side.lower()] * self.arm_size) for _, side in SIDES}
        ways = {side: swung(chest if self.hold == "shield" and side == self.other_side else heading,
                            unit(pose[side.lower() + "_way"])) for _, side in SIDES}
        first, second = self.weapon_side, self.other_side
        is_shared = (self.hold == "two") & (pose["is_free"] == 0)[..., None]
        offset = (pose["slide"] * self.second_grip * self.arm_size)[..., None]
        grips[first] = np.where(is_shared, self._within_reach(grips[first], ways[first], offset, chest, places),
                                grips[first])
        ways[first] = self._above_ground(grips[first], ways[first], self.lengths.get(first, .3))
        held, way = self._arm(pose, first, grips[first], ways[first], chest, turns, places, place)
        if self.hold != "shield":
            ways[second] = self._above_ground(grips[second], ways[second], self.lengths.get(second, .3))
        self._arm(pose, second, np.where(is_shared, held + way * offset, grips[second]),
                  np.where(is_shared, way, ways[second]), chest, turns, places, place)

    def _within_reach(self, grip, way, offset, chest, places):
        """Moves the grip closer if the second hand can't reach the shaft."""
        longest = (self._length("LeftArm", "LeftForeArm") + self._length("LeftForeArm", "LeftHand") + .05) * .97
        for _ in range(8):
            for side, along in ((self.other_side, offset), (self.weapon_side, 0)):
                shoulder = places["Spine1"] + swung(chest, self.places[side + "Arm"] - self.places["Spine1"] +
                                                    [0, 0, .03])
                towards = shoulder - (grip + way * along)
                grip = grip + unit(towards) * np.maximum(length(towards) - longest, 0)
        return grip

    @staticmethod
    def _above_ground(grip, way, weapon_length):
        """Keeps the end of the weapon 5 cm above the ground."""
        lowest = (.05 - grip[..., 1:2]) / weapon_length
        raised = np.minimum(lowest, .9)
        return np.where(way[..., 1:2] >= lowest, way,
                        unit(way * [1, 0, 1]) * np.sqrt(1 - np.minimum(raised ** 2, 1)) + Y * raised)

    def _arm(self, pose, side, grip, way, chest, turns, places, place):
        """The knuckles point along the forearm, perpendicular to the weapon. Wrist and elbow are found by iteration.
        Returns the position of the grip, and the direction of the weapon."""
        out = 1 if side == "Left" else -1
        lift = unit(pose[side.lower()] - [out * .2, .17, 0])
        turns[side + "Shoulder"] = chest @ rotation("z", out * 16 * np.maximum(0, lift[..., 1])) @ rotation(
            "y", -out * 12 * lift[..., 2])
        place(side + "Shoulder")
        shoulder = place(side + "Arm")
        upper, lower = self._length(side + "Arm", side + "ForeArm"), self._length(side + "ForeArm", side + "Hand")
        pole = swung(chest, unit(pose[side.lower() + "_elbow"]))
        is_shield = self.hold == "shield" and side == self.other_side
        knuckles = unit(grip - shoulder)
        for _ in range(4):
            if is_shield:
                hand, blade = way, across(swung(chest, Y), way)
            else:
                blade, along = way, dot(knuckles, way)
                relaxed = swung(chest, (0, -.12, .18)) * np.where(np.abs(along) > .5, 1, .3)
                hand = across(unit(knuckles - way * along + relaxed), way)
            elbow, wrist, bend = reach(shoulder, grip - hand * GRIP, upper, lower, pole)
            knuckles = unit(wrist - elbow)
        rest = ARM[side]
        rest_frame = frame(rest, cross(rest, Z)).T
        upper_way, lower_way = unit(elbow - shoulder), unit(wrist - elbow)
        upper_side = across(cross(upper_way, -bend), upper_way)
        turns[side + "Arm"] = frame(upper_way, upper_side) @ rest_frame
        turns[side + "ForeArm"] = frame(lower_way, across(upper_side, lower_way)) @ rest_frame
        turns[side + "Hand"] = frame(hand, blade) @ frame(rest, Z).T
        places[side + "ForeArm"], places[side + "Hand"] = elbow, wrist
        is_open = pose["open_hand"] if side == self.weapon_side else 0
        turns[side + "Fingers"] = turns[side + "Hand"] @ rotation("z", out * 35 * is_open)
        place(side + "Fingers")
        return wrist + hand * GRIP, blade

    # ---- Legs

    def _legs(self, pose, turns, places, place):
        for out, side in SIDES:
            feet = pose[side.lower() + "_foot"]
            yaw, pitch = feet[..., 3], feet[..., 4]
            ankle_height, heading = self.places[side + "Foot"][1], rotation("y", yaw)
            ankle = feet[..., :3] * self.size + Y * ankle_height
            foot = heading @ rotation("x", pitch)
            ball = np.array([0, -ankle_height, .17 * self.size])  # the heel lifts around it
            ankle = ankle + np.where(pitch[..., None] > 0, swung(heading, ball) - swung(foot, ball), 0)
            hip = place(side + "UpLeg")
            pole = swung(rotation("y", yaw * .7), Z) + swung(turns["Hips"], Z) * .4 + X * out * .16
            knee, ankle, bend = reach(hip, ankle, self._length(side + "UpLeg", side + "Leg"),
                                      self._length(side + "Leg", side + "Foot"), pole)

            def leg_frame(way, ahead):
                return frame(way, unit(cross(way, ahead)))
            for name, start, end, tip in (("UpLeg", hip, knee, "Leg"), ("Leg", knee, ankle, "Foot")):
                rest = unit(self.places[side + tip] - self.places[side + name])
                turns[side + name] = leg_frame(unit(end - start), bend) @ leg_frame(rest, Z).T
            turns[side + "Foot"], places[side + "Leg"], places[side + "Foot"] = foot, knee, ankle


def local_turns(turns):
    """Returns the rotations relative to the parents, which is what clips contain."""
    return {name: turns[name] if PARENTS[name] is None else turns[PARENTS[name]].swapaxes(-1, -2) @ turns[name]
            for name in JOINTS}
