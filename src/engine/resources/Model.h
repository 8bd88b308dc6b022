#pragma once

#include "base/Bytes.h"
#include "engine/animation/AnimationClip.h"
#include "engine/render/Mesh.h"
#include "engine/scene/SceneObject.h"

namespace engine {

class Material;

/// What a glTF file holds: a tree of nodes, meshes that stand on them or bend with them, and clips that move them.
/// Files have x to the other side, which reading changes.
struct Model {
    struct Node {
        std::string Name;
        int32_t Parent = -1;
        Vector3f Position;
        Quaternion Rotation = Quaternion::identity;
        Vector3f Scale{1, 1, 1};
        base::Ref<engine::Mesh> Mesh;
        std::vector<int32_t> Bones;         // nodes that bend the mesh
        std::vector<std::string> Materials; // their names, for each part of the mesh
        float LightRange = 0;               // of a fire or lamp
        float Error = 0;                    // of a simple form, see TerrainPart
    };
    struct Clip {
        std::string Name;
        float Length = 0;
        std::vector<BoneTrack> Tracks;
        bool IsLoop = false;
        std::vector<std::pair<std::string, float>> Calls; // operations of the animated object, and when
    };

    std::vector<Node> Nodes; // parents first
    std::vector<Clip> Clips;

    /// The bytes may come from anybody. Any thread. Throws FormatException for what is broken, and for what the engine
    /// doesn't need of the format.
    static Model Read(base::ByteView content);

    static base::Ref<AnimationClip> MakeClip(Clip clip);
    /// The tree as a template, with a renderer for each mesh, a light for each fire, and an Animation at its root that
    /// has the clips. Meshes below a node named "colliders" aren't drawn but stand in the way, and "terrain" is a
    /// Terrain too. Those named "grass_", "trees_" or "ground_" and more are a TerrainPart, with a node "simple" below
    /// for its other form. Of several nodes at the root it makes one object with them below.
    base::Ref<SceneObject> MakeTemplate(const std::function<base::Ref<Material>(const std::string& name)>& find) const;
};

}
