#pragma once

#include "game/battle/combat/Punchable.h"
#include "game/effects/CharacterEffect.h"

#include <algorithm>
#include <functional>

// Calculates how the effects on a character modify one of its values.

namespace effects {

// Filters for the effects to include.

inline constexpr auto OfAnyCategory = [](const CharacterEffect&) { return true; };
template <class... C> constexpr auto OfCategory(C... categories) {
    return [=](const CharacterEffect& effect) { return ((effect.CharacterEffectCategory() == categories) || ...); };
}

/// Calls `use` for each matching effect that offers I, in order.
template <class I, class Filter, class Use>
void ForEach(const Punchable& punchable, Filter validEffectFilter, Use use) {
    for (const auto& effect : punchable.CharacterEffects)
        if (const auto* offer = effect->template As<I>(); offer && validEffectFilter(*effect)) use(*offer);
}

/// The sum of the modifiers of all matching effects that offer I; 0 if there are none.
template <class I, class Filter, class Modifier>
float CalculateModifier(const Punchable& punchable, Filter validEffectFilter, Modifier modifierSelector) {
    float sum = 0;
    ForEach<I>(punchable, validEffectFilter, [&](const I& effect) { sum += std::invoke(modifierSelector, effect); });
    return sum;
}

/// Returns the defence of an ability, or its chance to avoid hits, increased by the bonus of other effects. All values
/// are fractions. The bonus can't raise the result above 75 %, so that no ability makes a hero invulnerable on its own.
constexpr double WithLimitedBonus(double value, double bonus) {
    constexpr double Limit = 0.75;
    return std::min(value * (1 + bonus), std::max(value, Limit));
}

}
