#pragma once

#include "engine/animation/AnimationClip.h"
#include "engine/scene/SceneObject.h"

namespace engine {

/// Brings together what several clips want of the same objects, each by its weight.
class Pose {
public:
    /// Where the tracks of a clip go: its bones first, then its curves. -1 where there is no such object or field.
    using Places = std::vector<int32_t>;
    Places Bind(const SceneObject& top, const AnimationClip& clip);

    void Begin();
    void Add(const AnimationClip& clip, const Places& places, float time, float weight);
    /// The bones of that clip take this share of what was added before.
    void Cover(const AnimationClip& clip, const Places& places, float time, float share);
    /// Moves the objects and sets the fields.
    void Apply();

    /// Remembers it as it is now.
    void Keep();
    /// Before Apply: brings that share of it back.
    void MixKept(float share);

private:
    struct Bone {
        Handle<SceneObject> Object;
        BoneTrack::Change What;
        Quaternion Sum;
        float Weight = 0;
        Quaternion Shown, Kept; // what was applied last, and then
        void Add(Quaternion value, float weight);
    };
    struct Field {
        Handle<Object> Owner;
        std::string Name;
        float Sum = 0, Weight = 0;
        float Shown = 0, Kept = 0;
    };
    int32_t BindBone(const SceneObject& top, const BoneTrack& track);
    int32_t BindField(const SceneObject& top, const AnimationClip::FieldCurve& curve);

    std::vector<Bone> m_bones;
    std::vector<Field> m_fields;
};

}
