#pragma once

#include "base/Enum.h"
#include "core/math/Quaternion.h"
#include "engine/animation/Curve.h"
#include "engine/assets/Asset.h"

namespace engine {

class SceneObject;

/// The behaviour at the end of a clip.
ENUM(WrapMode, int32_t, Once, Loop, Hold)

/// How a clip moves one bone of a character, or another part. The part is found by its name, at any depth under the
/// animated object.
struct BoneTrack {
    enum class Channel { Position, Rotation, Scale };
    std::string Bone;
    Channel Property;
    std::vector<float> Times;
    std::vector<Quaternion> Values; // positions and scales don't use W
};

/// How objects move and change over time. Clips of characters come from model files; the others are written by
/// designers:
///
///     { "type": "AnimationClip", "Length": 0.5, "Wrap": "Loop",
///       "Curves": [{ "Path": "icon", "Class": "SpriteRenderer", "Field": "Color.Opacity", "Curve": ... },
///                  { "Path": "icon", "Field": "position.Y", "Curve": { "Keys": [...] } }],
///       "Events": [{ "Time": 0.4, "Operation": "PlaySound", "Argument": "click" }] }
class AnimationClip final : public Asset {
public:
    /// Animates a numeric field of an object or of one of its components.
    struct FieldCurve {
        std::string Path;  // relative to the animated object; empty: the object itself
        std::string Class; // the component's class; empty: a field of the object
        std::string Field; // as in templates, with a dot before nested fields
        engine::Curve Curve;
        RECORD(FieldCurve)
    };
    /// Calls an operation on the components of the animated object.
    struct Event {
        float Time = 0;
        std::string Operation;
        std::string Argument; // empty: no argument
        RECORD(Event)
    };

    AnimationClip() = default;
    explicit AnimationClip(std::vector<BoneTrack> bones) : m_bones(std::move(bones)) {}

    float Length = 0; // in seconds; curves and bones may end earlier
    WrapMode Wrap = WrapMode::Once;
    BXList<FieldCurve> Curves;
    BXList<Event> Events;
    /// Adds the events between two times to `due`, including those where a loop restarts.
    void CollectEvents(float from, float to, WrapMode wrap, std::vector<Event>& due) const;
    static void Call(const std::vector<Event>& due, SceneObject& animated);

    const std::vector<BoneTrack>& Bones() const noexcept { return m_bones; }
    RECORD(AnimationClip)

private:
    std::vector<BoneTrack> m_bones;
};

}
