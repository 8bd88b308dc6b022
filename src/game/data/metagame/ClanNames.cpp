#include "game/data/metagame/ClanNames.h"

#include "base/Text.h"

namespace ZR::MetagameService::Clans {

bool ContainsForbiddenSymbols(std::string_view text) {
    constexpr std::array<std::string_view, 10> Forbidden = {"~", "'", "√", "÷", "×", "△", "€", "¢", "\"", "\\"};
    return std::ranges::any_of(Forbidden, [&](std::string_view symbol) { return text.find(symbol) != text.npos; });
}

/// True for characters without a glyph, for those that break the line or change the writing direction, for combining
/// marks, and for all spaces except the regular one. They would allow clans to imitate the names of others or to appear
/// nameless, and stacked marks would cover neighbouring text.
static bool IsMisleading(char32_t character) {
    constexpr std::pair<char32_t, char32_t> Ranges[] = {
        {0x00, 0x1F},       {0x7F, 0xA0},       {0xAD, 0xAD},      {0x300, 0x36F},   {0x483, 0x489},   {0x61C, 0x61C},
        {0x115F, 0x1160},   {0x1680, 0x1680},   {0x17B4, 0x17B5},  {0x180B, 0x180F}, {0x1AB0, 0x1AFF}, {0x1DC0, 0x1DFF},
        {0x2000, 0x200F},   {0x2028, 0x202F},   {0x205F, 0x206F},  {0x20D0, 0x20FF}, {0x2800, 0x2800}, {0x3000, 0x3000},
        {0x3164, 0x3164},   {0xFE00, 0xFE0F},   {0xFE20, 0xFE2F},  {0xFEFF, 0xFEFF}, {0xFFA0, 0xFFA0}, {0xFFF0, 0xFFFB},
        {0x1BCA0, 0x1BCA3}, {0x1D173, 0x1D17A}, {0xE0000, 0xE0FFF}};
    return std::ranges::any_of(
        Ranges, [=](const auto& range) { return character >= range.first && character <= range.second; });
}

static bool ContainsMisleading(std::string_view text) {
    while (!text.empty())
        if (IsMisleading(base::PopCharacter(text))) return true;
    return false;
}

bool ClanNameInvalid(std::string_view name) {
    const auto length = static_cast<int32_t>(base::Utf16Length(name));
    return base::Trim(name).empty() || length < ClanNameMinLength || length > ClanNameMaxLength ||
           ContainsForbiddenSymbols(name) || ContainsMisleading(name) || name.find("  ") != name.npos;
}

}
