#pragma once

#include <cstdint>
#include <string_view>

// What the texts of a clan may hold.

namespace ZR::MetagameService::Clans {

constexpr int32_t ClanNameMinLength = 3;
constexpr int32_t ClanNameMaxLength = 20; // in UTF-16 units, as the other

bool ContainsForbiddenSymbols(std::string_view text);
/// Blank, too short, too long, or with a symbol that it can't have.
bool ClanNameInvalid(std::string_view name);

}
