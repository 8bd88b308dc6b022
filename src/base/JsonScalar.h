#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <variant>

namespace base {

/// A JSON value that is neither an object nor an array, with the type that it has in the document.
using JsonScalar = std::variant<std::monostate, bool, int64_t, uint64_t, double, std::string_view>;

/// The value as a bool, number or text. Converts between numbers and text, and rounds fractions to integers, half to
/// even. Nullopt if the value is null or doesn't fit a T.
template <class T> std::optional<T> ConvertJson(const JsonScalar& scalar);

}
