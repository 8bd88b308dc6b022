"""The people of the players' village, who are described like the cast in heroes.py, and the keyframes of what they
do."""
from figures.character_motions import RELAXED
from figures.motion import TO_STANCE, TO_START

IRON, BONE, GOLD = "59636E", "E9DCC0", "CE8A2E"

VILLAGERS = dict(
    smith=dict(
        style="shield", build=dict(height=1.02, bulk=1.28, shoulders=1.1, arm_girth=1.12, head=1.04), hair="3A2A22",
        skin="D9986F",
        wears=dict(torso=dict(shirt="D9986F", belly=1.2), arms=dict(bracer="3A2C25", cuff=IRON),
                   legs=dict(trousers="4F4438", boot="3A2C25"),
                   skirt=dict(paint="6D4229", hem="3A261B", low=.52), belt=dict(paint="3A261B", buckle=IRON, width=.08),
                   strap=[dict(paint="6D4229"), dict(paint="6D4229", over=-1)], face=dict(anger=6, has_mouth=False),
                   beard=dict(kind="fork", length=.2), hair_cut=dict(kind="tail")),
        right=dict(kind="hammer")),
    shaman=dict(
        style="staff", build=dict(height=.98, bulk=.96, shoulders=.92, thighs=.62), hair="D8D2C8", skin="D9A982",
        wears=dict(torso=dict(shirt="3F5A56"), arms=dict(sleeve="3F5A56", is_long=True, bracer="5B4030", cuff="9FC07A"),
                   legs=dict(trousers="3F5A56", boot="4A2F20"),
                   skirt=dict(paint="3F5A56", hem="9FC07A", low=.18, flare=.75),
                   belt=dict(paint="5B4030", buckle=BONE), fur_collar=dict(paint="6D5A48", size=1.1, length=.17),
                   face=dict(anger=4, paint="9FC07A", has_mouth=False), beard=dict(kind="braid", length=.28),
                   hair_cut=dict(kind="long", under_hat=True), headgear=dict(kind="antlers", trim="5B4030")),
        right=dict(kind="staff", gem="9BEAE2")),
    skald=dict(
        style="shield", build=dict(height=.99, bulk=.92), hair="C98E45",
        wears=dict(torso=dict(shirt="8D3F3A"), arms=dict(sleeve="8D3F3A", is_long=True, bracer="C9A04A"),
                   legs=dict(trousers="5A4C3C", boot="6D4A2E"), skirt=dict(paint="8D3F3A", hem="C9A04A", low=.56),
                   belt=dict(paint="C9A04A"), neckband=dict(paint="C9A04A"), face=dict(anger=-8),
                   beard=dict(kind="moustache"),
                   hair_cut=dict(kind="long")),
        left=dict(kind="lyre")),
    hevding=dict(
        style="shield", build=dict(height=1.06, bulk=1.24, shoulders=1.1), hair="B9A98F",
        wears=dict(torso=dict(shirt="6B4A6E", belly=1.35),
                   arms=dict(sleeve="6B4A6E", is_long=True, bracer=GOLD, cuff=BONE),
                   legs=dict(trousers="4B3B4C", boot="5B3824", fur=BONE), skirt=dict(paint="6B4A6E", hem=GOLD, low=.42),
                   belt=dict(paint="5B3824", width=.08), cloak=dict(length=.95, hem=GOLD),
                   fur_collar=dict(paint=BONE, size=1.25, length=.18),
                   face=dict(anger=4, has_mouth=False), beard=dict(length=.26, width=1.1), hair_cut=dict(kind="long"),
                   headgear=dict(kind="crown", trim=GOLD)),
        right=dict(kind="mug")),
    shipman=dict(
        style="shield", build=dict(height=1., bulk=1.06), hair="8A5A2C",
        wears=dict(torso=dict(shirt="5E7C86"), arms=dict(sleeve="5E7C86", cuff="D5C7A4"),
                   legs=dict(trousers="6D5A48", boot="4A2F20"),
                   skirt=dict(paint="6D5A48", hem="4A2F20", low=.66), belt={}, strap=dict(paint="4A2F20"),
                   face=dict(anger=2),
                   beard=dict(kind="short"), hair_cut=dict(under_hat=True),
                   headgear=dict(kind="straw_hat", paint="8A7D5C", trim="4A2F20")),
        right=dict(kind="hammer")),
    trader=dict(
        style="shield", build=dict(height=.98, bulk=1.18), hair="2E2420", skin="C98A5E",
        wears=dict(torso=dict(shirt="C98A2E", belly=1.3), arms=dict(sleeve="C98A2E", is_long=True, bracer="7A3B2A",
                                                                    cuff=BONE),
                   legs=dict(trousers="7A3B2A", boot="3A261B"), skirt=dict(paint="C98A2E", hem="7A3B2A", low=.36),
                   belt=dict(paint="7A3B2A", buckle=GOLD, width=.08), strap=dict(paint="7A3B2A"),
                   fur_collar=dict(paint="8A6A48", size=1.15, length=.15), face=dict(anger=-6),
                   beard=dict(length=.2, width=1.), hair_cut=dict(under_hat=True),
                   headgear=dict(kind="straw_hat", paint="7A3B2A", trim=GOLD)),
        right=dict(kind="mug")),
)

