#pragma once

#include <string>
#include <string_view>

namespace ZR_Core::Utils {

/// How the names of types become names of files and keys: "CharacterLevelUpDesc" gives "character_level_up_desc".
/// Letters after a digit get no underscore before them: "Ability1Level" gives "ability_1level".
std::string ToLowerInvariantWithUnderscores(std::string_view name);

}
