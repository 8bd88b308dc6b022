#pragma once

#include "app/effects/EffectInfo.h"
#include "core/events/Handler.h"
#include "engine/routine/Routine.h"
#include "engine/text/TextMesh.h"

/// A copy of something on a canvas that flies to another place there.
class FlyTextEffects final : public engine::Component {
public:
    struct Flight {
        Vector3f Target;                      ///< in the world
        float Speed = 1;                      ///< units a second
        std::string TrailEffect, EffectOnEnd; ///< names; empty for none
        Handler<> OnArrival;
    };

    void Init(Flight flight);
    /// True once it is there.
    bool Tick();
    /// Lands it.
    void DeInit();
    void Arrive() const { m_flight.OnArrival.SafeInvoke(); }
    RECORD(FlyTextEffects)

private:
    Flight m_flight;
    float _durationLeft = 0;
    base::Ref<EffectInfo::Reference> _trailEffect;
};

/// Makes gains visible: sends copies of their texts and icons to where they are counted.
class FlyTextEffectsController {
public:
    /// `hidden`, if there is one, is a part of it that stays behind.
    void Create(engine::SceneObject& startObj, engine::Handle<engine::SceneObject> hidden,
                FlyTextEffects::Flight flight);
    void Tick();
    /// Lands all at once. Nobody hears of their arrival.
    void Dispose();

    /// All images and texts of an object and below.
    static void SetActiveAllRenderer(engine::SceneObject& object, bool isActive);

private:
    BXList<engine::Handle<FlyTextEffects>> _flyTextEffects;
};

/// A gain that rises over the scene and fades.
class FlyTextReward final : public engine::Component {
public:
    void SetValue(int32_t value);
    RECORD(FlyTextReward)

private:
    engine::Routine<> Rise();

    engine::Handle<engine::TextMesh> _text;
    float _delay = 0, _time = 1; // seconds
    float _speed = 0.01f;        // units a frame
};
