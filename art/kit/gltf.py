"""Writes binary glTF files with nodes, rigid and skinned meshes, and animation clips. The fourth channel of a vertex
colour is the fraction of the team's colour. The texture coordinates are the ambient occlusion and the surface."""
import json
import struct

import numpy as np

from kit.colours import to_linear, to_srgb
from kit.facets import index_vertices, share_vertices
from kit.mesh import GLOW, WATER, Mesh, unit

FLOAT, SIGNED, SHORT, SIGNED_BYTE, BYTE, INT = 5126, 5122, 5123, 5120, 5121, 5125  # types of numbers in glTF
TYPES = {FLOAT: "<f4", SIGNED: "<i2", SHORT: "<u2", SIGNED_BYTE: "i1", BYTE: "u1", INT: "<u4"}
VERTICES, INDICES = 34962, 34963  # uses of a buffer in glTF


def quaternions(matrices):
    """Converts rotation matrices to quaternions: x, y, z, w. Successive ones are in the same hemisphere, so that they
    can be interpolated."""
    m = np.asarray(matrices, float).reshape(-1, 3, 3)
    # Each candidate is the quaternion multiplied by four times one of its parts. The largest part is the most precise.
    squares = np.stack([1 + m[:, 0, 0] - m[:, 1, 1] - m[:, 2, 2], 1 - m[:, 0, 0] + m[:, 1, 1] - m[:, 2, 2],
                        1 - m[:, 0, 0] - m[:, 1, 1] + m[:, 2, 2], 1 + m[:, 0, 0] + m[:, 1, 1] + m[:, 2, 2]], 1)
    xy, xz, yz = m[:, 0, 1] + m[:, 1, 0], m[:, 0, 2] + m[:, 2, 0], m[:, 1, 2] + m[:, 2, 1]
    xw, yw, zw = m[:, 2, 1] - m[:, 1, 2], m[:, 0, 2] - m[:, 2, 0], m[:, 1, 0] - m[:, 0, 1]
    candidates = np.stack([np.stack([squares[:, 0], xy, xz, xw], 1), np.stack([xy, squares[:, 1], yz, yw], 1),
                           np.stack([xz, yz, squares[:, 2], zw], 1), np.stack([xw, yw, zw, squares[:, 3]], 1)], 1)
    result = candidates[np.arange(len(m)), squares.argmax(1)]
    result = result / np.linalg.norm(result, axis=1, keepdims=True)
    signs = np.cumprod(np.r_[1., np.where((result[1:] * result[:-1]).sum(1) < 0, -1, 1)])
    return result * signs[:, None]


