"""Writes the models of objects that can be broken, opened, taken or burnt. Each is a file with parts as nodes that the
game shows, hides and moves by name."""
import numpy as np

from figures.hawk import hawk
from kit import rng
from kit.colours import override_palette
from kit.gltf import Model, quaternions
from kit.mesh import METAL, join, rotation
from kit.occlusion import ambient_occlusion
from kit.shapes import beam, board, box, lathe, loft, tube
from places.figureheads import FIGUREHEADS, figurehead
from places.houses import (GATE_HEIGHT, GATE_WIDTH, House, gate_beam, gate_frame, gate_leaf, gate_rubble, gate_tower,
                           gate_tower_foot, key_gate_foot, key_gate_frame, key_gate_grille)
from places.props import (SIDES, banner, broken_barrel, crate, foot_ring, grail, hearth, hearth_fire, jar, jar_shards,
                          key, post, rune_stone, sack, thunder_hammer, treasure, worn)
from places.regions import REGIONS, look_of
from places.scaffold import scaffold
from places.ships import Ship, pennant


class ObjectModel(Model):
    """A model of an object on the ground."""

    def part(self, name, mesh=None, parent=None, at=(0, 0, 0), beside=()):
        """Adds a part with its ambient occlusion. `beside` are other objects that block the light, in the part's own
        space."""
        ao = None if mesh is None else ambient_occlusion(mesh, beside)
        return self.node(name, parent, mesh, at, ao=ao)

    def add_rotation_clip(self, clip, node, axis, keys):
        """Adds a clip that rotates a part. `keys` are seconds and degrees."""
        times, degrees = zip(*keys)
        self.clip(clip, times, [self.axis_rotation_track(node, axis, degrees)])

    def add_movement_clip(self, clip, node, position, keys):
        """Adds a clip that moves a part. `keys` are seconds and metres."""
        times = [time for time, *_ in keys]
        self.clip(clip, times, [(node, "translation", [np.add(position, offset) for _, *offset in keys])])

    @staticmethod
    def axis_rotation_track(node, axis, degrees):
        return ObjectModel.rotation_track(node, [rotation(axis, angle) for angle in degrees])

    @staticmethod
    def rotation_track(node, matrices):
        return node, "rotation", quaternions(matrices)


def _add_hit_clip(model, body, strength=1.):
    """Adds the clip for a hit. It only moves the visible part: the object stays where it is."""
    model.add_rotation_clip("take_hit", body, "x", [(time, strength * degrees) for time, degrees in
                                                    ((0, 0), (.05, -4), (.14, 3), (.24, -1.5), (.34, 0))])


# ---- Breakable objects: a part for each stage of damage

def barrel(model):
    root = model.part("barrel")
    body = model.part("body", parent=root)
    for stage in range(3):
        rng.seed("barrel")
        model.part(f"stage_{stage}", broken_barrel(stage), body)
    model.part("tag_health_bar", parent=root, at=(0, 1.4, 0))
    _add_hit_clip(model, body)


def jars(pot, shards):
    """Two jars: whole, and after somebody ran into them."""
    def build(model):
        root = model.part("jars")
        for name, create in (("whole", pot), ("broken", shards)):
            rng.seed("jars")
            model.part(name, join(create().rotate("y", 20), create().scale(.8).put(.5, 0, .22, 130)), root)
        model.part("tag_break", parent=root, at=(.2, .4, .1))
    return build


def crates(model):
    """A crate in three stages: whole, broken at the top, and boards on the ground."""
    root = model.part("crate")
    body = model.part("body", parent=root)
    intact = crate(1.1)
    middle = intact.centres()
    model.part("stage_0", intact, body)
    model.part("stage_1", join(intact.select(~((middle[:, 1] > .7) & (middle[:, 0] > -.1))),
                               box(.9, .06, .2, "wood_light").rotate("y", 30).move(.5, .02, .8)), body)
    model.part("stage_2", join([box(.16, 1., .07, worn("wood_light")).rotate("x", 90).rotate("y", rng.uniform(0, 360))
                                .move(rng.uniform(-.7, .7), .05 + .04 * i,
                                      rng.uniform(-.7, .7)) for i in range(8)]), body)
    model.part("tag_health_bar", parent=root, at=(0, 1.5, 0))
    _add_hit_clip(model, body)


