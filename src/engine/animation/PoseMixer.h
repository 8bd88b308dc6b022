#pragma once

#include "engine/animation/Clip.h"
#include "engine/scene/SceneObject.h"

#include <unordered_map>

namespace engine {

/// Brings an object and all below it into the pose between several clips.
class PoseMixer {
public:
    explicit PoseMixer(SceneObject& root) : m_root(root) {}

    /// Weights count as shares of their sum.
    void Add(const Clip& clip, float time, float weight);
    /// Sets the pose of all that was added since the last call.
    void Apply();
    /// The clip may go.
    void Forget(const Clip& clip) { m_bindings.erase(&clip); }

private:
    struct Joint {
        Handle<SceneObject> Object;
        std::array<Quaternion, 3> Sums{}; // by Model::Track::Change
        std::array<float, 3> Weights{};
    };
    struct Number {
        Handle<SceneObject> Object;
        std::string Member;
        float Sum = 0, Weight = 0;
    };
    struct Binding {
        std::vector<int32_t> Joints, Numbers; // of the clip's movements and values; -1: there is no such object
    };
    const Binding& BindingOf(const Clip& clip);
    int32_t FindJoint(const std::string& path);
    int32_t FindNumber(const std::string& path, const std::string& member);

    SceneObject& m_root;
    uint32_t m_treeVersion = 0;
    std::vector<Joint> m_joints;
    std::vector<Number> m_numbers;
    std::unordered_map<const Clip*, Binding> m_bindings;
};

/// Sets a number of an object or of one of its components, as Clip::Value names them. False when there is none.
bool SetNumber(SceneObject& object, std::string_view member, float number);

}
