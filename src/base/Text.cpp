/*
 * Handles text as UTF-8 in byte strings, one code point at a time. Most functions decode with
 * PopCharacter, look at or map the code point, and encode it again with AppendCharacter. Malformed
 * bytes decode to ReplacementCharacter instead of raising an error, so they come out replaced
 * wherever text is rebuilt. Positions and lengths in UTF-16 units are computed by conversion, as
 * the strings themselves hold no such units. Character classes and case come from utf8proc, with
 * shortcuts for ASCII.
 */
#include "base/Text.h"

#include "base/Errors.h"

#include <charconv>

#include <utf8proc.h>

namespace base {

// ---- Characters

namespace {
bool IsHighSurrogate(char32_t c) { return c >= 0xD800 && c < 0xDC00; }
bool IsLowSurrogate(char32_t c) { return c >= 0xDC00 && c < 0xE000; }
bool IsAscii(char32_t c) { return c < 0x80; }
bool IsAscii(std::string_view text) {
    return std::ranges::all_of(text, [](char c) { return static_cast<unsigned char>(c) < 0x80; });
}
size_t Utf16UnitCount(char32_t c) { return c < 0x10000 ? 1 : 2; }

utf8proc_category_t CategoryOf(char32_t c) { return utf8proc_category(static_cast<utf8proc_int32_t>(c)); }

/// The size in bytes of a character that starts with this byte, or 0 if no character does.
size_t SizeByLead(uint8_t lead) {
    if (lead < 0x80) return 1;
    // 0x80 to 0xBF only continue a character, and 0xC0 and 0xC1 could only start overlong forms of
    // ASCII.
    if (lead < 0xC2) return 0;
    return lead < 0xE0 ? 2 : lead < 0xF0 ? 3 : lead < 0xF5 ? 4 : 0;
}

/// True if `second` may follow the lead byte. This rejects overlong encodings and code points beyond Unicode. For later
/// bytes, `lead` is 0: they have no such limits.
bool CanFollow(uint8_t lead, uint8_t second) {
    // After 0xE0, a second byte below 0xA0 would encode a number below 0x800, which fits in two
    // bytes. After 0xF4, 0x8F is the last one that stays within U+10FFFF. Surrogates, such as ED
    // A0 80, pass this test, so callers that can't accept them must check for them.
    const uint8_t minimum = lead == 0xE0 ? 0xA0 : lead == 0xF0 ? 0x90 : 0x80;
    const uint8_t maximum = lead == 0xF4 ? 0x8F : 0xBF;
    return second >= minimum && second <= maximum;
}
}

// The text must not be empty. At least one byte is removed even if it is malformed, so loops that
// pop until the text is empty always end.
char32_t PopCharacter(std::string_view& text) {
    const auto lead = static_cast<uint8_t>(text[0]);
    const size_t size = SizeByLead(lead);
    // The mask keeps the payload of the lead byte: 5, 4 or 3 bits for sizes 2, 3 and 4. For E2 82
    // AC, this gives 0x2, then 0x82, then 0x20AC, the euro sign.
    char32_t character = size == 1 ? lead : lead & (0x7F >> size);
    size_t read = 1;
    for (; read < size && read < text.size(); ++read) {
        const auto byte = static_cast<uint8_t>(text[read]);
        // The byte that doesn't fit isn't consumed, since it may start the next character: E2 41
        // becomes a replacement character and then 'A'.
        if (!CanFollow(read == 1 ? lead : 0, byte)) break;
        character = character << 6 | (byte & 0x3F);
    }
    text.remove_prefix(read);
    // A size of 0 never equals `read`, so an invalid lead byte ends up here as a replacement too.
    return read == size ? character : ReplacementCharacter;
}

// Does not check the code point: a surrogate is written as three bytes, which isn't valid UTF-8.
void AppendCharacter(std::string& text, char32_t c) {
    const auto continuationByte = [c](int shift) { return static_cast<char>(0x80 | (c >> shift & 0x3F)); };
    if (c < 0x80)
        text += static_cast<char>(c);
    else if (c < 0x800)
        text += {static_cast<char>(0xC0 | c >> 6), continuationByte(0)};
    else if (c < 0x10000)
        text += {static_cast<char>(0xE0 | c >> 12), continuationByte(6), continuationByte(0)};
    else
        text += {static_cast<char>(0xF0 | c >> 18), continuationByte(12), continuationByte(6), continuationByte(0)};
}

bool IsLetter(char32_t c) {
    const auto category = CategoryOf(c);
    // Relies on utf8proc numbering the letter categories LU, LL, LT, LM and LO consecutively.
    return category >= UTF8PROC_CATEGORY_LU && category <= UTF8PROC_CATEGORY_LO;
}
bool IsDigit(char32_t c) { return CategoryOf(c) == UTF8PROC_CATEGORY_ND; }
bool IsUpper(char32_t c) { return CategoryOf(c) == UTF8PROC_CATEGORY_LU; }
bool IsLower(char32_t c) { return CategoryOf(c) == UTF8PROC_CATEGORY_LL; }
bool IsWhiteSpace(char32_t c) {
    if (IsAscii(c)) return c == ' ' || (c >= '\t' && c <= '\r');
    const auto category = CategoryOf(c);
    // U+0085, the next-line character, has the category of a control character, so the range of
    // separators doesn't include it.
    return c == 0x85 || (category >= UTF8PROC_CATEGORY_ZS && category <= UTF8PROC_CATEGORY_ZP);
}
char32_t ToUpper(char32_t c) {
    if (IsAscii(c)) return c >= 'a' && c <= 'z' ? c - 32 : c;
    // utf8proc would return U+1E9E, a capital ß that hardly anybody uses.
    return c == U'ß' ? c : utf8proc_toupper(static_cast<utf8proc_int32_t>(c));
}
char32_t ToLower(char32_t c) {
    if (IsAscii(c)) return c >= 'A' && c <= 'Z' ? c + 32 : c;
    return utf8proc_tolower(static_cast<utf8proc_int32_t>(c));
}

// ---- UTF-16 units

size_t Utf16Length(std::string_view text) {
    size_t length = 0;
    while (!text.empty()) length += Utf16UnitCount(PopCharacter(text));
    return length;
}

std::string Utf16Substring(std::string_view text, size_t start, size_t count) {
    // In ASCII text, each byte is one unit, so no conversion is needed. A start beyond the end is
    // clamped, because substr would throw; the result is then empty.
    if (IsAscii(text)) return std::string(text.substr(std::min(start, text.size()), count));
    const std::u16string units = ToUtf16(text);
    // A cut between the two halves of a surrogate pair leaves a lone surrogate in the result.
    return ToUtf8(std::u16string_view(units).substr(std::min(start, units.size()), count));
}

std::u16string ToUtf16(std::string_view text) {
    std::u16string units;
    // Enough for any text, as no character has more UTF-16 units than UTF-8 bytes.
    units.reserve(text.size());
    while (!text.empty()) {
        const char32_t character = PopCharacter(text);
        // 0xD7C0 is 0xD800 - (0x10000 >> 10).
        if (Utf16UnitCount(character) == 2) units += static_cast<char16_t>(0xD7C0 + (character >> 10));
        // For U+1F600, the high surrogate is 0xD7C0 + 0x7D = 0xD83D, and the low one is 0xDC00 |
        // 0x200 = 0xDE00.
        units += static_cast<char16_t>(Utf16UnitCount(character) == 2 ? 0xDC00 | (character & 0x3FF) : character);
    }
    return units;
}

std::string ToUtf8(std::u16string_view units) {
    std::string text;
    text.reserve(units.size());
    for (size_t i = 0; i < units.size(); ++i) {
        char32_t character = units[i];
        // Only a complete pair is combined. A lone surrogate is encoded as it is, and ToValidUtf8
        // can replace it later.
        if (IsHighSurrogate(character) && i + 1 < units.size() && IsLowSurrogate(units[i + 1]))
            character = 0x10000 + ((character & 0x3FF) << 10) + (units[++i] & 0x3FF);
        AppendCharacter(text, character);
    }
    return text;
}

/// Also returns false for valid text that contains U+FFFD.
static bool IsValidUtf8(std::string_view text) {
    while (!text.empty()) {
        uint64_t bytes = 0;
        if (text.size() >= sizeof bytes) std::memcpy(&bytes, text.data(), sizeof bytes);
        // Tests eight bytes at once: if none has its top bit set, all are ASCII and can be
        // skipped.
        if (text.size() >= sizeof bytes && (bytes & 0x8080808080808080) == 0) {
            text.remove_prefix(sizeof bytes);
            continue;
        }
        const char32_t character = PopCharacter(text);
        if (character == ReplacementCharacter || IsHighSurrogate(character) || IsLowSurrogate(character)) return false;
    }
    return true;
}

std::string ToValidUtf8(std::string text) {
    // Valid text with U+FFFD also takes the slow path below, but comes out unchanged.
    if (IsValidUtf8(text)) return text;
    std::string valid;
    for (std::string_view rest = text; !rest.empty();) {
        const char32_t character = PopCharacter(rest);
        AppendCharacter(valid,
                        IsHighSurrogate(character) || IsLowSurrogate(character) ? ReplacementCharacter : character);
    }
    return valid;
}

// ---- Conversions

namespace {
// Maps one code point to one code point, so a case change that needs several letters isn't
// possible. The size in bytes can still change.
std::string MapCharacters(std::string_view text, char32_t (*map)(char32_t)) {
    std::string mapped;
    mapped.reserve(text.size());
    while (!text.empty()) AppendCharacter(mapped, map(PopCharacter(text)));
    return mapped;
}
}

std::string WithoutControls(std::string text) {
    const auto isControl = [](char32_t c) { return (c < ' ' && c != '\n' && c != '\t') || (c >= 0x7F && c < 0xA0); };
    // A quick test on single bytes, which may be too strict but misses nothing. U+0080 to U+009F
    // take two bytes, so any non-ASCII byte leads to the full check; so does a tab, which is then
    // kept.
    const auto mayBeControl = [](char byte) { return uint8_t(byte) >= 0x7F || (uint8_t(byte) < ' ' && byte != '\n'); };
    if (std::ranges::none_of(text, mayBeControl)) return text;
    std::string result;
    for (std::string_view rest = text; !rest.empty();) {
        const char32_t character = PopCharacter(rest);
        AppendCharacter(result, isControl(character) ? ReplacementCharacter : character);
    }
    return result;
}

std::string ToUpper(std::string_view text) { return MapCharacters(text, ToUpper); }
std::string ToLower(std::string_view text) { return MapCharacters(text, ToLower); }

std::string_view Trim(std::string_view text) { return TrimStart(TrimEnd(text)); }

std::string_view TrimStart(std::string_view text) {
    // `rest` runs one character ahead, and `text` follows only if that character was white space.
    for (std::string_view rest = text; !rest.empty() && IsWhiteSpace(PopCharacter(rest));) text = rest;
    return text;
}

std::string_view TrimEnd(std::string_view text) {
    while (!text.empty()) {
        // Steps back over continuation bytes (binary 10xxxxxx) to the start of the last character.
        size_t last = text.size() - 1;
        while (last > 0 && (text[last] & 0xC0) == 0x80) --last;
        std::string_view character = text.substr(last);
        if (!IsWhiteSpace(PopCharacter(character))) break;
        text = text.substr(0, last);
    }
    return text;
}

std::string Replace(std::string_view text, std::string_view what, std::string_view with) {
    // An empty text would be found at position 0 again and again, without end.
    if (what.empty()) throw ArgumentException("The text to replace can't be empty.");
    std::string replaced;
    // Continues after each match and never searches the inserted text: replacing "aa" with "b" in
    // "aaa" gives "ba".
    for (size_t found; (found = text.find(what)) != text.npos; text.remove_prefix(found + what.size()))
        replaced.append(text, 0, found).append(with);
    return replaced.append(text);
}

// The parts point into `text`, so its characters must outlive them. "a,,b" gives "a", "" and "b"
// with EmptyParts::Keep, otherwise "a" and "b". Empty text gives one empty part or none.
std::vector<std::string_view> Split(std::string_view text, std::string_view separator, EmptyParts emptyParts) {
    std::vector<std::string_view> parts;
    for (;;) {
        const size_t end = text.find(separator);
        const std::string_view part = text.substr(0, end);
        if (!part.empty() || emptyParts == EmptyParts::Keep) parts.push_back(part);
        if (end == text.npos) return parts;
        text.remove_prefix(end + separator.size());
    }
}

// ---- Comparing

int CompareIgnoreCase(std::string_view a, std::string_view b) {
    while (!a.empty() && !b.empty()) {
        // Orders by the code points of the capitals, not by a language's rules: '_' comes after
        // all ASCII letters.
        const char32_t x = ToUpper(PopCharacter(a)), y = ToUpper(PopCharacter(b));
        if (x != y) return x < y ? -1 : 1;
    }
    // One text has ended, so the longer one is greater: "ab" against "ABC" gives -1.
    return static_cast<int>(!a.empty()) - static_cast<int>(!b.empty());
}

bool EqualsIgnoreCase(std::string_view a, std::string_view b) { return CompareIgnoreCase(a, b) == 0; }

// ---- Parsing

template <class T> std::optional<T> TryParse(std::string_view text) {
    text = Trim(text);
    // std::from_chars doesn't accept a plus sign. In "+-5" it is left in place, so that parsing
    // fails.
    if (text.starts_with('+') && !text.starts_with("+-")) text.remove_prefix(1);
    if (text.ends_with(')')) return std::nullopt; // rejects "nan(1)"
    T value{};
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    // The whole text must be used, so "12x" is rejected. For a number out of range, `end` is still
    // after its last digit.
    if (end != text.data() + text.size()) return std::nullopt;
    // The search starts at 1 to skip the number's own sign: "-1e400" is rejected as too large,
    // while "-1e-400" returns the initial 0.
    const bool isTooSmall = error == std::errc::result_out_of_range && text.find('-', 1) != text.npos; // "1e-400" is 0
    if (error != std::errc() && !isTooSmall) return std::nullopt;
    return value;
}

template <> std::optional<bool> TryParse<bool>(std::string_view text) {
    text = Trim(text);
    if (EqualsIgnoreCase(text, "True")) return true;
    return EqualsIgnoreCase(text, "False") ? std::optional(false) : std::nullopt;
}

// The template's body is in this source file, so a further numeric type needs its own line here.
template std::optional<int8_t> TryParse(std::string_view);
template std::optional<int16_t> TryParse(std::string_view);
template std::optional<int32_t> TryParse(std::string_view);
template std::optional<int64_t> TryParse(std::string_view);
template std::optional<uint8_t> TryParse(std::string_view);
template std::optional<uint16_t> TryParse(std::string_view);
template std::optional<uint32_t> TryParse(std::string_view);
template std::optional<uint64_t> TryParse(std::string_view);
template std::optional<float> TryParse(std::string_view);
template std::optional<double> TryParse(std::string_view);

void ThrowCannotParse(std::string_view text) {
    throw FormatException("Can't read '" + std::string(text) + "' as a value.");
}

void ThrowCannotParseInteger(std::string_view text) {
    // Tells a number that doesn't fit from text that isn't a number: "300" for an int8_t is an
    // overflow, while "1-2" has only permitted characters but fails to parse as a double.
    const bool isInteger = text.find_first_not_of("+-0123456789") == text.npos && TryParse<double>(text);
    if (isInteger) throw OverflowException("The number " + std::string(text) + " is too large or too small.");
    ThrowCannotParse(text);
}

}
