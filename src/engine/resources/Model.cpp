/*
 * Converts binary glTF content to a Model, and models to scene objects and clips. Model::Read
 * checks the nesting depth, lets the library parse the bytes and passes the result to ModelReader,
 * which gets vertices, indices, bind poses and key frames through Numbers; damaged data ends in a
 * FormatException. MakeTemplate then creates one object per node, and adds lights, colliders and
 * renderers in a second pass. The x axis is mirrored on the way, so positions, rotations, matrices
 * and the order of triangle vertices must be converted consistently.
 */
#include "engine/resources/Model.h"

#include "base/Errors.h"
#include "engine/animation/Animation.h"
#include "engine/physics/Collider.h"
#include "engine/render/Atmosphere.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/Terrain.h"
#include "engine/render/TerrainPart.h"

#include <tiny_gltf.h>

namespace engine {

namespace {
using Channel = BoneTrack::Channel;

[[noreturn]] void Fail(const std::string& reason) { throw base::FormatException("The model can't be read: " + reason); }

/// Reads the numbers in a file, and checks that they are inside it, which the library doesn't.
class Numbers {
public:
    explicit Numbers(const tinygltf::Model& model) : m_model(model) {}

    /// Returns rows of `width` numbers each. Normalised integers are converted to 0 to 1, or -1 to 1 if signed.
    std::vector<float> Read(int accessor, size_t width) const {
        const tinygltf::Accessor& from = Require(m_model.accessors, accessor, "accessor");
        const tinygltf::BufferView& view = Require(m_model.bufferViews, from.bufferView, "buffer view");
        const tinygltf::Buffer& buffer = Require(m_model.buffers, view.buffer, "buffer");
        const int numberSize = tinygltf::GetComponentSizeInBytes(uint32_t(from.componentType));
        const int storedWidth = tinygltf::GetNumComponentsInType(uint32_t(from.type));
        const int step = from.ByteStride(view);
        if (numberSize <= 0 || storedWidth < int(width) || step < numberSize * storedWidth || from.sparse.isSparse)
            Fail("its data has an unsupported layout.");

        const auto isInside = [](size_t offset, size_t length, size_t total) {
            return offset <= total && length <= total - offset;
        };
        // Meshes may share their data, so a small file can require a lot of memory.
        if (from.count > MaxNumbers || (m_count += from.count * width) > MaxNumbers) Fail("it is too large.");
        const size_t rowSize = size_t(numberSize) * storedWidth;
        // The view must lie inside the buffer, and the rows inside the view. The last row needs no
        // padding: 3 rows of 12 bytes with a step of 16 take 2 * 16 + 12 = 44 bytes.
        if (!isInside(view.byteOffset, view.byteLength, buffer.data.size()) ||
            !isInside(from.byteOffset, from.count == 0 ? 0 : (from.count - 1) * step + rowSize, view.byteLength))
            Fail("its data is out of range.");

        std::vector<float> numbers;
        numbers.reserve(from.count * width);
        const uint8_t* row = buffer.data.data() + view.byteOffset + from.byteOffset;
        for (size_t i = 0; i < from.count; ++i, row += step)
            for (size_t part = 0; part < width; ++part)
                numbers.push_back(ReadNumber(row + part * numberSize, from.componentType, from.normalized));
        return numbers;
    }
    size_t WidthOf(int accessor) const {
        return size_t(std::max(
            tinygltf::GetNumComponentsInType(uint32_t(Require(m_model.accessors, accessor, "accessor").type)), 0));
    }

    template <class T> static const T& Require(const std::vector<T>& list, int index, const char* what) {
        // The library uses -1 for a reference that the file omits, so a required one that is
        // absent fails here as well.
        if (index < 0 || size_t(index) >= list.size()) Fail(std::string("it refers to a missing ") + what + ".");
        return list[index];
    }

private:
    static constexpr size_t MaxNumbers = 8'000'000; // the largest landscape has about 4 million

