"""Adds clothes, armour and furs to a character."""
import numpy as np

from figures.body import DARK, GOLD, LEATHER, darker
from figures.head import Head
from figures.skeleton import ARM_DIRECTION, SIDES, X, Y, Z
from kit.colours import mix
from kit.mesh import cross, rotation, unit
from kit.shapes import smooth_step


def _opposite_face(face, point_count):
    """Returns the face on the other side of a cloth, which has two layers. The points of the second layer follow the
    `point_count` points of the first. Both faces are split along the same diagonal, since bent layers would intersect
    otherwise."""
    return tuple(point_count + i for i in (face[0], *reversed(face[1:])))


class Figure(Head):
    """A whole character, dressed piece by piece."""

    def skirt_weights(self, point):
        """Skirts follow the thighs, and long robes also the shins."""
        y = point[1] - self.lift
        leg_weight = smooth_step(.95, .66, y) * .93
        blend_width = .075 + .05 * smooth_step(.5, .25, y)  # a long hem moves as one piece
        left_weight, shin_weight = smooth_step(-blend_width, blend_width, point[0]), smooth_step(.52, .22, y) * .62
        return {"Hips": 1 - leg_weight, "LeftUpLeg": leg_weight * left_weight * (1 - shin_weight),
                "RightUpLeg": leg_weight * (1 - left_weight) * (1 - shin_weight),
                "LeftLeg": leg_weight * left_weight * shin_weight,
                "RightLeg": leg_weight * (1 - left_weight) * shin_weight}

    def skirt(self, paint, hem, low=.60, flare=1., pattern=None):
        """`pattern` contains the rows above the two bands of the hem, from the bottom. The colours of a row repeat
        around the body."""
        is_team, count = hem == "team", 14
        heights = [low, low + (.085 if is_team else .05),
                   *np.linspace(low + (.13 if is_team else .075), 1., 5 if low < .4 else 4)]
        rings = []
        for i, y in enumerate(heights):
            half_width = (.165 + (1. - y) * .24 * flare) * self.girth * (1.03 if i < 2 else 1)
            front = max(half_width * .84, self.torso_point(max(y, .85), 0)[2] + .008 if y > .8 else 0)
            points = self.torso_ring(y + self.lift, half_width, half_width * .84, front, count=count, power=2.2)
            points[:, [0, 2]] *= 1 + (np.arange(count) % 2)[:, None] * .065 * max(0, (.87 - y) / (.87 - low))  # folds
            rings.append(points)
        rings.insert(0, rings[0] * [.86, 1, .86] + Y * .07)  # the inside
        second_band = "team" if is_team else [paint, mix(paint, hem, .75)]
        bands = [DARK, hem, second_band] + (pattern or [paint] * 9)
        self.loft("body", rings, paint, self.skirt_weights, bands=bands[:len(rings) - 1], smooth=30)

    def belt(self, paint=LEATHER, buckle=GOLD, width=.055, has_pouch=True):
        y, half_width = 1., .172 * self.girth
        front = max(half_width * .83, self.torso_point(y, 0)[2] + .012, self.torso_point(y - .06, 0)[2] + .006)
        bones = self.spine_weights(y + self.lift)
        self.loft("body", [self.torso_ring(y + self.lift + height, half_width + offset, half_width * .83 + offset,
                                           front + offset) for height, offset in
                           ((-width / 2, -.012), (-width / 2, .006), (width / 2, .006), (width / 2, -.012))], paint,
                  bones,
                  smooth=25)
        if buckle:
            self.block("body", (0, y + self.lift, front + .012), (.072, .066, .03), buckle, bones, cut=.3, surface=.8)
        if has_pouch:
            side = np.array([-.13 * self.girth, y + self.lift, .097 * self.girth])
            self.block("body", side - Y * .055, (.075, .085, .06), LEATHER, "Hips", rotation("y", -45), .25)
            self.block("body", side - Y * .035, (.085, .045, .066), DARK, "Hips", rotation("y", -45), .25)

    def strap(self, paint=LEATHER, over=1, width=.020, buckle=None):
        """Over one shoulder (the left one if `over` is 1, the right one if it is -1), and around the other hip."""
        self.padding = max(self.padding, .018)
        path = [self.torso_point(1.19 + .165 * np.sin(angle) * over, angle, .010)
                for angle in np.linspace(0, 2 * np.pi, 21)]
        self.tube("body", path, [.010] * 21, paint, lambda point: self.spine_weights(point[1]), 4, Y, width / .010,
                  caps=(False, False), smooth=20)
        if buckle:
            self.block("body", self.torso_point(1.19 + .165 * np.sin(.15) * over, .15, .016), (.046, .046, .016),
                       buckle, self.spine_weights(1.19 + self.lift), rotation("z", -over * 45), .3, surface=.7)

    def neckband(self, paint):
        def line(y, offset):
            return np.array([self.torso_point(y, np.pi / 2 + i * np.pi / 6, offset) for i in range(12)])
        self.loft("body", [line(1.362, 0), line(1.366, .013), line(1.392, .011), line(1.402, -.004)], paint, "Spine1",
                  smooth=22)
        self.block("body", self.torso_point(1.325, 0, .004), (.05, .10, .014), paint, "Spine1", rotation("x", -22),
                   taper=1.4)

    def breastplate(self, paint, trim, metal=.75, bust=0.):
        self.padding = .024 * self.girth
        shoulders = self.build.shoulders
        rows = ((1.04, .172, .135, .146), (1.08, .182, .143, .155), (1.16, .198, .150, .168 + bust * .6),
                (1.25, .230 * shoulders, .158, .176 + bust), (1.325, .208 * shoulders, .142, .150 + bust * .3),
                (1.39, .132, .112, .104))
        edge = ((1.030, .168, .13, .142), (1.030, .182, .143, .155), (1.062, .186, .146, .158), (1.062, .17, .13, .14))

        def rings(rows):
            return [self.torso_ring(y + self.lift, *(np.array(sizes) * self.girth)) for y, *sizes in rows]
        self.loft("body", rings(rows), paint, [self.spine_weights(row[0] + self.lift) for row in rows], surface=metal,
                  smooth=32)
        self.loft("body", rings(edge), trim, self.spine_weights(1.045 + self.lift), surface=.8, smooth=20)

    def shoulder_plates(self, paint, metal=0., trim=None, size=1.):
        size *= self.girth ** .7
        for _, side in SIDES:
            part, along = side.lower() + "arm", ARM_DIRECTION[side]
            shoulder = self.bind_pose[side + "Arm"] + Y * .012
            for start, radius, plate_paint in ((.125, .106, darker(paint, .18)), (.062, .122, paint)):
                path = [shoulder + along * (start - offset) for offset in (.004, 0, .06, .115, .158, .182)]
                self.tube(part, path, np.array([.88, 1.05, 1.06, .96, .66, .22]) * radius * size, plate_paint,
                          side + "Arm", 10, surface=metal, smooth=25)
            if trim:
                self.tube(part, [shoulder + along * .066, shoulder + along * .044], [.1325 * size] * 2, trim,
                          side + "Arm", 10, surface=.7, smooth=20)

    def fur_collar(self, paint, size=1., length=.13):
        """Two rows of tufts, offset by half a step."""
        for row in range(2):
            for i in range(15):
                angle = (i + row * .5) * 2 * np.pi / 15
                outwards = np.array([np.sin(angle), 0, np.cos(angle)])
                offset = np.array([.118 + .075 * row * self.build.shoulders, 0, .094 + .045 * row]) * self.girth * size
                base = np.array([0, 1.397 + self.lift - .040 * row, -.012]) + outwards * offset
                self.tuft("body", base, unit(outwards * [1.25, 0, 1]) * .85 - Y * (.42 + .42 * row), length * size,
                          .052 * size, darker(paint, .13 * ((i + row) % 2)), "Spine1", cross(outwards, Y), .75,
                          vary=.03)

    def cloak(self, length=1., width=1., hem=None, is_ragged=False):
        """A cloak in the team's colour, with folds."""
        rows, columns = 7, 9
        top = 1.375 + self.lift
        bottom = top - (top - .28) * length
        front = np.zeros((rows, columns, 3))
        for row in range(rows):
            down = row / (rows - 1)
            half_width = (.175 * self.build.shoulders + .13 * down ** .8) * width * self.girth
            for column in range(columns):
                across = column / (columns - 1) * 2 - 1
                fold = (.010 + .026 * down) * (1 if column % 2 else -1)
                y = top + (bottom - top) * down - .035 * across ** 2 * (1 - down)
                if is_ragged and row == rows - 1:
                    y += .05 * (column % 2)
                front[row, column] = (across * half_width, y, -.118 * self.girth - self.padding - .085 * down + fold +
                                      .05 * across ** 2 * (1 - down) -
                                      .13 * (1 - down * .55) * (1 - across ** 2) * .42)
        points = np.concatenate([front.reshape(-1, 3), front.reshape(-1, 3) - Z * .016])
        point_count, faces, paints = rows * columns, [], []
        for row in range(rows - 1):
            for column in range(columns - 1):
                corner = row * columns + column
                face = (corner, corner + columns, corner + columns + 1, corner + 1)
                faces += [face, _opposite_face(face, point_count)]
                paints += [(.55, .55, .55, 1.), hem if hem and row == rows - 2 else "team"]  # the inside is darker
        edge = [*range(0, point_count, columns), *range(point_count - columns + 1, point_count),
                *range(point_count - columns - 1, 0, -columns), *range(columns - 2, 0, -1)]
        for current, following in zip(edge, edge[1:] + edge[:1]):
            faces.append((following, current, current + point_count, following + point_count))
            paints.append(hem or "team")
        self.add("body", points, faces, paints, self._cloak_weights, smooth=14, vary=.01)
        for sign, _ in SIDES:
            clasp = np.array([sign * .128 * self.build.shoulders * self.girth, 1.352 + self.lift, .092 * self.girth])
            self.tube("body", [clasp, clasp + Z * .026], [.030, .022], GOLD, "Spine1", 7, Y, surface=.7)

    def _cloak_weights(self, point):
        first_y, second_y, third_y = (self.bind_pose[f"Cloak{i}"][1] for i in (1, 2, 3))
        y = point[1]
        a, b, c = (smooth_step(first_y + .02, first_y - .10, y), smooth_step(second_y + .12, second_y - .12, y),
                   smooth_step(third_y + .12, third_y - .12, y))
        return {"Spine1": 1 - a, "Cloak1": a * (1 - b), "Cloak2": a * b * (1 - c), "Cloak3": a * b * c}

    def panels(self, low=.60, width=.085, trim="F0DFB4", flare=1., has_back=True):
        """Cloths in the team's colour that hang from the belt. Characters with a long cloak need none at the back."""
        is_robe = low < .4  # robes bend a lot, so the cloths hang further away from them
        heights = [1., *((.80, .57) if is_robe else (.90, .78)), low + .045, low + .02, low - .01]
        for sign in (1, -1) if has_back else (1,):
            points = []
            for offset in ((.004, .022) if sign > 0 else (.036, .054)):
                for i, y in enumerate(heights):
                    skirt = (.172 + (1. - y) * .25 * flare) * self.girth * .84
                    belly = self.torso_point(max(y, .85), 0)[2] + .012 if sign > 0 and y > .75 else 0
                    for across in (-1, 0, 1):
                        half_width = (width + .022 * i / 5) * self.girth * (1 if sign > 0 else 1.55)
                        bend = (.014 if sign > 0 else .030) if across else 0
                        clearance = .05 * i / 5 if is_robe else 0
                        points.append((across * half_width * sign,
                                       y + self.lift - (.045 if across == 0 and i == 5 else 0),
                                       sign * (max(skirt, belly) + offset - bend - .006 * i / 5 + clearance)))
            point_count, faces, paints = len(heights) * 3, [], []
            for row in range(5):
                for column in range(2):
                    corner = row * 3 + column
                    face = (corner, corner + 1, corner + 4, corner + 3)
                    faces += [_opposite_face(face, point_count), face]
                    paints += [trim if row == 3 else "team", DARK]
            edge = [0, 3, 6, 9, 12, 15, 16, 17, 14, 11, 8, 5, 2, 1]
            for current, following in zip(edge, edge[1:] + edge[:1]):
                faces.append((current, following, following + point_count, current + point_count))
                paints.append("team")
            self.add("body", points, faces, paints, self.skirt_weights, smooth=25, vary=.01)

    def scarf(self, paint="team", has_tails=True):
        def line(y, radius, up=0.):
            return self.torso_ring(y + self.lift, radius * self.girth, (radius - .01) * self.girth) + [0, up, up]
        self.loft("body", [line(1.335, .10), line(1.345, .145), line(1.385, .140), line(1.435, .118),
                           line(1.445, .085)], paint,
                  "Spine1", smooth=22)
        self.loft("body", [line(1.395, .10, .012), line(1.405, .130, .012), line(1.45, .122, .012),
                           line(1.46, .09, .012)],
                  paint, {"Spine1": .6, "Neck": .4}, smooth=22)
        for i, x in enumerate((-.05, .045) if has_tails else ()):
            root = np.array([x, 1.36 + self.lift, -.135 * self.girth])
            path = [root + Z * .03, root - Z * .015 - Y * .05, root - Z * .04 - Y * .20,
                    root - Z * .055 - Y * (.36 - .06 * i),
                    root - Z * .06 - Y * (.42 - .06 * i)]
            bones = ["Spine1", {"Spine1": .5, "Cloak1": .5}, "Cloak1", {"Cloak1": .6, "Cloak2": .4}, "Cloak2"]
            self.tube("body", path, [.024, .040, .046, .052, .03], paint, bones, 4, flat=.25, smooth=15)

    def armband(self, paint="team"):
        """Tied around the upper left arm."""
        shoulder, along = self.bind_pose["LeftArm"], self.bind_pose["LeftForeArm"] - self.bind_pose["LeftArm"]
        girth = self.girth ** .7 * self.build.arm_girth
        self.tube("leftarm", [shoulder + along * t for t in (.50, .52, .72, .74)],
                  np.array([.07, .102, .094, .07]) * girth, paint, "LeftArm", 9, smooth=20)
        for back in (-.3, .4):
            self.tuft("leftarm", shoulder + along * .62 + np.array([.085, 0, -.03]) * girth, (.35, -1, back), .17, .032,
                      paint, "LeftArm", Z, .35)

    def arm_guard(self, paint, trim):
        """Plates on the left forearm, for characters without a shield."""
        elbow, wrist = self.bind_pose["LeftForeArm"], self.bind_pose["LeftHand"]
        girth = self.girth ** .7 * self.build.arm_girth

        def ring_at(t, radius, ring_paint, metal):
            path = [elbow + (wrist - elbow) * (t + offset) for offset in (-.20, -.17, .10, .13)]
            self.tube("leftarm", path, np.array([.80, 1.04, .94, .78]) * radius * girth, ring_paint, "LeftForeArm", 9,
                      surface=metal, smooth=25)
        for t, radius in ((.80, .092), (.52, .102), (.24, .112)):
            ring_at(t, radius, paint, .8)
        for t in (.10, .38, .66):
            point = elbow + (wrist - elbow) * t + np.array([.105, .03, 0]) * girth
            self.tuft("leftarm", point, (1, .25, 0), .085, .026, trim, "LeftForeArm", Z, 1., surface=.7)

    def standard(self, cloth="team"):
        """A banner on the character's back, for their followers to see."""
        root = np.array([.10, .98 + self.lift, -.20 * self.girth - self.padding])
        top = root + np.array([.06, 1.06, -.10])
        self.tube("body", [root, top], [.018, .014], "96643A", "Spine1", 6, X)
        self.tube("body", [top, top + Y * .09], [.030, .004], GOLD, "Spine1", 6, X, surface=.7)
        across, rows = np.array([1., 0, 0]), 5
        front = [top - Y * (.03 + .105 * row) + across * side * .19 - Z * (.022 + .014 * np.sin(row * 1.5)) +
                 Y * (.05 * (row == rows - 1) * (side == 0)) for row in range(rows) for side in (-1, 0, 1)]
        point_count = len(front)
        faces, paints = [], []
        for row in range(rows - 1):
            for column in range(2):
                corner = row * 3 + column
                face = (corner, corner + 3, corner + 4, corner + 1)
                faces += [face, _opposite_face(face, point_count)]
                paints += ["F0DFB4" if row == 2 else cloth] * 2
        edge = [0, 3, 6, 9, 12, 13, 14, 11, 8, 5, 2, 1]
        for current, following in zip(edge, edge[1:] + edge[:1]):
            faces.append((following, current, current + point_count, following + point_count))
            paints.append(cloth)
        self.add("body", np.concatenate([front, np.array(front) - Z * .014]), faces, paints, "Spine1", smooth=20)
        self.tube("body", [top - Y * .03 - X * .23 - Z * .02, top - Y * .03 + X * .23 - Z * .02], [.013] * 2, "96643A",
                  "Spine1", 5, Y)
