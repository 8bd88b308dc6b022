"""All clips of a character, starting from the character's own stance: those with keys, and those that are made of steps
and other clips."""
import dataclasses

import numpy as np

from figures.motion import FEET, HOME, Gait, Motion, keyed, mirrored, turning_into, walking
from figures.motion_keys import KEYS, STANCES

# How weapons are carried while running, as changes to the stance.
CARRIES = dict(
    shield=dict(right=(-.36, -.02, .08), right_way=(-.1, .45, 1), left=(.17, .04, .33), left_way=(.12, .1, 1)),
    spear=dict(right=(-.36, -.08, .10), right_way=(0, .25, 1), left=(.17, .04, .33), left_way=(.12, .1, 1)),
    two=dict(right=(-.30, -.17, .16), right_way=(-.45, .30, -.85)),
    dual=dict(right=(-.42, -.05, -.06), right_way=(-.55, -.15, -.8), left=(.42, -.05, -.06), left_way=(.55, -.15, -.8)),
    torch=dict(right=(-.32, .16, .26), right_way=(-.1, 1, .1)))
RUNS = dict(shield=dict(), spear=dict(), torch=dict(), two=dict(bob=.045, lean=29, sway=.014, swing=1., low=-.075),
            dual=dict(bob=.036, lean=35, low=-.085))
WALK = dict(lift=.10, down=.58, bob=.016, lean=5, sway=.028, swing=.8, low=-.03, back=-.02)
SIDESTEP = dict(lift=.09, down=.50, bob=.022, lean=8, sway=0, swing=.25, low=-.10)

# Relaxed stances, for the village and the hiring screen.
EASE = dict(hips=(-.02, -.015, 0), hips_turn=(-8, 0, 0), chest=(4, -4, 0), head=(8, -3, 0),
            left_foot=(.17, 0, .06, 22, 0),
            right_foot=(-.15, 0, -.05, -22, 0))
AT_EASE = dict(
    shield=dict(right=(-.30, -.07, .24), right_way=(-.22, .72, -.62), left=(.40, -.16, .12), left_way=(1, .02, .55)),
    spear=dict(right=(-.40, -.02, .22), right_way=(-.03, 1, .03), left=(.40, -.16, .12), left_way=(1, .02, .55)),
    two=dict(right=(-.24, -.06, .24), right_way=(-.30, .80, -.42), slide=-.30),
    staff=dict(right=(-.36, -.02, .26), right_way=(-.05, 1, .04), is_free=1, left=(.30, -.20, .10), left_way=(0, 0, 1),
               left_elbow=(1, .1, -.4)),
    dual=dict(right=(-.34, -.26, .14), right_way=(-.30, -.55, .75), left=(.34, -.26, .14), left_way=(.30, -.55, .75)))

WHIRL = dict(hips=(0, -.16, 0), hips_turn=(0, 4, 0), chest=(0, -6, 0), head=(0, 4, 0), right=(-.06, .02, .44),
             right_way=(-.25, .02, 1))
RAM = dict(left=(.08, .12, .42), left_way=(.12, .05, 1), right=(-.38, -.02, -.06), right_way=(-.1, .4, 1))


def _with(pose, values):
    return pose | {name: np.array(value, float) for name, value in values.items()}


