#pragma once

#include "core/events/Event.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Component.h"

/// Reports which colliders enter and leave the trigger on this component's object.
class TriggerDetecter final : public engine::Component, public engine::ITriggerListener {
public:
    ActionNative<engine::Collider&> EventTriggerEnter;
    ActionNative<engine::Collider&> EventTriggerExit;
    void OnTriggerEnter(engine::Collider& other) override { EventTriggerEnter.SafeInvoke(other); }
    void OnTriggerExit(engine::Collider& other) override { EventTriggerExit.SafeInvoke(other); }
    RECORD(TriggerDetecter)
};
