"""Converts a pose with a dozen values into a rotation for each bone. Hands, weapons and feet have target positions;
arms and legs reach them by inverse kinematics.

A pose's values, in metres and degrees, for a body with the hips at .90:
hips                    the offset from the bind pose
hips_turn, chest, head  yaw, pitch, roll; the chest's relative to the hips, the head's in the world
right, left             the positions of the grips, relative to the chest
right_dir, left_dir     the directions of the weapons, relative to the chest's yaw; for a shield, the direction of the
                        hand, relative to the chest
right_elbow, left_elbow the directions of the elbows
right_foot, left_foot   x, height, z, yaw, pitch; a positive pitch lifts the heel
slide                   where the second hand holds a weapon for both hands, in metres from the first hand
is_free                 1 when the second hand lets go
open_hand               1 when the weapon's hand is open
spin                    the yaw of the whole body

All frames of a clip are solved together: each value may have one row for each frame."""
import numpy as np

from figures.skeleton import ARM_DIRECTION, BONES, GRIP, PARENTS, SIDES, X, Y, Z, rotation_from_euler
from kit.mesh import cross, rotation, unit


def rotate_vector(matrix, vector):
    return (matrix * np.asarray(vector)[..., None, :]).sum(-1)


def dot(a, b):
    return (a * b).sum(-1, keepdims=True)


def length(vector):
    return np.linalg.norm(vector, axis=-1, keepdims=True)


def rotation_between(start, end):
    """Returns the shortest rotation from one direction to another."""
    start, end = np.broadcast_arrays(unit(start), unit(end))
    axis, cosine = cross(start, end), dot(start, end)[..., None]
    rotation_matrix = np.eye(3) * cosine + axis[..., :, None] * axis[..., None, :] / np.maximum(1 + cosine, 1e-9)
    x, y, z = np.moveaxis(axis, -1, 0)
    rotation_matrix[..., [2, 0, 1], [1, 2, 0]] += np.stack([x, y, z], -1)
    rotation_matrix[..., [1, 2, 0], [2, 0, 1]] -= np.stack([x, y, z], -1)
    return np.where(cosine < -.9999, rotation("x", 180), rotation_matrix)


def perpendicular(vector, axis):
    """Returns the direction of the vector's part that is perpendicular to the axis."""
    return unit(vector - axis * dot(vector, axis))


def basis(first, second):
    """Returns the matrix whose columns are two axes and their cross product."""
    first, second = np.broadcast_arrays(first, second)
    return np.stack([first, second, cross(first, second)], -1)


def solve_limb(start, end, upper, lower, pole):
    """Bends a limb by inverse kinematics. `start` and `end` are the shoulder and the target of the wrist, or the hip
    and that of the ankle. `upper` and `lower` are the lengths of the bones, and `pole` is the direction in which the
    elbow or knee points. Returns the positions of the elbow and the wrist, and the final direction of the elbow."""
    direction = end - start
    distance = np.minimum(length(direction), (upper + lower) * .998)
    direction = unit(direction)
    bend = perpendicular(pole, direction)
    cosine = np.clip((upper ** 2 + distance ** 2 - lower ** 2) / (2 * upper * distance), -1, 1)
    elbow = start + direction * cosine * upper + bend * np.sqrt(1 - cosine ** 2) * upper
    return elbow, start + direction * distance, bend


