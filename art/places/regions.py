"""Defines what makes the arenas different, besides their layout: colours, houses, walls, trees and props."""
import dataclasses
from typing import Callable

from kit import rng
from kit.mesh import join
from kit.shapes import beam, box, lathe, rock
from places import plants, props, variants
from places.houses import boulder_wall, field_wall, palisade, stone_wall, town_house, town_house_foot, wattle
from places.ships import beached_ship

# The looks of houses, by their names in layout files.
HOUSE_LOOKS = dict(
    slate=dict(), straw=dict(roof_paint=("straw", "straw_dark"), door="clan"),
    turf=dict(roof_paint=("grass_dark", "moss")), hall=dict(walls=2.5, roof=3.4, rows=9, emblem="gold"))
THINGS = dict(lantern=props.lantern, barrel=props.barrel, crate=props.crate, sack=props.sack, cart=props.cart,
              fish_rack=props.fish_rack, logs=props.logs, rune_stone=props.rune_stone, anvil=props.anvil,
              banner=props.banner, jars=props.jar, fireplace=props.hearth, ship=beached_ship)


@dataclasses.dataclass
class Cover:
    """A tree on the field, or a house that nobody can enter. It is hidden while it stands between the camera and a
    character. `make` returns its parts, and it blocks the view from the height `low` up to `top`."""
    make: Callable
    wide: float
    low: float
    top: float
    foot: Callable = None  # remains when the rest is hidden


COVERS = dict(birch=Cover(plants.birch_parts, 2.8, 1.2, 5.8), pine=Cover(plants.pine_parts, 3.4, .5, 6.),
              town_house=Cover(lambda: [town_house()], 4.4, .3, 7., town_house_foot))
OAK, POPLAR = Cover(plants.oak_parts, 4.2, 2.2, 5.8), Cover(plants.poplar_parts, 1.8, .8, 7.6)
ANCIENT = Cover(lambda: plants.oak_parts(8.2), 6., 3.4, 8.8)
BARE = Cover(plants.dead_tree_parts, 2.8, 1.6, 5.)


# ---- Objects on the heights around the field

def far_pine(height):
    return plants.pine(height, height * rng.uniform(.22, .27), 6, 3)


def abbey_ruin():
    """Two bays of a ruined church."""
    pillars = [box(.9, tall, .9, "stone", taper=.9, cut=.08).move(x).shade(0, 8, .75, 1.1)
               for x, tall in ((-4.4, 6.), (0, 7.4), (4.4, 3.2))]
    arch = [beam((-3.9, 5.2, 0), (-3.2, 6.6, 0), .6, .7, "stone"),
            beam((-3.3, 6.5, 0), (-2.1, 7.4, 0), .6, .7, "stone"),
            beam((-.5, 5.2, 0), (-1.2, 6.6, 0), .6, .7, "stone"), beam((-1.1, 6.5, 0), (-2.3, 7.4, 0), .6, .7, "stone"),
            beam((.5, 5.2, 0), (1.2, 6.6, 0), .6, .7, "stone")]
    rubble = [box(.8, .5, .6, props.worn("stone"), cut=.05).rotate("y", i * 47).move(2.4 + i * .7, 0, .8 - i * .4)
              for i in range(5)]
    return join(pillars, arch, rubble,
                [rock(1.4, .8, 1.2, 10, "stone_dark", "moss").move(x, 0, .6) for x in (-4, .4, 4)])


def round_tower(height=10., roof=("slate", "slate_dark")):
    body = lathe([(2.1, -1), (1.9, height * .5), (1.8, height), (2.2, height + .1), (2.2, height + .9)], 12, "stone") \
        .vary(.07).shade(0, height, .74, 1.08)
    windows = [box(.4, .9, .3, "tar").move(0, height * fraction, 1.82).rotate("y", angle)
               for fraction, angle in ((.3, 200), (.55, 170), (.8, 195), (.8, 110), (.8, 250))]
    return join(body, windows, lathe([(2.35, height + .8), (1.3, height + 2.6), (.04, height + 5.2)], 12,
                                     roof[0]).vary(.06),
                lathe([(.09, height + 5.1), (.02, height + 5.9)], 4, "gold"))


def world_tree():
    return join(plants.oak(15), [props.lump(.28, "fire_foot", 8).glowing().move(x, y, z) for x, y, z in
                                 ((2.2, 6.6, 1.6), (-2.6, 7, .8), (.4, 6.2, -2.6), (-.8, 6., 2.9), (3., 8., -1.4))])


