#pragma once

#include "base/DateTime.h"
#include "core/collections/BXDictionary.h"
#include "game/data/kinds/Metagame.h"
#include "game/data/records/CharacterRecords.h"
#include "game/data/records/Stacks.h"

// The results and rewards of a battle.

namespace ZR_Core {

/// Settings that the servers give an account. A battle's result and replay contain them, too.
struct AccountExtra {
    bool FatalityEnabled = false;
    WIRE_RECORD(AccountExtra)

    /// Players can only watch replays, and invite other players, with the same settings as their own.
    bool CompatiableWith(const AccountExtra& other) const { return FatalityEnabled == other.FatalityEnabled; }
};

struct BattleResultDesc {
    int32_t ID = -1;
    int32_t BattleID = -1;
    bool Team1Win = false;
    bool Team2Win = false;
    int32_t Team1DrakkarScore = 0;
    int32_t Team2DrakkarScore = 0;
    int32_t Team1TotalScore = 0;
    int32_t Team2TotalScore = 0;
    BattleEndReason EndReason{};
    base::DateTime CreateDate;
    ::ArenaType ArenaType = FirstArena;
    int32_t ThorHammerTeamOwnership = 0; // how often Thor's hammer has changed teams
    int32_t Team1Metascore = 0;
    int32_t Team2Metascore = 0;
    int32_t Views = 0;
    int32_t CmdVersion = 0;
    int32_t BalanceVersion = 0;
    int32_t ReplayVersion = 0;
    ZR_Core::AccountExtra AccountExtra;
    ::BattleMode BattleMode{};
    WIRE_RECORD(BattleResultDesc)
};

struct PlayerBattleResultDesc {
    int32_t BattleResultID = -1;
    int32_t TeamID = 0;
    int32_t AccountID = -1;
    std::string AccountName;
    int32_t AccountLevel = 0;
    int32_t AccountTrophies = 0;
    bool Survived = false;
    bool DrakkarSurvived = false;
    int32_t ReceivedValor = 0;
    int32_t ReceivedGold = 0;
    int32_t ReceivedSilver = 0;
    int32_t ReceivedTrophies = 0;
    int32_t ReceivedMaterials = 0;
    int32_t ReceivedRunes = 0;
    int32_t ReceivedMaterialsSack = 0;
    int32_t ReceivedRunesSack = 0;
    WIRE_RECORD(PlayerBattleResultDesc)
};

struct ShortBattleInfoDesc {
    int32_t Team1Score = 0;
    int32_t Team2Score = 0;
    int32_t Team1KillsCount = 0;
    int32_t Team2KillsCount = 0;
    int32_t Team1DrakkarBurnedCount = 0;
    int32_t Team2DrakkarBurnedCount = 0;
    RECORD(ShortBattleInfoDesc)
};

struct BattleRewardDesc {
    int32_t Silver = 0;
    int32_t PremiumBonusSilver = 0;
    int32_t Gold = 0;
    int32_t Trophies = 0;
    BXList<MaterialDesc> Materials;
    BXList<RuneDesc> Runes;
    int32_t Valor = 0;
    int32_t BattlePoints = 0;
    int32_t Medals = 0;
    bool IsPremiumApplied = false;
    WIRE_RECORD(BattleRewardDesc)

    bool HasDefaultValues() const { return base::AreEqual(*this, BattleRewardDesc()); }
};

/// The ranges that a BattleRewardDesc is drawn from.
struct BattleRewardBalanceDesc {
    int32_t MinSilver = 0;
    int32_t MaxSilver = 0;
    int32_t MinGold = 0;
    int32_t MaxGold = 0;
    int32_t MinTrophies = 0;
    int32_t MaxTrophies = 0;
    int32_t MinValor = 0;
    int32_t MaxValor = 0;
    BXList<MaterialBalanceDesc> Materials;
    BXList<RuneBalanceDesc> Runes;
    WIRE_RECORD(BattleRewardBalanceDesc)
};

/// The league's bonus for a victory. The extra amounts are for watching an advert.
struct LeagueRewardDesc {
    int32_t LeagueNumber = 0;
    int32_t Silver = 0;
    int32_t ExtraSilver = 0;
    BXList<MaterialDesc> Materials;
    BXList<RuneDesc> Runes;
    RECORD(LeagueRewardDesc)

