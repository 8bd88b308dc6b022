/*
 * Turns game values into sprite paths where one fixed pattern isn't enough: through special cases,
 * a lookup table or a folder that depends on the value. Nothing here keeps state or loads a
 * sprite. Many paths end in the text of an enum value, which ties the enum's names to the file
 * names. Where a value has no picture, some functions return an empty string, so callers must be
 * ready for that.
 */
#include "app/assets/AssetPathProvider.h"

#include "app/assets/LoadingViewType.h"
#include "base/Text.h"
#include "game/data/balance/EquipmentBalance.h"
#include "game/data/kinds/Arenas.h"
#include "game/data/kinds/PlayerLooks.h"
#include "game/data/records/EquipmentRecords.h"
#include "game/data/records/RewardContents.h"
#include "game/data/records/Rewards.h"
#include "game/data/util/TypeNames.h"

std::string AssetPathProvider::CharacterLogIcon(CharacterViewType type) {
    // The Trollheim variants share the pictures of the plain characters. The swap comes before
    // IsNPC, so it affects the folder as well as the file name.
    if (type == CharacterViewType::MilitiamanTrollheim) type = CharacterViewType::Militiaman;
    if (type == CharacterViewType::GuardianTrollheim) type = CharacterViewType::Guardian;
    return (IsNPC(type) ? "log_npc/log_npc_" : "log_characters/log_") + Lower(type);
}

std::string AssetPathProvider::RobbedGoodIcon(RobbedGoodType type) {
    // The index is the enum's value, so the order must match RobbedGoodType. Value 3 gives
    // "gui/hud/battle_icons/log_robbing/log_ind_gold".
    static constexpr const char* names[] = {nullptr, "glory", "money", "gold", "material", "rune"};
    const auto number = size_t(type);
    // Slot 0 is null and can't be appended to a string, hence the separate test. A negative value
    // becomes a huge size_t and, like a value above 5, gives an empty string.
    return number == 0 || number >= std::size(names) ? "" : BattleIcon("log_robbing/log_ind_") + names[number];
}

std::string AssetPathProvider::DefaultSNAvatar(AvatarType type, bool halfResolution) {
    if (type == AvatarType::VK) return DefaultVKAvatar(halfResolution);
    if (type == AvatarType::Facebook) return DefaultFacebookAvatar(halfResolution);
    throw base::Exception("Unknown type " + base::EnumText(type));
}

// Unknown gets the ending "question" instead of its enum text.
std::string AssetPathProvider::DefaultAvatar(AvatarType type, bool halfResolution) {
    return (halfResolution ? "gui/hud/battle_icons/log_default_avatars/log_avatar_"
                           : "gui/village/default_avatars/avatar_") +
           (type == AvatarType::Unknown ? "question" : Underscored(type));
}
std::string AssetPathProvider::RingIcon(VIPRingType ringType) {
    return ringType == VIPRingType::Default ? "" : "gui/village/ring_icons/ring_icon_" + Underscored(ringType);
}
std::string AssetPathProvider::ChatPlayerPlate(VIPRingType ringType) {
    // The explicit std::string is needed, because C++ can't add two string literals with a plus
    // sign.
    return std::string("gui/village/chat_icons/name_plates/btn_") +
           (ringType == VIPRingType::Moderator ? "moderator" : "user");
}

// ---- Arenas and battles

std::string AssetPathProvider::GetArenaPreviewPath(ArenaType arenaType) {
    // Only these two share the random preview. Paris borrows its loading screen from another
    // arena, but has a preview path of its own.
    if (arenaType == ArenaType::TestingRoom || arenaType == ArenaType::Ting) return GetRandomArenaPreviewPath();
    return "gui/village/arena_previews/" + Lower(arenaType) + "_screen";
}

/// Returns the arena whose pictures the loading screen shows. Some arenas use those of Breendalen.
static ArenaType ArenaWithPictures(ArenaType arena) {
    const bool usesOwn = arena != ArenaType::Paris && arena != ArenaType::Ting && arena != ArenaType::TestingRoom;
    return usesOwn ? arena : ArenaType::Breendalen;
}
std::string AssetPathProvider::LoadginScreen(LoadingViewType type, ArenaType arenaType) {
    // Tested before GroupOf, so this battle gets its own screen whatever its group is.
    if (type == LoadingViewType::TutorialFirstBattle) return "gui/battle_loading_screen_2048x2048";
    const auto group = GroupOf(type);
    // Only the battle group depends on the arena. For the other groups arenaType is ignored.
    if (group == LoadingViewType::Battle)
        return "gui/loading_screen_battle/loading_screen_background_" + Lower(ArenaWithPictures(arenaType));
    return "gui/" + Lower(group) + "_loading_screen_2048x2048";
}
std::string AssetPathProvider::LoadingScreenArenaMinimap(ArenaType arenaType) {
    return "gui/loading_screen_battle/loading_screen_map_" + Lower(ArenaWithPictures(arenaType));
}

std::string AssetPathProvider::BattleModIcon(ZR_Core::BattleModType battleModType) {
    using ZR_Core::BattleModType;
    const std::string folder = "gui/village/battle_mods/";
    switch (battleModType) {
    case BattleModType::CharacterCount: return folder + "character_count";
    case BattleModType::PlayerCount: return folder + "player_count";
    case BattleModType::RespawnTime:
    case BattleModType::RespawnTimeWithoutDrakkar: return folder + "respawn_time";
    case BattleModType::GlyphsDisabled: return folder + "no_glyphs";
    case BattleModType::LootDisabled: return folder + "no_loot";
    // This picture comes from outside the folder used by the other cases.
    case BattleModType::TimeToStartBattle: return "gui/icons/clock";
    default: return "";
    }
}

// ---- Items and rewards

std::string AssetPathProvider::RankIcon(const ZR_Core::RecipeDesc& recipeDesc, const ZR_Core::EquipmentItemDesc* item) {
    // The bool counts as 1 for a unique item, and as 0 for other items or a null `item`. A unique
    // item of rank 5 therefore gets the icon of rank 4.
    return RankIcon(recipeDesc.Rank - (item && item->IsUnique));
}
std::string AssetPathProvider::ChoiceRewardIcon(const ZR_Core::ChoiceRewardDesc& desc) {
    // The first choice alone decides the picture, so the list must not be empty. Casting to a
    // reference throws std::bad_cast if that choice isn't a cards reward.
    const auto& cards = dynamic_cast<const ZR_Core::CardsRewardDesc&>(*desc.ChoiceRewards[0].BalanceDesc);
    return "gui/village/artifacts/card_" + Lower(cards.Quality) + "_reward";
}
std::string AssetPathProvider::RewardIcon(RewardType rewardType) {
    switch (rewardType) {
    case RewardType::Blessing: return "gui/village/artifacts/card_blessing";
    case RewardType::RunesSacks: return "gui/village/artifacts/card_runes_sacks";
    case RewardType::MaterialsSacks: return "gui/village/artifacts/card_materials_sacks";
    default: return "";
    }
}

std::string AssetPathProvider::VillagePath(const std::string& path, int32_t number, int32_t digits) {
    // With 2 digits the format is "D2", the .NET notation for padding with zeros: 7 becomes "07",
    // and 12 stays "12".
    return "gui/village/" + path + base::ToText(number, "D" + std::to_string(digits));
}
std::string AssetPathProvider::LowerName(std::string_view name) { return base::ToLower(name); }
std::string AssetPathProvider::UnderscoredName(std::string_view name) {
    return ZR_Core::Utils::ToLowerInvariantWithUnderscores(name);
}
