/*
 * Extrapolates an ability to a given level from its descriptions on levels 1 and 2. GetAbility
 * first combines the two effects into a third one that holds the step per level, then has
 * CopyEffect add that step as often as needed. Both passes go through Combine, which walks the
 * members of a record and leaves the arithmetic to a rule object: StepBetween for the difference,
 * AddSteps for the sum.
 */
#include "game/data/balance/AbilityCalculator.h"

#include "base/Errors.h"
#include "base/RecordType.h"
#include "base/Rounding.h"

namespace ZR_Core::Managers {

namespace {

using base::AnyRecord;
using base::Member;
using base::ValueAs;
using base::ValueKind;

// Null means that the member isn't a nested effect or that its holder is empty, and Combine then
// treats it as a plain value. Combine asks this of the destination first, so where `to` holds a
// nested effect, both sources must hold one too.
base::Ptr<const EffectBalanceDesc> EffectIn(const Member& member, const void* value) {
    if (member.Type->Kind != ValueKind::Holder || !member.Type->Reference) return nullptr;
    return dynamic_cast<const EffectBalanceDesc*>(member.Type->Reference->Get(value));
}

/// Sets each member of `to`, including those of nested effects, from the same members of two other records. The rule is
/// called for integers and fractions, with both values. Everything else is copied from `first`.
template <class Rule> void Combine(AnyRecord first, AnyRecord second, AnyRecord to, const Rule& rule) {
    // Types are compared by address. The members of `to` are used to access all three objects,
    // which is only valid if they share one record type.
    for (const base::RecordType* type : {&first.Type, &second.Type})
        if (type != &to.Type) throw base::InvalidCastException(type->Name() + " isn't of type " + to.Type.Name());
    for (const Member& member : to.Type.Members())
        member.Get(first.Object, [&](const void* a) {
            member.Get(second.Object, [&](const void* b) {
                member.Set(const_cast<void*>(to.Object), [&](void* value) {
                    if (const auto effect = EffectIn(member, value))
                        Combine(EffectIn(member, a)->AsRecord(), EffectIn(member, b)->AsRecord(), effect->AsRecord(),
                                rule);
                    else if (member.Type->Kind == ValueKind::Int32)
                        *static_cast<int32_t*>(value) = rule(ValueAs<int32_t>(a), ValueAs<int32_t>(b));
                    else if (member.Type->Kind == ValueKind::Float)
                        *static_cast<float*>(value) = rule(ValueAs<float>(a), ValueAs<float>(b));
                    else
                        base::CopyValue(*member.Type, a, value);
                });
            });
        });
}

/// Returns `start` plus `count` times `step`. Integer overflow wraps around.
int32_t AddMultiple(int32_t start, int32_t step, int32_t count) {
    // Unsigned arithmetic wraps, whereas signed overflow would be undefined. A count of -1
    // subtracts the step: 130, 100 and -1 give 30.
    return static_cast<int32_t>(static_cast<uint32_t>(start) +
                                static_cast<uint32_t>(step) * static_cast<uint32_t>(count));
}

struct StepBetween {
    int32_t operator()(int32_t first, int32_t second) const { return AddMultiple(second, first, -1); }
    float operator()(float first, float second) const {
        // Values of 1.5 and 1.758 differ by 0.258, which becomes 25.8, then 25, then 0.25. Level 2
        // therefore yields 1.75, not 1.758.
        return static_cast<float>(base::TowardZero((second - first) * 100.0f)) / 100.0f;
    }
};

struct AddSteps {
    int32_t Count;
    int32_t operator()(int32_t start, int32_t step) const { return AddMultiple(start, step, Count); }
    float operator()(float start, float step) const { return start + step * static_cast<float>(Count); }
};

}

AbilityDesc AbilityCalculator::GetAbility(const AbilityDesc& firstDesc, const AbilityDesc& secondDesc, int32_t level) {
    const StepBetween stepBetween;
    const auto effectStep = CreateEffectBalanceDesc(firstDesc.AbilityType());
    Combine(firstDesc.Effect->AsRecord(), secondDesc.Effect->AsRecord(), effectStep->AsRecord(), stepBetween);

    const AddSteps addSteps{AddMultiple(level, 1, -1)}; // level - 1, safe from overflow
    AbilityDesc desc(firstDesc.AbilityType());
    desc.Level = addSteps(firstDesc.Level, stepBetween(firstDesc.Level, secondDesc.Level));
    desc.Cooldown = addSteps(firstDesc.Cooldown, stepBetween(firstDesc.Cooldown, secondDesc.Cooldown));
    // Level 5 adds four steps, so 1000 and 1100 on the first two levels become 1400. Clamping
    // before the subtraction keeps it from overflowing.
    CopyEffect(*firstDesc.Effect, *desc.Effect, *effectStep, std::max(level, 1) - 1);
    return desc;
}

void AbilityCalculator::CopyEffect(const EffectBalanceDesc& from, EffectBalanceDesc& to,
                                   const EffectBalanceDesc& increase, int32_t stepCount) {
    Combine(from.AsRecord(), increase.AsRecord(), to.AsRecord(), AddSteps{std::max(stepCount, 0)});
}
}
