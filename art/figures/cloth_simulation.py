"""Simulates cloaks behind the body and beards in front of it: damped chains of points, with wind from the direction of
movement."""
from math import sqrt

import numpy as np

from figures.posing import rotate_vector, rotation_between
from figures.skeleton import PARENTS, Y, Z

# For each chain: its bones, where the last bone ends relative to its start, the stiffness, and the fraction of the
# velocity that each substep keeps.
CHAINS = ((("Cloak1", "Cloak2", "Cloak3"), (0, -.34, -.02), .10, .90), (("Beard",), (0, -.22, .03), .32, .80))
SUBSTEPS = 3


def simulate_chains(poser, rotations, positions, travel, is_loop, frames_per_second):
    """Adds the rotations of the chains' bones. `travel` is how far the character has moved forward at each frame."""
    for names, end, stiffness, damping in CHAINS:
        _Chain(poser, names, end, stiffness, damping).run(rotations, positions, travel, is_loop, frames_per_second)


class _Chain:
    def __init__(self, poser, names, end, stiffness, damping):
        self.names, self.stiffness, self.damping = names, stiffness * .35, damping
        positions = [poser.bind_pose[name] for name in names]
        self.rest_positions = np.array([*positions, positions[-1] + np.array(end) * poser.size])
        self.lengths = np.linalg.norm(np.diff(self.rest_positions, axis=0), axis=1)
        self.base, self.is_cloak, self.bind_pose = PARENTS[names[0]], len(names) > 1, poser.bind_pose

    def run(self, rotations, positions, travel, is_loop, frames_per_second):
        """Simulates loops four times, and keeps the last round. Other clips start at rest."""
        count = len(travel)
        wind_speeds = np.clip(np.gradient(travel) * frames_per_second, -1, 5)
        base, hips = rotations[self.base], rotations["Hips"]
        ahead = travel[:, None] * Z

        def follow_bone(bone, point):
            return positions[bone] + rotate_vector(rotations[bone], point - self.bind_pose[bone]) + ahead
        # How much each point follows the hips instead of the bone that holds the chain.
        hip_weights = (0, .35, .9, 1) if self.is_cloak else (0, 0)
        rest_positions = np.stack([follow_bone(self.base, point) * (1 - weight) + follow_bone("Hips", point) * weight
                                   for point, weight in zip(self.rest_positions, hip_weights)], 1)
        # The target of each point: partly its rest position, partly straight below the chain's first point.
        upright = .60 * np.clip(base[:, 1, 1] * 1.6 - .3, 0, 1)[:, None, None]
        link_direction = rotate_vector(base, Z * (-.10 if self.is_cloak else .02)) - Y
        hanging = np.concatenate([[0], np.cumsum(self.lengths)])[:, None] * link_direction[:, None]
        wind = np.arange(len(hip_weights))[:, None] * Z * .05 * wind_speeds[:, None, None]
        targets = rest_positions * (1 - upright) + hanging * upright - wind

        steps = [(i, lap) for lap in range(4) for i in range(count - 1)] if is_loop else \
            [(0, 0)] * 25 + [(i, 0) for i in range(count)]
        lap_distance = float(travel[-1] - travel[0])
        body_rotations = [[body[i].tolist() for body in (base, hips, hips)] for i in range(count)]
        rows = list(zip(rest_positions.tolist(), targets.tolist(), upright.ravel().tolist(), body_rotations))
        points, velocities = rest_positions[0].tolist(), [[0., 0., 0.] for _ in hip_weights]
        chain = np.empty_like(rest_positions)
        for i, lap in steps:
            offset = lap * lap_distance if is_loop else 0.
            self._step(*rows[i], points, velocities, offset)
            chain[i] = points
        if is_loop:
            chain[-1] = chain[0] + ahead[-1] - ahead[0]
        for j, name in enumerate(self.names):
            rest_direction = rotate_vector(base, self.rest_positions[j + 1] - self.rest_positions[j])
            rotations[name] = rotation_between(rest_direction, chain[:, j + 1] - chain[:, j]) @ base

    def _step(self, rest_positions, targets, upright, body_rotations, points, velocities, offset):
        """Moves the points by a frame. Uses plain numbers, since numpy takes five times as long for single vectors.
        `offset` is how far previous rounds have moved the character forward."""
        start, (x, y, z) = points[0], rest_positions[0]
        for substep in range(1, SUBSTEPS + 1):
            t = substep / SUBSTEPS
            points[0] = root = [start[0] + (x - start[0]) * t, start[1] + (y - start[1]) * t,
                                start[2] + (z + offset - start[2]) * t]
            previous = root
            for j in range(1, len(points)):
                point, velocity, target = points[j], velocities[j], targets[j]
                vector = [0., 0., 0.]
                for k in range(3):
                    pull = target[k] + root[k] * upright - point[k]
                    if k == 2:  # `root` already includes the offset, but the rest position doesn't
                        pull += offset * (1 - upright)
                    velocity[k] = velocity[k] * self.damping + pull * self.stiffness
                    vector[k] = point[k] + velocity[k] - previous[k]
                scale = self.lengths[j - 1] / (sqrt(vector[0] ** 2 + vector[1] ** 2 + vector[2] ** 2) + 1e-12)
                vector = [previous[k] + vector[k] * scale for k in range(3)]
                previous = self._outside_body(vector, rest_positions[j], body_rotations[j - 1], offset)
                velocities[j] = [(previous[k] - point[k]) * .97 for k in range(3)]
                points[j] = previous

    def _outside_body(self, point, rest_position, body_rotation, offset):
        """Keeps the point out of the back, the chest and the ground."""
        offset_from_rest = (point[0] - rest_position[0], point[1] - rest_position[1],
                            point[2] - rest_position[2] - offset)
        x, y, z = (body_rotation[0][k] * offset_from_rest[0] + body_rotation[1][k] * offset_from_rest[1] +
                   body_rotation[2][k] * offset_from_rest[2] for k in range(3))
        x, z = min(max(x, -.16), .16), min(z, .02) if self.is_cloak else max(z, -.01)
        result = [rest_position[k] + body_rotation[k][0] * x + body_rotation[k][1] * y + body_rotation[k][2] * z
                  for k in range(3)]
        return [result[0], max(result[1], .06), result[2] + offset]
