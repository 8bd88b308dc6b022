"""Creates a character from its row in the cast, and poses it."""
import numpy as np

from figures.body import SKIN
from figures.clothes import Figure
from figures.posing import Poser
from figures.skeleton import ARM_DIRECTION, BONES, GRIP, PARENTS, SIDES, Build, grip_axes
from figures.weapons import make_weapon
from kit import rng
from kit.mesh import join, unit
from kit.occlusion import ambient_occlusion


def create_figure(row, detail=1.):
    """`row` is described in heroes.py."""
    figure = Figure(Build(**row["build"]), row.get("skin", SKIN), row.get("hair", "7A4A26"), detail)
    for piece, options in row["wears"].items():
        for arguments in options if isinstance(options, list) else [options]:
            getattr(figure, piece)(**arguments)
    return figure


def figure_ao(mesh, blockers=None):
    """Returns the ambient occlusion of a character. Characters turn and bend, so only near things shade them, from all
    sides."""
    return ambient_occlusion(mesh, blockers, reach=.2, lift=.03, gap=.012, from_below=True, directions=48)


def create_weapons(row):
    """Returns a dictionary of the weapons. Its keys are the hands that hold them: "Left" and "Right"."""
    return {side: make_weapon(**row[side.lower()]) for _, side in SIDES if side.lower() in row}


def create_poser(row, bind_pose, hold, weapons):
    """`hold` is how the weapons are held: shield, spear (with a shield, too), two (a weapon for both hands), staff
    (likewise) or dual (a weapon in each hand)."""
    lengths = {side: float(weapon.points[..., 1].max()) for side, weapon in weapons.items()}
    return Poser(bind_pose, "shield" if hold == "spear" else "two" if hold == "staff" else hold,
                 "Left" if row.get("is_left_handed") else "Right", lengths, row.get("second_grip", 1.))


def apply_pose(mesh, bind_pose, rotations, positions):
    """Returns the skinned mesh for these rotations and positions of the bones."""
    matrices = np.array([rotations[name] for name in BONES])
    all_positions = dict(positions)
    for name in BONES:
        if name not in all_positions:
            parent = PARENTS[name]
            all_positions[name] = all_positions[parent] + rotations[parent] @ (bind_pose[name] - bind_pose[parent])
    offsets = np.array([all_positions[name] - rotations[name] @ bind_pose[name] for name in BONES])
    blended_rotations = np.einsum("tcj,jab->tcab", mesh.weights, matrices)
    points = np.einsum("tcab,tcb->tca", blended_rotations, mesh.points) + mesh.weights @ offsets
    return mesh.replace(points=points, normals=unit(np.einsum("tcab,tcb->tca", blended_rotations, mesh.normals)))


def weapon_in_hand(weapon, side, rotations, positions):
    """Moves and rotates a weapon with the hand."""
    axes = rotations[side + "Hand"] @ grip_axes(side)
    return weapon.transform(axes, positions[side + "Hand"] + rotations[side + "Hand"] @ ARM_DIRECTION[side] * GRIP)


class Model:
    """A character for pictures, which is created once and posed often."""

    def __init__(self, name, row, hold, detail=1.):
        rng.seed(name)
        self.figure, self.weapons = create_figure(row, detail), create_weapons(row)
        self.mesh, self.bind_pose = self.figure.mesh(), self.figure.bind_pose
        self.ao = figure_ao(self.mesh)
        self.poser = create_poser(row, self.bind_pose, hold, self.weapons)

    def pose(self, rotations, positions):
        """Returns the mesh with the weapons, and its ambient occlusion."""
        weapons = [weapon_in_hand(weapon, side, rotations, positions) for side, weapon in self.weapons.items()]
        body = apply_pose(self.mesh, self.bind_pose, rotations, positions)
        return join(body, weapons), np.concatenate([self.ao, *(np.full((len(weapon), 3), .8) for weapon in weapons)])