class Poser:
    """`hold` is "shield", "dual" (the hands are independent) or "two" (both hands hold one weapon). `weapon_side` is
    the hand of a single weapon. `lengths` contains the length of the weapon in each hand. `second_grip` is a factor for
    the distance between both hands."""

    def __init__(self, bind_pose, hold, weapon_side="Right", lengths=None, second_grip=1.):
        self.bind_pose, self.hold, self.second_grip = bind_pose, hold, second_grip
        self.weapon_side, self.other_side = weapon_side, "Left" if weapon_side == "Right" else "Right"
        self.lengths = lengths or {}
        self.size = bind_pose["Hips"][1] / .90
        self.arm_size = self._length("LeftArm", "LeftForeArm") / .27

    def _length(self, start, end):
        return float(np.linalg.norm(self.bind_pose[end] - self.bind_pose[start]))

    def solve(self, pose):
        """Returns the rotations and positions of all bones in the world, by name."""
        rotations, positions = {}, {"Hips": self.bind_pose["Hips"] + pose["hips"] * self.size}

        def add_position(name):
            parent = PARENTS[name]
            positions[name] = positions[parent] + rotate_vector(rotations[parent],
                                                                self.bind_pose[name] - self.bind_pose[parent])
            return positions[name]
        rotations["Hips"] = rotation_from_euler(pose["hips_turn"])
        add_position("Spine")
        rotations["Spine"] = rotations["Hips"] @ rotation_from_euler(pose["chest"] * .45)
        add_position("Spine1")
        chest = rotations["Spine1"] = rotations["Hips"] @ rotation_from_euler(pose["chest"])
        self._head(pose, chest, rotations, add_position)
        heading = rotation("y", pose["hips_turn"][..., 0] + pose["chest"][..., 0])
        self._arms(pose, chest, heading, rotations, positions, add_position)
        self._legs(pose, rotations, positions, add_position)
        for name in ("Cloak1", "Cloak2", "Cloak3"):
            rotations[name] = chest
        rotations["Beard"] = rotations["Head"]
        if np.any(pose["spin"]):
            spin = rotation("y", pose["spin"])
            rotations = {name: spin @ rotation_matrix for name, rotation_matrix in rotations.items()}
            positions = {name: rotate_vector(spin, position) for name, position in positions.items()}
        return rotations, positions

    def _head(self, pose, chest, rotations, add_position):
        """The head looks in its own direction, and leans slightly with the chest."""
        add_position("Neck")
        neck_yaw = (pose["head"][..., 0] + np.degrees(np.arctan2(chest[..., 0, 2], chest[..., 2, 2]))) / 2
        up = rotate_vector(chest, Y)
        rotations["Neck"] = rotation_between(Y, Y * .6 + up * .4) @ rotation("y", neck_yaw)
        add_position("Head")
        rotations["Head"] = rotation_between(Y, Y * .82 + up * .18) @ rotation_from_euler(pose["head"])

    # ---- Arms

    def _arms(self, pose, chest, heading, rotations, positions, add_position):
        grips = {side: positions["Spine1"] + rotate_vector(chest, pose[side.lower()] * self.arm_size)
                 for _, side in SIDES}
        directions = {side: rotate_vector(chest if self.hold == "shield" and side == self.other_side else heading,
                                          unit(pose[side.lower() + "_dir"])) for _, side in SIDES}
        first, second = self.weapon_side, self.other_side
        is_shared = (self.hold == "two") & (pose["is_free"] == 0)[..., None]
        offset = (pose["slide"] * self.second_grip * self.arm_size)[..., None]
        reachable_grip = self._within_reach(grips[first], directions[first], offset, chest, positions)
        grips[first] = np.where(is_shared, reachable_grip, grips[first])
        directions[first] = self._above_ground(grips[first], directions[first], self.lengths.get(first, .3))
        first_grip, first_direction = self._arm(pose, first, grips[first], directions[first], chest, rotations,
                                                positions, add_position)
        if self.hold != "shield":
            directions[second] = self._above_ground(grips[second], directions[second], self.lengths.get(second, .3))
        self._arm(pose, second, np.where(is_shared, first_grip + first_direction * offset, grips[second]),
                  np.where(is_shared, first_direction, directions[second]), chest, rotations, positions, add_position)

    def _within_reach(self, grip, direction, offset, chest, positions):
        """Moves the grip closer if one of the hands can't reach the shaft."""
        max_distance = (self._length("LeftArm", "LeftForeArm") + self._length("LeftForeArm", "LeftHand") + .05) * .97
        for _ in range(8):
            for side, along in ((self.other_side, offset), (self.weapon_side, 0)):
                rest_offset = self.bind_pose[side + "Arm"] - self.bind_pose["Spine1"] + [0, 0, .03]
                shoulder = positions["Spine1"] + rotate_vector(chest, rest_offset)
                to_shoulder = shoulder - (grip + direction * along)
                grip = grip + unit(to_shoulder) * np.maximum(length(to_shoulder) - max_distance, 0)
        return grip

    @staticmethod
    def _above_ground(grip, direction, weapon_length):
        """Keeps the end of the weapon at least 5 cm above the ground."""
        min_rise = (.05 - grip[..., 1:2]) / weapon_length
        raised = np.minimum(min_rise, .9)
        return np.where(direction[..., 1:2] >= min_rise, direction,
                        unit(direction * [1, 0, 1]) * np.sqrt(1 - np.minimum(raised ** 2, 1)) + Y * raised)

    def _arm(self, pose, side, grip, direction, chest, rotations, positions, add_position):
        """The knuckles point roughly along the forearm, but always perpendicular to the weapon. Wrist and elbow are
        found by iteration. Returns the position of the grip, and the direction of the weapon."""
        sign = 1 if side == "Left" else -1
        to_grip = unit(pose[side.lower()] - [sign * .2, .17, 0])  # from the shoulder, relative to the chest
        rotations[side + "Shoulder"] = chest @ rotation("z", sign * 16 * np.maximum(0, to_grip[..., 1])) @ rotation(
            "y", -sign * 12 * to_grip[..., 2])
        add_position(side + "Shoulder")
        shoulder = add_position(side + "Arm")
        upper, lower = self._length(side + "Arm", side + "ForeArm"), self._length(side + "ForeArm", side + "Hand")
        pole = rotate_vector(chest, unit(pose[side.lower() + "_elbow"]))
        is_shield = self.hold == "shield" and side == self.other_side
        knuckles = unit(grip - shoulder)
        for _ in range(4):
            if is_shield:
                hand_direction, weapon_direction = direction, perpendicular(rotate_vector(chest, Y), direction)
            else:
                weapon_direction, along = direction, dot(knuckles, direction)
                relaxed = rotate_vector(chest, (0, -.12, .18)) * np.where(np.abs(along) > .5, 1, .3)
                hand_direction = perpendicular(unit(knuckles - direction * along + relaxed), direction)
            elbow, wrist, bend = solve_limb(shoulder, grip - hand_direction * GRIP, upper, lower, pole)
            knuckles = unit(wrist - elbow)
        rest_direction = ARM_DIRECTION[side]
        rest_basis = basis(rest_direction, cross(rest_direction, Z)).T
        upper_direction, lower_direction = unit(elbow - shoulder), unit(wrist - elbow)
        upper_side = perpendicular(cross(upper_direction, -bend), upper_direction)
        rotations[side + "Arm"] = basis(upper_direction, upper_side) @ rest_basis
        rotations[side + "ForeArm"] = basis(lower_direction, perpendicular(upper_side, lower_direction)) @ rest_basis
        rotations[side + "Hand"] = basis(hand_direction, weapon_direction) @ basis(rest_direction, Z).T
        positions[side + "ForeArm"], positions[side + "Hand"] = elbow, wrist
        is_open = pose["open_hand"] if side == self.weapon_side else 0
        rotations[side + "Fingers"] = rotations[side + "Hand"] @ rotation("z", sign * 35 * is_open)
        add_position(side + "Fingers")
        return wrist + hand_direction * GRIP, weapon_direction

    # ---- Legs

    def _legs(self, pose, rotations, positions, add_position):
        for sign, side in SIDES:
            foot_values = pose[side.lower() + "_foot"]
            yaw, pitch = foot_values[..., 3], foot_values[..., 4]
            ankle_height, heading = self.bind_pose[side + "Foot"][1], rotation("y", yaw)
            ankle = foot_values[..., :3] * self.size + Y * ankle_height
            foot = heading @ rotation("x", pitch)
            ball = np.array([0, -ankle_height, .17 * self.size])  # the heel lifts around it
            ankle = ankle + np.where(pitch[..., None] > 0, rotate_vector(heading, ball) - rotate_vector(foot, ball), 0)
            hip = add_position(side + "UpLeg")
            pole = rotate_vector(rotation("y", yaw * .7), Z) + rotate_vector(rotations["Hips"], Z) * .4 + X * sign * .16
            knee, ankle, bend = solve_limb(hip, ankle, self._length(side + "UpLeg", side + "Leg"),
                                           self._length(side + "Leg", side + "Foot"), pole)

            def leg_basis(direction, ahead):
                return basis(direction, unit(cross(direction, ahead)))
            for name, start, end, next_bone in (("UpLeg", hip, knee, "Leg"), ("Leg", knee, ankle, "Foot")):
                rest_direction = unit(self.bind_pose[side + next_bone] - self.bind_pose[side + name])
                rotations[side + name] = leg_basis(unit(end - start), bend) @ leg_basis(rest_direction, Z).T
            rotations[side + "Foot"], positions[side + "Leg"], positions[side + "Foot"] = foot, knee, ankle


def local_rotations(rotations):
    """Returns the rotations relative to the parent bones, which is what clips contain."""
    return {name: rotations[name] if PARENTS[name] is None
            else rotations[PARENTS[name]].swapaxes(-1, -2) @ rotations[name] for name in BONES}
