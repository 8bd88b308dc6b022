/*
 * Shows one weapon of the battle logic while it is carried, flies, lies on the ground and waits
 * for its removal. Init must come first, because the other methods use the weapon and the body
 * that it stores. Attach and Detach switch between following a hand joint and obeying physics, and
 * m_characterRenderer tells which of the two holds. Each tick copies the position of a thrown
 * weapon from the logic, advances the removal timer and plays a swing sound that is due. Hits
 * arrive through PlayAttackEffect, which chooses between the effects of a block and those of a
 * wound.
 */
#include "client/presentation/weapons/WeaponRenderer.h"

#include "app/sound/SoundManager.h"
#include "app/utils/Utils.h"
#include "base/Describe.h"
#include "client/presentation/battle/BattleRenderer.h"
#include "client/presentation/characters/CharacterQuality.h"
#include "client/presentation/characters/CharacterRendererHuman.h"
#include "client/presentation/characters/CharactersRenderer.h"
#include "client/presentation/utils/ShaderUtils.h"
#include "client/presentation/weapons/WeaponLooks.h"
#include "client/presentation/weapons/WeaponsRenderer.h"
#include "engine/render/Terrain.h"
#include "engine/routine/Time.h"
#include "engine/scene/Layers.h"
#include "engine/template/Instantiate.h"
#include "game/battle/IMainManager.h"
#include "game/battle/combat/ThrowingInfo.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/battle/world/Drakar.h"
#include "game/characters/animation/HitReactions.h"

DESCRIBE(WeaponSoundSettings::SwingSound, Animation, SwingSoundFrame, SwingSoundItem)
DESCRIBE(WeaponSoundSettings, Base<engine::Asset>, _hitSound, _defaultSwingSounds, _customSwingSounds)
DESCRIBE(WeaponRenderer::ViewTypeSettings, ViewType, LocalPosition, LocalRotation)
DESCRIBE(WeaponRenderer, Base<RendererObject>, m_effectTags, m_blinkColor, m_blinkTime, m_blockEffect, m_hitSound,
         m_swingSound, _weaponSoundSettings, m_friendlyTeamColor, m_enemyTeamColor, m_weaponMaterial,
         m_viewTypeSettings)
DESCRIBE(WeaponRendererSword, Base<WeaponRenderer>)
DESCRIBE(WeaponRendererSpear, Base<WeaponRenderer>)
DESCRIBE(WeaponRendererShield, Base<WeaponRenderer>)
DESCRIBE(WeaponRendererAxe, Base<WeaponRenderer>)
DESCRIBE(WeaponRendererPitchfork, Base<WeaponRenderer>)

const WeaponSoundSettings::SwingSound* WeaponSoundSettings::FindSwingSound(std::string_view task) const {
    // The first entry with this task name wins. The result points into the list, so it is valid
    // only as long as the list doesn't change.
    const auto found = std::ranges::find(_customSwingSounds, task, &SwingSound::Animation);
    return found == _customSwingSounds.end() ? nullptr : &*found;
}

// ---- Lifetime

void WeaponRenderer::Init(::Weapon& weapon) {
    m_weapon = base::Ref(&weapon);
    m_subscriptions.Add(weapon.EventStartAttack, Method<&WeaponRenderer::OnStartAttack>(this));
    // The colour depends on the local player's team, so it is worked out again when the session
    // info changes.
    m_subscriptions.Add(GameProgram().Session()->EventLocalSessionInfoChanged,
                        Method<&WeaponRenderer::UpdateWeaponColor>(this));
    m_rigidbody = GetObject().Get<engine::Body>();
    m_collider = GetObject().GetAll<engine::Collider>();
    m_colliders = {GetObject().FindInChildren("collider")};
    GetObject().SetLayer(engine::Layers::Number("Ragdoll"));
    // The weapon starts as if it were carried: physics doesn't move it and it collides with
    // nothing until Detach or SetDetachedPhysics says otherwise.
    m_rigidbody->SetKinematic(true);
    SetEnableColliders(false);
    m_blockEffect.TryInit();
    if (_weaponSoundSettings) m_hitSound = _weaponSoundSettings->HitSound();
}

void WeaponRenderer::DeInit() {
    // Events must stop before m_weapon becomes null, and effects on the object must stop before
    // the object is destroyed.
    m_subscriptions.Clear();
    m_blockEffect.TryDeInit();
    if (EffectManager::Inited()) EffectManager::Instance().StopAllChildEffects(GetObject());
    m_weapon = nullptr;
    engine::Destroy(GetObject());
}

void WeaponRenderer::Tick() {
    ProcessThrowing();
    // When the final view is shown, weapons that nobody carries are hidden, both on the ground and
    // in flight.
    if (!m_characterRenderer && CharactersRenderer::Instance()->FinalView().IsShown()) GetObject().SetActive(false);
    TickDestruction();
    TickSwingSound();
}

