"""Cloak and beard hang as damped chains behind the body, with wind from the way that it goes."""
import numpy as np

from figures.posing import between
from figures.skeleton import PARENTS, Y, Z
from figures.vectors import limited, unit

# Joints, the last one's end, stiffness, share of the speed that stays.
CHAINS = ((("Cloak1", "Cloak2", "Cloak3"), (0, -.34, -.02), .10, .90), (("Beard",), (0, -.22, .03), .32, .80))
SUBSTEPS = 3


def follow(poser, frames, travel, is_loop, frames_per_second):
    """Changes the turns of the chains in `frames`. `travel` is how far forward the fighter has come at each."""
    for names, end, stiffness, damping in CHAINS:
        _Chain(poser, names, end, stiffness, damping).run(frames, travel, is_loop, frames_per_second)


class _Chain:
    def __init__(self, poser, names, end, stiffness, damping):
        self.poser, self.names, self.stiffness, self.damping = poser, names, stiffness, damping
        rest = [poser.places[name] for name in names]
        self.rest = np.array([*rest, rest[-1] + np.array(end) * poser.size])
        self.lengths = np.linalg.norm(np.diff(self.rest, axis=0), axis=1)
        self.base, self.is_cloak = PARENTS[names[0]], len(names) > 1
        self.points = self.speeds = None

    def run(self, frames, travel, is_loop, frames_per_second):
        """Loops run four times, and the last round is kept; others begin at rest."""
        count = len(frames)
        winds = np.clip(np.gradient(travel) * frames_per_second, -1, 5) if count > 1 else np.zeros(count)
        steps = [(i, round_) for round_ in range(4) for i in range(count - 1)] if is_loop else \
            [(0, 0)] * 25 + [(i, 0) for i in range(count)]
        a_round = travel[-1] - travel[0]
        for i, round_ in steps:
            self._step(frames[i], travel[i] + (round_ * a_round if is_loop else 0), winds[i])
            turns = frames[i][0]
            chest = turns[self.base]
            for j, name in enumerate(self.names):
                turns[name] = between(chest @ (self.rest[j + 1] - self.rest[j]),
                                      self.points[j + 1] - self.points[j]) @ chest
        if is_loop:
            for name in self.names:
                frames[-1][0][name] = frames[0][0][name]

    def _step(self, frame, come, wind):
        turns, places = frame
        chest, hips = turns[self.base], turns["Hips"]
        ahead = np.array([0, 0, come])
        shares = (0, .35, .9, 1) if self.is_cloak else (0, 0)  # how much each point hangs from the hips
        rest = [(places[self.base] + chest @ (point - self.poser.places[self.base])) * (1 - share) +
                (places["Hips"] + hips @ (point - self.poser.places["Hips"])) * share + ahead
                for point, share in zip(self.rest, shares)]
        root = places[self.base] + chest @ (self.rest[0] - self.poser.places[self.base]) + ahead
        if self.points is None:
            self.points, self.speeds = [point.copy() for point in rest], [np.zeros(3) for _ in rest]
        upright = .60 * limited(chest[1, 1] * 1.6 - .3, 0, 1)
        start = self.points[0]
        for substep in range(SUBSTEPS):
            self.points[0] = hanging = start + (root - start) * (substep + 1) / SUBSTEPS
            for j in range(1, len(self.points)):
                length = self.lengths[j - 1]
                hanging = hanging - Y * length + chest @ (Z * (-.10 if self.is_cloak else .02)) * length
                target = rest[j] * (1 - upright) + hanging * upright - Z * wind * .05 * j
                self.speeds[j] = self.speeds[j] * self.damping + (target - self.points[j]) * self.stiffness * .35
                link = self.points[j] + self.speeds[j] - self.points[j - 1]
                moved = self.points[j - 1] + unit(link) * length
                moved = self._outside_body(moved, rest[j], chest if j < 2 else hips)
                self.speeds[j], self.points[j] = (moved - self.points[j]) * .97, moved

    def _outside_body(self, point, rest, body):
        """Never through the back, the chest or the ground."""
        x, y, z = body.T @ (point - rest)
        z = min(z, .02) if self.is_cloak else max(z, -.01)
        kept = rest + body @ np.array([limited(x, -.16, .16), y, z])
        kept[1] = max(kept[1], .06)
        return kept
