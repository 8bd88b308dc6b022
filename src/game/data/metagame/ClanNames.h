#pragma once

#include <cstdint>
#include <string_view>

// Rules for clan texts.

namespace ZR::MetagameService::Clans {

// In UTF-16 units.
constexpr int32_t ClanNameMinLength = 3;
constexpr int32_t ClanNameMaxLength = 20;

bool ContainsForbiddenSymbols(std::string_view text);
/// True if the name is blank, too short, too long, or contains an invalid character or two spaces in a row.
bool ClanNameInvalid(std::string_view name);

}
