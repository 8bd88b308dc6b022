"""Writes binary glTF: nodes, rigid and skinned meshes, and clips. The vertices contain the position, the normal, and
the colour with the team's share in the fourth channel. Their texture coordinates are the share of open sky and the
surface. Rigid meshes have shared facets, see kit/facets.py."""
import json
import struct

import numpy as np

from kit.colours import linear, to_srgb
from kit.facets import in_order, shared
from kit.mesh import GLOW, WATER, Mesh, unit

FLOAT, SIGNED, SHORT, SIGNED_BYTE, BYTE, INT = 5126, 5122, 5123, 5120, 5121, 5125
TYPES = {FLOAT: "<f4", SIGNED: "<i2", SHORT: "<u2", SIGNED_BYTE: "i1", BYTE: "u1", INT: "<u4"}
VERTICES, INDICES = 34962, 34963


def quaternions(matrices):
    """Converts rotation matrices to x, y, z, w. Successive quaternions are in the same hemisphere."""
    m = np.asarray(matrices, float).reshape(-1, 3, 3)
    trace = np.stack([1 + m[:, 0, 0] - m[:, 1, 1] - m[:, 2, 2], 1 - m[:, 0, 0] + m[:, 1, 1] - m[:, 2, 2],
                      1 - m[:, 0, 0] - m[:, 1, 1] + m[:, 2, 2], 1 + m[:, 0, 0] + m[:, 1, 1] + m[:, 2, 2]], 1)
    xy, xz, yz = m[:, 0, 1] + m[:, 1, 0], m[:, 0, 2] + m[:, 2, 0], m[:, 1, 2] + m[:, 2, 1]
    xw, yw, zw = m[:, 2, 1] - m[:, 1, 2], m[:, 0, 2] - m[:, 2, 0], m[:, 1, 0] - m[:, 0, 1]
    forms = np.stack([np.stack([trace[:, 0], xy, xz, xw], 1), np.stack([xy, trace[:, 1], yz, yw], 1),
                      np.stack([xz, yz, trace[:, 2], zw], 1), np.stack([xw, yw, zw, trace[:, 3]], 1)], 1)
    best = forms[np.arange(len(m)), trace.argmax(1)]
    best = best / np.linalg.norm(best, axis=1, keepdims=True)
    signs = np.cumprod(np.r_[1., np.where((best[1:] * best[:-1]).sum(1) < 0, -1, 1)])
    return best * signs[:, None]