    template <class T> static float ReadAs(const uint8_t* bytes, float divisor) {
        T number;
        std::memcpy(&number, bytes, sizeof number);
        return float(number) / divisor;
    }
    static float ReadNumber(const uint8_t* bytes, int type, bool isNormalized) {
        switch (type) {
        case TINYGLTF_COMPONENT_TYPE_FLOAT: {
            const float number = ReadAs<float>(bytes, 1);
            // NaN isn't finite either, so later comparisons and conversions to integers can rely
            // on ordinary numbers.
            if (!std::isfinite(number)) Fail("it contains infinite numbers.");
            return number;
        }
        case TINYGLTF_COMPONENT_TYPE_BYTE: return ReadAs<int8_t>(bytes, isNormalized ? 127 : 1);
        case TINYGLTF_COMPONENT_TYPE_SHORT: return ReadAs<int16_t>(bytes, isNormalized ? 32767 : 1);
        case TINYGLTF_COMPONENT_TYPE_UNSIGNED_BYTE: return ReadAs<uint8_t>(bytes, isNormalized ? 255 : 1);
        case TINYGLTF_COMPONENT_TYPE_UNSIGNED_SHORT: return ReadAs<uint16_t>(bytes, isNormalized ? 65535 : 1);
        case TINYGLTF_COMPONENT_TYPE_UNSIGNED_INT: return ReadAs<uint32_t>(bytes, 1);
        default: Fail("its numbers have an unknown type.");
        }
    }

    const tinygltf::Model& m_model;
    // Adds up the numbers of each Read, including repeated reads of the same accessor, to compare
    // the total with MaxNumbers.
    mutable size_t m_count = 0;
};

// ---- Conversion to the game's coordinate system

Vector3f Mirrored(const float* xyz) { return {-xyz[0], xyz[1], xyz[2]}; }
// Mirroring the x axis keeps turns around it, and reverses turns around y and z. A quarter turn
// around y, (0, 0.71, 0, 0.71), becomes (0, -0.71, 0, 0.71).
Quaternion MirroredRotation(const float* xyzw) { return {xyzw[0], -xyzw[1], -xyzw[2], xyzw[3]}; }
/// Reads a column-major matrix.
Affine MirroredAffine(const float* m) {
    // Mirrors both the input and the output: numbers that link x with y or z change their sign,
    // while m[0] would change it twice and stays. The origin is mirrored once. The bottom row of
    // the matrix is ignored.
    return {{m[0], -m[1], -m[2]}, {-m[4], m[5], m[6]}, {-m[8], m[9], m[10]}, {-m[12], m[13], m[14]}};
}

// Converts a parsed file. The order in Read matters: AddNode fills m_nodeIndices and
// m_model.Nodes, which AddMesh, AddBones and ReadClip look up. Read moves the model out at the
// end, so a reader can be used once.
class ModelReader {
public:
    explicit ModelReader(const tinygltf::Model& file) : m_file(file), m_numbers(file) {}

    Model Read() {
        m_nodeIndices.assign(m_file.nodes.size(), -1);
        // The library uses -1 if the file names no default scene; the first one is taken then. A
        // file without scenes yields a model without nodes.
        const int scene = std::max(m_file.defaultScene, 0);
        if (!m_file.scenes.empty())
            for (const int node : Numbers::Require(m_file.scenes, scene, "scene").nodes) AddNode(node, -1);
        for (size_t i = 0; i < m_file.nodes.size(); ++i)
            if (m_nodeIndices[i] >= 0) AddMesh(m_file.nodes[i], m_model.Nodes[m_nodeIndices[i]]);
        for (const tinygltf::Animation& clip : m_file.animations) m_model.Clips.push_back(ReadClip(clip));
        return std::move(m_model);
    }

private:
    void AddNode(int number, int32_t parent, int depth = 0) {
        constexpr int MaxDepth = 100;
        const tinygltf::Node& from = Numbers::Require(m_file.nodes, number, "node");
        // A node that already has an index was reached twice, through a second parent or a cycle.
        // The top node has depth 0, so 101 levels are accepted.
        if (m_nodeIndices[number] >= 0 || depth > MaxDepth) Fail("its nodes aren't a tree, or are nested too deeply.");
        // Children are appended after their parent, and MakeTemplate relies on Parent being
        // smaller than the node's own index. If a root has the children A and C, and A has the
        // child B, the indices are root 0, A 1, B 2 and C 3.
        const int32_t nodeIndex = m_nodeIndices[number] = int32_t(m_model.Nodes.size());
        Model::Node node{.Name = from.name, .Parent = parent};
        SetTransform(node, from);
        // Custom properties: MakeTemplate adds a light if "reach" is above 0, and AddRenderer uses
        // "error" for nodes called "simple" below a terrain part.
        if (from.extras.Has("reach")) node.LightRange = float(from.extras.Get("reach").GetNumberAsDouble());
        if (from.extras.Has("error")) node.Error = float(from.extras.Get("error").GetNumberAsDouble());
        m_model.Nodes.push_back(std::move(node));
        for (const int child : from.children) AddNode(child, nodeIndex, depth + 1);
    }

