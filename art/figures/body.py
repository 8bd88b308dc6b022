"""The body of a character, as closed shells. Each shell belongs to one part of the body and reaches into the
neighbouring part. So there are no seams, shells can be combined freely, and removing a part leaves no holes."""
import numpy as np

from figures.skeleton import ARM_DIRECTION, BONES, GRIP, SIDES, Build, X, Y, Z, grip_axes
from kit.colours import mix
from kit.mesh import cross, join, rotation, unit
from kit.shapes import loft, path_rings, ring, shell, smooth_step, tuft

STEEL, IRON, GOLD, BRONZE = "9AA5B1", "59636E", "CE8A2E", "B9773A"
WOOD, LEATHER, DARK, BONE, SKIN = "96643A", "6D4229", "33261F", "E9DCC0", "E3A47C"

PARTS = ("body", "head", "leftarm", "rightarm", "leftleg", "rightleg")

# For each ring around the torso: its height in a body with the hips at .90, half width, depth to the back and to the
# front, and centre.
TORSO = ((.80, .13, .105, .10, 0), (.87, .168, .135, .125, 0), (1.00, .158, .122, .128, .004),
         (1.13, .182, .135, .140, .004),
         (1.25, .218, .145, .158, 0), (1.335, .205, .128, .125, -.006), (1.385, .125, .10, .09, -.01),
         (1.43, .076, .078, .07, -.008), (1.48, .07, .072, .066, 0))
BELLY, CHEST = (1, 2, 3), (4, 5)  # the rows of the belly, and of the chest and shoulders


def darker(paint, amount):
    return mix(paint, "000000", amount)


