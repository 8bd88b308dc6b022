/*
 * Moves a battle character, decides which inputs and targets it accepts, and carries hits through
 * to its death. Transforms are read through caches that the setters invalidate, and a hit flows
 * from OnTakeHit through the shields to the health controller, with OnDead as a separate later
 * step. Other systems learn of changes through events, so the order in which state is written and
 * events are raised matters. The rest creates the character's initial effects and keeps
 * size-limited health logs.
 */
#include "game/characters/Character.h"

#include "base/Errors.h"
#include "base/Format.h"
#include "core/diagnostics/Assert.h"
#include "core/math/Rotation.h"
#include "game/battle/IMainManager.h"
#include "game/battle/combat/Weapon.h"
#include "game/battle/loot/LootController.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/battle/world/Drakar.h"
#include "game/battle/world/Fires.h"
#include "game/battle/world/Keys.h"
#include "game/characters/CharacterHelper.h"
#include "game/characters/CharacterManager.h"
#include "game/data/balance/Characters.h"
#include "game/data/records/AccountRecords.h"
#include "game/data/util/TypeNames.h"
#include "game/effects/CharacterEffectManager.h"
#include "logging/Logger.h"

using BX::Core::Logger;

namespace {

/// The maximum size of a health log. Only its end is kept.
constexpr size_t CallstacksLimit = 256 * 1024;
// The oldest bytes go first: a log of 262,100 bytes that gets 100 more loses its first 56 to stay
// at 262,144. The cut can fall in the middle of a line.
void AppendLimited(std::string& log, const std::string& text) {
    log += text;
    if (log.size() > CallstacksLimit) log.erase(0, log.size() - CallstacksLimit);
}

}

Character::Character() : m_comboController(base::Make<CharacterComboController>()) {}
Character::~Character() = default;

std::string Character::GetTemplateName(CharacterViewType viewType) {
    return (ZR_Core::Enums::IsNPC(viewType) ? "character_npc_" : "character_") +
           ZR_Core::Utils::ToLowerInvariantWithUnderscores(base::EnumText(viewType));
}

// Without a session, as for NPCs, the account is 0 and the team is Neutral, so callers needn't
// check SessionInfo first.
int32_t Character::AccountID() const { return SessionInfo ? SessionInfo->AccountID : 0; }
TeamType Character::TeamUID() const { return SessionInfo ? SessionInfo->TeamUID : TeamType::Neutral; }
bool Character::IsBotAccountCharacter() const { return ZR_Core::IsBotAccount(AccountID()); }

// ---- Position

Vector3f Character::GetPosition() const {
    // Filled on the first read and then reused, so code that moves the controller directly must
    // also clear IsValid, or readers keep getting the old place.
    if (!m_positionCache.IsValid) m_positionCache = {true, CharacterController->Position()};
    return m_positionCache.Value;
}

Quaternion Character::GetRotation() const {
    if (!m_rotationCache.IsValid) m_rotationCache = {true, CharacterController->Rotation()};
    return m_rotationCache.Value;
}

Vector3f Character::GetDirection() const {
    if (!m_directionCache.IsValid) m_directionCache = {true, CharacterController->forward()};
    return m_directionCache.Value;
}

void Character::SetPosition(Vector3f value) {
    CharacterController->SetPosition(value);
    // Both host positions follow, so HostPosition() agrees with the new place until
    // SetHostPosition supplies another.
    m_hostPosition = HostPositionBlended = value;
    m_positionCache.IsValid = false;
}

/// Direction() is cached during a tick, so TargetDirection may get the direction from before the rotation. The same
/// happens in Rotate.
void Character::SetRotation(Quaternion value) {
    CharacterController->SetRotation(value);
    TargetDirection = Direction();
    m_rotationCache.IsValid = false;
}

void Character::SetDirection(Vector3f value) {
    SetRotation(Quaternion::LookRotation(value));
    m_directionCache.IsValid = false;
}

void Character::Move(Vector3f movement) {
    CharacterController->Move(movement);
    // The agent gets the position read back from the controller, not the requested movement, so it
    // follows to where the controller really ended up.
    NavMeshAgent->SetNextPosition(CharacterController->Position());
    m_positionCache.IsValid = false;
}

