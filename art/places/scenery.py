"""The files of an arena or of the village: its model in blocks, with what stops feet and arrows, and its pictures."""
import numpy as np

from kit.gltf import Model
from kit.mesh import join, rotation
from kit.sky import sky_share
from pictures.painter import Scene
from places.land import in_blocks

TEAMS_SHOWN = dict(Team1="own", Team2="enemy")


class Scenery:
    """`place` has land, ground, things, grass, mountains, flags, fires, sea and obstacles (by the names of their
    nodes). `beside`: what stands there too, but in files of its own, by the team whose colour it takes."""

    def __init__(self, place, beside):
        self.place, self.beside = place, beside
        self.fixed = join(place.ground, place.things)
        crowns = [crown for _, crown in place.crowns]
        parts = [self.fixed, place.grass, *place.flags.values(), *beside.values(), *crowns]
        shares = np.split(sky_share(join(parts)), np.cumsum([len(part) for part in parts])[:-1])
        self.fixed_sky, self.grass_sky = shares[:2]
        self.flag_skies = dict(zip(place.flags, shares[2:]))
        self.beside_skies = dict(zip(beside, shares[2 + len(place.flags):]))
        self.crown_skies = shares[len(parts) - len(crowns):]

    def save(self, path):
        model = Model()
        root = model.node(path.stem)
        for name, mesh, shares in (("block", self.fixed, self.fixed_sky), ("grass", self.place.grass, self.grass_sky)):
            for cell, chosen in in_blocks(mesh):
                model.node(f"{name}_{cell}", root, mesh.only(chosen), sky=shares[chosen])
        model.node("mountains", root, self.place.mountains)
        for team, flags in self.place.flags.items():
            model.node("flags_" + team.lower(), root, flags, sky=self.flag_skies[team])
        for i, ((foot, crown), sky) in enumerate(zip(self.place.crowns, self.crown_skies)):
            model.node("leaves", model.node(f"crown_{i}", root, at=foot), crown.move(*-np.array(foot)), sky=sky)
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

    def scene(self, has_ships=True):
        """For pictures, with all that stands there."""
        scene = Scene()
        scene.add(self.fixed, "none", self.fixed_sky).add(self.place.grass, "none", self.grass_sky)
        scene.add(self.place.mountains, "none", np.ones((len(self.place.mountains), 3)))
        for team, flags in self.place.flags.items():
            scene.add(flags, TEAMS_SHOWN[team], self.flag_skies[team])
        for (_, crown), sky in zip(self.place.crowns, self.crown_skies):
            scene.add(crown, "none", sky)
        for team, things in self.beside.items():
            if has_ships or team not in TEAMS_SHOWN:
                scene.add(things, TEAMS_SHOWN.get(team, "none"), self.beside_skies[team])
        sea, depths = self.place.sea()
        scene.set_water(sea.points.reshape(-1, 3), depths.reshape(-1))
        for fire in self.place.fires:
            scene.add_fire(*fire)
        return scene
