/*
 * Assembles the condition part of assertion messages without checking anything itself. Value and
 * Member render the operands, Should and ShouldWith the expectation, and the assertion functions
 * join them with spaces. The reason and the final dot are added later by AssertionException.
 */
#include "core/diagnostics/AssertBuild.h"

namespace BX::Core {

std::string AssertBuild::Value(const ValueDescription& value, MaybeText valueName) {
    // The space belongs to the name, so an unnamed value starts directly with its parenthesis.
    std::string text = valueName ? Member(valueName) + " " : "";
    text += '(';
    if (value.Type) text += *value.Type;
    // Two missing texts compare equal, too. Without the test of Type, a null value of unknown type
    // would give "()" instead of "(null)".
    if (value.Type && value.Type == value.Text) return text + ')'; // the value has no text form
    if (value.Type) text += " : ";
    // A null value of known type ends up as "(string : null)".
    return text + value.Text.value_or("null") + ')';
}

std::string AssertBuild::Should(MaybeText should) {
    return "should " + std::string(should.value_or("match the unspecified assertion "));
}

std::string AssertBuild::ShouldWith(MaybeText should) {
    return "should " + std::string(should.value_or("match the unspecified assertion with"));
}

std::string AssertBuild::ValueAssertion(const ValueDescription& value, MaybeText valueName, MaybeText should) {
    return "The value " + Value(value, valueName) + " " + Should(should);
}

std::string AssertBuild::Member(MaybeText memberName) {
    return memberName ? "\"" + std::string(*memberName) + "\"" : "";
}

std::string AssertBuild::MemberAssertion(MaybeText memberName, MaybeText should) {
    return "The member " + Member(memberName) + " " + Should(should);
}

std::string AssertBuild::TwoValuesAssertion(const ValueDescription& value, MaybeText valueName, MaybeText should,
                                            const ValueDescription& secondValue, MaybeText secondValueName) {
    return "The value " + Value(value, valueName) + " " + ShouldWith(should) + " " +
           Value(secondValue, secondValueName);
}

}
