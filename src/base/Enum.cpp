#include "base/Enum.h"

#include "base/Errors.h"
#include "base/Text.h"

#include <charconv>

namespace base {

namespace {
/// Returns the text before the next separator, trimmed, and removes it together with the separator.
std::string_view PopUntil(std::string_view& text, std::string_view separator) {
    const size_t end = std::min(text.find(separator), text.size());
    const std::string_view part = text.substr(0, end);
    text.remove_prefix(std::min(end + separator.size(), text.size()));
    return Trim(part);
}

std::optional<uint64_t> ToNumber(std::string_view digits, int base) {
    uint64_t number = 0;
    const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), number, base);
    if (error != std::errc() || end != digits.data() + digits.size()) return std::nullopt;
    return number;
}

bool LooksLikeNumber(std::string_view text) {
    return !text.empty() && ((text[0] >= '0' && text[0] <= '9') || text[0] == '-' || text[0] == '+');
}
}

EnumInfo::EnumInfo(const char* name, const char* text, size_t size, bool isSigned, bool isFlags)
    : m_name(name), m_size(static_cast<uint8_t>(size)), m_isSigned(isSigned), m_isFlags(isFlags) {
    int64_t next = 0;
    for (std::string_view rest = text; !rest.empty();) {
        std::string_view expression = PopUntil(rest, ",");
        if (expression.empty()) continue; // a trailing comma
        const std::string_view valueName = PopUntil(expression, "=");
        const int64_t value = expression.empty() ? next : Evaluate(expression);
        m_entries.push_back({valueName, value});
        next = value + 1;
    }
    m_byValue = m_byName = m_entries;
    // Equal values are sorted by the position of their names in `text`, so that the first declared name is kept.
    std::ranges::sort(m_byValue, {}, [](const Entry& entry) { return std::pair(entry.Value, entry.Name.data()); });
    const auto repeated = std::ranges::unique(m_byValue, {}, &Entry::Value);
    m_byValue.erase(repeated.begin(), repeated.end());
    std::ranges::sort(m_byName, {}, &Entry::Name);
}

int64_t EnumInfo::Evaluate(std::string_view expression) const {
    int64_t value = 0;
    while (!expression.empty()) {
        std::string_view shift = PopUntil(expression, "|");
        const auto operand = EvaluateOperand(PopUntil(shift, "<<"));
        const auto distance = shift.empty() ? 0 : EvaluateOperand(Trim(shift));
        if (!operand || !distance) throw FormatException("Can't read the values of " + std::string(m_name) + ".");
        value |= static_cast<int64_t>(static_cast<uint64_t>(*operand) << *distance);
    }
    return value;
}

std::optional<int64_t> EnumInfo::EvaluateOperand(std::string_view text) const {
    if (text.starts_with("0x")) return ToNumber(text.substr(2), 16);
    if (LooksLikeNumber(text)) return ParseNumber(text);
    const auto entry = std::ranges::find(m_entries, text, &Entry::Name);
    return entry != m_entries.end() ? std::optional(entry->Value) : std::nullopt;
}

int64_t EnumInfo::Load(const void* value) const noexcept {
    int64_t number = 0;
    std::memcpy(&number, value, m_size);
    const int unused = 64 - 8 * m_size;
    return m_isSigned ? number << unused >> unused : number;
}

std::string_view EnumInfo::NameOf(int64_t value) const noexcept {
    const auto found = std::ranges::lower_bound(m_byValue, value, {}, &Entry::Value);
    return found != m_byValue.end() && found->Value == value ? found->Name : std::string_view();
}

std::optional<int64_t> EnumInfo::ValueOf(std::string_view name) const noexcept {
    const auto found = std::ranges::lower_bound(m_byName, name, {}, &Entry::Name);
    return found != m_byName.end() && found->Name == name ? std::optional(found->Value) : std::nullopt;
}

std::string EnumInfo::TextOf(int64_t value) const {
    if (const std::string_view name = NameOf(value); !name.empty()) return std::string(name);
    std::string text;
    int64_t left = value;
    // Starts with the highest values, so that a name for several flags is preferred to the names of its flags.
    for (auto entry = m_byValue.rbegin(); m_isFlags && entry != m_byValue.rend(); ++entry) {
        if (!entry->Value || (left & entry->Value) != entry->Value) continue;
        left &= ~entry->Value;
        text = std::string(entry->Name) + (text.empty() ? "" : ", ") + text;
    }
    if (!text.empty() && !left) return text;
    return m_isSigned ? std::to_string(value) : std::to_string(static_cast<uint64_t>(value));
}

std::optional<int64_t> EnumInfo::Parse(std::string_view text) const {
    if (const auto value = ValueOf(text)) return value; // the usual case
    text = Trim(text);
    if (LooksLikeNumber(text)) return ParseNumber(text);
    if (text.empty()) return std::nullopt;
    int64_t value = 0;
    while (!text.empty()) {
        const auto part = ValueOf(PopUntil(text, ","));
        if (!part) return std::nullopt;
        value |= *part;
    }
    return value;
}

std::optional<int64_t> EnumInfo::ParseNumber(std::string_view text) const {
    const bool isNegative = text.starts_with('-');
    const auto magnitude = ToNumber(text.substr(isNegative || text.starts_with('+')), 10);
    const uint64_t largest = (m_isSigned ? INT64_MAX : UINT64_MAX) >> (64 - 8 * m_size);
    if (!magnitude || *magnitude > largest + isNegative || (isNegative && !m_isSigned)) return std::nullopt;
    return static_cast<int64_t>(isNegative ? 0 - *magnitude : *magnitude);
}

void ThrowNoSuchName(const EnumInfo& info, std::string_view text) {
    throw ArgumentException("Requested value '" + std::string(text) + "' was not found in " + std::string(info.Name()) +
                            ".");
}

}
