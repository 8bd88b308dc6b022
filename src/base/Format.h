#pragma once

#include "base/Enum.h"

#include <array>
#include <concepts>
#include <span>
#include <utility>

// Converts values to text, identically on all devices:
//
//     Format("{0:F1} of {1:D3}, {2}", 0.25f, 7, true)               "0.3 of 007, True"
//     Format("{0:yyyy-MM-dd HH:mm:ss.fffff}", clock.UtcNow())
//     ToText(12500, "N0")                                           "12,500"
//
// To support a type, give it a ToString member, with or without a format parameter, or overload ToText in its
// namespace.

namespace base {

// Number formats: "D3" pads with zeros, "F2" sets the number of decimals, "N2" also adds thousands separators, "X2" is
// hexadecimal ("x2" in lower case), and a custom format such as "0.00", "#,##0.#" or "#0.0%" specifies the digits to
// show. Halves are rounded away from zero. Without a format, the result is the shortest text that can be read as the
// same value, with an exponent if the value is very small or very large. Any other format throws FormatException.
std::string ToText(float value, std::string_view format = {});
std::string ToText(double value, std::string_view format = {});
template <std::integral T> std::string ToText(T value, std::string_view format = {});

inline std::string ToText(std::string_view value, std::string_view = {}) { return std::string(value); }

/// The value's name, or its number if the format is a number format.
template <NamedEnum E> std::string ToText(E value, std::string_view format = {}) {
    return format.empty() ? EnumText(value) : ToText(static_cast<std::underlying_type_t<E>>(value), format);
}

template <class T>
requires requires(const T& value) { value.ToString(); }
std::string ToText(const T& value, std::string_view format = {}) {
    if constexpr (requires { value.ToString(format); })
        if (!format.empty()) return value.ToString(format);
    return value.ToString();
}

/// Empty if there is no value.
template <class T> std::string ToText(const std::optional<T>& value, std::string_view format = {}) {
    return value ? ToText(*value, format) : std::string();
}

/// A reference to a value of any type that is to be formatted.
class FormatArgument {
public:
    FormatArgument(std::string_view text) noexcept : m_value(text.data()), m_size(text.size()) {}
    template <class T> FormatArgument(const T& value) noexcept {
        if constexpr (std::convertible_to<const T&, std::string_view>)
            *this = std::string_view(value);
        else
            m_value = &value, m_write = &Write<T>;
    }

    void AppendTo(std::string& text, std::string_view format = {}) const;

private:
    template <class T> static std::string Write(const void* value, std::string_view format) {
        return ToText(*static_cast<const T*>(value), format);
    }

    const void* m_value;
    size_t m_size = 0;
    std::string (*m_write)(const void* value, std::string_view format) = nullptr; // null for text
};

/// Replaces placeholders such as "{0}" and "{1:F1}" with the arguments of that index; "{{" and "}}" produce a single
/// brace. Throws FormatException if a placeholder isn't closed or has no argument.
std::string FormatList(std::string_view format, std::span<const FormatArgument> arguments);
template <class... T> std::string Format(std::string_view format, const T&... values) {
    return FormatList(format, std::array<FormatArgument, sizeof...(T)>{FormatArgument(values)...});
}

/// Joins the text forms of all items with the separator.
template <class List> std::string Join(std::string_view separator, const List& items) {
    std::string text;
    bool isFirst = true;
    for (const auto& item : items) {
        if (!std::exchange(isFirst, false)) text += separator;
        FormatArgument(item).AppendTo(text);
    }
    return text;
}

// ---- Implementation of the number formats

/// `size` is that of the original type: a negative hexadecimal number shows that many bytes.
std::string SignedToText(int64_t value, size_t size, std::string_view format);
std::string UnsignedToText(uint64_t value, std::string_view format);
/// Formats a number that is given as decimal text, such as "-12.50" or "1.5e-07".
std::string DigitsToText(std::string_view number, std::string_view format);

template <std::integral T> std::string ToText(T value, std::string_view format) {
    if constexpr (std::same_as<T, bool>)
        return value ? "True" : "False";
    else if constexpr (std::same_as<T, char>)
        return std::string(1, value);
    else if constexpr (std::signed_integral<T>)
        return SignedToText(value, sizeof value, format);
    else
        return UnsignedToText(value, format);
}

}
