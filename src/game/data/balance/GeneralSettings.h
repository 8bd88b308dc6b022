#pragma once

#include "game/data/balance/Characters.h"
#include "game/data/balance/Loot.h"
#include "game/data/balance/StoreBalance.h"
#include "game/data/balance/VillageBalance.h"
#include "game/data/records/AccountRecords.h"

namespace ZR_Core {

/// The parameters of the formula that calculates trophies after a battle.
struct TrophiesBalanceDesc {
    float D = 4000; // weight of the difference between the teams
    float T1 = 500; // thresholds
    float T2 = 4500;
    float T3 = 7000; // maximum number of trophies
    float L1 = 1.5f; // factor for a victory at 0 trophies
    float M1 = 1.5f; // factor for a defeat at T3
    RECORD(TrophiesBalanceDesc)
};

/// General game settings, defined by designers. Members that no other code mentions have no effect.
struct GeneralSettingsDesc : BX::Core::IBalanceDesc {
    static constexpr const char* FileBaseName = "general_settings";
    static constexpr int32_t MaxFriends = 100;

    // Servers.
    int32_t PeriodFixedTickBattleHost = 0;
    int32_t PeriodFixedTickHost = 0;
    int32_t PeriodFixedTickLobbyServer = 0;
    int32_t SessionAllowedDelay = 0;

    // Battles. Times are in seconds.
    float CollectLootRadius = 0; // also for torches on the ground
    float CollectThorHammerRadius = 0;
    float ThorHammerCooldownTime = 0;
    float TorchCooldownTime = 0;
    float TorchAliveTime = 0;
    float AttackDistance = 0;
    float FightModeDistanceEnter = 0;
    float FightModeDistanceLeave = 0;
    BattleLootCoefficientsDesc BattleLootCoefficientsByBotsCount;
    float TeamDominationTimeRange = 60;                    // older scores aren't compared
    float TeamDominationScoreDifferenceFactor = 2;         // ratio above which a team dominates
    float TeamDominationResetScoreDifferenceFactor = 1.5f; // ratio below which a team can dominate again
    int32_t MinScoreToCheckForTeamDomination = 30;
    float TorchAttackDistance = 0; // below this distance to a ship, a torch is swung, not thrown
    float WinnerProfitCoeff = 0;   // share of the silver that the other team has looted
    // Percentages of a robbery's duration. The message about the loot appears at a random time between them.
    int32_t MinRobbingProgressLootAppearenceTime = 0;
    int32_t MaxRobbingProgressLootAppearenceTime = 100;
    float TorchThrowDistance = 0;
    float TorchThrowDamage = 0;
    float TorchDamage = 0;
    float TorchSectorRange = 0;     // also for javelins
    float TorchSectorAngle = 0;     // in degrees
    float WeaponSectorRange = 1.2f; // for all other weapons
    float WeaponSectorAngle = 135;
    float BlockDamagePercentage = 0;      // percentage of the damage that passes a block
    int32_t MinCharactersCountToFire = 0; // how many heroes a player has to keep, and how many a battle needs
    TrophiesBalanceDesc TrophiesCalculator;
    int32_t SmileCooldownTime = 0;                     // the period for SmileCountOfPunchs
    int32_t SmileCountOfPunchs = 0;                    // emotes and map actions that a player can send in this period
    int32_t MaxPingValueCorrectionForThrowing = 200;   // maximum reduction of the flight time, in milliseconds
    float MaxFlyTimeRatioCorrectionForThrowing = 0.6f; // minimum fraction of the flight time that remains
    bool SyncSignificantMovementChanges = false;
    bool CanHiddenDisconnectFromHostInSingleBattle = true; // offline battles continue without the village host
    int32_t MinBattlesToUnlockPlayerAIModes = 10;
    int32_t MinBattlesToUnlockRegions = 5;
    static constexpr int32_t BattleLevelLoadMaxTime = 60000; // milliseconds
    int32_t BotGeneratorItemRankOdds = 0;                    // ranks by which a bot's items can be below its hero

