#pragma once

#include "app/effects/EffectInfo.h"
#include "core/events/Handler.h"
#include "engine/routine/Routine.h"
#include "engine/text/TextMesh.h"

/// A copy of a canvas object that flies to another position.
class FlyTextEffects final : public engine::Component {
public:
    struct Flight {
        Vector3f Target;                      ///< in world space
        float Speed = 1;                      ///< in units per second
        std::string TrailEffect, EffectOnEnd; ///< names; may be empty
        Handler<> OnArrival;
    };

    void Init(Flight flight);
    /// Returns true when the target is reached.
    bool Tick();
    /// Plays EffectOnEnd at the target and destroys the object.
    void DeInit();
    void Arrive() const { m_flight.OnArrival.SafeInvoke(); }
    RECORD(FlyTextEffects)

private:
    Flight m_flight;
    float _durationLeft = 0;
    base::Ref<EffectInfo::Reference> _trailEffect;
};

/// Visualises gains: copies of their texts and icons fly to the counter.
class FlyTextEffectsController {
public:
    /// `hiddenObject` is a child object that is invisible in the copy. May be null.
    void Create(engine::SceneObject& startObj, engine::Handle<engine::SceneObject> hiddenObject,
                FlyTextEffects::Flight flight);
    void Tick();
    /// Ends all flights without calling OnArrival.
    void Dispose();

    /// Shows or hides all images and texts of an object and its children.
    static void SetActiveAllRenderer(engine::SceneObject& object, bool isActive);

private:
    BXList<engine::Handle<FlyTextEffects>> _flyTextEffects;
};

/// A number on the results screen: the player's gain or loss. It rises from its widget and fades out.
class FlyTextReward final : public engine::Component {
public:
    void SetValue(int32_t value);
    RECORD(FlyTextReward)

private:
    engine::Routine<> Rise();

    engine::Handle<engine::TextMesh> _text;
    float _delay = 0, _time = 1; // in seconds
    float _speed = 0.6f;         // in units per second
};
