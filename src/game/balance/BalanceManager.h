#pragma once

#include "core/utils/Singleton.h"
#include "game/balance/BalanceRecords.h"
#include "game/balance/BattleSessionSettings.h"
#include "game/data/balance/BattlePass.h"
#include "game/data/balance/CardBalance.h"
#include "game/data/balance/Challenges.h"
#include "game/data/balance/GeneralSettings.h"
#include "game/data/balance/Leagues.h"
#include "game/data/balance/Texts.h"
#include "game/data/records/Ads.h"
#include "game/data/records/CharacterRecords.h"
#include "game/data/records/PlayerRecords.h"
#include "game/data/records/Tasks.h"
#include "game/data/records/Tutorial.h"
#include "game/data/records/VillageRecords.h"

namespace ZR_Core {
struct BalanceFileInfo;
struct IGameSettingsLoader;
}

namespace ZR_Core::Managers {

/// The game balance that designers define: prices, levels, rewards and the rules of battles. The tables hold the
/// records as loaded from their files; the functions look things up in them.
///
/// Before the first Load, tables are empty, and most single records have default values. Tables throw
/// KeyNotFoundException for an unknown key; functions that can return null say so. Main thread only.
class BalanceManager : public BX::Core::Singleton<BalanceManager> {
public:
    BalanceManager();
    ~BalanceManager() override;

    /// Called at each login. If a file can't be read, nothing changes. If the records don't fit together, the
    /// tables of all files before the faulty one have already been replaced.
    void Load(const IGameSettingsLoader& loader, const std::filesystem::path& folder);

    /// The files that Load reads, in load order.
    static std::vector<BalanceFileInfo> FileInfos();

    static constexpr int32_t WaitTeamSurrenderTime = 15; ///< in seconds
    static constexpr float MinTimeForSurrender = 0.5f;   ///< as a fraction of the battle
    static constexpr int32_t MaxPlayersCount = 6;
    static constexpr float DrakarBleedingPower = 100; ///< the damage per second to a ship hit by a thrown weapon
    static constexpr int32_t DrakarBleedingTime = 5;  ///< in seconds
    static constexpr int32_t TrophiesForTutorialBattleWin = 0;
    static constexpr int32_t BuildingMaxLevel = 10;
    /// The chance, in percent, that a bot follows up its first attack, its second attack and so on with another one.
    static constexpr std::array<int32_t, 4> FSMAttackChance{80, 70, 60, 50};

    // ---- Tables, in file order unless stated otherwise

    BalanceRecord<ZR_Core::GeneralSettingsDesc> GeneralSettings;
    BalanceRecord<ScheduleSettingsBalanceDesc> ScheduleSettings;
    BalanceRecord<SeasonBalanceDesc> SeasonBalanceDesc;
    BalanceRecord<ObsceneCensorDesc> ObsceneCensorSettings;
    BalanceRecord<AdsBalanceDesc> Ads;
    BalanceRecord<ReplaysBalanceDesc> Replays;

    BalanceTable<CharacterViewType, CharacterBalanceDesc> Characters;
    BalanceTable<CharacterViewType, StartCharactersBalanceDesc> StartCharacters;
    BalanceList<CharacterNameDesc> CharacterNames;
    BalanceList<AbilityDesc> Abilities;
    BalanceTable<int32_t, CharacterLevelDesc> CharacterLevels; // ascending, without gaps
    BalanceTable<int32_t, PlayerLevelDesc> PlayerLevels;       // ascending, without gaps
    BalanceList<TrialCharactersShareDesc> TrialCharacters;
    BalanceList<CharactersDiscountDesc> CharactersDiscounts;
    BalanceTable<int32_t, TavernCharacterLevelCostBalanceDesc> TavernCharacterLevelCosts;      // by level
    BalanceTable<int32_t, GreatHallCharacterGenerationBalanceDesc> GreatHallCharacterSettings; // by hall level
    BalanceTable<int32_t, CharacterEpisodeBalanceDesc> CharacterEpisodes;
    BXDictionary<int32_t, int32_t> EpisodeNumberToComicsNumberMap; // comics numbers start at 1 for each character