@dataclasses.dataclass
class Repertoire:
    """`hold` is shield, spear, two or dual. `style` is the relaxed stance. `size` is the height relative to the common
    one."""
    hold: str
    style: str
    size: float = 1.

    @property
    def kick(self):
        """Characters with a staff wear a long robe, or don't run fast."""
        return .42 if self.style == "staff" else 1.

    def motion(self, name, length, travel):
        """`travel` returns how far the character has moved at a time, forward and to the left."""
        base = STANCES[self.hold]
        if name.startswith("torch_"):
            base = self._with_torch(base)
        if name in KEYS:
            keys = KEYS[name]
            if abs(keys[-1][0] - length) > .001:
                raise ValueError(f"{name} lasts {length} s, and its keys {keys[-1][0]} s.")
            is_loop = name.endswith(("_idle", "_block", "stun")) and name != "hit_block"
            return keyed(base, keys, length, is_loop, travel)
        if name.endswith("_move"):
            return self._run(base, name.removesuffix("_move"), length, travel)
        if not hasattr(self, "_" + name):
            raise ValueError(f"{name} has no keys in art/figures/motion_keys.py.")
        return getattr(self, "_" + name)(base, length, travel)

    def _with_torch(self, base):
        free = dict(is_free=1., left=(.26, -.06, .26), left_way=(0, .3, 1)) if self.hold == "two" else {}
        return _with(base, dict(right=(-.30, .12, .30), right_way=(-.10, 1, .22), **free))

    def _gait(self, travel, length, kind, sideways=0):
        way = abs(travel(length)[1 if sideways else 0]) / self.size
        return Gait(length, way, **kind, kick=self.kick)

    def _run(self, base, carry, length, travel, **more):
        return walking(_with(base, CARRIES[carry]), self._gait(travel, length, RUNS[carry] | more))

    def _running(self, base, seconds=.6):
        """At 4 metres per second, as a function of the time."""
        gait = Gait(seconds, 4 * seconds / self.size, **RUNS[self.hold], kick=self.kick)
        carrying = _with(base, CARRIES[self.hold])
        return lambda time: gait.pose(carrying, time)

    def _standing(self, pose, length, travel, is_before):
        """The feet stay where they were before the movement, or where they will be after it."""
        def at(time):
            forward, left = travel(time) - (0 if is_before else travel(length))
            return pose | {foot: pose[foot] - [left, 0, forward, 0, 0] for foot in FEET}
        return at

    # ---- Running

    def _move_fast(self, base, length, travel):
        return self._run(base, self.hold, length, travel, lean=34, lift=.34)

    def _move_active(self, base, length, travel):
        """Two rounds of a run with a raised weapon, towards the enemy."""
        run = self._running(base, length / 2)
        raised = dict(right=(-.30, .50, .10), right_way=(-.1, 1, .1), head=(0, -8, 0))
        return turning_into(run, lambda time: _with(run(time), raised), length, .05, .3)

    def _move_start(self, base, length, travel):
        run = self._running(base)
        return turning_into(self._standing(base, length, travel, True), lambda time: run(time - length), length)

    def _stop(self, base, length, travel, phase):
        run = self._running(base)
        braking = _with(base, dict(hips=(0, -.16, -.06), chest=(0, -4, 0)))
        slower = turning_into(lambda time: run(time + phase * .6), self._standing(braking, length, travel, False),
                              length, 0, .6)
        return turning_into(slower.at, self._standing(base, length, travel, False), length, .6)

    def _move_stop_l(self, base, length, travel):
        return self._stop(base, length, travel, 0)

    def _move_stop_r(self, base, length, travel):
        return self._stop(base, length, travel, .5)

    def _sidestep(self, base, left, seconds=.56, way=1.2):
        gait = Gait(seconds, way / self.size, **SIDESTEP)
        return lambda time: gait.pose(base, time, left)

    def _strafe_left(self, base, length, travel):
        return Motion(self._sidestep(base, 1), length, True)

    def _strafe_right(self, base, length, travel):
        return Motion(self._sidestep(base, -1), length, True)

    def _strafe_start(self, base, length, travel):
        side = self._sidestep(base, np.sign(travel(length)[1]))
        return turning_into(self._standing(base, length, travel, True), lambda time: side(time - length), length)

    def _strafe_stop(self, base, length, travel):
        side = self._sidestep(base, np.sign(travel(length)[1]))
        return turning_into(side, self._standing(base, length, travel, False), length)

    _strafe_left_start = _strafe_right_start = _strafe_start
    _strafe_left_stop = _strafe_right_stop = _strafe_stop

    # ---- Houses

    def _walk_out(self, base, length, travel, seconds, way, kind, end):
        gait = Gait(seconds, way / self.size, **kind)
        carrying = _with(base, CARRIES[self.hold])
        return turning_into(lambda time: gait.pose(carrying, time), self._standing(end, length, travel, False), length,
                            seconds * .7 / length, min(1, seconds * 1.1 / length))

    def _robbery_out_1(self, base, length, travel):
        return self._walk_out(base, length, travel, 1., 1.4, WALK, base)

    def _robbery_out_2(self, base, length, travel):
        return self._walk_out(base, length, travel, .7, 1.6, RUNS[self.hold], base)

    def _robbery_out_3(self, base, length, travel):
        """The character shows the loot."""
        proud = _with(base, dict(hips=(0, -.03, 0), chest=(0, -14, 0), head=(0, -16, 0), right=(-.36, .56, .08),
                                 right_way=(-.1, 1, 0)))
        out = self._walk_out(base, length, travel, 1., 1.4, WALK, proud)
        return turning_into(out.at, self._standing(base, length, travel, False), length, .8)

    # ---- Standing and getting hit

    def _idle_active(self, base, length, travel):
        ease = _with(base, EASE | AT_EASE[self.style])
        return keyed(ease, ((.7, "smooth", dict(hips=(-.035, -.03, 0), chest=(10, -1, 0), head=(26, 0, 2))),
                            (1.3, "smooth", dict(hips=(.01, -.02, 0), hips_turn=(-2, 0, 0), chest=(-4, -4, 0),
                                                 head=(-24, -2, -2))),
                            (1.8, "smooth", dict(hips=(.0, -.03, 0), chest=(0, 2, 0), head=(-4, 6, 0))),
                            (length, "smooth", HOME)), length)

    def _hit(self, base, length, travel, left, forward):
        """The hit throws the body, the head follows late, and one foot takes the weight."""
        foot = "right_foot" if left < 0 or forward < 0 else "left_foot"
        twist = 14 * (left or .6)

        def lean(share, yaw=0.):
            return np.array([yaw, 28 * forward * share, -28 * left * share])
        come = np.array([.18 * left, 0, .18 * forward, 0, 0])
        keys = ((.08, "out", dict(hips=(.15 * left, -.09, .14 * forward), chest=lean(1, twist),
                                  head=lean(1.1, twist * 1.5),
                                  hips_turn=base["hips_turn"] + [twist, 10 * forward, -10 * left],
                                  right=base["right"] + [-.06, .10, -.10], left=base["left"] + [.12, .06, -.10])),
                (.22, "out", dict(hips=(.12 * left, -.19, .10 * forward), chest=lean(.3, twist * .6) + [0, 10, 0],
                                  head=lean(-.4) + [0, 10, 0], **{foot: base[foot] + come * 1.3})),
                (.36, "smooth", dict(chest=(2, 16, 0), head=(0, 10, 0))), (length, "smooth", HOME))
        return keyed(base, keys, length, travel=travel)

    def _hit_front(self, base, length, travel):
        return self._hit(base, length, travel, 0, -1)

    def _hit_back(self, base, length, travel):
        return self._hit(base, length, travel, 0, 1)

    def _hit_left(self, base, length, travel):
        return self._hit(base, length, travel, -1, 0)

    def _hit_right(self, base, length, travel):
        return self._hit(base, length, travel, 1, 0)

    def _hit_block(self, base, length, travel):
        """The shield gives way a little."""
        cover = KEYS[self.hold + "_block"][0][2]
        chest = np.array(cover["chest"], float)
        keys = ((0, "smooth", cover),
                (.07, "out", dict(hips=(0, -.19, -.16), chest=chest + [-10, -18, 4], head=(0, 12, 0),
                                  left=np.array(cover.get("left", base["left"])) + [.02, -.04, -.14],
                                  right=np.array(cover["right"]) + [0, -.04, -.08])),
                (.2, "out", dict(hips=(0, -.20, -.18), right_foot=base["right_foot"] - [.01, 0, .25, 0, 0])),
                (length, "smooth", HOME))
        return keyed(base, keys, length, travel=travel)

    # ---- Abilities in parts

    def _spin_start(self, base, length, travel):
        return keyed(base, ((.26, "out",
                             dict(hips=(.03, -.18, 0), chest=(38, 8, 0), right=(.14, .06, .32), right_way=(.8, .1, -.6),
                                  spin=20)), (length, "into", WHIRL | dict(spin=-360))), length)

    def _whirling(self, base, length):
        """One turn with quick steps."""
        pose = _with(base, WHIRL)

        def at(time):
            share = time / length
            lifted = {foot: base[foot] * [1.2, 0, .5, .5, 0] +
                      [0, max(0, np.sin(2 * np.pi * share + offset)) * .08, 0, 0, 0]
                      for foot, offset in (("left_foot", 0), ("right_foot", np.pi))}
            return pose | lifted | dict(spin=np.array(-360 * share))
        return at

    def _spin(self, base, length, travel):
        return Motion(self._whirling(base, length), length, True)

    def _spin_end(self, base, length, travel):
        """From the last turn into an attack that stops it."""
        stopping = keyed(_with(base, dict(spin=-360)), (
            (.18, "smooth", dict(right=(-.16, .40, .30), right_way=(-.2, .9, .3))),
            (.30, "into", dict(hips=(0, -.26, .06), chest=(6, 34, 0), right=(0, .02, .46), right_way=(.05, -.2, 1),
                               slide=-.30)),
            (.40, "out", dict(hips=(0, -.32, .05), chest=(6, 40, 0), right=(0, -.14, .42), right_way=(.05, -.6, .85))),
            (.58, "smooth", dict(hips=(0, -.30, .05))), (length, "smooth", HOME)), length)
        return turning_into(self._whirling(base, .3), stopping.at, length, 0, .2 / length)

    def _charging(self, base, seconds=.48, way=2.9):
        gait = Gait(seconds, way / self.size, **RUNS[self.hold] | dict(lean=40, low=-.13))
        carrying = _with(base, RAM)
        return lambda time: gait.pose(carrying, time)

    def _charge_start(self, base, length, travel):
        run = self._charging(base)
        return turning_into(self._standing(base, length, travel, True), lambda time: run(time - length), length, .2)

    def _charge(self, base, length, travel):
        return Motion(self._charging(base), length, True)

    def _charge_end(self, base, length, travel):
        """The full weight hits whoever is in the way."""
        blow = keyed(base, (
            (.10, "smooth", RAM | dict(hips=(0, -.2, .06), left_foot=(.14, 0, .62, 4, 0))),
            (.26, "into", dict(hips=(.03, -.14, .16), hips_turn=(24, 10, 0), chest=(28, 14, -4), left=(.12, .16, .58),
                               left_way=(-.1, .1, 1), right_foot=(-.15, 0, .58, -36, 34), right=(-.42, .2, .0))),
            (.38, "out", dict(left=(.16, .20, .54), chest=(34, 10, -5), left_foot=(.14, 0, 1.05, 6, 0))),
            (.56, "smooth", dict(chest=(30, 10, -4))), (length, "smooth", HOME)), length, travel=travel)
        return turning_into(self._charging(base), blow.relative_to_character, length, 0, .12)


def at_ease(style):
    """The pose for portraits."""
    return _with(STANCES["two" if style == "staff" else style], EASE | AT_EASE[style])


def as_left_handed(motion):
    return dataclasses.replace(motion, at=lambda time: mirrored(motion.at(time)),
                               travel=lambda time: motion.travel(time) * [1, -1])