    // Fatalities, shocks and jumps. Times are in seconds.
    float CharacterFatalityReductionForNeutralKill = 5;
    float CharacterFatalityReductionForKnightKill = 10;
    float CharacterFatalityReductionForPlayerKill = 15;
    float CharacterFatalityReductionForNormalHit = 2;
    float CharacterFatalityReductionForAbilityHit = 3;
    float CharacterFatalityReductionForBlock = 2;
    float CharacterFatalityCooldown = 240;
    float CharacterHitShockTime = 3;              // for neutral characters
    float CharacterHitShockTimeExperimental = 2;  // for all others
    float CharacterHitShockTorchThreshold = 0.6f; // part of a torch throw after which hits no longer interrupt it
    float CharacterHitImmuneTime = 5;
    float CharacterHitBlockableTime = 1;
    float CharacterShockedUnblockableTime = 1;
    bool UseLegacyLoadTypeForCharacterAnimationBundles = false;
    float BaseSpringboardTime = 0;
    float MinSpringboardTime = 0;
    float SpringboardJumpHeight = 0;

    // The lobby. Times are in seconds.
    int32_t BattlePrepareTime = 0;
    int32_t BattlePostPrepareTime = 0; // milliseconds
    int32_t MaxLegalBattleQueueWaitTimeInterval = 600;
    int32_t DisconnectedLobbyPlayerWaitTime = 10;
    int32_t LobbyPunishmentForCancelGame = -1; // 0 or below for no penalty
    bool LobbyGenerateBotsFromPlayers = false;
    int32_t MaxBattleGroupSize = 0;

    // Friends and groups. Times are in seconds.
    int32_t InviteFriendIntervalSamePlayerPair = 600;
    int32_t InviteFriendDayCount = 150;
    int32_t InviteToBattleGroupIntervalSamePlayerPair = 600;
    int32_t InviteToBattleGroupDayCount = 100;
    int32_t BattleGroupReadyTimeout = 60;
    int32_t LastBattleFriendsCount = 5;
    int32_t SearchFriendResultsCount = 0;
    int32_t MaxCountInvitedSocialFriends = 30;

    // Chats and mail.
    int32_t MinLevelForRegionalChat = 3;
    int32_t MaxReceivedMails = 0;
    int32_t MaxSendedMails = 0;
    int32_t FindPlayersByNameLimit = 0;
    int32_t MaxBattleLogs = 0;
    bool BlackListEnabled = false;
    int32_t BlackListCapacity = 100;
    int32_t StartRegionChatMessagesCount = 2;
    int32_t StartChannelChatMessagesCount = 60;

    // Rankings.
    int32_t LeaderboardTopPlayersCount = 0;
    int32_t LeaderboardUpDownPlayersCount = 0;

    // Hiring.
    int32_t MaxCharacterLevel = 0;
    ResourceType PremiumCharacterCostResourceType = ResourceType::Premium;
    int32_t EquipmentGenerationChance = 30;                                // percent
    BXDictionary<int32_t, OrdinaryCharacterType> FirstCharactersViewTypes; // by position
    int32_t AllCharactersComicsBundleDiscount = 0;                         // percent
    BXDictionary<PremiumCharacterType, PremiumCharacterCostDesc> PremiumCharactersCost;
    int32_t IncreaseTavernCharacterMaxLevel = 10; // highest level at which heroes can be hired

    // Character slots.
    ResourceType AdditionalCharacterSlotResourceType = ResourceType::Premium;
    int32_t AdditionalRaidCharacterSlotCost = 0; // for the first slot; each further one costs the increment more
    int32_t AdditionalDrakkarSlotCost = 500;
    int32_t MaxAdditionalRaidCharacterSlotCount = 0;
    int32_t MaxAdditionalDrakkarSlotCount = 3;
    int32_t AdditionalRaidCharacterSlotCostIncrement = 100;
    int32_t AdditionalDrakkarSlotCostIncrement = 500;
    int32_t BaseRaidSlotCount = 8;
    int32_t BaseDrakkarSlotCount = 8;

    // Dice.
    int32_t ReThrowDiceCost = 1; // first paid throw; then ThrowDicesCostMultiplier times the previous cost
    ResourceType ReThrowDiceCostResourceType = ResourceType::Premium;
    int32_t MaxThrowDicesAttemptsCountFreeOrdinary = 1;
    int32_t MaxThrowDicesAttemptsCountPaidOrdinary = 1;
    int32_t MaxThrowDicesAttemptsCountFreePremium = 1;
    int32_t MaxThrowDicesAttemptsCountPaidPremium = 1;
    int32_t ThrowDicesCostMultiplier = 4;

