#include "game/data/metagame/ClanNames.h"

#include "base/Text.h"

namespace ZR::MetagameService::Clans {

bool ContainsForbiddenSymbols(std::string_view text) {
    constexpr std::array<std::string_view, 10> Forbidden = {"~", "'", "√", "÷", "×", "△", "€", "¢", "\"", "\\"};
    return std::ranges::any_of(Forbidden, [&](std::string_view symbol) { return text.find(symbol) != text.npos; });
}

bool ClanNameInvalid(std::string_view name) {
    const auto length = static_cast<int32_t>(base::Utf16Length(name));
    return base::Trim(name).empty() || length < ClanNameMinLength || length > ClanNameMaxLength ||
           ContainsForbiddenSymbols(name);
}

}
