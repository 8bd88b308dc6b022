#!/usr/bin/python3
"""Makes scene.glb: a bending post with the team's colour at its top, on flat ground beside the sea."""
import sys
from pathlib import Path

import numpy as np

HERE = Path(__file__).resolve().parent
sys.path.insert(0, str(HERE.parents[3] / "art"))

from kit.gltf import Model  # noqa: E402
from kit.mesh import WATER, Mesh, rotation  # noqa: E402
from kit.shapes import box, loft, ring  # noqa: E402

model = Model()
scene = model.node("scene")
model.node("ground", scene, box(8, .2, 8, "grass").move(0, -.2, 0))
model.node("gold", scene, box(.6, .6, .6, "gold", surface=1.).move(-1.6, 0, 0))
model.node("fire", scene, box(.3, .5, .3, "fire").glowing().move(1.6, 0, .8))
model.node("light_fire_1", scene, at=(1.6, 1, .8), reach=4.)

heights = np.linspace(0, 2, 9)
weights = np.clip(heights - .5, 0, 1)
rings = [ring(8, .3, .3, (0, height, 0)) for height in heights]
post = loft(rings, "wood", weights=np.repeat(np.c_[1 - weights, weights, 0 * weights, 0 * weights], 8, 0))
post = post.paint(post.centres()[:, 1] > 1.5, "team")
foot = model.node("foot", scene)
top = model.node("top", foot, at=(0, 1, 0))
left, right = model.node("left", top), model.node("right", top)  # without weight: a skin needs at least four bones
model.node("post", scene, post, skin=model.skin([foot, top, left, right], [(0, 0, 0), (0, 1, 0), (0, 1, 0), (0, 1, 0)]))
model.clip("bow", [0, 1], [(top, "rotation", np.array([[0, 0, 0, 1], [0, 0, -.5, .75 ** .5]]))])

corners = np.array([[-4, 0, 4], [4, 0, 12], [4, 0, 4], [-4, 0, 4], [-4, 0, 12], [4, 0, 12]], float)
sea = Mesh.of(corners, "slate", WATER)
depths = np.where(corners[:, 2] > 4, 4., 0).reshape(-1, 3)
model.node("water", scene, sea.move(0, -.1, 0), ao=depths)  # water has its depth instead of ambient occlusion
model.node("wall", model.node("colliders", scene), box(9, 9, 1).move(0, 0, 3))
model.save(HERE / "scene.glb")