void Character::Rotate(float angleY) {
    CharacterController->SetRotation(CharacterController->Rotation() * Quaternion::AngleAxis(angleY, Vector3f::up));
    m_rotationCache.IsValid = false;
    TargetDirection = Direction();
}

// Turns by a share of the remaining angle that grows as the angle shrinks. With a DeltaTime of
// 0.02 and a speed of 10, 90 degrees give a step of about 0.40, a turn of roughly 36 degrees; 10
// degrees give 2.02, which finishes the turn at once.
float Character::RotateToTargetDir(float speed) {
    const Vector3f forward = GetRotation() * Vector3f::forward;
    // Equal directions leave nothing to turn and would make the angle zero in the division below.
    if (forward == TargetDirection) return 0;
    float angle = Vector3f::Angle(forward, TargetDirection);
    if (!m_isTurning) {
        // The minimum angle only guards the start of a turn. Once m_isTurning is set, the turn
        // goes on below that angle until a step reaches 1, so the character doesn't stop just
        // short of its target direction.
        if (angle <= m_minAngleForRotateToTargetDir) return 0;
        m_isTurning = true;
    }
    const float step = (angle * 0.01f + 100 / angle) * TimeManager::DeltaTime * speed;
    if (step < 1) {
        CharacterController->SetRotation(Quaternion::LookRotation(BX::Core::Slerp(forward, TargetDirection, step)));
        angle *= step;
    } else {
        // A step of 1 or more would overshoot, so the character takes the exact direction, and the
        // next turn has to pass the minimum angle again.
        CharacterController->SetRotation(Quaternion::LookRotation(TargetDirection));
        m_isTurning = false;
    }
    m_rotationCache.IsValid = false;
    // Never negative for horizontal directions, because their Y is 0.
    return forward.X * TargetDirection.Y - TargetDirection.X * forward.Y > 0 ? -angle : angle;
}

void Character::Teleport(Vector3f position, Quaternion rotation) {
    // The controller stays disabled until the position, the rotation and the navigation agent all
    // agree on the new place.
    CharacterController->SetEnabled(false);
    SetPosition(position);
    SetRotation(rotation);
    // SetRotation may have taken this from the cached old direction. Deriving it from the new
    // rotation keeps the character from turning back after the teleport.
    TargetDirection = rotation * Vector3f::forward;
    NavMeshAgent->Warp(position);
    CharacterController->SetEnabled(true);
}

void Character::Relocate(Vector3f position) {
    SetPosition(position);
    NavMeshAgent->Warp(position);
}

Vector3f Character::HitPosition() const { return CharacterController->GetPositionByTag(CharacterTags::Target); }
Vector3f Character::TagDetected() const { return CharacterController->GetPositionByTag(CharacterTags::Detected); }
Vector3f Character::DropLootPosition() const { return CharacterController->GetPositionByTag(CharacterTags::LootDrop); }

void Character::SetActive(bool value) {
    // The exchange stores the new value and yields the old one, so setting the same value again
    // raises no event.
    if (std::exchange(m_active, value) == value) return;
    CharacterController->SetSceneObjectActiveSelf(value);
    EventActivated.SafeInvoke(*this, value);
}

void Character::SetRenderVisible(bool value) {
    if (std::exchange(m_renderVisible, value) == value) return;
    // Hiding starts the blended host position at the last displayed place. With remote battle
    // logic, showing the character moves it to where the blend has got to, because Position()
    // wasn't kept up to date meanwhile.
    if (m_registered) {
        if (!value)
            HostPositionBlended = Position();
        else if (GameProgram().IsRemoteBattleLogic())
            SetPosition(HostPositionBlended);
    }
    EventRenderVisibleChanged.SafeInvoke(*this);
}

void Character::SetDetected(TeamType value) {
    if (std::exchange(m_detected, value) != value) EventDetectedChanged.SafeInvoke(*this);
}

void Character::ModifyInvisibilityState(::InvisibilityState state, InvisibilityChangeReason reason) {
    const auto old = std::exchange(m_invisibilityState, state);
    if (old != state) EventInvisibilityStateChanged.SafeInvoke(old, state, reason);
}

// ---- Target

