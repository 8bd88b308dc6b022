#pragma once

#include "client/presentation/battle/RendererObject.h"
#include "client/presentation/outlines/OutlineAnimationController.h"

/// What others of the battle run into; none where the logic has no scene.
template <class T> engine::Handle<engine::SceneObject> BodyOf(const T& object) {
    const auto* const body = dynamic_cast<const engine::Component*>(object.Controller.Get());
    return body ? engine::Handle<engine::SceneObject>(body->GetObject()) : nullptr;
}

/// What shows a ship, or a thing of the arena. A line around it invites the player while he is near and may use it.
class ArenaObjectRenderer : public RendererITarget, public IOutlineAnimated {
public:
    Controllers& OutlineControllers() override { return m_outlineControllers; }
    bool NotBlink() const override { return false; }

    void Init(ISceneObject& sceneObject) override;
    void DeInit() override;
    using RendererITarget::Tick;
    /// Looks whether the player is near.
    void Tick(Vector3f position, base::Ptr<Character> player) override;

    bool ActiveIndicatorByDistanceToPlayer() const noexcept { return m_activeIndicatorByDistanceToPlayer; }
    void SetActiveIndicatorByDistanceToPlayer(bool isActive);
    RECORD(ArenaObjectRenderer)

protected:
    void OnCreated() override;
    /// Now. Nobody is invited to what can't be used.
    virtual bool IsUsableBy(const Character& player) const { return false; }
    /// Shows what the indicator has come to.
    virtual void SetIndicationStates() { m_activeIndicationPair.ResetAnimation(m_activeIndicatorByDistanceToPlayer); }

    OutlineAnimationControllersPair m_activeIndicationPair;

private:
    float m_distanceForShowIndicator = 30;
    bool m_activeIndicatorByDistanceToPlayer = false;
    Controllers m_outlineControllers; // of the whole model, but for the invitation
};
