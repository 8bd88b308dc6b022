"""Writes the particle effects of battles, screens and the village: a row for each effect. The parts of an effect
play together. Most parts draw copies of a white shape from interface/particles.py in a colour."""
from kit.json_files import write_json

BLOOD, WOOD, DUST, SMOKE, SNOW, SEA = "8E1F1B", "A5703F", "CCB798", "29272A", "EEF4FA", "CFE9EE"
IRON, FIRE, GOLD, LEAF, CLAY = "FFD890", "FF9E29", "FFD159", "9BE37C", "B5653A"
ICE, STORM, DREAD, VENOM = "A9E0FF", "B8DCFF", "A76BE0", "7FB52E"


def colour(paint, opacity=1.):
    return [round(int(paint[i:i + 2], 16) / 255, 3) for i in (0, 2, 4)] + [opacity]


# ---- Parts

def stream(shape, paint, rate, life, speed, size, opacity=1., at=(0, 0, 0), **fields):
    """Particles that appear as long as the effect plays."""
    return dict(at=at, component=dict(
        type="ParticleSystem", PlaysAutomatically=False, Rate=rate, StartLifetime=life, StartSpeed=speed,
        StartSize=size, StartColor=colour(paint, opacity), Sprite=f"res:particles/{shape}", **fields))


def burst(shape, paint, count, life, speed, size, opacity=1., **fields):
    """Particles that appear all at once."""
    return stream(shape, paint, 0, life, speed, size, opacity, Burst=count, IsLooping=False, Duration=.1, **fields)


def glowing(part, end="FF6619"):
    """Makes particles additive, and changes their colour until they disappear: it is multiplied by `end`. In daylight
    they lose most of their own colour, so large shapes shouldn't use it."""
    part["component"] |= dict(IsGlow=True)
    part["component"].setdefault("EndColor", colour(end, 0.))
    return part


def flash(paint, size, life=.14, **fields):
    return glowing(burst("glow", paint, 1, life, 0, size, .9, Radius=0, Variation=.1, **fields), "FFFFFF")


def hit_mark(paint, size):
    """The point of a hit. Its dark border makes it visible on pale sand, too."""
    return burst("hit", paint, 1, .15, 0, size, Radius=0, Variation=.1, EndSize=1.2, EndColor=[1, 1, 1, .5])


def puffs(paint, count, life, speed, size, opacity=.45, **fields):
    return burst("puff", paint, count, life, speed, size, opacity,
                 **dict(EndSize=2.2, Spread=82, Drag=1.5, Radius=.2) | fields)


def sparks(paint, count, speed=4., **fields):
    return glowing(burst("spark", paint, count, .55, speed, .2, **dict(Gravity=7, Spread=78) | fields))


def ring(paint, size, life=.45, opacity=1., at=(0, .12, 0), **fields):
    """A wave that spreads on the ground."""
    return burst("ring", paint, 1, life, 0, size * .2, opacity, at=at, IsFlat=True, EndSize=5, Radius=0, Variation=0,
                 **fields)


def far_ring(paint, size, life, **fields):
    """The range of an ability. It spreads below everybody's feet, so it is faint."""
    return ring(paint, size, life, .5, **fields)


def swing(paint, size=3., life=.26, rotation=(0, 0, 0), shape="slash", **fields):
    """An attack's trail that doesn't follow the blade."""
    return burst(shape, paint, 1, life, 0, size, .95, IsFlat=True, IsLocal=True, EndSize=1.12, Radius=0,
                 Variation=0, **fields) | dict(rotation=rotation)


def trail(paint, seconds=.16, foot=-.5, tip=.16):
    """A trail that follows the blade of a weapon."""
    return dict(at=(0, 0, 0), component=dict(
        type="Trail", Foot=[0, foot, 0], Tip=[0, tip, 0], Time=seconds, Color=colour(paint, .85),
        Sprite="res:particles/trail"))


def mark(shape, paint, size, opacity=.85):
    """A mark on the ground that fades."""
    return dict(at=(0, .4, 0), moves="mark_fades", component=dict(
        type="Projector", Sprite=f"res:particles/{shape}", Size=[size, 3, size], Color=colour(paint, opacity)))


def firelight(strength, reach, **fields):
    """A fire's light on everything nearby."""
    return dict(moves="firelight", component=dict(type="Light", Color=colour("FF7326", strength), Range=reach),
                **fields)