class Model:
    """A glTF file that grows node by node until `save` writes it."""

    def __init__(self):
        self._data = bytearray()
        self._json = dict(asset=dict(version="2.0"), scene=0, scenes=[dict(nodes=[])], nodes=[], meshes=[], skins=[],
                          animations=[], accessors=[], bufferViews=[], buffers=[],
                          materials=[dict(name="painted",
                                          pbrMetallicRoughness=dict(metallicFactor=0., roughnessFactor=.9))])
        self._times = {}
        self._colliders = set()  # numbers of nodes

    def node(self, name, parent=None, mesh=None, at=(0, 0, 0), rotation=None, ao=None, skin=None, **extras):
        """Adds a node, and returns its number. `rotation` is a matrix. `ao` is the ambient occlusion of each vertex of
        the mesh, or the depth of water. `extras` are additional values for the game."""
        node = dict(name=name)
        if any(at):
            node["translation"] = [round(float(x), 6) for x in at]
        if rotation is not None:
            node["rotation"] = [round(float(x), 6) for x in quaternions(rotation)[0]]
        number = len(self._json["nodes"])
        if name == "colliders" or parent in self._colliders:
            self._colliders.add(number)
        if mesh is not None and len(mesh):
            node["mesh"] = self._collider_mesh(name, mesh) if number in self._colliders else \
                self._mesh(name, mesh, ao, skin is not None)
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
        """Adds a skin, and returns its number. `joints` are the numbers of the bones' nodes, and `positions` the bones'
        positions in the bind pose, where all of them have the world's axes."""
        inverse = np.tile(np.eye(4), (len(joints), 1, 1))
        inverse[:, 3, :3] = -np.asarray(positions)
        self._json["skins"].append(dict(joints=list(joints), skeleton=joints[0],
                                        inverseBindMatrices=self._accessor(inverse.reshape(-1, 16), FLOAT, "MAT4")))
        return len(self._json["skins"]) - 1

    def clip(self, name, times, tracks, **extras):
        """Adds an animation clip. `tracks` are (node, "rotation" or "translation", the value at each time). Here,
        rotations are quaternions."""
        key = np.asarray(times, "<f4").tobytes()
        if key not in self._times:
            self._times[key] = self._accessor(np.reshape(times, (-1, 1)), FLOAT, "SCALAR", bounds=True)
        animation = dict(name=name, samplers=[], channels=[])
        for node, path, values in tracks:
            if path == "rotation":  # integers have half the size, and are precise enough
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
            # Allows normals whose components are single bytes.
            content["extensionsUsed"] = content["extensionsRequired"] = ["KHR_mesh_quantization"]
        if data:
            content["buffers"] = [dict(byteLength=len(data))]
        text = json.dumps(content, separators=(",", ":")).encode()
        text += b" " * (-len(text) % 4)
        chunks = struct.pack("<I4s", len(text), b"JSON") + text
        if data:
            chunks += struct.pack("<I4s", len(data), b"BIN\0") + data
        path.parent.mkdir(parents=True, exist_ok=True)
        path.write_bytes(struct.pack("<4sII", b"glTF", 2, 12 + len(chunks)) + chunks)

    def _collider_mesh(self, name, mesh):
        """Adds a mesh without colours, which is never visible."""
        positions, indices = np.unique(mesh.points.reshape(-1, 3).round(5), axis=0, return_inverse=True)
        return self._add_mesh(name, indices,
                              dict(POSITION=self._accessor(positions, FLOAT, "VEC3", VERTICES, bounds=True)))

    def _mesh(self, name, mesh, ao, is_skinned):
        all_ao = np.ones((len(mesh), 3)) if ao is None else np.where(mesh.surface == GLOW, 1, np.reshape(ao, (-1, 3)))
        all_ao = all_ao.reshape(-1)
        colours = mesh.colours.reshape(-1, 4)
        colours = np.c_[to_linear(colours[:, :3]), colours[:, 3]]
        has_facets = not is_skinned and (mesh.surface != WATER).all()
        indices, vertices = share_vertices(mesh, colours, all_ao) if has_facets else \
            self._vertices(mesh, colours, all_ao, is_skinned)
        attributes = dict(POSITION=self._accessor(vertices[:, :3], FLOAT, "VEC3", VERTICES, bounds=True),
                          COLOR_0=self._accessor(np.round(vertices[:, 3:7] * 65535), SHORT, "VEC4", VERTICES,
                                                 normalized=True),
                          TEXCOORD_0=self._accessor(vertices[:, 7:9], FLOAT, "VEC2", VERTICES),
                          NORMAL=self._accessor(np.round(unit(vertices[:, 9:12]) * 127), SIGNED_BYTE, "VEC3", VERTICES,
                                                normalized=True))
        if has_facets:  # a facet's normal and tone (brightness) are stored in its last vertex
            attributes["_TONE"] = self._accessor(vertices[:, 12:], FLOAT, "SCALAR", VERTICES)
        if is_skinned:
            attributes |= dict(JOINTS_0=self._accessor(vertices[:, 12:16], BYTE, "VEC4", VERTICES),
                               WEIGHTS_0=self._accessor(vertices[:, 16:], BYTE, "VEC4", VERTICES, normalized=True))
        return self._add_mesh(name, indices, attributes)

    def _vertices(self, mesh, colours, ao, is_skinned):
        """Returns the vertex indices, and a row for each vertex: its position, colour, ambient occlusion, surface and
        normal. In skinned meshes, the numbers and weights of the vertex's bones follow."""
        rows = [mesh.points.reshape(-1, 3).round(5), (colours * 65535).round() / 65535, ao.round(2),
                mesh.surface.reshape(-1), mesh.normals.reshape(-1, 3).round(3)]
        if is_skinned:
            rows += self._skin_weights(mesh.weights.reshape(3 * len(mesh), -1))
        return index_vertices(np.column_stack(rows), mesh.centres())

    def _add_mesh(self, name, indices, attributes):
        index_accessor = self._accessor(indices.reshape(-1, 1), SHORT if indices.max() < 65535 else INT, "SCALAR",
                                        INDICES)
        self._json["meshes"].append(dict(name=name, primitives=[
            dict(attributes=attributes, indices=index_accessor, material=0)]))
        return len(self._json["meshes"]) - 1

    @staticmethod
    def _skin_weights(all_weights):
        """Returns the four bones with the highest weights for each vertex, and their weights, whose sum is 255."""
        strongest = np.argsort(-all_weights, axis=1, kind="stable")[:, :4]
        weights = np.take_along_axis(all_weights, strongest, 1)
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
    """Reads a file that Model has written, for previews. Returns the name of each node with a visible mesh, the mesh at
    its initial position, and its ambient occlusion."""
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

    def read_node(number, position):
        node = content["nodes"][number]
        position = position + node.get("translation", (0, 0, 0))
        part = content["meshes"][node["mesh"]]["primitives"][0] if "mesh" in node else dict(attributes={})
        if "NORMAL" in part["attributes"]:
            indices = values(part["indices"]).reshape(-1, 3)
            points, normals, colours, ao_and_surface = (values(part["attributes"][name])[indices] for name in
                                                        ("POSITION", "NORMAL", "COLOR_0", "TEXCOORD_0"))
            if "_TONE" in part["attributes"]:  # the last vertex has the normal and tone of the whole triangle
                normals = normals[:, 2:].repeat(3, 1)
                colours[..., :3] *= values(part["attributes"]["_TONE"])[indices[:, 2:]]
            colours = np.concatenate([to_srgb(colours[..., :3]), colours[..., 3:]], -1)
            yield node["name"], Mesh(points + position, normals, colours, ao_and_surface[..., 1],
                                     np.zeros((len(points), 3, 0))), ao_and_surface[..., 0]
        for child in node.get("children", ()):
            yield from read_node(child, position)
    for root in content["scenes"][0]["nodes"]:
        yield from read_node(root, np.zeros(3))