    // Valor and metascore.
    BXDictionary<CharacterViewType, CharacterExtraValorDesc> CharactersExtraValor;
    BXDictionary<MaterialQuality, float> MaterialMetascoreCoefficient;

    // The trader, the smithy and refunds. Percentages are integers.
    StoreSettingsDesc StoreSettings;
    BXList<ExchangePair> ExchangeRates;
    int32_t ReturningMaterialsPercent = 0;
    int32_t ReturningSilverPercent = 0;
    int32_t ReturningRunePercent = 0;
    int32_t UpgradeCancelReturningResourcesPercent = 0;
    int32_t ForgeCancelReturningResourcesPercent = 0;
    int32_t EquipmentSlotsCount = 15;
    BXDictionary<MaterialQuality, int32_t> SmithyLevelsForMaterialQualities; // missing qualities aren't available

    // Factors for reforging.
    float ReforgingCraftingTimeModifier = 0.75f;
    float ReforgingCraftingCostModifier = 0.75f;

    // Glyphs.
    float RunescriptStartChance = 20;
    float RunescriptIncreaseChance = 20;
    int32_t RunescriptChanceDuration = 7200; // seconds
    int32_t RunescriptChanceIncreaseChance = 20;
    BXList<IncrementalChance> EquipmentGlyphExtraSlotChance;

    // Buildings.
    BXList<int32_t> GreatHallVillageLevelRequirements; // by great hall level

    // Chests.
    int32_t MaxChestsCount = 0;
    int32_t ChestsUpdateTime = 0; // minutes after midnight
    BXList<int32_t> PointsForOpenChests;
    BXDictionary<int32_t, BXList<VidezevudChestRandomDesc>> ChestsDesc; // by league, then by level

    // Raids.
    int32_t RequiredTutorialPackageIDForRaid = -1; // -1 if there is none
    int32_t MinCharactersCountForRaid = 3;

    // Tasks.
    int32_t CountNotAvalibleDailyTask = 6;
    int32_t DailyTaskTimeToExecute = 120;          // minutes after midnight at which daily tasks end
    int32_t CountChangeDailyTask = 0;              // exchanges per player and day
    BXList<DailyTaskQualityDesc> DailyTaskQuality; // ascending by level
    BXList<DailyTaskQualityDesc> PremiumBattlePassTaskQuality;

    // Premium accounts.
    BXDictionary<int32_t, PremiumAccountPurchaseDesc> PremiumAccountPurchases; // by ID
    float PremiumValorModifier = 1.5f;                                         // factors, increased by the VIP status
    float PremiumSilverModifier = 0;

    // Offers.
    int32_t VipPointsForStopPremiumCharacterOffer = 0;
    int32_t PremiumCharacterOfferCooldown = 0; // seconds
    base::DayOfWeek WeekendOfferDayOfWeek = base::DayOfWeek::Friday;
    int32_t WeekendOfferStartHour = 18; // in the player's local time
    BXList<PremiumCharacterType> EarlyAccessPackCharacters;

    // A blessing for returning players.
    int32_t FreeBlessingStartDay = 7; // days since the last login
    int32_t FreeBlessingCountDays = 1;

    // The request to rate the game.
    int32_t NextRateUsWaitingPeriod = 20; // hours
    int32_t WinsInRowToShowRateUs = 2;
    int32_t MinWinsTotalToShowRateUs = 3;

    // Names.
    int32_t RenameAccountCost = 0;
    ResourceType RenameAccountCostResourceType = ResourceType::Premium;
    int32_t MinCharacterNameLength = 1;
    int32_t MaxCharacterNameLength = 10;
    int32_t MinAccountNameLength = 3;
    int32_t MaxAccountNameLength = 13;
    RECORD(GeneralSettingsDesc)

    /// From the start of a shock until the last moment at which the character can still start to block.
    float CharacterBlockableOpportunityTime() const {
        return CharacterShockedUnblockableTime + CharacterHitBlockableTime;
    }
    void OnDeserialization();
};

/// Settings that the servers change at run time.
struct GeneralSettings {
    base::DateTime WeeklyModRotationStartInternal; // start of the first week of the weekly mode
    RECORD(GeneralSettings)

    base::DateTime WeeklyModRotationStart() const { return WeeklyModRotationStartInternal.ToUniversalTime(); }
};

}
