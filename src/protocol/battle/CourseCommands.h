#pragma once

#include "core/collections/BXDictionary.h"
#include "core/math/Vector3f.h"
#include "game/battle/BattleKinds.h"
#include "game/battle/queue/ConnectionStatistics.h"
#include "game/data/kinds/Metagame.h"
#include "game/data/records/BattleMessages.h"
#include "protocol/core/CommandBases.h"

// Messages about the course of a battle: its state and scores, players who come and leave, surrender, and communication
// between players.

namespace ZR_MultiplayerCore {

struct CmdBattleStateChangedDesc : CmdDesc {
    BattleSessionState State{};
    WIRE_RECORD(CmdBattleStateChangedDesc)
};

// ---- Players

struct CmdPlayerDisconnectedDesc : CmdDesc {
    int32_t AccountID = 0;
    WIRE_RECORD(CmdPlayerDisconnectedDesc)
};

struct CmdPlayerReconnectedDesc : CmdDesc {
    int32_t AccountID = 0;
    int32_t ConnectionID = 0; ///< the new one
    WIRE_RECORD(CmdPlayerReconnectedDesc)
};

struct CmdLeaveBattleDesc : CmdDesc {
    int32_t AccountID = 0;
    WIRE_RECORD(CmdLeaveBattleDesc)
};

struct CmdLeaveBattleAnswerDesc : CmdDesc {
    int32_t AccountID = 0;
    std::string ExitToken; ///< proves that the player has left this battle
    WIRE_RECORD(CmdLeaveBattleAnswerDesc)
};

/// PingNative is the time to the host's machine, PingBX the time over the game's connection. AnswerDelay isn't sent.
ENUM(PlayerBattleInfoType, uint8_t, PingBX = 1, PingNative, Framerate, AnswerDelay)

/// The performance of the player's device and connection since the last report. The battle host ignores it.
struct CmdPlayerBattleInfoDesc : CmdDesc {
    BXDictionary<PlayerBattleInfoType, BXList<ZR_Core::PingInfo>> PingValues;
    BXDictionary<PlayerBattleInfoType, BXList<int32_t>> FramerateValues;
    WIRE_RECORD(CmdPlayerBattleInfoDesc)
};

// ---- Surrender

/// The player's vote on whether to surrender.
struct CmdPlayerSurrenderChangeDesc : CmdDesc {
    bool IsSurrendered = false;
    WIRE_RECORD(CmdPlayerSurrenderChangeDesc)
};

struct CmdPlayerSurrenderChangeAnswerDesc : CmdDesc {
    int32_t AccountID = INT32_MAX;
    bool IsSurrendered = false;
    WIRE_RECORD(CmdPlayerSurrenderChangeAnswerDesc)
};

/// A team is about to lose because its players voted to surrender, or the countdown was cancelled.
struct CmdSurrenderTimerDesc : CmdDesc {
    TeamType TeamUID{};
    bool IsStarted = false;
    WIRE_RECORD(CmdSurrenderTimerDesc)
};

// ---- Scores and the end of the battle

struct CmdScoringActionHappenedDesc : CmdDesc {
    int32_t AccountId = 0;
    int32_t Score = 0;
    int32_t BonusScore = 0;
    int32_t ItemCharacterDBID = 0; ///< the hero who gets the score
    uint32_t OwnerCharacterId = 0; ///< the same hero's ID in this battle
    uint32_t TargetCharacterId = 0;
    ::ActionType ActionType{};
    WIRE_RECORD(CmdScoringActionHappenedDesc)
};

/// Scores are sent with 16 bits.
struct CmdSyncTeamScoresDesc : CmdDesc {
    int32_t Team1Score = 0;
    int32_t Team2Score = 0;
    BXDictionary<int32_t, int32_t> AccountScores;
    WIRE_RECORD(CmdSyncTeamScoresDesc)
};

/// The team has recently scored far more than the other.
struct CmdDominationHappenedDesc : CmdDesc {
    TeamType Team{};
    WIRE_RECORD(CmdDominationHappenedDesc)
};

struct CmdTeamWinDesc : CmdDesc {
    TeamType TeamUID{};
    BattleEndReason Reason{}; ///< Parity: a draw
    std::string ExitToken;    ///< proves that the receiver stayed until the end
    WIRE_RECORD(CmdTeamWinDesc)
};

// ---- Communication between players

/// A signal on the map.
struct CmdDoMapActionDesc : CmdDesc {
    MapActionType Type{};
    ZR_Core::MessageIntentKind IntentKind{};
    Vector3f Point;
    int32_t AccountID = -1;
    int32_t TargetID = -1; ///< the account that it is addressed to
    WIRE_RECORD(CmdDoMapActionDesc)
};

// Players send the CmdSend... messages. The battle host then sends the CmdSelect... messages to the recipients.
struct CmdSendBattleSmileyDesc : CmdDesc {
    ZR_Core::BattleSmileyDesc SmileyInfo;
    WIRE_RECORD(CmdSendBattleSmileyDesc)
};
struct CmdSelectBattleSmileyDesc : CmdDesc {
    ZR_Core::BattleSmileyDesc SmileyInfo;
    WIRE_RECORD(CmdSelectBattleSmileyDesc)
};
struct CmdSendBattleCommandDesc : CmdDesc {
    ZR_Core::BattleCommandDesc CommandInfo;
    WIRE_RECORD(CmdSendBattleCommandDesc)
};
struct CmdSelectBattleCommandDesc : CmdDesc {
    ZR_Core::BattleCommandDesc CommandInfo;
    WIRE_RECORD(CmdSelectBattleCommandDesc)
};

}
