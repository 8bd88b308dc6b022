"""Creates the ragdoll of a dead character: which bones have rigid bodies, and how far each bends. The values are in the
game's space, where x points to the character's right. In the bind pose, it points to the left."""
from figures.skeleton import BONES, PARENTS

# For each body: kilograms, the bone at the other end or the radius of a ball, and the minimum and maximum angles about
# x, y and z. A positive angle about x bends the body forward, and a negative one swings an arm or a leg forward.
_ARM, _FOREARM = (3, "ForeArm", (-130, -40, -40), (50, 40, 90)), (2, "Hand", (-120, -50, -20), (0, 50, 20))
_THIGH, _SHIN = (8, "Leg", (-100, -25, -15), (25, 25, 40)), (5, "Foot", (0, 0, 0), (130, 0, 0))
BODIES = dict(
    Hips=(14, .13, None, None),
    Spine1=(24, .15, (-25, -25, -20), (45, 25, 20)),
    Head=(6, .11, (-35, -50, -30), (40, 50, 30)),
    RightArm=_ARM, RightForeArm=_FOREARM, RightUpLeg=_THIGH, RightLeg=_SHIN)
LIMB_RADII = dict(Arm=.055, ForeArm=.045, UpLeg=.08, Leg=.055)


def _mirrored(limits):
    """Converts the limits of a bone on the right side to the left side."""
    (x, y, z), (to_x, to_y, to_z) = limits
    return (x, -to_y, -to_z), (to_x, -y, -z)


def _collider(bind_pose, name, end_or_radius):
    """Returns an upright capsule around a leg, and a ball for everything else."""
    if not isinstance(end_or_radius, str):
        return dict(type="SphereCollider", Radius=end_or_radius, Center=[0, end_or_radius / 2, 0], enabled=False)
    side = name[:len(name) - len(name.removeprefix("Left").removeprefix("Right"))]  # "Left" or "Right"
    bone_vector = bind_pose[side + end_or_radius] - bind_pose[name]
    radius = LIMB_RADII[name.removeprefix(side)]
    centre = [round(float(x), 3) for x in (-bone_vector[0] / 2, bone_vector[1] / 2, bone_vector[2] / 2)]
    if "Arm" in name:
        return dict(type="SphereCollider", Radius=radius, Center=centre, enabled=False)
    return dict(type="CapsuleCollider", Radius=radius, Height=round(float(-bone_vector[1]), 3), Center=centre,
                enabled=False)


def _body(bind_pose, name):
    is_left = name.startswith("Left")
    mass, end_or_radius, lowest, highest = BODIES[name.replace("Left", "Right")]
    parts = [_collider(bind_pose, name, end_or_radius),
             dict(type="Body", Mass=mass, Drag=.3, AngularDrag=.95, IsKinematic=True, enabled=False)]
    if lowest:
        lowest, highest = _mirrored((lowest, highest)) if is_left else (lowest, highest)
        parts.append(dict(type="Joint", Lowest=list(lowest), Highest=list(highest)))
    return parts


def ragdoll(bind_pose, name="Hips"):
    """Returns the object of this bone with those of the bones below it, or None if none of them has a body. Bones
    without a body follow the one above."""
    has_body = name.replace("Left", "Right") in BODIES
    children = [ragdoll(bind_pose, bone) for bone in BONES if PARENTS[bone] == name]
    children = [bone for bone in children if bone]
    if not has_body and not children:
        return None
    return dict(name=name, **(dict(layer="Ragdoll", components=_body(bind_pose, name)) if has_body else {}),
                **(dict(children=children) if children else {}))
