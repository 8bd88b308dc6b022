/*
 * Builds sprite paths from enum values, levels, ranks and IDs. The functions are static and share
 * no state, so they can be called in any order. Most are one-line patterns that lean on the
 * private helpers at the end: VillagePath puts the village folder in front, while Lower and
 * Underscored turn an enum's text into part of a file name. The result is just a string, and no
 * function checks that a sprite exists there. Renaming an enum value can therefore change the file
 * that is requested.
 */
#pragma once

#include "app/profile/MiscSettings.h"
#include "game/data/kinds/CardTypes.h"
#include "game/data/kinds/CharacterKinds.h"
#include "game/data/kinds/ChatChannels.h"
#include "game/data/kinds/EffectGroups.h"
#include "game/data/kinds/Items.h"
#include "game/data/kinds/Metagame.h"
#include "game/data/kinds/Robbery.h"
#include "game/data/kinds/States.h"
#include "game/data/records/BattleHostRecords.h"
#include "game/data/records/Stacks.h"

// The fixed underlying type makes the enum usable by value here, without including its header.
enum class LoadingViewType : int32_t;
namespace ZR_Core {
// These records appear below only as references and pointers, so declaring them is enough. Code
// that reads their fields must include the full definitions.
struct RecipeDesc;
struct ChoiceRewardDesc;
struct EquipmentItemDesc;
}

/// The resource paths of the sprites that represent the game's values.
struct AssetPathProvider {
    // ---- Characters and abilities

    static std::string CharacterIcon(CharacterViewType type) { return "gui/hud/characters/character_" + Lower(type); }
    // Uses the same folder and prefix as the overload for view types, so values with the same text
    // in both enums lead to the same picture.
    static std::string CharacterIcon(CharacterType type) { return "gui/hud/characters/character_" + Lower(type); }
    // Extends the path from CharacterIcon, so a change to that pattern moves the big icons too.
    static std::string CharacterBigIcon(CharacterViewType type) { return CharacterIcon(type) + "_big"; }
    static std::string CharacterBigIcon(CharacterType type) { return CharacterIcon(type) + "_big"; }
    static std::string CharacterHistroyIcon(PremiumCharacterType type) {
        return VillagePath("history_icons/history_", type);
    }
    // Has the same prefix as CharacterHistroyIcon, with a fixed ending in place of a character.
    static std::string AllCharactersHistoryIcons() { return "gui/village/history_icons/history_all_characters"; }
    // The file name is the same as in CharacterEffectTimeFinishedTry; only the folder differs.
    static std::string CharacterEffect(CharacterEffectType type) {
        return "gui/hud/character_effects/" + Underscored(type);
    }
    /// For an effect whose main time is over, while its aftermath continues.
    static std::string CharacterEffectTimeFinishedTry(CharacterEffectType type) {
        return "gui/hud/character_effects/time_finished/" + Underscored(type);
    }
    static std::string CharacterStealthEffectIcon() { return "gui/hud/character_effects/stealth_icon"; }
    static std::string AbilityProgressMask() { return "gui/hud/character_effects/cooldown_mask"; }

    // The ID isn't padded: 7 ends in "glyph_icon_7" and 12 in "glyph_icon_12".
    static std::string GlyphIcon(int32_t glyphID) { return VillagePath("glyph_icons/glyph_icon_", glyphID); }
    static std::string GlyphStone(GlyphActivity activity) { return VillagePath("glyph_activity/glyph_", activity); }
    static std::string GlyphProgressMask() { return "gui/village/glyph_activity/glyphe_pentagonal_mask"; }
    static std::string GlyphType() { return "gui/village/glyph_types/glyph_type_pentagonal"; }
    static std::string Emoji(SmileyType type) { return "templates/ui/emoticons/battle_emoticons_" + Lower(type); }
    /// The emote as shown in battles, despite the name. All other places use Emoji.
    static std::string EmojiDeprecated(SmileyType type) {
        return "templates/ui/emoticons_deprecated/emoticons_" + Lower(type);
    }

    // ---- Players

    /// The version in half resolution is for the event feed of battles.
    static std::string DefaultAvatar(AvatarType type, bool halfResolution);
    static std::string DefaultFacebookAvatar(bool halfResolution) { return SocialAvatar(halfResolution, "facebook"); }
    static std::string DefaultVKAvatar(bool halfResolution) { return SocialAvatar(halfResolution, "vk"); }

