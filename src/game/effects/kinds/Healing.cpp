/*
 * Gives characters health in portions, at once or at intervals, and lets one effect put out a
 * fireplace. The healing effects compute an amount from the maximum health and pass it to
 * CallEventIncreaseHealth, which is a proposal and not a direct change. The timed ones set their
 * clock in Init for a new effect only, pay out in Tick and copy the clock in CopyState, so that a
 * restored effect keeps its rhythm. The fireplace effect works in two steps: Tick proposes a
 * target, then OnTargetFireplaceSelected acts on it and finishes.
 */
#include "game/effects/kinds/Healing.h"

#include "base/DescribeWire.h"
#include "game/battle/world/Fires.h"
#include "game/characters/CharacterManager.h"
#include "game/effects/CharacterEffectManager.h"
#include "game/effects/ICharacterEffectListener.h"
#include "game/effects/InBattle.h"

using namespace effects;

// ---- Healing over time

DESCRIBE_WIRE(CharacterEffectHealthTimeRegen::SyncData, Base<CharacterEffectContinuous::SyncData>, PeriodLeft)

void CharacterEffectHealthTimeRegen::Init(IConfigurationPoint& point) {
    CharacterEffectContinuous::Init(point);
    const auto& desc = DescAs<ZR_Core::HealOverTimeEffectDesc>();
    // Computed for restored effects too, because SyncData carries the time left but not this
    // fraction. With HealthToRegen 30 and a bonus power of 0.5, it is 0.3 * 1.5 = 0.45.
    m_healthFraction = desc.HealthToRegen / 100 * (1 + GetBonusPower());
    // A restored effect must not get the immediate first portion again.
    if (!IsNew()) return;
    m_periodLeft = desc.Period;
    HealPortion();
}

void CharacterEffectHealthTimeRegen::HealPortion() {
    const auto& desc = DescAs<ZR_Core::HealOverTimeEffectDesc>();
    CharacterHealthController& health = *m_owner->HealthController;
    // A portion is the share of the total that falls into one period. With 1000 maximum health, a
    // fraction of 0.3, Duration 10 and Period 2, it is 1000 * 0.3 / 10 * 2 = 60. The check avoids
    // a division by zero.
    if (desc.Duration > 0)
        health.CallEventIncreaseHealth(health.MaxHealth() * m_healthFraction / desc.Duration * desc.Period);
}

void CharacterEffectHealthTimeRegen::Tick() {
    CharacterEffectContinuous::Tick();
    if (IsPaused()) return;
    m_periodLeft -= TimeManager::DeltaTime;
    if (m_periodLeft > 0) return;
    // Adding the period keeps the overshoot, so portions don't drift: with 0.1 left, a frame of
    // 0.25 and a period of 2, the next wait is 1.85. One call pays at most one portion.
    m_periodLeft += DescAs<ZR_Core::HealOverTimeEffectDesc>().Period;
    HealPortion();
}

void CharacterEffectHealthTimeRegen::CopyState(CharacterEffect::SyncData& data, EffectStateCopy copy) {
    CharacterEffectContinuous::CopyState(data, copy);
    copy(m_periodLeft, static_cast<SyncData&>(data).PeriodLeft);
}

// ---- Immediate healing

void CharacterEffectLife03::Init(IConfigurationPoint& point) {
    CharacterEffect::Init(point);
    Heal(*m_owner);
    if (const auto player = Session().GetSessionInfoPlayerByAccount(m_owner->AccountID()))
        for (const auto& ai : player->AIs()) {
            // The list of companions is filled even where Heal returns early, since that check is
            // inside Heal. Companions without a valid character, or whose other effects dispel
            // this one, are left out of both.
            if (!ai->CharacterValid()) continue;
            const auto companion = Battle().CharacterManager->TryGetCharacterHuman(ai->CharacterUID());
            if (!companion || CharacterEffectManager::IsDispelled(Desc(), *companion)) continue;
            Heal(*companion);
            m_affectedCompanions.Add(companion->UID());
        }
    // The effect has no duration: it ends inside its own Init, with the activation time as its
    // finish time.
    OnFinished(FinishMode::Normal, ActivationTime());
}

void CharacterEffectLife03::Heal(Character& character) const {
    if (!IsLocalBattleLogic()) return; // saves work: on other machines, nothing listens to the proposal
    CharacterHealthController& health = *character.HealthController;
    health.CallEventIncreaseHealth(DescAs<ZR_Core::HealEffectDesc>().HealthToRegen / 100 * health.MaxHealth());
}

bool CharacterEffectLife03::IsWasted(const CharacterHuman& owner) {
    // One living hero of the same account with missing health is enough to make the effect
    // worthwhile.
    return !Battle().CharacterManager->Humans().Exists([&](const auto& hero) {
        return hero->AccountID() == owner.AccountID() && !hero->Dead() && !hero->HealthController->IsFull();
    });
}

// ---- Regeneration

DESCRIBE_WIRE(CharacterEffectRegeneration01::SyncData, Base<CharacterEffect::SyncData>, NextActivationTime)