void WeaponRenderer::TickDestruction() {
    // A negative time means that no removal is under way. Otherwise the time counts up from 0 and
    // must exceed the limit. With a limit of 2 s and frames of 0.5 s, five ticks bring it to 2.5,
    // and the sixth sets ReadyForDestroy.
    if (m_timeForDestroy < 0) return;
    if (m_timeForDestroy > GetWeaponRendererDeadTime()) {
        m_timeForDestroy = -1;
        ReadyForDestroy = true;
    } else {
        m_timeForDestroy += engine::Time::FrameTime();
    }
}

void WeaponRenderer::PrepareWeaponRendererForDestroy() {
    // Without a dead time the weapon is ready at once, and -1 keeps TickDestruction from counting.
    // Otherwise 0 starts the count.
    ReadyForDestroy = GetWeaponRendererDeadTime() <= 0;
    m_timeForDestroy = ReadyForDestroy ? -1 : 0;
}

float WeaponRenderer::GetWeaponRendererDeadTime() const { return CharacterQuality().WeaponDeadTime; }

void WeaponRenderer::ProcessThrowing() {
    constexpr float TumbleSpeed = 20; // degrees per frame
    // The flight is computed by the logic; here the object only follows it. Both checks are
    // needed, because the target is read from ThrowingInfo.
    if (!m_weapon->Throwing() || !m_weapon->ThrowingInfo) return;
    engine::SceneObject& object = GetObject();
    object.SetPosition(m_weapon->Position());
    const Vector3f targetPosition = m_weapon->ThrowingInfo->TargetPosition();
    // A torch turns to its target only once in each flight, which sets m_flag. Then it tumbles.
    if (!m_weapon->IsTorch() || !std::exchange(m_flag, true)) object.LookAt(targetPosition);
    // Another LookAt would undo the tumbling, which is why the torch aims only once. At 20 degrees
    // a full turn takes 18 ticks.
    if (m_weapon->IsTorch()) object.Turn({TumbleSpeed, 0, 0});
}

// ---- Carried and dropped

/// The hero with its equipment, as it is stored in the player's ship. Null for characters that don't come from a ship.
static const ZR_Core::World::DrakarCharacter* EquippedHero(const Character& character) {
    const auto ship = GameProgram().BattleController()->DrakarManager->GetDrakarByCharacterDBID(character.DBID);
    return ship ? &ship->GetCharacter(character.DBID) : nullptr;
}

// Needs m_characterRenderer, so Attach sets that first. Throwable weapons, and those of characters
// without a ship, keep the mesh of their template.
void WeaponRenderer::ShowLook() const {
    const auto* const hero = EquippedHero(m_characterRenderer->Character());
    if (!hero || !Renderer() || m_weapon->IsThrowable()) return;
    const bool isRight = m_weapon->IsRightHand();
    WeaponLooks::Show(*Renderer(), m_weapon->CharacterViewType, isRight,
                      WeaponLooks::GetItemLook(isRight ? hero->RightWeapon : hero->LeftWeapon));
}

void WeaponRenderer::Attach(CharacterRenderer& characterRenderer) {
    m_characterRenderer = characterRenderer;
    ShowLook();
    // Lets a torch aim again in its next flight.
    m_flag = false;
    // A hidden weapon isn't put into the hand, and is switched off below.
    if (!m_weapon->IsHiden()) AttachToTag();
    // In the hand the joint moves the weapon. These two lines undo the physics that Detach or
    // SetDetachedPhysics may have left on.
    m_rigidbody->SetKinematic(true);
    SetEnableColliders(false);
    GetObject().SetActive(!m_weapon->IsHiden());
    // The weapon takes over the character's fade, so that both are equally visible. Detach resets
    // it.
    if (Renderer()) characterRenderer.Fade(*Renderer());
    UpdateWeaponColor();
}

void WeaponRenderer::AttachToTag() {
    engine::SceneObject& object = GetObject();
    const auto hand = m_characterRenderer->RootBone->FindInChildren(WeaponLooks::HandOf(m_weapon->IsRightHand()));
    object.Attach(hand);
    // Scale, position and rotation are relative to the joint from here on, so they are set after
    // the object has its new parent.
    object.SetLocalScale({1, 1, 1});
    const auto settings =
        std::ranges::find(m_viewTypeSettings, m_characterRenderer->Character().ViewType, &ViewTypeSettings::ViewType);
    // Character types without an entry keep the placement that they have at this point.
    if (settings == m_viewTypeSettings.end()) return;
    object.SetLocalPosition(settings->LocalPosition);
    object.SetLocalEulerAngles(settings->LocalRotation);
}