    /// Throws if the avatar doesn't come from a social network.
    static std::string DefaultSNAvatar(AvatarType type, bool halfResolution);
    /// Empty if there is no ring.
    static std::string RingIcon(VIPRingType ringType);
    static std::string ChatPlayerPlate(VIPRingType ringType);
    // The enum's text keeps its own case here, unlike in the paths built with Lower or
    // Underscored.
    static std::string ChatChannelIcon(ChatChannelType type) {
        return "gui/village/chat_icons/chat_icon_" + base::EnumText(type);
    }
    static std::string PremiumChatPlayerPlate() { return "gui/village/chat_icons/name_plates/btn_premium"; }
    // The number sits in the middle of the name: place 1 gives
    // "gui/village/leaderboard_icons/cup_1_place".
    static std::string LeaderBoardCupIcon(int32_t place) {
        return VillagePath("leaderboard_icons/cup_", place) + "_place";
    }
    // League 3 ends in "ligue_icon_03", because two digits are requested.
    static std::string LeaderLeagueIcon(int32_t leagueNumber) {
        return VillagePath("leaderboard_icons/league/ligue_icon_", leagueNumber, 2);
    }
    // The direction is appended unchanged, so the caller must pass the exact ending of a sprite's
    // name.
    static std::string LeaderboardPositionChangeIcon(const std::string& arrowDirection) {
        return "gui/village/leaderboard_icons/arrow_" + arrowDirection;
    }
    static std::string ValorIcon() { return "gui/village/artifacts/card_add_valor"; }
    static std::string TropheisIcon() { return "gui/village/trophies/icon_trophies"; }

    // ---- The event feed of battles

    static std::string BattleIcon(const std::string& name) { return "gui/hud/battle_icons/" + name; }
    // These two return names for BattleIcon:
    static std::string TeamIcon(bool friendly) { return friendly ? "blue_team" : "red_team"; }
    static std::string CharacterLogIcon(CharacterViewType type);

    /// Empty if nothing was robbed.
    static std::string RobbedGoodIcon(RobbedGoodType type);

    // ---- Arenas and battles

    static std::string GetRandomArenaPreviewPath() { return "gui/village/arena_previews/random_screen"; }
    static std::string GetArenaPreviewPath(ArenaType arenaType);
    static std::string LoadginScreen(LoadingViewType type, ArenaType arenaType);
    // Goes through the same arena substitution as LoadginScreen, so the map and the battle
    // background belong to the same arena.
    static std::string LoadingScreenArenaMinimap(ArenaType arenaType);
    static std::string AuthorizationBack() { return "gui/authorization_screen_2048x2048"; }
    /// Empty if the modification has no picture.
    static std::string BattleModIcon(ZR_Core::BattleModType battleModType);

    // ---- The village: resources, items and buildings

    static std::string MoneyIcon(ResourceType type) { return VillagePath("money/money_", type); }
    static std::string ReturnedMoneyIcon(ResourceType type) { return VillagePath("money/returned_money_", type); }
    static std::string RuneStone(RuneType type) { return VillagePath("rune_stones/rune_stone_", type); }
    // Gives the same sprite as RuneStone, so a change there shows up in both.
    static std::string RuneIcon(RuneType type) { return RuneStone(type); }
    static std::string RequiredRuneIcon(RuneType type) {
        return VillagePath("rune_stones/required/frame_object_small_", type);
    }
    /// For rewards that are only called "Runes", without the name of the type.
    static std::string RunesIcon(RuneType type) { return VillagePath("resources/runes_", type); }
    // Needs both values, as the path ends in the type, an underscore and the quality.
    // MaterialRequiredIcon leaves out the quality, and MaterialsIcon leaves out the type.
    static std::string Material(ZR_Core::MaterialType type, MaterialQuality quality) {
        return VillagePath("materials/", type) + "_" + Lower(quality);
    }
    static std::string MaterialRequiredIcon(ZR_Core::MaterialType type) {
        return VillagePath("materials/required/", type);
    }
    static std::string MaterialsIcon(MaterialQuality quality) { return VillagePath("resources/materials_", quality); }
    static std::string MaterialAndRuneSacksIcon() { return "gui/village/sacks_bags/bags"; }
    static std::string MaterialSacksIcon() { return "gui/village/sacks_bags/materials_bags"; }
    static std::string RuneSacksIcon() { return "gui/village/sacks_bags/runes_bags"; }
    // The item type selects the prefix and viewType the number after it, with at least two digits:
    // 7 ends in "_07".
    static std::string EquipmentItemIcon(ResourceItemType resourceType, int32_t viewType) {
        return VillagePath("equipment_icons/" + Underscored(resourceType) + "_", viewType, 2);
    }
    // Uses the rank as given. The overload below does the adjustment for unique items and then
    // calls this one.
    static std::string RankIcon(int32_t rank) { return VillagePath("rank_icons/icon_rank_", rank, 2); }
    /// Unique items are shown with a rank one lower.
    static std::string RankIcon(const ZR_Core::RecipeDesc& recipeDesc, const ZR_Core::EquipmentItemDesc* item);
    // The building type selects the series of pictures and the level the picture in it: level 3
    // ends in "_image_gen_03".
    static std::string BuildingUpgradeIcon(VillageBuildingType buildingType, int32_t buildingLevel) {
        return VillagePath("building_upgrade_images/" + Underscored(buildingType) + "_image_gen_", buildingLevel, 2);
    }
    // As in ChatChannelIcon, the enum's text isn't converted to lower case.
    static std::string DrakkarHead(DrakkarHeadType type) {
        return "gui/village/drakkar_heads_icons/drakkar_head_icon_" + base::EnumText(type);
    }
    // The level isn't padded here, unlike in DrakkarIcon: level 4 ends in "default_4" here, but in
    // "drakkar_gen_04" there.
    static std::string DrakkarHeadDefault(int32_t level) {
        return VillagePath("drakkar_heads_icons/drakkar_head_icon_default_", level);
    }
    static std::string DrakkarIcon(int32_t drakkarLevel) {
        return VillagePath("drakkar_images/drakkar_gen_", drakkarLevel, 2);
    }

