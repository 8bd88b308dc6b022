"""Writes the model of an arena or of the village, with colliders for feet and arrows, and creates its scene for
pictures."""
import copy
from itertools import islice

import numpy as np

from kit.gltf import Model
from kit.mesh import join, rotation
from kit.occlusion import ambient_occlusion
from kit.visibility import visible_triangles
from pictures.renderer import Scene
from places.land import in_blocks
from places.plants import distant

TEAMS_SHOWN = dict(Team1="own", Team2="enemy")


def _split_by_visibility(landscape, views):
    """Returns the parts of the landscape that are visible in one of the views, and a mesh with the invisible rest. The
    ground stays whole, since even small gaps in it would be noticeable."""
    parts = [landscape.things, landscape.grass, *landscape.woods]
    is_visible = np.split(visible_triangles(join(parts, landscape.ground), views),
                          np.cumsum([len(part) for part in parts]))
    visible_parts, landscape = [part.select(is_seen) for part, is_seen in zip(parts, is_visible)], copy.copy(landscape)
    landscape.things, landscape.grass, *woods = visible_parts
    landscape.woods = [tree for tree in woods if len(tree)]
    return landscape, join([part.select(~is_seen) for part, is_seen in zip(parts, is_visible)])


class Scenery:
    """`landscape` is a Landscape, see places/landscape.py, whose obstacles() returns colliders by the names of their
    nodes. `separate_objects` are the objects in the landscape that have their own files, as one mesh per team colour,
    and one called "things" for the rest. `views` are all views of the landscape, if there are few: see
    kit/visibility.py."""

    def __init__(self, landscape, separate_objects, views=()):
        self.landscape, hidden = _split_by_visibility(landscape, views) if views else (landscape, None)
        self.separate_objects = separate_objects
        flags, walls = [flag for _, flag in landscape.flags], [wall for wall, _ in landscape.walls]
        covers = [cover for _, cover, _ in landscape.covers]
        parts = [self.landscape.ground, self.landscape.things, self.landscape.grass, *flags,
                 *separate_objects.values(), *covers, *walls, *self.landscape.woods]
        all_ao = iter(np.split(ambient_occlusion(join(parts), hidden), np.cumsum([len(part) for part in parts])[:-1]))
        self.ground_ao, self.things_ao, self.grass_ao = (next(all_ao) for _ in range(3))
        self.flag_ao = list(islice(all_ao, len(flags)))
        self.separate_ao = dict(zip(separate_objects, all_ao))  # takes as many values as there are meshes
        # Covers with a foot are houses. They are close together, but don't darken each other. Otherwise, when the game
        # hides a house that blocks the view, its neighbour would have a black wall.
        self.cover_ao = [ambient_occlusion(cover) if foot else ao
                         for (_, cover, foot), ao in zip(landscape.covers, islice(all_ao, len(covers)))]
        self.wall_ao = list(islice(all_ao, len(walls)))
        self.wood_ao = list(all_ao)

    def save(self, path):
        model = Model()
        root = model.node(path.stem)
        for name, mesh, mesh_ao in (("block", self.landscape.things, self.things_ao),
                                    ("grass", self.landscape.grass, self.grass_ao)):
            for cell, triangles in in_blocks(mesh):
                model.node(f"{name}_{cell}", root, mesh.select(triangles), ao=mesh_ao[triangles])
        self._save_ground(model, root)
        self._save_woods(model, root)
        model.node("mountains", root, self.landscape.mountains)
        for i, ((_, flag), ao) in enumerate(zip(self.landscape.flags, self.flag_ao)):
            model.node(f"flag_{i}", root, flag, ao=ao)
        for i, ((cover_position, cover, foot), ao) in enumerate(zip(self.landscape.covers, self.cover_ao)):
            holder = model.node(f"cover_{i}", root, at=cover_position)
            model.node("whole", holder, cover, at=-np.array(cover_position), ao=ao)
            if foot:
                model.node("foot", holder, foot, at=-np.array(cover_position), ao=ambient_occlusion(foot))
        for i, ((wall, foot), ao) in enumerate(zip(self.landscape.walls, self.wall_ao)):
            model.node(f"wall_{i}", root, wall, ao=ao)
            model.node(f"wall_{i}_foot", root, foot, ao=ambient_occlusion(foot))
        sea, depths = self.landscape.sea()
        model.node("water", root, sea, ao=depths)  # water has its depth in place of ambient occlusion
        for i, (x, y, z, reach) in enumerate(self.landscape.fires):
            model.node(f"light_fire_{i}", root, at=(x, y, z), reach=reach)
        for name, (position, yaw) in self.landscape.points.items():
            model.node("point_" + name, root, at=position, rotation=rotation("y", yaw))
        colliders = model.node("colliders", root)
        ground = self.landscape.land.collider()
        is_field = self.landscape.outside(*ground.centres().T[[0, 2]]) < 0
        model.node("terrain", colliders, ground.select(is_field))
        model.node("hills", colliders, ground.select(~is_field))
        for name, obstacles in self.landscape.obstacles().items():
            model.node(name, colliders, obstacles)
        model.node("edge", colliders, self.landscape.fence())
        model.save(path)
        return path

    def _save_ground(self, model, root):
        """Adds the ground in blocks. Each also has a simplified version for the distance, in the format of
        engine/render/TerrainPart.h."""
        ground = self.landscape.ground
        corners, numbers = np.unique(ground.points.reshape(-1, 3)[:, [0, 2]].round(3), axis=0, return_inverse=True)
        ao = np.bincount(numbers.reshape(-1), self.ground_ao.reshape(-1)) / np.bincount(numbers.reshape(-1))
        ao_by_position = dict(zip(map(tuple, corners), ao))
        for cell, triangles, simple, error in self.landscape.land.blocks():
            block = model.node(f"ground_{cell}", root, ground.select(triangles), ao=self.ground_ao[triangles])
            positions = simple.points.reshape(-1, 3)[:, [0, 2]].round(3)
            model.node("simple", block, simple, ao=np.array([ao_by_position[tuple(position)]
                                                             for position in positions]),
                       error=round(float(error), 3))

    def _save_woods(self, model, root, side=24.):
        cells = {}
        for tree, ao in zip(self.landscape.woods, self.wood_ao):
            x, _, z = tree.points.reshape(-1, 3).mean(0)
            cells.setdefault(f"{int(x // side)}_{int(z // side)}", []).append((tree, ao, *distant(tree, ao)))
        for cell, trees in cells.items():
            full, ao, simple, simple_ao = zip(*trees)
            block = model.node(f"trees_{cell}", root, join(full), ao=np.concatenate(ao))
            model.node("simple", block, join(simple), ao=np.concatenate(simple_ao))

    def scene(self, has_teams=True):
        """The scene for pictures, with all objects. `has_teams` includes those with team colours."""
        scene = Scene()
        for mesh, ao in ((self.landscape.ground, self.ground_ao), (self.landscape.things, self.things_ao),
                         (self.landscape.grass, self.grass_ao), *zip(self.landscape.woods, self.wood_ao)):
            scene.add(mesh, "none", ao)
        scene.add(self.landscape.mountains, "none", np.ones((len(self.landscape.mountains), 3)))
        for (team, flag), ao in zip(self.landscape.flags, self.flag_ao) if has_teams else ():
            scene.add(flag, TEAMS_SHOWN[team], ao)
        for (_, cover, _), ao in zip(self.landscape.covers, self.cover_ao):
            scene.add(cover, "none", ao)
        for (wall, _), ao in zip(self.landscape.walls, self.wall_ao):
            scene.add(wall, "none", ao)
        for team, things in self.separate_objects.items():
            if has_teams or team not in TEAMS_SHOWN:
                scene.add(things, TEAMS_SHOWN.get(team, "none"), self.separate_ao[team])
        sea, depths = self.landscape.sea()
        scene.set_water(sea.points.reshape(-1, 3), depths.reshape(-1))
        for fire in self.landscape.fires:
            scene.add_fire(*fire)
        return scene
