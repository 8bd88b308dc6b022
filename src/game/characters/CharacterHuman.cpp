/*
 * Runs a human character from spawn to removal: it sets up abilities and effects, advances the
 * character each tick, processes hits and stuns, and answers what the character is doing. Init
 * fills the character from respawn data and DeInit takes it apart again. In between, Tick drives
 * the base class, health, idle animations, state controller and locomotion in a fixed order. An
 * incoming punch is first adjusted by OnBeforeCallEventMPTakeHit, while OnTakeHit works on the
 * stored ReceivePunch. Many changes are only proposed through events, which a single listener
 * receives after SetListener. The state queries mostly read the locomotion's shared State object.
 */
#include "game/characters/CharacterHuman.h"

#include "base/Json.h"
#include "core/utils/RandomUtils.h"
#include "game/balance/BalanceManager.h"
#include "game/battle/IMainManager.h"
#include "game/battle/score/CharacterLogController.h"
#include "game/battle/session/AccountGameplayInfo.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/battle/world/Drakar.h"
#include "game/battle/world/Grail.h"
#include "game/characters/CharacterManager.h"
#include "game/characters/TargetTerrain.h"
#include "game/characters/animation/HitProcessingRuleSet.h"
#include "game/effects/fatality/Fatality.h"
#include "game/effects/fatality/FatalityController.h"
#include "logging/Logger.h"

using ZR_Core::Managers::BalanceManager;

CharacterHuman::CharacterHuman()
    : m_locomotion(base::Make<CharacterLocomotionHuman>()),
      m_stateController(base::Make<CharacterStateControllerHuman>()) {
    Abilities.Reserve(3);
}

CharacterHuman::~CharacterHuman() = default;

// Each row ties a JSON object and a key to the field it fills. The field's current value goes
// along as the fallback, so a template needs to name only what it changes. To make another value
// configurable, add a row.
void CharacterHuman::ApplyTemplate(const base::Json& characterHuman) {
    const base::Json& funny = characterHuman["m_funnyStatesController"];
    const base::Json& locomotion = characterHuman["m_locomotion"];
    const base::Json& normal = locomotion["ModeNormal"];
    auto& mode = *m_locomotion->ModeNormal;
    const struct {
        const base::Json& Object;
        std::string_view Name;
        float& Value;
    } members[] = {
        {characterHuman, "m_minAngleForRotateToTargetDir", m_minAngleForRotateToTargetDir},
        {funny, "m_minTimeForFunnyIdle", m_funnyStatesController.m_minTimeForFunnyIdle},
        {funny, "m_maxTimeForFunnyIdle", m_funnyStatesController.m_maxTimeForFunnyIdle},
        {locomotion, "m_moveToTargetPosLerp", m_locomotion->m_moveToTargetPosLerp},
        {normal, "m_playerRotVelAttack", mode.m_playerRotVelAttack},
        {normal, "m_playerRotVelMove", mode.m_playerRotVelMove},
        {normal, "m_playerRotVelStand", mode.m_playerRotVelStand},
        {normal, "m_rotateDistanceMelee", mode.m_rotateDistanceMelee},
        {normal, "m_springMagnetSpeed", mode.m_springMagnetSpeed},
    };
    // The table is const, but `value` is a reference to the character's own field, so the
    // assignment reaches that field.
    for (const auto& [object, name, value] : members)
        value = static_cast<float>(object[name].Get<double>(static_cast<double>(value)));
}

// ---- Lifecycle

