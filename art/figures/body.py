"""The body of a character. Every piece is a closed shell that belongs to one part of the body and reaches into its
neighbour. So there are no seams, pieces can be combined freely, and parts can be cut off immediately."""
import numpy as np

from figures.skeleton import ARM, GRIP, JOINTS, SIDES, Build, X, Y, Z, grip_axes
from kit.colours import mix
from kit.mesh import cross, join, rotation, unit
from kit.shapes import loft, path_rings, ring, shell, smooth_step, tuft

STEEL, IRON, GOLD, BRONZE = "9AA5B1", "59636E", "CE8A2E", "B9773A"
WOOD, LEATHER, DARK, BONE, SKIN = "96643A", "6D4229", "33261F", "E9DCC0", "E3A47C"

PARTS = ("body", "head", "leftarm", "rightarm", "leftleg", "rightleg")

# For each ring: its height in a body with the hips at .90, half width, depth to the back and to the front, and centre.
TORSO = ((.80, .13, .105, .10, 0), (.87, .168, .135, .125, 0), (1.00, .158, .122, .128, .004),
         (1.13, .182, .135, .140, .004),
         (1.25, .218, .145, .158, 0), (1.335, .205, .128, .125, -.006), (1.385, .125, .10, .09, -.01),
         (1.43, .076, .078, .07, -.008), (1.48, .07, .072, .066, 0))
BELLY, CHEST = (1, 2, 3), (4, 5)  # the rows that grow with the belly and the chest


def darker(paint, share):
    return mix(paint, "000000", share)


