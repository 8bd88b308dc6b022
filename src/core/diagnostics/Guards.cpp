/*
 * Implements the guards whose operand types are fixed. Boolean, sign and emptiness checks pass an
 * evaluated condition to VerifyValue, comparisons of two integers go to ThrowTwoValues, and
 * MemberGuard builds its message directly. A check that passes returns without composing any text.
 */
#include "core/diagnostics/Guards.h"

namespace BX::Core {

namespace {
// The condition is separate from `value`, which is only there to be printed: ShouldBeFalse passes
// the negation as `holds` but reports the original.
void VerifyValue(bool holds, const auto& value, MaybeText valueName, std::string_view should, MaybeText because) {
    if (!holds) throw AssertionException(AssertBuild::ValueAssertion(Describe(value), valueName, should), because);
}
}

void BooleanGuard::ShouldBeTrue(bool value, MaybeText valueName, MaybeText because) {
    VerifyValue(value, value, valueName, "be true", because);
}

void BooleanGuard::ShouldBeFalse(bool value, MaybeText valueName, MaybeText because) {
    VerifyValue(!value, value, valueName, "be false", because);
}

void Int32Guard::ShouldNotBeNegative(int32_t value, MaybeText valueName, MaybeText because) {
    VerifyValue(value >= 0, value, valueName, "not be negative", because);
}

void Int32Guard::ShouldBeGreater(int32_t value, int32_t other, MaybeText valueName, MaybeText otherValueName,
                                 MaybeText because) {
    // Equal values fail: 5 is not greater than 5.
    if (value <= other) ThrowTwoValues(value, valueName, "be greater than", other, otherValueName, because);
}

void Int32Guard::ShouldBeGreaterOrEqual(int32_t value, int32_t other, MaybeText valueName, MaybeText otherValueName,
                                        MaybeText because) {
    // Equal values pass: 5 against 5 returns, 4 against 5 throws.
    if (value < other) ThrowTwoValues(value, valueName, "be greater or equal", other, otherValueName, because);
}

void StringGuard::ShouldNotBeEmpty(std::string_view value, MaybeText valueName, MaybeText because) {
    VerifyValue(!value.empty(), value, valueName, "not be empty", because);
}

void StringGuard::ShouldNotBeNullOrEmpty(MaybeText value, MaybeText valueName, MaybeText because) {
    // Has to come first: it throws for nullopt, so `*value` below is reached only with a text.
    ReferenceTypeGuard::ShouldNotBeNull(value, valueName, because);
    ShouldNotBeEmpty(*value, valueName, because);
}

void MemberGuard::Verify(bool condition, MaybeText memberName, MaybeText should, MaybeText because) {
    // The message names the member but can't show its value, since only the evaluated condition is
    // passed in.
    if (!condition) throw AssertionException(AssertBuild::MemberAssertion(memberName, should), because);
}

}
