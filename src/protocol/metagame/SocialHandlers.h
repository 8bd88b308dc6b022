#pragma once

#include "protocol/metagame/BattleGroupCommands.h"
#include "protocol/metagame/ClanCommands.h"
#include "protocol/metagame/FriendCommands.h"
#include "protocol/metagame/SquadCommands.h"

// The client's handlers for the village host's messages about friends, the battle group, clans and removed heroes.
// Those with an event raise it afterwards.

namespace ZR_MultiplayerCore {

/// Registers these handlers, and those for other messages, such as the ones about chats, mail and the lobby's queue.
struct SocialHandlers {
    static void Register();
};

// ---- Friends. Messages about changes that the client already knows change nothing.

struct CmdInviteFriendSpecificAccount : BX::Network::CmdHandler<CmdInviteFriendSpecificAccountDesc> {
    void Execute() override;
};
struct CmdAddFriendSpecificAccount : CmdEventHandler<CmdAddFriendSpecificAccountDesc> {
    void Execute() override;
};
struct CmdRejectFriendSpecificAccount : CmdEventHandler<CmdRejectFriendSpecificAccountDesc> {
    void Execute() override;
};
struct CmdRemoveFriendSpecificAccount : CmdEventHandler<CmdRemoveFriendSpecificAccountDesc> {
    void Execute() override;
};

// ---- Battle group

struct CmdCreateBattleGroupAnswer : CmdEventHandler<CmdCreateBattleGroupAnswerDesc> {
    void Execute() override;
};
struct CmdBattleGroupAdminChanged : BX::Network::CmdHandler<CmdBattleGroupAdminChangedDesc> {
    void Execute() override;
};
struct CmdInviteInBattleGroupSpecificAccount : BX::Network::CmdHandler<CmdInviteInBattleGroupSpecificAccountDesc> {
    void Execute() override;
};
struct CmdRecallBattleGroupInvite : CmdEventHandler<CmdRecallBattleGroupInviteDesc> {
    void Execute() override;
};
struct CmdRejectBattleGroupInvite : BX::Network::CmdHandler<CmdRejectBattleGroupInviteDesc> {
    void Execute() override;
};
struct CmdAcceptInviteInGroupAnswer : CmdEventHandler<CmdAcceptInviteInGroupAnswerDesc> {
    void Validate() override;
    void Execute() override;
};
struct CmdAcceptInviteInBattleGroupSpecificAccount : CmdEventHandler<CmdAcceptInviteInBattleGroupSpecificAccountDesc> {
    void Execute() override;
};
struct CmdLeaveBattleGroupAnswer : CmdEventHandler<CmdLeaveBattleGroupAnswerDesc> {
    void Execute() override;
};
struct CmdLeaveBattleGroupSpecificAccount : CmdEventHandler<CmdLeaveBattleGroupSpecificAccountDesc> {
    void Execute() override;
};
struct CmdPlayerReadyForBattleInBattleGroupSpecificAccount
    : CmdEventHandler<CmdReadyForBattleInBattleGroupSpecificAccountDesc> {
    void Execute() override;
};
struct CmdBattleGroupReadyForBattle : CmdEventHandler<CmdBattleGroupReadyForBattleDesc> {
    void Execute() override;
};
struct CmdBattleGroupClustersInfo : CmdEventHandler<CmdBattleGroupClustersInfoDesc> {
    void Execute() override;
};

// ---- Clans and heroes

struct CmdInviteToClan : CmdEventHandler<CmdInviteToClanDesc> {
    void Execute() override;
};
/// Raises its event for each hero.
struct CmdRemoveCharacters : CmdEventHandler<CmdRemoveCharactersDesc> {
    void Execute() override;
};

}
