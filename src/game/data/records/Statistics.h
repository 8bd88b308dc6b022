#pragma once

#include "base/Record.h"
#include "core/collections/BXDictionary.h"
#include "game/data/kinds/CharacterKinds.h"
#include "game/data/kinds/Metagame.h"
#include "game/data/records/Stacks.h"

#include <array>

// The lifetime statistics of a player. The counters of a single battle have the same form and are added to them.

namespace ZR_Core {

/// Mostly counters. UpdateTotal calculates the others: averages, percentages, maxima, and the favourites, which are
/// enumeration values.
ENUM(StatisticsActionType, int32_t, TotalBattles = 10, TotalBattleWins, TotalBattleLosses, TotalBattleWinsInARow,
     TotalBattleWinsToNil, TotalPercentOfWins, TotalPercentOfLosses, TotalFirstInTeam,
     TotalBattlesIncludingSinglePlayer, TotalKillsAll = 20, TotalKills, TotalHelpKills, TotalKilledSwordsmans,
     TotalKilledSpearsmans, TotalKilledAxefighters, TotalKilledBerserks, TotalKilledStriders, TotalKilledRuriks,
     TotalKilledGunnars, TotalKilledBrynhildrs, TotalKilledIngvarrs, TotalKilledStirfuses, TotalKilledWitches,
     TotalKilledNPC, TotalKilledLancelots, TotalKilledGuardians, TotalKilledMilitiamans, TotalKilledPeasants,
     TotalKillsWithoutAsist, TotalDeaths, TotalRobbedBuildings = 50, TotalRobbedSilver, TotalRobbedGold,
     TotalRobbedMaterials, TotalRoberedMetal, TotalRoberedWood, TotalRoberedLeather, TotalRobbedRunes, TotalKeysFound,
     TotalRobberyBotched, TotalLootGoldBags, TotalLootSilverBags, TotalLootGold, TotalLootSilver,
     TotalDrakarsBurns = 70, TotalTorchesTaken, TotalTorchesLost, TotalFireplacesIgnited, TotalDestroyGates,
     TotalValorReceived = 80, TotalAverageValorPerBattle, TotalMaxValorPerBattle, TotalMakeDamage = 90,
     TotalAverageDamagePerBattle, TotalMaxDamagePerBattle, TotalTimeInGame = 100, TotalMaxTrophiesPerBattle,
     TotalLikeAbility = 110, TotalLikeCharacter, TotalUsedGlyphs = 160, TotalUsedAbilities = 201, TotalChangeSoulsDone,
     TotalMetersMoved, TotalUsedHawkeye = 208, TotalUsedSpear, TotalUsedTrippleHit, TotalUsedEagerness,
     TotalUsedPenetrating, TotalUsedDodging, TotalUsedValianceSpirit, TotalUsedBlink, TotalUsedCrownHit,
     TotalUsedCounterblow, TotalUsedStunning, TotalUsedRam, TotalUsedMasterHit, TotalUsedParry, TotalUsedBackstab,
     TotalUsedStealthiness, TotalUsedWhirligig, TotalUsedRush, TotalUsedFearWave, TotalUsedJerk, TotalUsedLightning,
     TotalUsedProvocation, TotalPlayedAxefighter, TotalPlayedBerserk, TotalPlayedBrynhildr, TotalPlayedGunnar,
     TotalPlayedRurik, TotalPlayedSpearman, TotalPlayedStirfus, TotalPlayedStrider, TotalPlayedSwordsman,
     TotalPlayedWitch, TotalPlayedIngvarr, TotalPlayedMurdoch, TotalPlayedEogan, TotalPlayedWeylin, TotalPlayedGalvin,
     TotalPlayedFergus, TotalBattlesLindisfarne = 260, TotalBattleWinsLindisfarne, TotalPercentOfWinsLindisfarne,
     TotalBattlesTrollheim, TotalBattleWinsTrollheim, TotalPercentOfWinsTrollheim, TotalBattlesBreendalen,
     TotalBattleWinsBreendalen, TotalPercentOfWinsBreendalen, TotalBattlesForest, TotalBattleWinsForest,
     TotalPercentOfWinsForest, TotalBattlesNemeton, TotalBattleWinsNemeton, TotalPercentOfWinsNemeton, TotalRaids,
     TotalRaidWins, TotalPercentOfWinsInRaids, TotalKillsCharactersWithTorch = 300, TotalLocalPlayerShocks = 331,
     TotalLocalPlayerHitImmunities, TotalSoulChangedIfCurrentAlive, TotalKilledMurdochs = 400, TotalKilledEogans,
     TotalKilledWeylins, TotalKilledGalvins, TotalKilledFerguses, TotalUsedLunge = 450, TotalUsedBladeMaster,
     TotalUsedShieldBash, TotalUsedLivingFortress, TotalUsedCorruption, TotalUsedReap, TotalUsedShoulderSmash,
     TotalUsedKick, TotalUsedWarCry, TotalUsedInspire)

/// The groups on the statistics screen.
ENUM(StatisticGroup, int32_t, TotalBattles, TotalKillsAll, TotalDeaths, TotalRobbedBuildings, TotalDrakarsBurns,
     TotalValorReceived, TotalMakeDamage, Other)

/// All counters in numeric order. The binary form uses this order.
const BXList<StatisticsActionType>& StatisticsActionTypes();
/// The counters of a group, in numeric order.
BXList<StatisticsActionType> CountersOf(StatisticGroup group);
bool IsGroup(StatisticsActionType type, StatisticGroup group);
/// True if the counter is displayed as a heading in its group.
bool IsGroupHeader(StatisticsActionType type);
/// The sort key of a counter in the group TotalKillsAll; 0 for all other counters.
int32_t GroupOrder(StatisticsActionType type);
/// The counter for uses of an ability. Throws ArgumentOutOfRangeException if uses of the effect aren't counted.
StatisticsActionType ToTotalUsedStatistics(CharacterEffectType type);
/// The counter for battles with a character. Throws ArgumentOutOfRangeException if the type isn't a player's character.
StatisticsActionType ToTotalPlayedStatistics(CharacterViewType type);

struct StatisticsDesc {
    BXDictionary<CharacterEffectType, int32_t> TotalUsedGlyphsByEffect;
    WIRE_RECORD(StatisticsDesc)

