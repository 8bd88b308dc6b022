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

/// JSON text that can't be read, or a value that its target can't take.
BASE_EXCEPTION(JsonException, FormatException, "The text is no JSON.")

/// Files that people write may hold comments and a comma after the last value.
enum class JsonSource { Machine, HandWritten };

template <class V> struct NamedValue {
    std::string Name;
    V Value;
    bool operator==(const NamedValue&) const = default;
};

/// A JSON value of any shape, for texts without a record of their own. Reading is loose: what isn't there is null, and
/// null has no members, no items and none of the values asked for.
///
///     const Json answer = Json::Parse(text);
///     if (answer["error"].IsNull()) Show(answer["user"]["name"].Get<std::string>("nobody"));
class Json {
public:
    using Array = std::vector<Json>;
    using Object = std::vector<NamedValue<Json>>; // in the order of the text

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

    /// Throws JsonException.
    static Json Parse(std::string_view text, JsonSource source = JsonSource::Machine);
    std::string ToString(JsonWriter::Layout layout = JsonWriter::Layout::OneLine) const;
    void WriteTo(JsonWriter& writer) const;

    bool IsNull() const noexcept { return m_value.index() == 0; }
    /// The value if it is of just this kind, or null. Integers are int64_t, or uint64_t beyond its range.
    template <class T> const T* As() const noexcept { return std::get_if<T>(&m_value); }
    /// The value as a bool, number or text, also where a number stands as a text or the other way round. None for null
    /// and for what a T can't hold.
    template <class T> std::optional<T> TryGet() const;
    template <class T> T Get(T otherwise = {}) const { return TryGet<T>().value_or(std::move(otherwise)); }

    const Json& operator[](std::string_view name) const;
    const Json& operator[](size_t index) const;
    /// Adds a member or replaces its value. Null becomes an object.
    Json& Set(std::string_view name, Json value);

    const Array& Items() const;
    const Object& Members() const;

    bool operator==(const Json&) const = default;

private:
    std::variant<std::monostate, bool, int64_t, uint64_t, double, std::string, Array, Object> m_value;
};

}