    BalanceTable<int32_t, RecipeDesc> AllRecipes;
    BalanceTable<int32_t, RecipeDesc> CraftingRecipes; // all except the default items
    BalanceTable<int32_t, RecipeDesc> DefaultRecipes;
    BXDictionary<int32_t, BalanceList<RecipeDesc>> RankedCraftingRecipes;
    BXDictionary<CharacterViewType, BXDictionary<EquipmentItemType, int32_t>> DefaultEquipmentID;
    BXDictionary<EquipmentCraftingType, BXDictionary<MaterialQuality, BXDictionary<int32_t, int32_t>>> CraftingTimes;
    BXDictionary<EquipmentCraftingType, BXDictionary<int32_t, int32_t>> CraftingCosts; // innermost key of both: rank
    BalanceTable<int32_t, SmithCostBalanceDesc> SmithCosts;
    BalanceRecord<GlyphsBalanceDesc> Glyphs;
    BXDictionary<GlyphActivity, BXList<CharacterEffectType>> GlyphTypes;
    BalanceList<RunescriptRunesCountDesc> RunescriptRunesCount;

    BalanceTable<int32_t, RankDesc> Ranks; // ascending by MinLevel
    BalanceTable<VIPStatus, VIPStatusDesc> VIPStatuses;
    BalanceTable<VIPStatus, VIPRingBalanceDesc> VIPRings;
    BalanceTable<int32_t, DrakkarBalanceDesc> Drakkars;
    BalanceList<DrakkarHeadBalanceDesc> DrakkarHeads;
    BalanceTable<VillageBuildingType, BuildingAccessDesc> VillageBuildingAccess;
    BXDictionary<VillageBuildingType, BalanceList<BuildingUpgradeDesc>> VillageBuildingUpgrades;
    BXDictionary<TimeCostType, BalanceList<TimeCostDesc>> TimeCosts; // ascending by EndTime
    BalanceTable<ResourceConversionPair, ResourceConversionRateDesc> ResourceConversionRates;
    BalanceRecord<ZR_Core::KnorrStoreBalanceDesc> KnorrStoreBalanceDesc;
    BalanceRecord<ZR_Core::SmileyBalanceDesc> SmileyBalanceDesc;
    BalanceList<CardSettingsDesc> CardsSettings;
    BXDictionary<CardQuality, BalanceList<CardSettingsDesc>> CardsSettingsByQuality;
    BalanceTable<PersonalOfferType, PersonalOfferDesc> PersonalOffers;

    BalanceTable<ArenaType, BattleSettingsDesc> BattleSettings;
    BalanceRecord<WeeklyBattleModsSettingsDesc> WeeklyBattleModsSettings;
    BXDictionary<ArenaType, BalanceTable<int32_t, LevelGoodsDesc>> LevelGoods; // by arena, then by league number
    BalanceTable<RobBuildingType, RobBuildingTypeDesc> RobBuildingTypes;
    BalanceTable<RobbingEventType, RobberyTypeChanceBalanceDesc> RobberyTypeChances;
    BalanceTable<LootType, LootObjectTypesDesc> LootObjectTypes;
    BalanceTable<int32_t, RaidBalanceDesc> RaidDescs;
    BalanceList<MatchmakingLevelDesc> MatchmakingLevels;
    BalanceTable<std::string, BehaviourParamsBalanceDesc> BehaviourParams;
    BalanceList<BotNameDesc> BotNames;
    BalanceList<BotNurseryBattleDesc> NurseryBattleSettings;
    BalanceList<BotGenerationDifficultyDesc> BotGenerationDifficultySettings;
    BalanceList<BotMetascoreToTrophiesDesc> BotMetascoreToTrophiesDescs;