def bonfire(*tongues, at):
    """Flames that grow out of a small one. `tongues` are their positions, heights and widths."""
    return dict(at=at, component=dict(type="Animation", Clip="res:animation/arenas/fire_grows"), children=[
        dict(name=f"tongue_{i}", position=[x, 0, z], rotation=[0, 70 * i, 0], scale=[width, height, width], children=[
            dict(name="flames", template="models/interactive/flames",
                 components=[dict(type="Animation", Clip=f"res:animation/arenas/flicker{'_late' * (i % 2)}")])])
        for i, (x, z, height, width) in enumerate(tongues)])


def fire(rate, size, height=1., radius=.1, **fields):
    return glowing(stream("flame", FIRE, rate, .45 * height, 1.1 * height, size, .9, EndSize=.3, Radius=radius,
                          Spread=12, **fields), "E64014")


def smoke(rate, size, height=1., radius=.1, **fields):
    return stream("puff", SMOKE, rate, 1.4 * height, .9 * height, size, .35, EndSize=3, Spin=25, Radius=radius,
                  Spread=14, **fields)


def embers(rate, speed=1.2, radius=.1, **fields):
    return glowing(stream("spark", IRON, rate, 1.1, speed, .07, Radius=radius, Spread=30, **fields))


def rising(shape, paint, rate, size=.22, radius=.6, speed=1.5, **fields):
    """Particles that rise around a character, and follow the character."""
    return stream(shape, paint, rate, 1.15, speed, size,
                  **dict(Radius=radius, Spread=6, IsLocal=True, EndSize=.3, EndColor=[1, 1, 1, .6]) | fields)


def halo(shape, paint, size, rate=2, spin=0, **fields):
    """Pictures that surround a character, one after the other."""
    return stream(shape, paint, rate, 1., .1, size, **dict(IsFlat=True, IsLocal=True, Radius=0, Variation=0, Spin=spin)
                  | fields)


def blade(paint, shape="spark"):
    """A glowing weapon."""
    return [trail(paint),
            glowing(stream(shape, paint, 14, .35, .35, .14, at=(0, -.25, 0), Radius=.05, Spread=90, EndSize=.2))]


def shockwave(paint, size):
    """The effect of a character who lands with full force."""
    return [ring(paint, size), puffs(DUST, 12, .9, 3.4, .55, at=(0, .1, 0)),
            burst("splinter", "6E6257", 9, .8, 4.6, .13, Gravity=11, Spread=55, Spin=400, Radius=.5),
            mark("crack", "2B2522", size * .55)]


def warning(paint, size, life):
    """A sign above the head of a character who is about to attack."""
    return burst("warning", paint, 1, life, .15, size, at=(0, .36, 0), Radius=0, Spread=0, IsLocal=True, Variation=0,
                 EndColor=[1, 1, 1, .6])


def score_trail(paint):
    return stream("star", paint, 34, .45, .15, .2, Radius=.06, Spread=90, EndSize=.1, Spin=120)


def spirit(paint):
    return [flash(paint, .7, life=9), glowing(stream("spark", paint, 26, .6, .3, .2, Radius=.08, Spread=90)),
            glowing(stream("glow", paint, 18, .45, 0, .4, .5, Radius=0, EndSize=.2))]


def model(path, clip, at=(0, 0, 0), children=()):
    return dict(at=at, template=path, children=list(children),
                component=dict(type="Animation", Clip=f"res:animation/{clip}"))


# ---- Effects

def effect(*parts, count=4, distance=False, seconds=None, landing=(), fades=False):
    """`count` is how many copies can play at the same time. If more are needed, `distance` shows the nearest ones. It
    also creates all copies before a battle starts. After `seconds`, the effect ends even if some of its parts would
    continue. If the effect is the trail of an attack, the parts in `landing` play when the attack hits. With `fades`,
    the last particles disappear just when the effect ends."""
    return dict(parts=parts, count=count, distance=distance, seconds=seconds, landing=landing, fades=fades)


def on_screen(*parts, **rules):
    """Returns an effect on the screen instead of in the world: in the layer that the screen's camera shows, and on top
    of the screens' pictures."""
    for part in parts:
        part["layer"] = "UI"
        part["component"]["SortingOrder"] = 30
    return effect(*parts, **rules)


def stars(paint, count, speed=1.3, size=.24, **fields):
    return burst("star", paint, count, .6, speed, size, **dict(Spread=90, EndSize=.2) | fields)


