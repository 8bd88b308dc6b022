#pragma once

#include "base/Errors.h"
#include "base/JsonWriter.h"

#include <concepts>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace base {

/// Thrown for invalid JSON. The functions in RecordJson.h also throw it for values that don't fit the C++ type.
BASE_EXCEPTION(JsonException, FormatException, "The text isn't valid JSON.")

/// Hand-written files may contain comments and trailing commas.
enum class JsonSource { Machine, HandWritten };

template <class V> struct NamedValue {
    std::string Name;
    V Value;
    bool operator==(const NamedValue&) const = default;
};

/// A JSON value of any type, for text without a record class of its own. Reading is lenient: anything missing is null,
/// and null has no members and no items and converts to no other type.
///
///     const Json answer = Json::Parse(text);
///     if (answer["error"].IsNull()) Show(answer["user"]["name"].Get<std::string>("nobody"));
class Json {
public:
    using Array = std::vector<Json>;
    using Object = std::vector<NamedValue<Json>>; // in document order

    Json() noexcept = default;
    Json(std::nullptr_t) noexcept {}
    Json(bool value) noexcept : m_value(value) {}
    template <std::signed_integral T> Json(T value) noexcept : m_value(int64_t{value}) {}
    template <std::unsigned_integral T> Json(T value) noexcept : m_value(uint64_t{value}) {}
    Json(double value) noexcept : m_value(value) {}
    Json(std::string value) noexcept : m_value(std::move(value)) {}
    Json(std::string_view value) : m_value(std::string(value)) {}
    Json(const char* value) : m_value(std::string(value)) {}
    Json(Array items) noexcept : m_value(std::move(items)) {}
    Json(Object members) noexcept : m_value(std::move(members)) {}

    /// Throws JsonException for an invalid text.
    static Json Parse(std::string_view text, JsonSource source = JsonSource::Machine);
    std::string ToString(JsonWriter::Layout layout = JsonWriter::Layout::OneLine) const;
    void WriteTo(JsonWriter& writer) const;

    bool IsNull() const noexcept { return m_value.index() == 0; }
    /// The value if it has exactly this type, or null. Parsed integers are int64_t, or uint64_t if they exceed its
    /// range.
    template <class T> const T* As() const noexcept { return std::get_if<T>(&m_value); }
    /// The value as a bool, number or text; converts between numbers and text. Nullopt if the value is null or doesn't
    /// fit a T.
    template <class T> std::optional<T> TryGet() const;
    template <class T> T Get(T defaultValue = {}) const { return TryGet<T>().value_or(std::move(defaultValue)); }

    const Json& operator[](std::string_view name) const;
    const Json& operator[](size_t index) const;
    /// Adds or replaces a member, and returns its value. If this Json is null, it becomes an object first.
    Json& Set(std::string_view name, Json value);

    const Array& Items() const;
    const Object& Members() const;

    bool operator==(const Json&) const = default;

private:
    std::variant<std::monostate, bool, int64_t, uint64_t, double, std::string, Array, Object> m_value;
};

}
