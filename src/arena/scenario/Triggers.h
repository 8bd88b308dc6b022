#pragma once

#include "core/events/Event.h"
#include "engine/navigation/Navigation.h"
#include "engine/physics/Physics.h"
#include "game/battle/Forward.h"

/// Notifies the scenario that a character has reached a place.
class Trigger : public engine::Component, public engine::ITriggerListener {
public:
    ActionNative<engine::Collider&> EventTrigger;
    bool Activated = false;

    virtual void Init();
    virtual void DeInit() {}
    /// Called when an object enters the trigger.
    virtual void TriggerLogic(engine::Collider& collider) {}
    // The state of the collider. IsOn and SetOn are about this component.
    bool IsEnabled() const { return m_trigger->IsOn(); }
    void SetEnabled(bool enabled) { m_trigger->SetOn(enabled); }
    void OnTriggerEnter(engine::Collider& other) override { TriggerLogic(other); }
    RECORD(Trigger)

protected:
    engine::Handle<engine::Collider> m_trigger;
};

/// Fires once, for the first player or bot. Despite its old name, it can start anything, such as opening a gate.
class TriggerMonk : public Trigger {
public:
    void TriggerLogic(engine::Collider& collider) override;
    RECORD(TriggerMonk)
};

/// A trigger of a group. When a trigger of the group fires, all of them are disabled.
class TriggerGroupMonk final : public TriggerMonk {
public:
    void Init() override;
    void DeInit() override;
    RECORD(TriggerGroupMonk)

private:
    void OnTrigger(engine::Collider& collider);
    BXList<engine::Handle<TriggerMonk>> m_monkTriggers;
};

/// Characters that have left this trigger don't push others away any more. Not used by any template yet.
class CollisionTrigger final : public engine::Component, public engine::ITriggerListener {
public:
    void OnTriggerExit(engine::Collider& other) override;
    RECORD(CollisionTrigger)
};

/// Has no effect. Not used by any template yet.
class NoCollisionTrigger final : public engine::Component {
    RECORD(NoCollisionTrigger)
};

/// Throws characters that stand on it along the nearest of its links.
class SpringboardTrigger final : public engine::Component, public engine::ITriggerListener {
public:
    void OnTriggerEnter(engine::Collider& other) override { TryJump(other); }
    void OnTriggerStay(engine::Collider& other) override { TryJump(other); }
    RECORD(SpringboardTrigger)

private:
    void TryJump(engine::Collider& collider) const;
    void Jump(CharacterHuman& character) const;

    BXList<engine::Handle<engine::NavigationLink>> _boundLinks;
};
