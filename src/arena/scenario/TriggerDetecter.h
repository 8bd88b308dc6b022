#pragma once

#include "core/events/Event.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Component.h"

/// Tells what comes into the trigger of its object, and what leaves it.
class TriggerDetecter final : public engine::Component, public engine::ITriggerListener {
public:
    ActionNative<engine::Collider&> EventTriggerEnter;
    ActionNative<engine::Collider&> EventTriggerExit;
    void OnTriggerEnter(engine::Collider& other) override { EventTriggerEnter.SafeInvoke(other); }
    void OnTriggerExit(engine::Collider& other) override { EventTriggerExit.SafeInvoke(other); }
    RECORD(TriggerDetecter)
};
