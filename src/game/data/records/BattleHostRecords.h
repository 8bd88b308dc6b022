#pragma once

#include "core/math/Vector3f.h"
#include "game/data/records/BattleRecords.h"
#include "net/masterserver/HostInfo.h"

// The address and the rules of a battle, and the data for players who join late.

namespace ZR_Core {

ENUM(BattleModType, int32_t, CharacterCount, PlayerCount, RespawnTime, RespawnTimeWithoutDrakkar, GlyphsDisabled,
     LootDisabled, TimeToStartBattle)

struct BattleModDesc {
    BattleModType ModType{};
    std::string ModValue;
    RECORD(BattleModDesc)
};

/// The rule changes for one arena.
struct BattleModsArenaDesc {
    ::ArenaType ArenaType = FirstArena;
    BXList<BattleModDesc> Mods;
    WIRE_RECORD(BattleModsArenaDesc)
};

struct ZRBattleHostInfo : BX::MasterServer::HostInfo {
    std::string SecretKey; // required to join the battle
    int32_t Pid = 0;       // the process ID of the battle host
    WIRE_RECORD(ZRBattleHostInfo)
};

struct ClientBattleInfo : ZRBattleHostInfo {
    base::DateTime EndTime;
    ::ArenaType ArenaType = FirstArena;
    ::BattleMode BattleMode{};
    std::optional<BattleModsArenaDesc> Mods;
    std::string BotsGenerationParams = "{}"; // JSON
    std::string BotsInfo;                    // JSON
    WIRE_RECORD(ClientBattleInfo)
};

/// A position that a character occupies next to a breakable object.
struct BreakableTargetPointInfo {
    Vector3f Position;
    uint32_t CharacterUID = 0;
    WIRE_RECORD(BreakableTargetPointInfo)
};

struct BreakableInfo {
    uint32_t UID = 0;
    int32_t Durability = 0;
    int32_t DefenseGroupId = 0;        // its own group; 0 if it has no defenders
    BXList<int32_t> DefendersGroupIds; // the groups of the NPCs that defend it
    BXList<BreakableTargetPointInfo> BusyBreakableTargetPoints;
    WIRE_RECORD(BreakableInfo)
};

/// Events that are recorded for each character. Lancelots are knights, who are NPCs.
ENUM(BattleStatisticsType, uint8_t, TotalKills, TotalDeaths, TotalRobbedBuildings, TotalKillsPlayers,
     TotalKillsCharactersWithTorch, TotalKillsLancelots, TotalDrakarsBurn, TotalGrailCollected)

/// The statistics of one character of an account.
struct BattleStatisticsInfo {
    int32_t AccountID = 0;
    int32_t CharacterDBID = 0;
    CharacterViewType CharacterType{};
    BXDictionary<BattleStatisticsType, BXList<float>> Info; // when each event happened, in battle time
    WIRE_RECORD(BattleStatisticsInfo)
};

/// The targets that a character has hit, with the time of the last hit.
struct CharacterLogInfo {
    int32_t AccountID = 0;
    int32_t CharacterDBID = 0;
    BXDictionary<uint32_t, float> HitTargetsUID;
    WIRE_RECORD(CharacterLogInfo)
};

}
