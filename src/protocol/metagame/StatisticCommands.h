/*
 * Defines the messages that fetch another player's public data or rank, and the one that reports a
 * changed statistic of the player's own village. Answers with a handler reach the rest of the
 * client through events: the empty handlers inherit theirs from CmdEventHandler, and
 * CmdVillageStatisticChanged has its own.
 */
#pragma once

#include "game/data/records/CharacterRecords.h"
#include "game/data/records/SocialRecords.h"
#include "game/data/records/Statistics.h"
#include "protocol/core/CmdEventHandler.h"
#include "protocol/core/CommandBases.h"

// The public information about players, and the statistics of a village.

namespace ZR_MultiplayerCore {

// ---- Any player

struct CmdGetPlayerInfoDesc : CmdDesc {
    // Starts at -1, whereas the ID in CmdGetPlayerStatisticInfoDesc starts at 0, so a common check
    // for an unset ID doesn't fit both.
    int32_t AccountID = -1;
    WIRE_RECORD(CmdGetPlayerInfoDesc)
};
struct CmdGetPlayerInfoAnswerDesc : CmdDesc {
    ZR_Core::PlayerDesc Info;
    WIRE_RECORD(CmdGetPlayerInfoAnswerDesc)
};
// Adds nothing to CmdEventHandler, whose Execute raises the event.
struct CmdGetPlayerInfoAnswer : CmdEventHandler<CmdGetPlayerInfoAnswerDesc> {};

/// Everything for the statistics screen.
struct CmdGetPlayerStatisticInfoAnswerDesc : CmdResponseDesc {
    ZR_Core::PlayerStatisticInfoDesc StatisticInfo;
    ZR_Core::PlayerStatisticDesc StatisticDesc;
    ZR_Core::PlayerVillageStatisticDesc VillageStatisticDesc;
    BXList<ZR_Core::CharacterDesc> Characters;
    BXList<base::Ref<ZR_Core::EquipmentItemDesc>> PlayerEquipmentItems; ///< that aren't equipped
    BXList<ZR_Core::CharacterEquipmentDesc> PlayerCharactersEquipment;
    BXList<ZR_Core::CharacterDefaultEquipmentDesc> PlayerCharactersDefaultEquipment;
    BXList<base::Ref<ZR_Core::EquipmentItemDesc>> PlayerCharactersEquipmentItems;
    int32_t LikesCount = 0;
    BXList<ZR_Core::CharacterLevelUpDesc> CharacterLevelUps;
    WIRE_RECORD(CmdGetPlayerStatisticInfoAnswerDesc)
};
struct CmdGetPlayerStatisticInfoAnswer : CmdEventHandler<CmdGetPlayerStatisticInfoAnswerDesc> {};
// The request is described as JSON, but its answer is a WIRE_RECORD, so a change to one format
// doesn't carry over to the other.
struct CmdGetPlayerStatisticInfoDesc : CmdJsonRequestDesc<CmdGetPlayerStatisticInfoAnswerDesc> {
    int32_t AccountID = 0;
    RECORD(CmdGetPlayerStatisticInfoDesc)
};

/// The player's global rank.
struct CmdUpdatePlayerStatisticAnswerDesc : CmdJsonRequestDesc<> {
    ZR_Core::PlayerLeaderboardPositionDesc GlobalPlayerLeaderboardPosition;
    RECORD(CmdUpdatePlayerStatisticAnswerDesc)
};
/// Requests the player's global rank, and changes nothing.
struct CmdUpdatePlayerStatisticDesc : CmdJsonRequestDesc<CmdUpdatePlayerStatisticAnswerDesc> {
    int32_t PlayerID = 0;
    RECORD(CmdUpdatePlayerStatisticDesc)
};

// ---- The player's own village

struct CmdVillageStatisticChangedDesc : CmdDesc {
    // Together with Value this describes one statistic, so several changes need several messages.
    ZR_Core::VillageStatisticsActionType Type{};
    int64_t Value = 0; ///< the new value
    WIRE_RECORD(CmdVillageStatisticChangedDesc)
};
struct CmdVillageStatisticChanged : BX::Network::CmdHandler<CmdVillageStatisticChangedDesc> {
    // Static, because listeners subscribe to the message type and not to one handler object. All
    // handlers of this type share it.
    static inline ActionNative<ZR_Core::VillageStatisticsActionType, int64_t> EventExecute;
    // Passes on only the type and the new value. The handler stores nothing, so keeping the value
    // is up to the listeners.
    void Execute() override { EventExecute.SafeInvoke(Desc->Type, Desc->Value); }
};

/// The statistics of a village. Nothing sends this at the moment.
struct VillageStatisticsInfo {
    int32_t AccountID = 0;
    // Holds one value for each type. The values have 32 bits here, but 64 in
    // CmdVillageStatisticChangedDesc.
    BXDictionary<ZR_Core::VillageStatisticsActionType, int32_t> Info;
    WIRE_RECORD(VillageStatisticsInfo)
};

}
