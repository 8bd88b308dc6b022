"""Defines the fight in each arena's picture for the loading screen."""
import dataclasses


@dataclasses.dataclass
class Fight:
    """Positions are x and z in model space, and the height above the ground."""
    eye: tuple
    target: tuple
    angle: float  # of view, in degrees
    fighters: tuple  # x, z, rotation, team, character, clip, and the part of the clip that has passed


FIGHTS = dict(
    # A crew jumps ashore, where peasants are waiting for it.
    breendalen=Fight((20.3, -8.2, 1.1), (18.4, -16, 1.8), 50, (
        (19, -12.2, 16, "own", "berserk", "shout", .5), (16.5, -13.4, 20, "own", "swordsman", "shield_attack_1", .2),
        (21.2, -13.7, 10, "own", "axefighter", "uppercut", .57), (14.4, -15, 14, "own", "spearman", "move_fast", .3),
        (17.5, -16, 10, "own", "brynhildr", "skewer", .28), (22.8, -16.4, 8, "own", "stirfus", "move_fast", .7),
        (20.9, -10.5, 190, "enemy", "militiaman", "shield_block", .4),
        (17.3, -10.5, 150, "enemy", "peasant", "two_block", .4))),
    # Two leaders meet at the monks' cross.
    lindisfarne=Fight((5.5, 28.9, .9), (6.7, 35.7, 1.6), 45, (
        (5.2, 32.9, 80, "own", "gunnar", "master_hit_left", .36),
        (7.7, 33.1, 272, "enemy", "ingvarr", "hit_front", .14),
        (11.6, 37.5, 215, "enemy", "priest", "move_fast", .3), (2.2, 36.9, 70, "own", "eogan", "lunge", .43),
        (4.4, 37.3, 250, "enemy", "militiaman", "hit_front", .14))),
    # The attack on the gate from a bird's-eye view.
    trollheim=Fight((4.4, 3.3, 9.6), (-.2, 12.9, .5), 43, (
        (0, 12.3, 10, "own", "galvin", "two_attack_2", .3), (1.1, 13.9, 200, "enemy", "guardian", "spear_block", .14),
        (-2.4, 12.5, 5, "own", "murdoch", "reap_left", .28),
        (-2.6, 14.4, 180, "enemy", "militiaman", "shield_block", .3),
        (3, 10.9, -14, "own", "strider", "hurl", .4), (3.2, 14.1, 200, "enemy", "weylin", "kick", .28),
        (-4.2, 11.1, 40, "own", "spearman", "throw", .3), (1.2, 9.3, 0, "own", "swordsman", "leap", .33),
        (-.9, 15.2, 180, "enemy", "berserk", "two_attack_3", .3), (-1.6, 9.3, 10, "own", "fergus", "war_cry", .43),
        (-4.6, 14.3, 150, "enemy", "stirfus", "shield_attack_1", .4),
        (4.8, 12.1, -40, "own", "axefighter", "uppercut", .5))),
    # The witch calls the spirits between the old stones, while enemies come out of the dark.
    nemeton=Fight((.4, -5.4, 1.), (-.2, 2.5, 1.9), 48, (
        (1.7, -.6, 172, "own", "witch", "invoke", .3), (-1.9, -.1, 190, "own", "brynhildr", "fear_wave", .5),
        (4.3, 1.4, 140, "own", "strider", "dual_block", .3), (-4.4, 2, 220, "own", "eogan", "spear_block", .3),
        (3.5, -2.4, -20, "enemy", "stirfus", "shield_block", .3),
        (-1.5, -2.7, 10, "enemy", "murdoch", "two_block", .6))),
    # The townspeople see who has broken through their gate.
    paris=Fight((-2.2, 10.8, 1.6), (.2, -2.5, 1.7), 50, (
        (1.4, 6.2, 175, "enemy", "lancelot", "two_attack_1", .2),
        (-4, 6.8, 175, "enemy", "guardian", "spear_block", .3), (3.6, 6, 190, "enemy", "peasant", "two_block", .3),
        (-5.4, 4.2, 150, "enemy", "militiaman", "shield_block", .3),
        (-.6, 3.8, 0, "own", "fergus", "war_cry", .43), (2.2, 3.4, -6, "own", "weylin", "kick", .28),
        (-3.1, 3.2, -10, "own", "rurik", "triple_2", .57), (.8, 1, 0, "own", "galvin", "move_fast", .33),
        (-1.8, .6, 0, "own", "spearman", "throw", .3), (3.4, 1, 0, "own", "axefighter", "charge", .3))))


def scene_fighters(arena, cast, tables):
    """Returns the characters of the scene, with everything for drawing them."""
    return [dict(x=x, z=z, yaw=yaw, team=team, name=name, row=cast[name], hold=tables.attribute(name, "Set"),
                 clip=clip, timing=tables.clips_of(name)[clip], fraction=fraction)
            for x, z, yaw, team, name, clip, fraction in FIGHTS[arena].fighters]
