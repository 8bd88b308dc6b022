#pragma once

#include "base/Format.h"
#include "base/Record.h"

#include <concepts>
#include <cstdint>
#include <exception>
#include <memory>
#include <string>
#include <string_view>
#include <type_traits>
#include <variant>

namespace base {
class Json;
}

namespace Aldermoor::Logging {

template <class T>
concept HasText = !std::derived_from<T, std::exception> && !base::Described<T> &&
                  (
                      requires(const T& value) { value.ToString(); } || requires(const T& value) { ToText(value); });

/// A value that is passed to the log: a string, a number, an exception, the members of a record except the secret ones,
/// or the text form of another object. It holds no reference to the object, so it can be written later and on another
/// thread.
class LogValue {
public:
    LogValue(std::nullptr_t = nullptr) noexcept;
    LogValue(std::string text) noexcept;
    LogValue(std::string_view text);
    LogValue(const char* text); // may be null
    LogValue(base::Json value);
    /// In a catch block, pass std::current_exception(): it preserves the type, causes and stack trace.
    LogValue(std::exception_ptr error) noexcept;
    LogValue(const std::exception&) = delete;

    template <class T>
    requires std::is_arithmetic_v<T> LogValue(T value)
    noexcept : LogValue(Number<Widest<T>>{value}) {}
    template <class E>
    requires std::is_enum_v<E> LogValue(E value) : LogValue(NameOrNumber(value)) {}
    template <base::Described T> LogValue(const T& record) : LogValue(base::RecordAccess::Of(record)) {}
    template <HasText T> LogValue(const T& value) : LogValue(base::FormatArgument(value)) {}

    LogValue(const LogValue&);
    LogValue(LogValue&&) noexcept;
    LogValue& operator=(const LogValue&);
    LogValue& operator=(LogValue&&) noexcept;
    ~LogValue();

    bool IsNull() const noexcept { return m_value.index() == 0; }
    /// Returns null if the value has another type. Integers are stored as int64_t or uint64_t.
    template <class T> const T* As() const noexcept { return std::get_if<T>(&m_value); }
    /// Returns a string unchanged, a record as JSON, and an exception with its causes and stack trace.
    std::string ToString() const;
    base::Json ToJson() const;

private:
    // The code that callers compile is kept small, since every file logs.
    template <class T> struct Number { T Value; };
    template <class T> explicit LogValue(Number<T> number) noexcept;
    template <class T>
    using Widest = std::conditional_t<std::is_floating_point_v<T> || std::same_as<T, bool>, T,
                                      std::conditional_t<std::is_signed_v<T>, int64_t, uint64_t>>;

    // If an object can't be converted to text, the value is the error message.
    explicit LogValue(base::AnyRecord record) noexcept;
    explicit LogValue(base::FormatArgument object) noexcept;
    template <class E> static auto NameOrNumber(E value) {
        if constexpr (base::NamedEnum<E>)
            return base::EnumText(value);
        else
            return static_cast<std::underlying_type_t<E>>(value);
    }

    std::variant<std::monostate, bool, int64_t, uint64_t, float, double, std::string, std::exception_ptr,
                 std::shared_ptr<const base::Json>>
        m_value;
};

}