    BalanceRecord<LeagueBalanceDesc> LeagueDesc;
    BalanceRecord<ILeagueSettings> LegendaryLeague;      // the best one
    BalanceRecord<ILeagueSettings> LastNoviceLeague;     // the last league for new players
    BalanceTable<int32_t, BattleLevelDesc> BattleLevels; // by league number
    BalanceRecord<BattlePassBalanceDesc> BattlePass;
    BalanceRecord<ChallengesSettingsDesc> ChallengesSettings;
    BalanceTable<int32_t, ChallengeBalanceDesc> Challenges;
    BalanceTable<int32_t, TaskDesc> GeneralTaskDescs;
    BalanceTable<int32_t, TaskDesc> NotificationTaskDescs;
    BXDictionary<DailyTaskQualityType, BalanceTable<int32_t, TaskDesc>> DailyTaskDescs;
    BalanceTable<int32_t, RewardDesc> Rewards;
    BalanceRecord<DailyRewardsBalanceDesc> DailyRewards;
    BalanceTable<int32_t, TutorialPackageDesc> TutorialPackageDescs;

    // ---- Characters and their abilities

    /// Variants of an NPC share its record.
    BalanceRecord<CharacterBalanceDesc> GetCharacterBalance(CharacterViewType viewType) const;
    /// Throws Exception for a slot that isn't for weapons.
    bool IsCharacterHasWeaponSlot(CharacterViewType viewType, CharacterSlotType slot) const;
    BalanceRecord<AbilityDesc> GetAbility(CharacterEffectType type, int32_t level) const;
    /// The fixed name of a character, or a random one from the list.
    std::string GetCharacterName(CharacterType type) const;
    CharacterDesc GenerateNPCCharacter(CharacterViewType characterType) const;
    /// Throws Exception for a level without a price.
    int32_t GetPremiumCharacterBuyCost(int32_t level, PremiumCharacterType type) const;
    /// The first season of the battle pass that gives the character, or -1.
    int32_t GetCharacterBattlePassSeasonIndex(CharacterType characterType) const;
    BXList<int32_t> GetComicsEpisodesByCharacter(PremiumCharacterType charType) const;
    /// The episodes of all characters for which `isAllowedToBuy` returns true.
    BalanceTable<int32_t, CharacterEpisodeBalanceDesc>
    GetComicsEpisodesAvailableToBuy(const std::function<bool(PremiumCharacterType)>& isAllowedToBuy) const;

    // ---- Drakkars

    /// The maximum level with the previous ship level, or with level 1 if there is none.
    int32_t GetCharacterMaxLevelToHire(int32_t drakkarLevel) const;
    int32_t GetCharacterMaxLevelByDrakar(int32_t drakkarLevel) const;
    int32_t GetCharacterMaxValorByDrakar(int32_t drakkarLevel) const;
    /// The maximum level with the best ship. Throws InvalidOperationException if there are no ships.
    int32_t CharacterMaxLevel() const;
    /// The first ship level that can have a figurehead. Throws InvalidOperationException if there is none.
    int32_t MinDrakkarGenerationLevel() const;
    bool CanCharacterIncreaseLevel(int32_t characterLevel, int32_t drakkarLevel) const;
    /// True if the character can't level up any further, not even with a better ship.
    bool IsCharacterMaxLevel(int32_t characterLevel, int32_t drakkarLevel) const;
    /// The first figurehead with the effect, or null.
    BalanceRecord<DrakkarHeadBalanceDesc> GetDrakarHeadMinLevel(CharacterEffectType type) const;
    int32_t GetNextAdditionalDrakkarSlotCost(int32_t currentAdditionalSlotCount) const;
    int32_t GetNextAdditionalRaidCharacterSlotCost(int32_t currentAdditionalSlotCount) const;

    // ---- Levels and ranks

