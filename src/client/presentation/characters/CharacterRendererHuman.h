#pragma once

#include "client/IBattleSessionClient.h"
#include "client/presentation/characters/CharacterAttackTrailController.h"
#include "client/presentation/characters/CharacterEffectSettings.h"
#include "client/presentation/characters/CharacterPetController.h"
#include "client/presentation/characters/CharacterRenderer.h"
#include "client/presentation/weapons/WeaponRenderer.h"
#include "engine/physics/Collider.h"

class TriggerDetecter;

/// Shows that a character is robbing a building.
class CharacterRobbingEffect {
public:
    void Init() {
        if (_enabled) _effect.Init();
    }
    void DeInit() {
        if (_enabled) _effect.DeInit();
    }
    /// Does nothing if it isn't enabled.
    void Play() {
        if (_enabled) _effect.PlayAllEffects();
    }
    RECORD(CharacterRobbingEffect)

private:
    bool _enabled = false;
    GraphicEffect _effect;
};

/// Renders a human character, with its weapons, steps and pet. All characters are human. Knows whether the character
/// is in water, and which objects are in its reach.
class CharacterRendererHuman final : public CharacterRenderer {
public:
    using Trigger = engine::Handle<engine::Collider>;

    /// The objects whose zones contain the character. Not tracked for NPCs.
    BXDictionary<Trigger, engine::Handle<RendererITarget>> InteractiveColliders;
    BXDictionary<Trigger, engine::Handle<IDoorRenderer>> DoorColliders;

    /// Sounds that replace those of the weapons' own settings. The first one counts.
    BXList<base::Ref<WeaponSoundSettings>> WeaponSoundOverrides;

    void Init(ISceneObject& sceneObject) override;
    void DeInit() override;
    void Tick() override;
    void LateTick() override;
    void PrepareForDeregister() override;
    void OnBattleDecided() override;

    const engine::Handle<WeaponRenderer>& LeftWeapon() const noexcept { return m_leftWeapon; }
    const engine::Handle<WeaponRenderer>& RightWeapon() const noexcept { return m_rightWeapon; }
    bool WeaponsVisible() const noexcept { return m_weaponsVisible; }
    /// Does nothing if the hand is empty.
    void DetachWeapon(base::Ptr<Weapon> weapon);
    const engine::Handle<CharacterPetController>& PetController() const noexcept { return m_petController; }
    CharacterAttackTrailController& AttackTrailController() noexcept { return m_trailController; }

    BXList<engine::Handle<engine::Renderer>> GetRenderers() const override;
    /// Disables aiming at this character if it is in the player's team.
    void CheckTapCollider(base::Ptr<CharacterRenderer> player) override;
    RECORD(CharacterRendererHuman)

private:
    CharacterMeshController& GetMeshControllerInside() const override { return m_meshController; }
    void SubscribeToCharacter() override;
    void OnCharacterDeInit(::Character& character) override;

    // Weapons.
    void OnAttachWeapon(CharacterHuman&, Weapon& weapon, bool isDouble);
    void OnBeforeDetachWeapon(CharacterHuman&, Weapon& weapon) { DetachWeapon(&weapon); }
    void OnWeaponStateChanged(bool isVisible);
    void OnMrkLeftWeaponDrop(CharacterHuman& character) { DetachWeapon(character.LeftWeapon); }
    void OnMrkRightWeaponDrop(CharacterHuman& character) { DetachWeapon(character.RightWeapon); }
    engine::Handle<WeaponRenderer>& SlotOf(const Weapon& weapon) {
        return weapon.IsRightHand() ? m_rightWeapon : m_leftWeapon;
    }

    // Actions.
    void OnStepProcessed();
    void OnFallDown(::Character&, bool isForward);
    void OnDoorBreak();
    void OnRobbingStart(CharacterHuman&) { m_robbingEffect.Play(); }
    void OnEnableRagdoll(CharacterHuman&) { m_meshController.RagdollController.EnableRagdoll(); }
    void OnCharacterPunch(::Character&, ::Character&, PunchInfo& punch) { m_trailController.OnCharacterPunch(punch); }
    void OnTaskStarted(CharacterHuman&, CharacterTask& task) { m_trailController.OnTaskStarted(task); }

    // Hints about the fight.
    bool IsHitImmune() const;
    void UpdateAttackEffects();
    void SetShown(GraphicEffect& effect, bool& state, bool isShown);
    /// Draws an outline around the player's character while it is among others, and around its target, so that the
    /// player finds both in any melee.
    void UpdateOutline();
    bool IsInCrowd() const;
    void SetOutline(std::optional<engine::Renderer::Line> line);
    /// Calls `action` for each part of the body and the weapons.
    template <class F> void ForEachPart(F action);
    /// True if this character attacks the one that the camera follows, is attacked by it, or is the player's target.
    bool IsFightingWatchedCharacter() const;
    /// How much this character hides of the one that the camera follows, or of its opponents.
    float GetOcclusion() const;
    /// How transparent the player's character becomes to show its target, if the target is directly behind it.
    float GetTargetOcclusion() const;
    /// If the camera follows this character, makes it visible through anything in front of it. Its target and attackers
    /// stay opaque, and all other characters become transparent if they would hide the fight. In the final view, all
    /// are opaque.
    void UpdateTransparency();
    /// Fades the whole body, because players could mistake a remaining part for the character behind it.
    void FadeTo(float transparency);

    void OnHurt(Punchable&, base::Ptr<const PunchInfo> punch);
    void ShowFinishingHit(const CharacterHuman& attacker);
    /// Pushes the body immediately, because the animation of the hit fades in slowly, if there is one at all.
    void ApplyHitRecoil();

    // Triggers.
    void TrackTriggers();
    void OnTriggerEnter(engine::Collider& trigger);
    void OnTriggerExit(engine::Collider& trigger);
    void OnRenderVisibleChanged(::Character& character);

    mutable CharacterMeshController m_meshController;
    CharacterAttackTrailController m_trailController;
    GraphicEffect m_stepEffect, m_stepWaterEffect, m_fallDownEffect, m_fallDownEffectFront;
    SoundItem m_stepSound, m_stepWaterSound, m_doorBreakSound, m_fallDownSound;
    GraphicEffect m_finishingEffect; // where a finishing move hits the character
    SoundItem m_finishingSound;
    GraphicEffect m_hitImmuneEffect{"effect_hit_immunity"};
    GraphicEffect m_attackLocalPlayerEffect{"effect_first_attack"};
    GraphicEffect m_attackByAbilityEffect{"effect_attack_ability"};
    CharacterRobbingEffect m_robbingEffect;
    engine::Color m_playerLineColor, m_foeLineColor;
    base::Ref<CharacterEffectSettings> m_effectSettings;
    std::string m_petControllerPath; // empty: no pet

    engine::Handle<CharacterPetController> m_petController;
    engine::Handle<WeaponRenderer> m_leftWeapon, m_rightWeapon;
    bool m_weaponsVisible = true;
    engine::Handle<engine::Collider> m_waterCollider;
    engine::Handle<TriggerDetecter> m_interactZoneDetecter;

    bool m_hitImmuneEffectState = false, m_attackLocalPlayerEffectState = false;
    bool m_isFirstAttackEffectPlayed = false, m_isAbilityAttackEffectPlayed = false;
    uint32_t m_lastEffectTargetId = 0;
    float m_outlineOpacity = 0;
    float m_outlineTimeLeft = 0; // remaining seconds of the outline
    bool m_isWatched = false;
    Vector3f m_hitDirection; // direction of the last hit
    float m_timeSinceHit = 1;
};