    // ---- Cards and rewards

    /// The picture of a card. Cards of materials have none; they show the material.
    static std::string Artefact(CardType type) { return "gui/village/artifacts/card_" + Underscored(type); }
    static std::string ArtefactBack(CardQuality quality) { return VillagePath("artifacts/backs/card_", quality); }
    // Only the level varies, while "_1" is a fixed ending: level 2 gives
    // "gui/village/chests/Chest2_1".
    static std::string ChestIcon(int32_t level) { return VillagePath("chests/Chest", level) + "_1"; }
    static std::string ChoiceRewardIcon(const ZR_Core::ChoiceRewardDesc& desc);
    /// Empty if the reward has no picture.
    static std::string RewardIcon(RewardType rewardType);
    static std::string ComicsBundleIcon(ComicsBundleType type) {
        return VillagePath("comics_bundles_icons/comics_bundle_", type);
    }

    // ---- Options

    static std::string CameraTypeIcon(int32_t type) { return VillagePath("options/camera_type_", type); }
    // Takes a plain number instead of an enum, as CameraTypeIcon does, so the numbering of the
    // options must agree with that of the files: 1 ends in "control_type_1".
    static std::string ControlTypeIcon(int32_t type) { return VillagePath("options/control_type_", type); }
    static std::string JoystickPanelVariantPreviewImage(JoystickPanelVariant variant) {
        return VillagePath("options/joystick_panel_variant_", variant);
    }
    // The language is appended unchanged, so its spelling and case must already fit the file name.
    static std::string LanguageIcon(const std::string& language) {
        return "gui/village/language_icons/language_" + language;
    }

private:
    // The constraint reserves this overload for enums, so that integers go to the numeric one
    // below.
    template <base::NamedEnum E> static std::string VillagePath(const std::string& path, E value) {
        return "gui/village/" + path + Lower(value);
    }
    // `digits` is a minimum: longer numbers are never cut, and the default of 1 adds no zeros.
    static std::string VillagePath(const std::string& path, int32_t number, int32_t digits = 1);
    // A template's body must be visible to its callers, so only the conversion of the enum to text
    // happens here. The change of case is left to LowerName in the source file.
    template <class E> static std::string Lower(E value) { return LowerName(base::EnumText(value)); }
    // Differs from Lower in the conversion it uses. Swapping the two can change the file names of
    // values made of several words.
    template <class E> static std::string Underscored(E value) { return UnderscoredName(base::EnumText(value)); }
    static std::string LowerName(std::string_view name);
    static std::string UnderscoredName(std::string_view name);
    // Both prefixes end in "default_", which DefaultAvatar's don't have. In full resolution "vk"
    // gives "gui/village/default_avatars/avatar_default_vk".
    static std::string SocialAvatar(bool halfResolution, const std::string& network) {
        return (halfResolution ? "gui/hud/battle_icons/log_default_avatars/log_avatar_default_"
                               : "gui/village/default_avatars/avatar_default_") +
               network;
    }
};
