#pragma once

#include "app/effects/GraphicEffect.h"
#include "app/sound/SoundItem.h"
#include "client/presentation/battle/IBlinkableRenderer.h"
#include "client/presentation/battle/IProjectorSelected.h"
#include "client/presentation/battle/RendererObject.h"
#include "client/presentation/camera/CameraStage.h"
#include "client/presentation/characters/CharacterAnimation.h"
#include "client/presentation/characters/CharacterMeshController.h"
#include "client/presentation/characters/HeadLookController.h"
#include "client/presentation/characters/InvisibilitySettings.h"
#include "client/presentation/outlines/OutlineAnimationController.h"
#include "core/events/ViewSubscriptions.h"

class ArrowPointerController;
class FakeShadowController;
class WeaponRenderer;

namespace engine {
class SpriteRenderer;
}

/// Renders one character of a battle. It follows the character's logic: plays the clips of its tasks, shows what
/// happens to it, and reports the positions of its hands and head to the logic. The CharactersRenderer creates it,
/// decides in each frame whether it is drawn, and positions it.
class CharacterRenderer : public RendererITarget,
                          public ICharacterView,
                          public IOutlineAnimated,
                          public IBlinkableRenderer,
                          public IProjectorSelected,
                          public ICharacterRenderer,
                          public ICharacterTagContainer {
public:
    /// Effects of hits, by type.
    struct AttackGraphicEffect {
        AttackGraphicEffectType m_graphicEffectType{};
        GraphicEffect m_effect;
        RECORD(AttackGraphicEffect)
    };

    // Positions on the body; null if the model lacks them.
    engine::Handle<engine::SceneObject> TagHead, TagHeadEffect, TagTarget, TagHealthBar, SpineBone, RootBone;
    BXList<engine::Handle<FakeShadowController>> FakeShadowControllers; ///< below the character
    bool NotHideRendererAfterDead = false;                              ///< the body stays
    bool HideHealthBar = false;
    bool HideName = false;
    bool HeadLookPaused = false; ///< the head gets no new target
    float TargetInvisibilityAlpha = 1;
    float CurrentInvisibilityAlpha = 1;
    /// The number of commands from this character's player that are shown now. Until they disappear, the map marks the
    /// character.
    int32_t CountMinimapCommands = 0;

    /// Throws if the object isn't a character.
    void Init(ISceneObject& sceneObject) override;
    void DeInit() override;
    void Tick() override;
    void LateTick() override;
    /// Called when the logic has released the character.
    virtual void PrepareForDeregister() { m_preparedForDeregister = true; }

    CharacterHuman& Character() const override { return *m_character; }
    const engine::Handle<engine::Animation>& Animation() const noexcept { return m_animation; }
    CharacterMeshController& MeshController() const { return GetMeshControllerInside(); }
    Resources GetResourcesForPreload() const override { return MeshController().GetResourcesForPreload(); }
    Controllers& OutlineControllers() override { return m_outlineControllers; }
    bool NotBlink() const override { return false; }
    bool PreparedForDeregister() const override { return m_preparedForDeregister; }

    // ---- Position

    /// The character's position in the logic, or that of its model while the character is being removed. In
    /// online battles, characters that aren't drawn are where the host has them.
    Vector3f GetActualPosition() const override;
    Quaternion GetRotation() const override { return m_transformRotation->Rotation(); }
    Vector3f GetDirection() const { return m_transformRotation->Forward(); }
    Vector3f GetRight() const { return m_transformRotation->Right(); }
    engine::SceneObject& GetTransform() const { return *m_transformRotation; }
    /// Throws ArgumentOutOfRangeException if the character has no such tag.
    Vector3f GetPositionByTag(CharacterTags tag) const override;

    // ---- Appearance

    bool IsRenderVisible() const override { return m_renderVisible; }
    void SetRenderVisible(bool isVisible);
    /// True while this character fights against the one that the camera follows, and for a moment after that, so that
    /// both stay visible.
    bool IsInWatchedFight() const noexcept { return m_fightTime > 0; }
    /// True while this character is strongly faded, so that it doesn't hide the character that the camera follows, or
    /// one of its opponents.
    bool IsMostlyTransparent() const noexcept { return m_transparency > 0.5f; }
    /// Called when the battle is decided: winners cheer.
    virtual void OnBattleDecided();
    /// Nearly freezes the animation for a moment, so that players notice a strong hit. Then the animation catches up.
    /// The character itself isn't delayed.
    void StartHitStop() { m_timeSinceHitStop = 0; }
    bool IsHitStopRecent() const noexcept { return m_timeSinceHitStop < 1; }
    /// The clip that was last requested. It may still be loading. Null before the first one.
    base::Ptr<const CharacterAnimationState> CurrentAnimation() const noexcept { return m_lastAnimation; }
    /// Applies the pose of the current task. Needed for characters that are out of sight, because clips don't move
    /// them.
    void ApplyPose();
    /// Everything that fades and flashes with the character.
    virtual BXList<engine::Handle<engine::Renderer>> GetRenderers() const;
    /// Applies the character's current opacity to the renderer.
    void Fade(engine::Renderer& renderer) const;
    engine::Color FriendlyTeamColor() const noexcept { return m_friendlyTeamColor; }
    engine::Color EnemyTeamColor() const noexcept { return m_enemyTeamColor; }
    const BXList<engine::Handle<engine::Renderer>>& Renderers() const override {
        return m_shownRenderers = GetRenderers();
    }
    engine::Color BlinkColor() const override { return m_blinkColor; }
    float InvertBlinkTime() const override { return m_invertBlinkTime; }
    /// True if the renderers have the team colour.
    bool IsPropertyBlockOverrided() const override;
    void RestoreOverrided() override { SetMyTeamColor(); }
    void SetProjectorState(bool isSelected) override;
    /// Null, with an assertion, if there is none of this type.
    GraphicEffect* GetAttackEffect(AttackGraphicEffectType type);
    SoundItem& TakeHitSound() noexcept { return m_takeHitSound; }
    /// The size of the chains that surround a shocked character.
    float ChainScale() const noexcept { return m_chainScale; }
    /// Disables aiming at the character if `player`, the local player's character, can't attack it.
    virtual void CheckTapCollider(base::Ptr<CharacterRenderer> player) {}

    // ---- Removal

    bool Disappearing() const override { return m_disappearing; }
    /// Sinks into the ground, or is carried off. Does nothing if the character isn't drawn.
    void DisappearAfterDeath();

    // ---- Set by designers

    /// The object that the player touches to aim at the character.
    const engine::Handle<engine::SceneObject>& LockCollider() const noexcept { return m_lockCollider; }
    engine::Handle<engine::SceneObject> LeftHandTag() const { return m_leftHandTag; }
    engine::Handle<engine::SceneObject> RightHandTag() const { return m_rightHandTag; }
    engine::Handle<engine::SceneObject> LeftWeaponTag() const { return m_leftWeaponTag; }
    engine::Handle<engine::SceneObject> RightWeaponTag() const { return m_rightWeaponTag; }
    engine::Handle<engine::SceneObject> LeftFootTag() const { return m_leftFootTag; }
    engine::Handle<engine::SceneObject> RightFootTag() const { return m_rightFootTag; }
    engine::Handle<engine::SceneObject> HipsChainTag() const { return m_hipsChainTag; }
    engine::Handle<engine::SceneObject> SpineChainTag() const { return m_spineChainTag; }
    RECORD(CharacterRenderer)

protected:
    /// The renderer of a weapon. Null if `weapon` is null, or if nothing renders it.
    static engine::Handle<WeaponRenderer> ViewOf(base::Ptr<const Weapon> weapon);
    void OnCreated() override;
    virtual CharacterMeshController& GetMeshControllerInside() const = 0;
    virtual void SubscribeToCharacter();
    virtual void UnsubscribeFromCharacter();
    virtual void OnCharacterDeInit(::Character&) { UnsubscribeFromCharacter(); }
    virtual void OnCharacterDead(::Character& character, const PunchInfo& punch);

    /// Also fades the ring and the shadow below the character.
    void SetTransparency(float transparency);

    ViewSubscriptions m_characterSubscriptions; // until the logic releases the character
    // Remaining seconds in which the character counts as part of the watched fight.
    float m_fightTime = 0;
    float m_transparency = 0; // from 0 to 1

private:
    // Events.
    void OnTaskCrossFade(CharacterHuman&, CharacterTask& task, float switchingTime);
    void OnTaskTimeSet(CharacterHuman&, CharacterTask& task);
    void OnTaskSpeedSet(CharacterHuman&, CharacterTask& task);
    void OnTimeScaleSet();
    void OnTakeHit(Punchable&, base::Ptr<const PunchInfo> punch);
    void OnInvisibilityStateChanged(InvisibilityState last, InvisibilityState state, InvisibilityChangeReason);
    void OnCharacterInit(::Character&) { EnableColliders(true); }
    void OnCharacterStunChanged(::Character&, bool isStarted, StunningType type);
    void OnCharacterEffectChanged(Punchable&, CharacterEffect& effect, bool isAdded);
    void OnChangeSoul(::Character&, bool fromAliveCharacter);
    void OnLocalSessionInfoChanged() { UpdateCharacterColor(); }

    void ShowTask(float switchingTime);
    /// Plays a gesture of the arms for an ability that has no task of its own, while the character stands or runs.
    void ShowGesture(CharacterEffectType ability);
    bool HasFreeArms(const CharacterTask& task) const;
    void UpdateHitStop();
    CharacterTask& DisplayedTaskFor(CharacterTask& task) const;
    void AnimationCrossFade(CharacterTask& task, float switchingTime);
    CharacterAnimationState& AnimationStateOf(const ICharacterArrow& arrow);
    void ShowMarkers();
    void EnableColliders(bool enable);
    template <class F> void ForEachEffect(F action);

    // Appearance.
    void UpdateInvisibilityMaterial(bool force);
    void UpdateCharacterColor();
    void SetMyTeamColor();

    // Removal.
    void RiseWithValkyrie(EffectInfo& valkyrie);
    void TickDisappearing();
    void TickWaiting(float seconds);
    void StartDisappearing();
    void Dive(float seconds);
    void FadeOut(float seconds);
    void TintValkyrie(float opacity);

    engine::Handle<engine::SceneObject> m_transformPosition, m_transformRotation;
    engine::Color m_blinkColor{1, 0, 0, 1};
    float m_blinkTime = 1;
    float m_chainScale = 1;
    engine::Handle<engine::SceneObject> m_lockCollider;
    GraphicEffect m_notBlockableAttackEffect; // nothing plays it at the moment

    // In seconds and metres.
    float m_diveSpeed = 0.5f, m_diveDistance = 3;
    float m_waitDeadEffectTime = 5.77f, m_waitValkyrieDeadEffectTime = 6.27f;
    float m_valkyrieShowingTime = 2, m_valkyrieHidingTime = 2;
    GraphicEffect m_deadEffect;
    GraphicEffect m_valkyrieDeadEffect; // for allies: a valkyrie carries them off
    SoundItem m_deadEffectSound, m_diveSound, m_valkyrieDeadEffectSound, m_valkyrieHidingSound;

    engine::Color m_friendlyTeamColor{0, 0, 1, 1}, m_enemyTeamColor{1, 0, 0, 1};
    GraphicEffect m_stunningEffect, m_stuporEffect, m_invisibilityEffect, m_bleedingEffect, m_vulnerabilityEffect;
    BXList<AttackGraphicEffect> m_attackEffects;
    GraphicEffect m_hitByThorHammerEffect, m_takeHitGodModeEffect, m_soulInEffect, m_soulOutEffect;
    SoundItem m_takeHitSound, m_deadSound, m_deadWithCutoffSound, m_stunningSound;

    engine::Handle<engine::SceneObject> m_leftHandTag, m_rightHandTag, m_leftWeaponTag, m_rightWeaponTag;
    engine::Handle<engine::SceneObject> m_leftFootTag, m_rightFootTag, m_hipsChainTag, m_spineChainTag;
    engine::Handle<engine::Renderer> m_playerViewEffect, m_enemyViewEffect; // below the player, and their target
    engine::Handle<engine::SpriteRenderer> m_teamRing;                      // below all other fighting characters
    engine::Handle<engine::SpriteRenderer> m_shadowSpot;                    // darkens the ground below the character
    float m_shadowOpacity = 1; // of m_shadowSpot, if the character is opaque
    float m_invisibilityAlphaChangeSpeed = 1;
    engine::Handle<ArrowPointerController> m_arrowPointer; // shows the player where to go
    engine::Handle<engine::Animation> m_animation;
    engine::Handle<HeadLookController> m_headLookController; // null: the character looks straight ahead
    base::Ref<CharacterRendererHeadLookSettings> m_headLookSettings;
    base::Ref<InvisibilitySettings> _invisibilitySettings;

    base::Ptr<CharacterHuman> m_character;
    ViewSubscriptions m_subscriptions;
    HeadLookTargeting m_headLookState;
    Controllers m_outlineControllers;
    mutable BXList<engine::Handle<engine::Renderer>> m_shownRenderers;
    BXDictionary<base::Ptr<const ICharacterArrow>, base::Ref<CharacterAnimationState>> m_animStates;
    base::Ptr<CharacterAnimationState> m_lastAnimation;
    float m_timeSinceHitStop = 9; // seconds; at first, long enough to have no effect
    engine::Color m_myTeamColor{0, 0, 0, 1};
    float m_invertBlinkTime = 1;
    bool m_renderVisible = true;
    bool m_preparedForDeregister = false;

    bool m_disappearing = false;
    // The rest of the disappearance, in seconds and metres.
    float m_estimatedWaitDeadEffectTime = -1;   // until the body starts to sink or fade; negative after that
    float m_currentDiveDistance = 3;            // 0 if a valkyrie carries the body off
    float m_currentValkyrieChangeAlphaTime = 1; // until the valkyrie has appeared, then until both have faded
    engine::Handle<engine::Renderer> m_valkyrieRenderer;
    engine::Color m_valkyrieColor{0, 0, 0, 1}, m_characterColor{0, 0, 0, 1};
};
