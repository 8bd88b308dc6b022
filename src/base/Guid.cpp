#include "base/Guid.h"

#include "base/Hex.h"
#include "base/SecureRandom.h"
#include "base/Text.h"

#include <charconv>

namespace base {

namespace {
constexpr uint8_t TextOrder[16] = {3, 2, 1, 0, 5, 4, 7, 6, 8, 9, 10, 11, 12, 13, 14, 15};
constexpr size_t Hyphens[] = {8, 13, 18, 23};
}

Guid Guid::NewGuid() {
    Guid guid;
    FillSecurely(guid.Bytes);
    guid.Bytes[7] = (guid.Bytes[7] & 0x0F) | 0x40; // version 4: random
    guid.Bytes[8] = (guid.Bytes[8] & 0x3F) | 0x80; // the standard layout
    return guid;
}

std::string Guid::ToString() const {
    std::array<uint8_t, 16> ordered;
    for (size_t i = 0; i < ordered.size(); ++i) ordered[i] = Bytes[TextOrder[i]];
    std::string text = ToHex(ordered);
    for (const size_t hyphen : Hyphens) text.insert(hyphen, 1, '-');
    return text;
}

std::optional<Guid> Guid::TryParse(std::string_view text) {
    text = Trim(text);
    if (text.starts_with('{') && text.ends_with('}')) text = text.substr(1, text.size() - 2);
    std::string digits(text);
    if (digits.size() == 36)
        for (size_t i = 4; i-- > 0;)
            if (digits[Hyphens[i]] == '-') digits.erase(Hyphens[i], 1);
    if (digits.size() != 32 || digits.find_first_not_of("0123456789abcdefABCDEF") != digits.npos) return std::nullopt;
    Guid guid;
    for (size_t i = 0; i < 16; ++i) std::from_chars(&digits[2 * i], &digits[2 * i] + 2, guid.Bytes[TextOrder[i]], 16);
    return guid;
}

Guid Guid::Parse(std::string_view text) {
    if (const auto guid = TryParse(text)) return *guid;
    ThrowCannotParse(text);
}

}
