/*
 * Shows thrown torches and javelins, from being carried to lying or sticking somewhere. Both
 * subscribe to their weapon's throwing events in Attach. A torch is handed to physics when the
 * throw ends, and its fire follows the bearer's visibility until then. A javelin copies the
 * position of m_weapon in each step of its flight; then a contact or the end of the throw makes it
 * stick to what it hit, or drop.
 */
#include "client/presentation/weapons/ThrowableRenderers.h"

#include "base/Describe.h"
#include "client/presentation/battle/BattleRenderer.h"
#include "client/presentation/characters/CharacterQuality.h"
#include "client/presentation/characters/CharacterRenderer.h"
#include "engine/routine/Time.h"
#include "engine/scene/Layers.h"
#include "game/battle/world/Breakables.h"

DESCRIBE(WeaponRendererTorch, Base<WeaponRenderer>, m_fireEffect, m_fireDeadEffect, m_setFireSound, m_burnSound,
         m_throwingSound)
DESCRIBE(WeaponRendererJavelin, Base<WeaponRenderer>, m_throwingSound, m_maxPenetrationAngle, m_maxPenetrationAmount)

// ---- Torches

void WeaponRendererTorch::Init(::Weapon& weapon) {
    WeaponRenderer::Init(weapon);
    m_fireEffect.TryInit();
    m_fireDeadEffect.TryInit();
}

void WeaponRendererTorch::DeInit() {
    m_throwSubscriptions.Clear();
    m_bearerSubscriptions.Clear();
    m_fireEffect.TryDeInit();
    m_fireDeadEffect.DeInit(/*stopEffects*/ false); // lets this effect finish
    WeaponRenderer::DeInit();
}

void WeaponRendererTorch::Attach(CharacterRenderer& characterRenderer) {
    WeaponRenderer::Attach(characterRenderer);
    // Clearing first keeps a second Attach from handling each event twice.
    m_bearerSubscriptions.Clear();
    m_bearerSubscriptions.Add(characterRenderer.Character().EventRenderVisibleChanged,
                              Method<&WeaponRendererTorch::OnRenderVisibleChanged>(this));
    m_bearerSubscriptions.Add(m_weapon->EventThrowingStart, Method<&WeaponRendererTorch::OnThrowingStart>(this));
    m_throwSubscriptions.Clear();
    m_throwSubscriptions.Add(m_weapon->EventThrowingEnd, Method<&WeaponRendererTorch::OnThrowingEnd>(this));
    // Can be heard even while the bearer is invisible.
    m_burnSound.TryPlay(*this, GetObject(), /*followTransform*/ true);
    // For an invisible bearer, OnRenderVisibleChanged lights the fire later, without the sound of
    // lighting it.
    if (!characterRenderer.IsRenderVisible()) return;
    m_fireEffect.TryPlayEffect();
    m_setFireSound.TryPlay(*this, GetObject(), /*followTransform*/ true);
}

// Keeps m_throwSubscriptions: the end of a throw must still be handled after the torch has left
// its bearer.
void WeaponRendererTorch::Detach() {
    m_bearerSubscriptions.Clear();
    WeaponRenderer::Detach();
}

// Without its bearer's events, the fire isn't lit again when the bearer becomes visible. As the
// object is inactive, PrepareWeaponRendererForDestroy doesn't play the final effect either.
void WeaponRendererTorch::Extinguish() {
    m_bearerSubscriptions.Clear();
    m_fireEffect.StopEffects();
    m_burnSound.Stop();
    GetObject().SetActive(false);
}

void WeaponRendererTorch::OnRenderVisibleChanged(Character&) {
    if (m_characterRenderer->IsRenderVisible())
        m_fireEffect.TryPlayEffect();
    else
        m_fireEffect.StopEffects();
}

void WeaponRendererTorch::OnThrowingStart(ThrowingInfo&) {
    m_throwingSound.TryPlay(*this, GetObject(), /*followTransform*/ true);
}