def rubble(intact):
    """Debris in the colours of the object."""
    paints, between = intact.colours.reshape(-1, 4), rng.uniform
    return join([box(.15, between(.4, .8), .06, rng.choice(paints)).rotate("x", 90).rotate("y", between(0, 360))
                 .move(between(-.6, .6), .04 + .03 * i, between(-.6, .6)) for i in range(8)])


def breakable(create):
    """Three stages: whole, without a side, and on the ground."""
    def build(model):
        root, intact = model.part("thing"), create()
        body, tall = model.part("body", parent=root), intact.size()[1]
        x, y, _ = intact.centres().T
        stages = intact, intact.select((y < .5 * tall) | (x < -.05)).with_back(.03), rubble(intact)
        for stage, mesh in enumerate(stages):
            model.part(f"stage_{stage}", mesh, body)
        model.part("tag_health_bar", parent=root, at=(0, tall + .4, 0))
        _add_hit_clip(model, body)
    return build


def gate(model):
    """Towers that stay, and two leaves for each stage, which swing open. At the last stage, nothing is left of them.
    The towers and the beam between them are hidden when they block the view."""
    root = model.part("gate")
    for side, name in zip(SIDES, ("left", "right")):
        model.part(f"tower_{name}", gate_tower(side), root)
        model.part(f"foot_{name}", gate_tower_foot(side), root)
    model.part("beam", gate_beam(), root)
    body = model.part("body", parent=root)
    opening = []
    for stage in range(4):
        holder = model.part(f"stage_{stage}", gate_rubble(stage) if stage else None, body)
        if stage == 3:
            break
        for side, name in zip(SIDES, ("left", "right")):
            rng.seed("gate planks")
            hinge = side * GATE_WIDTH / 2, 0, 0
            leaf = model.part(f"leaf_{name}_{stage}", gate_leaf(side, stage), holder, hinge,
                              [gate_frame().move(*-np.array(hinge))])
            rng.seed("gate planks")
            model.part("whole", gate_leaf(side, stage, for_outline=True), leaf)  # invisible, for the gate's outline
            opening.append((side, leaf))
    for clip, degrees in (("open", (0, 8, 88, 95, 92)), ("close", (92, 84, 6, -2, 0))):
        times = (0, .2, 1.1, 1.35, 1.5)
        model.clip(clip, times, [model.axis_rotation_track(node, "y", [side * angle for angle in degrees])
                                 for side, node in opening])
    model.part("tag_health_bar", parent=root, at=(0, GATE_HEIGHT + .7, .4))
    _add_hit_clip(model, body, .4)


# ---- Objects that characters use

def key_gate(model):
    root = model.part("keygate")
    model.part("frame", key_gate_frame(), root)
    model.part("foot", key_gate_foot(), root)
    grille = model.part("grille", key_gate_grille(), root, beside=[key_gate_frame()])
    model.add_movement_clip("open", grille, (0, 0, 0),
                            ((0, 0, 0, 0), (.15, 0, .06, 0), (1.3, 0, -3.1, 0), (1.5, 0, -3, 0)))
    model.add_movement_clip("close", grille, (0, 0, 0), ((0, 0, -3, 0), (.5, 0, 0, 0), (.6, 0, -.08, 0), (.7, 0, 0, 0)))


def fireplace(stones):
    """A fireplace without its flames, which the game adds while it burns."""
    def build(model):
        root = model.part("fireplace", stones())
        model.part("tag_fire", parent=root, at=(0, .1, 0))
    return build


def flames(model):
    model.part("flames", hearth_fire())


def floating(mesh):
    """An object that rotates and bobs in the air: something to pick up, or a flag that marks a target."""
    def build(model):
        root = model.part("item")
        body = model.part("body", mesh(), root)
        times = np.linspace(0, 3, 13)
        rotations = model.axis_rotation_track(body, "y", times * 120)
        rises = [(0, .12 + .08 * np.sin(time * 2 * np.pi / 3), 0) for time in times]
        model.clip("idle", times, [rotations, (body, "translation", rises)])
        model.part("tag_effect", parent=root, at=(0, .8, 0))
    return build


def loot(kind):
    """Poor loot is a sack. Common loot is a treasure chest, and rich loot a larger one."""
    def build(model):
        size = dict(poor=.75, common=.95, rich=1.2)[kind]
        root = model.part("loot", sack().scale(1.2) if kind == "poor" else treasure().scale(size))
        model.part("tag_effect", parent=root, at=(0, .9 * size, 0))
    return build