    bool IsEmpty() const { return Silver == 0 && Materials.empty() && Runes.empty(); }
};

struct RaidRewardDesc {
    bool Played = false;
    bool IsWon = false;
    int32_t PlayerCharacterCount = 0;
    int32_t EnemyCharactersCount = 0;
    int32_t CharactersLeft = 0;
    BXDictionary<int32_t, CharacterValorChangeData> CharactersValor; // by character
    BXDictionary<int32_t, CharacterValorChangeData> BurntValor; // lost: the ship's level limits the valor of heroes
    BattleRewardDesc BattleReward;
    RECORD(RaidRewardDesc)

    /// Ignores burnt valor.
    bool HasDefaultValues() const {
        return !Played && !IsWon && PlayerCharacterCount == 0 && EnemyCharactersCount == 0 && CharactersLeft == 0 &&
               CharactersValor.empty() && BattleReward.HasDefaultValues();
    }
};

/// The actions of one player in a battle.
struct BattleStatisticsDesc {
    int32_t KillsByOneCharacters = 0;     // the most by one of the player's characters
    int32_t KillsPerMinute = 0;           // the maximum in any 60 seconds
    int32_t BuildingsByOneCharacters = 0; // robbed houses
    int32_t BuildingsPerMinute = 0;
    int32_t Kills = 0;
    int32_t DrakkarsBurnt = 0;
    int32_t Deaths = 0;
    float DamageDealt = 0;
    float DamageReceived = 0;
    BXList<CharacterViewType> UsedCharacters;                                      // in the order of first use
    BXDictionary<CharacterViewType, int32_t> KillsCharactersWithTorchByCharacters; // kills of torchbearers
    BXDictionary<CharacterViewType, int32_t> KillsPlayersByCharacters;
    BXDictionary<CharacterViewType, int32_t> KillsLancelotsByCharacters; // Lancelots are the knights among the NPCs
    BXDictionary<CharacterViewType, int32_t> DrakarsBurnByCharacters;
    BXDictionary<CharacterViewType, int32_t> GrailCollectedByCharacters;
    RECORD(BattleStatisticsDesc)
};

/// All rewards of a player for a battle.
struct PlayerBattleRewardDesc {
    base::DateTime When;
    bool IsWon = false;
    ::BattleEndReason BattleEndReason{};
    ::ArenaType ArenaType = FirstArena;
    ZR_Core::ShortBattleInfoDesc ShortBattleInfoDesc;
    BattleStatisticsDesc BattleStatistics;
    BattleRewardDesc BattleReward;
    LeagueRewardDesc LeagueReward;
    RaidRewardDesc RaidReward;
    ::BattleMode BattleMode{};
    BXDictionary<int32_t, CharacterValorChangeData> CharactersValor; // by character
    BXDictionary<int32_t, CharacterValorChangeData> BurntValor; // lost: the ship's level limits the valor of heroes
    RECORD(PlayerBattleRewardDesc)

    int32_t TotalTrophies() const { return BattleReward.Trophies + RaidReward.BattleReward.Trophies; }
};

/// The points for actions in a battle.
struct TabScoreValues {
    int32_t PlayerKillOtherPlayer = 0;
    int32_t PlayerAssistKillOtherPlayer = 0;
    int32_t LancelotKill = 0;
    int32_t LancelotAssistKill = 0;
    BXDictionary<NPCCharacterType, int32_t> NeutralPersonKill;
    int32_t NeutralPersonAssistKill = 0;
    int32_t Gore = 0; // for a kill that cuts off a part of the victim
    int32_t FindingKey = 0;
    int32_t GateOpening = 0;
    int32_t TorchFiring = 0; // not used
    int32_t FireplaceFiring = 0;
    int32_t FindingGrail = 0;
    int32_t DrakarDestruction = 0;
    int32_t RobBuilding = 0;
    int32_t HitValidTime = 0; // seconds for which a hit counts as help with a kill
    // These multiply PlayerKillOtherPlayer.
    int32_t DrakkarProtectionMultiplier = 0;        // if the victim was a torchbearer in the killer's team zone
    int32_t KillPlayerWithThorHammerMultiplier = 0; // if the victim carried Thor's hammer
    RECORD(TabScoreValues)
};

}
