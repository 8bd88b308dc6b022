/*
 * Converts one scalar to a requested C++ type by visiting the variant with a Converter, which has
 * an overload for each kind of source value. Null gives nullopt, texts are parsed, and numbers are
 * checked against the range of an integer target. The specialization for std::string turns
 * everything but null into text.
 */
#include "base/JsonScalar.h"

#include "base/Format.h"
#include "base/Text.h"

namespace base {

namespace {
template <class T> struct Converter {
    std::optional<T> operator()(std::monostate) const { return std::nullopt; }
    std::optional<T> operator()(std::string_view text) const { return TryParse<T>(text); }
    std::optional<T> operator()(bool value) const { return static_cast<T>(value); }
    std::optional<T> operator()(std::integral auto value) const {
        // Comes first because std::in_range doesn't accept bool. For int8_t, 127 converts and 128
        // gives nullopt.
        if constexpr (std::same_as<T, bool>)
            return value != 0;
        else if constexpr (std::integral<T>)
            return std::in_range<T>(value) ? std::optional(static_cast<T>(value)) : std::nullopt;
        else
            return static_cast<T>(value);
    }
    std::optional<T> operator()(double value) const {
        if constexpr (std::same_as<T, bool>) return value != 0;
        if constexpr (std::floating_point<T>) return static_cast<T>(value);
        const double whole = std::nearbyint(value);
        // The maximum value plus one is a power of two, so a double represents it exactly.
        const double end = std::ldexp(1.0, std::numeric_limits<T>::digits);
        // For int8_t, end is 128: 127.4 rounds to 127 and fits, 127.5 rounds to 128 and doesn't.
        // The negated condition also rejects NaN, for which both comparisons are false. For
        // unsigned types, -0.4 rounds to negative zero, which passes as 0.
        if (!(whole < end && whole >= (std::is_signed_v<T> ? -end : 0))) return std::nullopt;
        return static_cast<T>(whole);
    }
};

template <> struct Converter<std::string> {
    std::optional<std::string> operator()(std::monostate) const { return std::nullopt; }
    std::optional<std::string> operator()(const auto& value) const { return ToText(value); }
};
}

template <class T> std::optional<T> ConvertJson(const JsonScalar& scalar) { return std::visit(Converter<T>(), scalar); }

template std::optional<bool> ConvertJson(const JsonScalar&);
template std::optional<int8_t> ConvertJson(const JsonScalar&);
template std::optional<int16_t> ConvertJson(const JsonScalar&);
template std::optional<int32_t> ConvertJson(const JsonScalar&);
template std::optional<int64_t> ConvertJson(const JsonScalar&);
template std::optional<uint8_t> ConvertJson(const JsonScalar&);
template std::optional<uint16_t> ConvertJson(const JsonScalar&);
template std::optional<uint32_t> ConvertJson(const JsonScalar&);
template std::optional<uint64_t> ConvertJson(const JsonScalar&);
template std::optional<float> ConvertJson(const JsonScalar&);
template std::optional<double> ConvertJson(const JsonScalar&);
template std::optional<std::string> ConvertJson(const JsonScalar&);

}