void Character::SetTarget(base::Ref<ITarget> value) {
    // Target() returns a reference, so the old target is copied before the provider changes. The
    // copy also keeps it available for the event.
    const base::Ref<ITarget> old = Target();
    LastTargetId = old ? old->UID() : NoUID;
    m_opponentProvider->SetTarget(value);
    EventChangeTarget.SafeInvoke(*this, old, value);
}

// Zero means that no point is set. In that case a target must exist, because it is dereferenced
// unchecked.
Vector3f Character::GetTargetPos() const { return TargetPoint != Vector3f::zero ? TargetPoint : Target()->Position(); }

bool Character::HasTorch() const {
    const auto weapon = MainWeapon();
    return weapon && weapon->IsTorch();
}

// A character that is robbing doesn't count as valid even though it is alive, so IsCanAttack
// rejects it as a target.
bool Character::IsValid() const { return m_enableTick && !NeedDeregister && m_active && Alive && !StateIsRobbing(); }

std::string Character::ToString() const { return "CharacterHuman_" + base::ToText(m_uid); }

bool Character::IsCanAttack(base::Ptr<const ITarget> target) const {
    if (!target || !target->IsValid()) return false;
    switch (target->TargetType()) {
    case ::TargetType::Character:
        return !CharacterHelper::CharactersAreAlly(*this, dynamic_cast<const Character&>(*target));
    case ::TargetType::InteractivObject:
    case ::TargetType::Target:
    case ::TargetType::RobBuilding: return false;
    case ::TargetType::Drakar: return target->IsInteractableBy(*this);
    // Target types not listed above can be attacked, so a new type that must not be needs its own
    // case.
    default: return true;
    }
}

bool Character::CanSetState(CharacterAction action, float value) const {
    return CanSetStateForTarget(action, value, Target());
}

// Checks run from the strongest rule to the most specific: effects first, then the free pass for
// held inputs, then the current actions, and last the conditions for interacting.
bool Character::CanSetStateForTarget(CharacterAction action, float value, base::Ptr<const ITarget> target) const {
    const bool isHeld = CharacterStateControllerHuman::IsLoopAction(action);
    // Effects that restrict the input still accept held inputs, such as movement, unless they reject those, too.
    for (const auto& effect : CharacterEffects) {
        const auto* allower = effect->As<ICharacterEffectStateAllower>();
        bool rejectsHeld = false;
        // The first effect that refuses the input decides the result, and later effects aren't
        // asked. A refused held input still passes unless that effect sets rejectsHeld; a refused
        // single input never does.
        if (allower && !allower->IsStateAllowed(action, value, rejectsHeld)) return isHeld && !rejectsHeld;
    }
    // Held inputs skip everything below, so they are accepted even while the character robs or
    // interacts.
    if (isHeld) return true;
    if (action == CharacterAction::ThrowingAutomatic) { // throws a torch
        // A value of 0 needs no torch, but the next check still refuses it during a throw.
        if (value != 0 && !HasTorch()) return false;
        if (StateIsThrowing()) return false;
    }
    // During an interaction, DropFire and inputs with value 0 get past this line. Robbing, checked
    // next, stops them as well.
    if (action != CharacterAction::DropFire && value != 0 && StateIsInteracting()) return false;
    if (StateIsRobbing()) return false;
    if (action != CharacterAction::Interact) return true;
    if (IsAnimatedAbilityAnimate()) return false;
    // The cast gives null for a missing target and for one that isn't a fireplace, so both are
    // accepted here.
    return !dynamic_cast<const Fireplace*>(target.Get()) || IsFireplaceInteractionAllowed();
}

// ---- Hits, shields and death

void Character::DetachWeapon(base::Ptr<Weapon>) { BX::Core::Assert::Throw(""); } // CharacterHuman overrides it

