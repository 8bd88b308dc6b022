#pragma once

#include "client/IBattleSessionClient.h"
#include "client/presentation/characters/CharacterAttackTrailController.h"
#include "client/presentation/characters/CharacterEffectSettings.h"
#include "client/presentation/characters/CharacterPetController.h"
#include "client/presentation/characters/CharacterRenderer.h"
#include "client/presentation/weapons/WeaponRenderer.h"
#include "engine/physics/Collider.h"

class TriggerDetecter;

/// What shows that somebody robs a house.
class CharacterRobbingEffect {
public:
    void Init() {
        if (_enabled) _effect.Init();
    }
    void DeInit() {
        if (_enabled) _effect.DeInit();
    }
    /// Nothing when it isn't enabled.
    void Play() {
        if (_enabled) _effect.PlayAllEffects();
    }
    RECORD(CharacterRobbingEffect)

private:
    bool _enabled = false;
    GraphicEffect _effect;
};

/// Shows a human fighter, as all are: with his weapons, his steps and his pet. He knows whether he stands in water, and
/// what is in his reach.
class CharacterRendererHuman final : public CharacterRenderer {
public:
    using Trigger = engine::Handle<engine::Collider>;

    /// The things in whose zones he stands. Villagers use nothing.
    BXDictionary<Trigger, engine::Handle<RendererITarget>> InteractiveColliders;
    BXDictionary<Trigger, engine::Handle<IDoorRenderer>> DoorColliders;

    /// What his weapons sound like, in place of their own settings. The first counts.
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
    /// Nothing happens when his hand is empty.
    void DetachWeapon(base::Ptr<Weapon> weapon);
    const engine::Handle<CharacterPetController>& PetController() const noexcept { return m_petController; }
    CharacterAttackTrailController& AttackTrailController() noexcept { return m_trailController; }

    BXList<engine::Handle<engine::Renderer>> GetRenderers() const override;
    /// The player can't aim at those of his own team.
    void CheckTapCollider(base::Ptr<CharacterRenderer> player) override;
    RECORD(CharacterRendererHuman)

private:
    CharacterMeshController& GetMeshControllerInside() const override { return m_meshController; }
    void SubscribeToCharacter() override;
    void OnCharacterDeInit(::Character& character) override;

    // His weapons.
    void OnAttachWeapon(CharacterHuman&, Weapon& weapon, bool isDouble);
    void OnBeforeDetachWeapon(CharacterHuman&, Weapon& weapon) { DetachWeapon(&weapon); }
    void OnWeaponStateChanged(bool isVisible);
    void OnMrkLeftWeaponDrop(CharacterHuman& who) { DetachWeapon(who.LeftWeapon); }
    void OnMrkRightWeaponDrop(CharacterHuman& who) { DetachWeapon(who.RightWeapon); }
    engine::Handle<WeaponRenderer>& SlotOf(const Weapon& weapon) {
        return weapon.IsRightHand() ? m_rightWeapon : m_leftWeapon;
    }

    // What he does.
    void OnStepProcessed();
    void OnFallDown(::Character&, bool isForward);
    void OnDoorBreak();
    void OnRobbingStart(CharacterHuman&) { m_robbingEffect.Play(); }
    void OnEnableRagdoll(CharacterHuman&) { m_meshController.RagdollController.EnableRagdoll(); }
    void OnCharacterPunch(::Character&, ::Character&, PunchInfo& punch) { m_trailController.OnCharacterPunch(punch); }
    void OnTaskStarted(CharacterHuman&, CharacterTask& task) { m_trailController.OnTaskStarted(task); }

    // What the player is told about the fight.
    bool IsHitImmune() const;
    void UpdateAttackEffects();
    void SetShown(GraphicEffect& effect, bool& state, bool isShown);
    /// A line around the player's hero while he is among others, and around whom he strikes: so he finds both in any
    /// melee.
    void UpdateLine();
    bool IsAmongOthers() const;
    void DrawLine(std::optional<engine::Renderer::Line> line);
    /// Does it with each part of his body and his weapons.
    template <class F> void ForEachPart(F action);
    bool IsFightingWatched() const;
    /// How much he hides of whom the camera follows, or of anybody in his fight.
    float Cover() const;
    /// How much the player's hero turns thin for whom he strikes, when that one stands squarely behind him.
    float CoverOfFoe() const;
    /// While the camera follows him, he is seen through whoever stands before him. Those who strike him, and whom he
    /// strikes, are seen as a whole, and all others give way to them.
    void StayInSight();
    /// As a whole, or his rest would be taken for whom he hides.
    void TurnThin(float wanted);

    /// A blow moves his body at once: clips of hits are faded in, if there is one at all.
    void OnStruck(Punchable&, base::Ptr<const PunchInfo> punch);
    void ShowFinishingBlow(const CharacterHuman& attacker);
    void GiveWay();

    // What he stands in.
    void FollowTriggers();
    void OnTriggerEnter(engine::Collider& trigger);
    void OnTriggerExit(engine::Collider& trigger);
    void OnRenderVisibleChanged(::Character& character);

    mutable CharacterMeshController m_meshController;
    CharacterAttackTrailController m_trailController;
    GraphicEffect m_stepEffect, m_stepWaterEffect, m_fallDownEffect, m_fallDownEffectFront;
    SoundItem m_stepSound, m_stepWaterSound, m_doorBreakSound, m_fallDownSound;
    GraphicEffect m_finishingEffect; // where the blow of a finishing move hits him
    SoundItem m_finishingSound;
    GraphicEffect m_hitImmuneEffect{"effect_hit_immunity"};
    GraphicEffect m_attackLocalPlayerEffect{"effect_first_attack"};
    GraphicEffect m_attackByAbilityEffect{"effect_attack_ability"};
    CharacterRobbingEffect m_robbingEffect;
    engine::Color m_playerLineColor, m_foeLineColor;
    base::Ref<CharacterEffectSettings> m_effectSettings;
    std::string m_petControllerPath; // empty: he has none

    engine::Handle<CharacterPetController> m_petController;
    engine::Handle<WeaponRenderer> m_leftWeapon, m_rightWeapon;
    bool m_weaponsVisible = true;
    engine::Handle<engine::Collider> m_waterCollider;
    engine::Handle<TriggerDetecter> m_interactZoneDetecter;

    bool m_hitImmuneEffectState = false, m_attackLocalPlayerEffectState = false;
    bool m_isFirstAttackEffectPlayed = false, m_isAbilityAttackEffectPlayed = false;
    uint32_t m_lastEffectTargetId = 0;
    float m_line = 0;     // how much of it is seen
    float m_lineTime = 0; // seconds that it stays
    bool m_isWatched = false;
    Vector3f m_blow; // the way that the last one went
    float m_sinceBlow = 1;
};
