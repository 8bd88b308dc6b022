"""Turns a pose of a dozen numbers into a turn for each joint. Hands, weapons and feet have their places; arms and legs
follow by inverse kinematics, and nobody sets wrists.

A pose's values, in metres and degrees, for a body whose hips are .90 high:
hips                    where they are beside the bind pose
hips_turn, chest, head  yaw, pitch, roll; the chest's beside the hips', the head's in the world
right, left             the grips, seen from the chest
right_way, left_way     where the weapons point, seen from the chest's heading: how far it leans doesn't matter
right_elbow, left_elbow where the elbows go, or None
right_foot, left_foot   x, height, z, yaw, pitch; a positive pitch lifts the heel
slide                   for a weapon in both hands: where the second hand holds it
is_free                 1 when the second hand lets go
open_hand               1 when the weapon's hand is open
spin                    turns all of it"""
import numpy as np

from figures.skeleton import ARM, GRIP, JOINTS, PARENTS, SIDES, X, Y, Z, turned
from figures.vectors import cross, frame, length, limited, unit
from kit.mesh import rotation


def between(start, end):
    """The shortest turn from one direction to another."""
    start, end = unit(start), unit(end)
    axis, cosine = cross(start, end), start @ end
    if cosine < -.9999:
        return rotation("x", 180)
    x, y, z = axis
    skew = np.array([[0, -z, y], [z, 0, -x], [-y, x, 0]])
    return np.eye(3) + skew + skew @ skew / (1 + cosine)


def across(vector, axis):
    """What of it stands square to the axis."""
    return unit(vector - axis * (vector @ axis))


def reach(start, end, upper, lower, pole):
    """Bends a limb: where its joint and its end come to lie, and the way to which it bends."""
    way = end - start
    distance = length(way)
    within = min(distance, (upper + lower) * .998)
    way = way / distance
    bend = across(pole, way)
    cosine = limited((upper ** 2 + within ** 2 - lower ** 2) / (2 * upper * within), -1, 1)
    return start + way * cosine * upper + bend * np.sqrt(1 - cosine ** 2) * upper, start + way * within, bend


