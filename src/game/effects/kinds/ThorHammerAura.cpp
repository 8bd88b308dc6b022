/*
 * Keeps a permanent aura running on its owner. Init looks up the owner's score entry and schedules
 * the first payment, and Tick then adds points at fixed steps of battle time. Where the local
 * machine runs the battle logic, Tick also raises an event with the characters of the owner's
 * account that lack the experience effect; OnAuraApplied takes such a list and creates the effect
 * on each. DeInit ends those effects again on living characters.
 */
#include "game/effects/kinds/ThorHammerAura.h"

#include "base/Format.h"
#include "game/battle/score/ScoreController.h"
#include "game/characters/CharacterManager.h"
#include "game/data/kinds/EffectTypes.h"
#include "game/effects/Abilities.h"
#include "game/effects/CharacterEffectManager.h"
#include "game/effects/InBattle.h"

using namespace effects;

namespace {

/// Returns true at the end of each interval, and starts the next one.
bool HasElapsed(float& timeLeft, float interval) {
    // A timer that starts at 0 fires on the first call. Any overshoot is dropped: with 0.1 s left
    // and a frame of 0.3 s, the next wait is a full interval, so there is at most one firing per
    // frame.
    timeLeft -= TimeManager::DeltaTime;
    if (timeLeft > 0) return false;
    timeLeft = interval;
    return true;
}

}

void CharacterEffectThorHammerAura::Init(IConfigurationPoint& point) {
    CharacterEffectAcceleration::Init(point);
    m_scoreItem = Battle().ScoreController->GetItem(*m_owner);
    m_nextScoreTime = ActivationTime();
    // The lower limit prevents a division by zero below. For example, with an interval of 2, a
    // start at 10 and a current time of 15, floor(2.5) + 1 = 3 intervals are added, so the next
    // payment is at 16.
    const float interval = std::max(AuraDesc().ScoreInterval, 0.1f), elapsed = Now() - m_nextScoreTime;
    // The score that the owner has received so far has already been synced.
    if (!IsNew() && elapsed >= 0) m_nextScoreTime += (std::floor(elapsed / interval) + 1) * interval;
    if (!m_scoreItem)
        GameProgram().SaveClientCrashLog(
            base::Format("Missing score item for character with thor hammer aura! Character: {0} Account: {1}",
                         m_owner->UID(), m_owner->AccountID()));
}

void CharacterEffectThorHammerAura::Tick() {
    if (IsLocalBattleLogic()) {
        if (HasElapsed(m_auraTimeLeft, AuraUpdateTime)) UpdateAura();
        // At 0, the owner is completely invisible. The effect shows enemies where the owner is.
        if (m_owner->InvisibilityRangeModifier <= 0 &&
            HasElapsed(m_invisibleEffectTimeLeft, AuraDesc().InvisibleEffectInterval))
            EventAuraEffectPlayed.SafeInvoke(*this,
                                             m_owner->Position() + Vector3f(0, AuraDesc().InvisibleEffectOffset, 0));
    }
    // This part runs on every machine. The next time is counted from the scheduled time instead of
    // from now, so a late frame causes no drift, and missed payments follow one per tick.
    if (Now() < m_nextScoreTime) return;
    m_nextScoreTime += AuraDesc().ScoreInterval;
    if (m_scoreItem) m_scoreItem->AddThorHammerOwnerScore(AuraDesc().ScorePerTick);
}

void CharacterEffectThorHammerAura::UpdateAura() {
    // The owner's account can have several characters, including the owner. Those that already
    // have the effect are left out, so that it isn't created again at each update.
    BXList<uint32_t> heroes;
    for (const auto& human : Battle().CharacterManager->Humans())
        if (human->AccountID() == m_owner->AccountID() && human->Alive &&
            !human->HasEffect(::CharacterEffectType::ThorHammerExperience))
            heroes.Add(human->UID());
    if (!heroes.empty()) EventAuraApplied.SafeInvoke(*this, heroes);
}

void CharacterEffectThorHammerAura::OnAuraApplied(const BXList<uint32_t>& targets) {
    for (const uint32_t uid : targets)
        CharacterEffectExtensions::CreateEffect(AuraDesc().ExperienceDesc, uid, uid, Now(), m_owner->AccountID());
}

void CharacterEffectThorHammerAura::DeInit() {
    m_scoreItem = nullptr;
    for (const auto& human : Battle().CharacterManager->Humans()) {
        if (human->AccountID() != m_owner->AccountID() || human->Dead()) continue;
        const auto* experience = human->CharacterEffects.Find([](const auto& effect) {
            return effect->CharacterEffectType() == ::CharacterEffectType::ThorHammerExperience;
        });
        // Find gives a pointer to the stored reference, or null. An effect that has already
        // finished isn't finished a second time.
        if (experience && !(*experience)->Finished()) (*experience)->Finish(FinishMode::EffectDeregistered);
    }
    CharacterEffectAcceleration::DeInit();
}