    void Add(const StatisticsDesc& delta);
    void AddUsedGlyphs(CharacterEffectType effect, int32_t count);
};

/// One player's results that are counted at the end of the battle, not during it.
struct BattleSummary {
    bool IsWon = false;
    ::ArenaType ArenaType{};
    float Duration = 0; // in seconds
    bool IsFirstInTeam = false;
    bool TeamKeptItsDrakkars = false;
    int32_t Valor = 0;
    BXDictionary<MaterialType, int32_t> RobbedMaterials;
    int32_t RobbedRunes = 0;
    int32_t RobbedGold = 0;
    int32_t RobbedSilver = 0;
    int32_t RobbedBuildings = 0;
    BXDictionary<CharacterEffectType, int32_t> UsedGlyphs;
};

class PlayerStatisticDesc {
public:
    using Counters = BXDictionary<StatisticsActionType, int64_t>;

    explicit PlayerStatisticDesc(int32_t accountID = 0) : AccountID(accountID) {}

    int32_t AccountID;
    ZR_Core::StatisticsDesc StatisticsDesc;

    int64_t GetStatisticValue(StatisticsActionType type) const { return m_counters[IndexOf(type)]; }
    /// Counters can only increase: throws ArgumentException for a negative value, and OverflowException if the sum gets
    /// too large.
    void IncreaseStatisticValue(StatisticsActionType type, int64_t value);
    /// Adds the counters of a battle. A defeat ends the winning streak.
    void Add(const Counters& statistic, const ZR_Core::StatisticsDesc& delta = {});

    /// Counts a finished battle and adds its results. Throws ArgumentException for an unknown arena.
    void UpdateBattleEnded(const BattleSummary& battle);
    /// Counts another battle in the arena, unless the arena has no statistics. Throws ArgumentException for an unknown
    /// arena.
    void UpdateStatisticByArenaType(bool isWon, ArenaType arenaType);
    int64_t GetTotalBattlesAtArena(ArenaType arenaType) const;
    /// Recalculates averages, percentages, maxima and favourites.
    void UpdateTotal(int64_t maxDamagePerBattle, int32_t maxTrophiesPerBattle, int32_t maxValorPerBattle);
    // The favourites: the ability and the character that the player has used most often.
    CharacterEffectType GetLikeAbility() const;
    CharacterViewType GetLikeCharacter() const;
    WIRE_RECORD(PlayerStatisticDesc)

private:
    static size_t IndexOf(StatisticsActionType type);
    int64_t& Counter(StatisticsActionType type) { return m_counters[IndexOf(type)]; }
    const int64_t& Counter(StatisticsActionType type) const { return m_counters[IndexOf(type)]; }
    int64_t PercentOf(StatisticsActionType part, StatisticsActionType whole) const;

    std::array<int64_t, 138> m_counters{}; // in the order of StatisticsActionTypes
};

// The village's own counters.

ENUM(VillageStatisticsActionType, int32_t, TotalBestGeneralRank, TotalLevelGreatHall = 5, TotalLevelSmithy,
     TotalLevelShrine, TotalLevelDrakar, TotalFests = 130, TotalHireCharacters, TotalFireCharacters,
     TotalCreateItems = 141, TotalDestroyItems, TotalCreateGlyph = 151, TotalDestroyGlyph, TotalThrowDice = 170,
     TotalDroppedSix, TotalGivenLikes = 175, TotalBoughtdrakarHeads = 180)

/// True for the rank and the levels, which are displayed above the others.
constexpr bool IsMainGroup(VillageStatisticsActionType type) {
    return type <= VillageStatisticsActionType::TotalLevelDrakar;
}

struct PlayerVillageStatisticDesc {
    int32_t AccountID = 0;
    int64_t TotalBestGeneralRank = 0;
    int64_t TotalLevelGreatHall = 0;
    int64_t TotalLevelSmithy = 0;
    int64_t TotalLevelShrine = 0;
    int64_t TotalLevelDrakar = 0;
    int64_t TotalFests = 0;
    int64_t TotalHireCharacters = 0;
    int64_t TotalFireCharacters = 0;
    int64_t TotalCreateItems = 0;
    int64_t TotalDestroyItems = 0;
    int64_t TotalCreateGlyph = 0;
    int64_t TotalDestroyGlyph = 0;
    int64_t TotalThrowDice = 0;
    int64_t TotalDroppedSix = 0;
    int64_t TotalGivenLikes = 0;
    int64_t TotalBoughtdrakarHeads = 0;
    WIRE_RECORD(PlayerVillageStatisticDesc)

    int64_t GetStatisticsValue(VillageStatisticsActionType type) const;
    void SetStatisticValue(VillageStatisticsActionType type, int64_t value);
};

}