class Poser:
    """`hold`: "shield", "dual" or "two". `weapon_side`: the hand of the one weapon. `lengths`: of the weapons, by
    side."""

    def __init__(self, joints, hold, weapon_side="Right", lengths=None, second_grip=1.):
        self.places, self.hold, self.second_grip = joints, hold, second_grip
        self.weapon_side, self.other_side = weapon_side, "Left" if weapon_side == "Right" else "Right"
        self.lengths = lengths or {}
        self.size = joints["Hips"][1] / .90
        self.arm_size = self._length("LeftArm", "LeftForeArm") / .27

    def _length(self, start, end):
        return length(self.places[end] - self.places[start])

    def solve(self, pose):
        """Turns in the world and places, by joint."""
        turns, places = {}, {"Hips": self.places["Hips"] + pose["hips"] * self.size}

        def place(name):
            parent = PARENTS[name]
            places[name] = places[parent] + turns[parent] @ (self.places[name] - self.places[parent])
            return places[name]
        turns["Hips"] = turned(*pose["hips_turn"])
        place("Spine")
        turns["Spine"] = turns["Hips"] @ turned(*(pose["chest"] * .45))
        place("Spine1")
        chest = turns["Spine1"] = turns["Hips"] @ turned(*pose["chest"])
        self._head(pose, chest, turns, place)
        heading = rotation("y", pose["hips_turn"][0] + pose["chest"][0])
        self._arms(pose, chest, heading, turns, places, place)
        self._legs(pose, turns, places, place)
        for name in ("Cloak1", "Cloak2", "Cloak3"):
            turns[name] = chest
        turns["Beard"] = turns["Head"]
        if pose["spin"]:
            spin = rotation("y", pose["spin"])
            turns = {name: spin @ turn for name, turn in turns.items()}
            places = {name: spin @ at for name, at in places.items()}
        return turns, places

    def _head(self, pose, chest, turns, place):
        """It looks where it is told, and leans a little with the chest."""
        place("Neck")
        half_way = (pose["head"][0] + np.degrees(np.arctan2(chest[0, 2], chest[2, 2]))) / 2
        turns["Neck"] = between(Y, unit(Y * .6 + chest @ Y * .4)) @ rotation("y", half_way)
        place("Head")
        turns["Head"] = between(Y, unit(Y * .82 + chest @ Y * .18)) @ turned(*pose["head"])

    # ---- Arms

    def _arms(self, pose, chest, heading, turns, places, place):
        grips = {side: places["Spine1"] + chest @ (pose[side.lower()] * self.arm_size) for _, side in SIDES}
        ways = {side: (chest if self.hold == "shield" and side == self.other_side else heading) @
                unit(pose[side.lower() + "_way"]) for _, side in SIDES}
        first, second = self.weapon_side, self.other_side
        is_shared = self.hold == "two" and not pose["is_free"]
        offset = pose["slide"] * self.second_grip * self.arm_size
        if is_shared:
            grips[first] = self._within_both_arms(grips[first], ways[first], offset, chest, places)
        ways[first] = self._above_ground(grips[first], ways[first], self.lengths.get(first, .3))
        held, way = self._arm(pose, first, grips[first], ways[first], chest, turns, places, place)
        if is_shared:
            grips[second], ways[second] = held + way * offset, way
        elif self.hold != "shield":
            ways[second] = self._above_ground(grips[second], ways[second], self.lengths.get(second, .3))
        self._arm(pose, second, grips[second], ways[second], chest, turns, places, place)

    def _within_both_arms(self, grip, way, offset, chest, places):
        """Where the second hand can't reach the haft, the grip gives way."""
        longest = (self._length("LeftArm", "LeftForeArm") + self._length("LeftForeArm", "LeftHand") + .05) * .97
        for _ in range(8):
            for side, along in ((self.other_side, offset), (self.weapon_side, 0)):
                shoulder = places["Spine1"] + chest @ (self.places[side + "Arm"] - self.places["Spine1"] + [0, 0, .03])
                towards = shoulder - (grip + way * along)
                distance = length(towards)
                if distance > longest:
                    grip = grip + towards / distance * (distance - longest)
        return grip

    @staticmethod
    def _above_ground(grip, way, reach_of_it):
        """The far end stays 5 cm above the ground."""
        lowest = (.05 - grip[1]) / reach_of_it
        if way[1] >= lowest:
            return way
        lowest = min(lowest, .9)
        return unit(way * [1, 0, 1]) * np.sqrt(1 - lowest ** 2) + Y * lowest

    def _arm(self, pose, side, grip, way, chest, turns, places, place):
        """The knuckles point along the forearm, square to the weapon: a few rounds settle wrist and elbow. Answers
        where the grip comes to lie and where the weapon points."""
        out = 1 if side == "Left" else -1
        lift = unit(pose[side.lower()] - [out * .2, .17, 0])
        turns[side + "Shoulder"] = chest @ rotation("z", out * 16 *
                                                    max(0, lift[1])) @ rotation("y", -out * 12 * lift[2])
        place(side + "Shoulder")
        shoulder = place(side + "Arm")
        upper, lower = self._length(side + "Arm", side + "ForeArm"), self._length(side + "ForeArm", side + "Hand")
        elbow_way = pose[side.lower() + "_elbow"]
        pole = chest @ unit((out * .75, -.8, -.35) if elbow_way is None else elbow_way)
        is_shield = self.hold == "shield" and side == self.other_side
        knuckles = unit(grip - shoulder)
        for _ in range(4):
            if is_shield:
                hand, blade = way, across(chest @ Y, way)
            else:
                blade, along = way, knuckles @ way
                relaxed = chest @ np.array([0, -.12, .18]) * (1 if abs(along) > .5 else .3)
                hand = across(unit(knuckles - way * along + relaxed), way)
            elbow, wrist, bend = reach(shoulder, grip - hand * GRIP, upper, lower, pole)
            knuckles = unit(wrist - elbow)
        rest = ARM[side]
        rest_side = cross(rest, Z)
        upper_way, lower_way = unit(elbow - shoulder), unit(wrist - elbow)
        upper_side = across(cross(upper_way, -bend), upper_way)
        turns[side + "Arm"] = frame(upper_way, upper_side) @ frame(rest, rest_side).T
        turns[side + "ForeArm"] = frame(lower_way, across(upper_side, lower_way)) @ frame(rest, rest_side).T
        turns[side + "Hand"] = frame(hand, blade) @ frame(rest, Z).T
        places[side + "ForeArm"], places[side + "Hand"] = elbow, wrist
        is_open = pose["open_hand"] if side == self.weapon_side else 0
        turns[side + "Fingers"] = turns[side + "Hand"] @ rotation("z", out * 35 * is_open)
        place(side + "Fingers")
        return wrist + hand * GRIP, blade

    # ---- Legs

    def _legs(self, pose, turns, places, place):
        for out, side in SIDES:
            x, y, z, yaw, pitch = pose[side.lower() + "_foot"]
            ankle_height = self.places[side + "Foot"][1]
            ankle = np.array([x, y, z]) * self.size + Y * ankle_height
            foot = rotation("y", yaw) @ rotation("x", pitch)
            if pitch > 0:  # the heel lifts round the ball of the foot
                ball = np.array([0, -ankle_height, .17 * self.size])
                ankle = ankle + rotation("y", yaw) @ ball - foot @ ball
            hip = place(side + "UpLeg")
            pole = rotation("y", yaw * .7) @ Z + turns["Hips"] @ Z * .4 + X * out * .16
            knee, ankle, bend = reach(hip, ankle, self._length(side + "UpLeg", side + "Leg"),
                                      self._length(side + "Leg", side + "Foot"), pole)

            def leg_frame(way, ahead):
                return frame(way, unit(cross(way, ahead)))
            for name, start, end, tip in (("UpLeg", hip, knee, "Leg"), ("Leg", knee, ankle, "Foot")):
                rest = unit(self.places[side + tip] - self.places[side + name])
                turns[side + name] = leg_frame(unit(end - start), bend) @ leg_frame(rest, Z).T
            turns[side + "Foot"], places[side + "Leg"], places[side + "Foot"] = foot, knee, ankle


def local_turns(turns):
    """Beside the parents, as clips hold them."""
    return {name: turns[name] if PARENTS[name] is None else turns[PARENTS[name]].T @ turns[name] for name in JOINTS}
