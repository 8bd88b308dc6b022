/*
 * Turns the percentages of a speed-up or slow-down into signed fractions and keeps the target's
 * speeds up to date. Init reads the fractions, and HandleEffectChange sets both speed coefficients
 * anew when the effect is added or removed, so no earlier change has to be undone.
 * CharacterEffectAcceleration also prolongs three kinds of speed-up by the ability power of their
 * owner.
 */
#include "game/effects/kinds/Speed.h"

#include "base/DescribeWire.h"
#include "game/characters/CharacterHelper.h"
#include "game/characters/CharacterHuman.h"
#include "game/data/kinds/EffectTypes.h"

DESCRIBE_WIRE(CharacterEffectAcceleration::SyncData, Base<CharacterEffectContinuous::SyncData>, BonusDuration)

void CharacterEffectSpeeder::Init(IConfigurationPoint& point) {
    CharacterEffectContinuous::Init(point);
    // Slow-downs are negated, so a positive percentage there lowers the speed. Any other
    // description has to be a SpeedUpEffectDesc.
    if (const auto* slow = dynamic_cast<const ZR_Core::SlowDownEffectDesc*>(&Desc())) {
        m_movementAcceleration = -slow->MovementDeceleratePercentage / 100;
        m_attackAcceleration = -slow->AttackDeceleratePercentage / 100;
    } else {
        const auto& fast = DescAs<ZR_Core::SpeedUpEffectDesc>();
        m_movementAcceleration = fast.MovementAcceleratePercentage / 100;
        m_attackAcceleration = fast.AttackAcceleratePercentage / 100;
        m_usesUniqueAnimation = fast.UsesUniqueAnimation;
    }
}

void CharacterEffectSpeeder::HandleEffectChange(bool added) {
    CharacterEffectContinuous::HandleEffectChange(added);
    RecalculateSpeeds(*m_target);
}

void CharacterEffectSpeeder::RecalculateSpeeds(CharacterHuman& target) {
    target.Locomotion().SetMovementSpeedCoef(GetCalculatedMovementSpeedCoeff(target));
    target.Locomotion().SetAttackSpeed(GetCalculatedAttackSpeedCoeff(target));
}

void CharacterEffectAcceleration::Init(IConfigurationPoint& point) {
    CharacterEffectSpeeder::Init(point);
    using enum ::CharacterEffectType;
    const auto type = CharacterEffectType();
    if (!IsNew() || !m_owner ||
        (type != AccelerationEagerness && type != AccelerationHawkeye && type != AccelerationBlink))
        return;
    // Multiplies the base duration, not Duration(), which already contains the bonus, so that
    // several powers add up without compounding: 10 seconds with fractions 0.2 and 0.1 gain 2 + 1
    // = 3.
    for (const auto& effect : m_owner->CharacterEffects)
        if (const auto* power = effect->As<ICharacterEffectAbilityPower>())
            m_bonusDuration += CharacterEffectContinuous::Duration() * power->PowerFraction();
}

void CharacterEffectAcceleration::CopyState(CharacterEffect::SyncData& data, EffectStateCopy copy) {
    CharacterEffectSpeeder::CopyState(data, copy);
    copy(m_bonusDuration, static_cast<SyncData&>(data).BonusDuration);
}
