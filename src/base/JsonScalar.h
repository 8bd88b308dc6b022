#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <variant>

namespace base {

/// A JSON value that has no parts, as the text gave it.
using JsonScalar = std::variant<std::monostate, bool, int64_t, uint64_t, double, std::string_view>;

/// The value as a bool, a number or a text. Numbers may stand as texts and the other way round; a fraction is rounded
/// to an integer, halves to even. None for null and for what a T can't hold.
template <class T> std::optional<T> ConvertJson(const JsonScalar& scalar);

}