class Model:
    """A tree of nodes, which `save` writes to a file."""

    def __init__(self):
        self._data = bytearray()
        self._json = dict(asset=dict(version="2.0"), scene=0, scenes=[dict(nodes=[])], nodes=[], meshes=[], skins=[],
                          animations=[], accessors=[], bufferViews=[], buffers=[],
                          materials=[dict(name="painted",
                                          pbrMetallicRoughness=dict(metallicFactor=0., roughnessFactor=.9))])
        self._times = {}
        self._colliders = set()  # nodes

    def node(self, name, parent=None, mesh=None, at=(0, 0, 0), turn=None, sky=None, skin=None, **extras):
        """Returns the node's number. `turn` is a rotation matrix. `sky` is the share of open sky at each vertex of the
        mesh."""
        node = dict(name=name)
        if any(at):
            node["translation"] = [round(float(x), 6) for x in at]
        if turn is not None:
            node["rotation"] = [round(float(x), 6) for x in quaternions(turn)[0]]
        number = len(self._json["nodes"])
        if name == "colliders" or parent in self._colliders:
            self._colliders.add(number)
        if mesh is not None and len(mesh):
            node["mesh"] = self._shape(name, mesh) if number in self._colliders else \
                self._mesh(name, mesh, sky, skin is not None)
        if skin is not None:
            node["skin"] = skin
        if extras:
            node["extras"] = extras
        self._json["nodes"].append(node)
        siblings = self._json["scenes"][0]["nodes"] if parent is None else \
            self._json["nodes"][parent].setdefault("children", [])
        siblings.append(number)
        return number

    def skin(self, joints, positions):
        """`joints` are node numbers with their positions in the bind pose, where all joints have the world's axes."""
        inverse = np.tile(np.eye(4), (len(joints), 1, 1))
        inverse[:, 3, :3] = -np.asarray(positions)
        self._json["skins"].append(dict(joints=list(joints), skeleton=joints[0],
                                        inverseBindMatrices=self._accessor(inverse.reshape(-1, 16), FLOAT, "MAT4")))
        return len(self._json["skins"]) - 1

    def clip(self, name, times, tracks, **extras):
        """The tracks are (node, "rotation" or "translation", values at the times)."""
        key = np.asarray(times, "<f4").tobytes()
        if key not in self._times:
            self._times[key] = self._accessor(np.reshape(times, (-1, 1)), FLOAT, "SCALAR", bounds=True)
        animation = dict(name=name, samplers=[], channels=[])
        for node, path, values in tracks:
            if path == "rotation":  # half the size, and precise enough
                output = self._accessor(np.round(np.asarray(values) * 32767), SIGNED, "VEC4", normalized=True)
            else:
                output = self._accessor(values, FLOAT, "VEC3")
            animation["samplers"].append(dict(input=self._times[key], output=output))
            animation["channels"].append(dict(sampler=len(animation["samplers"]) - 1,
                                              target=dict(node=node, path=path)))
        if extras:
            animation["extras"] = extras
        self._json["animations"].append(animation)

    def triangles(self):
        return sum(self._json["accessors"][mesh["primitives"][0]["indices"]]["count"] // 3
                   for mesh in self._json["meshes"])

    def save(self, path):
        data = bytes(self._data) + b"\0" * (-len(self._data) % 4)
        content = {key: value for key, value in self._json.items() if value != []}
        if self._json["meshes"]:
            content["extensionsUsed"] = content["extensionsRequired"] = ["KHR_mesh_quantization"]  # small normals
        if data:
            content["buffers"] = [dict(byteLength=len(data))]
        text = json.dumps(content, separators=(",", ":")).encode()
        text += b" " * (-len(text) % 4)
        chunks = struct.pack("<I4s", len(text), b"JSON") + text
        if data:
            chunks += struct.pack("<I4s", len(data), b"BIN\0") + data
        path.parent.mkdir(parents=True, exist_ok=True)
        path.write_bytes(struct.pack("<4sII", b"glTF", 2, 12 + len(chunks)) + chunks)

    def _shape(self, name, mesh):
        """A mesh that is only used for its shape and is never visible."""
        places, numbers = np.unique(mesh.points.reshape(-1, 3).round(5), axis=0, return_inverse=True)
        return self._triangles(name, numbers, dict(POSITION=self._accessor(places, FLOAT, "VEC3", VERTICES, bounds=True)))

    def _mesh(self, name, mesh, sky, is_skinned):
        skies = np.ones((len(mesh), 3)) if sky is None else np.where(mesh.surface == GLOW, 1, np.reshape(sky, (-1, 3)))
        skies = skies.reshape(-1)
        colours = mesh.colours.reshape(-1, 4)
        colours = np.c_[linear(colours[:, :3]), colours[:, 3]]
        has_facets = not is_skinned and (mesh.surface != WATER).all()
        numbers, corners = shared(mesh, colours, skies) if has_facets else \
            self._corners(mesh, colours, skies, is_skinned)
        attributes = dict(POSITION=self._accessor(corners[:, :3], FLOAT, "VEC3", VERTICES, bounds=True),
                          COLOR_0=self._accessor(np.round(corners[:, 3:7] * 65535), SHORT, "VEC4", VERTICES,
                                                 normalized=True),
                          TEXCOORD_0=self._accessor(corners[:, 7:9], FLOAT, "VEC2", VERTICES),
                          NORMAL=self._accessor(np.round(unit(corners[:, 9:12]) * 127), SIGNED_BYTE, "VEC3", VERTICES,
                                                normalized=True))
        if has_facets:
            attributes["_TONE"] = self._accessor(corners[:, 12:], FLOAT, "SCALAR", VERTICES)
        if is_skinned:
            attributes |= dict(JOINTS_0=self._accessor(corners[:, 12:16], BYTE, "VEC4", VERTICES),
                               WEIGHTS_0=self._accessor(corners[:, 16:], BYTE, "VEC4", VERTICES, normalized=True))
        return self._triangles(name, numbers, attributes)

    def _corners(self, mesh, colours, skies, is_skinned):
        """Returns the triangles, and a row for each vertex in the format of facets.py."""
        rows = [mesh.points.reshape(-1, 3).round(5), (colours * 65535).round() / 65535, skies.round(2),
                mesh.surface.reshape(-1), mesh.normals.reshape(-1, 3).round(3)]
        if is_skinned:
            rows += self._joints(mesh.bones.reshape(3 * len(mesh), -1))
        return in_order(np.column_stack(rows), mesh.centres())

    def _triangles(self, name, numbers, attributes):
        indices = self._accessor(numbers.reshape(-1, 1), SHORT if numbers.max() < 65535 else INT, "SCALAR", INDICES)
        self._json["meshes"].append(dict(name=name, primitives=[
            dict(attributes=attributes, indices=indices, material=0)]))
        return len(self._json["meshes"]) - 1

    @staticmethod
    def _joints(shares):
        """Returns the four joints with the highest weights for each vertex, and their weights, whose sum is 1."""
        strongest = np.argsort(-shares, axis=1, kind="stable")[:, :4]
        weights = np.take_along_axis(shares, strongest, 1)
        weights = np.round(weights / weights.sum(1, keepdims=True) * 255)
        weights[:, 0] += 255 - weights.sum(1)
        return [np.where(weights > 0, strongest, 0), weights]

    def _accessor(self, values, component, kind, target=None, normalized=False, bounds=False):
        values = np.ascontiguousarray(values, TYPES[component])
        row_size, count = values.itemsize * values.shape[1], len(values)
        if is_padded := target == VERTICES and row_size % 4 > 0:  # vertices must be aligned to 4 bytes
            values = np.pad(values, ((0, 0), (0, (-row_size % 4) // values.itemsize)))
        self._data.extend(b"\0" * (-len(self._data) % 4))
        view = dict(buffer=0, byteOffset=len(self._data), byteLength=values.nbytes)
        if target:
            view["target"] = target
        if is_padded:
            view["byteStride"] = values.itemsize * values.shape[1]
        self._data.extend(values.tobytes())
        self._json["bufferViews"].append(view)
        accessor = dict(bufferView=len(self._json["bufferViews"]) - 1, componentType=component, count=count,
                        type=kind)
        if normalized:
            accessor["normalized"] = True
        if bounds:
            accessor |= dict(min=[float(x) for x in values.min(0)], max=[float(x) for x in values.max(0)])
        self._json["accessors"].append(accessor)
        return len(self._json["accessors"]) - 1


def read(path):
    """Reads a file that Model has written, for previews. Returns the name of each part with a mesh, the mesh at its
    initial position, and its share of open sky."""
    data = path.read_bytes()
    length, = struct.unpack_from("<I", data, 12)
    content, data = json.loads(data[20:20 + length]), data[28 + length:]

    def values(number):
        accessor = content["accessors"][number]
        view, kind = content["bufferViews"][accessor["bufferView"]], np.dtype(TYPES[accessor["componentType"]])
        width = dict(SCALAR=1, VEC2=2, VEC3=3, VEC4=4)[accessor["type"]]
        rows = np.frombuffer(data, kind, view["byteLength"] // kind.itemsize, view["byteOffset"])
        rows = rows.reshape(accessor["count"], -1)[:, :width]
        return rows / np.iinfo(kind).max if accessor.get("normalized") else rows

    def below(number, place):
        node = content["nodes"][number]
        place = place + node.get("translation", (0, 0, 0))
        part = content["meshes"][node["mesh"]]["primitives"][0] if "mesh" in node else dict(attributes={})
        if "NORMAL" in part["attributes"]:
            corners = values(part["indices"]).reshape(-1, 3)
            points, normals, colours, looks = (values(part["attributes"][name])[corners] for name in
                                               ("POSITION", "NORMAL", "COLOR_0", "TEXCOORD_0"))
            if "_TONE" in part["attributes"]:
                normals = normals[:, 2:].repeat(3, 1)
                colours[..., :3] *= values(part["attributes"]["_TONE"])[corners[:, 2:]]
            colours = np.concatenate([to_srgb(colours[..., :3]), colours[..., 3:]], -1)
            yield node["name"], Mesh(points + place, normals, colours, looks[..., 1],
                                     np.zeros((len(points), 3, 0))), looks[..., 0]
        for child in node.get("children", ()):
            yield from below(child, place)
    for root in content["scenes"][0]["nodes"]:
        yield from below(root, np.zeros(3))