void WeaponRendererTorch::OnThrowingEnd(ThrowingInfo& throwing) {
    constexpr float Push = 10;
    m_throwSubscriptions.Clear();
    // Has to come before the push, because forces don't move a kinematic body.
    m_rigidbody->SetKinematic(false);
    // Pushes the torch away from the point of impact. If it is 2 metres straight above that point,
    // the direction is (0, 1, 0) and the force (0, 10, 0).
    m_rigidbody->AddForce((GetObject().Position() - throwing.HitPosition()).normalized() * Push);
    SetEnableColliders(true);
    m_burnSound.Stop();
    m_throwingSound.Stop();
}

void WeaponRendererTorch::PrepareWeaponRendererForDestroy() {
    m_fireEffect.StopEffects();
    m_burnSound.Stop();
    if (GetObject().IsActiveInHierarchy()) m_fireDeadEffect.TryPlayEffectInPos();
    WeaponRenderer::PrepareWeaponRendererForDestroy();
}

// ---- Javelins

/// In spite of its name, the setting is for javelins.
float WeaponRendererJavelin::GetWeaponRendererDeadTime() const { return float(CharacterQuality().TorchDeadTime); }

void WeaponRendererJavelin::DeInit() {
    m_throwSubscriptions.Clear();
    WeaponRenderer::DeInit();
}

void WeaponRendererJavelin::Attach(CharacterRenderer& characterRenderer) {
    WeaponRenderer::Attach(characterRenderer);
    m_throwSubscriptions.Clear();
    m_throwSubscriptions.Add(m_weapon->EventThrowingStart, Method<&WeaponRendererJavelin::OnThrowingStart>(this));
    m_throwSubscriptions.Add(m_weapon->EventThrowingEnd, Method<&WeaponRendererJavelin::OnThrowingEnd>(this));
}

// Only a throw at the ground has colliders and a non-kinematic body in flight, so that OnContact
// can end it. Other throws end through EventThrowingEnd. Gravity is off in both cases, which
// ProcessThrowing takes as the sign that the javelin still follows m_weapon.
void WeaponRendererJavelin::OnThrowingStart(ThrowingInfo& throwing) {
    m_rigidbody->SetGravity(false);
    m_rigidbody->SetKinematic(!throwing.IsTerrainTarget());
    // For points 6 metres apart and a height of 8, the speed below is 2 * sqrt(36 + 64) = 20. The
    // javelin first looks at a point 8 metres above the middle of the way, so its tip points
    // upwards.
    const Vector3f from = throwing.StartPosition, to = throwing.HitPosition();
    // Only a rough speed, for turning, penetrating and falling down: in flight, the javelin follows m_weapon.
    m_collisionVelocity = 2 * std::sqrt((to - from).sqrMagnitude() + throwing.Height * throwing.Height);
    GetObject().LookAt((from + to) / 2 + Vector3f(0, throwing.Height, 0));
    m_throwingSound.TryPlay(*this, GetObject(), /*followTransform*/ true);
    SetEnableColliders(throwing.IsTerrainTarget());
}

void WeaponRendererJavelin::ProcessThrowing() {
    engine::SceneObject& object = GetObject();
    const float frameTime = engine::Time::FrameTime();
    // The time is capped by what remains, so the depth doesn't depend on the frame rate. At speed
    // 20 and a depth of 0.3, OnContact sets 0.015 seconds; a frame of 0.02 seconds still moves the
    // javelin by only 0.3.
    if (m_collisionMomentum > 0) { // the remaining seconds of penetration
        object.SetPosition(object.Position() +
                           object.Forward() * (m_collisionVelocity * std::min(frameTime, m_collisionMomentum)));
        m_collisionMomentum -= frameTime;
    } else if (!m_collisionTarget && m_weapon->Throwing() && !m_rigidbody->HasGravity()) {
        // The way still to go to m_weapon gives the direction of flight, so it must be read before
        // the position is copied. Without an offset there is no direction, and the rotation stays.
        // The turn is limited: speed 20 and a frame of 0.02 seconds allow 0.4 radians, about 23
        // degrees.
        const Vector3f offset = m_weapon->Position() - object.Position();
        if (offset.sqrMagnitude() > 0)
            object.SetRotation(Quaternion::RotateTowards(object.Rotation(), Quaternion::LookRotation(offset),
                                                         m_collisionVelocity * frameTime * Mathf::Rad2Deg));
        object.SetPosition(m_weapon->Position());
    }
}

