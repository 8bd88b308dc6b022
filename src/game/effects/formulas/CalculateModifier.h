#pragma once

#include "game/battle/combat/Punchable.h"
#include "game/effects/CharacterEffect.h"

#include <functional>

// What the effects on somebody do to a figure of his.

namespace effects {

// Filters: which effects count.

inline constexpr auto OfAnyCategory = [](const CharacterEffect&) { return true; };
template <class... C> constexpr auto Of(C... categories) {
    return [=](const CharacterEffect& effect) { return ((effect.CharacterEffectCategory() == categories) || ...); };
}

/// Uses each of them that offers I, in their order.
template <class I, class Filter, class Use>
void ForEach(const Punchable& punchable, Filter validEffectFilter, Use use) {
    for (const auto& effect : punchable.CharacterEffects)
        if (const auto* offer = effect->template As<I>(); offer && validEffectFilter(*effect)) use(*offer);
}

/// The sum of what they add as I; 0 for none.
template <class I, class Filter, class Modifier>
float CalculateModifier(const Punchable& punchable, Filter validEffectFilter, Modifier modifierSelector) {
    float sum = 0;
    ForEach<I>(punchable, validEffectFilter, [&](const I& effect) { sum += std::invoke(modifierSelector, effect); });
    return sum;
}

}
