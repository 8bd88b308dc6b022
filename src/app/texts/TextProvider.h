#pragma once

#include "app/profile/MiscSettings.h"
#include "app/texts/ColorSettings.h"
#include "app/texts/StringExt.h"
#include "game/data/balance/Challenges.h"
#include "game/data/balance/VillageBalance.h"
#include "game/data/kinds/ChatChannels.h"
#include "game/data/kinds/HUDMessages.h"
#include "game/data/records/AccountRecords.h"
#include "game/data/records/CharacterRecords.h"
#include "game/data/records/Rewards.h"
#include "game/data/records/Statistics.h"
#include "game/data/records/Tasks.h"

/// Returns how often the player has repeated tasks. Registered as SingletonManual<ITaskRepeats>; without it, the count
/// is 0.
struct ITaskRepeats {
    virtual ~ITaskRepeats() = default;
    virtual int32_t GetTaskRepeatCount(int32_t taskID) const = 0;
};

/// The localised names and descriptions of the game's values. The key of each text is derived from the value's name:
/// "NPCType_Priest".
///
///     TextProvider::GetNPC(CharacterViewType::Priest);
///     TextProvider::Get(BattleEndReason::TimeLeftScore, isWin);
struct TextProvider {
    using EffectDesc = ZR_Core::EffectBalanceDesc;
    using EquipmentItemDesc = ZR_Core::EquipmentItemDesc;
    using ColorSettings = ZR_Client::UI::Common::ColorSettings;
    using MaterialType = ZR_Core::MaterialType;
    using Text = std::string;

    // ---- Battles

    static Text Get(BattleEndReason reason, bool isWin) {
        return Named(isWin ? "BattleEndReason_Win_" : "BattleEndReason_Lost_", reason);
    }
    static Text Get(HUDMessageType type) { return Named("HUDMessage_", type); }
    /// The kind of fighter: "Scout".
    static Text Get(CharacterViewType type) { return Named("AIType_", type); }
    static Text GetNPC(CharacterViewType type) { return Named("NPCType_", type); }
    static Text Get(ZR_Core::StatisticsActionType type) { return Named("lbl_statistic_", type); }
    static Text Get(ZR_Core::VillageStatisticsActionType type) { return Named("lbl_statistic_", type); }
    static Text Get(ZR_Core::RateAccountType type) { return Named("RateAccountType_", type); }
    /// The title of the pop-up for ratings that the player has received.
    static Text GetCompleteProcessPopup(ZR_Core::RateAccountType type) { return Named("CompleteProcess_", type); }

    // ---- Characters

    static Text GetCharacterName(CharacterViewType characterType) { return Named("character_name_", characterType); }
    static Text GetCharacterName(CharacterType characterType) { return Named("character_name_", characterType); }
    static Text GetPremiumCharacterName(PremiumCharacterType type) { return Named("character_name_", type); }
    /// Returns the name that the player has given to the character, or its default name.
    static Text GetCharacterName(const ZR_Core::ICharacterInfo& characterInfo);

    // ---- Abilities and glyphs. Names in square brackets are placeholders for values of the effect: [Duration].

    static Text Get(CharacterEffectType type) { return Named("CharacterEffectType_", type); }
    static Text GetDescription(CharacterEffectType type) { return Named("CharacterEffectType_", type, "_Desc"); }
    static Text Get(ProductType type, CharacterEffectType balanceID) { return Product(type, balanceID, ""); }
    static Text GetShortDescription(ProductType type, CharacterEffectType balanceID) {
        return Product(type, balanceID, "_desc_short");
    }
    static Text GetMinimizedDescription(ProductType type, CharacterEffectType balanceID) {
        return Product(type, balanceID, "_desc_min");
    }
    static Text GetFullDescription(ProductType type, CharacterEffectType balanceID) {
        return Product(type, balanceID, "_desc_full");
    }
    static Text GetGlyphUsage(GlyphActivity activity) { return Lower("lbl_glyph_usage_", activity); }
    static Text GetGlyphActivityType(GlyphActivity activity) { return Lower("lbl_glyph_activity_", activity); }