void CharacterHuman::Init(IConfigurationPoint& config) {
    Character::Init(config);
    // The configuration has to be respawn data, as nearly everything below is read from it.
    auto& data = PointAs<CharacterRespawnData>(config);
    NPCLevel = data.NPCLevel;
    UpdateArmingType();
    m_stateController->Init(*this);
    m_funnyStatesController.Init(*this);
    CompanionMode = data.SelectedAIMode;
    Absorb = data.Absorb;

    const auto balance = BalanceManager::Instance().GetCharacterBalance(ViewType);
    const std::pair<CharacterEffectType, AbilityType> kinds[] = {{balance->Ability1, AbilityType::Primary},
                                                                 {balance->Ability2, AbilityType::Secondary}};
    for (const auto& [effect, type] : kinds) {
        if (effect == NoEffect) continue;
        const auto ability = base::Make<Ability>(effect, type);
        // Taken before the ability is added, so it counts the abilities present, not the kinds. If
        // Ability1 is NoEffect, the secondary ability gets index 0 and uses the first level and
        // the first activation time.
        const auto index = static_cast<size_t>(Abilities.Count());
        Abilities.Add(ability);
        AbilitiesByAbilityType.Set(type, ability);
        AbilitiesByEffectType.Set(effect, ability);
        // Saved lists may be shorter than the list of abilities. A missing level becomes 1, and a
        // missing activation time leaves the ability's own value alone.
        ability->Init(*this, index < data.AbilityLevels.size() ? data.AbilityLevels[index] : 1);
        if (index < data.AbilityLastActivateTimes.size())
            ability->LastActivateTime = data.AbilityLastActivateTimes[index];
    }
    // The fatality is entered in both lookup tables but not in Abilities, so code that loops over
    // Abilities has to handle it separately. The controller may return null, and then nothing is
    // registered.
    if (balance->Fatality != NoEffect) {
        Fatality = Battle().FatalityController->CreateAbility(*this);
        if (Fatality) {
            AbilitiesByAbilityType.Set(AbilityType::Fatality, Fatality);
            AbilitiesByEffectType.Set(Fatality->EffectType(), Fatality);
        }
    }
    if (!data.IsSyncData) AddSpawnEffects(data);
    HealthController->SetInitialValue(data.CurrentHealth); // effects may have raised the maximum
    if (data.NeedMoveToPointAfterSpawn)
        m_stateController->SetMoveToPoint(true, base::Make<TargetTerrain>(data.MoveTargetPoint));
    // Raised last, so handlers find abilities, effects and health already set up. The character's
    // own event precedes the manager's; DeInit raises its pair the other way round.
    EventCharacterInit.SafeInvoke(*this);
    Battle().CharacterManager->EventCharacterInit.SafeInvoke(*this, data);
}

// NPCs get no effects from ships or cards, while passives and equipment count for everyone. Init
// calls this before it sets the health.
void CharacterHuman::AddSpawnEffects(const CharacterRespawnData& data) {
    if (!IsNPC()) {
        if (const auto drakar = Battle().DrakarManager->GetCharacterDrakar(AccountID()))
            drakar->AddEffectToCharacter(*this);
        for (const auto& card : GameProgram().Session()->PlayersGameplayInfo[AccountID()]->CharacterEffectByCards)
            AddCardEffect(card);
    }
    for (const auto& passive : BalanceManager::Instance().GetCharacterBalance(ViewType)->Passives)
        AddPassiveEffect(passive);
    const ZR_Core::InventoryItemInfo* const items[] = {&data.RightWeaponInfo, &data.LeftWeaponInfo, &data.Helmet,
                                                       &data.Chest};
    for (const auto* item : items) AddPassiveEffect(*item);
}

// The events come first, while abilities and weapons can still be inspected. Hidden weapons are
// restored before the base class shuts down, and the idle and state controllers go last.
void CharacterHuman::DeInit() {
    Battle().CharacterManager->EventCharacterDeInit.SafeInvoke(*this);
    EventCharacterDeInit.SafeInvoke(*this);
    NeedDeregister = true;
    for (const auto& ability : Abilities) ability->DeInit();
    if (Fatality) Fatality->Dispose();
    // The queries below test this pointer before they use it, so clearing it lets them still be
    // called after DeInit.
    Fatality = nullptr;
    Abilities.Clear();
    AbilitiesByAbilityType.Clear();
    AbilitiesByEffectType.Clear();
    if (HidenWeapon) RestoreHidenWeapon();
    if (HiddenSecondaryWeapon) RestoreHiddenSecondaryWeapon();
    Character::DeInit();
    m_funnyStatesController.DeInit();
    m_stateController->DeInit();
}

