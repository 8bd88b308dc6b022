"""The skeleton that all characters share, and the positions of its bones in each character's bind pose. There, all
bones have the world's axes, and the arms point 50 degrees below the horizontal."""
import dataclasses

import numpy as np

from kit.mesh import cross, rotation

X, Y, Z = np.eye(3)
SIDES = ((1, "Left"), (-1, "Right"))  # the character's left is at +x

PARENTS = dict(
    Hips=None, Spine="Hips", Spine1="Spine", Neck="Spine1", Head="Neck",
    **{side + name: (side + parent if parent != "Spine1" and parent != "Hips" else parent) for _, side in SIDES
       for name, parent in (("Shoulder", "Spine1"), ("Arm", "Shoulder"), ("ForeArm", "Arm"), ("Hand", "ForeArm"),
                            ("Fingers", "Hand"), ("UpLeg", "Hips"), ("Leg", "UpLeg"), ("Foot", "Leg"))},
    Cloak1="Spine1", Cloak2="Cloak1", Cloak3="Cloak2", Beard="Head")
BONES = list(PARENTS)

ARM_DIRECTION = {side: np.array([sign * .643, -.766, 0]) for sign, side in SIDES}  # in the bind pose
GRIP = .075  # metres from the wrist to the middle of the fist


@dataclasses.dataclass
class Build:
    """Factors for the size and proportions of a body."""
    height: float = 1.
    bulk: float = 1.
    shoulders: float = 1.
    legs: float = 1.
    arms: float = 1.
    arm_girth: float = 1.
    thighs: float = .86
    head: float = 1.1
    is_woman: bool = False

    def bind_pose(self):
        """Returns the position of each bone in metres."""
        legs = .89 * self.legs  # a factor for the heights of the hips and knees
        hips = .90 * legs
        positions = dict(Hips=(0, hips, 0), Spine=(0, hips + .10, 0), Spine1=(0, hips + .25, 0),
                         Neck=(0, hips + .49, -.012), Head=(0, hips + .55, .005),
                         Cloak1=(0, hips + .44, -.15), Cloak2=(0, hips + .10, -.19), Cloak3=(0, hips - .26, -.21),
                         Beard=(0, hips + .57, .13))
        for sign, side in SIDES:
            shoulder = np.array([sign * .215 * self.shoulders, hips + .425, -.005])
            elbow = shoulder + ARM_DIRECTION[side] * .27 * self.arms
            wrist = elbow + ARM_DIRECTION[side] * .245 * self.arms
            positions |= {side + "Shoulder": (sign * .06, hips + .42, 0), side + "Arm": shoulder,
                          side + "ForeArm": elbow,
                          side + "Hand": wrist, side + "Fingers": wrist + ARM_DIRECTION[side] * .05,
                          side + "UpLeg": (sign * .105, hips - .04, 0), side + "Leg": (sign * .118, .47 * legs, .008),
                          side + "Foot": (sign * .128, .095, -.012)}
        return {name: np.array(positions[name], float) * self.height for name in BONES}


def grip_axes(side):
    """Returns the axes of a weapon in the bind pose: y along the blade, z towards the knuckles."""
    return np.c_[cross(Z, ARM_DIRECTION[side]), Z, ARM_DIRECTION[side]]


def rotation_from_euler(angles):
    """Returns the rotation matrix for yaw, pitch and roll in degrees: to the left, forward, and to the right."""
    yaw, pitch, roll = np.moveaxis(angles, -1, 0)
    return rotation("y", yaw) @ rotation("x", pitch) @ rotation("z", roll)
