#pragma once

#include "engine/animation/AnimationClip.h"
#include "engine/scene/SceneObject.h"

namespace engine {

/// Blends the values of several clips for the same objects, according to their weights.
class Pose {
public:
    /// Maps the tracks of a clip to the bones and fields of the pose: the clip's bones first, then its curves. -1 if
    /// there is no such object or component.
    using TrackTargets = std::vector<int32_t>;
    TrackTargets Bind(const SceneObject& top, const AnimationClip& clip);

    void Begin();
    void Add(const AnimationClip& clip, const TrackTargets& targets, float time, float weight);
    /// Overrides the clip's bones: `fraction` is the weight of this clip, the rest is what was added before.
    void Overlay(const AnimationClip& clip, const TrackTargets& targets, float time, float fraction);
    /// Moves the objects and sets the fields.
    void Apply();

    /// Stores the current pose.
    void Keep();
    /// Blends in the stored pose with the given weight. Call it before Apply.
    void BlendKept(float fraction);

private:
    /// The position, rotation or scale of an object. As in BoneTrack, positions and scales don't use W.
    struct Bone {
        Handle<SceneObject> Object;
        BoneTrack::Channel Property;
        Quaternion Sum;
        float Weight = 0;
        Quaternion Shown, Kept; // the values last applied, and those of the stored pose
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