// The order matters: the controllers and the locomotion run while this tick's hit is still valid,
// and the clean-up follows. A character that isn't ticking skips everything, including the end of
// a stun.
void CharacterHuman::Tick() {
    if (!IsTicking()) return;
    Character::Tick();
    HealthController->Tick();
    m_funnyStatesController.Tick();
    m_stateController->Tick();
    m_locomotion->Tick();
    // Nothing else here watches the clock for the end of a stun. StunningTime stops at 0, and the
    // call then clears the flag and raises the change event once.
    if (m_isStunned && StunningTime() <= 0) SetStunningTime(0);
    ReceivePunch.m_valid = false; // a hit is only valid for one tick
    // Has to stay at the end, so that the controller and the locomotion above work with the states
    // as they were before the reset.
    m_stateController->ResetStates();
}

void CharacterHuman::Teleport(Vector3f position, Quaternion rotation) {
    Character::Teleport(position, rotation);
    m_locomotion->ModeNormal->m_needApplyFirstDestination = true;
}

// ---- The listener that acts on proposals

namespace {

/// Calls `change` with each event of the character and the matching operation of the listener.
template <class Change> void ForEachProposal(CharacterHuman& human, ICharacterHumanListener& listener, Change change) {
    using L = ICharacterHumanListener;
    // Subscribing and unsubscribing share this list, so the two can't drift apart: an event added
    // here is covered both ways. The events belong to the character, its state controller, its
    // health controller and the normal locomotion mode, so all of these must exist before a
    // listener is set.
    auto& mode = *human.Locomotion().ModeNormal;
    change(human.StateController().EventSignificantChangeMove, Method<&L::OnSignificantChangeMove>(&listener));
    change(mode.EventMPReachMovePoint, Method<&L::OnReachMovePoint>(&listener));
    change(mode.EventSetState, Method<&L::OnSetCharacterState>(&listener));
    change(mode.EventMPProcessNextAction, Method<&L::OnProcessNextAction>(&listener));
    change(mode.EventMPComboReset, Method<&L::OnComboReset>(&listener));
    change(mode.EventBeginProcessInteract, Method<&L::OnBeginProcessInteract>(&listener));
    change(mode.EventEndProcessInteract, Method<&L::OnEndProcessInteract>(&listener));
    change(mode.EventDropFire, Method<&L::OnDropFire>(&listener));
    change(mode.EventBreakMoveToTarget, Method<&L::OnBreakMoveToTarget>(&listener));
    change(mode.EventSetTarget, Method<&L::OnSetTarget>(&listener));
    change(human.HealthController->EventIncreaseHealth, Method<&L::OnIncreaseHealth>(&listener));
    change(human.EventMPTakeHit, Method<&L::OnTakeHit>(&listener));
    change(human.EventMPDodgeTriggered, Method<&L::OnDodgeTriggered>(&listener));
    change(human.EventMPCounterblowTriggered, Method<&L::OnCounterblowTriggered>(&listener));
    change(human.EventMPParryTriggered, Method<&L::OnParryTriggered>(&listener));
    change(human.EventMPSpringboardJump, Method<&L::OnSpringboardJump>(&listener));
    change(human.EventMPCastCharacterEffect, Method<&L::OnCastCharacterEffect>(&listener));
    change(human.EventMPAbsorbChanged, Method<&L::OnAbsorbChanged>(&listener));
    change(human.EventMpDead, Method<&L::OnCharacterDead>(&listener));
    change(mode.EventMPThrowStart, Method<&L::OnThrowStart>(&listener));
    change(mode.EventMPThrowWeapon, Method<&L::OnThrowWeapon>(&listener));
    change(mode.EventMPSetStateThrow, Method<&L::OnSetStateThrow>(&listener));
    change(mode.EventAutoRunToTarget, Method<&L::OnAutoRunToTarget>(&listener));
    change(mode.EventMPRobbingStart, Method<&L::OnRobbingStart>(&listener));
    change(mode.EventMPRobbingDoorBreak, Method<&L::OnRobbingDoorBreak>(&listener));
    change(mode.EventMPRobbingHouseEnter, Method<&L::OnRobbingHouseEnter>(&listener));
    change(mode.EventMPRobbingHouseLeave, Method<&L::OnRobbingHouseLeave>(&listener));
    change(human.HealthController->EventLoggingHealthCallstacks, Method<&L::OnLoggingHealthCallstacks>(&listener));
    change(human.EventMPAttackMissed, Method<&L::OnAttackMissed>(&listener));
}

}