void WeaponRenderer::Detach() {
    // A second call does nothing, as the first one clears m_characterRenderer. The rest of the
    // method works with the local copy.
    if (!m_characterRenderer) return;
    const auto character = std::exchange(m_characterRenderer, nullptr);
    if (Renderer()) RendererUtils::Fade(*Renderer(), 1);
    // A thrown weapon stays kinematic and without colliders, because ProcessThrowing sets its
    // position in each tick and physics would compete with that.
    if (!m_weapon->Throwing()) {
        m_rigidbody->SetKinematic(false);
        SetEnableColliders(true);
        // Without this, shields would stay on their edges.
        m_rigidbody->SetAngularVelocity(GetObject().Rotation() * Vector3f(2, 2, 2));
    }
    // A living character that loses a sword or shield has put it away, so it disappears. The
    // weapon of a dead one stays visible and falls, and so does a throwable one.
    const bool isTakenAway = character->Character().Alive && !m_weapon->IsThrowable();
    // Javelins stay visible, even if the character isn't.
    const bool isUnseen = !character->IsRenderVisible() && !m_weapon->IsJavelin();
    if (isTakenAway || isUnseen) GetObject().SetActive(false);
    // Otherwise the weapon would go on moving with the hand. WeaponsRenderer gives dropped weapons
    // their new parent.
    GetObject().SetParent(nullptr);
}

void WeaponRenderer::SetDetachedPhysics(bool isStuck) {
    // A stuck weapon is held in place: no gravity, no collisions, no movement by physics. IsStuck
    // also keeps WeaponsRenderer from giving it another parent when it is dropped.
    m_isStuck = isStuck;
    m_rigidbody->SetKinematic(isStuck);
    m_rigidbody->SetGravity(!isStuck);
    SetEnableColliders(!isStuck);
}

void WeaponRenderer::SetEnableColliders(bool isEnabled) {
    constexpr float FarBelow = -10000;
    constexpr float Clearance = 0.5f; // minimum height, so that the weapon never starts inside the ground
    for (const auto& collider : m_collider) {
        const Vector3f position = GetObject().Position();
        // Null while switching off, or where there is no terrain; then the weapon isn't moved.
        if (const auto* const ground = isEnabled ? engine::Terrain::Active() : nullptr) {
            // The point of the box that is nearest to a place far below is on its underside.
            const Vector3f lowest = collider->Box().ClosestPoint({position.X, FarBelow, position.Z});
            // With the ground at 10 and the lowest point at 9.8, the rise is 0.7 and the point
            // ends at 10.5. A lowest point at 10.6 gives -0.1, so the weapon stays where it is.
            const float rise = ground->HeightAt(lowest) - lowest.Y + Clearance;
            if (rise > 0) GetObject().SetPosition(position + Vector3f(0, rise, 0));
        }
        // Switched on only after the lift, or physics would start with the collider in the ground.
        collider->SetOn(isEnabled);
    }
}

// ---- Sounds and effects

void WeaponRenderer::OnStartAttack(::Weapon& weapon) {
    // A sound that still waits from the previous attack must not play in this one.
    m_swingSoundFrame.reset();
    if (weapon.IsAbilityAttack() || !weapon.CurTask()) return;
    const auto* const human = dynamic_cast<CharacterRendererHuman*>(m_characterRenderer.Get());
    // The first override of a human carrier replaces the weapon's own settings, for custom and
    // default sounds alike.
    const auto sounds =
        human && !human->WeaponSoundOverrides.empty() ? human->WeaponSoundOverrides[0] : _weaponSoundSettings;
    // A sound made for this task waits for its moment in TickSwingSound. The default sound plays
    // at once.
    if (const auto* const swing = sounds ? sounds->FindSwingSound(weapon.CurTask()->GetName()) : nullptr) {
        _currentSwingSound = swing->SwingSoundItem;
        m_swingSoundFrame = swing->SwingSoundFrame;
    } else {
        _currentSwingSound = sounds ? sounds->DefaultSwingSounds() : m_swingSound;
        _currentSwingSound.TryPlay(*this, GetObject(), /*followTransform*/ true);
    }
}

void WeaponRenderer::TickSwingSound() {
    const auto task = m_weapon->CurTask();
    if (!m_swingSoundFrame || !m_characterRenderer || !task || task->IsFinished() ||
        !m_characterRenderer->Character().IsRegistered())
        return;
    // With a frame of 0.4, nothing plays at 0.38 of the task, and the sound starts in the first
    // tick at 0.4 or later.
    if (task->NormalizedTime() < *m_swingSoundFrame) return;
    // Clearing the frame makes the sound play only once per attack.
    m_swingSoundFrame.reset();
    _currentSwingSound.TryPlay(*this, GetObject(), /*followTransform*/ true);
}

