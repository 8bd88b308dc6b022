#pragma once

#include "base/Enum.h"

#include <array>
#include <concepts>
#include <span>
#include <utility>

// The text forms of values, the same on every device:
//
//     Format("{0:F1} of {1:D3}, {2}", 0.25f, 7, true)               "0.3 of 007, True"
//     Format("{0:yyyy-MM-dd HH:mm:ss.fffff}", clock.UtcNow())
//     ToText(12500, "N0")                                           "12,500"
//
// A type takes part by a ToString member, with or without a format, or by an overload of ToText in its own namespace.

namespace base {

// Formats of numbers: "D3" fills up with zeros, "F2" has so many decimals, "N2" also separates thousands by commas,
// "X2" is hexadecimal ("x2" in small letters), and a picture such as "0.00", "#,##0.#" or "#0.0%" names the digits to
// show. Halves are rounded away from zero. Without a format a float becomes the shortest text that reads back as
// itself. FormatException is thrown for any other format.
std::string ToText(float value, std::string_view format = {});
std::string ToText(double value, std::string_view format = {});
template <std::integral T> std::string ToText(T value, std::string_view format = {});

inline std::string ToText(std::string_view value, std::string_view = {}) { return std::string(value); }

/// The value's name, or its number where the format is one of a number.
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

/// Nothing for a value that is missing.
template <class T> std::string ToText(const std::optional<T>& value, std::string_view format = {}) {
    return value ? ToText(*value, format) : std::string();
}

/// A value of any kind that is to be written. It refers to the value.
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
    std::string (*m_write)(const void* value, std::string_view format) = nullptr; // none for a text
};

/// Fills the holes "{0}", "{1:F1}" with the arguments of that number; "{{" and "}}" stand for one brace.
/// Throws FormatException for a hole that isn't closed or has no argument.
std::string FormatList(std::string_view format, std::span<const FormatArgument> arguments);
template <class... T> std::string Format(std::string_view format, const T&... values) {
    return FormatList(format, std::array<FormatArgument, sizeof...(T)>{FormatArgument(values)...});
}

/// The text forms of all items, with the separator between them.
template <class List> std::string Join(std::string_view separator, const List& items) {
    std::string text;
    bool isFirst = true;
    for (const auto& item : items) {
        if (!std::exchange(isFirst, false)) text += separator;
        FormatArgument(item).AppendTo(text);
    }
    return text;
}

// ---- Behind the numbers

std::string SignedToText(int64_t value, size_t size, std::string_view format);
std::string UnsignedToText(uint64_t value, std::string_view format);
/// A number given as decimal text, such as "-12.50" or "1.5e-07".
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