// Only a pointer is kept, so the listener has to live until RemoveListener. To switch listeners,
// call RemoveListener first, as it detaches just the one set last.
void CharacterHuman::SetListener(ICharacterHumanListener& listener) {
    m_listener = &listener;
    ForEachProposal(*this, listener, [](auto& event, const auto& handler) { event += handler; });
}

// Does nothing if no listener is set, so a second call is harmless. The handlers are built anew,
// so `-=` has to recognise them by method and listener.
void CharacterHuman::RemoveListener() {
    if (!m_listener) return;
    ForEachProposal(*this, *m_listener, [](auto& event, const auto& handler) { event -= handler; });
    m_listener = nullptr;
}

// ---- Stuns

float CharacterHuman::StunningTime() const { return Mathf::Max(m_stunFinishTime - TimeManager::Time, 0.0f); }

// Stores the moment the stun ends rather than a countdown. At time 10, a value of 2 stores 12, and
// at 11.5 StunningTime returns 0.5. A new value replaces the old end even if it is earlier; 0 or
// less ends the stun.
void CharacterHuman::SetStunningTime(float value) {
    m_stunFinishTime = value > 0 ? TimeManager::Time + value : 0;
    SetIsStunned(value > 0);
}

void CharacterHuman::SetIsStunned(bool value) {
    // Handlers hear only of real changes: prolonging a stun that is still running raises no event.
    if (std::exchange(m_isStunned, value) != value) EventCharacterStunChanged.SafeInvoke(*this, value, StunningType);
}

// A single unfinished effect with stun immunity is enough. Finished effects can still be in the
// list, so they are ruled out explicitly.
bool CharacterHuman::IsCanBeStunned() const {
    if (GodMode() || IsLancelot(ViewType)) return false; // Lancelots are the knights among the NPCs
    return !CharacterEffects.Exists([](const auto& effect) {
        const auto* immune = effect->template As<ICharacterEffectHitImmune>();
        return immune && !effect->Finished() && immune->StunImmune();
    });
}

// ---- Hits

void CharacterHuman::OnBeforeCallEventMPTakeHit(PunchInfo& punch) {
    // The steps build on each other: god mode and shields settle the damage, then the hit count
    // and the reaction are decided, and the immunity rules receive the result.
    Character::OnBeforeCallEventMPTakeHit(punch);
    // Done before the shields, so that a punch that can't hurt doesn't use them up.
    if (GodMode()) punch.m_damageDone = 0;
    if (!punch.HasFlag(PunchInfoFlags::PenetrateShield)) AbsorbByShields(punch);
    const auto& state = *m_locomotion->State;
    // ReceivePunch still holds the previous hit here. If the character is reeling from punch 2 of
    // a series, this one becomes 3; otherwise the count starts again at 1.
    punch.m_punchCount = state.IsHit() ? ReceivePunch.m_punchCount + 1 : 1;
    // Immunity time suppresses only the reaction, not the damage. It doesn't apply to a character
    // already in a hit state, nor to punches with an ability's hit reaction.
    if (!state.IsHit() && m_locomotion->ModeNormal->IsHitImmuneTimeActive() && !punch.HasAbilityHitReaction())
        punch.m_isNeedReactOnAttack = false;
    Battle().CombatRuleSet->HandleImmunity(*this, punch);
}