    /// Throws Exception for an unknown level.
    int32_t GetCharacterValorByLevel(int32_t level) const;
    BalanceRecord<CharacterLevelDesc> GetCharacterLevelDescOrDefault(int32_t level) const; ///< or null
    int32_t GetCharacterLevelByValor(int32_t valor) const;
    int32_t MinCharacterLevel() const;                                                   ///< 0 before the first Load
    int32_t MaxCharacterlevel() const;                                                   ///< 0 before the first Load
    BalanceRecord<CharacterLevelDesc> GetCharacterLevelDescByValor(int32_t valor) const; ///< or null
    int32_t GetPlayerLevelByPoints(int32_t points) const;
    BalanceRecord<PlayerLevelDesc> GetPlayerLevelDescByPoints(int32_t points) const; ///< or null
    BalanceRecord<PlayerLevelDesc> GetPlayerLevelDesc(int32_t level) const;          ///< or null
    int32_t GetPlayerNextLevel(int32_t level) const;                                 ///< or -1
    // The points at which a level begins and ends; for the last level, both are the same. Throw ArgumentException for
    // an unknown level.
    int32_t GetBottomValorBoundByPlayerLevel(int32_t playerLevel) const;
    int32_t GetTopValorBoundByPlayerLevel(int32_t playerLevel) const;
    /// Returns 0 below the first rank.
    int32_t GetRankByLevel(int32_t level) const;

    // ---- VIP statuses

    /// Throws AssertionException if there is no status for that few points.
    BalanceRecord<VIPStatusDesc> GetVIPStatusDescByVIPPoints(int32_t points) const;
    VIPStatus GetVIPStatusByVIPPoints(int32_t points) const;
    int32_t GetRethrowDicesByVIPPoints(int32_t points) const;
    BalanceRecord<VIPStatusDesc> GetVIPStatusByStatus(VIPStatus status) const;             ///< or null
    BalanceRecord<VIPStatusDesc> TryGetNextVIPStatusDescByVIPPoints(int32_t points) const; ///< or null
    // The bonus of a premium account. Throw Exception if the result would be negative.
    int32_t GetPremiumBonusForValorValue(int32_t initialValorCount, int32_t playerVIPPoints) const;
    int32_t GetPremiumBonusForSilverValue(int32_t initialSilverValue, int32_t playerVIPPoints) const;

    // ---- Leagues

    bool IsPlayerNovice(int64_t countOfBattles) const;
    BalanceRecord<ILeagueSettings> GetLeagueSettingsByBattlesCount(int64_t countOfBattles) const; ///< or null
    /// Throws AssertionException for negative trophies. Returns the best league for trophies beyond all ranges.
    BalanceRecord<ILeagueSettings> GetLeagueSettingsByTrophies(int32_t trophies) const;
    BalanceRecord<ILeagueSettings> GetLeagueSettings(int64_t countOfBattles, int32_t trophies) const;
    int32_t GetLeagueNumber(int64_t countOfBattles, int32_t trophies) const;
    int32_t GetLeagueNumber(int32_t trophies) const;
    int32_t GetLeagueNumberByMetascore(int32_t metascore) const;
    BalanceRecord<ILeagueSettings> GetLeagueSettings(int32_t number) const; ///< or null
    /// Throws AssertionException for an unknown number.
    BalanceRecord<ILeagueSettings> GetLeagueSettingsByNumber(int32_t number) const;
    // The next better and the next worse league, or null. Don't call GetPrevLeagueSettings for league 0: it would
    // return the best league.
    BalanceRecord<ILeagueSettings> GetNextLeagueSettings(const ILeagueSettings& leagueSettings) const;
    BalanceRecord<ILeagueSettings> GetPrevLeagueSettings(const ILeagueSettings& leagueSettings) const;
    BalanceRecord<BattleLevelDesc> GetBattleLevel(int32_t number) const;
    bool ShouldUseSingleCharacterSlot(int64_t totalBattles) const;
    bool CanUsePlayerAIModes(int64_t totalBattles) const;
    bool CanSelectRegions(int64_t totalBattles) const;

    // ---- Recipes and equipment