    static Text GetGlyphLevelDescription(CharacterEffectType effectType, int32_t level);
    static Text GetGlyphLevelMinimizedDescription(CharacterEffectType effectType, int32_t level);
    /// Describes a glyph from a shrine of this level. Passive glyphs can have any level up to that one.
    static Text GetGlyphTotalDescription(CharacterEffectType effectType, int32_t level);
    static Text GetCharacterEffectExtendedDescription(const EffectDesc& balanceDesc);
    static bool HasExtendedCharacterEffectDescription(const EffectDesc& desc);
    static Text GetCreatedGlyphDescription(const EffectDesc& desc);
    /// Inserts the values of the effect. Unknown names are reported and kept.
    static Text ProcessCharacterEffectDesc(Text desc, const EffectDesc& balanceDesc);
    /// Inserts the values of two levels: "5-20".
    static Text ProcessCharacterEffectRangeDesc(Text desc, const EffectDesc& firstDesc, const EffectDesc& lastDesc);

    // ---- The village: buildings, materials and items

    static Text Get(VillageBuildingType type) { return Named("BuildingType_", type); }
    static Text Get(RuneType type) { return Named("RuneType_", type); }
    static Text GetMaterialType(MaterialType type) { return Named("MaterialType_", type); }
    static Text Get(MaterialType type, MaterialQuality quality) {
        return Named("MaterialType_", type, "_Quality_" + base::EnumText(quality));
    }
    static Text GetChooseMaterial(MaterialType type) { return Lower("lbl_choose_", type); }
    /// The name of the type of item that the recipe produces.
    static Text GetEquipmentTypeNotification(int32_t recipeID);
    static Text GetSmithName(int32_t index) { return Numbered("smith_name_", index); }
    static Text GetDrakkarHeadName(DrakkarHeadType headType) { return Named("drakkar_head_name_", headType); }
    static Text GetDrakkarHeadShortDescription(DrakkarHeadType headType) {
        return Named("drakkar_head_ID_", headType, "_desc_short");
    }
    static Text GetDrakkarHeadFullDescription(const ZR_Core::DrakkarHeadBalanceDesc& headDesc);

    /// The name of the item with this recipe.
    static Text GetEquipmentItem(int32_t recipeID, bool isUnique);
    static Text GetEquipmentItem(const EquipmentItemDesc& equipmentItem) {
        return GetEquipmentItem(equipmentItem.BalanceID, equipmentItem.IsUnique);
    }
    // These put the name in a colour tag.
    static Text GetEquipmentItem(const EquipmentItemDesc& desc, const ColorSettings& colorSettings);
    static Text Get(const ZR_Core::GlyphDesc& glyphDesc, const ColorSettings& colorSettings);

    // ---- Tasks

    struct TaskState {
        int32_t GoalScore = 0;
        int64_t CurrentScore = 0;
        bool IsCompleted = false, IsRewardTaken = false, IsTutorial = false;
        std::vector<Text> Args; // further values in the text
    };
    static Text GetTask(const ZR_Core::TaskDesc& taskDesc, const TaskState& state);

    // ---- Players, cards and seasons