def troll_head():
    """A troll's head in the cliff."""
    brow = box(5., 1.3, 2., "rock", cut=.3).rotate("x", 12).move(0, 5.2, 1.3)
    eyes = [lathe([(.42, 0), (.25, .2)], 7, "rune").glowing().rotate("x", 90).move(side * 1.2, 4.6, 1.75)
            for side in props.SIDES]
    tusks = [beam((side * 1.1, 1.6, 2.), (side * 1.4, 3.4, 2.5), .5, paint="bone", count=6, taper=.1)
             for side in props.SIDES]
    return join(rock(6.4, 8.6, 4.6, 20, "rock", "rock_light"), brow, eyes, tusks,
                rock(1.9, 1.9, 1.8, 12, "rock", "rock_light").move(0, 3., 1.7),
                box(4.2, 1.1, 1.6, "rock_dark", cut=.25).move(0, .9, 1.4)).shade(0, 9, .78, 1.08)


@dataclasses.dataclass
class Region:
    """What is special in a region. The dictionaries replace entries of the common palette, HOUSE_LOOKS, THINGS and
    COVERS, or add some. `houses` contains options for a look, or for "all"."""
    palette: dict = dataclasses.field(default_factory=dict)
    houses: dict = dataclasses.field(default_factory=dict)
    things: dict = dataclasses.field(default_factory=dict)
    covers: dict = dataclasses.field(default_factory=dict)
    wall: Callable = palisade
    # On the heights: plants with their minimum and maximum height and their number, and single objects with x, z and
    # rotation as in the layout.
    woods: tuple = ((far_pine, 5.5, 8.5, 200), (plants.birch, 4.8, 6.2, 32))
    landmarks: tuple = ()
    litter: Callable = None   # small things in the meadows
    flowers: tuple = ("white", "birch", "9C7FD0")  # their paints

    def house(self, look):
        return HOUSE_LOOKS[look] | self.houses.get("all", {}) | self.houses.get(look, {})

    def thing(self, kind):
        return (THINGS | self.things)[kind]

    def cover(self, kind):
        return (COVERS | self.covers)[kind]