def bag(cloth, ribbon, sign):
    """A sack for the screen on which it is opened. Its neck is tied, or open."""
    def build(model):
        belly = lathe([(.42, 0), (.74, .2), (.82, .52), (.72, .86), (.46, 1.1), (.34, 1.2)], 11, cloth).vary(.05)
        band = lathe([(.36, 1.16), (.4, 1.22), (.36, 1.3)], 11, ribbon)
        tied = lathe([(.33, 1.26), (.27, 1.34), (.46, 1.58), (.38, 1.64), (.05, 1.5)], 11, cloth).vary(.08)
        mouth = lathe([(.33, 1.26), (.4, 1.38), (.58, 1.56), (.55, 1.62), (.44, 1.54)], 11, cloth).vary(.08)
        inside = lathe([(.44, 1.53), (.43, 1.55)], 11, "wood_dark")
        root = model.part("bag", join(belly, band, sign().rotate("x", -6).put(.26, .5, -.78, -18)))
        model.part("tied", tied, root)
        model.part("open", join(mouth, inside), root)
    return build


def _vault(radius, low, high, paint, **fields):
    """Half a cylinder along x."""
    return loft([[(x, .8 * radius * np.sin(angle), radius * np.cos(angle)) for angle in np.linspace(0, np.pi, 9)]
                 for x in (high, low)], paint, **fields)


def chest(wood, trim, gem=None):
    """A chest for the screen on which it is opened. It is full of gold until somebody empties it."""
    dark = "wood_dark"

    def build(model):
        straps = [box(.13, .57, .05, trim, cut=.02, surface=METAL).move(side * .4, 0, z) for side in SIDES
                  for z in (-.37, .37)]
        rims = [box(1.27, .08, .09, trim, surface=METAL).move(0, .5, side * .35) for side in SIDES] + \
            [box(.09, .08, .74, trim, surface=METAL).move(side * .59, .5) for side in SIDES]
        lock = [box(.25, .27, .08, trim, cut=.03, surface=METAL).move(0, .27, -.4),
                box(.07, .12, .04, "ink").move(0, .34, -.45)]
        if gem:
            lock += [lathe([(.07, 0), (.05, .04), (0, .06)], 6, gem).rotate("x", -90).move(side * .4, .27, -.39)
                     for side in SIDES]
        body = join([box(1.2, .54, .07, wood).move(z=side * .335) for side in SIDES],
                    [box(.07, .54, .6, wood).move(side * .565) for side in SIDES], box(1.1, .06, .62, dark), straps,
                    rims, lock)
        lid = join(_vault(.37, -.6, .6, wood), box(1.1, .02, .62, dark).move(y=-.02),
                   [_vault(.395, middle - .07, middle + .07, trim, surface=METAL) for middle in (-.4, .4)],
                   [box(1.27, .07, .09, trim, surface=METAL).move(0, -.03, side * .35) for side in SIDES],
                   [box(.09, .07, .74, trim, surface=METAL).move(side * .59, -.03) for side in SIDES])
        heap = [lathe([(.09, 0), (.095, .02), (.08, .035)], 9, ("F0BE52", "E2A63C", "FFD978")[i % 3], surface=METAL)
                .rotate("x", rng.uniform(-35, 35)).rotate("z", rng.uniform(-35, 35))
                .move(x := rng.uniform(-.46, .46), .38 + .2 * (1 - (x / .5) ** 2) * rng.uniform(.5, 1),
                      rng.uniform(-.24, .22)) for i in range(90)]
        root = model.part("chest")
        model.part("body", body, root)
        hinge = 0, .56, .37
        model.part("lid", lid.move(0, .06, -.37), root, hinge)
        model.part("lid_back", lid.move(0, .06, -.37).rotate("x", 104), root, hinge)  # the lid of an empty chest
        model.part("gold", join(lathe([(.5, .3), (.42, .42), (.2, .52), (0, .55)], 14, "C4862E").scale(1.05, 1, .58),
                                heap), root)
    return build


def plinth(model):
    """A pedestal for a chest outdoors. The chest stands at the origin, and the pedestal's foot is far below it."""
    model.part("plinth", join(box(1.62, .16, 1.1, "rock_light", low=-.16, cut=.05).vary(.05),
                              box(1.4, 20, .92, "rock", low=-20.16, cut=.06).vary(.05)))


