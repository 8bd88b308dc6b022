"""Simulates cloaks and beards as damped chains behind the body, with wind from the direction of movement."""
from math import sqrt

import numpy as np

from figures.posing import between, swung
from figures.skeleton import PARENTS, Y, Z

# Joints, the end of the last joint, stiffness, and the share of the speed that remains.
CHAINS = ((("Cloak1", "Cloak2", "Cloak3"), (0, -.34, -.02), .10, .90), (("Beard",), (0, -.22, .03), .32, .80))
SUBSTEPS = 3


def follow(poser, turns, places, travel, is_loop, frames_per_second):
    """Rotates the joints of the chains. `travel` is how far the character has moved forward at each frame."""
    for names, end, stiffness, damping in CHAINS:
        _Chain(poser, names, end, stiffness, damping).run(turns, places, travel, is_loop, frames_per_second)


class _Chain:
    def __init__(self, poser, names, end, stiffness, damping):
        self.names, self.stiffness, self.damping = names, stiffness * .35, damping
        rest = [poser.places[name] for name in names]
        self.rest = np.array([*rest, rest[-1] + np.array(end) * poser.size])
        self.lengths = np.linalg.norm(np.diff(self.rest, axis=0), axis=1)
        self.base, self.is_cloak, self.bind = PARENTS[names[0]], len(names) > 1, poser.places

    def run(self, turns, places, travel, is_loop, frames_per_second):
        """Simulates loops four times, and keeps the last round. Other clips start at rest."""
        count = len(travel)
        winds = np.clip(np.gradient(travel) * frames_per_second, -1, 5)
        chest, hips = turns[self.base], turns["Hips"]
        ahead = travel[:, None] * Z

        def carried(joint, point):
            return places[joint] + swung(turns[joint], point - self.bind[joint]) + ahead
        shares = (0, .35, .9, 1) if self.is_cloak else (0, 0)  # how much each point follows the hips
        rest = np.stack([carried(self.base, point) * (1 - share) + carried("Hips", point) * share
                         for point, share in zip(self.rest, shares)], 1)
        # The target of each point: partly its position in the bind pose, partly straight below the first one.
        upright = .60 * np.clip(chest[:, 1, 1] * 1.6 - .3, 0, 1)[:, None, None]
        link = swung(chest, Z * (-.10 if self.is_cloak else .02)) - Y
        below = np.concatenate([[0], np.cumsum(self.lengths)])[:, None] * link[:, None]
        wind = np.arange(len(shares))[:, None] * Z * .05 * winds[:, None, None]
        targets = rest * (1 - upright) + below * upright - wind

        steps = [(i, round_) for round_ in range(4) for i in range(count - 1)] if is_loop else \
            [(0, 0)] * 25 + [(i, 0) for i in range(count)]
        round_distance = float(travel[-1] - travel[0])
        bodies = [[body[i].tolist() for body in (chest, hips, hips)] for i in range(count)]
        rows = list(zip(rest.tolist(), targets.tolist(), upright.ravel().tolist(), bodies))
        points, speeds = rest[0].tolist(), [[0., 0., 0.] for _ in shares]
        chain = np.empty_like(rest)
        for i, round_ in steps:
            offset = round_ * round_distance if is_loop else 0.
            self._step(*rows[i], points, speeds, offset)
            chain[i] = points
        if is_loop:
            chain[-1] = chain[0] + ahead[-1] - ahead[0]
        for j, name in enumerate(self.names):
            turns[name] = between(swung(chest, self.rest[j + 1] - self.rest[j]), chain[:, j + 1] - chain[:, j]) @ chest

    def _step(self, rest, targets, upright, bodies, points, speeds, offset):
        """Moves the points by a frame. Uses plain numbers, since numpy takes five times as long for single vectors.
        `offset` is how far previous rounds have moved the character forward."""
        start, (x, y, z) = points[0], rest[0]
        for substep in range(1, SUBSTEPS + 1):
            share = substep / SUBSTEPS
            points[0] = root = [start[0] + (x - start[0]) * share, start[1] + (y - start[1]) * share,
                                start[2] + (z + offset - start[2]) * share]
            before = root
            for j in range(1, len(points)):
                point, speed, aim = points[j], speeds[j], targets[j]
                moved = [0., 0., 0.]
                for k in range(3):
                    pull = aim[k] + root[k] * upright - point[k]
                    if k == 2:
                        pull += offset * (1 - upright)
                    speed[k] = speed[k] * self.damping + pull * self.stiffness
                    moved[k] = point[k] + speed[k] - before[k]
                longer = self.lengths[j - 1] / (sqrt(moved[0] ** 2 + moved[1] ** 2 + moved[2] ** 2) + 1e-12)
                moved = [before[k] + moved[k] * longer for k in range(3)]
                before = self._outside_body(moved, rest[j], bodies[j - 1], offset)
                speeds[j] = [(before[k] - point[k]) * .97 for k in range(3)]
                points[j] = before

    def _outside_body(self, point, rest, body, offset):
        """Keeps the point out of the back, the chest and the ground."""
        beside = point[0] - rest[0], point[1] - rest[1], point[2] - rest[2] - offset
        x, y, z = (body[0][k] * beside[0] + body[1][k] * beside[1] + body[2][k] * beside[2] for k in range(3))
        x, z = min(max(x, -.16), .16), min(z, .02) if self.is_cloak else max(z, -.01)
        kept = [rest[k] + body[k][0] * x + body[k][1] * y + body[k][2] * z for k in range(3)]
        return [kept[0], max(kept[1], .06), kept[2] + offset]
