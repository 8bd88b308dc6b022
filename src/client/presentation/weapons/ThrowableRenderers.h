#pragma once

#include "client/presentation/weapons/WeaponRenderer.h"
#include "core/events/ViewSubscriptions.h"
#include "engine/physics/Physics.h"

/// Burns as long as somebody carries it, tumbles through the air, and goes out when it is gone.
class WeaponRendererTorch final : public WeaponRenderer {
public:
    void Init(::Weapon& weapon) override;
    void DeInit() override;
    void Attach(CharacterRenderer& characterRenderer) override;
    void Detach() override;
    void PrepareWeaponRendererForDestroy() override;
    /// In its bearer's hand, for good. What it is to the battle stays.
    void GoOut();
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

/// Flies on an arc and stays in what it hits, unless it hits at a flat angle.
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
    void Loosen(Vector3f velocity);

    SoundItem m_throwingSound;
    float m_maxPenetrationAngle = 45, m_maxPenetrationAmount = 0.3f; // degrees, metres

    engine::Handle<engine::Collider> m_collisionTarget;
    float m_collisionMomentum = 0; // seconds that it still moves on in what it hit
    float m_collisionAngle = 0, m_collisionVelocity = 0;
    ViewSubscriptions m_throwSubscriptions;
};
