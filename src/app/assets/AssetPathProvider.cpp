#include "app/assets/AssetPathProvider.h"

#include "base/Text.h"
#include "game/data/util/TypeNames.h"

std::string AssetPathProvider::CharacterLogIcon(CharacterViewType type) {
    if (type == CharacterViewType::MilitiamanTrollheim) type = CharacterViewType::Militiaman;
    if (type == CharacterViewType::GuardianTrollheim) type = CharacterViewType::Guardian;
    return (IsNPC(type) ? "log_npc/log_npc_" : "log_characters/log_") + Lower(type);
}

std::string AssetPathProvider::RobbedGoodIcon(RobbedGoodType type) {
    static constexpr const char* names[] = {nullptr, "glory", "money", "gold", "material", "rune"};
    const auto number = size_t(type);
    return number == 0 || number >= std::size(names) ? "" : BattleIcon("log_robbing/log_ind_") + names[number];
}

std::string AssetPathProvider::LowerName(std::string_view name) { return base::ToLower(name); }
std::string AssetPathProvider::UnderscoredName(std::string_view name) {
    return ZR_Core::Utils::ToLowerInvariantWithUnderscores(name);
}