void WeaponRendererJavelin::OnContact(const Contact& contact) {
    // Only the first contact counts; it also stops ProcessThrowing from following m_weapon.
    if (!m_weapon || m_collisionTarget) return;
    const int32_t layer = contact.Other.GetObject().Layer();
    m_collisionTarget = contact.Other;
    // 0 degrees is a head-on hit and 90 a grazing one. With the default limit of 45, a javelin
    // sticks in a wall at 30 degrees but not at 60. Terrain holds it at any angle.
    m_collisionAngle = Vector3f::Angle(GetObject().Forward(), -contact.Normal);
    const bool isSteep = m_collisionAngle < m_maxPenetrationAngle;
    if (layer == engine::Layers::Number("Terrain") || (isSteep && layer == engine::Layers::Number("Location"))) {
        m_collisionMomentum = m_collisionVelocity > 0 ? m_maxPenetrationAmount / m_collisionVelocity : 0;
        StickTo(contact.Other.GetObject());
    } else if (m_weapon->Throwing() && m_weapon->ThrowingInfo && m_weapon->ThrowingInfo->IsTerrainTarget()) {
        // A throw at the ground that hit something it can't stick in ends early, because the
        // javelin no longer follows m_weapon.
        OnThrowingEnd(*m_weapon->ThrowingInfo);
    }
}

void WeaponRendererJavelin::OnThrowingEnd(ThrowingInfo& throwing) {
    // OnContact can call this method before the event arrives. Clearing the subscriptions keeps
    // the throw from being ended a second time.
    m_throwSubscriptions.Clear();
    m_throwingSound.Stop();
    const base::Ref<ITarget> target = throwing.Target;
    const Vector3f flight = GetObject().Forward() * m_collisionVelocity;
    BattleRenderer& battle = BattleRenderer::Instance();
    // A null target fails both casts and ends at the last line, as does a character that is no
    // longer registered or has no renderer.
    if (const auto character = dynamic_cast<CharacterHuman*>(target.Get()); character && character->IsRegistered()) {
        if (const auto renderer = battle.TryGetRenderer<CharacterRenderer>(*character)) {
            StickTo(renderer->TagTarget);
            GetObject().SetLocalPosition({});
            return;
        }
    }
    if (const auto gate = dynamic_cast<BreakableGate*>(target.Get())) {
        const auto gateRenderer = battle.TryGetRenderer<RendererObject>(*gate);
        // With no gate left to stick in, the javelin bounces back at a third of its speed: 20
        // becomes about 6.7.
        if (gate->IsDestroy() || !gateRenderer) return Drop(-flight / 3);
        return StickTo(gateRenderer->GetObject());
    }
    // OnContact may have stuck the javelin already; dropping it would pull it out again.
    if (!IsStuck()) Drop(flight);
}

void WeaponRendererJavelin::StickTo(const engine::Handle<engine::SceneObject>& target) {
    // As a child of the target, the javelin moves along with it.
    GetObject().SetParent(target);
    SetDetachedPhysics(/*isStuck*/ true);
}

void WeaponRendererJavelin::Drop(Vector3f velocity) {
    SetDetachedPhysics(/*isStuck*/ false);
    m_rigidbody->AddVelocity(velocity);
}