void CharacterEffectRegeneration01::Init(IConfigurationPoint& point) {
    CharacterEffect::Init(point);
    m_subscriptions.Add(m_owner->EventCharacterPunched, Method<&CharacterEffectRegeneration01::OnPunch>(this));
    m_subscriptions.Add(m_owner->EventCharacterPunch, Method<&CharacterEffectRegeneration01::OnPunch>(this));
    // The first healing comes after a full interval. A restored effect takes its time from
    // SyncData instead.
    if (IsNew()) m_nextActivationTime = Now() + DescAs<ZR_Core::RegenerationEffectDesc>().RegenInterval;
}

void CharacterEffectRegeneration01::DeInit() {
    m_subscriptions.Clear();
    CharacterEffect::DeInit();
}

void CharacterEffectRegeneration01::Tick() {
    const auto& desc = DescAs<ZR_Core::RegenerationEffectDesc>();
    if (desc.RegenInterval <= 0) return; // invalid
    CharacterHealthController& health = *m_owner->HealthController;
    constexpr int32_t MaxPortionsAtOnce = 10; // after a long frame; also a limit for invalid values from a host
    // Catches up on the portions that became due since the last call. With an interval of 2, a due
    // time of 10 and Now() at 15, it handles 10, 12 and 14 and leaves 16.
    for (int32_t count = 0; m_nextActivationTime <= Now(); count++) {
        if (count == MaxPortionsAtOnce) {
            m_nextActivationTime = Now() + desc.RegenInterval;
            return;
        }
        // Moves on before the checks below, so a portion that is prevented or meets full health is
        // lost and not saved for later.
        m_nextActivationTime += desc.RegenInterval;
        const bool isPrevented = m_owner->CharacterEffects.Exists([](const auto& effect) {
            const auto* purification = effect->template As<ICharacterEffectPurification>();
            return purification &&
                   purification->IsEffectDispellable(DispelCategory::Positive, DispelType::Regeneration);
        });
        if (isPrevented) return;
        if (!health.IsFull()) health.CallEventIncreaseHealth(health.MaxHealth() * (desc.RegenPercentage / 100));
    }
}

void CharacterEffectRegeneration01::OnPunch(Character&, Character&, PunchInfo& punch) {
    // Max lets a hit delay the healing but never bring it forward. With 12 as the next time and a
    // hit at 10, a penalty of 5 gives 15, while a penalty of 1 leaves 12.
    m_nextActivationTime = Mathf::Max(m_nextActivationTime,
                                      punch.m_punchTime + DescAs<ZR_Core::RegenerationEffectDesc>().RegenPunchPenalty);
}

void CharacterEffectRegeneration01::CopyState(CharacterEffect::SyncData& data, EffectStateCopy copy) {
    copy(m_nextActivationTime, static_cast<SyncData&>(data).NextActivationTime);
}

// ---- Dew

namespace {

/// The nearest burning fireplace, or null.
base::Ptr<Fireplace> FindBurningFireplace(const Character& owner, float& distance) {
    base::Ptr<Fireplace> nearest;
    // Starting from the largest float lets the first burning fireplace win. If none burns, the
    // distance keeps this value and the result is null.
    distance = std::numeric_limits<float>::max();
    for (const auto& fireplace : Battle().InteractivObjectManager->GetObjects<Fireplace>()) {
        const float fireplaceDistance = Vector3f::Distance(owner.Position(), fireplace->Position());
        if (!fireplace->IsBurning || fireplaceDistance >= distance) continue;
        distance = fireplaceDistance;
        nearest = fireplace;
    }
    return nearest;
}

}

bool CharacterEffectDew::IsPulsationActive(const EffectBalanceDesc& desc, const Character& owner) {
    float distance;
    return FindBurningFireplace(owner, distance) && distance < static_cast<const ZR_Core::DewEffectDesc&>(desc).Radius;
}

ActivationFailReason CharacterEffectDew::CantActivateReason(const EffectBalanceDesc& desc,
                                                            const CharacterHuman& owner) {
    // Adds its flag to the reasons of the base class, so the caller gets all of them together.
    auto reasons = CharacterEffect::CantActivateReason(desc, owner);
    if (!IsPulsationActive(desc, owner)) reasons |= ActivationFailReason::NoBurningFireplaceNearby;
    return reasons;
}

void CharacterEffectDew::ChangeListener(ICharacterEffectListener& listener, bool isSet) {
    CharacterEffect::ChangeListener(listener, isSet);
    SetSubscribed(EventTargetFireplaceSelected,
                  Method<&ICharacterEffectListener::OnCharacterEffectTargetFireplaceSelected>(&listener), isSet);
}

void CharacterEffectDew::Tick() {
    // The proposal is repeated in each tick until OnTargetFireplaceSelected has stored a target.
    if (m_targetFireplace || !EventTargetFireplaceSelected) return; // only the machine that decides has a listener
    float distance;
    if (const auto fireplace = FindBurningFireplace(*m_owner, distance))
        EventTargetFireplaceSelected.SafeInvoke(*this, *fireplace);
    else
        Finish(FinishMode::Normal); // another character has extinguished the fireplace
}

void CharacterEffectDew::OnTargetFireplaceSelected(Fireplace& targetFireplace) {
    // Storing the target stops Tick from proposing again.
    m_targetFireplace = &targetFireplace;
    targetFireplace.SuppressFire(DescAs<ZR_Core::DewEffectDesc>().ExtraFireplaceCooldown, *m_owner);
    OnFinished(FinishMode::Normal, Now());
}
