/*
 * Changes what a character can do or suffer: stuns, silence, immunity, extra damage and the
 * removal of other effects. Most of the work happens in Init, and checks of IsNew keep one-time
 * changes, such as added stun time, from being made for an effect that isn't new. Damage isn't
 * subtracted from health here: a PunchInfo is built and sent to the character as a hit. Valhalla
 * builds on purification and then makes its owner pay with health.
 */
#include "game/effects/kinds/Conditions.h"

#include "game/characters/CharacterHuman.h"
#include "game/data/balance/EffectDescKinds.h"
#include "game/data/kinds/EffectTypes.h"
#include "game/effects/InBattle.h"

using namespace effects;

void CharacterEffectStun::Init(IConfigurationPoint& point) {
    CharacterEffectContinuous::Init(point);
    // Ends the effect before the stunning time is touched.
    if (!m_target->IsCanBeStunned()) return OnFinished(FinishMode::BreakedByDispel, ActivationTime());
    if (!IsNew()) return;
    m_target->StunningType = DescAs<ZR_Core::StunEffectDesc>().StunType;
    // Adds to the time already there, so stuns lengthen each other: 1.5 and a duration of 2 give
    // 3.5.
    m_target->SetStunningTime(m_target->StunningTime() + Duration());
}

template <class Base> void CharacterEffectStunChance<Base>::Init(IConfigurationPoint& point) {
    // The clock supplies the seed, of which only the low 32 bits are kept.
    m_rand.seed(static_cast<uint32_t>(TimeManager::RealtimeSinceStartupAsDateTime().Ticks()));
    Base::Init(point);
}

/// Returns whether the hit stuns. The caller then casts the stun on the target.
template <class Base>
bool CharacterEffectStunChance<Base>::ProcessSecondaryCharacterEffect(Character& target, PunchInfo& triggerPunch) {
    // Remote logic throws no dice, as its result could differ from the local one.
    if (IsRemoteBattleLogic()) return false;
    const double chance = static_cast<double>(EffectDescTypeInfo::Of(this->Desc()).Percentage(this->Desc())) / 100;
    // A percentage of 25 gives a chance of 0.25, so a draw of 0.2 stuns and one of 0.3 doesn't.
    // The draw is below 1, so 100 percent always succeeds unless the target blocks.
    if (std::uniform_real_distribution<double>()(m_rand) > chance || target.StateIsBlocking()) return false;
    // Replaces the flags that the punch had before; it doesn't add to them.
    triggerPunch.m_punchInfoFlags = PunchInfoFlags::IgnoreAnimationChecks | PunchInfoFlags::IgnorePowerComparison;
    return true;
}

template class CharacterEffectStunChance<CharacterEffectContinuous>;
template class CharacterEffectStunChance<CharacterEffect>;

void CharacterEffectFearWaveVulnerability::Init(IConfigurationPoint& point) {
    CharacterEffectTimedBonus::Init(point);
    if (!IsLocalBattleLogic() || !m_owner) return;
    // Searches the effects of m_owner, not of the target, since the exception in
    // ExtraDamageFraction concerns the owner's own wave.
    const auto* wave = m_owner->CharacterEffects.Find(
        [](const auto& effect) { return effect->CharacterEffectType() == ::CharacterEffectType::FearWave; });
    if (wave) m_fearWave = *wave;
}

void CharacterEffectFearWaveVulnerability::Tick() {
    CharacterEffectTimedBonus::Tick();
    // From here on, the owner's hits get the extra damage too.
    if (m_fearWave && m_fearWave->Finished()) m_fearWave = nullptr;
}

void CharacterEffectFearWaveVulnerability::DeInit() {
    m_fearWave = nullptr;
    CharacterEffectTimedBonus::DeInit();
}

float CharacterEffectFearWaveVulnerability::ExtraDamageFraction(const Character& attacker) const {
    // While the wave lasts, its owner gets no extra damage and all other attackers do. Without a
    // stored wave, nobody is excepted.
    return m_fearWave && m_owner.Get() == &attacker ? 0 : Fraction();
}

void CharacterEffectCorruptionAreaDebuff::Init(IConfigurationPoint& point) {
    CharacterEffectTimedBonus::Init(point);
    // An immune target is spared the hit, but the base Init has already run for the debuff.
    if (m_target->IsHitImmune()) return;
    // NotLockable hits knock the target down. If it blocks, it stays on its feet.
    PunchInfo hit = NewHit(m_target->StateIsBlocking() ? PunchType::Default : PunchType::NotLockable, m_owner,
                           DescAs<ZR_Core::CorruptionDebuffEffectDesc>().Damage);
    hit.m_isAbilityAttack = true;
    hit.m_punchInfoFlags = PunchInfoFlags::HitReactionCantBeCancelled;
    m_target->CallEventMPTakeHit(hit);
}