    static void SetTransform(Model::Node& node, const tinygltf::Node& from) {
        const auto read = [](const std::vector<double>& values, size_t count) {
            std::vector<float> numbers(values.begin(), values.end());
            // Fills a list that is too short with zeros, so the callers can read `count` numbers
            // whatever the file contains.
            numbers.resize(count);
            return numbers;
        };
        if (!from.matrix.empty()) {
            const Affine transform = MirroredAffine(read(from.matrix, 16).data());
            node.Position = transform.Origin;
            // The lengths of the axes are the scale: an x axis of (0, 2, 0) gives 2. The rotation
            // follows from the directions of z and y; shear can't be expressed and is lost.
            node.Scale = {transform.X.magnitude(), transform.Y.magnitude(), transform.Z.magnitude()};
            node.Rotation = Quaternion::LookRotation(transform.Z, transform.Y);
        }
        if (!from.translation.empty()) node.Position = Mirrored(read(from.translation, 3).data());
        if (!from.rotation.empty()) node.Rotation = MirroredRotation(read(from.rotation, 4).data());
        if (const auto scale = read(from.scale, 3); !from.scale.empty()) node.Scale = {scale[0], scale[1], scale[2]};
    }

    // ---- Meshes

    /// Vertices with this TexCoord.Y are water, see Mesh. Their TexCoord.X is the depth of the water.
    static constexpr float WaterSurface = 3;

    void AddMesh(const tinygltf::Node& from, Model::Node& node) {
        if (from.mesh < 0) return;
        const tinygltf::Mesh& mesh = Numbers::Require(m_file.meshes, from.mesh, "mesh");
        node.Mesh = base::Make<Mesh>();
        node.Mesh->SetName(mesh.name);
        // The bones come first, since AddPart compares the bone numbers of the vertices with the
        // size of BindPoses.
        if (from.skin >= 0) AddBones(Numbers::Require(m_file.skins, from.skin, "skin"), node);
        for (const tinygltf::Primitive& part : mesh.primitives) {
            AddPart(part, *node.Mesh);
            // AddPart appends its vertices at the end, so the last one is used to classify the
            // part. Each part adds one material name, even an empty one, so that Materials and
            // Mesh::Parts have the same order.
            const bool isWater = !node.Mesh->Vertices.empty() && node.Mesh->Vertices.back().TexCoord.Y == WaterSurface;
            node.Materials.push_back(isWater ? "water"
                                     : part.material < 0
                                         ? ""
                                         : Numbers::Require(m_file.materials, part.material, "material").name);
        }
        node.Mesh->OnChanged();
    }

    void AddBones(const tinygltf::Skin& skin, Model::Node& node) {
        constexpr size_t MaxBones = 64;
        if (skin.joints.size() > MaxBones) Fail("it has too many bones.");
        for (const int joint : skin.joints) {
            Numbers::Require(m_file.nodes, joint, "node");
            if (m_nodeIndices[joint] < 0) Fail("a bone isn't part of its scene.");
            node.Bones.push_back(m_nodeIndices[joint]);
        }
        const std::vector<float> poses = m_numbers.Read(skin.inverseBindMatrices, 16);
        if (poses.size() < node.Bones.size() * 16) Fail("some bones have no bind pose.");
        for (size_t i = 0; i < node.Bones.size(); ++i) node.Mesh->BindPoses.push_back(MirroredAffine(&poses[i * 16]));
    }