    static Text GetVIPStatusTitle(ZR_Core::VIPStatus status) { return Named("vip_status_", status); }
    static Text GetVIPStatusTitleDescription(ZR_Core::VIPStatus status) {
        return Named("vip_status_title_description_", status);
    }
    static Text GetVIPRingName(VIPRingType type) { return Named("vip_ring_", type); }
    static Text GetVIPRingDescription(VIPRingType type) { return Named("vip_ring_", type, "_description"); }
    static Text GetVIPBonusRingDescription(VIPRingType type) {
        return StringExt::SetMessageArgs(Named("vip_bonus_ring_", type, "_description"), GetVIPRingName(type));
    }
    /// A value in a card's texts. CardsHelper::GetArgs returns the values for each card.
    using CardArgument = std::variant<int32_t, float, Text, MaterialType, MaterialQuality>;
    static Text GetCardName(CardType type, const std::vector<CardArgument>& args);
    static Text GetCardDescription(CardType type, const std::vector<CardArgument>& args);
    static Text GetCardQuality(CardQuality quality) { return Named("card_quality_", quality); }
    /// Says where the card can be used.
    static Text GetMoveForCardActivation(CardType type) { return Named("move_to_activate_", type); }
    static Text GetRewardName(ResourceType type) { return Lower("reward_", type); }
    static Text GetRewardName(RewardType type) { return Translate("reward_" + Underscored(base::EnumText(type))); }
    static Text GetLeagueRewardName(const ZR_Core::RewardDesc& rewardDesc);
    static Text GetChallengeName(const ZR_Core::ChallengeBalanceDesc& challenge);
    static Text GetLeagueName(int32_t leagueNumber) { return Numbered("lbl_league_name_", leagueNumber, 2); }
    static Text GetSeasonName(ZR_Core::ChallengeSeasonType type) { return Lower("lbl_season_", type); }
    static Text GetSeasonName(int32_t seasonID) { return Numbered("lbl_season_name_", seasonID); }
    static Text GetSeasonRewardName() { return Translate("lbl_season_reward_name"); }
    static Text GetMonthName(int32_t number) { return Numbered("lbl_month_", number); }
    static Text GetCountryNameByCode(const Text& countryCode) { return Translate("country_code_" + countryCode); }
    static Text GetRegionName(const Text& regionGroup) { return Translate("region_group_" + regionGroup); }
    static Text GetChatChannelName(std::string_view channelName);
    static Text GetChatChannelName(ChatChannelType type) { return GetChatChannelName(base::EnumText(type)); }
    static Text GetComicsBundleName(ComicsBundleType bundleType) { return Named("comics_bundle_", bundleType); }
    static Text GetComicsEpisodeName(int32_t episodeNumber) {
        return Numbered("comics_episode_", episodeNumber, 2, "_name");
    }
    /// Returns the key, not the text.
    static Text GetBonusReasonHeaderTranslationKey(ReasonType type) { return "brt_" + base::EnumText(type); }

    // ---- Options

    static Text GetCameraTypeName(int32_t type) { return Numbered("camera_type_", type, 1, "_name"); }
    static Text GetCameraTypeDescription(int32_t type, int32_t inputType) {
        return Numbered("camera_type_", type, 1, "_desc_" + std::to_string(inputType));
    }
    static Text GetControlTypeName(int32_t type) { return Numbered("control_type_", type, 1, "_name"); }
    static Text GetControlTypeDescription(int32_t type) { return Numbered("control_type_", type, 1, "_desc"); }
    static Text GetJoystickPanelVariantName(JoystickPanelVariant variant) {
        return Lower("joystick_panel_variant_", variant);
    }
    static Text GetJoystickPanelVariantDescription(JoystickPanelVariant variant) {
        return Lower("joystick_panel_variant_desc_", variant);
    }

    // ---- Values that only one screen uses

    /// Returns the text for a key such as "vip_bonus_RethrowDices_description".
    template <class E> static Text Named(const char* prefix, E value, const Text& suffix = "") {
        return Translate(prefix + base::EnumText(value) + suffix);
    }

private:
    static Text DescriptionOf(const ZR_Core::TaskDesc& task, const TaskState& state);
    static Text Translate(const Text& key) { return StringExt::Translate(key); }
    static Text Underscored(std::string_view name);
    static Text LowerKey(std::string_view prefix, std::string_view name);
    /// Like Named, with the value's name in lower case.
    template <class E> static Text Lower(const char* prefix, E value) {
        return Translate(LowerKey(prefix, base::EnumText(value)));
    }
    static Text Numbered(const char* prefix, int32_t number, int32_t digits = 1, const Text& suffix = "");
    static Text Product(ProductType type, CharacterEffectType balanceID, const char* suffix) {
        return Named("Product_", type, "_" + base::EnumText(balanceID) + suffix);
    }
};