REGIONS = dict(
    breendalen=Region(),
    lindisfarne=Region(  # an island with monks
        palette=dict(grass="7C8A5E", grass_dark="7C6C7C", grass_dry="A0879A", moss="6A7A50", sand="A5A7A2",
                     sand_wet="7A7C84", path="8F8A80", rock="A39A86", rock_light="D2C8AF", rock_dark="7E7768",
                     stone="C2B8A0", stone_dark="968D7A", slate="6F7B86", slate_dark="566370", oak="73904A"),
        houses=dict(all=dict(masonry="stone", has_horns=False), slate=dict(roof_paint=("straw", "straw_dark")),
                    hall=dict(belfry=2.4, door="slate", chimney=False)),
        things=dict(rune_stone=props.high_cross, logs=props.cut_stones, fish_rack=variants.bell, barrel=variants.skep,
                    crate=variants.creel, fireplace=variants.beacon, jars=variants.glazed(.6, .95, 1.6)),
        covers=dict(birch=OAK, pine=OAK),
        wall=field_wall, woods=((plants.oak, 4.6, 6.4, 48), (plants.bush, .7, 1.3, 30)),
        landmarks=((abbey_ruin, -22, 52, 172), (round_tower, 27, 53, 180), (props.high_cross, -50, 33, 110),
                   (props.high_cross, 50.5, 26, 250), (abbey_ruin, 53, 8, 262)),
        flowers=("white", "F0D66A", "D98FB0")),
    trollheim=Region(  # snow, and an ancient creature
        palette=dict(grass="8E9A86", grass_dark="6B7C74", grass_dry="A9A58E", moss="5E7670", sand="C3D6DF",
                     sand_wet="86B2C8", path="A67C56", rock="5B6C7F", rock_light="8FA2B4", rock_dark="3F4C5C",
                     wood="7C5540", wood_light="A67F5C", wood_dark="49332C", pine="2A4F52", pine_light="3B6A68",
                     straw="B39A6C", straw_dark="8F7850"),
        houses=dict(slate=dict(roof_paint=("rock_dark", "tar")), straw=dict(roof_paint=("slate_dark", "rock_dark")),
                    hall=dict(roof_paint=("rock", "rock_dark"), roof=4.)),
        things=dict(rune_stone=lambda: props.idol(2.9, "wood_dark", "wood"),
                    fish_rack=lambda: props.ribs(2.6, 1.7), cart=lambda: props.beast_skull(1.15),
                    barrel=variants.troll_post, crate=variants.furs, fireplace=variants.tusks,
                    jars=variants.glazed(.5, .6, .9)),
        covers=dict(birch=BARE),
        wall=boulder_wall, woods=((far_pine, 6.5, 10.5, 160), (plants.dead_tree, 4, 5.6, 18)),
        landmarks=((lambda: troll_head().scale(1.7), 0, 52, 180), (troll_head, -36, 36, 140), (troll_head, 36, 36, 220),
                   (lambda: props.ribs(9, 4.4), -51.5, 9, 16), (lambda: props.ribs(9, 4.4), 51.5, 9, -16),
                   (lambda: props.beast_skull(2.6), -51, -8, 100), (lambda: props.beast_skull(2.6), 51, -8, 260)),
        litter=lambda: props.ice(rng.uniform(.35, .9)), flowers=("ice", "white", "rune")),
    nemeton=Region(  # a sacred grove
        palette=dict(grass="5F7F4C", grass_dark="44663F", grass_dry="8C8F56", moss="3C6347", sand="A89C80",
                     sand_wet="7F7A68", path="8C7C62", rock="5C6B66", rock_light="8DA08E", rock_dark="3E4A48",
                     stone="8F9888", stone_dark="66736A", wood="7A5A3E", wood_light="A68358", straw="8F8A58",
                     straw_dark="6D6B45", oak="5E8446", oak_dark="37593A"),
        houses=dict(all=dict(roof_paint=("moss", "grass_dark"), door="clan", masonry="plaster"),
                    hall=dict(roof_paint=("oak_dark", "moss"), roof=4.2)),
        things=dict(rune_stone=props.menhir, cart=props.logs, fish_rack=plants.dead_tree, barrel=variants.stump,
                    crate=variants.offerings, jars=variants.glazed(.6, 1.1, .8),
                    bonfire=lambda: join(variants.ring_of_stones(), props.hearth_fire())),
        covers=dict(birch=ANCIENT),
        wall=wattle, woods=((plants.oak, 6, 8.5, 36), (far_pine, 6, 8, 16)),
        landmarks=((world_tree, 0, 54, 0), (props.dolmen, -25, 48.5, 165), (props.dolmen, 25, 48.5, 195),
                   (props.dolmen, -52, 18, 98), (props.dolmen, 52, 18, 262), (props.menhir, -50, 4, 0),
                   (props.menhir, 50, 4, 40), (props.menhir, -34, 46.5, 10), (props.menhir, 34, 46.5, 70)),
        litter=plants.mushrooms, flowers=("rune", "9BEAE2", "B49BE0")),
    paris=Region(  # a rich southern town
        palette=dict(grass="94984C", grass_dark="74843F", grass_dry="CDB268", moss="66803E", sand="BFB5A4",
                     sand_wet="8E8474", path="958A76", rock="B09C7C", rock_light="D9C7A2", rock_dark="8A7759",
                     stone="CDBB98", stone_dark="A39272", slate="A9694E", slate_dark="8C5240", wall="E6D6B0",
                     oak="7A8F3C", oak_dark="56742F"),
        houses=dict(all=dict(masonry="plaster", has_horns=False), straw=dict(roof_paint=("slate", "slate_dark")),
                    turf=dict(roof_paint=("56708A", "435A73")),
                    hall=dict(masonry="stone", roof_paint=("56708A", "435A73"), belfry=3., roof=3.8, chimney=False)),
        things=dict(rune_stone=props.well, fish_rack=props.stall, logs=props.cut_stones, barrel=variants.amphora,
                    crate=variants.market_basket, fireplace=variants.brazier, jars=variants.glazed(.45, 1.05, 1.9)),
        covers=dict(birch=POPLAR, pine=POPLAR),
        wall=stone_wall, woods=((plants.poplar, 7, 10, 110), (plants.oak, 5, 6.5, 40)),
        landmarks=tuple((lambda: round_tower(9, ("56708A", "435A73")), x, z, 180) for x, z in
                        ((-30, 51), (-10, 52.5), (10, 52.5), (30, 51), (-53.5, 14), (53.5, 14))),
        flowers=("white", "D95F6A", "F0C84A")),
)


def look_of(region, kind):
    """Returns the name of a prop's model in this region, or of the common one if the region has none of its own."""
    return f"{kind}_{region}" if kind in REGIONS[region].things else kind


def looks_of(kind):
    """Returns the names of all models of this kind."""
    return sorted({look_of(region, kind) for region in REGIONS})