    void AddPart(const tinygltf::Primitive& from, Mesh& mesh) const {
        if (from.mode != TINYGLTF_MODE_TRIANGLES) Fail("it has primitives other than triangles.");
        const size_t first = mesh.Vertices.size();
        const auto readAttribute = [&](const char* name, size_t width, const auto& set) {
            const auto found = from.attributes.find(name);
            if (found == from.attributes.end()) return;
            // Takes at most `width` numbers per vertex. At least min(width, 3) are required, so
            // colours may have 3 or 4 numbers, while texture coordinates need 2.
            const size_t storedWidth = std::min(m_numbers.WidthOf(found->second), width);
            if (storedWidth < std::min<size_t>(width, 3)) // colours may lack the opacity
                Fail("its vertices are incomplete.");
            const std::vector<float> numbers = m_numbers.Read(found->second, storedWidth);
            // The positions decide how many vertices the part has: 9 numbers make 3 vertices. The
            // other attributes must match this count.
            if (std::string_view(name) == "POSITION") mesh.Vertices.resize(first + numbers.size() / width);
            if (numbers.size() / std::max<size_t>(storedWidth, 1) != mesh.Vertices.size() - first)
                Fail("its vertices are incomplete.");
            for (size_t i = first; i < mesh.Vertices.size(); ++i)
                set(mesh.Vertices[i], std::span(&numbers[(i - first) * storedWidth], storedWidth));
        };
        using Vertex = Mesh::Vertex;
        // Must be read first, since it creates the vertices that the other attributes fill in.
        // Attributes that the file lacks leave the defaults of Vertex.
        readAttribute("POSITION", 3, [](Vertex& vertex, auto numbers) { vertex.Position = Mirrored(numbers.data()); });
        readAttribute("NORMAL", 3, [](Vertex& vertex, auto numbers) { vertex.Normal = Mirrored(numbers.data()); });
        readAttribute("_TONE", 1, [](Vertex& vertex, auto numbers) { vertex.Tone = numbers[0]; });
        readAttribute("TEXCOORD_0", 2, [](Vertex& vertex, auto numbers) {
            vertex.TexCoord = {numbers[0], numbers[1]};
        });
        readAttribute("COLOR_0", 4, [](Vertex& vertex, auto numbers) {
            // With 3 numbers, the opacity keeps its default. A value of 0.5 becomes
            // lround(32767.5) = 32768.
            for (size_t i = 0; i < numbers.size(); ++i)
                vertex.Color[i] = uint16_t(std::lround(Mathf::Clamp01(numbers[i]) * 65535));
        });
        readAttribute("JOINTS_0", 4, [&](Vertex& vertex, auto numbers) {
            for (size_t i = 0; i < numbers.size(); ++i) {
                // A mesh without a skin has no bind poses and accepts bone 0 alone. AddBones
                // allows at most 64 bones, so the number fits into a byte.
                const float count = float(std::max<size_t>(mesh.BindPoses.size(), 1));
                if (!(numbers[i] >= 0 && numbers[i] < count)) Fail("it refers to a missing bone.");
                vertex.Bones[i] = uint8_t(numbers[i]);
            }
        });
        readAttribute("WEIGHTS_0", 4, [](Vertex& vertex, auto numbers) { vertex.Weights = ToBytes(numbers); });
        AddTriangles(from, mesh, uint32_t(first));
    }