    /// Throws Exception for default items, which can't be crafted.
    BalanceRecord<RecipeDesc> GetCraftingRecipe(int32_t id) const;
    int32_t GetCraftingTime(const RecipeDesc& recipe, MaterialQuality quality, bool reforging) const;
    int32_t GetCraftingCost(const RecipeDesc& recipe, bool reforging) const;
    BalanceList<RecipeDesc> GetCraftingRecipesLowerOrEqualRank(int32_t rank) const;
    /// The best recipe for the same item type and characters at each rank up to that of `recipe`.
    BalanceList<RecipeDesc> GetBestEquipPrevRanks(const RecipeDesc& recipe) const;
    /// Returns the ID of a random recipe for the character. The recipe's rank is at most `maxItemRankOdds` below the
    /// character's own, and never above it. Returns 0 if there is none.
    int32_t GenerateEqupmentItemType(CharacterViewType viewType, EquipmentItemType type, int32_t characterRank,
                                     int32_t maxItemRankOdds) const;
    /// If the character has no default item for the slot, uses a crafted one. Throws Exception if there is none either.
    base::Ref<EquipmentItemDesc>
    GenerateDefaultEquipmentItem(CharacterViewType characterViewType, CharacterSlotType slotType,
                                 const GreatHallCharacterGenerationBalanceDesc& generationDesc) const;
    // The damage or health that items add. A two-handed weapon counts once.
    int32_t GetBonus(const EquipmentItemDesc& item, EquipmentItemBonusType bonusType) const;
    int32_t GetBonus(const EquipmentItemDesc& leftWeapon, const EquipmentItemDesc& rightWeapon,
                     WeaponCountType weaponCount, EquipmentItemBonusType bonusType) const;
    int32_t GetBonus(const EquipmentItemDesc& leftWeapon, const EquipmentItemDesc& rightWeapon,
                     const EquipmentItemDesc& helmet, const EquipmentItemDesc& chest, WeaponCountType weaponCount,
                     EquipmentItemBonusType bonusType) const;
    bool CanEquipItem(const EquipmentItemDesc& equipmentItemDesc, CharacterType characterType) const;
    static BXList<MaterialDesc> GetReturnedMaterialsFromEquipmentItem(const RecipeDesc& recipe,
                                                                      MaterialQuality mainMaterialQuality,
                                                                      int32_t returnPercentage);
    /// Rounded up.
    static int32_t GetPercentageCount(int32_t count, int32_t percentage);

    // ---- Glyphs

    BalanceRecord<RunescriptRunesCountDesc> GetRunesCountDesc(GlyphActivity activity) const; ///< or null
    BXList<RuneDesc> GetReturnedRunesFromGlyph(GlyphActivity activityType) const;
    /// Throws ArgumentOutOfRangeException for an effect without a glyph.
    BalanceRecord<GlyphTypeDesc> GetGlyphType(CharacterEffectType effectType) const;
    BalanceRecord<EffectBalanceDesc> GetGlyphEffect(CharacterEffectType effectType, int32_t level) const;
    float GetGlyphCooldown(CharacterEffectType effectType) const;
    static bool IsGlyphAvailable(const GlyphTypeDesc& glyphType, int32_t shrineLevel);
    ResourceType GetGlyphCraftResourceType(GlyphActivity glyphActivity) const;
    int32_t GetGlyphCraftCost(GlyphActivity glyphActivity) const;

    // ---- Prices and cards

    /// The price of finishing something immediately that would take `time` more seconds.
    int32_t GetAccelerateCost(int32_t time, TimeCostType timeCostType) const;
    int32_t GetConvertedSourceResourceCount(ResourceConversionPair conversionPair, int32_t targetResourceCount) const;
    /// The offer for exactly this amount, or null.
    BalanceRecord<ZR_Core::DiscreteConversionDesc> GetDiscreteConversionDesc(ResourceConversionPair conversionPair,
                                                                             int32_t targetResourceCount) const;
    int32_t GetThrowDicesCost(int32_t attemptsLeft, CharacterViewType type, int32_t cost, int32_t vipPoints) const;
    int32_t GetMaxThrowDicesAttemptsCount(CharacterViewType type) const;
    int32_t GetMaxThrowDicesAttemptsPaidCount(CharacterViewType type) const;
    BalanceRecord<CardSettingsDesc> GetCardSettings(int32_t settingsID) const; ///< or null
    int32_t GetCardMaxBoughtCount(CardQuality quality) const;
    float GetCardCostMultiplier(CardQuality quality) const;
    /// Throws Exception if there is no such card.
    int32_t GetRandomCardSettings(CardQuality quality, std::optional<CardType> cardType = {}) const;
    bool HasCard(CardQuality quality, int32_t id) const;