def patch():
    return box(.36, .36, .05, "gold", low=-.18)


def rune_sign():
    return join(beam((0, -.24, 0), (0, .24, 0), .07, .05, "rune"), beam((0, .2, 0), (-.17, .04, 0), .07, .05, "rune"),
                beam((0, .02, 0), (-.17, -.14, 0), .07, .05, "rune")).glowing()


def hammer(model):
    root = model.part("thor_hammer", thunder_hammer())
    model.part("tag_effect", parent=root, at=(0, 1.5, 0))


def chains(model):
    """Chains around a body, as wide as the hips: one at the bottom, two at the top."""
    link = tube([(.085 * np.sin(angle), .05 * np.cos(angle), 0) for angle in np.arange(7) * np.pi / 3], .017, 3, "iron",
                surface=METAL)

    def links(radius, tilt):
        count = int(radius * 48)
        return join([link.rotate("x", 90 * (i % 2)).put(radius * np.sin(angle), 0, radius * np.cos(angle),
                                                        np.degrees(angle))
                     for i, angle in enumerate(np.arange(count) * 2 * np.pi / count)]).rotate("x", tilt)
    root = model.part("chains")
    hips, spine = model.part("hips", parent=root), model.part("spine", parent=root)
    model.part("chain_1", links(.35, 6), hips)
    model.part("chain_2", links(.37, -9), spine)
    model.part("chain_3", links(.35, 11), spine, (0, .16, 0))


def control_point(model):
    """A stone circle that glows in the colour of its owners."""
    stones = [rune_stone().scale(.34).put(5.8 * np.sin(angle), -.05, 5.8 * np.cos(angle), np.degrees(angle) + 180)
              for angle in np.arange(9) * 2 * np.pi / 9]
    root = model.part("control_point")
    model.part("stones", join(stones), root)
    model.part("marker", foot_ring().scale(3.2), root)


def player_ring(model):
    model.part("ring", foot_ring())


# ---- Ships

def drakkar(look):
    """A longship with one of the looks that ship_look returns: the same hull, with more and more details."""
    def build(model):
        ship = Ship(has_shields=look > 1, wood="wood" if look < 3 else "wood_dark")
        root = model.part("drakkar")
        body = model.part("ship", parent=root)
        hull, mast = ship.hull(), ship.mast()
        if look > 2:
            hull = join(hull, [post(1.2, "wood", "gold").put(side * 1.1, .5, end * 3.6, 0, .7) for side in SIDES
                               for end in SIDES])
        model.part("hull", join(hull, mast), body, beside=[ship.sail()])
        model.part("sail", ship.sail("team", "linen" if look < 3 else "gold"), body, beside=[hull])
        model.part("flag", pennant(), body, (0, 7.1, -.1))
        model.part("tag_flag", parent=body, at=(0, 7.1, -.1))
        model.part("tag_drakkar_head", parent=body, at=ship.head_position())
        model.part("tag_health", parent=root, at=(0, 5.2, 0))
        for name, position in (("tag_fire_1", (0, 1., 2.5)), ("tag_fire_2", (.4, 1., -.5)),
                               ("tag_fire_3", (-.4, 1., -3))):
            model.part(name, parent=body, at=position)
        times = (0, .6, 1.4, 2.4, 3.6, 5.)
        model.clip("drakkar_sinking", times, [
            (body, "translation", [(0, 0, 0), (0, -.1, 0), (.2, -.5, -.3), (.5, -1.2, -1.2), (.8, -2.4, -2.2),
                                   (1., -4.2, -2.6)]),
            model.axis_rotation_track(body, "z", (0, 3, -10, -24, -38, -52))])
        rocking = np.linspace(0, 4, 9)
        model.clip("rocking", rocking, [model.axis_rotation_track(body, "z", 1.4 * np.sin(rocking * np.pi / 2))])
    return build


def fishing_boat(model):
    """A small boat with a brown sail."""
    ship = Ship(5.4, .95, "wood_light", "straw", False)
    sail = ship.sail("B5653A", "C98A55").scale(.46, .52, .5).move(0, .35, 0)
    model.part("boat", join(ship.hull(), ship.mast().scale(.7, .52, .7).move(0, .25, 0), sail).move(y=-.3))