    /// Converts weights to bytes with a sum of 255.
    static std::array<uint8_t, 4> ToBytes(std::span<const float> weights) {
        float sum = 0;
        for (const float weight : weights) sum += std::max(weight, 0.0f);
        if (weights.size() < 4 || sum <= 0) return {255, 0, 0, 0};
        std::array<uint8_t, 4> bytes{};
        // The first weight receives what rounding down takes from the others. Weights of 0.5,
        // 0.25, 0.25 and 0 yield 63, 63 and 0 for the last three, and 255 - 126 = 129 for the
        // first.
        int remainder = 255;
        for (size_t i = 1; i < 4; ++i) remainder -= bytes[i] = uint8_t(std::max(weights[i], 0.0f) / sum * 255);
        bytes[0] = uint8_t(remainder);
        return bytes;
    }

    void AddTriangles(const tinygltf::Primitive& from, Mesh& mesh, uint32_t first) const {
        const size_t count = mesh.Vertices.size() - first;
        std::vector<uint32_t>& part = mesh.Parts.emplace_back();
        if (from.indices >= 0) {
            const std::vector<float> numbers = m_numbers.Read(from.indices, 1); // a float is exact up to 16 million
            part.reserve(numbers.size());
            for (const float number : numbers) {
                if (!(number >= 0 && number < float(count))) Fail("a triangle refers to a missing vertex.");
                // Indices in the file count from the first vertex of the part, but those in
                // Mesh::Parts from the first vertex of the whole mesh: if `first` is 100, index 2
                // becomes 102.
                part.push_back(first + uint32_t(number));
            }
        } else {
            for (uint32_t i = 0; i < count; ++i) part.push_back(first + i);
        }
        // Drops an incomplete triangle at the end, so 8 indices become 6; the loop below accesses
        // part[i + 1] without a check.
        part.resize(part.size() / 3 * 3);
        // Mirroring also reverses the order of the vertices. The last one stays in place, since it holds the data for
        // the whole triangle.
        for (size_t i = 0; i < part.size(); i += 3) std::swap(part[i], part[i + 1]);
    }

    // ---- Clips

    Model::Clip ReadClip(const tinygltf::Animation& from) const {
        Model::Clip clip{.Name = from.name, .IsLoop = from.extras.Has("loop")};
        // The keys of "calls" are the names of operations and the values are their times; MakeClip
        // turns them into events.
        if (from.extras.Has("calls"))
            for (const tinygltf::Value& calls = from.extras.Get("calls"); const std::string& operation : calls.Keys())
                clip.Calls.emplace_back(operation, float(calls.Get(operation).GetNumberAsDouble()));
        for (const tinygltf::AnimationChannel& channel : from.channels) {
            Numbers::Require(m_file.nodes, channel.target_node, "node");
            const tinygltf::AnimationSampler& sampler = Numbers::Require(from.samplers, channel.sampler, "sampler");
            // Nodes outside the scene have no counterpart in the model, and "weights" animates
            // morph targets, which aren't read, so both are skipped.
            if (m_nodeIndices[channel.target_node] < 0 || channel.target_path == "weights") continue;
            const std::string& node = m_model.Nodes[m_nodeIndices[channel.target_node]].Name;
            BoneTrack track{.Bone = node, .Property = ChannelOf(channel.target_path)};
            track.Times = m_numbers.Read(sampler.input, 1);
            const bool isRotation = track.Property == Channel::Rotation;
            const size_t width = isRotation ? 4 : 3;
            // One row per time is expected. Cubic splines store three rows per key, tangents
            // included, so they are rejected below as damaged.
            const std::vector<float> values = m_numbers.Read(sampler.output, width);
            if (track.Times.empty() || values.size() != track.Times.size() * width ||
                !std::ranges::is_sorted(track.Times))
                Fail("the clip \"" + from.name + "\" is damaged.");
            for (size_t i = 0; i < values.size(); i += width)
                track.Values.push_back(isRotation ? MirroredRotation(&values[i]) : ValueOf(track.Property, &values[i]));
            clip.Length = std::max(clip.Length, track.Times.back());
            clip.Tracks.push_back(std::move(track));
        }
        return clip;
    }
    static Channel ChannelOf(const std::string& path) {
        if (path == "rotation") return Channel::Rotation;
        return path == "scale" ? Channel::Scale : Channel::Position;
    }
    /// Tracks store positions and scales as quaternions, see BoneTrack.
    static Quaternion ValueOf(Channel channel, const float* xyz) {
        return {channel == Channel::Scale ? Vector3f(xyz[0], xyz[1], xyz[2]) : Mirrored(xyz), 0};
    }