    // ---- Battles

    /// Leaves out disabled arenas.
    BalanceList<BattleSettingsDesc> GetBattleSettingsDescs(const BXList<ArenaType>& arenaTypes) const;
    /// Tutorial battles have no waiting time unless `mods` sets one.
    base::Ref<const BattleSessionSettings> GetBattleSettingsModded(ArenaType arenaType, BattleMode battleMode,
                                                                   std::optional<BattleModsArenaDesc> mods = {}) const;
    /// The bot settings for the arena in the league with the number `battleLevel`, or null.
    BalanceRecord<BotGenerationDifficultyDesc::GenerationSettings> GetBotGenerationSettings(int32_t battleLevel,
                                                                                            ArenaType arenaType) const;
    // Throw KeyNotFoundException if there is no coefficient for that number of bots.
    float GetSilverLootCoefficient(int32_t botsCount) const;
    float GetGoldLootCoefficient(int32_t botsCount) const;
    float GetMaterialsLootCoefficient(int32_t botsCount) const;
    float GetRunesLootCoefficient(int32_t botsCount) const;

    // The weekly mode rotates through the arenas. The servers define the date from which the weeks are counted.
    base::Ref<const BattleSessionSettings>
    GetCurrentWeeklyModdedSettings(const ZR_Core::GeneralSettings& settings) const;
    /// Can throw ArgumentOutOfRangeException before the start date.
    BalanceRecord<BattleModsArenaDesc> CurrentWeeklyModSettings(const ZR_Core::GeneralSettings& settings) const;
    BalanceRecord<BattleSettingsDesc> CurrentWeeklyBattleSettings(const ZR_Core::GeneralSettings& settings) const;
    /// The index in the rotation; can be negative before the start date.
    int32_t CurrentWeeklyModIndex(const ZR_Core::GeneralSettings& settings) const;
    static int32_t CurrentWeeklyModRotationsTotal(const ZR_Core::GeneralSettings& settings);
    static base::DateTime CurrentWeeklyRotationStartTime(const ZR_Core::GeneralSettings& settings);
    static base::DateTime CurrentWeeklyRotationEndTime(const ZR_Core::GeneralSettings& settings);

    // ---- The village

    /// Throws Exception for an unknown task.
    BalanceRecord<TaskDesc> GetTaskDescByID(int32_t id) const;
    BalanceList<RewardDesc> GetRewardDescs(const BXList<int32_t>& rewardIDs) const;
    /// Days start at 1.
    BalanceRecord<DailyRewardBalanceDesc> GetDailyRewardDesc(int32_t day) const;
    BalanceRecord<ChallengeBalanceDesc> GetChallengeBalanceDesc(int32_t balanceID) const;
    int32_t GetTutorialPackageIdForOpen(VillageBuildingType buildingType) const;                          ///< or -1
    BalanceRecord<TutorialPackageDesc> GetTutorialPackageForOpen(VillageBuildingType buildingType) const; ///< or null
    int32_t GetTutorialScreenIdForOpen(VillageBuildingType buildingType) const;                           ///< or -1
    /// The upgrade of the building from that level to the next, or null.
    BalanceRecord<BuildingUpgradeDesc> GetBuildingUpgradeDesc(VillageBuildingType buildingType, int32_t level) const;
    bool IsVillageBuildingUpgradable(VillageBuildingType buildingType) const;

private:
    void Init() override;

    int32_t PremiumBonus(float modifier, int32_t initialCount, int32_t playerVIPPoints,
                         std::string_view messageWhenNegative) const;

    mutable LevelCache<AbilityDesc> m_abilities;
    mutable LevelCache<EffectBalanceDesc> m_glyphEffects;
};

}

/// Costs, durations and rewards.
inline const ZR_Core::Managers::BalanceManager& Balance() { return ZR_Core::Managers::BalanceManager::Instance(); }
/// General game rules that don't belong to a specific record.
inline const ZR_Core::GeneralSettingsDesc& Rules() { return *Balance().GeneralSettings; }