REST = dict(RELAXED, right=(-.34, -.22, .16), right_dir=(-.1, .3, 1), left=(.36, -.24, .12), left_dir=(.2, -.4, 1))

# Each action is (seconds, whether the clip loops, the pose at its start, keyframes), and optionally the game events in
# the clip, by name, with their times. Keyframes are explained in motion_keys.py.
_IDLE = (4., True, REST, (
    (1.2, "smooth", dict(hips=(-.03, -.03, 0), chest=(8, -1, 0), head=(18, 2, 0))),
    (2.6, "smooth", dict(hips=(.01, -.02, 0), chest=(-4, -3, 0), head=(-14, 0, 0))), (4., "smooth", TO_START)))
_HAMMERING = dict(REST, chest=(4, 10, 0), head=(0, 18, 0), left=(.20, -.16, .36))
SPARKS = dict(PlayHammerSparksEffect=.62)  # when the hammer hits the anvil
_WORK = (1.2, True, dict(_HAMMERING, right=(-.20, .02, .42), right_dir=(0, .1, 1)), (
    (.46, "ease_out", dict(right=(-.34, .46, .12), right_dir=(-.1, 1, -.5), chest=(-8, -4, 0), hips=(0, .0, -.02))),
    (.62, "ease_in", dict(right=(-.16, -.02, .44), right_dir=(0, -.1, 1), chest=(8, 18, 0), hips=(0, -.06, .02))),
    (.74, "ease_out", dict(right=(-.18, .06, .42), right_dir=(0, .3, 1))), (1.2, "smooth", TO_START)))
_TO_WORK = (.8, False, REST, ((.8, "smooth", _WORK[2]),))
_FROM_WORK = (.8, False, _WORK[2], ((.8, "smooth", REST),))
_CHANT = dict(REST, right=(-.36, .14, .26), right_dir=(-.02, 1, .02), left=(.34, .30, .24), left_dir=(.2, 1, .3),
              head=(0, -14, 0))

