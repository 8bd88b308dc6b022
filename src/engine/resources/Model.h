#pragma once

#include "base/Bytes.h"
#include "engine/animation/AnimationClip.h"
#include "engine/render/Mesh.h"
#include "engine/scene/SceneObject.h"

namespace engine {

class Material;

/// The content of a glTF file: a tree of nodes, static and skinned meshes, and animation clips. Reading converts it to
/// the game's coordinate system, in which x points in the opposite direction.
struct Model {
    struct Node {
        std::string Name;
        int32_t Parent = -1;
        Vector3f Position;
        Quaternion Rotation = Quaternion::identity;
        Vector3f Scale{1, 1, 1};
        base::Ref<engine::Mesh> Mesh;
        std::vector<int32_t> Bones;         // the nodes that deform the mesh
        std::vector<std::string> Materials; // the material names of the mesh's parts
        float LightRange = 0;               // of a fire or lamp
        float Error = 0;                    // of a simplified mesh, see TerrainPart
    };
    struct Clip {
        std::string Name;
        float Length = 0;
        std::vector<BoneTrack> Tracks;
        bool IsLoop = false;
        std::vector<std::pair<std::string, float>> Calls; // the operations to call on the animated object, and when
    };

    std::vector<Node> Nodes; // parents come before their children
    std::vector<Clip> Clips;

    /// Reads a file, which may be untrusted. Throws FormatException if it is invalid or uses unsupported glTF features.
    /// Thread-safe.
    static Model Read(base::ByteView content);

    static base::Ref<AnimationClip> MakeClip(Clip clip);
    /// Creates a template from the nodes, with a renderer for each mesh, a light for each fire or lamp, and an
    /// Animation with the clips on the root object. Meshes under a node named "colliders" become invisible colliders,
    /// and the one named "terrain" also gets a Terrain. Each node whose name starts with "grass_", "trees_" or
    /// "ground_" becomes a TerrainPart. Its simplified mesh is that of the child node "simple". If there are several
    /// root nodes, they become children of a new object.
    base::Ref<SceneObject>
    MakeTemplate(const std::function<base::Ref<Material>(const std::string& name)>& findMaterial) const;
};

}
