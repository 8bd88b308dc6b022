#pragma once

#include "base/Format.h"

#include <concepts>
#include <cstdint>
#include <exception>
#include <string>
#include <string_view>
#include <type_traits>
#include <variant>
#include <vector>

namespace Aldermoor::Logging {

struct LogProperty;

enum class TextStyle {
    Plain,  // a text as it is, a structure as { Name: "text", Other: 5 }
    Quoted, // the same, with a text in double quotes too
    Json,
};

template <class T>
concept HasText = !std::derived_from<T, std::exception> &&
                  (requires(const T& value) { value.ToString(); } || requires(const T& value) { ToText(value); });

/// What a caller gives to the log: a text, a number, an error, or the text form of an object. It keeps nothing of the
/// object itself, so it can be written later and on another thread.
class LogValue {
public:
    using Sequence = std::vector<LogValue>;
    using Structure = std::vector<LogProperty>;

    LogValue(std::nullptr_t = nullptr) noexcept;
    LogValue(std::string text) noexcept;
    LogValue(std::string_view text);
    LogValue(const char* text);
    LogValue(Sequence elements) noexcept;
    LogValue(Structure members) noexcept;
    /// In a catch block pass std::current_exception(): it keeps the error's kind, causes and stack.
    LogValue(std::exception_ptr error) noexcept;
    LogValue(const std::exception&) = delete;

    LogValue(std::same_as<bool> auto value) noexcept : LogValue(Exact<bool>{value}) {}
    LogValue(std::signed_integral auto value) noexcept : LogValue(Exact<int64_t>{value}) {}
    template <std::unsigned_integral T>
        requires(!std::same_as<T, bool>)
    LogValue(T value) noexcept : LogValue(Exact<uint64_t>{value}) {}
    LogValue(float value) noexcept;
    LogValue(double value) noexcept;
    template <class E>
        requires std::is_enum_v<E>
    LogValue(E value) : LogValue(NameOrNumber(value)) {}
    template <HasText T> LogValue(const T& value) : LogValue(TextOf(value)) {}

    LogValue(const LogValue&);
    LogValue(LogValue&&) noexcept;
    LogValue& operator=(LogValue) noexcept;
    ~LogValue();

    bool IsNull() const noexcept { return std::holds_alternative<std::monostate>(m_value); }
    /// Null when the value is of another kind.
    template <class T> const T* As() const noexcept { return std::get_if<T>(&m_value); }
    std::string ToString(TextStyle style = TextStyle::Plain) const;

private:
    template <class T> struct Exact {
        T Value;
    };
    template <class T> static std::string TextOf(const T& value) {
        using base::ToText;
        return ToText(value);
    }
    template <class E> static auto NameOrNumber(E value) {
        if constexpr (base::NamedEnum<E>)
            return base::EnumText(value);
        else
            return static_cast<std::underlying_type_t<E>>(value);
    }
    explicit LogValue(Exact<bool> value) noexcept;
    explicit LogValue(Exact<int64_t> value) noexcept;
    explicit LogValue(Exact<uint64_t> value) noexcept;

    std::variant<std::monostate, bool, int64_t, uint64_t, float, double, std::string, std::exception_ptr, Sequence,
                 Structure>
        m_value;
};

struct LogProperty {
    std::string Name;
    LogValue Value;
};

}