void CharacterEffectInvulnerability::Init(IConfigurationPoint& point) {
    CharacterEffectContinuous::Init(point);
    m_target->SetHitImmune(true);
}

void CharacterEffectInvulnerability::DeInit() {
    m_target->SetHitImmune(false);
    CharacterEffectContinuous::DeInit();
}

// Chooses anew on each change which silence counts: all are switched off, then the one that ends
// last is switched on. One that starts at 0 and lasts 10 beats one that starts at 4 and lasts 3,
// because 10 is later than 7.
void CharacterEffectSilence::HandleEffectChange(bool added) {
    CharacterEffectContinuous::HandleEffectChange(added);
    CharacterEffectSilence* last = nullptr;
    float lastEnd = 0;
    for (const auto& effect : m_target->CharacterEffects) {
        if (!effect->Offers<ICharacterEffectSilence>()) continue;
        // The cast is unchecked, so only CharacterEffectSilence and classes derived from it may
        // offer ICharacterEffectSilence.
        auto& silence = static_cast<CharacterEffectSilence&>(*effect);
        silence.m_isActive = false;
        const float end = silence.ActivationTime() + silence.Duration();
        // If two end at the same time, the earlier one in the list wins.
        if (end <= lastEnd) continue;
        lastEnd = end;
        last = &silence;
    }
    if (last) last->m_isActive = true;
    // Sent after the flags are settled, so that listeners see the final state, and also when no
    // silence is left.
    m_target->EventSilenceStateChanged.SafeInvoke();
}

// Falls below 0 once the end has passed.
float CharacterEffectSilence::DurationLeft() const { return ActivationTime() + Duration() - Now(); }

void CharacterEffectPurification::Init(IConfigurationPoint& point) {
    CharacterEffectContinuous::Init(point);
    if (IsNew()) PurifyCurrentEffects();
}

void CharacterEffectPurification::PurifyCurrentEffects() {
    // Bleeding and stunning time are kept outside the list of effects, so the loop below wouldn't
    // clear them.
    if (HasAnyFlag(DispelTypes(), DispelType::DoT)) m_owner->HealthController->ClearBleeding();
    if (HasAnyFlag(DispelTypes(), DispelType::Stun)) m_owner->SetStunningTime(0);
    // Goes by index and reads the count on each pass, because finishing an effect may change the
    // list.
    for (int32_t i = 0; i < m_owner->CharacterEffects.Count(); i++)
        if (const auto effect = m_owner->CharacterEffects[i];
            !effect->Finished() && IsEffectDispellable(effect->Desc()))
            effect->OnFinished(FinishMode::BreakedByDispel, ActivationTime());
}

// Category and type must both match, and effects of Drakkar heads and spell glyphs stay whatever
// their flags. A finished purification removes nothing.
bool CharacterEffectPurification::IsEffectDispellable(const EffectBalanceDesc& desc) const {
    const EffectTypeInfo& info = EffectTypeInfo::Of(desc);
    return !Finished() && IsEffectDispellable(info.DispelCategory, info.DispelType) &&
           info.Category != ::CharacterEffectCategory::DrakkarHead &&
           info.Category != ::CharacterEffectCategory::SpellGlyph;
}

bool CharacterEffectPurification::IsEffectDispellable(DispelType type) const {
    return !Finished() && HasAnyFlag(DispelTypes(), type);
}

bool CharacterEffectPurification::IsEffectDispellable(DispelCategory category, DispelType dispelType) const {
    return HasAnyFlag(DispelCategories(), category) && HasAnyFlag(DispelTypes(), dispelType);
}

void CharacterEffectValhalla::Init(IConfigurationPoint& point) {
    // Purifies first, so the health is read and taken only after other effects have been removed.
    CharacterEffectPurification::Init(point);
    if (!IsNew() || !IsLocalBattleLogic()) return;
    const HealthController& health = *m_owner->HealthController;
    // The current health counts as missing, because the hit below takes it.
    m_damageFraction = health.GetCurrentHealthInPercent() *
                       DescAs<ZR_Core::ValhallaEffectDesc>().DamagePercentagePerHealthMissing / 100;
    // Leaves the owner 1 health: at 250 the hit takes 249. With less than 1 left, the clamp makes
    // the hit 0 instead of negative.
    PunchInfo sacrifice =
        NewHit(PunchType::Valhalla, m_owner, Mathf::Clamp(health.CurrentHealth() - 1, 0.0f, health.MaxHealth()));
    sacrifice.m_isNeedReactOnAttack = false;
    sacrifice.m_punchInfoFlags = PunchInfoFlags::PenetrateShield;
    m_owner->CallEventMPTakeHit(sacrifice);
}