def gull(model):
    """A gull with separate wings."""
    paint = "F4F6F6"
    body = lathe([(.02, -.42), (.11, -.2), (.13, .08), (.07, .3), (.015, .42)], 6, paint).rotate("x", 90)
    root = model.part("gull", join(body, lathe([(.03, .4), (.005, .52)], 4, "gold").rotate("x", 90)))
    for side, name in zip(SIDES, ("right", "left")):
        wing = board([(0, .14), (side * .55, .2), (side * 1.15, -.04),
                      (side * .5, -.06), (0, -.16)], .02, paint).rotate("x", 90)
        tip = wing.centres()[:, 0] * side > .72
        model.part(f"wing_{name}", wing.paint(tip, "5B6670"), root, (side * .08, .05, 0))


# ---- Houses

def house(length, width, options):
    """A house that can be robbed. Its door opens inwards. `options` contains the house's other options."""
    def build(model):
        plan = House(length=length, width=width, **options)
        root, body = model.part("house"), plan.body()
        model.part("body", body, root)
        model.part("foot", plan.foot(), root)
        door = model.part("door", plan.door_leaf(), root, plan.hinge(), [body.move(*-np.array(plan.hinge()))])
        model.add_rotation_clip("door_open", door, "y", ((0, 0), (.25, 70), (.4, 96), (.55, 90)))
        model.add_rotation_clip("door_close", door, "y", ((0, 90), (.5, 4), (.6, 0)))
        model.part("tag_key", parent=root, at=(0, 4.6, length / 2))
    return build


OBJECTS = {
    "breakable/barrel": barrel, "breakable/jars": jars(jar, jar_shards), "breakable/crate": crates,
    "breakable/gate": gate,
    "interactive/keygate": key_gate, "interactive/fireplace": fireplace(hearth), "interactive/flames": flames,
    "interactive/thor_hammer": hammer,
    "interactive/key": floating(key), "interactive/grail": floating(grail),
    **{f"interactive/loot_{kind}": loot(kind) for kind in ("poor", "common", "rich")},
    "interactive/sack_materials": bag("DCC282", "rowan", patch),
    "interactive/sack_runes": bag("8FA6BA", "gold", rune_sign),
    "interactive/chest_1": chest("wood", "iron"), "interactive/chest_2": chest("9A6238", "C98A4A"),
    "interactive/chest_3": chest("7A3B2E", "gold", "7CC0F6"),
    "interactive/plinth": plinth,
    "interactive/player_ring": player_ring, "interactive/control_point": control_point,
    "interactive/chains": chains, "pets/hawk": hawk, "village/boat": fishing_boat, "village/gull": gull,
    "village/scaffold": lambda model: model.part("scaffold", scaffold()),
    **{f"interactive/flag_{aim}": floating(lambda cloth=cloth: banner(cloth, 3.4).scale(.7))
       for aim, cloth in dict(terrain="gold", opponent="rowan", fireplace="clan").items()},
    **{f"drakkars/drakar_{look:02}": drakkar(look) for look in (1, 2, 3)},
    **{f"drakkars/head_{kind}_gen_{look:02}":
       lambda model, kind=kind, look=look: model.part("head", figurehead(kind, look))
       for kind in FIGUREHEADS for look in (1, 2, 3)},
}


def make(folder, name):
    return [_save(folder / f"resources/models/{name}.glb", OBJECTS[name])]


# Objects with different models in each region: the folder of the model, and the function that creates it.
REGIONAL_OBJECTS = dict(barrel=("breakable", breakable), crate=("breakable", breakable),
                        fireplace=("interactive", fireplace),
                        jars=("breakable", lambda pot: jars(pot, lambda: rubble(pot()).scale(.5))))


def make_regional(folder, region):
    area = REGIONS[region]
    with override_palette(area.palette):
        return [_save(folder / f"resources/models/{model_folder}/{look_of(region, kind)}.glb", build(area.thing(kind)))
                for kind, (model_folder, build) in REGIONAL_OBJECTS.items() if kind in area.things]


def make_house(folder, region, name, length, width, look):
    area = REGIONS[region]
    with override_palette(area.palette):
        return [_save(folder / f"resources/models/houses/{region}/{name}.glb", house(length, width, area.house(look)))]


def _save(path, build):
    rng.seed(path.stem)
    model = ObjectModel()
    build(model)
    model.save(path)
    return path
