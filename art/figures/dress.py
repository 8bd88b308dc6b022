"""Creates a character from a row of the cast, and poses it."""
import numpy as np

from figures.body import SKIN
from figures.posing import Poser
from figures.skeleton import ARM, GRIP, JOINTS, PARENTS, SIDES, Build, grip_axes
from figures.wear import Figure
from figures.weapons import make_weapon
from kit import chance
from kit.mesh import join, unit
from kit.sky import sky_share


def dressed(row, detail=1.):
    figure = Figure(Build(**row["build"]), row.get("skin", SKIN), row.get("hair", "7A4A26"), detail)
    for piece, options in row["wears"].items():
        for each in options if isinstance(options, list) else [options]:
            getattr(figure, piece)(**each)
    return figure


def figure_sky(mesh, around=None):
    """Characters turn and bend, so only near things shade them, from all sides."""
    return sky_share(mesh, around, reach=.2, lift=.03, gap=.012, from_below=True, directions=48)


def weapons_of(row):
    """Returns the weapons by hand."""
    return {side: make_weapon(**row[side.lower()]) for _, side in SIDES if side.lower() in row}


def poser_for(row, joints, hold, weapons):
    """`hold` is shield, spear, two or dual."""
    lengths = {side: float(weapon.points[..., 1].max()) for side, weapon in weapons.items()}
    return Poser(joints, "shield" if hold == "spear" else "two" if hold == "staff" else hold,
                 "Left" if row.get("is_left_handed") else "Right", lengths, row.get("second_grip", 1.))


def posed(mesh, joints, turns, places):
    """Returns the skinned mesh for these rotations of the joints."""
    matrices = np.array([turns[name] for name in JOINTS])
    at = dict(places)
    for name in JOINTS:
        if name not in at:
            at[name] = at[PARENTS[name]] + turns[PARENTS[name]] @ (joints[name] - joints[PARENTS[name]])
    offsets = np.array([at[name] - turns[name] @ joints[name] for name in JOINTS])
    blended = np.einsum("tcj,jab->tcab", mesh.bones, matrices)
    points = np.einsum("tcab,tcb->tca", blended, mesh.points) + mesh.bones @ offsets
    return mesh.but(points=points, normals=unit(np.einsum("tcab,tcb->tca", blended, mesh.normals)))


def held(weapon, side, turns, places):
    """Returns a weapon in a rotated hand."""
    axes = turns[side + "Hand"] @ grip_axes(side)
    return weapon.transform(axes, places[side + "Hand"] + turns[side + "Hand"] @ ARM[side] * GRIP)


class Model:
    """A character for pictures, which is created once and posed often."""

    def __init__(self, name, row, hold, detail=1.):
        chance.seed(name)
        self.figure, self.weapons = dressed(row, detail), weapons_of(row)
        self.mesh, self.joints = self.figure.mesh(), self.figure.joints
        self.sky = figure_sky(self.mesh)
        self.poser = poser_for(row, self.joints, hold, self.weapons)

    def posed(self, turns, places):
        """Returns the mesh with the weapons, and its share of open sky."""
        weapons = [held(weapon, side, turns, places) for side, weapon in self.weapons.items()]
        body = posed(self.mesh, self.joints, turns, places)
        return join(body, weapons), np.concatenate([self.sky, *(np.full((len(weapon), 3), .8) for weapon in weapons)])