GraphicEffect::Tag WeaponRenderer::AttackTagSelector(const BXList<GraphicEffect::Tag>& tags) const {
    return ::Utils::GetBestEffectPoint(GetObject(), tags);
}

/// A character only cries out at the hit that leaves it little health, so that players hear who is in danger.
static bool CriesOut(const CharacterHuman& victim, const PunchInfo& punch) {
    constexpr float LowHealth = 0.35f; // fraction of the full health
    const auto& health = *victim.HealthController;
    const float remaining = health.CurrentHealth(), limit = health.MaxHealth() * LowHealth;
    // The damage is already taken off, so adding it gives the health before the hit. With a full
    // health of 100 the limit is 35: a hit of 10 that leaves 30 started from 40 and causes a cry,
    // but the next one, from 30 to 20, doesn't. A deadly hit leaves 0 and stays silent.
    return remaining > 0 && remaining <= limit && remaining + punch.m_damageDone > limit;
}

void WeaponRenderer::PlayAttackEffect(const PunchInfo& punch, CharacterRenderer& victim) {
    // A task ID of -1 marks a thrown weapon, which has no attack to look up.
    const bool isThrown = punch.m_attackTaskId == -1;
    const auto attack =
        punch.m_enemy && !isThrown ? punch.m_enemy->AttacksInfo().GetInfo(punch.m_attackTaskId) : nullptr;
    // The hit cuts the sound of the swing short.
    _currentSwingSound.Stop();
    CharacterHuman& character = victim.Character();
    // A block ends here, without blood, cry or hit sound.
    if (punch.m_beBlocked) {
        m_blockEffect.TryPlayEffect();
        // The left hand blocks if it holds something, otherwise the right one. The sound depends
        // on the materials of both weapons.
        const auto shield = character.LeftWeapon ? character.LeftWeapon : character.RightWeapon;
        const auto renderer = shield ? BattleRenderer::Instance().WeaponsRenderer->GetRenderer(*shield) : nullptr;
        if (renderer)
            SoundManager::Instance().PlayBlockSound(renderer->WeaponMaterial(), m_weaponMaterial,
                                                    renderer->GetObject());
        return;
    }
    // Number means that the attack has no effects.
    if (!isThrown && (!attack || attack->m_graphicEffectName == AttackGraphicEffectType::Number)) return;
    // Thrown weapons skip this effect, but go on to the decals and sounds below.
    if (attack && BattleRenderer::BloodEnabled()) {
        // The effect belongs to the victim; the callback lets it pick the tag that is nearest to
        // this weapon.
        if (GraphicEffect* const effect = victim.GetAttackEffect(attack->m_graphicEffectName))
            effect->TryPlayEffect([this](const auto& tags) { return AttackTagSelector(tags); });
    }
    DecalManager& decals = BattleRenderer::Instance().DecalManager;
    // Hits that can't be blocked, or that cut off a part, leave more blood.
    if (punch.m_type == PunchType::NotLockable || punch.m_partCutoff != CharacterPart::None)
        decals.CreateStrongBlood(victim.GetObject());
    else
        decals.CreateWeakBlood(victim.GetObject());
    if (CriesOut(character, punch)) victim.TakeHitSound().TryPlay(victim, victim.GetObject());
    m_hitSound.TryPlay(*this, GetObject());
}

/// Gives the weapon the colour of its owner's team, or of its owner's body if the owner is an NPC in a team. The
/// weapons of neutral characters, such as all current NPCs, keep their own colour.
void WeaponRenderer::UpdateWeaponColor() {
    // Also called by session events and after a blink, when nobody may be carrying the weapon. It
    // then keeps its last colour.
    if (!m_weapon || !m_characterRenderer || !Renderer() || !m_weapon->GetOwner()) return;
    const CharacterHuman& owner = *m_weapon->GetOwner();
    const engine::Material* const material = Renderer()->FirstMaterial();
    // Materials without a team colour have nothing to set.
    if (!material || !material->HasProperty(ShaderUtils::TeamColorID) || owner.TeamUID() == TeamType::Neutral) return;
    // A host sees Team1 as the friendly side; a client uses the team of its own player.
    const TeamType localTeam =
        GameProgram().IsHost() ? TeamType::Team1 : GameProgram().Session()->GetLocalPlayerSessionInfo().TeamUID;
    engine::Color color = owner.TeamUID() == localTeam ? m_friendlyTeamColor : m_enemyTeamColor;
    // If the body has no team colour of its own in its block, the colour chosen above stays.
    if (owner.IsNPC() && m_characterRenderer->Renderer())
        if (const auto* body = m_characterRenderer->Renderer()->Block().Find<engine::Color>(ShaderUtils::TeamColorID))
            color = *body;
    RendererUtils::SetColor(*Renderer(), ShaderUtils::TeamColorID, color);
}
