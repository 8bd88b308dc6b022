/*
 * Runs the finishing move of a character and the cooldown that it shares with the other characters
 * of its account. The cooldown isn't counted down: only the activation time is stored in
 * FatalitySessionState, and the remaining time is derived from it and the battle clock. Kills,
 * hits and blocks arrive through character events and shorten the wait by moving that time into
 * the past. Since the Fatality objects of an account refer to the same state, a change made
 * through one of them applies to the others too.
 */
#include "game/effects/fatality/Fatality.h"

#include "game/balance/BalanceManager.h"
#include "game/characters/CharacterHuman.h"
#include "game/effects/InBattle.h"
#include "game/effects/fatality/FatalityController.h"

namespace ZR_Core {

using namespace effects;

namespace {

/// A fatality has the level of the ability that it is based on.
int32_t LevelOf(const CharacterHuman& character, CharacterEffectType originalType) {
    // The abilities must already be in the character's list when its Fatality is constructed,
    // because the level is looked up there.
    const auto* original =
        character.Abilities.Find([=](const auto& ability) { return ability->EffectType() == originalType; });
    // A character without the original ability gets level 1, so the balance lookup still receives
    // a level.
    return original ? (*original)->Level : 1;
}

}

// ---- The shared state of an account

float FatalitySessionState::CooldownReductionForPlayerKill() { return Rules().CharacterFatalityReductionForPlayerKill; }
float FatalitySessionState::CooldownReductionForKnightKill() { return Rules().CharacterFatalityReductionForKnightKill; }
float FatalitySessionState::CooldownReductionForNeutralKill() {
    return Rules().CharacterFatalityReductionForNeutralKill;
}
float FatalitySessionState::CooldownReductionForNormalHit() { return Rules().CharacterFatalityReductionForNormalHit; }
float FatalitySessionState::CooldownReductionForAbilityHit() { return Rules().CharacterFatalityReductionForAbilityHit; }
float FatalitySessionState::CooldownReductionForBlock() { return Rules().CharacterFatalityReductionForBlock; }

// The caller must make sure that the character has a fatality. The pointer is read again on
// removal, so it must still be the one that was added.
void FatalitySessionState::HandleCharacterRegistration(bool registered, CharacterHuman& character) {
    const base::Ptr<Fatality> fatality = character.Fatality.Get();
    if (registered)
        m_fatalities.Add(fatality);
    else
        m_fatalities.Remove(fatality);
}

// The activation time is written directly while the battle is pending, without an event. This
// tells the listeners to read the cooldown again once it counts.
void FatalitySessionState::HandleSessionState(BattleSessionState state) {
    if (state == BattleSessionState::Battle)
        for (const auto& fatality : m_fatalities) fatality->CooldownChanged();
}

// Covers the registered fatalities of the whole account, so one character's running move blocks
// those of its companions.
bool FatalitySessionState::IsFatalityInProcess() const {
    return m_fatalities.Exists([](const auto& fatality) { return fatality->IsAbilityInProcess(); });
}

// ---- The fatality of a character

Fatality::Fatality(CharacterHuman& character, FatalitySessionState& fatalityState, CharacterEffectType effectType)
    : Character(&character), Level(LevelOf(character, EffectTypeInfo::Of(effectType).OriginalEffectType)),
      m_effectType(effectType), m_fatalityState(&fatalityState),
      m_abilityDesc(Managers::BalanceManager::Instance().GetAbility(effectType, Level)) {
    // Level is declared before m_abilityDesc in the class, so it is already set when the
    // initializer list looks up the description. The check reads the loaded description and comes
    // before the subscriptions.
    if (!EffectTypeInfo::Of(EffectDesc()).IsFatality())
        throw base::InvalidCastException(base::EnumText(effectType) + " isn't a finishing move.");
    IsCooldownTriggered = true;
    m_subscriptions.Add(character.EventCharacterPunch, Method<&Fatality::OnCharacterPunch>(this));
    m_subscriptions.Add(character.EventCharacterKill, Method<&Fatality::OnCharacterKill>(this));
    m_subscriptions.Add(character.EventCharacterPunched, Method<&Fatality::OnCharacterPunched>(this));
    Connect();
}

// The subscriptions go before the pointers, because the handlers dereference Character and
// m_fatalityState.
void Fatality::Dispose() {
    Disconnect();
    m_subscriptions.Clear();
    Character = nullptr;
    m_abilityDesc = nullptr;
    m_fatalityState = nullptr;
}

ActivationFailReason Fatality::CantActivateReason() const {
    using enum ActivationFailReason;
    ActivationFailReason reasons = AbilitySlot::CantActivateReason();
    // A dead owner is reported as the sole reason. Otherwise the reasons are flags that add up.
    if (reasons == OwnerDead) return reasons;
    if (!Battle().FatalityController->FatalityEnabled || HideCooldown()) reasons |= DelayedCooldown;
    if (m_fatalityState->IsFatalityInProcess()) reasons |= PerformingAnimatedAbility;
    return reasons;
}

float Fatality::Cooldown() { return Rules().CharacterFatalityCooldown; }

bool Fatality::HideCooldown() { return Session().SessionState() == BattleSessionState::WaitStartBattle; }

float Fatality::CooldownLeft() const {
    // The lowest float marks a fatality that is ready, and is caught before it enters the
    // calculation below.
    if (ActivationTime() <= std::numeric_limits<float>::lowest() || Ability::CooldownsIgnored) return 0;
    // With a cooldown of 60 and an activation at 100, the result is 30 at time 130 and -10 at 170.
    // Callers must treat negative values as ready.
    return IsWaitingForCooldown() ? Cooldown() : ActivationTime() + Cooldown() - Now();
}

void Fatality::Activate(const AbilityActivateDesc& activateDesc) {
    // The shared cooldown restarts only if Start succeeds.
    if (Start(activateDesc, Level)) m_fatalityState->ActivationTime = Now();
    EventActivated.SafeInvoke(*this);
}

void Fatality::SetCooldownStartTime(float startTime) {
    m_fatalityState->ActivationTime = startTime;
    IsCooldownTriggered = true;
    CooldownChanged();
}

// The lowest value makes CooldownLeft return 0, and the setter also notifies the listeners.
void Fatality::OnEndedWithoutCooldown() { SetCooldownStartTime(std::numeric_limits<float>::lowest()); }

void Fatality::OnCharacterKill(::Character&, ::Character& victim, const PunchInfo&) {
    // The order of the tests matters: players are sorted out first, then the knight is recognised
    // by its view type, and the remaining NPCs count as neutral.
    ReduceCooldown(!victim.IsNPC()               ? FatalitySessionState::CooldownReductionForPlayerKill()
                   : IsLancelot(victim.ViewType) ? FatalitySessionState::CooldownReductionForKnightKill()
                                                 : FatalitySessionState::CooldownReductionForNeutralKill());
}

void Fatality::OnCharacterPunch(::Character&, ::Character&, PunchInfo& punch) {
    // A blocked hit earns the attacker nothing; OnCharacterPunched credits the blocking character
    // instead.
    if (punch.m_beBlocked || !IsAbilityCooldownDecrease(punch.m_type)) return;
    ReduceCooldown(punch.m_isAbilityAttack ? FatalitySessionState::CooldownReductionForAbilityHit()
                                           : FatalitySessionState::CooldownReductionForNormalHit());
}

void Fatality::OnCharacterPunched(::Character&, ::Character&, PunchInfo& punch) {
    if (punch.m_beBlocked && IsAbilityCooldownDecrease(punch.m_type))
        ReduceCooldown(FatalitySessionState::CooldownReductionForBlock());
}

void Fatality::ReduceCooldown(float seconds) {
    // Characters for which IsPlayerAI is true don't shorten the cooldown, and one that has already
    // run out is left alone, so no needless event is raised.
    if (Character->IsPlayerAI() || seconds <= 0 || CooldownLeft() <= 0) return;
    // An earlier start means an earlier end: if 30 seconds are left, moving the activation from
    // 100 to 95 leaves 25.
    m_fatalityState->ActivationTime -= seconds;
    CooldownChanged();
}

}
