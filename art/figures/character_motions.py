"""Creates the motion of a character for each clip: from the keyframes in motion_keys.py, or from steps and other
motions."""
import dataclasses

import numpy as np

from figures.motion import FEET, TO_STANCE, Gait, Motion, keyframe_motion, mirror_pose, transition, walk_motion
from figures.motion_keys import KEYS, STANCES

# How weapons are carried while running, as changes to the stance.
CARRYING = dict(
    shield=dict(right=(-.36, -.02, .08), right_dir=(-.1, .45, 1), left=(.17, .04, .33), left_dir=(.12, .1, 1)),
    spear=dict(right=(-.36, -.08, .10), right_dir=(0, .25, 1), left=(.17, .04, .33), left_dir=(.12, .1, 1)),
    two=dict(right=(-.30, -.17, .16), right_dir=(-.45, .30, -.85)),
    dual=dict(right=(-.42, -.05, -.06), right_dir=(-.55, -.15, -.8), left=(.42, -.05, -.06), left_dir=(.55, -.15, -.8)),
    torch=dict(right=(-.32, .16, .26), right_dir=(-.1, 1, .1)))
RUN_GAITS = dict(shield=dict(), spear=dict(), torch=dict(), two=dict(bob=.045, lean=29, sway=.014, swing=1., low=-.075),
                 dual=dict(bob=.036, lean=35, low=-.085))
WALK_GAIT = dict(lift=.10, down=.58, bob=.016, lean=5, sway=.028, swing=.8, low=-.03, back=-.02)
SIDESTEP_GAIT = dict(lift=.09, down=.50, bob=.022, lean=8, sway=0, swing=.25, low=-.10)

# Relaxed stances, for portraits, the village and idle moments in battles.
RELAXED = dict(hips=(-.02, -.015, 0), hips_turn=(-8, 0, 0), chest=(4, -4, 0), head=(8, -3, 0),
               left_foot=(.17, 0, .06, 22, 0),
               right_foot=(-.15, 0, -.05, -22, 0))
RELAXED_BY_STYLE = dict(
    shield=dict(right=(-.30, -.07, .24), right_dir=(-.22, .72, -.62), left=(.40, -.16, .12), left_dir=(1, .02, .55)),
    spear=dict(right=(-.40, -.02, .22), right_dir=(-.03, 1, .03), left=(.40, -.16, .12), left_dir=(1, .02, .55)),
    two=dict(right=(-.24, -.06, .24), right_dir=(-.30, .80, -.42), slide=-.30),
    staff=dict(right=(-.36, -.02, .26), right_dir=(-.05, 1, .04), is_free=1, left=(.30, -.20, .10), left_dir=(0, 0, 1),
               left_elbow=(1, .1, -.4)),
    dual=dict(right=(-.34, -.26, .14), right_dir=(-.30, -.55, .75), left=(.34, -.26, .14), left_dir=(.30, -.55, .75)))

# Poses while spinning and while charging, as changes to the stance.
WHIRL = dict(hips=(0, -.16, 0), hips_turn=(0, 4, 0), chest=(0, -6, 0), head=(0, 4, 0), right=(-.06, .02, .44),
             right_dir=(-.25, .02, 1))
RAM = dict(left=(.08, .12, .42), left_dir=(.12, .05, 1), right=(-.38, -.02, -.06), right_dir=(-.1, .4, 1))


def _changed(pose, values):
    return pose | {name: np.array(value, float) for name, value in values.items()}