// Spends shields until the damage is used up. With 100 damage and shields of 30 and 50, both drop
// to 0, 80 is absorbed and 20 damage remains.
void CharacterHuman::AbsorbByShields(PunchInfo& punch) {
    BXList<ICharacterEffectAbsorbDamage*> shields;
    for (const auto& effect : CharacterEffects)
        if (auto* shield = effect->As<ICharacterEffectAbsorbDamage>(); shield && !effect->Finished())
            shields.Add(shield);
    // Shields with the highest priority are spent first. The order among equal priorities is
    // unspecified, as std::sort isn't stable.
    std::sort(shields.begin(), shields.end(),
              [](const auto* a, const auto* b) { return a->AbsorbPriority() > b->AbsorbPriority(); });
    for (auto* shield : shields) {
        // m_damageDone stays untouched during the loop, so the rest is always the full damage
        // minus what has been absorbed so far.
        const float left = punch.m_damageDone - punch.m_absorbedAmount;
        if (Mathf::IsNearZero(left)) break;
        const float absorbed = Mathf::Min(shield->CurrentAbsorb(), left);
        // An empty shield is passed over, as the next one may still hold something.
        if (Mathf::IsNearZero(absorbed)) continue;
        shield->SetCurrentAbsorb(shield->CurrentAbsorb() - absorbed);
        punch.m_absorbedAmount += absorbed;
    }
    if (punch.m_absorbedAmount <= 0) return;
    // The total has to be refreshed before it is copied into the punch, since the shields have
    // just changed.
    RecalculateAbsorb(/*sync*/ false);
    punch.m_remainingAbsorbAmount = Absorb;
    punch.m_damageDone -= punch.m_absorbedAmount;
}

void CharacterHuman::OnTakeHit() {
    if (IsReactable(ReceivePunch.m_type) && HasTorch()) {
        // Recorded before the drop, while the character still holds the torch.
        Battle().CharacterLogController->RecordTorchLost(*this);
        TryDropFire(/*createTorch*/ true);
    }
    // The new times are in place before the base class handles the hit.
    UpdateHitImmunes(ReceivePunch);
    Character::OnTakeHit();
}

// Without the flag, the punch's times are ignored and earlier shock and immunity periods run on.
void CharacterHuman::UpdateHitImmunes(const PunchInfo& punch) {
    if (!punch.m_hitImmuneChanged) return;
    auto& state = *m_locomotion->State;
    state.m_shockTimeStart = punch.m_shockTimeStart;
    state.m_shockTimeEnd = punch.m_shockTimeEnd;
    state.m_hitImmuneTimeStart = punch.m_hitImmuneTimeStart;
    state.m_hitImmuneTimeEnd = punch.m_hitImmuneTimeEnd;
}

void CharacterHuman::OnDead(const PunchInfo& punch) {
    // Ends the stun before the base class handles the death, so handlers of the stun event run
    // first.
    if (m_isStunned) SetStunningTime(0);
    Character::OnDead(punch);
}

// ---- Current actions

bool CharacterHuman::StateIsAttacking() const { return m_locomotion->State->IsAttack(); }
bool CharacterHuman::StateIsHit() const { return m_locomotion->State->IsHit(); }
bool CharacterHuman::StateIsMoving() const {
    return m_locomotion->State->IsMove() || m_locomotion->State->IsMoveNext();
}
bool CharacterHuman::StateIsRobbing() const { return m_locomotion->ModeNormal->IsRobbing(); }
bool CharacterHuman::StateIsThrowing() const {
    return m_locomotion->State->IsThrow() || m_locomotion->State->IsThrowNext();
}
bool CharacterHuman::StateIsFalling() const { return m_locomotion->State->IsFalling(); }
bool CharacterHuman::StateIsFunny() const {
    return m_locomotion->State->IsFunnyStand() || m_locomotion->State->IsFunnyRunToEnemy();
}
bool CharacterHuman::StateIsStanding() const {
    // The locomotion can still be in its stand state when a run or a walk to a point has already
    // been ordered. Such a character doesn't count as standing, which also keeps idle animations
    // from starting.
    return m_locomotion->State->IsStand() && !m_stateController->IsRunToTarget && !m_stateController->IsMoveToPoint();
}

bool CharacterHuman::StateIsBlocking() const {
    // During the tick of a hit, the outcome of that hit decides, whatever the current state says.
    if (ReceivePunch.m_valid) return ReceivePunch.m_beBlocked;
    const bool mayBlock =
        m_locomotion->State->IsBlocking() || IsPlayerAI() || m_locomotion->ModeNormal->IsHitImmuneBlocking();
    // Being allowed to block isn't enough: the state controller must also hold a block other than
    // 0.
    return mayBlock && m_stateController->StateBlock() != 0;
}

