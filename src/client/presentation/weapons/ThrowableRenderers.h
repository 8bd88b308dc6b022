#pragma once

#include "client/presentation/weapons/WeaponRenderer.h"
#include "core/events/ViewSubscriptions.h"
#include "engine/physics/Physics.h"

/// Burns while it is carried, tumbles through the air, and goes out when it is removed.
class WeaponRendererTorch final : public WeaponRenderer {
public:
    void Init(::Weapon& weapon) override;
    void DeInit() override;
    void Attach(CharacterRenderer& characterRenderer) override;
    void Detach() override;
    void PrepareWeaponRendererForDestroy() override;
    /// Extinguishes and hides a carried torch for good. Only changes its look: the battle's logic isn't affected.
    void Extinguish();
    RECORD(WeaponRendererTorch)

protected:
    float GetWeaponRendererDeadTime() const override { return 0; }

private:
    void OnRenderVisibleChanged(Character& bearer);
    void OnThrowingStart(ThrowingInfo& throwing);
    void OnThrowingEnd(ThrowingInfo& throwing);

    GraphicEffect m_fireEffect, m_fireDeadEffect;
    SoundItem m_setFireSound, m_burnSound, m_throwingSound;
    ViewSubscriptions m_bearerSubscriptions, m_throwSubscriptions;
};

/// Flies in an arc. Sticks in characters, gates and the ground, and in walls unless the angle is too flat.
class WeaponRendererJavelin final : public WeaponRenderer, public engine::IContactListener {
public:
    void DeInit() override;
    void Attach(CharacterRenderer& characterRenderer) override;
    void OnContact(const Contact& contact) override;
    RECORD(WeaponRendererJavelin)

protected:
    void ProcessThrowing() override;
    float GetWeaponRendererDeadTime() const override;

private:
    void OnThrowingStart(ThrowingInfo& throwing);
    void OnThrowingEnd(ThrowingInfo& throwing);
    void StickTo(const engine::Handle<engine::SceneObject>& target);
    void Drop(Vector3f velocity);

    SoundItem m_throwingSound;
    float m_maxPenetrationAngle = 45, m_maxPenetrationAmount = 0.3f; // degrees and metres

    engine::Handle<engine::Collider> m_collisionTarget;
    float m_collisionMomentum = 0; // remaining seconds in which it still moves into what it hit
    float m_collisionAngle = 0, m_collisionVelocity = 0;
    ViewSubscriptions m_throwSubscriptions;
};
