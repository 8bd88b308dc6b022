/*
 * Computes what an effect icon shows: its images, the fraction of time left and the stack count.
 * The adapter asks a battle effect which optional interfaces it offers and falls back to a neutral
 * value where one is missing. The two other icons read the hit times or the invisibility effects
 * of a character instead. Nothing is stored between calls, so each call reflects the state of the
 * battle at that moment.
 */
#include "client/hud/effects/DisplayableEffects.h"

#include "app/texts/StringExt.h"
#include "base/Text.h"
#include "game/balance/BalanceManager.h"
#include "game/battle/session/TimeManager.h"
#include "game/effects/CharacterEffectContinuous.h"
#include "game/effects/kinds/Invisibility.h"

using ZR_Core::Managers::TimeManager;

// ---- Effects

const ICharacterEffectTimeFinished* DisplayableCharacterEffectAdapter::TimeFinishedEffect() const {
    return m_effect->As<ICharacterEffectTimeFinished>();
}

bool DisplayableCharacterEffectAdapter::IsFinished() const {
    // An effect without a second phase never counts as finished here, even when its duration is
    // over.
    return TimeFinishedEffect() && TimeFinishedEffect()->IsTimeFinished();
}

bool DisplayableCharacterEffectAdapter::IsGlyphEffect() const { return IsGlyph(m_effect->CharacterEffectCategory()); }

std::string DisplayableCharacterEffectAdapter::GetForegroundSpritePath() const {
    const CharacterEffectType type = m_effect->CharacterEffectType();
    // Tested before the glyph, so a finished glyph also takes the image of the second phase. Its
    // stone and its own progress mask disappear at the same time, because both need an unfinished
    // glyph.
    if (IsFinished()) return AssetPathProvider::CharacterEffectTimeFinishedTry(type);
    return IsGlyphEffect() ? AssetPathProvider::GlyphIcon(int32_t(type)) : AssetPathProvider::CharacterEffect(type);
}

std::string DisplayableCharacterEffectAdapter::GetForegroundSpritePassivePath() const {
    return IsFinished() ? AssetPathProvider::CharacterEffectTimeFinishedTry(m_effect->CharacterEffectType())
                        : std::string();
}

std::string DisplayableCharacterEffectAdapter::GetBackgroundSpritePath() const {
    if (!IsUnfinishedGlyph()) return {};
    const bool isActive = m_effect->CharacterEffectCategory() == CharacterEffectCategory::BattleGlyph;
    return AssetPathProvider::GlyphStone(isActive ? GlyphActivity::Active : GlyphActivity::Passive);
}

std::string DisplayableCharacterEffectAdapter::GetProgressBarMaskPath() const {
    return IsUnfinishedGlyph() ? AssetPathProvider::GlyphProgressMask() : AssetPathProvider::AbilityProgressMask();
}

float DisplayableCharacterEffectAdapter::RemaningTimePercent() const {
    const auto* continuous = m_effect->As<ICharacterEffectContinuous>();
    if (!continuous) return 0;
    // The second phase has its own remaining and total time, so the formula for the normal
    // duration doesn't apply to it.
    if (IsFinished())
        return TimeFinishedEffect()->AfterFinishRemaningTime() / TimeFinishedEffect()->AfterFinishTotalTime();
    // Only this class knows about pauses. Another effect that offers the continuous interface is
    // treated as never paused.
    const auto* pausable = dynamic_cast<const CharacterEffectContinuous*>(m_effect.Get());
    const float pause = pausable ? pausable->GetCurrentPauseDuration() : 0;
    // Includes the pause. It is subtracted below, so that the icon also counts down while the effect is paused.
    const float duration = continuous->Duration();
    // Activated at 100 with a duration of 12, of which 2 are pause: at 105 this gives (100 + 12 -
    // 105 - 2) / (12 - 2) = 0.5.
    return (m_effect->ActivationTime() + duration - TimeManager::BattleHostTime() - pause) / (duration - pause);
}

int32_t DisplayableCharacterEffectAdapter::StackCount() const {
    const auto* stacks = m_effect->As<ICharacterEffectStackable>();
    return stacks ? stacks->StackCount() : 1;
}

std::string DisplayableCharacterEffectAdapter::CustomStackFormat() const {
    const auto* stacks = m_effect->As<ICharacterEffectStackable>();
    if (!stacks || !stacks->CustomStackInfo()) return {};
    const std::string type = base::ToLower(base::EnumText(m_effect->CharacterEffectType()));
    // The text's key ends in the type's name in lower case, so a type called Rage would need
    // custom_stack_format_rage.
    return base::Format(StringExt::Translate("custom_stack_format_" + type), stacks->CustomStackValue());
}

// ---- Hits

/// The fraction of the time that is left. Returns 1 after the end, but the icon is removed then anyway.
static float RemainingShare(float start, float end, float now) {
    // From 10 to 14, at 11, this gives 3 / 4 = 0.75. The second condition prevents a division by
    // zero when both times are equal.
    return now < end && end > start ? (end - now) / (end - start) : 1;
}

float DisplayableHitImmuneIcon::RemaningTimePercent() const {
    // Stands first, so that nothing is read from the movement of a character that is no longer
    // registered.
    if (!m_character->IsRegistered()) return 1;
    const auto& mode = *m_character->Locomotion().ModeNormal;
    const float now = TimeManager::BattleHostTime();
    switch (ImmunityState) {
    case State::Immunity: return RemainingShare(mode.HitImmuneTimeStart(), mode.HitImmuneTimeEnd(), now);
    case State::Shock: return RemainingShare(mode.HitShockTimeStart(), mode.HitShockTimeEnd(), now);
    case State::Blockable: {
        const auto& settings = Rules();
        // The blockable part begins inside the shock. With a shock from 20, 0.5 seconds
        // unblockable and 1 second blockable, it lasts from 20.5 to 21.5, and 0.75 of it is left
        // at 20.75.
        const float start = mode.HitShockTimeStart() + settings.CharacterShockedUnblockableTime;
        // The end of the shock also ends this part, even if its own time isn't over. Before its
        // start the icon is full; the formula would give more than 1 there.
        if (now >= mode.HitShockTimeEnd() || now <= start) return 1;
        return RemainingShare(start, start + settings.CharacterHitBlockableTime, now);
    }
    }
    throw base::ArgumentException("Unknown state of a hit: " + base::EnumText(ImmunityState));
}

float DisplayablePartialInvisibilityIcon::RemaningTimePercent() const {
    // Several invisibility effects can count at once, and the largest ratio wins. Without a
    // matching effect the result stays 0.
    float maximum = 0;
    for (const auto& effect : m_character->CharacterEffects)
        if (const auto* hiding = dynamic_cast<const CharacterEffectInvisibility*>(effect.Get());
            hiding && hiding->IsActiveInvisibility && hiding->IsNotPreventingDetection())
            maximum = std::max(maximum, hiding->PartialInvisibilityTimeRatio());
    return maximum;
}
