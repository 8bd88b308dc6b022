"""Who fights where in the pictures of arenas."""

# x, z and turn in the models' space, team, hero, clip, how far into it.
LINE_UP = (
    (4.2, -12.6, 88, "own", "swordsman", "idle_active", .1),
    (7.3, -13.9, 292, "enemy", "ingvarr", "dual_block", .3), (8.9, -11.2, 262, "enemy", "axefighter", "shield_attack_1", .4),
    (6.5, -8.3, 80, "own", "brynhildr", "spear_attack_1", .46), (8.1, -8., 258, "enemy", "rurik", "hit_front", .25),
    (12.6, -14.4, 95, "own", "eogan", "throw", .44), (15.2, -14.4, 272, "enemy", "gunnar", "shield_block", .2),
    (12.4, -8.6, 60, "own", "witch", "leap", .5), (13.9, -7.4, 235, "enemy", "berserk", "two_attack_3", .36),
    (17.3, -10.4, 262, "enemy", "strider", "dual_move", .3), (20.5, -11.6, 100, "own", "spearman", "spear_attack_1", .4),
    (22., -11.9, 280, "enemy", "stirfus", "hit_left", .3), (19.5, -6.8, 80, "own", "galvin", "two_attack_2", .42),
    (21.2, -6.4, 260, "enemy", "militiaman", "shield_block", .3))


def line_up(cast, tables):
    """With all that is needed to draw them."""
    return [dict(x=x, z=z, turn=turn, team=team, name=name, row=cast[name], hold=tables.attribute(name, "Set"), clip=clip,
                 timing=tables.clips_of(name)[clip], share=share) for x, z, turn, team, name, clip, share in LINE_UP]