ACTIONS = dict(
    # The smithy has four smiths, and the game expects separate clips for each.
    smith={f"sm_{number}_{name}": action for number in range(1, 5) for name, action in
           dict(idle=_IDLE, work=(*_WORK, SPARKS), work_start=_TO_WORK, work_end=_FROM_WORK).items()},
    shaman=dict(
        sh_idle=(4., True, dict(REST, right=(-.36, -.02, .26), right_dir=(-.05, 1, .04)), _IDLE[3]),
        sh_work_start=(1., False, REST, ((1., "smooth", _CHANT),)),
        sh_work=(2.4, True, _CHANT, (
            (.8, "smooth", dict(chest=(14, -6, 4), left=(.30, .42, .30), hips=(.03, -.05, 0))),
            (1.6, "smooth", dict(chest=(-10, 4, -4), left=(.38, .24, .34), hips=(-.03, -.02, 0))),
            (2.4, "smooth", TO_START)))),
    skald=dict(
        sk_play=(2., True, dict(REST, left=(.12, -.04, .26), left_dir=(.25, 1, .1), right=(-.06, -.02, .32),
                                right_dir=(.6, .2, 1),
                                head=(10, 6, 6)), (
            (.25, "smooth", dict(right=(.0, .06, .32))), (.5, "smooth", dict(right=(-.06, -.04, .32), chest=(8, 0, 3))),
            (.75, "smooth", dict(right=(.02, .05, .32))),
            (1., "smooth", dict(right=(-.07, -.03, .32), head=(-8, 2, -4))),
            (1.25, "smooth", dict(right=(.01, .07, .32))),
            (1.5, "smooth", dict(right=(-.05, -.05, .32), chest=(-4, 0, -3))),
            (2., "smooth", TO_START)))),
    hevding=dict(
        hevding_feast_1=(5., True, dict(REST, right=(-.26, -.06, .32), right_dir=(0, 1, 0)), (
            (.9, "smooth", dict(right=(-.30, .44, .26), chest=(0, -10, 0), head=(0, -10, 0))),
            (1.5, "smooth", dict(right=(-.30, .46, .26))),
            (2.1, "smooth", dict(right=(-.08, .34, .28), right_dir=(.2, .7, -.8), head=(0, -22, 0), chest=(0, -14, 0))),
            (3.1, "smooth", dict(head=(0, -26, 0))),
            (3.8, "smooth", dict(right=(-.26, -.06, .32), right_dir=(0, 1, 0), head=(14, 4, 0))),
            (5., "smooth", TO_START)))),
    shipman=dict(shp_idle=_IDLE, shp_work=_WORK),
    trader=dict(tr_idle=(6., True, dict(REST, right=(-.26, -.06, .32), right_dir=(0, 1, 0)), (
        (1., "smooth", dict(left=(.40, .10, .34), left_dir=(1, .1, .4), chest=(-8, 2, 0), head=(-12, 4, 3))),
        (1.9, "smooth", dict(left=(.34, .16, .40), head=(-6, -4, -3))),
        (3., "smooth", dict(left=(.36, -.24, .12), left_dir=(.2, -.4, 1), chest=(6, 0, 0), head=(12, 2, 0))),
        (4.6, "smooth", dict(hips=(-.03, -.03, 0), head=(-4, 0, 0))), (6., "smooth", TO_START)))),
)
# What heroes and the other characters of battles do in the village, with their weapons in their hands: seconds and
# keyframes. "menu_active" is for the hero whom the player looks at, and doesn't loop.
HERO_ACTIONS = dict(
    greathall_idle=(4.8, (
        (1.4, "smooth", dict(hips=(-.04, -.03, 0), chest=(8, -1, 0), head=(20, 2, 0))),
        (3.1, "smooth", dict(hips=(.01, -.02, 0), chest=(-2, -3, 0), head=(-14, -2, 0))), (4.8, "smooth", TO_START))),
    menu_passive=(7., (
        (1.2, "smooth", dict(hips=(-.05, -.02, 0), chest=(10, -6, -2), head=(6, -6, 0))),
        (2.6, "smooth", dict(hips=(-.04, -.035, 0), chest=(6, -2, -2), head=(24, 0, 0))),
        (4.2, "smooth", dict(hips=(.02, -.02, 0), chest=(-6, -4, 2), head=(-18, -2, 0))),
        (5.6, "smooth", dict(hips=(.02, -.03, 0), head=(0, 4, 0))), (7., "smooth", TO_START))),
    menu_active=(2.6, (
        (.35, "smooth", dict(hips=(0, -.07, 0), chest=(-12, 6, 0), head=(-8, 6, 0), right=(-.32, -.12, .12))),
        (.75, "ease_out", dict(hips=(0, .0, 0), chest=(10, -12, 0), head=(2, -12, 0), right=(-.32, .44, .22),
                               right_dir=(-.12, 1, .12))),
        (1.8, "smooth", dict(right=(-.34, .46, .22), chest=(6, -10, 0), head=(-8, -14, 0))),
        (2.6, "smooth", TO_STANCE))),
    talk=(5.4, (
        (.6, "smooth", dict(chest=(12, 2, 0), head=(14, 4, 4))), (1.1, "smooth", dict(head=(10, -6, -3))),
        (1.6, "smooth", dict(head=(16, 6, 3))), (2.4, "smooth", dict(chest=(-4, -6, 0), head=(-6, -14, 0))),
        (3.2, "smooth", dict(head=(-4, -10, 6))), (4.2, "smooth", dict(chest=(2, 0, 0), head=(10, 2, 0))),
        (5.4, "smooth", TO_START))),
    watch=(8., (
        (2., "smooth", dict(hips=(-.03, -.03, 0), head=(34, 0, 0), chest=(12, -2, 0))),
        (3.4, "smooth", dict(head=(30, 3, 0))), (5.4, "smooth", dict(hips=(.02, -.02, 0), head=(-32, 0, 0),
                                                                     chest=(-8, -2, 0))),
        (6.6, "smooth", dict(head=(-28, -3, 0))), (8., "smooth", TO_START))))
CLIP_PREFIXES = dict(
    swordsman="sw", spearman="sp", strider="str", axefighter="ax", berserk="b", rurik="r", gunnar="gn", witch="h",
    brynhildr="br", stirfus="st", ingvarr="i", murdoch="mr", eogan="eo", weylin="wl", galvin="gl", fergus="fr",
    guardian="g", peasant="p", militiaman="m", lancelot="lc", priest="pr")
