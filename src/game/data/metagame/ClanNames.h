#pragma once

#include <cstdint>
#include <string_view>

// Rules for clan texts.

namespace ZR::MetagameService::Clans {

constexpr int32_t ClanNameMinLength = 3;
constexpr int32_t ClanNameMaxLength = 20; // in UTF-16 units, like the others

bool ContainsForbiddenSymbols(std::string_view text);
/// True if the name is blank, too short, too long, or contains an invalid character.
bool ClanNameInvalid(std::string_view name);

}