@dataclasses.dataclass
class CharacterMotions:
    """`hold` is how the weapons are held: shield, spear, two (one weapon in both hands) or dual (one in each hand).
    `style` is the relaxed stance. `size` is the height relative to the common one."""
    hold: str
    style: str
    size: float = 1.

    @property
    def kick(self):
        """Characters with a staff lift their feet less, since they wear a long robe or don't run fast."""
        return .42 if self.style == "staff" else 1.

    def motion(self, name, length, travel):
        """Returns the motion of a clip. `travel` returns how far the character has moved by a given time, forward
        and to the left."""
        base = STANCES[self.hold]
        if name.startswith("torch_"):
            base = self._with_torch(base)
        if name in KEYS:
            keyframes = KEYS[name]
            if abs(keyframes[-1][0] - length) > .001:
                raise ValueError(f"{name} lasts {length} s, and its keyframes {keyframes[-1][0]} s.")
            is_loop = name.endswith(("_idle", "_block", "stun"))
            return keyframe_motion(base, keyframes, length, is_loop, travel)
        if name.endswith("_move"):
            return self._run(base, name.removesuffix("_move"), length, travel)
        if not hasattr(self, "_" + name):
            raise ValueError(f"{name} has no keyframes in art/figures/motion_keys.py.")
        return getattr(self, "_" + name)(base, length, travel)

    def _with_torch(self, base):
        free = dict(is_free=1., left=(.26, -.06, .26), left_dir=(0, .3, 1)) if self.hold == "two" else {}
        return _changed(base, dict(right=(-.30, .12, .30), right_dir=(-.10, 1, .22), **free))

    def _gait(self, travel, length, options):
        stride = abs(travel(length)[0]) / self.size
        return Gait(length, stride, **options, kick=self.kick)

    def _run(self, base, carrying_style, length, travel, **options):
        return walk_motion(_changed(base, CARRYING[carrying_style]),
                           self._gait(travel, length, RUN_GAITS[carrying_style] | options))

    def _running_pose(self, base, seconds=.6):
        """Returns a function of the time, for a run at 4 metres per second."""
        gait = Gait(seconds, 4 * seconds / self.size, **RUN_GAITS[self.hold], kick=self.kick)
        carrying = _changed(base, CARRYING[self.hold])
        return lambda time: gait.pose(carrying, time)

    def _standing_pose(self, pose, length, travel, is_before):
        """Returns a function of the time. The feet stay where they were before the movement, or where they will be
        after it."""
        def pose_at(time):
            forward, left = travel(time) - (0 if is_before else travel(length))
            return pose | {foot: pose[foot] - [left, 0, forward, 0, 0] for foot in FEET}
        return pose_at

    # ---- Running

    def _move_fast(self, base, length, travel):
        return self._run(base, self.hold, length, travel, lean=34, lift=.34)

    def _move_active(self, base, length, travel):
        """Four running steps towards the enemy, while the weapon is raised."""
        run = self._running_pose(base, length / 2)
        raised = dict(right=(-.30, .50, .10), right_dir=(-.1, 1, .1), head=(0, -8, 0))
        return transition(run, lambda time: _changed(run(time), raised), length, .05, .3)

    def _move_start(self, base, length, travel):
        run = self._running_pose(base)
        return transition(self._standing_pose(base, length, travel, True), lambda time: run(time - length), length)

    def _stop(self, base, length, travel, phase):
        run = self._running_pose(base)
        braking = _changed(base, dict(hips=(0, -.16, -.06), chest=(0, -4, 0)))
        slower = transition(lambda time: run(time + phase * .6), self._standing_pose(braking, length, travel, False),
                            length, 0, .6)
        return transition(slower.pose_at, self._standing_pose(base, length, travel, False), length, .6)

    def _move_stop_l(self, base, length, travel):
        return self._stop(base, length, travel, 0)

    def _move_stop_r(self, base, length, travel):
        return self._stop(base, length, travel, .5)

    def _sidestep_pose(self, base, sign, seconds=.56, stride=1.2):
        gait = Gait(seconds, stride / self.size, **SIDESTEP_GAIT)
        return lambda time: gait.pose(base, time, sign)

    def _strafe_left(self, base, length, travel):
        return Motion(self._sidestep_pose(base, 1), length, True)

    def _strafe_right(self, base, length, travel):
        return Motion(self._sidestep_pose(base, -1), length, True)

    def _strafe_start(self, base, length, travel):
        side = self._sidestep_pose(base, np.sign(travel(length)[1]))
        return transition(self._standing_pose(base, length, travel, True), lambda time: side(time - length), length)

    def _strafe_stop(self, base, length, travel):
        side = self._sidestep_pose(base, np.sign(travel(length)[1]))
        return transition(side, self._standing_pose(base, length, travel, False), length)

    _strafe_left_start = _strafe_right_start = _strafe_start
    _strafe_left_stop = _strafe_right_stop = _strafe_stop

    # ---- Houses

    def _walk_out(self, base, length, travel, seconds, stride, gait_options, end_pose):
        gait = Gait(seconds, stride / self.size, **gait_options)
        carrying = _changed(base, CARRYING[self.hold])
        return transition(lambda time: gait.pose(carrying, time), self._standing_pose(end_pose, length, travel, False),
                          length, seconds * .7 / length, min(1, seconds * 1.1 / length))

    def _robbery_out_1(self, base, length, travel):
        return self._walk_out(base, length, travel, 1., 1.4, WALK_GAIT, base)

    def _robbery_out_2(self, base, length, travel):
        return self._walk_out(base, length, travel, .7, 1.6, RUN_GAITS[self.hold], base)

    def _robbery_out_3(self, base, length, travel):
        """The character shows the loot."""
        proud = _changed(base, dict(hips=(0, -.03, 0), chest=(0, -14, 0), head=(0, -16, 0), right=(-.36, .56, .08),
                                    right_dir=(-.1, 1, 0)))
        out = self._walk_out(base, length, travel, 1., 1.4, WALK_GAIT, proud)
        return transition(out.pose_at, self._standing_pose(base, length, travel, False), length, .8)

    # ---- Standing and getting hit

    def _idle_active(self, base, length, travel):
        relaxed = _changed(base, RELAXED | RELAXED_BY_STYLE[self.style])
        return keyframe_motion(relaxed, (
            (.7, "smooth", dict(hips=(-.035, -.03, 0), chest=(10, -1, 0), head=(26, 0, 2))),
            (1.3, "smooth", dict(hips=(.01, -.02, 0), hips_turn=(-2, 0, 0), chest=(-4, -4, 0), head=(-24, -2, -2))),
            (1.8, "smooth", dict(hips=(.0, -.03, 0), chest=(0, 2, 0), head=(-4, 6, 0))),
            (length, "smooth", TO_STANCE)), length)

    def _hit(self, base, length, travel, left, forward):
        """The hit throws the body, the head follows late, and one foot takes the weight."""
        foot = "right_foot" if left < 0 or forward < 0 else "left_foot"
        twist = 14 * (left or .6)

        def lean(amount, yaw=0.):
            return np.array([yaw, 28 * forward * amount, -28 * left * amount])
        foot_offset = np.array([.18 * left, 0, .18 * forward, 0, 0])
        keys = ((.08, "ease_out", dict(hips=(.15 * left, -.09, .14 * forward), chest=lean(1, twist),
                                       head=lean(1.1, twist * 1.5),
                                       hips_turn=base["hips_turn"] + [twist, 10 * forward, -10 * left],
                                       right=base["right"] + [-.06, .10, -.10], left=base["left"] + [.12, .06, -.10])),
                (.22, "ease_out", dict(hips=(.12 * left, -.19, .10 * forward), chest=lean(.3, twist * .6) + [0, 10, 0],
                                       head=lean(-.4) + [0, 10, 0], **{foot: base[foot] + foot_offset * 1.3})),
                (.36, "smooth", dict(chest=(2, 16, 0), head=(0, 10, 0))), (length, "smooth", TO_STANCE))
        return keyframe_motion(base, keys, length, travel=travel)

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
                (.07, "ease_out", dict(hips=(0, -.19, -.16), chest=chest + [-10, -18, 4], head=(0, 12, 0),
                                       left=np.array(cover.get("left", base["left"])) + [.02, -.04, -.14],
                                       right=np.array(cover["right"]) + [0, -.04, -.08])),
                (.2, "ease_out", dict(hips=(0, -.20, -.18), right_foot=base["right_foot"] - [.01, 0, .25, 0, 0])),
                (length, "smooth", TO_STANCE))
        return keyframe_motion(base, keys, length, travel=travel)

    # ---- Abilities in parts

    def _spin_start(self, base, length, travel):
        return keyframe_motion(base, (
            (.26, "ease_out", dict(hips=(.03, -.18, 0), chest=(38, 8, 0), right=(.14, .06, .32),
                                   right_dir=(.8, .1, -.6), spin=20)),
            (length, "ease_in", WHIRL | dict(spin=-360))), length)

    def _whirling_pose(self, base, length):
        """Returns a function of the time, for one turn with quick steps."""
        pose = _changed(base, WHIRL)

        def pose_at(time):
            t = time / length
            feet = {foot: base[foot] * [1.2, 0, .5, .5, 0] +
                    [0, max(0, np.sin(2 * np.pi * t + offset)) * .08, 0, 0, 0]
                    for foot, offset in (("left_foot", 0), ("right_foot", np.pi))}
            return pose | feet | dict(spin=np.array(-360 * t))
        return pose_at

    def _spin(self, base, length, travel):
        return Motion(self._whirling_pose(base, length), length, True)

    def _spin_end(self, base, length, travel):
        """From the last turn into an attack that stops it."""
        stopping = keyframe_motion(_changed(base, dict(spin=-360)), (
            (.18, "smooth", dict(right=(-.16, .40, .30), right_dir=(-.2, .9, .3))),
            (.30, "ease_in", dict(hips=(0, -.26, .06), chest=(6, 34, 0), right=(0, .02, .46), right_dir=(.05, -.2, 1),
                                  slide=-.30)),
            (.40, "ease_out", dict(hips=(0, -.32, .05), chest=(6, 40, 0), right=(0, -.14, .42),
                                   right_dir=(.05, -.6, .85))),
            (.58, "smooth", dict(hips=(0, -.30, .05))), (length, "smooth", TO_STANCE)), length)
        return transition(self._whirling_pose(base, .3), stopping.pose_at, length, 0, .2 / length)

    def _charging_pose(self, base, seconds=.48, stride=2.9):
        gait = Gait(seconds, stride / self.size, **RUN_GAITS[self.hold] | dict(lean=40, low=-.13))
        carrying = _changed(base, RAM)
        return lambda time: gait.pose(carrying, time)

    def _charge_start(self, base, length, travel):
        run = self._charging_pose(base)
        return transition(self._standing_pose(base, length, travel, True), lambda time: run(time - length), length, .2)

    def _charge(self, base, length, travel):
        return Motion(self._charging_pose(base), length, True)

    def _charge_end(self, base, length, travel):
        """The full weight hits whoever is in the way."""
        blow = keyframe_motion(base, (
            (.10, "smooth", RAM | dict(hips=(0, -.2, .06), left_foot=(.14, 0, .62, 4, 0))),
            (.26, "ease_in", dict(hips=(.03, -.14, .16), hips_turn=(24, 10, 0), chest=(28, 14, -4),
                                  left=(.12, .16, .58),
                                  left_dir=(-.1, .1, 1), right_foot=(-.15, 0, .58, -36, 34), right=(-.42, .2, .0))),
            (.38, "ease_out", dict(left=(.16, .20, .54), chest=(34, 10, -5), left_foot=(.14, 0, 1.05, 6, 0))),
            (.56, "smooth", dict(chest=(30, 10, -4))), (length, "smooth", TO_STANCE)), length, travel=travel)
        return transition(self._charging_pose(base), blow.relative_to_character, length, 0, .12)


def relaxed_pose(style):
    """Returns the pose for portraits."""
    return _changed(STANCES["two" if style == "staff" else style], RELAXED | RELAXED_BY_STYLE[style])


def mirror_motion(motion):
    return dataclasses.replace(motion, pose_at=lambda time: mirror_pose(motion.pose_at(time)),
                               travel=lambda time: motion.travel(time) * [1, -1])
