#pragma once

#include "base/Enum.h"
#include "core/math/Quaternion.h"
#include "engine/animation/Curve.h"
#include "engine/assets/Asset.h"

namespace engine {

class SceneObject;

/// What follows the end of a clip.
ENUM(WrapMode, int32_t, Once, Loop, Hold)

/// How a clip moves one bone of a figure, or another part of it. That is found by its name, wherever it lies below the
/// animated object.
struct BoneTrack {
    enum class Change { Position, Rotation, Scale };
    std::string Bone;
    Change What;
    std::vector<float> Times;
    std::vector<Quaternion> Values; // a position or scale has no W
};

/// How objects move and change over a time. Clips of figures come from model files; others are written by designers:
///
///     { "type": "AnimationClip", "Length": 0.5, "Wrap": "Loop",
///       "Curves": [{ "Path": "icon", "Class": "SpriteRenderer", "Field": "Color.Opacity", "Curve": { "Keys": [...] }
///       },
///                  { "Path": "icon", "Field": "position.Y", "Curve": ... }],
///       "Events": [{ "Time": 0.4, "Operation": "PlaySound", "Argument": "click" }] }
class AnimationClip final : public Asset {
public:
    /// Changes a number of an object or of one of its components.
    struct FieldCurve {
        std::string Path;  // from the animated object; empty: itself
        std::string Class; // of the component; empty: the object's own fields
        std::string Field; // as in design files; parts of it follow a dot
        engine::Curve Curve;
        RECORD(FieldCurve)
    };
    /// Calls an operation of a component on the animated object.
    struct Event {
        float Time = 0;
        std::string Operation;
        std::string Argument; // empty: none
        RECORD(Event)
    };

    AnimationClip() = default;
    explicit AnimationClip(std::vector<BoneTrack> bones) : m_bones(std::move(bones)) {}

    float Length = 0; // in seconds; curves and bones may end before
    WrapMode Wrap = WrapMode::Once;
    BXList<FieldCurve> Curves;
    BXList<Event> Events;
    /// Adds the events between two times to those that are due, also where a loop goes round.
    void TakeEvents(float from, float to, WrapMode wrap, std::vector<Event>& due) const;
    static void Call(const std::vector<Event>& due, SceneObject& animated);

    const std::vector<BoneTrack>& Bones() const noexcept { return m_bones; }
    RECORD(AnimationClip)

private:
    std::vector<BoneTrack> m_bones;
};

}