// Applies a punch whose amounts are already worked out: shields first, then health. Running out of
// health only raises EventMpDead here; Alive stays true until OnDead is called.
void Character::OnTakeHit() {
    Punchable::OnTakeHit();
    PunchInfo& punch = ReceivePunch;
    const auto enemy = punch.m_enemy;
    // The punch brings both numbers: if 30 of 50 points were absorbed, the change is -30 and the
    // remaining amount 20.
    if (punch.m_absorbedAmount > 0) ModifyAbsorb(-punch.m_absorbedAmount, punch.m_remainingAbsorbAmount);
    // Remembered because Alive may change while the handlers below run, and the killing punch must
    // still be reported to both sides.
    const bool wasAlive = Alive;
    if (wasAlive) {
        if (enemy && IsRequireRotateToEnemy(punch)) {
            Vector3f towards = enemy->Position() - Position();
            // Without the height difference, the character stays upright when the enemy stands
            // higher or lower.
            towards.Y = 0;
            SetDirection(towards.normalized());
        }
        if (punch.m_damageDone > 0) {
            HealthController->DecreaseHealth(punch.m_damageDone, &punch);
            if (HealthController->IsDead()) EventMpDead.SafeInvoke(*this, punch);
        }
    }
    EventDefenseTriggered.SafeInvoke(*this);
    if (enemy && wasAlive) {
        enemy->EventCharacterPunch.SafeInvoke(*enemy, *this, punch);
        EventCharacterPunched.SafeInvoke(*this, *enemy, punch);
    }
}

void Character::OnDead(const PunchInfo& punch) {
    // Cleared before any event, so handlers already see the character as dead. The killer's event
    // comes first, then the victim's, and the manager's last.
    Alive = false;
    if (punch.m_enemy) {
        punch.m_enemy->EventCharacterKill.SafeInvoke(*punch.m_enemy, *this, punch);
        EventCharacterKilled.SafeInvoke(*this, *punch.m_enemy, punch);
    }
    // NPCs have no session, so SessionInfo may only be dereferenced inside this branch.
    if (!IsNPC()) {
        SessionInfo->CurrentGameState = SessionInfo::GameState::Equip;
        if (const auto drakar = Battle().DrakarManager->GetCharacterDrakar(*this))
            drakar->GetCharacter(DBID).SetState(DrakarCharacterState::Dead);
    }
    EventDead.SafeInvoke(*this, punch);
    Battle().CharacterManager->EventCharacterDead.SafeInvoke(*this, punch);
}

// Adds up what the unfinished protective effects can still absorb. If Absorb is 50 and two shields
// hold 30 and 40, it becomes 70 and the event reports a change of +20. Without sync, the value
// changes silently.
void Character::RecalculateAbsorb(bool sync) {
    float sum = 0;
    for (const auto& effect : CharacterEffects)
        if (const auto* shield = effect->As<ICharacterEffectAbsorbDamage>(); shield && !effect->Finished())
            sum += shield->CurrentAbsorb();
    // Rounding differences end here, so they neither alter Absorb nor raise an event.
    if (Mathf::IsNear(sum, Absorb)) return;
    const float delta = sum - std::exchange(Absorb, sum);
    if (sync) EventMPAbsorbChanged.SafeInvoke(*this, delta, sum);
}

// The final amount is taken as given; deltaAmount is only passed on to the event and isn't checked
// against it.
void Character::ModifyAbsorb(float deltaAmount, float finalAmount) {
    Absorb = finalAmount;
    EventAbsorbChanged.SafeInvoke(*this, deltaAmount, finalAmount);
}

// ---- Initial effects

namespace {

// The character is both owner and target of the effect. Glyphs are described by type and level and
// have no description, while passive abilities and cards bring their own and pass -1 as level.
void AddEffect(const Character& character, CharacterEffectCategory category, CharacterEffectType type, int32_t level,
               base::Ref<EffectBalanceDesc> desc) {
    const auto activate = base::Make<ZR_Core::EffectActivateDesc>();
    activate->ManualCategory = category;
    activate->EffectType = type;
    activate->EffectLevel = level;
    if (desc) activate->SetDirectBalanceDesc(std::move(desc));
    activate->OwnerUID = activate->TargetUID = character.UID();
    activate->OwnerAccountID = character.AccountID();
    activate->ActivateTime = TimeManager::BattleHostTime();
    Battle().CharacterEffectManager->Create(*activate);
}

}

void Character::AddPassiveEffect(const ZR_Core::InventoryItemInfo& item) {
    // Slots holding NoEffect are empty and create nothing.
    for (const auto& slot : item.GlyphSlots)
        if (slot->GlyphType != NoEffect)
            AddEffect(*this, CharacterEffectCategory::SpellGlyph, slot->GlyphType, slot->Level, /*desc*/ nullptr);
}

