/*
 * Combines two signals on one door: a slow glow that tells the player that the building can be
 * robbed, and the flash whose colour and speed are reported through IBlinkableRenderer. Init ties
 * the renderer to a building and a battle and DeInit unties it; Tick and the accessors that
 * dereference the building are only valid in between. Meanwhile Tick updates the glow, and the
 * private handlers react to the events of the building and to soul changes.
 */
#pragma once

#include "app/effects/EffectManager.h"
#include "app/effects/GraphicEffect.h"
#include "app/sound/SoundItem.h"
#include "client/presentation/battle/IBlinkableRenderer.h"
#include "client/presentation/battle/RendererObject.h"
#include "client/presentation/objects/EmissionPulse.h"
#include "client/presentation/objects/location/VisibleObjects.h"
#include "core/events/ViewSubscriptions.h"
#include "engine/animation/Animation.h"
#include "game/battle/robbing/RobBuilding.h"
#include "game/characters/TargetTerrain.h"

/// On the door of a building: glows while the player can rob the building, and shows the robbery.
class DoorRenderer final : public RendererObject, public IBlinkableRenderer, public IDoorRenderer {
public:
    // Null before Init and after DeInit.
    base::Ptr<ZR_Core::Rob::RobBuilding> RobBuilding() const noexcept { return m_robBuilding; }
    const engine::Handle<engine::SceneObject>& TagProgressBar() const noexcept { return m_tagProgressBar; }
    const engine::Handle<engine::Collider>& Collider() const noexcept { return m_collider; }
    /// Heroes nearby look at this object: the door itself.
    engine::SceneObject& TagFlag() const { return GetObject(); }
    // The way point of the building, which is also what the distance for the glow is measured
    // from, not the position of this object.
    Vector3f DoorPosition() const { return m_robBuilding->Desc->WayPointPosition(); }
    ZR_Core::Rob::RobBuilding& Building() const override { return *m_robBuilding; }
    base::Ref<ITarget> SceneObject() const override { return m_target; }

    // Takes the place of the base class's Init, which is private here because it would leave the
    // building and the battle unset.
    void Init(ZR_Core::Rob::RobBuilding& building, ::BattleController& battleController);
    void DeInit() override;
    using RendererObject::Tick;
    void Tick(const CharacterHuman& player, Vector3f playerPosition);

    bool ActiveIndication() const noexcept { return m_pulse.IsActive(); }
    void SetActiveInteractZone(bool isActive);
    /// Lets the camera show the robbery, with an animation that was made for this building.
    void RunCameraRobbing();

    const BXList<engine::Handle<engine::Renderer>>& Renderers() const override { return RendererObject::Renderers(); }
    // This colour and the time below belong to the flash, not to the glow, which uses m_blinkColor
    // and m_blinkTime.
    engine::Color BlinkColor() const override { return m_selectedBlinkColor; }
    // A time of 0.5 gives 2. The time is a divisor, so it must not be 0.
    float InvertBlinkTime() const override { return 1 / m_selectedBlinkTime; }
    bool IsPropertyBlockOverrided() const override { return true; }
    // Writes the current colour of the pulse, which is the start colour when there is no glow.
    // ShowIndication uses it too.
    void RestoreOverrided() override { m_pulse.Apply(Renderers()); }
    RECORD(DoorRenderer)

private:
    using RendererObject::Init;

    void OnStartRobbingBuilding(ZR_Core::Rob::RobBuilding& building, Character& robber);
    void OnDoorBreak();
    void OnRobbingHouseEnter(ZR_Core::Rob::RobBuilding& building);
    void OnHouseLeave(ZR_Core::Rob::RobBuilding& building, Character& character);
    void OnStartFinishingRobbingBuilding();
    void OnSoulChanged(base::Ptr<CharacterHuman> previous, CharacterHuman& character);

    void SetDoorActive(bool isActive);
    void SetActiveIndication(bool isActive);
    void ShowIndication();
    bool IsRobbedByViewer() const;
    void ShowRobbingBubblesIfHidden(ZR_Core::RobberyType type);
    void HideRobbingBubblesIfShown();
    base::Ref<engine::AnimationClip> GenerateIdleAnimation() const;

    engine::Handle<engine::SceneObject> m_tagProgressBar;
    engine::Handle<engine::Animation> m_animation; // of the building
    // The glow while the player can rob the building.
    engine::Color m_blinkColor{1, 1, 0, 1};
    // Seconds for one pulse, to the colour and back; must not be 0, as the phase is divided by it.
    float m_blinkTime = 1;
    // The flash when the player aims at the door.
    engine::Color m_selectedBlinkColor{1, 0, 0, 1};
    float m_selectedBlinkTime = 1;

    engine::Handle<engine::Collider> m_collider;
    // Optional: it is checked for null before each use.
    engine::Handle<VisibleObjectHouse> m_visibleObjectHouse;
    engine::Handle<engine::SceneObject> m_tagCamera;
    GraphicEffect m_effectRobbing;
    SoundItem m_standartRobbingSound, m_massacreRobbingSound, m_violationRobbingSound;
    engine::Handle<engine::Collider> m_interactiveZone;
    // How long the parts take to return to the idle pose after a robbery.
    float m_fadeToIdleAnimationTime = 0.5f;
    engine::Handle<engine::SceneObject> m_robbingBubblesTag;
    // The limit is inclusive: at exactly this distance the door can still glow.
    float m_distanceForShowIndicator = 15;

    base::Ptr<ZR_Core::Rob::RobBuilding> m_robBuilding;
    base::Ref<RobDoorTarget> m_target;
    base::Ptr<::BattleController> m_battleController;
    // Points to one of the three sound members above and owns nothing.
    SoundItem* m_currentRobbingSound = nullptr; // of the current or previous robbery
    // Can refer to an effect that has already ended, so IsValid has to be checked before use.
    EffectManager::Reference m_robbingBubblesEffect;
    EmissionPulse m_pulse;
    ViewSubscriptions m_subscriptions;
};
