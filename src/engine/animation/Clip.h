#pragma once

#include "engine/animation/Curve.h"
#include "engine/resources/Asset.h"
#include "engine/resources/Model.h"

namespace engine {

/// What a clip does when its time is over.
ENUM(WrapMode, int32_t, Default, Once, Loop, HoldLast)

/// Moves objects and changes what components show, over time. Comes from a model, from a text file, or from code.
class Clip : public Asset {
public:
    /// How an object below the player's moves.
    struct Movement {
        std::string Path; // empty: the player's own
        Model::Track::Change What{};
        std::vector<float> Times;
        std::vector<Quaternion> Values; // a position or scale has no W
        /// Turns are of length 1.
        Quaternion At(float time) const;
    };
    /// A number of an object or of one of its components: "position.x", "active", "SpriteRenderer.Color.Opacity".
    struct Value {
        std::string Path;
        std::string Member;
        engine::Curve Curve;
        RECORD(Value)
    };
    /// Calls an operation of the components on the player's object.
    struct Event {
        float Time = 0;
        std::string Operation;
        std::optional<std::string> Text;
        std::optional<float> Number;
        RECORD(Event)
    };

    Clip() = default;
    /// That of a model, with paths from the model's top.
    Clip(const Model& model, const Model::Clip& clip);

    WrapMode Wrap{};
    std::vector<Movement> Movements;
    BXList<Value> Values;
    BXList<Event> Events; // in the order of their times

    /// In seconds: as set, or up to the last key.
    float Length() const;
    void SetLength(float seconds) { m_length = seconds; }
    /// For clips made by code: "m_LocalPosition.x" and "m_LocalRotation.w" are known too.
    void SetCurve(std::string path, std::string member, Curve curve);
    RECORD(Clip)

private:
    std::optional<float> m_length;
};

}
