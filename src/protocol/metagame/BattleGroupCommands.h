#pragma once

#include "game/data/metagame/Containers.h"
#include "game/data/records/SocialRecords.h"
#include "protocol/core/CmdEventHandler.h"
#include "protocol/core/CommandBases.h"

// Battle groups: players who search for battles together. The village host tells the other members about each change,
// mostly in a message with "SpecificAccount" in its name.

namespace ZR_MultiplayerCore {

using ZR::MetagameService::BattleClustersInfoType;
using ZR::MetagameService::BattleGroupPlayerReadyState;
using ZR::MetagameService::BattleGroupReadyState;

// ---- The group and its settings

struct CmdCreateBattleGroupDesc : CmdJsonDesc {
    BXList<ArenaType> ArenaTypes;
    ::BattleMode BattleMode{};
    RECORD(CmdCreateBattleGroupDesc)
};
struct CmdCreateBattleGroupAnswerDesc : CmdDesc {
    ZR_Core::BattleGroupDesc BattleGroup;
    WIRE_RECORD(CmdCreateBattleGroupAnswerDesc)
};
struct CmdChangeSettingsBattleGroupDesc : CmdJsonDesc {
    BXList<ArenaType> ArenaTypes;
    ::BattleMode BattleMode{};
    RECORD(CmdChangeSettingsBattleGroupDesc)
};
struct CmdBattleGroupAdminChangedDesc : CmdDesc {
    int32_t ToAccountID = 0; ///< the new leader
    WIRE_RECORD(CmdBattleGroupAdminChangedDesc)
};

// ---- Invitations

ENUM(BattleGroupInviteAnswerType, int32_t, Default, Success, SameAccount, AccountsIncompatible, AccountsNotFound,
     InviterNotInBattleGroup, AlreadyInGroup, Duplicated, TooManyInvitesToPlayer, TooManyInvites)

struct CmdInviteInBattleGroupAnswerDesc : CmdResponseDesc {
    BattleGroupInviteAnswerType AnswerType{};
    int32_t InvitedAccountId = 0;
    std::string InvitedPlayerName;
    WIRE_RECORD(CmdInviteInBattleGroupAnswerDesc)
};
struct CmdInviteInBattleGroupDesc : CmdJsonRequestDesc<CmdInviteInBattleGroupAnswerDesc> {
    int32_t AccountID = 0;
    std::string PlayerName;
    RECORD(CmdInviteInBattleGroupDesc)
};
/// Notifies the invited player.
struct CmdInviteInBattleGroupSpecificAccountDesc : CmdDesc {
    int32_t InitiatorInviteAccountID = -1;
    int32_t BattleGroupID = -1;
    std::string InitiatorInviteName;
    WIRE_RECORD(CmdInviteInBattleGroupSpecificAccountDesc)
};
/// Notifies the invited player that the invitation has been withdrawn.
struct CmdRecallBattleGroupInviteDesc : CmdDesc {
    int32_t InitiatorAccountId = 0;
    int32_t BattleGroupId = 0;
    WIRE_RECORD(CmdRecallBattleGroupInviteDesc)
};
/// Notifies the player who sent the invitation that it was declined, or withdrawn by the group's leader.
struct CmdRejectBattleGroupInviteDesc : CmdDesc {
    int32_t AccountId = 0; ///< the invited player
    WIRE_RECORD(CmdRejectBattleGroupInviteDesc)
};

ENUM(AcceptInviteAnswerType, int32_t, Success = 1, GroupNotExist, GroupFull, CurrentGroupReadyForBattle,
     GroupReadyForBattle, CommunicationServerNotAvailable, GroupInBattle, CurrentGroupInBattle, NoInvite)

struct CmdAcceptInviteInGroupAnswerDesc : CmdResponseDesc {
    AcceptInviteAnswerType AnswerType{};
    std::optional<ZR_Core::BattleGroupDesc> BattleGroup;
    WIRE_RECORD(CmdAcceptInviteInGroupAnswerDesc)
};
struct CmdAcceptInviteInBattleGroupDesc : CmdJsonRequestDesc<CmdAcceptInviteInGroupAnswerDesc> {
    int32_t IniciatorInviteAccountID = -1;
    int32_t BattleGroupID = -1;
    RECORD(CmdAcceptInviteInBattleGroupDesc)
};
/// A player has accepted the invitation of a member.
struct CmdAcceptInviteInBattleGroupSpecificAccountDesc : CmdDesc {
    int32_t IniciatorInviteAccountID = -1;
    ZR::MetagameService::BattleGroupPlayerDesc InvitePlayerDesc;
    WIRE_RECORD(CmdAcceptInviteInBattleGroupSpecificAccountDesc)
};

// ---- Leaving

struct CmdLeaveBattleGroupDesc : CmdAllowValidationFailDesc {
    WIRE_RECORD(CmdLeaveBattleGroupDesc)
};
struct CmdLeaveBattleGroupAnswerDesc : CmdDesc {
    INNER_ENUM(LeaveBattleGroupAnswerType, int32_t, Allow = 1, BattleGroupReady, CommunicationServerNotAvailable)
    LeaveBattleGroupAnswerType AnswerType{};
    int32_t LeavingAccountId = 0;
    WIRE_RECORD(CmdLeaveBattleGroupAnswerDesc)
};
struct CmdLeaveBattleGroupSpecificAccountDesc : CmdDesc {
    int32_t LeaveAccountID = -1;
    int32_t AdminPlayerID = -1; ///< the new leader of the group
    WIRE_RECORD(CmdLeaveBattleGroupSpecificAccountDesc)
};

// ---- Ready for battle

struct CmdPlayerReadyForBattleInBattleGroupDesc : CmdAllowValidationFailDesc {
    BattleGroupPlayerReadyState IsReady{};
    int32_t BattleGroupID = -1;
    WIRE_RECORD(CmdPlayerReadyForBattleInBattleGroupDesc)
};
struct CmdReadyForBattleInBattleGroupSpecificAccountDesc : CmdDesc {
    int32_t AccountID = -1;
    BattleGroupPlayerReadyState IsReady{};
    std::string PlayerName;
    WIRE_RECORD(CmdReadyForBattleInBattleGroupSpecificAccountDesc)
};
/// The group as a whole is ready, or no longer ready.
struct CmdBattleGroupReadyForBattleDesc : CmdDesc {
    int32_t BattleGroupID = -1;
    BattleGroupReadyState State{};
    WIRE_RECORD(CmdBattleGroupReadyForBattleDesc)
};
/// Whether the group's region has suitable battle hosts. Nothing sends this at the moment.
struct CmdBattleGroupClustersInfoDesc : CmdDesc {
    BattleClustersInfoType ClustersInfo{};
    WIRE_RECORD(CmdBattleGroupClustersInfoDesc)
};

}