void Character::AddPassiveEffect(const ZR_Core::PassiveAbilityDesc& desc) {
    AddEffect(*this, CharacterEffectCategory::PassiveAbility, desc.Type(), /*level*/ -1, desc.EffectDesc);
}

void Character::AddCardEffect(base::Ref<EffectBalanceDesc> desc) {
    AddEffect(*this, CharacterEffectCategory::Card, NoEffect, /*level*/ -1, std::move(desc));
}

// The first matching effect wins, and `score` changes only then. A ratio of 0.5 turns 15 into 7,
// because the fraction is cut off. The character's own account never counts as a helper.
base::Ptr<CharacterHuman> Character::MayAssistTarget(int32_t accountId, int32_t& score) const {
    for (const auto& effect : CharacterEffects) {
        const auto* assist = effect->As<ICharacterEffectAssistOwner>();
        const auto owner = effect->Owner();
        if (!assist || !owner || owner->AccountID() != accountId || accountId == AccountID()) continue;
        score = static_cast<int32_t>(assist->ScoreRatio() * static_cast<float>(score));
        return owner;
    }
    return nullptr;
}

// ---- Gates and soul changes

void Character::OpenGate(KeyGate& gate) {
    // If no key fits, the gate stays shut and no event is raised.
    for (const auto& key : Battle().LootController->GetCollectedKeys(AccountID()))
        if (gate.CanOpenByKey(*key)) {
            gate.Open(*key);
            EventKeyGateOpened.SafeInvoke(*this, *key, gate);
            return;
        }
}

void Character::ChangeSoul(::SessionInfo& info, bool previousWasAlive) {
    SessionInfo = &info;
    // Held across the switch, because the target belongs to the provider that
    // ChooseOpponentProvider may replace.
    const base::Ref<ITarget> target = Target();
    ChooseOpponentProvider();
    // Set on the provider directly rather than through SetTarget, so LastTargetId is kept and
    // EventChangeTarget isn't raised for an unchanged target.
    m_opponentProvider->SetTarget(target);
    EventChangeSoul.SafeInvoke(*this, previousWasAlive);
}

// ---- Logging

/// The misplaced quotes belong to the fixed format of these lines.
void Character::Log(const std::string& message) const {
    if (IsPlayer()) Logger::Log(base::Format("{0} {1}'. '{2}", "CharacterHuman", Name, message));
}

void Character::OnLoggingHealthCallstacks(Character& owner, const CharacterHealthController::HealthLogInfo& info) {
    if (!NeedLoggingHealthCallstacks) return;
    // The many decimals make tiny differences between logged health values visible.
    constexpr std::string_view Digits = "0.000000000000000000000000";
    const auto text = [&](float value) { return base::ToText(value, Digits); };
    // The exception is never thrown; it is created only for the text of its call stack.
    AppendLimited(m_healthCallstacksClient,
                  base::ToText(TimeManager::BattleHostTime()) + ". " + owner.ToString() +
                      ". CurrentHealth=" + text(info.CurrentHealth) + "; MaxHealth=" + text(info.MaxHealth) +
                      "; InitialDelta=" + text(info.InitialDelta) + "; CalculatedDelta=" + text(info.CalculatedDelta) +
                      "\r\n" + base::Exception("").StackText());
}

// Host entries have their own log, so a flood of client entries can't push them out.
void Character::LogHealthCallstacksBattleHost(const std::string& text) {
    if (NeedLoggingHealthCallstacks) AppendLimited(m_healthCallstacksHost, text + "\r\n");
}

std::string Character::GetLoggingCallstacks() const {
    if (!NeedLoggingHealthCallstacks) return {};
    // An empty log is named as such, which tells it apart from disabled logging, where the whole
    // result is an empty string.
    const auto orEmpty = [](const std::string& log) { return log.empty() ? "<empty>" : log; };
    return "BHCallstacks: " + orEmpty(m_healthCallstacksHost) +
           "\r\n\r\nClientCallstacks: " + orEmpty(m_healthCallstacksClient);
}