class Body:
    """The shells of each part. With a `detail` below 1, small things and every other column are left out."""

    def __init__(self, build: Build, skin=SKIN, hair="7A4A26", detail=1.):
        self.build, self.skin, self.hair, self.detail = build, skin, hair, detail
        self.joints = build.joints()
        self.girth = build.bulk
        self.lift = self.joints["Hips"][1] - .90  # for everything above the hips
        self.parts = {part: [] for part in PARTS}
        self.padding = 0.  # the thickness of the armour under a cloak, in metres
        self._torso = np.array(TORSO)

    def mesh(self, *parts):
        """Light at the top and dark at the bottom, to lead the eye upwards."""
        whole = join([self.parts[part] for part in parts or PARTS])
        share = np.clip(whole.points[..., 1:2] / 1.5, 0, 1)
        return whole.tint(np.array([.78, .78, .84]) * (1 - share) + np.array([.96, .955, .935]) * share)

    # ---- Shells that follow the joints

    def _shares(self, bones, points, ring_count=0):
        """`bones` is a joint, the weights of several joints, one of these for each ring, or a function of a point."""
        def row(entry):
            shares = np.zeros(len(JOINTS))
            for name, share in ({entry: 1.} if isinstance(entry, str) else entry).items():
                shares[JOINTS.index(name)] = share
            return shares
        if callable(bones):
            return np.array([row(bones(point)) for point in points])
        if isinstance(bones, list):
            return np.repeat([row(entry) for entry in bones], len(points) // ring_count, 0)
        return np.broadcast_to(row(bones), (len(points), len(JOINTS)))

    def _is_small(self, points, limit=.075):
        return self.detail < 1 and np.linalg.norm(np.ptp(np.asarray(points).reshape(-1, 3), 0)) < limit

    def add(self, part, points, faces, paint, bones, **look):
        if not self._is_small(points):
            self.parts[part].append(shell(points, faces, paint, bones=self._shares(bones, points), **self._look(look)))

    def loft(self, part, rings, paint, bones, bands=None, **look):
        rings = np.asarray(rings, float)
        if self._is_small(rings):
            return
        count = len(rings[0])
        if self.detail < 1 and count > 6:
            kept = np.round(np.arange(max(4, np.ceil(count * self.detail))) * count /
                            max(4, np.ceil(count * self.detail)))
            kept = kept.astype(int)
            middle = rings.mean(1, keepdims=True)
            rings = middle + (rings[:, kept] - middle) * (1 + .5 * (1 - np.cos(np.pi / len(kept))))
            if bands:
                bands = [[band[i % len(band)] for i in kept] if isinstance(band, list) else band for band in bands]
        points = rings.reshape(-1, 3)
        self.parts[part].append(loft(rings, paint, bands=bands, bones=self._shares(bones, points, len(rings)),
                                     **self._look(look)))

    def tube(self, part, path, radii, paint, bones, count=6, up=(0, 0, 1), flat=1., power=2., phase=0., **look):
        self.loft(part, path_rings(path, radii, count, up, flat, power, phase), paint, bones, **look)

    def block(self, part, centre, size, paint, bones, turn=np.eye(3), cut=.2, taper=1., **look):
        """A box with bevelled edges around `centre`."""
        x, y, z = np.asarray(size) / 2.
        edge, rim = cut * min(x, z), cut * min(x, y, z)
        inner = 1 - rim / max(x, z)

        def outline(height, wide):
            a, b = x * wide, z * wide
            return np.array([[a - edge, height, -b], [-a + edge, height, -b], [-a, height, -b + edge],
                             [-a, height, b - edge],
                             [-a + edge, height, b], [a - edge, height, b], [a, height, b - edge],
                             [a, height, -b + edge]])
        rings = [outline(-y, inner), outline(-y + rim, 1), outline(y - rim, taper), outline(y, taper * inner)]
        self.loft(part, [line @ np.asarray(turn).T + centre for line in rings], paint, bones, **{"smooth": 12, **look})

    def tuft(self, part, base, along, length, width, paint, bones, up=(0, 1, 0), thick=.5, **look):
        if not self._is_small([base, np.asarray(base) + unit(along) * length], .09):
            shares = self._shares(bones, np.zeros((9, 3)))
            self.parts[part].append(tuft(base, along, length, width, paint, up, thick, shares, **self._look(look)))

    @staticmethod
    def _look(look):
        return {"smooth": 38, "vary": .016, **look}

    def hold(self, side, thing):
        """Attaches a thing to the hand."""
        place = self.joints[side + "Hand"] + ARM[side] * GRIP
        bones = np.broadcast_to(self._shares(side + "Hand", [place])[0], (len(thing), 3, len(JOINTS)))
        self.parts[side.lower() + "arm"].append(thing.transform(grip_axes(side), place).but(bones=bones))

    # ---- Torso

    def level(self, y, half_width, back, front=None, centre=0., count=12, power=2.3):
        """A horizontal ring around the body."""
        return ring(count, half_width, back, (0, y, centre), X, -Z, power, .5, front)

    def spine_at(self, y):
        y -= self.lift
        low, high = smooth_step(.93, 1.06, y), smooth_step(1.06, 1.22, y)
        return {"Hips": 1 - low, "Spine": low * (1 - high), "Spine1": low * high}

    def torso(self, shirt, chest=None, belly=1., bust=0.):
        profile = self._torso
        profile[BELLY, 3] *= (belly, belly, (1 + belly) / 2)
        profile[CHEST[0], 3] += bust
        profile[CHEST, 1] *= self.build.shoulders
        paints = [shirt] * 3 + [chest or shirt] * 3 + [self.skin] * 2
        rings = [self.level(y + self.lift, wide * self.girth, back * self.girth, front * self.girth, centre)
                 for y, wide, back, front, centre in profile]
        bones = [self.spine_at(y + self.lift) for y in profile[:7, 0]] + [{"Spine1": .5, "Neck": .5}, "Neck"]
        self.loft("body", rings, shirt, bones, bands=paints)

    def on_torso(self, y, angle, off=0.):
        """Returns a point on the torso. `angle` is measured from the front towards the left."""
        wide, back, front, centre = (np.interp(y, self._torso[:, 0], self._torso[:, i]) for i in range(1, 5))
        across, ahead = (np.sign(v) * abs(v) ** (2 / 2.3) for v in (np.sin(angle), np.cos(angle)))
        depth = front if ahead > 0 else back
        return np.array([across * (wide * self.girth + off), y + self.lift,
                         centre + ahead * (depth * self.girth + off)])

    # ---- Limbs

    def arms(self, sleeve=None, bracer=LEATHER, is_long=False, cuff=None, glove=None):
        """Without sleeves they are bare."""
        girth = self.girth ** .7 * self.build.arm_girth
        for out, side in SIDES:
            part, along = side.lower() + "arm", ARM[side]
            upper, lower = side + "Arm", side + "ForeArm"
            shoulder, elbow, wrist = (self.joints[name] for name in (upper, lower, side + "Hand"))

            def above(share):
                return shoulder + (elbow - shoulder) * share

            def below(share):
                return elbow + (wrist - elbow) * share
            rows = ((shoulder - along * .098 + Y * .006, .030, upper),
                    (shoulder - along * .072 + Y * .010, .074, upper),
                    (shoulder - along * .022 + Y * .012, .100, upper), (above(.28), .098, upper),
                    (above(.62), .079, upper),
                    (above(.9), .066, {upper: .7, lower: .3}), (below(.10), .066, {upper: .3, lower: .7}),
                    (below(.36), .074, lower), (below(.72), .060, lower), (below(1.), .047, lower))
            cloth = sleeve or self.skin
            self.tube(part, [place for place, _, _ in rows], [radius * girth for _, radius, _ in rows], cloth,
                      [bones for _, _, bones in rows], 9,
                      bands=[cloth] * 4 + [cloth if is_long or not sleeve else self.skin] * 5)
            if sleeve and not is_long:
                self.tube(part, [above(share) for share in (.50, .56, .70, .72)],
                          np.array([.088, .098, .094, .07]) * girth, cuff or sleeve, upper, 9)
            if bracer:
                self.tube(part, [below(share) for share in (.26, .30, .5, .88, .93)],
                          np.array([.07, .086, .083, .067, .05]) * girth, bracer, lower, 8, smooth=25)
                for share, radius in ((.36, .090), (.80, .076)):
                    self.tube(part, [below(share - .045), below(share + .045)], [radius * girth] * 2, cuff or DARK,
                              lower, 8, smooth=25)
            self._hand(side, out, wrist, glove or self.skin)

    def _hand(self, side, out, wrist, paint):
        """A fist around the grip. The fingers can open."""
        part, along, hand = side.lower() + "arm", ARM[side], side + "Hand"
        size, axes = 1.30 * self.girth ** .4, grip_axes(side)
        back = axes[:, 0] * out
        look = dict(cut=.32, smooth=30)
        self.block(part, wrist + along * .028, np.array([.062, .074, .06]) * size, paint, hand, axes, **look)
        self.block(part, wrist + along * .062, np.array([.080, .102, .052]) * size, paint, hand, axes, **look)
        self.block(part, wrist + along * .100, np.array([.084, .104, .048]) * size, paint, side + "Fingers", axes,
                   **look)
        self.block(part, wrist + along * .080 + (back * .036 + Z * .030) * size, np.array([.034, .040, .070]) * size,
                   paint, hand, axes @ rotation("x", -18), **look)

    def legs(self, trousers, boot=LEATHER, wrap=None, fur=None, sole=DARK):
        girth, thigh = self.girth ** .8, self.build.thighs
        for out, side in SIDES:
            part, upper, lower, foot = side.lower() + "leg", side + "UpLeg", side + "Leg", side + "Foot"
            hip, knee, ankle = (self.joints[name] for name in (upper, lower, foot))

            def above(share):
                return hip + (knee - hip) * share

            def below(share):
                return knee + (ankle - knee) * share
            rows = ((above(-.12), .080, upper), (above(.1), .105 * thigh, upper), (above(.45), .098 * thigh, upper),
                    (above(.88), .078, {upper: .65, lower: .35}), (below(.12), .076, {upper: .25, lower: .75}),
                    (below(.4), .078, lower), (below(.8), .06, lower), (below(1.), .055, lower))
            self.tube(part, [place for place, _, _ in rows], [radius * girth for _, radius, _ in rows], trousers,
                      [bones for _, _, bones in rows], 9)
            if wrap:
                for share in (.2, .36, .52):
                    self.tube(part, [below(share - .06), below(share + .06)], [.088 * girth, .084 * girth], wrap, lower,
                              8, smooth=20)
            top = .50 if wrap else .36
            self.tube(part, [below(share) for share in (top, top + .05, .7, 1., 1.12)],
                      np.array([.080, .095, .086, .074, .07]) * girth, boot,
                      [lower, lower, lower, {lower: .5, foot: .5}, foot], 9)
            if fur:
                for i in range(9):
                    away = np.array([np.sin(i * 2 * np.pi / 9), 0, np.cos(i * 2 * np.pi / 9)])
                    self.tuft(part, below(top + .02) + away * .076 * girth + Y * .03, away * .45 - Y, .125, .042, fur,
                              lower, cross(away, Y))

            def sole_ring(z, wide, low, high):
                return ring(8, wide * girth, (high - low) / 2,
                            (ankle[0] + out * .012 * (z + .05) / .1, (low + high) / 2, ankle[2] + z), X, Y, 3.2, .5)
            self.loft(part, [sole_ring(*row) for row in (
                (-.078, .036, .03, .10), (-.062, .056, .012, .135), (.03, .064, .012, .15), (.11, .07, .012, .105),
                (.165, .06, .014, .082), (.192, .036, .025, .062))], boot, foot, smooth=35)
            self.loft(part, [sole_ring(*row) for row in (
                (-.086, .05, 0, .022), (-.07, .062, 0, .024), (.11, .077, 0, .024), (.175, .062, 0, .024),
                (.2, .04, 0, .022))], sole, foot, smooth=15)

    # ---- Where parts can be cut off

    def cuts(self):
        """Returns the surfaces on both sides of each cut, which are visible when the part is gone."""
        places = {"head": (self.joints["Neck"], Y, .074, "Neck", "Spine1")}
        for _, side in SIDES:
            places[side.lower() + "arm"] = self.joints[side + "Arm"], ARM[side], .084, side + "Arm", "Spine1"
            places[side.lower() + "leg"] = self.joints[side + "UpLeg"] - Y * .05, -Y, .094, side + "UpLeg", "Hips"
        whole, self.parts = self.parts, {part: [] for part in PARTS}
        for part, (place, along, radius, inner, outer) in places.items():
            up = X if abs(along[2]) > .9 else Z
            for owner, way, bone in ((part, 1, inner), ("body", -1, outer)):
                face = place - along * way * .012
                self.tube(owner, [face + along * way * .02, face, face - along * way * .010],
                          np.array([1, 1, .8]) * radius * self.girth, "8E2420", bone, 9, up, smooth=30)
                self.tube(owner, [face, face - along * way * .016], np.array([1, .8]) * radius * .34 * self.girth, BONE,
                          bone, 6, up)
        cuts, self.parts = self.parts, whole
        return {part: join(cuts[part]) for part in PARTS}

