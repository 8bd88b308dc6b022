#pragma once

#include "app/effects/GraphicEffect.h"
#include "app/sound/SoundItem.h"
#include "client/presentation/battle/IBlinkableRenderer.h"
#include "client/presentation/objects/ArenaObjectRenderer.h"
#include "core/events/ViewSubscriptions.h"
#include "engine/animation/Animation.h"
#include "engine/physics/Collider.h"
#include "game/battle/world/Drakar.h"

class DrakarRenderer;

/// On a ship's template: gives the flag and the sail the colours of the viewer's team or of the other team.
class DrakarFlagController final : public engine::Component {
public:
    void Init();
    void DeInit();
    RECORD(DrakarFlagController)

private:
    void OnLocalSessionInfoChanged();
    void UpdateDrakarTeam();
    void UpdateFlagColor();

    engine::Handle<DrakarRenderer> m_drakarRenderer;
    base::Ref<engine::Material> m_playerTeamFlag, m_enemyTeamFlag, m_playerTeamSail, m_enemyTeamSail;
    engine::Handle<engine::Renderer> m_flag, m_sail;
    bool m_playerTeamDrakar = true;
    ViewSubscriptions m_subscriptions;
};

/// Renders a ship that can be burned: it catches fire, breaks, and sinks some time later.
class DrakarRenderer final : public ArenaObjectRenderer, public IBlinkableRenderer {
public:
    base::Ptr<ZR_Core::World::Drakar> Drakar() const { return GetRuntime<ZR_Core::World::Drakar>(); }
    const engine::Handle<engine::SceneObject>& TagHealth() const noexcept { return m_tagHealth; }
    /// Enables or disables taps on the ship.
    void SetActiveInteractZone(bool isActive);
    /// Creates the owner's figurehead, if there is a model for it.
    void InstantiateHead();
    /// Moves the ship to the position of its logic.
    void ResetPosition() { GetObject().SetPosition(Drakar()->Position()); }
    void SpawnDrakar() {
        ResetPosition();
        InstantiateHead();
    }

    void Init(ISceneObject& sceneObject) override;
    void DeInit() override;
    void LateTick() override;

    /// Aiming at the ship doesn't restart an outline that is already playing. Unrelated to BlinkColor.
    bool NotBlink() const override { return true; }
    const BXList<engine::Handle<engine::Renderer>>& Renderers() const override { return RendererObject::Renderers(); }
    engine::Color BlinkColor() const override { return m_blinkColor; }
    float InvertBlinkTime() const override { return 1 / m_blinkTime; }
    RECORD(DrakarRenderer)

private:
    void OnCreated() override;
    bool IsUsableBy(const Character& player) const override { return Drakar()->IsInteractableBy(player); }
    void SetIndicationStates() override;
    void OnStartBleeding(ZR_Core::World::Drakar&); // the ship has caught fire; only the first call has an effect
    void OnBreak(ZR_Core::World::Drakar&, const PunchInfo&, bool isSynced) { Break(isSynced); }
    // With `isSynced`, the ship had already broken when this client joined.
    void Break(bool isSynced);
    void Sink(bool isSynced);
    void Burn();
    void EndSmoke() const;

    engine::Handle<engine::SceneObject> m_tagDrakkarHead, m_tagHealth;
    engine::Color m_blinkColor{1, 0, 0, 1};
    float m_blinkTime = 1;
    engine::Handle<engine::Animation> m_animation;
    GraphicEffect m_burnEffect, m_smoke;
    GraphicEffect::PlayedEffect m_currentSmoke;
    SoundItem m_burnSound, m_breakSound;
    float m_sinkingDelay = 3;
    engine::Handle<engine::Collider> m_interactiveZone;
    OutlineAnimationControllersPair m_throwInMeOutlineAnimation; // while a torch is being thrown at it
    engine::Handle<engine::Renderer> m_burnRenderer, m_burnSail;
    BXList<engine::Handle<engine::Renderer>> m_headParts;
    engine::Curve m_burnSpeed, m_burnSailSpeed; // burned fraction, by seconds of the fire
    engine::Handle<DrakarFlagController> m_drakarFlagController;

    bool m_isUnderAttack = false;
    bool m_startBurning = false; // true from the start of the fire until everything has burned
    float m_currentBurningTime = 0;
    ViewSubscriptions m_subscriptions;
};
