#pragma once

#include "client/presentation/battle/RendererObject.h"
#include "client/presentation/outlines/OutlineAnimationController.h"

/// The collider of an object; null if the logic runs without a scene.
template <class T> engine::Handle<engine::SceneObject> ColliderObjectOf(const T& object) {
    const auto* const body = dynamic_cast<const engine::Component*>(object.Controller.Get());
    return body ? engine::Handle<engine::SceneObject>(body->GetObject()) : nullptr;
}

/// Renders a ship or another object of the arena. It has an outline while the player is near and can use it.
class ArenaObjectRenderer : public RendererITarget, public IOutlineAnimated {
public:
    Controllers& OutlineControllers() override { return m_outlineControllers; }
    bool NotBlink() const override { return false; }

    void Init(ISceneObject& sceneObject) override;
    void DeInit() override;
    using RendererITarget::Tick;
    /// Shows the outline if the player is near and can use the object, and hides it otherwise.
    void Tick(Vector3f playerPosition, base::Ptr<Character> player) override;

    bool ActiveIndicatorByDistanceToPlayer() const noexcept { return m_activeIndicatorByDistanceToPlayer; }
    void SetActiveIndicatorByDistanceToPlayer(bool isActive);
    RECORD(ArenaObjectRenderer)

protected:
    void OnCreated() override;
    /// True if the player can use the object now. Otherwise, it has no outline.
    virtual bool IsUsableBy(const Character& player) const { return false; }
    /// Shows or hides the outline, and anything else that tells the player that they can use the object.
    virtual void SetIndicationStates() { m_activeIndicationPair.ResetAnimation(m_activeIndicatorByDistanceToPlayer); }

    OutlineAnimationControllersPair m_activeIndicationPair;

private:
    float m_distanceForShowIndicator = 30;
    bool m_activeIndicatorByDistanceToPlayer = false;
    Controllers m_outlineControllers; // all controllers of the object except those in m_activeIndicationPair
};