def burning(paint, end_paint):
    """Flames at the icon of a ship that has burned down."""
    return on_screen(glowing(burst("flame", paint, 12, .6, .9, .42, Radius=.12, Spread=50, EndSize=.3), end_paint),
                     burst("ring", paint, 1, .45, 0, .3, Radius=0, Variation=0, EndSize=4), count=2)


def robbing_bubbles(rate, size, shape="coin"):
    """Shows that a character is robbing a house."""
    return effect(stream(shape, GOLD, rate, 1.3, 2.4, size, Radius=1.2, Spread=30, Gravity=1.5, Spin=140), count=1)


def exclamation(number):
    """Shows players that their hits damage a gate."""
    return effect(burst(f"bang_{number}", "FFFFFF", 1, .9, .7, 1.5, Radius=0, Spread=0, Variation=0, EndSize=1.25,
                        EndColor=[1, 1, 1, .7]), count=1)


EFFECTS = dict(
    empty=effect(count=1),  # must stay first: the default effect

    # Attacks, and what they hit.
    blood_slash=effect(burst("drop", BLOOD, 14, .4, 3.6, .09, Gravity=9, Spread=70, EndSize=.4),
                       puffs(BLOOD, 5, .3, 1.4, .3, .6), hit_mark("FFE9D0", .9), count=10, distance=True),
    blood_prick=effect(burst("drop", BLOOD, 10, .4, 4.2, .08, Gravity=9, Spread=30, EndSize=.4),
                       puffs(BLOOD, 4, .3, 1.6, .24, .6, Spread=30), hit_mark("FFE9D0", .8), count=10, distance=True),
    # The wounds where a head and where other parts were cut off. They spurt while the character falls.
    blood_cut_off=effect(stream("drop", BLOOD, 42, .55, 2.7, .15, Gravity=9, Spread=14, EndSize=.5, Duration=1.3,
                                IsLooping=False, Radius=.04, at=(0, -.18, 0)),
                         burst("drop", BLOOD, 12, .5, 3., .19, Gravity=9, Spread=60, EndSize=.5, at=(0, -.18, 0)),
                         puffs(BLOOD, 3, .35, .8, .34, .6, at=(0, -.18, 0)), count=6, distance=True),
    blood_cut_off_part=effect(stream("drop", BLOOD, 24, .45, 1.7, .13, Gravity=9, Spread=30, EndSize=.5, Duration=.9,
                                     IsLooping=False, Radius=.04),
                              burst("drop", BLOOD, 10, .45, 2.6, .17, Gravity=9, Spread=75, EndSize=.5),
                              puffs(BLOOD, 2, .3, .7, .3, .6), count=10, distance=True),
    clash_iron=effect(sparks(IRON, 16, 4.6), hit_mark("FFF1C4", .9), count=8, distance=True),
    clash_wood=effect(burst("splinter", WOOD, 7, .55, 3.2, .12, Gravity=9, Spread=75, Spin=420),
                      puffs(DUST, 3, .4, .7, .3, .4), count=8, distance=True),
    splinters=effect(burst("splinter", WOOD, 9, .7, 3.2, .16, EndColor=[1, 1, 1, .6], Gravity=9, Spread=70, Spin=420,
                           Radius=.25), puffs(DUST, 4, .6, .7, .5, .4, Radius=.3), count=6),
    wreck=effect(burst("splinter", WOOD, 26, 1.1, 5, .28, EndColor=[1, 1, 1, .5], Gravity=9, Spread=65, Spin=500,
                       Radius=.6), puffs(DUST, 12, 1.2, 1.4, .9, Radius=.7, Drag=.8)),
    shards=effect(burst("shard", CLAY, 12, .8, 3., .17, EndColor=[1, 1, 1, .6], Gravity=9, Spread=70, Spin=420,
                        Radius=.2), puffs(DUST, 4, .6, .7, .4, .35, Radius=.2), count=6),
    sparks=effect(sparks(FIRE, 16, 3.2), count=6),
    **{f"gate_bubble_{number}": exclamation(number) for number in (1, 2, 3)},

    # Feet and bodies that touch the ground.
    step_dust=effect(puffs(DUST, 3, .5, .5, .16, .4, Radius=.08), count=16, distance=True),
    step_snow=effect(puffs(SNOW, 4, .5, .7, .15, .7, Radius=.08), count=16, distance=True),
    step_water=effect(burst("drop", SEA, 7, .45, 2.2, .09, Gravity=8, Spread=40), ring(SEA, .8, .5, .5), count=12,
                      distance=True),
    fall_dust=effect(puffs(DUST, 11, .9, 2., .42, .5, Radius=.4), count=6, distance=True),
    fall_snow=effect(puffs(SNOW, 13, .9, 2.2, .4, .75, Radius=.4), count=6, distance=True),

    # What the player has to know about a character.
    effect_hit_immunity=effect(halo("ring", GOLD, 1.5), count=1),
    effect_first_attack=effect(warning("FF4A2C", .42, .7)), effect_attack_ability=effect(warning("FF9A1E", .5, 1.)),

    # What happens to a character.
    stunned=effect(halo("stars", GOLD, .95, spin=220), count=8),
    stupor=effect(glowing(stream("spiral", ICE, 3, 1.1, .3, .3, Radius=.2, IsLocal=True, Spin=220), "FFFFFF"), count=6),
    vulnerable=effect(glowing(burst("shard", DREAD, 9, .7, 2.6, .2, Gravity=6, Spread=80, Spin=160)), count=6),
    vanish=effect(puffs("5E6A78", 16, 1., 1.4, .5, .6, Radius=.35, Spread=70), count=6),
    struck_by_thunder=effect(sparks(STORM, 18, 5.), flash(STORM, 1.6, .16), count=4),
    untouchable=effect(ring(GOLD, 2.2, .4, at=(0, 0, 0)), glowing(burst("star", GOLD, 6, .5, 1.6, .2, Spread=90),
                                                                  "FFFFFF"), count=3),
    soul_in=effect(glowing(burst("spark", GOLD, 18, .9, 2.4, .16, Radius=.5, Spread=6, EndSize=.2), "FFFFFF"),
                   ring(GOLD, 2.4), count=3),
    soul_out=effect(puffs("9DB2C4", 8, 1., 1.2, .35, .5, Spread=20), count=3),
    last_breath=effect(stream("glow", "9DB2C4", 7, 2.2, .7, .22, .5, Radius=.5, Spread=5, EndSize=.3),
                       stream("puff", SMOKE, 4, 2.4, .35, .4, .3, Radius=.6, EndSize=2.4), count=6, seconds=5.6),
    # The valkyrie who takes a dead character along. The game fades both, and gives the character her material.
    valkyrie=effect(model("models/effects/valkyrie", "village/characters/brynhildr/br_greathall_idle", (0, 0, -1.), [
        dict(name="mesh_solid", components=[dict(type="SkinnedMeshRenderer", Materials=["res:materials/ghost"])]),
        dict(name="mesh_solid_lod_01", active=False)]), rising("feather", "FFF3C4", 5, .24, .8, Spin=60), count=3,
                    seconds=9),

    # Fires.
    torch=effect(fire(18, .3, radius=.06), smoke(3, .22, radius=.05), embers(4, radius=.05), count=8),
    torch_out=effect(burst("puff", SMOKE, 6, 1.2, .8, .3, .4, EndSize=2.6, Radius=.08, Spread=25),
                     sparks(FIRE, 8, 1.6), count=8),
    fireplace=effect(model("models/interactive/flames", "arenas/flicker"), fire(14, .42, 1.55, .28),
                     smoke(4, .5, 1.85, .2), embers(6, 2.2, .25), count=6),
    embers=effect(glowing(stream("spark", "FF731F", 5, 1.4, .25, .09, .9, Radius=.35, Spread=30), "FF330D"),
                  smoke(3, .35, 1.7, .25), count=8),
    # Fires that must be visible from the whole beach.
    ship_fire=effect(bonfire((.2, -.5, 6.2, 3.4), (-.2, 2.2, 5., 3.), (.1, -3.1, 4.8, 3.), (.7, .9, 3.2, 2.2),
                             (-.7, -1.8, 3.4, 2.2), (0, 4.2, 2.6, 1.8), (0, -4.7, 2.4, 1.8), at=(0, .6, 0)),
                     firelight(9, 22, at=(0, 4, 1)),
                     stream("spark", "FFB53A", 22, 1.5, 4.6, .36, at=(0, 3, 0), EndSize=.2, EndColor=[1, .4, .2, .5],
                            Radius=1.8, Spread=16),
                     embers(26, 4.5, 2.4, at=(0, 2.4, 0)), count=6),
    # This smoke drifts along the beach, and continues for a while after the ship has sunk.
    ship_smoke=effect(stream("billow", "3A3032", 8, 5.5, 4.2, 1.7, .92, at=(0, 4.4, 0), Radius=.9, Spread=7,
                             EndSize=3.8, EndColor=[1.6, 1.7, 1.8, .1], Spin=16, Clearance=5)
                      | dict(rotation=(0, 0, 58)), count=6),

    # Effects on screens: around a hero who can be sent now, around the score while a click on it leads back to the
    # fight, around heroes whose dice can be rolled, around free slots, and behind buttons of tasks. Their templates are
    # in content/, since they are on a canvas. Only `count` is set here.
    slot_ready=effect(count=2), score_lit=effect(count=1), level_waits=effect(count=24), place_waits=effect(count=2),
    button_waits=effect(count=3),

    # Behind the hero after a victory.
    victors_rays=effect(burst("rays", "FFE9A8", 1, 30, 0, 9, .8, at=(0, 1.4, -1.2), Radius=0, IsLocal=True, Variation=0,
                              EndColor=[1, 1, 1, 1]),
                        rising("star", GOLD, 9, .24, 1.6, 1.7, Spin=90), count=1),

    # Loot.
    sparkles=effect(rising("star", GOLD, 7, speed=.5, Spread=40, Spin=90), count=6),
    robbery_dust=effect(stream("puff", DUST, 6, 1.6, 1, .6, .4, Radius=.6, Spread=45, EndSize=2.4)),
    effect_robbing_bubbles_quiet=robbing_bubbles(6, .5),
    effect_robbing_bubbles_standart=robbing_bubbles(12, .6),
    effect_robbing_bubbles_massacre=robbing_bubbles(20, .7),
    effect_robbing_bubbles_violation=robbing_bubbles(16, .6),

    # On the screen.
    effect_score=on_screen(stars(GOLD, 10)), effect_score_thor_hammer_kill=on_screen(stars(STORM, 14, 1.6, .28)),
    effect_score_trail=on_screen(score_trail(GOLD)), effect_score_trail_thor_hammer_kill=on_screen(score_trail(STORM)),
    effect_shield_button=on_screen(stream("ring", "9FC7E8", 2, .7, 0, .9, Radius=0, IsLocal=True, EndSize=1.6),
                                   count=1),
    score_burned=burning(FIRE, "E64014"), score_lost=burning("FF4A2C", "8E1F1B"),
    score_hammer=on_screen(stream("spark", STORM, 12, .5, .45, .2, Radius=.1, Spread=90, EndSize=.2), count=2),
    news_flare=on_screen(glowing(burst("spark", GOLD, 12, .6, 1.6, .18, Spread=90, Drag=2, EndSize=.2)), count=4),
    loot_more=on_screen(stars(GOLD, 5, .9, .16), count=5),
    dice_six=on_screen(flash(GOLD, 1.1, .3), stars(GOLD, 14, 1.3, .2), count=8),

    # In the air of the arena, around the camera.
    arena_ash=effect(stream("feather", "FFF6DC", 9, 6, .25, .06, .8, at=(0, -2, 9), Radius=11, Spread=80, Spin=50),
                     count=1),

    # In the players' village. Events at a building cover the whole building.
    building_upgrade=effect(puffs(DUST, 30, 1.8, 3.2, 1.5, .6, Radius=3.4, Drag=1.),
                            burst("splinter", WOOD, 22, 1.2, 6., .26, Gravity=9, Spread=60, Spin=400, Radius=2.4),
                            glowing(burst("star", GOLD, 34, 2.2, 4.6, .42, Radius=2.6, Spread=32, Drag=1.2), "FFFFFF"),
                            ring(GOLD, 15, .9), count=2, seconds=4),
    **{f"effect_event_{name}": effect(*parts, count=1) for name, parts in dict(
        smithy=[embers(16, 2.6, .8, at=(0, 1.4, 0)), smoke(3, .9, 2.6, .4, at=(0, 2.6, 0))],
        shrine=[glowing(rising("spiral", "8FE3E0", 6, .5, 2.6, 1.6, Spin=120), "FFFFFF"), rising("star", ICE, 9, .28,
                                                                                                 2.8)],
        knorr=[rising("coin", GOLD, 5, .42, 1.8, 1.7, Spin=160), rising("star", GOLD, 6, .3, 2.)],
        shipyard=[stream("splinter", WOOD, 9, 1., 3., .16, at=(0, .4, 0), Radius=1.8, Gravity=6, Spread=60, Spin=300),
                  stream("puff", DUST, 4, 1.8, .7, .9, .35, Radius=2., EndSize=2)],
        videzevud=[glowing(rising("star", GOLD, 9, .36, 1.9, 1.4, Spin=90), "FFFFFF")]).items()},
    effect_village_waves=effect(
        stream("ring", SEA, 2.2, 4.5, 0, 1.1, .3, at=(0, .06, -27), IsFlat=True, Radius=19, EndSize=3.4),
        glowing(stream("star", "FFF6DC", 12, .8, 0, .3, .8, at=(0, .25, -30), Radius=24, EndSize=.2),
                "FFFFFF"), count=1),
    premium_bought=effect(flash(GOLD, 7, .4, at=(0, 2, 0)), ring(GOLD, 16, .9), glowing(burst(
        "star", GOLD, 40, 2.4, 5., .45, Radius=1.2, Spread=50, Drag=1.4), "FFFFFF"), count=1, seconds=4),
    premium=effect(glowing(rising("star", GOLD, 7, .34, 1.5, 1.3, Spin=60), "FFFFFF"), count=1),
    premium_torch=effect(fire(14, .62, 1.5, .12), glowing(stream("star", GOLD, 4, 1.1, .9, .2, Radius=.2, Spread=20)),
                         count=10),
    # On the screens of buildings. Fires are positioned relative to their lights, which are above the flames.
    hall_haze=effect(stream("puff", "E8B070", 1.6, 9, .12, 2.6, .09, at=(0, 2.6, -1), Radius=3.6, Spread=80,
                            EndSize=1.8,
                            Spin=6), count=1),
    hearth=effect(fire(12, .46, 1.4, .24, at=(0, -1.2, -.3)), smoke(3, .4, 1.8, .2, at=(0, .2, -.3)),
                  embers(6, 1.8, .3, at=(0, -1., -.3)), count=2),
    candle=effect(fire(9, .2, .6, .05, at=(0, -.35, 0)), embers(1.5, .8, .05, at=(0, -.2, 0)), count=6),
    forge_fire=effect(fire(18, .42, 1.1, .42, at=(0, -.85, -1.2)), embers(12, 2.2, .4, at=(0, -.8, -1.2)), count=1),
    smith_hammer_work=effect(sparks(IRON, 14, 3.4), flash("FFE3A0", .5, .08), count=4),
    shrine_smoke=effect(stream("puff", "A9D6CE", 4, 4.2, .6, .6, .16, at=(0, -.2, 0), Radius=.3, Spread=14,
                               EndSize=3.2, Spin=18),
                        glowing(stream("star", "8FE3E0", 5, 2.2, .5, .14, Radius=1.6, Spread=30), "FFFFFF"), count=1),
    glyph_started=effect(flash("8FE3E0", 2.6, .3), ring("8FE3E0", 6, .7), puffs("A9D6CE", 12, 1.6, 1.4, .6, .35),
                         glowing(
        burst("spiral", "8FE3E0", 10, 1.8, 1.5, .5, Radius=.9, Spread=20, Spin=180), "FFFFFF"), count=2, seconds=4),
    item_destroyed=effect(flash("FFFFFF", 1.8, .18), stars(GOLD, 16, 2.2, .22), burst(
        "splinter", GOLD, 14, .6, 3.2, .16, Gravity=7, Spread=80, Spin=400), count=1, seconds=.7),
    glyph_made=effect(flash("FFFFFF", 2., .24), stars("8FE3E0", 24, 2.6, .34), count=2, seconds=3),
    material_set=effect(flash("FFFFFF", 2., .24), sparks("FFFFFF", 26, 3.4, Spread=90), count=2, seconds=2),
    character_appears=effect(ring(GOLD, 3.4, .6), puffs("F0D8A0", 10, 1., 1.2, .5, .4),
                             glowing(burst("star", GOLD, 16, 1.2, 2.4, .24, Radius=.5, Spread=14), "FFFFFF"), count=3),

    # Weapons that glow during an ability, in the colour of its effect.
    blade_fire=effect(*blade(FIRE, "flame"), count=6), blade_gold=effect(*blade(GOLD), count=10),
    blade_ice=effect(*blade(ICE, "shard"), count=6), blade_storm=effect(*blade(STORM), count=6),
    blade_dread=effect(*blade(DREAD), count=4), blade_venom=effect(*blade(VENOM, "drop"), count=4),
    shield_gold=effect(glowing(stream("ring", GOLD, 3, .6, 0, .9, .6, at=(0, -.2, 0), Radius=0, IsLocal=True),
                               "FFFFFF"), count=6),
    javelin_storm=effect(trail(STORM, .3, -.05, .05), embers(12, .3), count=3),

    # Attacks with abilities.
    swing_fire=effect(swing(FIRE, 3.4), sparks(FIRE, 14, 3.4, Spread=90), count=4),
    swing_gold=effect(swing(GOLD, 3.2), count=10, seconds=.8,
                      landing=[sparks(GOLD, 14, 3.6, Spread=90, at=(0, 0, 1.1))]),
    swing_ice=effect(swing(ICE, 3.2), count=4),
    swing_storm=effect(swing(STORM, 3.4), count=4), swing_dread=effect(swing(DREAD, 3.4), count=4),
    swing_venom=effect(swing(VENOM, 2.8), burst("drop", VENOM, 8, .5, 2.6, .1, Gravity=8, Spread=80), count=4),
    finishing_blow=effect(flash("FFF1C4", 2.4, .2, at=(0, 1.1, 0)), *shockwave(GOLD, 6),
                          sparks(FIRE, 40, 7, at=(0, 1.1, 0), Spread=90), count=3, seconds=4),
    thrust=effect(*(swing("F4FAFF", 4.4, .2, rotation, "spark", at=(0, 0, 1.7))
                    for rotation in ((0, 0, 0), (0, 0, 90))),
                  puffs(DUST, 4, .4, 1., .25, .35), count=4),
    slam_fire=effect(*shockwave(FIRE, 5), burst("flame", FIRE, 16, .6, 2.6, .55, Radius=.9, Spread=35, EndSize=.3,
                                                EndColor=[1, .4, .2, 0]), count=4, seconds=5),
    slam_dust=effect(*shockwave("FFE3B0", 5.4), count=4, seconds=5),
    slam_ice=effect(*shockwave(ICE, 5), burst("shard", ICE, 14, .9, 3.4, .3, .9, Gravity=8, Spread=45, Radius=.8),
                    count=4, seconds=5),
    whirl=effect(glowing(stream("slash", "DDEBF5", 9, .3, 0, 3.2, .5, at=(0, 1.05, 0), IsFlat=True, Radius=0, Spin=700),
                         "FFFFFF"),
                 stream("puff", DUST, 14, .6, 1.6, .35, .35, at=(0, .1, 0), Radius=.9, Spread=80, EndSize=2), count=4),
    gust=effect(stream("puff", DUST, 16, .5, .6, .3, .4, at=(0, .1, 0), Radius=.3, Spread=60, EndSize=2.2),
                glowing(stream("spark", "E8F4FF", 14, .3, .2, .2, .7, at=(0, 1, 0), Radius=.5), "FFFFFF"), count=6),
    roar=effect(far_ring(DREAD, 9, .6), far_ring(DREAD, 6, .45, at=(0, 1.2, 0)), puffs(DUST, 14, .8, 4., .4, .4),
                count=3),
    war_cry=effect(far_ring(GOLD, 8, .6),
                   glowing(burst("star", GOLD, 12, .8, 3., .2, at=(0, 1.4, 0), Spread=90), "FFFFFF"),
                   count=3),
    shock=effect(flash("FFF1C4", 1.2, .14), ring("FFF1C4", 2.6, .3, at=(0, 0, 0)), puffs(DUST, 6, .5, 2., .3), count=4),
    lightning=effect(glowing(burst("bolt", STORM, 2, .22, 0, 6., at=(0, 2.9, 0), Radius=.1, Variation=.1), "FFFFFF"),
                     flash(STORM, 3.4, .2, at=(0, .6, 0)), sparks(STORM, 26, 5.4), ring(STORM, 3.6, .35),
                     mark("crack", "20242E", 2.2), count=5, seconds=4),
    thunder=effect(flash(STORM, 4, .3), sparks(STORM, 34, 6), puffs("BFCCD9", 10, 1, 2.4, .7, .4), count=2),

    # Effects that stay on a character for a while.
    rage=effect(glowing(rising("glow", "FF5A1E", 16, .42, .14, .7, at=(.3, 1., .35), EndColor=colour("B3200A", 0.))),
                embers(10, 1.4, .2, at=(.3, 1., .35)), count=6),  # hot air around the weapon
    zeal=effect(glowing(stream("spark", FIRE, 12, .35, .2, .2, Radius=.05, Spread=80)), count=16),
    zeal_wave=effect(far_ring(FIRE, 5, .5), rising("spark", FIRE, 12), count=3),
    swift=effect(stream("puff", "E8F4FF", 14, .45, .3, .3, .6, at=(0, .15, 0), Radius=.3, EndSize=2),
                 stream("spark", "FFFFFF", 12, .35, .1, .4, .7, at=(0, 1., 0), Radius=.5), count=8),
    frozen=effect(rising("shard", ICE, 10, .3, .6, .5, Spin=60), stream("puff", ICE, 7, .9, .2, .5, .4, Radius=.45),
                  count=8),
    poisoned=effect(stream("puff", VENOM, 8, .9, .6, .3, .6, Radius=.4, EndSize=1.8),
                    stream("drop", VENOM, 8, .6, .3, .15, Radius=.4, Gravity=5), count=6),
    afraid=effect(rising("puff", DREAD, 10, .3, .5, .9, EndSize=1.6), count=10),
    strong=effect(rising("chevron", "FF6A3C", 3, .34, .3, .7), count=8),
    guarded=effect(halo("ring", "9FC7E8", 1.5), rising("spark", "9FC7E8", 6),
                   count=8),
    stone_skin=effect(halo("ring", "C8B898", 1.6),
                      stream("splinter", "8F8474", 6, .8, .6, .12, Radius=.5, Spin=90, IsLocal=True), count=4),
    blessed=effect(rising("feather", "FFF3C4", 7, .32, Spin=60), rising("spark", GOLD, 8), count=8),
    healing=effect(rising("plus", "4FC24A", 6, .3), rising("spark", LEAF, 8), count=8),
    healed=effect(ring(LEAF, 2.6, .5), burst("plus", "4FC24A", 11, 1.1, 1.7, .34, Radius=.6, Spread=8, EndSize=.2,
                                             EndColor=[1, 1, 1, .6]),
                  count=10),
    shining=effect(rising("star", GOLD, 7, .26, Spin=90), count=8),
    seeing=effect(far_ring(ICE, 12, .9), count=4),
    silenced=effect(rising("spiral", DREAD, 3, .36, .25, .4, Spin=160), count=8),
    provoked=effect(stream("chevron", "FF5A3C", 2, .8, -.5, .4, Radius=0, IsLocal=True, Variation=0), count=10),
    provoking=effect(halo("ring", "FF7A4A", 4., EndSize=.2), rising("flame", "FF7A4A", 8), count=3, fades=True),
    spirit=effect(*spirit("FFF0B8"), count=8, seconds=2.5), evil_spirit=effect(*spirit(DREAD), count=8, seconds=2.5),
    calling=effect(glowing(stream("spark", "FFF0B8", 24, .5, .5, .18, Radius=.15, Spread=90), "FFFFFF"),
                   flash("FFF0B8", 1., .3), count=4, seconds=1.2),
    hammer_aura=effect(rising("spark", STORM, 16, .3), halo("ring", STORM, 1.8), count=3))


