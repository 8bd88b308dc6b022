"""The ragdoll of a dead character: which joints have rigid bodies, and how far each bends. The values are in the game's
space, where x points to the character's right."""
from figures.skeleton import JOINTS, PARENTS

# For each body: kilograms, the joint at the other end or the radius of a ball, and the minimum and maximum angles about
# x, y and z. A positive angle about x bends the body forward, and a negative one swings an arm or a leg forward.
_ARM, _FOREARM = (3, "ForeArm", (-130, -40, -40), (50, 40, 90)), (2, "Hand", (-120, -50, -20), (0, 50, 20))
_THIGH, _SHIN = (8, "Leg", (-100, -25, -15), (25, 25, 40)), (5, "Foot", (0, 0, 0), (130, 0, 0))
BONES = dict(
    Hips=(14, .13, None, None),
    Spine1=(24, .15, (-25, -25, -20), (45, 25, 20)),
    Head=(6, .11, (-35, -50, -30), (40, 50, 30)),
    RightArm=_ARM, RightForeArm=_FOREARM, RightUpLeg=_THIGH, RightLeg=_SHIN)
THICKNESS = dict(Arm=.055, ForeArm=.045, UpLeg=.08, Leg=.055)


def _mirrored(limits):
    """Returns the values for the left side."""
    (x, y, z), (to_x, to_y, to_z) = limits
    return (x, -to_y, -to_z), (to_x, -y, -z)


def _collider(joints, name, size):
    """Returns an upright capsule around a leg, and a ball for everything else."""
    if not isinstance(size, str):
        return dict(type="SphereCollider", Radius=size, Center=[0, size / 2, 0], enabled=False)
    side = name[:len(name) - len(name.removeprefix("Left").removeprefix("Right"))]
    way = joints[side + size] - joints[name]
    radius = THICKNESS[name.removeprefix(side)]
    centre = [round(float(x), 3) for x in (-way[0] / 2, way[1] / 2, way[2] / 2)]
    if "Arm" in name:
        return dict(type="SphereCollider", Radius=radius, Center=centre, enabled=False)
    return dict(type="CapsuleCollider", Radius=radius, Height=round(float(-way[1]), 3), Center=centre, enabled=False)


def _body(joints, name):
    is_left = name.startswith("Left")
    mass, size, lowest, highest = BONES[name.replace("Left", "Right")]
    parts = [_collider(joints, name, size),
             dict(type="Body", Mass=mass, Drag=.3, AngularDrag=.95, IsKinematic=True, enabled=False)]
    if lowest:
        lowest, highest = _mirrored((lowest, highest)) if is_left else (lowest, highest)
        parts.append(dict(type="Joint", Lowest=list(lowest), Highest=list(highest)))
    return parts


def ragdoll(joints, name="Hips"):
    """Returns the objects of this joint and all below it. Most have no body of their own, and follow the joint
    above."""
    has_body = name.replace("Left", "Right") in BONES
    below = [ragdoll(joints, joint) for joint in JOINTS if PARENTS[joint] == name]
    below = [joint for joint in below if joint]
    if not has_body and not below:
        return None
    return dict(name=name, **(dict(layer="Ragdoll", components=_body(joints, name)) if has_body else {}),
                **(dict(children=below) if below else {}))
