#pragma once

#include <array>
#include <compare>
#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>

namespace base {

/// A 128-bit identifier. `Bytes` is its binary form, in which the bytes of each of the first three groups are in the
/// reverse order of the text.
struct Guid {
    std::array<uint8_t, 16> Bytes{};

    /// Returns a new, unpredictable identifier.
    static Guid NewGuid();

    /// "00010003-0002-0000-0000-000000000000"
    std::string ToString() const;
    /// Also accepts text without hyphens, with braces around it, or in upper case.
    static std::optional<Guid> TryParse(std::string_view text);
    /// Throws FormatException for an invalid text.
    static Guid Parse(std::string_view text);

    auto operator<=>(const Guid&) const = default;
};

}

template <> struct std::hash<base::Guid> {
    size_t operator()(const base::Guid& guid) const noexcept {
        const auto halves = std::bit_cast<std::array<uint64_t, 2>>(guid.Bytes);
        return halves[0] ^ halves[1];
    }
};
