/*
 * Lets code stop at a broken precondition with a message that shows the operands. Templates accept
 * operands that Describe can turn into text, while checks on fixed types are only declared here.
 * Failed comparisons of two values meet in ThrowTwoValues; the other checks throw on their own.
 * The guards keep no state, so they can be called in any order, and code after a call runs only if
 * the condition held.
 */
#pragma once

#include "base/Object.h"
#include "core/diagnostics/AssertBuild.h"

// Each guard checks one precondition. If it fails, the guard throws an AssertionException that includes the values:
//
//     Int32Guard::ShouldBeGreaterOrEqual(trophies, 0, "trophies", {}, "they can't be negative");
//     The value "trophies" (int : -3) should be greater or equal (int : 0) because they can't be negative.
//
// The names and the reason are optional.

namespace BX::Core {

// Describes both values here, on the failing path, so a comparison that passes costs no string
// building. It is a free function so that guards for different types can share it.
template <class M, class N>
[[noreturn]] void ThrowTwoValues(const M& value, MaybeText valueName, MaybeText should, const N& secondValue,
                                 MaybeText secondValueName, MaybeText because) {
    throw AssertionException(
        AssertBuild::TwoValuesAssertion(Describe(value), valueName, should, Describe(secondValue), secondValueName),
        because);
}

struct BooleanGuard {
    static void ShouldBeTrue(bool value, MaybeText valueName = {}, MaybeText because = {});
    static void ShouldBeFalse(bool value, MaybeText valueName = {}, MaybeText because = {});
};

struct Int32Guard {
    static void ShouldNotBeNegative(int32_t value, MaybeText valueName = {}, MaybeText because = {});
    static void ShouldBeGreater(int32_t value, int32_t other, MaybeText valueName = {}, MaybeText otherValueName = {},
                                MaybeText because = {});
    static void ShouldBeGreaterOrEqual(int32_t value, int32_t other, MaybeText valueName = {},
                                       MaybeText otherValueName = {}, MaybeText because = {});
};

struct ComparableGuard {
    template <class M>
    static void ShouldBeGreater(const M& value, const M& minValue, MaybeText valueName = {},
                                MaybeText minValueName = {}, MaybeText because = {}) {
        // Negating `>` means that M needs no other operator, and that unordered values fail: a NaN
        // is not greater than 1, so it throws. The bound itself fails, too.
        if (!(value > minValue)) ThrowTwoValues(value, valueName, "be greater", minValue, minValueName, because);
    }
};

struct Guard {
    template <class M>
    static void ShouldEqual(const M& value, const M& other, MaybeText valueName = {}, MaybeText otherValueName = {},
                            MaybeText because = {}) {
        // Needs only `==` from M. A NaN doesn't equal itself, so comparing it with itself throws.
        if (!(value == other)) ThrowTwoValues(value, valueName, "equal", other, otherValueName, because);
    }
};

/// For everything that can be null: pointers, references, optional values.
struct ReferenceTypeGuard {
    template <Nullable M>
    static void ShouldBeNull(const M& nullableValue, MaybeText valueName = {}, MaybeText because = {}) {
        // Describe looks through the pointer or optional, so the message shows the object that was
        // unexpectedly there, not an address.
        if (nullableValue)
            throw AssertionException(AssertBuild::ValueAssertion(Describe(nullableValue), valueName, "be null"),
                                     because);
    }
    template <Nullable M>
    static void ShouldNotBeNull(const M& nullableValue, MaybeText valueName = {}, MaybeText because = {}) {
        if (nullableValue) return;
        // There is no object whose type could be asked, so the declared type is used. `decltype`
        // doesn't evaluate the dereference, which makes it valid for null. Dereferencing yields a
        // reference, hence remove_cvref_t: a null std::string pointer called "name" gives: The
        // value "name" (string : null) should not be null.
        const ValueDescription null{DeclaredType<std::remove_cvref_t<decltype(*nullableValue)>>(), {}};
        throw AssertionException(AssertBuild::ValueAssertion(null, valueName, "not be null"), because);
    }
};

struct StringGuard {
    static void ShouldNotBeEmpty(std::string_view value, MaybeText valueName = {}, MaybeText because = {});
    static void ShouldNotBeNullOrEmpty(MaybeText value, MaybeText valueName = {}, MaybeText because = {});
};

struct ObjectGuard {
    /// Casts the object to M. Null fails, too.
    template <class M, class U>
    static base::Ref<M> CastWithGuard(const base::Ref<U>& value, MaybeText valueName = {}, MaybeText because = {}) {
        // The check is left to the pointer overload, which throws before a result is built. The
        // result gets the owner of `value` along with the cast pointer.
        return {CastWithGuard<M>(value.Get(), valueName, because), value.Owner()};
    }
    template <class M, class U> static M* CastWithGuard(U* value, MaybeText valueName = {}, MaybeText because = {}) {
        // dynamic_cast returns null both for a null pointer and for an object of another type, so
        // both end in the exception below.
        if (auto* cast = dynamic_cast<M*>(value)) return cast;
        // Borrows the form of a value description to print the expected type, such as "(type :
        // Weapon)", as the second operand. It has no name, hence the empty last argument.
        const ValueDescription type{"type", base::TypeName<M>()};
        throw AssertionException(AssertBuild::TwoValuesAssertion(Describe(value), valueName, "be of type", type, {}),
                                 because);
    }
};

struct ReadOnlyDictionaryGuard {
    template <class D, class M>
    static void ShouldContainKey(const D& dictionary, const M& key, MaybeText dictionaryName = {},
                                 MaybeText keyName = {}, MaybeText because = {}) {
        // The dictionary needs only a ContainsKey member. Both it and the key go through Describe,
        // so a dictionary without a text form appears as its type name, not with its contents.
        if (!dictionary.ContainsKey(key))
            ThrowTwoValues(dictionary, dictionaryName, "contain key", key, keyName, because);
    }
};

struct MemberGuard {
    static void Verify(bool condition, MaybeText memberName = {}, MaybeText should = {}, MaybeText because = {});
};

}