def _template(name, parts, count, distance, seconds, landing, fades):
    children, particle_systems = [], []
    components = [dict(type="EffectInfo", m_particleSystems=particle_systems)]
    for i, part in enumerate([*parts, *landing]):
        child = dict(name=f"part_{i}", position=list(part["at"]), components=[part["component"]])
        child |= {key: part[key] for key in ("template", "children", "layer") if key in part}
        if "rotation" in part:
            child["rotation"] = list(part["rotation"])
        children.append(child)
        if part["component"]["type"] == "ParticleSystem" and i < len(parts):
            particle_systems.append(f"@part_{i}")
        if "moves" in part:
            child["components"].append(dict(type="Animation", Clip=f"res:animation/arenas/{part['moves']}"))
    if seconds:
        components[0]["m_timeLimiter"] = "@"
        components.append(dict(type="EffectTimeLimiter", m_maxTime=seconds))
    if landing:
        components[0]["m_customParticleSet"] = "@"
        components.append(dict(type="EffectCustomParticleSet",
                               _particleSystems=[f"@part_{len(parts) + i}" for i in range(len(landing))]))
    if fades:
        components.append(dict(type="ParticleEffectColorSetter"))
    return dict(name=name, components=components, children=children)


def make(folder):
    templates = {f"effects/{name}": _template(name, **row) for name, row in EFFECTS.items()}
    templates["scripts/EffectManager"] = dict(name="EffectManager", components=[dict(
        type="EffectManager", m_effectProperties=[
            dict(m_effectName=name, m_countEffects=row["count"],
                 m_priorityType="Distance" if row["distance"] else "Time",
                 m_loadingPolicy="PreloadAll" if row["distance"] else "Prototype")
            for name, row in EFFECTS.items()])])
    return [write_json(folder / f"resources/templates/{path}.json", design) for path, design in templates.items()]