/// Characters can't be targeted while they walk to a point, like guards who come out of a house. Priests are only
/// targets while they have the grail.
bool CharacterHuman::IsValid() const {
    return Character::IsValid() && !m_stateController->IsMoveToPoint() &&
           (ViewType != CharacterViewType::Priest || IsHaveGrail());
}

bool CharacterHuman::IsControlledByAI() const { return IsNPC() || IsPlayerAI() || IsBotAccountCharacter(); }

// Looks at all AIs of the player's account, so the result doesn't say which character has the
// valid one. Without session info the answer is false.
bool CharacterHuman::HasAnyValidAI() const {
    if (!IsPlayer()) return false;
    const auto player = GameProgram().Session()->GetSessionInfoPlayerByAccount(AccountID());
    return player && player->AIs().Exists([](const auto& ai) { return ai->CharacterValid(); });
}

// Each ability, and the fatality if there is one, can veto the interaction. NPCs are refused
// outright.
bool CharacterHuman::IsFireplaceInteractionAllowed() const {
    if (IsNPC()) return false;
    if (Fatality && !Fatality->IsFireplaceInteractionAllowed()) return false;
    return !Abilities.Exists([](const auto& ability) { return !ability->IsFireplaceInteractionAllowed(); });
}

bool CharacterHuman::IsAnimatedAbilityInProcess() const {
    return (Fatality && Fatality->IsAnimatedAbilityInProcess()) ||
           Abilities.Exists([](const auto& ability) { return ability->IsAnimatedAbilityInProcess(); });
}

bool CharacterHuman::IsAnimatedAbilityAnimate() const {
    return (Fatality && Fatality->IsAnimatedAbilityAnimate()) ||
           Abilities.Exists([](const auto& ability) { return ability->IsAnimatedAbilityAnimate(); });
}

// An effect of type Block counts for as long as it is in the list, an animated one only while its
// animation runs. NPCs are never blocked.
bool CharacterHuman::IsContinualInteractBlocked() const {
    if (IsNPC()) return false;
    return CharacterEffects.Exists([](const auto& effect) {
        if (effect->Desc().InteractType == ZR_Core::CharacterEffectInteractType::Block) return true;
        const auto* animated = effect->template As<ICharacterEffectAnimated>();
        return animated && animated->AnimationInProcess();
    });
}

void CharacterHuman::DropGrail(Vector3f position) {
    // Callers needn't check for a grail first; without one, nothing happens.
    if (!m_grail) return;
    m_grail->Drop(position);
    UpdateArmingType();
    m_grail = nullptr;
}

// ---- Idle animations

void FunnyStatesController::Tick() {
    // A negative countdown means that none is running. Any interruption discards the time already
    // waited, so the next wait begins with a new random length.
    if (!m_character->StateIsStanding() || m_character->StateIsFunny()) {
        m_countdownForFunnyIdle = -1;
        return;
    }
    if (m_countdownForFunnyIdle < 0) {
        m_countdownForFunnyIdle = BX::Core::RandomUtils::GetRandomNumber(m_minTimeForFunnyIdle, m_maxTimeForFunnyIdle);
        // The tick that draws the time doesn't count towards it. With 2 seconds drawn and ticks of
        // 0.5 seconds, the animation is proposed on the fourth tick after this one.
        return;
    }
    m_countdownForFunnyIdle -= TimeManager::DeltaTime;
    if (m_countdownForFunnyIdle > 0) return;
    // Reset before the event, so that a new wait can be drawn even if the proposal doesn't lead to
    // an animation.
    m_countdownForFunnyIdle = -1;
    // This only proposes the state; the change itself is up to whoever handles the event.
    m_character->Locomotion().ModeNormal->EventSetState.SafeInvoke(*m_character, CharacterAction::FunnyStand, 1);
}

void FunnyStatesController::Log(const std::string& message) const {
    // Only characters with this marker in their name are logged; for others the message is
    // dropped.
    if (m_character->Name.find("_ai_") != std::string::npos)
        BX::Core::Logger::Log("FunnyStatesController. " + m_character->Name + ": " + message);
}
