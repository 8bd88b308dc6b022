#pragma once

#include "core/diagnostics/Assert.h"
#include "logging/LogValue.h"

namespace BX::Core {

/// How an assertion message describes a value. For a null value, Text is nullopt, and Type can be, too.
struct ValueDescription {
    std::optional<std::string> Type;
    std::optional<std::string> Text;
};

template <class T>
concept Nullable = requires(const T& value) {
    static_cast<bool>(value);
    *value;
};

template <class T>
concept IsText = std::convertible_to<const T&, std::string_view>;

template <class T> std::string DeclaredType() { return IsText<T> ? "string" : base::TypeName<T>(); }

/// An object without a text form is described by its type.
template <class T> ValueDescription Describe(const T& value) {
    if constexpr (IsText<T>) {
        return {DeclaredType<T>(), std::string(std::string_view(value))};
    } else if constexpr (Nullable<T>) {
        return value ? Describe(*value) : ValueDescription{};
    } else {
        std::string type = base::TypeName(typeid(value));
        if constexpr (std::convertible_to<const T&, Aldermoor::Logging::LogValue>)
            return {std::move(type), Aldermoor::Logging::LogValue(value).ToString()};
        else
            return {type, type};
    }
}

/// Builds the messages of failed assertions. All names are optional.
struct AssertBuild {
    static std::string Value(const ValueDescription& value, MaybeText valueName);
    static std::string Should(MaybeText should);
    static std::string ShouldWith(MaybeText should); ///< like Should, but followed by a second value
    static std::string ValueAssertion(const ValueDescription& value, MaybeText valueName, MaybeText should);
    static std::string Member(MaybeText memberName);
    static std::string MemberAssertion(MaybeText memberName, MaybeText should);
    static std::string TwoValuesAssertion(const ValueDescription& value, MaybeText valueName, MaybeText should,
                                          const ValueDescription& secondValue, MaybeText secondValueName);
};

}
