#pragma once

#include "app/effects/GraphicEffect.h"
#include "app/sound/SoundItem.h"
#include "client/presentation/battle/IBlinkableRenderer.h"
#include "client/presentation/battle/IStuckWeapon.h"
#include "client/presentation/battle/RendererObject.h"
#include "core/events/ViewSubscriptions.h"
#include "engine/physics/Body.h"
#include "game/battle/combat/Weapon.h"

class CharacterRenderer;

/// The sounds of weapons. Made by designers. Many weapons share them, so each plays copies.
class WeaponSoundSettings final : public engine::Asset {
public:
    /// The sound of one attack, and when it plays.
    struct SwingSound {
        std::string Animation;     // the name of its task
        float SwingSoundFrame = 0; // the fraction of the task after which it plays
        ::SoundItem SwingSoundItem;
        RECORD(SwingSound)
    };
    SoundItem& HitSound() noexcept { return _hitSound; }
    SoundItem& DefaultSwingSounds() noexcept { return _defaultSwingSounds; }
    /// Null: the attack uses the default sound.
    const SwingSound* FindSwingSound(std::string_view task) const;
    RECORD(WeaponSoundSettings)

private:
    SoundItem _hitSound, _defaultSwingSounds;
    BXList<SwingSound> _customSwingSounds;
};

/// Renders a weapon: in a hand, in flight, or on the ground.
class WeaponRenderer : public RendererObject, public IBlinkableRenderer, public IStuckWeapon {
public:
    /// How the weapon is held by a type of character.
    struct ViewTypeSettings {
        CharacterViewType ViewType{};
        Vector3f LocalPosition, LocalRotation; // degrees
        RECORD(ViewTypeSettings)
    };

    bool ReadyForDestroy = false;

    virtual void Init(::Weapon& weapon);
    void DeInit() override;
    void Tick() override;

    ::Weapon& Weapon() const { return *m_weapon; }
    const BXList<engine::Handle<engine::SceneObject>>& EffectTags() const noexcept { return m_effectTags; }
    WeaponMaterialType WeaponMaterial() const noexcept { return m_weaponMaterial; }
    bool IsStuck() const noexcept { return m_isStuck; }
    // The collider that it hits with, now and in the given task.
    const engine::Handle<engine::SceneObject>& GetActiveCollider() const {
        return m_colliders[m_weapon->GetActiveColliderIndex()];
    }
    const engine::Handle<engine::SceneObject>& GetColliderForTask(int32_t taskId) const {
        return m_colliders[m_weapon->GetColliderIndex(taskId)];
    }
    /// Returns the tag that is nearest to the weapon.
    GraphicEffect::Tag AttackTagSelector(const BXList<GraphicEffect::Tag>& tags) const;

    virtual void Attach(CharacterRenderer& characterRenderer);
    virtual void Detach();
    void SetDetachedPhysics(bool isStuck) override;
    /// Plays the sound and the effects of a hit.
    void PlayAttackEffect(const PunchInfo& punch, CharacterRenderer& victim);
    /// Called when the logic has released the weapon: it stays on the ground for a while.
    virtual void PrepareWeaponRendererForDestroy();
    /// The weapon is destroyed at the next tick of all weapons.
    void DestroyWeaponRenderer() { ReadyForDestroy = true; }

    const BXList<engine::Handle<engine::Renderer>>& Renderers() const override { return RendererObject::Renderers(); }
    engine::Color BlinkColor() const override { return m_blinkColor; }
    float InvertBlinkTime() const override { return 1 / m_blinkTime; }
    bool IsPropertyBlockOverrided() const override { return true; }
    void RestoreOverrided() override { UpdateWeaponColor(); }
    RECORD(WeaponRenderer)

protected:
    /// Called in each tick. Moves the weapon while it flies.
    virtual void ProcessThrowing();
    /// How long the weapon stays on the ground, in seconds.
    virtual float GetWeaponRendererDeadTime() const;
    void SetEnableColliders(bool isEnabled);

    base::Ref<::Weapon> m_weapon;
    engine::Handle<CharacterRenderer> m_characterRenderer; // null: nobody carries it
    engine::Handle<engine::Body> m_rigidbody;

private:
    using RendererObject::Init; // takes an ISceneObject, and a weapon isn't one
    void AttachToTag();
    void ShowLook() const;
    void OnStartAttack(::Weapon& weapon);
    void TickSwingSound();
    void TickDestruction();
    void UpdateWeaponColor();

    BXList<engine::Handle<engine::SceneObject>> m_effectTags; // positions of effects on it
    engine::Color m_blinkColor{1, 0, 0, 1};
    float m_blinkTime = 1;
    GraphicEffect m_blockEffect;
    SoundItem m_hitSound, m_swingSound; // replaced by the settings, if there are any
    base::Ref<WeaponSoundSettings> _weaponSoundSettings;
    engine::Color m_friendlyTeamColor{0, 0, 1, 1}, m_enemyTeamColor{1, 0, 0, 1};
    WeaponMaterialType m_weaponMaterial{};
    BXList<ViewTypeSettings> m_viewTypeSettings;

    BXList<engine::Handle<engine::Collider>> m_collider;     // enabled only while nobody carries the weapon
    BXList<engine::Handle<engine::SceneObject>> m_colliders; // with which it hits; only one so far
    bool m_isStuck = false;
    bool m_flag = false;                    // set once a flying torch has turned to its target
    float m_timeForDestroy = -1;            // seconds since the logic released the weapon, or -1
    SoundItem _currentSwingSound;           // of the last attack
    std::optional<float> m_swingSoundFrame; // the fraction of the attack after which it plays
    ViewSubscriptions m_subscriptions;
};

// The types of weapons, for designers.

struct WeaponRendererSword final : WeaponRenderer {
    RECORD(WeaponRendererSword)
};
struct WeaponRendererSpear final : WeaponRenderer {
    RECORD(WeaponRendererSpear)
};
struct WeaponRendererShield final : WeaponRenderer {
    RECORD(WeaponRendererShield)
};
struct WeaponRendererAxe final : WeaponRenderer {
    RECORD(WeaponRendererAxe)
};
struct WeaponRendererPitchfork final : WeaponRenderer {
    RECORD(WeaponRendererPitchfork)
};
