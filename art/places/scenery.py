"""The files of an arena or of the village: its model in blocks, the colliders for feet and arrows, and its pictures."""
import copy
from itertools import islice

import numpy as np

from kit.gltf import Model
from kit.mesh import join, rotation
from kit.sight import is_visible
from kit.sky import sky_share
from pictures.painter import Scene
from places.land import in_blocks
from places.plants import distant

TEAMS_SHOWN = dict(Team1="own", Team2="enemy")


def _split_by_visibility(place, views):
    """Returns the parts of the place that are visible in one of the views, and the invisible rest. The ground stays
    whole, since gaps in it would shine."""
    parts = [place.things, place.grass, *place.woods]
    shown = np.split(is_visible(join(parts, place.ground), views), np.cumsum([len(part) for part in parts]))
    left, place = [part.only(is_seen) for part, is_seen in zip(parts, shown)], copy.copy(place)
    place.things, place.grass, *woods = left
    place.woods = [tree for tree in woods if len(tree)]
    return place, join([part.only(~is_seen) for part, is_seen in zip(parts, shown)])


class Scenery:
    """`place` has land, ground, things, grass, mountains, flags, fires, sea and obstacles (by the names of their
    nodes). `beside` are objects at the place that are in other files, by the team whose colour they have. `views` are
    all views of the place, if there are few: see kit/sight.py."""

    def __init__(self, place, beside, views=()):
        self.place, hidden = _split_by_visibility(place, views) if views else (place, None)
        self.beside = beside
        flags, walls = [flag for _, flag in place.flags], [wall for wall, _ in place.walls]
        covers = [cover for _, cover, _ in place.covers]
        parts = [self.place.ground, self.place.things, self.place.grass, *flags, *beside.values(), *covers, *walls,
                 *self.place.woods]
        skies = iter(np.split(sky_share(join(parts), hidden), np.cumsum([len(part) for part in parts])[:-1]))
        self.ground_sky, self.things_sky, self.grass_sky = (next(skies) for _ in range(3))
        self.flag_skies = list(islice(skies, len(flags)))
        self.beside_skies = dict(zip(beside, skies))  # takes as many values as there are objects
        # Houses are close together: when one is hidden, its neighbour would be black at that side.
        self.cover_skies = [sky_share(cover) if foot else sky
                            for (_, cover, foot), sky in zip(place.covers, islice(skies, len(covers)))]
        self.wall_skies = list(islice(skies, len(walls)))
        self.wood_skies = list(skies)

    def save(self, path):
        model = Model()
        root = model.node(path.stem)
        for name, mesh, shares in (("block", self.place.things, self.things_sky),
                                   ("grass", self.place.grass, self.grass_sky)):
            for cell, chosen in in_blocks(mesh):
                model.node(f"{name}_{cell}", root, mesh.only(chosen), sky=shares[chosen])
        self._save_ground(model, root)
        self._save_woods(model, root)
        model.node("mountains", root, self.place.mountains)
        for i, ((_, flag), sky) in enumerate(zip(self.place.flags, self.flag_skies)):
            model.node(f"flag_{i}", root, flag, sky=sky)
        for i, ((at, cover, foot), sky) in enumerate(zip(self.place.covers, self.cover_skies)):
            holder = model.node(f"cover_{i}", root, at=at)
            model.node("whole", holder, cover, at=-np.array(at), sky=sky)
            if foot:
                model.node("foot", holder, foot, at=-np.array(at), sky=sky_share(foot))
        for i, ((wall, foot), sky) in enumerate(zip(self.place.walls, self.wall_skies)):
            model.node(f"wall_{i}", root, wall, sky=sky)
            model.node(f"wall_{i}_foot", root, foot, sky=sky_share(foot))
        sea, depths = self.place.sea()
        model.node("water", root, sea, sky=depths)
        for i, (x, y, z, reach) in enumerate(self.place.fires):
            model.node(f"light_fire_{i}", root, at=(x, y, z), reach=reach)
        for name, (place, turn) in self.place.points.items():
            model.node("point_" + name, root, at=place, turn=rotation("y", turn))
        colliders = model.node("colliders", root)
        ground = self.place.land.collider()
        is_field = self.place.outside(*ground.centres().T[[0, 2]]) < 0
        model.node("terrain", colliders, ground.only(is_field))
        model.node("hills", colliders, ground.only(~is_field))
        for name, obstacles in self.place.obstacles().items():
            model.node(name, colliders, obstacles)
        model.node("edge", colliders, self.place.fence())
        model.save(path)
        return path

    def _save_ground(self, model, root):
        """With a simplified version for the distance, in the format of engine/render/TerrainPart.h."""
        ground = self.place.ground
        corners, numbers = np.unique(ground.points.reshape(-1, 3)[:, [0, 2]].round(3), axis=0, return_inverse=True)
        skies = np.bincount(numbers.reshape(-1), self.ground_sky.reshape(-1)) / np.bincount(numbers.reshape(-1))
        sky_at = dict(zip(map(tuple, corners), skies))
        for cell, chosen, simple, error in self.place.land.blocks():
            block = model.node(f"ground_{cell}", root, ground.only(chosen), sky=self.ground_sky[chosen])
            places = simple.points.reshape(-1, 3)[:, [0, 2]].round(3)
            model.node("simple", block, simple, sky=np.array([sky_at[tuple(place)] for place in places]),
                       error=round(float(error), 3))

    def _save_woods(self, model, root, side=24.):
        cells = {}
        for tree, sky in zip(self.place.woods, self.wood_skies):
            x, _, z = tree.points.reshape(-1, 3).mean(0)
            cells.setdefault(f"{int(x // side)}_{int(z // side)}", []).append((tree, sky, *distant(tree, sky)))
        for cell, trees in cells.items():
            full, sky, simple, simple_sky = zip(*trees)
            block = model.node(f"trees_{cell}", root, join(full), sky=np.concatenate(sky))
            model.node("simple", block, join(simple), sky=np.concatenate(simple_sky))

    def scene(self, has_teams=True):
        """The scene for pictures, with all objects. `has_teams` includes those with team colours."""
        scene = Scene()
        for mesh, sky in ((self.place.ground, self.ground_sky), (self.place.things, self.things_sky),
                          (self.place.grass, self.grass_sky), *zip(self.place.woods, self.wood_skies)):
            scene.add(mesh, "none", sky)
        scene.add(self.place.mountains, "none", np.ones((len(self.place.mountains), 3)))
        for (team, flag), sky in zip(self.place.flags, self.flag_skies) if has_teams else ():
            scene.add(flag, TEAMS_SHOWN[team], sky)
        for (_, cover, _), sky in zip(self.place.covers, self.cover_skies):
            scene.add(cover, "none", sky)
        for (wall, _), sky in zip(self.place.walls, self.wall_skies):
            scene.add(wall, "none", sky)
        for team, things in self.beside.items():
            if has_teams or team not in TEAMS_SHOWN:
                scene.add(things, TEAMS_SHOWN.get(team, "none"), self.beside_skies[team])
        sea, depths = self.place.sea()
        scene.set_water(sea.points.reshape(-1, 3), depths.reshape(-1))
        for fire in self.place.fires:
            scene.add_fire(*fire)
        return scene
