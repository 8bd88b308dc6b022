#pragma once

#include <string>
#include <string_view>

namespace ZR_Core::Utils {

/// Converts type names to the names of files and keys: "CharacterLevelUpDesc" becomes "character_level_up_desc".
/// Letters after a digit don't get an underscore: "Ability1Level" becomes "ability_1level".
std::string ToLowerInvariantWithUnderscores(std::string_view name);

}