class Body:
    """The shells of each body part. In all methods, `bones` is the name of a bone, or the weights of several bones by
    name. It can also be a list with one of these for each ring, or a function that returns one of these for a point.
    With a `detail` below 1, small things are left out, and rings have fewer corners."""

    def __init__(self, build: Build, skin=SKIN, hair="7A4A26", detail=1.):
        self.build, self.skin, self.hair, self.detail = build, skin, hair, detail
        self.bind_pose = build.bind_pose()
        self.girth = build.bulk
        self.lift = self.bind_pose["Hips"][1] - .90  # how much higher everything above the hips is than in TORSO
        self.parts = {part: [] for part in PARTS}
        self.padding = 0.  # the thickness of the armour under a cloak, in metres
        self._torso = np.array(TORSO)

    def mesh(self, *parts):
        """Returns the shells of these body parts, or of all. They are light at the top and dark at the bottom, to lead
        the eye upwards."""
        mesh = join([self.parts[part] for part in parts or PARTS])
        height = np.clip(mesh.points[..., 1:2] / 1.5, 0, 1)
        return mesh.tint(np.array([.78, .78, .84]) * (1 - height) + np.array([.96, .955, .935]) * height)

    # ---- Shells that follow the bones

    def _bone_weights(self, bones, points, ring_count=0):
        """Returns the weight of each bone for each point."""
        def to_row(weight_by_bone):
            weights = np.zeros(len(BONES))
            for name, weight in ({weight_by_bone: 1.} if isinstance(weight_by_bone, str) else weight_by_bone).items():
                weights[BONES.index(name)] = weight
            return weights
        if callable(bones):
            return np.array([to_row(bones(point)) for point in points])
        if isinstance(bones, list):
            return np.repeat([to_row(entry) for entry in bones], len(points) // ring_count, 0)
        return np.broadcast_to(to_row(bones), (len(points), len(BONES)))

    def _is_small(self, points, limit=.075):
        return self.detail < 1 and np.linalg.norm(np.ptp(np.asarray(points).reshape(-1, 3), 0)) < limit

    def add(self, part, points, faces, paint, bones, **options):
        if not self._is_small(points):
            self.parts[part].append(shell(points, faces, paint, weights=self._bone_weights(bones, points),
                                          **self._with_defaults(options)))

    def loft(self, part, rings, paint, bones, bands=None, **options):
        rings = np.asarray(rings, float)
        if self._is_small(rings):
            return
        count = len(rings[0])
        if self.detail < 1 and count > 6:
            kept_count = max(4, np.ceil(count * self.detail))
            columns = np.round(np.arange(kept_count) * count / kept_count).astype(int)
            centres = rings.mean(1, keepdims=True)
            # Fewer corners cut off more of the round shape, so the rings grow a little.
            rings = centres + (rings[:, columns] - centres) * (1 + .5 * (1 - np.cos(np.pi / len(columns))))
            if bands:
                bands = [[band[i % len(band)] for i in columns] if isinstance(band, list) else band for band in bands]
        points = rings.reshape(-1, 3)
        self.parts[part].append(loft(rings, paint, bands=bands, weights=self._bone_weights(bones, points, len(rings)),
                                     **self._with_defaults(options)))

    def tube(self, part, path, radii, paint, bones, count=6, up=(0, 0, 1), flat=1., power=2., phase=0., **options):
        self.loft(part, path_rings(path, radii, count, up, flat, power, phase), paint, bones, **options)

    def block(self, part, centre, size, paint, bones, rotation=np.eye(3), cut=.2, taper=1., **options):
        """Adds a box with bevelled edges around `centre`."""
        x, y, z = np.asarray(size) / 2.
        edge, rim = cut * min(x, z), cut * min(x, y, z)
        end_scale = 1 - rim / max(x, z)

        def outline(height, scale):
            a, b = x * scale, z * scale
            return np.array([[a - edge, height, -b], [-a + edge, height, -b], [-a, height, -b + edge],
                             [-a, height, b - edge],
                             [-a + edge, height, b], [a - edge, height, b], [a, height, b - edge],
                             [a, height, -b + edge]])
        rings = [outline(-y, end_scale), outline(-y + rim, 1), outline(y - rim, taper), outline(y, taper * end_scale)]
        self.loft(part, [points @ np.asarray(rotation).T + centre for points in rings], paint, bones,
                  **{"smooth": 12, **options})

    def tuft(self, part, base, along, length, width, paint, bones, up=(0, 1, 0), thick=.5, **options):
        if not self._is_small([base, np.asarray(base) + unit(along) * length], .09):
            weights = self._bone_weights(bones, np.zeros((9, 3)))
            self.parts[part].append(tuft(base, along, length, width, paint, up, thick, weights,
                                         **self._with_defaults(options)))

    @staticmethod
    def _with_defaults(options):
        return {"smooth": 38, "vary": .016, **options}

    def hold(self, side, item):
        """Attaches an item to the hand."""
        position = self.bind_pose[side + "Hand"] + ARM_DIRECTION[side] * GRIP
        weights = np.broadcast_to(self._bone_weights(side + "Hand", [position])[0], (len(item), 3, len(BONES)))
        self.parts[side.lower() + "arm"].append(item.transform(grip_axes(side), position).replace(weights=weights))

    # ---- Torso

    def torso_ring(self, y, half_width, back, front=None, centre=0., count=12, power=2.3):
        """Returns a horizontal ring around the body."""
        return ring(count, half_width, back, (0, y, centre), X, -Z, power, .5, front)

    def spine_weights(self, y):
        y -= self.lift
        spine_weight, spine1_weight = smooth_step(.93, 1.06, y), smooth_step(1.06, 1.22, y)
        return {"Hips": 1 - spine_weight, "Spine": spine_weight * (1 - spine1_weight),
                "Spine1": spine_weight * spine1_weight}

    def torso(self, shirt, chest=None, belly=1., bust=0.):
        profile = self._torso
        profile[BELLY, 3] *= (belly, belly, (1 + belly) / 2)
        profile[CHEST[0], 3] += bust
        profile[CHEST, 1] *= self.build.shoulders
        paints = [shirt] * 3 + [chest or shirt] * 3 + [self.skin] * 2
        rings = [self.torso_ring(y + self.lift, half_width * self.girth, back * self.girth, front * self.girth, centre)
                 for y, half_width, back, front, centre in profile]
        bones = [self.spine_weights(y + self.lift) for y in profile[:7, 0]] + [{"Spine1": .5, "Neck": .5}, "Neck"]
        self.loft("body", rings, shirt, bones, bands=paints)

    def torso_point(self, y, angle, offset=0.):
        """Returns a point on the torso. `y` is a height as in TORSO, without the lift. `angle` is measured from the
        front towards the left."""
        half_width, back, front, centre = (np.interp(y, self._torso[:, 0], self._torso[:, i]) for i in range(1, 5))
        x, z = (np.sign(v) * abs(v) ** (2 / 2.3) for v in (np.sin(angle), np.cos(angle)))
        depth = front if z > 0 else back
        return np.array([x * (half_width * self.girth + offset), y + self.lift,
                         centre + z * (depth * self.girth + offset)])

    # ---- Limbs

    def arms(self, sleeve=None, bracer=LEATHER, is_long=False, cuff=None, glove=None):
        """Adds the arms, which are bare without a sleeve."""
        girth = self.girth ** .7 * self.build.arm_girth
        for sign, side in SIDES:
            part, along = side.lower() + "arm", ARM_DIRECTION[side]
            upper, lower = side + "Arm", side + "ForeArm"
            shoulder, elbow, wrist = (self.bind_pose[name] for name in (upper, lower, side + "Hand"))

            def upper_point(t):
                return shoulder + (elbow - shoulder) * t

            def lower_point(t):
                return elbow + (wrist - elbow) * t
            rows = ((shoulder - along * .098 + Y * .006, .030, upper),
                    (shoulder - along * .072 + Y * .010, .074, upper),
                    (shoulder - along * .022 + Y * .012, .100, upper), (upper_point(.28), .098, upper),
                    (upper_point(.62), .079, upper),
                    (upper_point(.9), .066, {upper: .7, lower: .3}), (lower_point(.10), .066, {upper: .3, lower: .7}),
                    (lower_point(.36), .074, lower), (lower_point(.72), .060, lower), (lower_point(1.), .047, lower))
            cloth = sleeve or self.skin
            self.tube(part, [position for position, _, _ in rows], [radius * girth for _, radius, _ in rows], cloth,
                      [bones for _, _, bones in rows], 9,
                      bands=[cloth] * 4 + [cloth if is_long or not sleeve else self.skin] * 5)
            if sleeve and not is_long:
                self.tube(part, [upper_point(t) for t in (.50, .56, .70, .72)],
                          np.array([.088, .098, .094, .07]) * girth, cuff or sleeve, upper, 9)
            if bracer:
                self.tube(part, [lower_point(t) for t in (.26, .30, .5, .88, .93)],
                          np.array([.07, .086, .083, .067, .05]) * girth, bracer, lower, 8, smooth=25)
                for t, radius in ((.36, .090), (.80, .076)):
                    self.tube(part, [lower_point(t - .045), lower_point(t + .045)], [radius * girth] * 2, cuff or DARK,
                              lower, 8, smooth=25)
            self._hand(side, sign, wrist, glove or self.skin)

    def _hand(self, side, sign, wrist, paint):
        """A fist around the grip. The fingers can open."""
        part, along, hand = side.lower() + "arm", ARM_DIRECTION[side], side + "Hand"
        size, axes = 1.30 * self.girth ** .4, grip_axes(side)
        back = axes[:, 0] * sign
        options = dict(cut=.32, smooth=30)
        self.block(part, wrist + along * .028, np.array([.062, .074, .06]) * size, paint, hand, axes, **options)
        self.block(part, wrist + along * .062, np.array([.080, .102, .052]) * size, paint, hand, axes, **options)
        self.block(part, wrist + along * .100, np.array([.084, .104, .048]) * size, paint, side + "Fingers", axes,
                   **options)
        self.block(part, wrist + along * .080 + (back * .036 + Z * .030) * size, np.array([.034, .040, .070]) * size,
                   paint, hand, axes @ rotation("x", -18), **options)

    def legs(self, trousers, boot=LEATHER, wrap=None, fur=None, sole=DARK):
        girth, thigh = self.girth ** .8, self.build.thighs
        for sign, side in SIDES:
            part, upper, lower, foot = side.lower() + "leg", side + "UpLeg", side + "Leg", side + "Foot"
            hip, knee, ankle = (self.bind_pose[name] for name in (upper, lower, foot))

            def upper_point(t):
                return hip + (knee - hip) * t

            def lower_point(t):
                return knee + (ankle - knee) * t
            rows = ((upper_point(-.12), .080, upper), (upper_point(.1), .105 * thigh, upper),
                    (upper_point(.45), .098 * thigh, upper),
                    (upper_point(.88), .078, {upper: .65, lower: .35}),
                    (lower_point(.12), .076, {upper: .25, lower: .75}),
                    (lower_point(.4), .078, lower), (lower_point(.8), .06, lower), (lower_point(1.), .055, lower))
            self.tube(part, [position for position, _, _ in rows], [radius * girth for _, radius, _ in rows], trousers,
                      [bones for _, _, bones in rows], 9)
            if wrap:
                for t in (.2, .36, .52):
                    self.tube(part, [lower_point(t - .06), lower_point(t + .06)], [.088 * girth, .084 * girth], wrap,
                              lower, 8, smooth=20)
            top = .50 if wrap else .36
            self.tube(part, [lower_point(t) for t in (top, top + .05, .7, 1., 1.12)],
                      np.array([.080, .095, .086, .074, .07]) * girth, boot,
                      [lower, lower, lower, {lower: .5, foot: .5}, foot], 9)
            if fur:
                for i in range(9):
                    outwards = np.array([np.sin(i * 2 * np.pi / 9), 0, np.cos(i * 2 * np.pi / 9)])
                    self.tuft(part, lower_point(top + .02) + outwards * .076 * girth + Y * .03, outwards * .45 - Y,
                              .125, .042, fur, lower, cross(outwards, Y))

            def sole_ring(z, half_width, low, high):
                return ring(8, half_width * girth, (high - low) / 2,
                            (ankle[0] + sign * .012 * (z + .05) / .1, (low + high) / 2, ankle[2] + z), X, Y, 3.2, .5)
            self.loft(part, [sole_ring(*row) for row in (
                (-.078, .036, .03, .10), (-.062, .056, .012, .135), (.03, .064, .012, .15), (.11, .07, .012, .105),
                (.165, .06, .014, .082), (.192, .036, .025, .062))], boot, foot, smooth=35)
            self.loft(part, [sole_ring(*row) for row in (
                (-.086, .05, 0, .022), (-.07, .062, 0, .024), (.11, .077, 0, .024), (.175, .062, 0, .024),
                (.2, .04, 0, .022))], sole, foot, smooth=15)

    # ---- Cuts where body parts can be severed

    def cuts(self):
        """Returns the surfaces that become visible when a part is severed, by the part that they are attached to: the
        severed part or "body"."""
        cuts_by_part = {"head": (self.bind_pose["Neck"], Y, .074, "Neck", "Spine1")}
        for _, side in SIDES:
            cuts_by_part[side.lower() + "arm"] = (
                self.bind_pose[side + "Arm"], ARM_DIRECTION[side], .084, side + "Arm", "Spine1")
            cuts_by_part[side.lower() + "leg"] = (
                self.bind_pose[side + "UpLeg"] - Y * .05, -Y, .094, side + "UpLeg", "Hips")
        all_parts, self.parts = self.parts, {part: [] for part in PARTS}
        for part, (position, direction, radius, part_bone, body_bone) in cuts_by_part.items():
            up = X if abs(direction[2]) > .9 else Z
            for owner, sign, bone in ((part, 1, part_bone), ("body", -1, body_bone)):
                centre = position - direction * sign * .012
                self.tube(owner, [centre + direction * sign * .02, centre, centre - direction * sign * .010],
                          np.array([1, 1, .8]) * radius * self.girth, "8E2420", bone, 9, up, smooth=30)
                self.tube(owner, [centre, centre - direction * sign * .016],
                          np.array([1, .8]) * radius * .34 * self.girth, BONE, bone, 6, up)
        cuts, self.parts = self.parts, all_parts
        return {part: join(cuts[part]) for part in PARTS}

