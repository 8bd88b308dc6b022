"""Creates the players' village at its bay: the ground between cliffs, roads, piers, a waterfall, and a site for each
building."""
import numpy as np

from kit import rng
from kit.colours import colour
from kit.mesh import join, unit
from kit.rng import uniform
from kit.shapes import beam, box, lathe, noise, quads, rock, smooth_step
from places import plants, props
from places.buildings import AFLOAT, BUILDINGS, complete_building
from places.houses import pier
from places.land import terraces
from places.landscape import Landscape

# x, z, the direction of the front, and the radius in metres that is kept free.
BUILDING_SITES = dict(great_hall=(0, 27, 180, 9), clan_hall=(-25, 22, 140, 7), smithy=(-17, 7, 165, 6),
                      shrine=(30, 15, 205, 6),
                      ting=(14, 7, 180, 6), videzevud=(0, 1, 180, 5), shipyard=(-27, 0, 200, 7),
                      drakkar=(-8.6, -18.5, 180, 7),
                      knorr=(13.5, -18, 172, 6))
# The points of each road and half its width, and x, z and radius of each yard.
ROADS = (([(0, -7), (0, 4), (0, 13)], 1.5), ([(-24, 4), (-17, 2), (0, 3), (14, 2), (25, 5), (28, 9)], 1.2),
         ([(-12, 3), (-22, 12), (-24, 17)], 1.1))
YARDS = ((0, 1, 4), (14, 7, 4.5), (-17, 5, 4.5), (0, 17, 2.5))
TORCHES = ((-3, -5), (3, -4.5), (-6, 9), (6, 9.5), (22, 2), (-25, 4))
GOODS = ((props.crate, 7, -5.5), (props.barrel, 7.6, -4.3), (props.barrel, 6.4, -4.6), (props.barrel, -7, -5),
         (props.crate, -7.6, -4), (props.cart, -9, 13), (props.fish_rack, 22, -2), (props.fish_rack, 26, -3),
         (props.logs, -11, -1), (props.barrel, -20.5, -5), (props.well, 7, 12.5), (props.crate, -21, 1.5))
FIELDS = ((20.8, 27), (27, 27))  # x and z of each
HAY = (9, 21), (-10.5, 23), (20.5, 14.5), (-13.5, 12.4)
FENCES = (((17.8, 24.2), (17.8, 29.8)), ((17.8, 29.8), (30, 29.8)), ((30, 29.8), (30, 24.2)), ((30, 24.2), (21, 24.2)))
PASTURE = (-14, 17, 5.5)  # x, z and radius
WATERFALL = -15.5, 43.4  # x and z of its lower end
# The people in the village: the model, x, z, the height above the ground, the direction, and the animation clip.
PEOPLE = [("peasant", 23.6, 22.8, 0, 20, "p_watch"), ("peasant", 23.4, -4.4, 0, 185, "p_greathall_idle"),
          ("militiaman", 3.1, 15.6, 0, 190, "m_watch"), ("militiaman", -4.3, -7.6, 1., 160, "m_greathall_idle"),
          ("peasant", -11.2, 15.2, 0, 250, "p_talk"), ("skald", 7.4, -1.6, 0, 240, "sk_play"),
          ("peasant", 5.9, -2.3, 0, 60, "p_talk")]


def sheep():
    wool = [props.lump(size, "F0EAD9", 12, 1).move(0, .38, z) for size, z in ((.34, -.22), (.37, .08), (.3, .32))]
    return join(wool, lathe([(.1, 0), (.12, .14), (.06, .3)], 6, "4A4038").rotate("x", 75).move(0, .62, .5),
                [beam((x, 0, z), (x, .4, z), .08, paint="4A4038") for x in (-.14, .14) for z in (-.2, .26)]) \
        .with_spherical_normals(0, .3, 0, .4)


