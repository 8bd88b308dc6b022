"""Adds faces, hair, beards and headgear to a character."""
import numpy as np

from figures.body import BONE, GOLD, IRON, Body, darker
from figures.skeleton import SIDES, X, Y, Z
from kit.colours import mix
from kit.mesh import cross, rotation, unit
from kit.shapes import ring, smooth_step

# For each ring: its height above the bone of the head, half width, depth to the back and to the front, and centre.
SKULL = np.array([
    (-.02, .070, .075, .070, -.005), (.015, .088, .095, .100, .004), (.05, .108, .115, .122, .006),
    (.11, .124, .132, .126, .002), (.17, .130, .140, .124, -.002), (.23, .126, .138, .120, -.006),
    (.285, .102, .115, .098, -.010), (.318, .055, .064, .052, -.012)])
COLUMNS = 14


class Head(Body):
    """Positions on the skull are the height above the bone of the head, and the angle from the front to the left."""

    @property
    def size(self):
        return 1.13 * self.build.head

    def skull_point(self, y, angle, scale=1., offset=0.):
        half_width, back, front, centre = (np.interp(y, SKULL[:, 0], SKULL[:, i]) for i in range(1, 5))
        if self.build.is_woman:
            half_width *= 1 - .13 * smooth_step(.12, .0, y)  # a narrower chin
        x, z = (np.sign(v) * abs(v) ** (2 / 2.35) for v in (np.sin(angle), np.cos(angle)))
        outwards = np.array([x * half_width, 0, z * (front if z > 0 else back)])
        return self.bind_pose["Head"] + (np.array([0, y, centre]) + outwards * scale +
                                         unit(outwards) * offset) * self.size

    def skull_ring(self, y, shape):
        """`shape` returns the scale and the offset for an angle."""
        angles = (np.pi / 2 + np.arange(COLUMNS) * 2 * np.pi / COLUMNS + np.pi) % (2 * np.pi) - np.pi
        return np.array([self.skull_point(y, angle, *shape(angle)) for angle in angles])

    def head_point(self, x, y, z):
        return self.bind_pose["Head"] + np.array([x, y, z]) * self.size

    def _sized(self, *numbers):
        return np.array(numbers) * self.size

    # ---- Face

    def face(self, eyes="2B1C18", brows=None, anger=12, has_mouth=True, paint=None, has_ears=True):
        is_woman = self.build.is_woman
        self.loft("head", [self.skull_ring(y, lambda angle: (1, 0)) for y in SKULL[:, 0]], self.skin, "Head", smooth=50)
        self._nose()
        for sign, _ in SIDES:
            gaze = unit([sign * .36, 0, 1])
            axes = np.c_[cross(Y, gaze), Y, gaze]
            across = axes[:, 0]
            eye = self.skull_point(.152, sign * .40)
            width, height = (.021, .029) if is_woman else (.019, .024)
            self.loft("head", [ring(8, width * scale * self.size, height * scale * self.size,
                                    eye + gaze * ahead * self.size,
                                    across, Y, 2.3, .5) for ahead, scale in ((-.01, 1), (.006, 1), (.010, .8))],
                      eyes, "Head", surface=.2, vary=0)
            self.block("head", eye + (gaze * .011 + across * .007 + Y * .010) * self.size,
                       self._sized(.009, .010, .006),
                       "FFF8EA", "Head", axes, .3)
            if is_woman:
                self.block("head", eye + (gaze * .008 + Y * .026 + across * sign * .006) * self.size,
                           self._sized(.052, .011, .014), eyes, "Head", axes @ rotation("z", sign * 14), .3)
            self.block("head", self.skull_point(.187, sign * .42) + gaze * .008,
                       self._sized(.074, .021, .030) * (.8 if is_woman else 1), brows or mix(self.hair, "20130C", .3),
                       "Head", axes @ rotation("z", sign * anger), .3)
            if has_ears:
                self.block("head", self.skull_point(.14, sign * 1.62, 1.02), self._sized(.022, .062, .042),
                           mix(self.skin, "C9573C", .15), "Head", rotation("y", sign * 18), .35)
            if paint:
                self.block("head", self.skull_point(.100, sign * .62, 1., .003), self._sized(.020, .060, .012), paint,
                           "Head", axes @ rotation("z", sign * 6), .2)
        if has_mouth:
            self.block("head", self.skull_point(.055, 0), self._sized(.050, .014, .014),
                       mix(self.skin, "A8322C", .85 if is_woman else .6), "Head")

    def _nose(self):
        high, low, size = (.150, .132, .72) if self.build.is_woman else (.185, .150, 1.)
        self.tube("head", [self.skull_point(high, 0) - Z * .012, self.skull_point(low, 0) + Z * .010 * self.size,
                           self.skull_point(.112, 0) + Z * .024 * self.size, self.skull_point(.094, 0) + Z * .002],
                  self._sized(.013, .018, .028, .016) * size, mix(self.skin, "D9583C", .22), "Head", up=X, smooth=30)

    # ---- Hair

    def hair_cut(self, kind="short", under_hat=False):
        """The styles are short, long, flowing, tail, braids, crest, ring (around a bald top) and none."""
        if kind != "none":
            self._cap(kind, under_hat)
        if not under_hat and kind not in ("none", "crest", "ring"):
            self._fringe()
        if kind in ("long", "flowing"):
            self._locks(kind == "flowing")
        if kind == "tail":
            knot = self.skull_point(.25, np.pi, 1.05)
            self.tube("head", [knot, knot - Z * .05 + Y * .02, knot - Z * .10 - Y * .06, knot - Z * .10 - Y * .20,
                               knot - Z * .06 - Y * .33], self._sized(.035, .045, .052, .040, .008), self.hair, "Head",
                      smooth=20)
            self.tube("head", [knot - Z * .012, knot - Z * .04 + Y * .016], self._sized(.046, .046), GOLD, "Head")
        if kind == "crest":
            for angle in np.linspace(-.5, 2.2, 9):
                outwards = np.array([0, np.cos(angle), -np.sin(angle)])
                self.tuft("head", self.head_point(0, .20, -.01) + outwards * .12 * self.size, outwards + [0, .15, -.45],
                          .13 * self.size, .05 * self.size, self.hair, "Head", X, .45)
        if kind == "braids":
            for sign, _ in SIDES:
                self._braid(self.skull_point(.07, sign * 1.35, 1.08), (sign * .10, -1, .22), .30, .034, "Head")

    def _cap(self, kind, under_hat):
        """A cap of hair with ridges. Where no hair grows, it is below the skin."""
        lowest = dict(short=.05, long=-.02, crest=9., ring=.07).get(kind, .05)  # 9: no hair

        def shape(y):
            def scale_and_offset(angle):
                abs_angle = abs(angle)
                if lowest > 1 or (kind == "ring" and (y > .262 or abs_angle < .9)):
                    edge = 9.
                else:
                    edge = .215 - .02 * np.cos(3 * angle) if abs_angle < 1.05 else .155 if abs_angle < 1.5 else lowest
                if y < edge or (under_hat and y > .24):
                    return .80, 0
                ridge = .020 * (round((angle / np.pi * COLUMNS + 1) / 2) % 2)
                return 1., .008 if under_hat and y > .16 else .016 + ridge
            return scale_and_offset
        rings = [self.skull_ring(y, shape(y)) + Y * (.012 * self.size if y > .3 else 0)
                 for y in (-.02, .02, .07, .12, .17, .215, .255, .29, .316)]
        top = rings[-1].mean(0)
        rings.append(top + (rings[-1] - top) * .55 + Y * .018 * self.size)
        self.loft("head", rings, self.hair, "Head", smooth=28)

    def _fringe(self):
        """Hair that is parted to one side."""
        for i, angle in enumerate((-.95, -.55, -.15, .30, .75)):
            root = self.skull_point(.262, angle, 1., .016)
            along = self.skull_point(.200 - .012 * (i % 2), angle + (.22 if angle > -.3 else -.22), 1., .022) - root
            self.tuft("head", root, along, np.linalg.norm(along) * 1.15, .044 * self.size,
                      darker(self.hair, .05 * (i % 2)),
                      "Head", cross(along, [np.cos(angle), 0, -np.sin(angle)]), .45)

    def _locks(self, is_flowing):
        first, count, bones = (1.15, 13,
                               {"Head": .6, "Spine1": .4}) if is_flowing else (1.35, 11, {"Head": .7, "Neck": .3})
        for i, angle in enumerate(np.linspace(first, 2 * np.pi - first, count)):
            root = self.skull_point(.09 if is_flowing else .07, angle, 1.02)
            outwards = unit((root - self.bind_pose["Head"]) * [1, 0, 1])
            length, spread = ((.48, .12), (.42, .22))[i % 2] if is_flowing else ((.28, .18), (.24, .32))[i % 2]
            self.tuft("head", root + Y * .055, outwards * spread - Y, length * self.size, .044 * self.size,
                      darker(self.hair, .07 * (i % 2)), bones, cross(outwards, Y))

    def _braid(self, root, along, length, radius, bones, links=5):
        along, length, radius = unit(along), length * self.size, radius * self.size
        for i in range(links):
            middle, width = root + along * length * (i + .5) / links, radius * (1.12 - .10 * i)
            self.tube("head", [middle - along * length / links * .72, middle - along * length / links * .1,
                               middle + along * length / links * .62], [width * .55, width, width * .45], self.hair,
                      bones, smooth=20)
        end = root + along * length
        self.tube("head", [end - along * .008, end + along * .026], [radius * .72] * 2, GOLD, bones, surface=.7)
        self.tuft("head", end + along * .02, along, radius * 2.2, radius * .75, self.hair, bones, Z)

    def beard(self, kind="full", length=.20, width=1.):
        """The styles are full, short, braid, fork and moustache."""
        if kind != "moustache":
            self._full_beard(.06 if kind == "short" else length, width)
        if kind == "braid":
            self._braid(self.head_point(0, -length * .8, .125), (0, -1, .10), .17, .045, "Beard", 4)
        if kind == "fork":
            for sign, _ in SIDES:
                self._braid(self.head_point(sign * .050, -length * .38, .150), (sign * .22, -1, .22), .19, .040,
                            "Beard", 4)
        for sign, _ in SIDES:
            root = self.skull_point(.080, 0) + self._sized(sign * .004, .004, .010)
            self.tube("head", [root, root + self._sized(sign * .036, 0, .012),
                               root + self._sized(sign * .075, -.030, -.004),
                               root + self._sized(sign * .098, -.10 if kind == "moustache" else -.075, -.022)],
                      self._sized(.016, .026, .022, .004), mix(self.hair, "2A1408", .18), "Head", smooth=25)

    def _full_beard(self, length, width):
        rows = ((-length - .03, .018, .115, "Beard"), (-.7 * length - .02, .066 * width, .135, "Beard"),
                (-.35 * length - .02, .098 * width, .150, "Beard"), (0., .116 * width, .150, {"Head": .5, "Beard": .5}),
                (.045, .128 * width, .138, "Head"), (.085, .126, .118, "Head"))
        rings = []
        for i, (y, half_width, front, _) in enumerate(rows):
            is_hanging = i < 3
            points = ring(11, half_width * self.size, (.015 if is_hanging else .05) * self.size,
                          self.head_point(0, y, .035 * is_hanging),
                          X, -Z, 2.1, .5, (front - .035 * is_hanging) * self.size)
            if 0 < i < 5:
                points[:, 1] -= (np.arange(11) % 2) * .016 * self.size
            rings.append(points)
        self.loft("head", rings, self.hair, [bones for *_, bones in rows], smooth=16, vary=.035)
        for sign, _ in SIDES:
            self.tuft("head", self.skull_point(.165, sign * 1.25, 1.01), (-sign * .05, -1, .22), .16 * self.size,
                      .034 * self.size, self.hair, "Head", (sign, 0, 0))

    # ---- Headgear

    def _dome(self, rows, paint, count=COLUMNS, **options):
        """`rows` are heights and widths around the head."""
        rings = [ring(count, width * .150 * self.size, width * .162 * self.size, self.head_point(0, y, -.004), X, -Z,
                      2.1, .5, width * .150 * self.size) for y, width in rows]
        self.loft("head", rings, paint, "Head", **{"surface": .8, "smooth": 35, **options})

    def headgear(self, kind, paint=IRON, trim=GOLD, plume=False):
        getattr(self, "_" + kind)(paint, trim)
        if plume:
            for i in range(6):
                self.tuft("head", self.head_point(0, .345 - .012 * i, -.01 - .028 * i),
                          (0, 1 - .25 * i, -.45 - .15 * i),
                          .16 * self.size, .05 * self.size, "team", "Head", X)

    def _nasal(self, paint, trim):
        """A helmet with a nose guard."""
        self._dome(((.185, 1.), (.20, 1.02), (.255, .99), (.305, .80), (.345, .50), (.385, .10)), paint, smooth=42)
        self._dome(((.172, .96), (.178, 1.07), (.222, 1.07), (.228, .98)), trim, smooth=20)
        for direction in (Z, X):
            crest = [(.20, .150, 0), (.262, .150, 0), (.318, .112, 0), (.392, 0, 0), (.318, -.115, -.01),
                     (.262, -.155, -.01),
                     (.20, -.158, -.008)]
            self.tube("head", [self.head_point(0, y, z) + direction * distance * self.size for y, distance, z in crest],
                      [.015 * self.size] * 7, trim, "Head", 4, cross(direction, Y), phase=.5, surface=.8, smooth=10)
        self.block("head", self.head_point(0, .145, .160), self._sized(.038, .10, .022), trim, "Head", cut=.15,
                   surface=.8)

    def _spectacle(self, paint, trim):
        """A helmet with rings around the eyes."""
        self._nasal(paint, trim)
        for sign, _ in SIDES:
            middle, gaze = self.skull_point(.152, sign * .40, 1., .018), unit([sign * .36, 0, 1])
            across = cross(Y, gaze)
            path = [middle + (across * np.cos(angle) * .045 + Y * np.sin(angle) * .038) * self.size
                    for angle in np.arange(9) * np.pi / 4]
            self.tube("head", path, [.010 * self.size] * 9, trim, "Head", 4, gaze, caps=(False, False), surface=.8)

    def _winged(self, paint, trim):
        self._nasal(paint, trim)
        for sign, _ in SIDES:
            for i in range(5):
                self.tuft("head", self.head_point(sign * .150, .215 + .012 * i, .035 - .022 * i),
                          (sign * (.25 + .05 * i), 1.25 - .22 * i, -.45 - .22 * i), (.27 - .022 * i) * self.size,
                          .034 * self.size, ("DCD6C8", "F4EFE2")[i % 2], "Head", (sign, 0, 0), .3)
            self.tube("head", [self.head_point(sign * .140, .22, .03), self.head_point(sign * .172, .22, .03)],
                      self._sized(.036, .026), trim, "Head", 8, Y, surface=.8)

    def _kettle(self, paint, trim):
        """A helmet with a broad brim."""
        self._dome(((.175, 1.10), (.19, 1.50), (.20, 1.46), (.235, 1.04), (.30, .86), (.345, .50), (.36, .1)), paint,
                   smooth=30)
        self._dome(((.205, .98), (.212, 1.08), (.24, 1.06), (.244, .98)), trim, smooth=20)

    def _great(self, paint, trim):
        """A helmet that covers the whole head."""
        self._dome(((-.02, .90), (0., 1.), (.10, 1.10), (.17, 1.12), (.29, 1.06), (.33, .92), (.345, .5)), paint, 12,
                   smooth=28)
        self.block("head", self.head_point(0, .165, .163), self._sized(.235, .020, .03), "15110F", "Head", cut=.1)
        self.block("head", self.head_point(0, .12, .172), self._sized(.032, .30, .022), trim, "Head", surface=.8)
        self.block("head", self.head_point(0, .198, .166), self._sized(.26, .030, .034), trim, "Head", surface=.8)
        for sign, _ in SIDES:
            for i in range(3):
                self.block("head", self.head_point(sign * (.05 + .028 * i), .075, .166 - .010 * i),
                           self._sized(.011, .042, .014),
                           "15110F", "Head", cut=.1)

    def _crown(self, paint, trim):
        self._dome(((.195, .98), (.2, 1.12), (.235, 1.12), (.24, 1.)), trim, smooth=20)
        for angle in np.arange(7) * 2 * np.pi / 7:
            outwards = self.skull_point(.235, angle) - self.bind_pose["Head"]
            self.tuft("head", self.skull_point(.232, angle, 1.19), Y + unit(outwards * [1, 0, 1]) * .15,
                      .05 * self.size, .026 * self.size, trim, "Head", cross(Y, outwards), surface=.8)

    def _fur_hat(self, paint, trim):
        self._dome(((.20, 1.), (.26, 1.02), (.33, .98), (.385, .70), (.40, .2)), paint, surface=0, smooth=25)
        for row, (y, length) in enumerate(((.265, .075), (.235, .080))):
            for i in range(15):
                angle = (i + row * .5) * 2 * np.pi / 15
                outwards = np.array([np.sin(angle), 0, np.cos(angle)])
                self.tuft("head", self.head_point(0, y, -.006) + outwards * self._sized(.140, 0, .150),
                          outwards * .75 - Y * .75,
                          length * self.size, .044 * self.size, darker(trim, .15 * row), "Head", cross(outwards, Y), .7)

    def _hood(self, paint, trim):
        def shape(y):
            return lambda angle: (1., .040 if abs(angle) > .95 else .034 if y > .235 else -.03)
        rings = []
        for y in (-.05, .0, .06, .12, .18, .235, .285, .325):
            points = self.skull_ring(np.clip(y, -.02, .318), shape(y)) + Y * (min(y, -.02) + .02) * self.size
            rings.append(points + (Y - Z) * .03 * self.size * (y > .3))
        self.loft("head", rings, paint, "Head", smooth=24)
        edge = [self.skull_point(y, angle, 1., .042) + Z * .012 for y, angle in
                ((.0, .80), (.06, .98), (.14, 1.02), (.21, .86), (.262, .45), (.275, 0))]
        edge += [position * [-1, 1, 1] for position in edge[-2::-1]]
        self.tube("head", edge, self._sized(.02, *[.023] * 9, .02), trim, "Head", 5, smooth=20)

    def _bear(self, paint, trim):
        """The head of a bear, which is worn over the hair, with its fur on the neck."""
        self._dome(((.175, 1.06), (.21, 1.14), (.265, 1.14), (.32, 1.), (.37, .62), (.39, .15)), paint, surface=0,
                   smooth=22)
        snout = [ring(8, wide * self.size, tall * self.size, self.head_point(0, .290 - .035 * ahead, .10 + ahead * .18),
                      X, Y,
                      2.6, .5) for ahead, wide, tall in ((0, .115, .085), (.35, .098, .068), (.75, .064, .048),
                                                         (1, .042, .034))]
        self.loft("head", snout, mix(paint, "F0D0A0", .22), "Head", smooth=25)
        self.block("head", self.head_point(0, .277, .278), self._sized(.05, .036, .03), "1D1512", "Head", cut=.35)
        for sign, _ in SIDES:
            self.block("head", self.head_point(sign * .068, .345, .145), self._sized(.030, .026, .02), "F2B33A", "Head",
                       cut=.35, surface=.3)
            self.tube("head", [self.head_point(sign * .10, .36, 0), self.head_point(sign * .125, .415, -.005),
                               self.head_point(sign * .128, .44, -.005)], self._sized(.05, .046, .015), paint, "Head",
                      7, flat=.6)
            for i in range(3):
                self.tuft("head", self.head_point(sign * (.036 + .020 * i), .236 + .004 * i, .255 - .05 * i),
                          (0, -1, 0), .048 * self.size, .012 * self.size, BONE, "Head", Z, .8)
        for row in range(3):
            for i in range(8):
                angle = np.pi + (i - 3.5) * .38
                outwards = np.array([np.sin(angle), 0, np.cos(angle)])
                self.tuft("head", self.head_point(0, .20 - .075 * row, 0) + outwards * (.152 + .010 * row) * self.size,
                          outwards * .45 - Y, .13 * self.size, .055 * self.size, darker(paint, .10 * (row % 2)), "Head",
                          cross(outwards, Y), .6)

    def _raven(self, paint, trim):
        """The skull of a huge bird above the brows, with black feathers behind it."""
        self._dome(((.185, 1.02), (.23, 1.10), (.29, 1.06), (.34, .82), (.375, .3)), BONE, surface=0, smooth=30)
        beak = [ring(8, wide * self.size, tall * self.size, self.head_point(0, y, z), X, Y, 2.2, .5)
                for z, y, wide, tall in ((.06, .262, .105, .062), (.16, .262, .078, .056), (.25, .250, .048, .044),
                                         (.33, .218, .026, .030), (.37, .170, .006, .010))]
        self.loft("head", beak, mix(BONE, "B89A6A", .35), "Head", smooth=22)
        for sign, _ in SIDES:
            self.tube("head", [self.head_point(sign * .085, .288, .085), self.head_point(sign * .115, .292, .125)],
                      self._sized(.036, .028), "1D1816", "Head", 8)
        for row in range(4):
            for i in range(7):
                angle = np.pi + (i - 3) * .40
                outwards = np.array([np.sin(angle), 0, np.cos(angle)])
                self.tuft("head", self.head_point(0, .33 - .065 * row, -.01) + outwards * (.105 + .018 * row) *
                          self.size, outwards * (1.1 - .2 * row) + Y * (.5 - .45 * row), (.19 - .01 * row) * self.size,
                          .036 * self.size, darker(paint, .22 * ((row + i) % 2)), "Head", cross(outwards, Y), .3)

    def _cap_of_iron(self, paint, trim):
        self._dome(((.18, 1.04), (.205, 1.07), (.26, 1.04), (.31, .84), (.35, .52), (.37, .12)), paint, smooth=40)
        self._dome(((.168, 1.), (.174, 1.10), (.212, 1.10), (.218, 1.02)), trim, smooth=20)

    def _ram(self, paint, trim):
        """Horns that curl around the ears."""
        self._cap_of_iron(paint, trim)
        steps = np.linspace(0, 1, 11)
        for sign, _ in SIDES:
            curl = [self.head_point(sign * (.135 + .12 * t),
                                    .215 + (.105 - .055 * t) * np.sin(1.9 + 5.6 * t),
                                    -.035 - (.105 - .055 * t) * np.cos(1.9 + 5.6 * t)) for t in steps]
            self.tube("head", curl, self._sized(*(.050 * (1 - t) ** .7 + .006 for t in steps)),
                      BONE, "Head", 7, (sign, 0, 0), smooth=20,
                      bands=[darker(BONE, .18 * (i % 2)) for i in range(10)])

    def _horned(self, paint, trim):
        """The helmet of a frightening knight."""
        self._great(paint, trim)
        for sign, _ in SIDES:
            horn = [self.head_point(sign * x, y, z) for x, y, z in
                    ((.13, .27, 0), (.23, .30, .005), (.30, .38, .015), (.30, .50, .04))]
            self.tube("head", horn, self._sized(.044, .038, .026, .004), BONE, "Head", 7, smooth=25)
            self.tube("head", [horn[0], horn[0] + X * sign * .03], self._sized(.054, .05), trim, "Head", 8, surface=.7)

    def _boar(self, paint, trim):
        """A bronze helmet with a crest of bristles, cheek plates and tusks."""
        self._cap_of_iron(paint, trim)
        for i in range(8):
            angle = -.75 + i * .36
            outwards = np.array([0, np.cos(angle), -np.sin(angle)])
            self.tuft("head", self.head_point(0, .215, -.01) + outwards * .150 * self.size, outwards + Y * .1 - Z * .2,
                      (.135 - .006 * i) * self.size, .046 * self.size, darker(trim, .16 * (i % 2)), "Head", X, .4)
        for sign, _ in SIDES:
            self.block("head", self.skull_point(.115, sign * 1.18, 1., .016), self._sized(.022, .125, .080), paint,
                       "Head", rotation("y", sign * 22), .3, surface=.7)
            tusk = [self.head_point(sign * x, y, z) for x, y, z in
                    ((.060, .195, .150), (.085, .190, .195), (.085, .225, .225), (.070, .265, .220))]
            self.tube("head", tusk, self._sized(.017, .016, .012, .003), BONE, "Head", 6)

    def _antlers(self, paint, trim):
        self._dome(((.20, .98), (.205, 1.13), (.235, 1.12), (.240, 1.)), trim, surface=0, smooth=20)
        for sign, _ in SIDES:
            beam = [self.head_point(sign * x, y, z) for x, y, z in
                    ((.105, .235, .02), (.17, .33, -.01), (.235, .40, -.005), (.25, .50, .03), (.215, .59, .055))]
            self.tube("head", beam, self._sized(.024, .021, .018, .014, .005), BONE, "Head", 5)
            for start, direction, length in ((1, (sign * .25, .9, .5), .11), (2, (sign, .55, .2), .12),
                                             (3, (sign * .9, .7, .1), .10)):
                self.tube("head", [beam[start], beam[start] + unit(direction) * length * self.size],
                          self._sized(.015, .003), BONE, "Head", 5)

    def _straw_hat(self, paint, trim):
        self._dome(((.20, 1.75), (.215, 1.72), (.235, 1.02), (.29, .93), (.34, .75), (.355, .2)), paint, 16, surface=0,
                   smooth=18)
        self._dome(((.232, .98), (.236, 1.06), (.262, 1.03), (.266, .95)), trim, surface=0, smooth=18)

    def eye_patch(self, paint="1F1917"):
        gaze = unit([.36, 0, 1])
        self.block("head", self.skull_point(.152, .40, 1., .010), self._sized(.062, .056, .014), paint, "Head",
                   np.c_[cross(Y, gaze), Y, gaze], .35)
        self.tube("head", [self.skull_point(.205 - .085 * np.sin(angle), angle, 1., .006)
                           for angle in np.linspace(0, 2 * np.pi, 13)],
                  [.011 * self.size] * 13, paint, "Head", 4, Y, caps=(False, False))
