#pragma once

#include "client/presentation/objects/ArenaObjectRenderer.h"
#include "core/events/ViewSubscriptions.h"
#include "engine/physics/Collider.h"
#include "game/battle/world/InteractiveObject.h"

/// Renders an object that characters can use.
class InteractivObjectRenderer : public ArenaObjectRenderer {
public:
    /// The largest allowed radius of a zone: players who are further away can't use the object.
    static constexpr float MaxInteractionTriggerRange = 10;

    base::Ptr<ZR_Core::Interactive::InteractiveObject> InteractiveObject() const {
        return GetRuntime<ZR_Core::Interactive::InteractiveObject>();
    }
    /// Enables the zone in which characters can use the object. Not all objects have one.
    void SetActiveInteractZone(bool isActive);
    bool IsInteractZoneEnabled() const;

    void Init(ISceneObject& sceneObject) override;
    void DeInit() override;
    RECORD(InteractivObjectRenderer)

protected:
    bool IsUsableBy(const Character& player) const override { return InteractiveObject()->IsInteractableBy(player); }
    /// Throws InvalidCastException if the object is of another type.
    template <class T> T& ObjectAs() const {
        if (const auto object = GetRuntime<T>()) return *object;
        throw base::InvalidCastException();
    }

    ViewSubscriptions m_subscriptions; // to the object, while it is shown

private:
    // The position of the flag that marks the object while it is aimed at. Init copies it to TagFlag.
    engine::Handle<engine::SceneObject> m_TagFlag;
    engine::Handle<engine::Collider> m_interactiveZone;
};