class Village(Landscape):
    # The outline of the walkable ground.
    field = np.array([(-45, -16), (45, -16), (46, 10), (44, 40), (20, 43), (-20, 43), (-44, 40), (-46, 10)], float)

    shore = 0
    has_calm_cliffs = True

    def __init__(self):
        rng.seed("village")
        super().__init__(ROADS, YARDS)
        things = [self._works(), self._farm(), self._cliffs(), self._waterfall()]
        self.woods = self._woods()
        self.things = join(things, self._stones())
        self.grass = join(self._grass())
        self.fires = [(x, self.land.y(x, z) + 2, z, 5.) for x, z in TORCHES]

        self.points = {name: ((x, .35 if name in AFLOAT else self.land.y(x, z), z), yaw)
                       for name, (x, z, yaw, _) in BUILDING_SITES.items()}

    # ---- The ground

    @staticmethod
    def inland(x, z):
        x = np.asarray(x, float)
        return z - (-7 - .0115 * x * x + 1.6 * np.sin(x * .16 + 1))

    def height(self, x, z):
        """Returns the height of the ground, which is level at buildings."""
        x, z = np.asarray(x, float), np.asarray(z, float)
        y = self._natural_height(x, z)
        for name, (site_x, site_z, _, radius) in BUILDING_SITES.items():
            if name not in AFLOAT:
                distance = np.hypot(x - site_x, z - site_z)
                weight = smooth_step(radius + 3.5, radius * .7, distance)
                y = y + (self._natural_height(np.array(float(site_x)), np.array(float(site_z))) - y) * weight
        return y

    def _natural_height(self, x, z):
        """Returns the height without buildings: a beach, a terrace, two hills for the great hall and the shrine, and
        the cliffs around them."""
        inland = self.inland(x, z)
        broad, fine = noise(x * .09, z * .09, 3, 2), noise(x * .3, z * .3, 2, 5)
        y = np.where(inland < 0, inland * .3, inland * .16 + .05) + .08 * fine
        y = np.minimum(np.maximum(y, -8), 1.25 + .08 * fine) + 1.2 * smooth_step(8, 12, inland)
        y = y + 3.6 * smooth_step(0, .16, 1 - np.hypot(x / 17, (z - 27) / 14) + .05 * broad)
        y = np.where(y < 6, y + 2.2 * smooth_step(0, .18, 1 - np.hypot((x - 31) / 12.5, (z - 16) / 11) + .06 * broad),
                     y)
        y = y + terraces(np.abs(x) - (46 + 3 * np.sin(z * .12) + 3 * broad), 3.4, 4.4,
                         3.3) * smooth_step(-14, 0, inland) * \
            (1 + .12 * broad)
        plane_x = 6 * np.floor(x / 6) + 3  # the northern cliff is made of planes: this is the middle of the one at x
        behind = z - (44 + 3 * np.sin(plane_x * .1) + 3 * noise(plane_x * .09, np.full_like(plane_x, 47 * .09), 3, 2))
        return np.where(behind > 0, np.maximum(y, 2.5 + terraces(behind, 3.6, 5.2, 4.3)), y)

    # ---- Buildings

    def put_building(self, name, mesh):
        position, yaw = self.points[name]
        return mesh.put(*position, yaw)

    def buildings(self, level):
        """The buildings for pictures. The game shows those of the player, with their own fires."""
        return join([self.put_building(name, complete_building(name, level)) for name in BUILDINGS])

    @staticmethod
    def houses():
        """Returns nothing, since all buildings belong to the player."""

    def _works(self):
        """Structures that don't belong to a building."""
        return [props.steps(4, 10, .62, .38).rotate("y", 180).move(0, self.land.y(0, 10.2) - .1, 17),
                pier(13).move(-4.6, 0, -6.5), pier(13).move(8.6, 0, -7), pier(3, 3).rotate("y", 90).move(-4, 0, -18),
                [self.land.put(props.torch_stand(), x, z) for x, z in TORCHES],
                [self.land.put(thing(), x, z, uniform(-40, 40)) for thing, x, z in GOODS]]

    def _farm(self):
        """Rows of cabbage behind a fence, hay, and sheep."""
        parts = [self.land.put(props.lump(uniform(.9, 1.2), "straw", 14, 1.1), x, z) for x, z in HAY]
        for x, z in FIELDS:
            parts += [self.land.put(box(.5, .16, 4.2, "5F4632"), x + (i - 2) * .95, z) for i in range(5)]
            parts += [self.land.put(props.lump(uniform(.16, .24), ("grass_dark", "oak", "clan")[i % 3], 8), x
                                    + (i - 2) * .95,
                                    z + (row - 3) * .62) for i in range(5) for row in range(7)]
        for (x0, z0), (x1, z1) in FENCES:
            posts = np.linspace((x0, z0), (x1, z1), int(np.hypot(x1 - x0, z1 - z0) / 1.6) + 1)
            parts += [self.land.put(beam((0, -.2, 0), (0, 1.05, 0), .14, paint="wood_dark", count=5), *post)
                      for post in posts]
            parts += [beam((a[0], self.land.y(*a) + high, a[1]), (b[0], self.land.y(*b) + high, b[1]), .09,
                           paint="wood")
                      for a, b in zip(posts, posts[1:]) for high in (.45, .85)]
        x, z, radius = PASTURE
        return parts + [self.land.put(sheep(), x + uniform(-1, 1) * radius * .6, z + uniform(-1, 1) * radius * .6,
                                      uniform(0, 360)) for _ in range(9)]

    def _waterfall(self):
        """A stream that follows the terraces of the cliff, white where it hits them, and the pool below. Its moving
        parts are the particles in places/village_scene.py."""
        x, foot = WATERFALL
        bed = self.land.profile(x)
        bed = bed[bed[:, 2] > foot + 1]
        bed = bed[:np.argmax(bed[:, 1] > bed[:, 1].max() - .3) + 3]
        down = -np.gradient(bed[:, 1:], axis=0)
        outwards = unit(np.c_[-down[:, 1], down[:, 0]])  # the direction away from the rock, in y and z
        rows, strands = np.arange(len(bed)), np.linspace(-1, 1, 11)
        half_width = np.linspace(2.5, 1.5, len(bed)) + .2 * np.sin(rows * 1.9)
        # The distance from the rock, which is negative at the edges, so that they end inside of it.
        rise = .45 * (1 - strands ** 2) - .08 + .05 * np.sin(strands * 17)
        vertices = np.empty((len(bed), len(strands), 3))
        vertices[..., 0] = x + .25 * np.sin(rows * 1.3)[:, None] + half_width[:, None] * strands
        vertices[..., 1:] = bed[:, None, 1:] + outwards[:, None] * rise[:, None]
        water = quads([[vertices[row, i], vertices[row + 1, i], vertices[row + 1, i + 1], vertices[row, i + 1]]
                       for row in rows[:-1] for i in range(len(strands) - 1)])
        is_steep = np.repeat(np.diff(bed[:, 1]) > .8, len(strands) - 1)
        tones = np.array([colour(paint) for paint in ("6FB4CC", "B9E4EA", "8CCADA", "DDF3F5", "7DBFD3")])
        streaks = tones[np.tile(np.arange(len(strands) - 1) * 3 % 5, len(bed) - 1)]
        colours = np.where(is_steep[:, None], streaks, colour("EAF7F8"))
        water = water.replace(colours=np.repeat(np.tile(colours, (2, 1))[:, None], 3, 1),
                              normals=np.broadcast_to(unit((0, .55, -1)), water.normals.shape).copy()).vary(.03)
        pool = self.land.y(x, foot - 1.4)
        stones = [rock(uniform(1.2, 2.2), uniform(.7, 1.4), uniform(1.2, 2), 14, top="moss").put(
            x + 5.2 * np.cos(i * .62), pool - .3, foot - 1 + 3.6 * np.sin(i * .62), i * 50, .8) for i in range(10)]
        return [water, stones, lathe([(4.2, -.3), (4., .06)], 14, "4FA6AC").scale(1.25, 1, .8).move(x, pool, foot - .8),
                lathe([(2.4, -.3), (2.2, .09)], 10, "CFEDEE").scale(1.2, 1, .9).move(x, pool, foot + .6)]

    # ---- Plants, and things on the ground

    def _from_buildings(self, x, z):
        return np.min([np.hypot(x - site_x, z - site_z) - radius
                       for site_x, site_z, _, radius in BUILDING_SITES.values()], 0)

    @staticmethod
    def _from_people(x, z):
        return np.min([np.hypot(x - person_x, z - person_z) for _, person_x, person_z, *_ in PEOPLE], 0)

    @staticmethod
    def _from_farm(x, z):
        pasture_x, pasture_z, radius = PASTURE
        return np.minimum(np.maximum(np.abs(x - 24) - 7.5, np.abs(z - 27) - 4),
                          np.hypot(x - pasture_x, z - pasture_z) - radius)

    def _cliffs(self):
        stones = [rock(uniform(4, 6), uniform(4, 6.5), uniform(3.2, 5), 8, top="grass_dark") for _ in range(5)]
        # For each rock: x, z, and its offset in x and z from a point at the foot of the cliff. The rock stands at the
        # same height as that point.
        spots = [(side * (47.5 + 3 * np.sin(z * .12) + uniform(-.8, 1.2)), z, side * 2.5, 0) for side in props.SIDES
                 for z in np.arange(-30, 46, 4.2)] + [(x, 45 + 3 * np.sin(x * .1), 0, 2.5)
                                                      for x in np.arange(-44, 45, 4.6) if abs(x - WATERFALL[0]) > 4]
        return [rng.choice(stones).put(x, max(self.land.y(x - offset_x, z - offset_z), -1) - .9, z, uniform(0, 360),
                                       uniform(.75, 1.2)) for x, z, offset_x, offset_z in spots]

    def _woods(self):
        pines = [plants.pine(uniform(5.5, 8.5), uniform(1.4, 1.9), 6, 3) for _ in range(6)]
        birches = [plants.birch(uniform(4.6, 6)) for _ in range(4)]

        def is_wood(x, z):
            on_heights = np.maximum(np.abs(x) - 49, z - 47) > 0
            grove = (noise(x * .14, z * .14, 2, 7) > .42) & (self._from_buildings(x, z) > 3) & \
                (self.land.from_path(x, z) > 1) & (z > 6) & (self._from_farm(x, z) > 1)
            behind_hall = (np.abs(x) < 7) & (z > 33)
            stream = (np.abs(x - WATERFALL[0]) < 4) & (z > WATERFALL[1] - 6)
            return (on_heights | grove) & ~behind_hall & ~stream & (self.land.slope(x, z) < 1.1) & \
                (self.height(x, z) > 2.2)

        def is_edge(x, z):
            """Along the foot of the cliffs."""
            outside = self.outside(x, z)
            return (outside < -.5) & (outside > -7) & (z > 2) & (np.abs(x) > 8) & (np.abs(x - WATERFALL[0]) > 5) & \
                (self._from_buildings(x, z) > 2.5) & (self.land.from_path(x, z) > 1.5) & (self.land.slope(x, z) < .9)
        area = dict(west=-82, east=82, south=-20, north=73, sunk=.15)
        return self.scattered(pines, 260, is_wood, **area) + self.scattered(birches, 70, is_wood, **area) + \
            self.scattered(pines, 26, is_edge, **area) + self.scattered(birches, 22, is_edge, **area)

    def _stones(self):
        stones = [rock(uniform(1.2, 2.2), uniform(.7, 1.4), uniform(1.2, 2), 14, top=top)
                  for top in ("moss", "rock_light", "grass_dark")]

        def is_shore(x, z):
            return (np.abs(self.inland(x, z) + 1.5) < 3.5) & ((np.abs(x) > 17) |
                                                              (self._from_buildings(x, z) > 2)) & (np.abs(x) > 12)
        return self.scattered(stones, 60, is_shore, (.5, 1.6), sunk=.3, west=-70, east=70, south=-60, north=0)

    def _grass(self):
        blades = [plants.grass(paint, height, every=2)
                  for paint, height in (("grass", .34), ("grass_dark", .42), ("grass_dry", .3))]
        flowers = [plants.flower(paint, every=2) for paint in ("white", "birch", "9C7FD0")]

        def is_meadow(x, z):
            edge = self.land.from_path(x, z)
            return (self.height(x, z) > 1.5) & (edge > .35) & ((edge < 1.3) | (noise(x * .3, z * .3, 2, 4) > .2)) & \
                (self._from_buildings(x, z) > -1)
        bushes = [plants.bush(uniform(.45, .8), paint, every=2) for paint in ("grass_dark", "moss", "oak", "rowan")]

        def is_bushy(x, z):
            return is_meadow(x, z) & (self._from_buildings(x, z) > .8) & (noise(x * .2, z * .2, 2, 9) > .25) & \
                (self._from_farm(x, z) > 0) & (self._from_people(x, z) > 1.5)
        return self.scattered(bushes, 60, is_bushy, (.7, 1.2), sunk=.05, west=-46, east=46, south=4, north=43) + \
            self.scattered(blades, 1700, is_meadow, (.7, 1.25), west=-46, east=46, south=-14, north=43) + \
            self.scattered(flowers, 180, is_meadow, (.7, 1.25), west=-46, east=46, south=-14, north=43)

    def obstacles(self):
        """Returns a box for each building, as colliders of the node "location"."""
        return dict(location=join([self.put_building(name, box(radius, 5, radius).move(y=-1))
                                   for name, (_, _, _, radius) in BUILDING_SITES.items()]))
