"""Who fights where in the pictures of arenas."""
import numpy as np

# x, z and turn in the models' space, team, hero, clip, how far into it.
LINE_UP = (
    (14.2, -12.6, 88, "own", "swordsman", "idle_active", .1),
    (17.3, -13.9, 292, "enemy", "ingvarr", "dual_block", .3),
    (18.9, -11.2, 262, "enemy", "axefighter", "shield_attack_1", .4),
    (16.5, -8.3, 80, "own", "brynhildr", "spear_attack_1", .46), (18.1, -8., 258, "enemy", "rurik", "hit_front", .25),
    (22.6, -14.4, 95, "own", "eogan", "throw", .44), (25.2, -14.4, 272, "enemy", "gunnar", "shield_block", .2),
    (24.2, -6.6, 70, "own", "witch", "invoke", .3), (26.4, -5.6, 250, "enemy", "berserk", "two_attack_3", .36),
    (27.3, -10.4, 262, "enemy", "strider", "dual_move", .3),
    (30.5, -11.6, 100, "own", "spearman", "spear_attack_1", .4),
    (32, -11.9, 280, "enemy", "stirfus", "hit_left", .3), (29.5, -6.8, 80, "own", "galvin", "two_attack_2", .42),
    (31.2, -6.4, 260, "enemy", "militiaman", "shield_block", .3))


def line_up(cast, tables):
    """With all that is needed to draw them."""
    return [dict(x=x, z=z, turn=turn, team=team, name=name, row=cast[name], hold=tables.attribute(name, "Set"),
                 clip=clip, timing=tables.clips_of(name)[clip], share=share)
            for x, z, turn, team, name, clip, share in LINE_UP]


MIDDLE, EYE, TARGET = (21, -11), (11.2, 2.6, -14.4), (21.5, .2, -10.8)  # of the line-up; heights above the ground
# Where the same fight is in each arena, and how many degrees it is turned. What tells them apart stands behind.
STAGES = dict(breendalen=(21, -11, 0), lindisfarne=(1.4, 18, 75), trollheim=(0, -7.5, 90), nemeton=(1, 18, 62),
              paris=(1.6, 18.7, 115))


class Stage:
    def __init__(self, name, ground):
        *self._place, self._turn = STAGES[name]
        self._ground = ground

    def at(self, x, z):
        angle, along, across = np.radians(self._turn), x - MIDDLE[0], z - MIDDLE[1]
        return (self._place[0] + along * np.cos(angle) - across * np.sin(angle),
                self._place[1] + along * np.sin(angle) + across * np.cos(angle))

    def put(self, fighter):
        x, z = self.at(fighter["x"], fighter["z"])
        return fighter | dict(x=x, y=self._ground(x, z), z=z, turn=fighter["turn"] - self._turn)

    def view(self):
        """Where the eye is, and at what it looks."""
        return [(x, self._ground(x, z) + up, z) for up, (x, z) in ((EYE[1], self.at(EYE[0], EYE[2])),
                                                      (TARGET[1], self.at(TARGET[0], TARGET[2])))]