    const tinygltf::Model& m_file;
    const Numbers m_numbers;
    Model m_model;
    std::vector<int32_t> m_nodeIndices; // maps the file's nodes to those of the model; -1: not in its scene
};

/// Limits the nesting depth, since the library parses nested lists recursively without a limit.
void CheckDepth(base::ByteView content) {
    // A binary glTF file starts with a header of 12 bytes, followed by the size of the JSON chunk,
    // its type and, from byte 20, its text.
    constexpr size_t TextSizeOffset = 12, TextOffset = 20, MaxDepth = 100;
    uint32_t size = 0;
    if (content.size() < TextOffset) return;
    std::memcpy(&size, content.data() + TextSizeOffset, sizeof size);
    // If the stored size is too large, substr ends the text where the content ends.
    const std::string_view text = base::AsText(content).substr(TextOffset, size);
    size_t depth = 0;
    bool isQuoted = false;
    for (size_t i = 0; i < text.size(); ++i) {
        const char letter = text[i];
        if (letter == '"') isQuoted = !isQuoted;
        // Skips the character after a backslash, so that an escaped quote doesn't end the text.
        // Brackets inside quotes, as in "a[b", don't count towards the depth.
        if (isQuoted && letter == '\\') ++i;
        if (isQuoted) continue;
        if ((letter == '[' || letter == '{') && ++depth > MaxDepth) Fail("its JSON is nested too deeply.");
        if (letter == ']' || letter == '}') --depth;
    }
}

/// Disables file access, since a model never refers to other files.
tinygltf::FsCallbacks NoFileAccess() {
    return {[](const std::string&, void*) { return false; }, [](const std::string&, void*) { return std::string(); },
            [](std::vector<uint8_t>*, std::string*, const std::string&, void*) { return false; },
            [](std::string*, const std::string&, const std::vector<uint8_t>&, void*) { return false; }, nullptr};
}
}

Model Model::Read(base::ByteView content) {
    CheckDepth(content);
    tinygltf::TinyGLTF reader;
    reader.SetFsCallbacks(NoFileAccess());
    reader.SetImageLoader([](auto...) { return true; }, nullptr); // ignores images
    tinygltf::Model file;
    std::string error, warning;
    if (!reader.LoadBinaryFromMemory(&file, &error, &warning, content.data(), uint32_t(content.size())))
        Fail(error.empty() ? "it isn't a glTF model." : error);
    return ModelReader(file).Read();
}

// ---- Templates

namespace {
using FindMaterial = std::function<base::Ref<Material>(const std::string& name)>;

base::Ref<SceneObject> MakeObject(const Model::Node& node) {
    const auto object = base::Make<SceneObject>();
    object->SetName(node.Name);
    object->SetLocalPosition(node.Position);
    object->SetLocalRotation(node.Rotation);
    object->SetLocalScale(node.Scale);
    return object;
}

bool IsCollider(const std::vector<Model::Node>& nodes, const Model::Node& node) {
    // Walks up to a node called "colliders" or to the top. The search starts with the node itself,
    // so a mesh on "colliders" is a collider too, like those on its descendants.
    const Model::Node* ancestor = &node;
    while (ancestor->Parent >= 0 && ancestor->Name != "colliders") ancestor = &nodes[ancestor->Parent];
    return ancestor->Name == "colliders";
}

void AddCollider(SceneObject& object, const Model::Node& node) {
    object.Add<MeshCollider>().SetSurface(node.Mesh);
    if (node.Name == "terrain") object.Add<Terrain>().Mesh = node.Mesh;
}

std::optional<TerrainPartKind> TerrainPartOf(const std::string& node) {
    for (const auto& [name, kind] : {std::pair("grass_", TerrainPartKind::Details),
                                     {"trees_", TerrainPartKind::Trees},
                                     {"ground_", TerrainPartKind::Ground}})
        if (node.starts_with(name)) return kind;
    return {};
}

MeshRenderer& MakeRenderer(SceneObject& object, const Model::Node& node) {
    // Bones take precedence over the name: a skinned node called "trees_1" doesn't become a
    // TerrainPart. AddRenderer relies on getting a SkinnedMeshRenderer for each node with bones.
    if (!node.Bones.empty()) return object.Add<SkinnedMeshRenderer>();
    const auto kind = TerrainPartOf(node.Name);
    if (!kind) return object.Add<MeshRenderer>();
    auto& part = object.Add<TerrainPart>();
    part.Kind = *kind;
    return part;
}

void AddRenderer(const std::vector<base::Ref<SceneObject>>& objects, SceneObject& object, const Model::Node& node,
                 const FindMaterial& findMaterial) {
    // The parent's TerrainPart already exists, since MakeTemplate handles the nodes in order and
    // parents come first.
    const auto terrainPart = node.Parent >= 0 ? objects[node.Parent]->Get<TerrainPart>() : nullptr;
    // Such a mesh is handed to the parent's part instead of getting a renderer of its own; the
    // node's object stays in the tree.
    if (terrainPart && node.Name == "simple") {
        terrainPart->Simple = node.Mesh;
        terrainPart->Error = node.Error;
        return;
    }
    MeshRenderer& renderer = MakeRenderer(object, node);
    renderer.Mesh = node.Mesh;
    for (const std::string& name : node.Materials) renderer.Materials.Add(findMaterial(name));
    if (node.Bones.empty()) return;
    auto& skinned = static_cast<SkinnedMeshRenderer&>(renderer);
    // Bones are indices into Model::Nodes, and `objects` has the same order. A bone may come after
    // the skinned node, so the objects must all exist by now.
    for (const int32_t bone : node.Bones) skinned.Bones.Add(*objects[bone]);
    skinned.RootBone = skinned.Bones[0];
}
}

base::Ref<AnimationClip> Model::MakeClip(Clip from) {
    const auto clip = base::Make<AnimationClip>(std::move(from.Tracks));
    clip->SetName(from.Name);
    clip->Length = from.Length;
    if (from.IsLoop) clip->Wrap = WrapMode::Loop;
    for (const auto& [operation, time] : from.Calls) clip->Events.Add({time, operation, ""});
    return clip;
}

base::Ref<SceneObject> Model::MakeTemplate(const FindMaterial& findMaterial) const {
    std::vector<base::Ref<SceneObject>> objects;
    for (const Node& node : Nodes) {
        const auto object = objects.emplace_back(MakeObject(node));
        if (node.Parent >= 0) objects[node.Parent]->AddChild(object);
    }
    for (size_t i = 0; i < Nodes.size(); ++i) {
        const Node& node = Nodes[i];
        if (node.LightRange > 0) objects[i]->Add<Light>().Range = node.LightRange;
        if (node.Mesh && IsCollider(Nodes, node))
            AddCollider(*objects[i], node);
        else if (node.Mesh)
            AddRenderer(objects, *objects[i], node, findMaterial);
    }

    // A single top node is Nodes[0], because AddNode adds a parent before its children.
    base::Ref<SceneObject> root = objects.empty() ? nullptr : objects[0];
    // Several top nodes are collected below a new object. A model without nodes also gets one, so
    // the result isn't null and can hold the clips.
    if (std::ranges::count(Nodes, -1, &Node::Parent) != 1) {
        root = base::Make<SceneObject>();
        for (size_t i = 0; i < Nodes.size(); ++i)
            if (Nodes[i].Parent < 0) root->AddChild(objects[i]);
    }
    if (!Clips.empty()) {
        auto& animation = root->Add<Animation>();
        // MakeClip receives a copy and moves the tracks out of that, so the model keeps its clips
        // and can make further templates.
        for (const Clip& clip : Clips) animation.Clips.Add(MakeClip(clip));
    }
    return root;
}

}
