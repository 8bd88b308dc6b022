#pragma once

#include "game/data/records/PlayerRecords.h"
#include "protocol/core/CmdEventHandler.h"
#include "protocol/core/CommandBases.h"

// Messages for finding players, making friends and blocking players.

namespace ZR_MultiplayerCore {

// ---- Search. The answers contain only account IDs. The client requests the players' details page by page.

struct CmdFindFriendsByNameDesc : CmdDesc {
    std::string FindSymbols;
    WIRE_RECORD(CmdFindFriendsByNameDesc)
};
struct CmdFindFriendsByNameAnswerDesc : CmdDesc {
    BXList<int32_t> AccountsIDs;
    WIRE_RECORD(CmdFindFriendsByNameAnswerDesc)
};
/// Finds the players of the sender's last battle.
struct CmdFindFriendsByBattleDesc : CmdDesc {
    WIRE_RECORD(CmdFindFriendsByBattleDesc)
};
struct CmdFindFriendsByBattleAnswerDesc : CmdFindFriendsByNameAnswerDesc {
    WIRE_RECORD(CmdFindFriendsByBattleAnswerDesc)
};
/// Unlike the others, its answer contains the players' details. Nothing sends this at the moment.
struct CmdFindPlayersDesc : CmdDesc {
    std::string PlayerName;
    int32_t Offset = 0;
    WIRE_RECORD(CmdFindPlayersDesc)
};
struct CmdFindPlayersAnswerDesc : CmdDesc {
    std::string PlayerName;
    int32_t Offset = 0;
    BXList<ZR_Core::PlayerDesc> Players;
    WIRE_RECORD(CmdFindPlayersAnswerDesc)
};

struct CmdFindFriendsByNameAnswer : CmdEventHandler<CmdFindFriendsByNameAnswerDesc> {};
struct CmdFindFriendsByBattleAnswer : CmdEventHandler<CmdFindFriendsByBattleAnswerDesc> {};
struct CmdFindPlayersAnswer : CmdEventHandler<CmdFindPlayersAnswerDesc> {};

/// The client's list that needs the details.
ENUM(FriendListType, int32_t, Friends, Search, BattleGroup)

struct CmdGetAdditionalInfoFriendDesc : CmdDesc {
    FriendListType ListType{};
    BXList<int32_t> AccountIDs;
    WIRE_RECORD(CmdGetAdditionalInfoFriendDesc)
};
struct CmdGetAdditionalInfoFriendAnswerDesc : CmdDesc {
    FriendListType ListType{};
    BXList<ZR_Core::ExtendedPlayerInfo> Infos;
    WIRE_RECORD(CmdGetAdditionalInfoFriendAnswerDesc)
};
struct CmdGetAdditionalInfoFriendAnswer : CmdEventsHandler<&CmdGetAdditionalInfoFriendAnswerDesc::ListType> {};

// ---- Friendship. The host notifies each player of what the other player did, in a message with
// "SpecificAccount" in its name.

ENUM(FriendOperationType, int32_t, Add, Invite)
ENUM(FriendOperationResult, int32_t, Success, GeneralError, TooManyFriends, Blacklisted, TargetPlayerHasTooManyFriends,
     TooManyInvitesToPlayer, TooManyInvites)

struct CmdInviteFriendDesc : CmdDesc {
    int32_t AccountID = 0;
    WIRE_RECORD(CmdInviteFriendDesc)
};
struct CmdInviteFriendSpecificAccountDesc : CmdDesc {
    int32_t FriendshipInitiatorAccountID = -1;
    int32_t FriendAccountID = -1;
    std::string FriendshipInitiatorName;
    WIRE_RECORD(CmdInviteFriendSpecificAccountDesc)
};
/// Accepts an invitation.
struct CmdAddFriendDesc : CmdDesc {
    int32_t AccountID = 0;
    WIRE_RECORD(CmdAddFriendDesc)
};
struct CmdAddFriendSpecificAccountDesc : CmdDesc {
    int32_t FriendshipIniciatorAccountID = -1;
    int32_t FriendAccountID = -1;
    std::string FriendName;
    WIRE_RECORD(CmdAddFriendSpecificAccountDesc)
};
struct CmdRejectFriendDesc : CmdDesc {
    int32_t AccountID = 0;
    WIRE_RECORD(CmdRejectFriendDesc)
};
struct CmdRejectFriendSpecificAccountDesc : CmdDesc {
    int32_t FriendAccountID = -1;
    WIRE_RECORD(CmdRejectFriendSpecificAccountDesc)
};
struct CmdRemoveFriendDesc : CmdDesc {
    int32_t AccountID = 0;
    WIRE_RECORD(CmdRemoveFriendDesc)
};
struct CmdRemoveFriendSpecificAccountDesc : CmdDesc {
    int32_t FriendshipRemoveIniciatorAccountID = -1;
    int32_t FriendAccountID = -1;
    WIRE_RECORD(CmdRemoveFriendSpecificAccountDesc)
};

/// The result of inviting a player or accepting an invitation.
struct CmdFriendOperationAnswerDesc : CmdDesc {
    FriendOperationType OperationType{};
    FriendOperationResult OperationResult = FriendOperationResult::Success;
    int32_t FriendId = 0;
    WIRE_RECORD(CmdFriendOperationAnswerDesc)
};

// ---- Black list. The players on it can't write to the player who has blocked them, and can't invite that player.

/// An answer, although it derives from CmdRequestDesc<>. That makes no difference.
struct CmdGetBlackListAnswerDesc : CmdRequestDesc<> {
    BXList<ZR_Core::ExtendedPlayerInfo> Entries;
    WIRE_RECORD(CmdGetBlackListAnswerDesc)
};
struct CmdGetBlackListDesc : CmdRequestDesc<CmdGetBlackListAnswerDesc> {
    WIRE_RECORD(CmdGetBlackListDesc)
};
struct CmdAddToBlackListDesc : CmdDesc {
    int32_t AccountID = 0;
    WIRE_RECORD(CmdAddToBlackListDesc)
};
struct CmdRemoveFromBlackListDesc : CmdDesc {
    int32_t AccountID = 0;
    WIRE_RECORD(CmdRemoveFromBlackListDesc)
};

}
