#include "client/connection/BroadcastErrors.h"

#include "net/core/HandleFailure.h"
#include "protocol/lobby/OnlineCommands.h"
#include "protocol/metagame/BattleGroupCommands.h"
#include "protocol/metagame/ClanCommands.h"
#include "protocol/metagame/ContainerCommands.h"
#include "protocol/metagame/FriendCommands.h"
#include "protocol/metagame/RatingCommands.h"

namespace ZR_MultiplayerCore {

using namespace BX::Network;

namespace {
template <class... M> struct AnyOf {
    static bool Has(const CmdDesc& message) { return (dynamic_cast<const M*>(&message) || ...); }
};

/// Messages about other players, including containers of chat messages and news of challenges. All others are about the
/// player's own village: if one of those fails, the client's copy differs from the host's and has to be loaded again.
using BroadcastMessages =
    AnyOf<CmdReceiveContainerDesc, CmdRateInfoDesc, CmdPlayersCountChangedDesc, //
          CmdInviteFriendSpecificAccountDesc, CmdAddFriendSpecificAccountDesc, CmdRejectFriendSpecificAccountDesc,
          CmdRemoveFriendSpecificAccountDesc, //
          CmdInviteInBattleGroupSpecificAccountDesc, CmdAcceptInviteInBattleGroupSpecificAccountDesc,
          CmdRejectBattleGroupInviteDesc, CmdRecallBattleGroupInviteDesc, CmdLeaveBattleGroupSpecificAccountDesc,
          CmdBattleGroupAdminChangedDesc, CmdBattleGroupReadyForBattleDesc,
          CmdReadyForBattleInBattleGroupSpecificAccountDesc, //
          CmdInviteToClanDesc, CmdUpdateClanDesc>;

/// Replaces the errors with NotValid, which doesn't close the connection.
NetMessageHandleResult DowngradeErrors(const NetMessageHandleResult& result) {
    NetMessageHandleResult downgraded = NetMessageHandleResult::Handled;
    for (const std::exception_ptr& error : result.Exceptions())
        downgraded += NetMessageHandleResult::Failed(std::make_exception_ptr(
            HandleFailure::NotValid("Failed to handle a message about another player.", error)));
    return downgraded;
}

Duskel::Async::Task<NetMessageHandleResult> HandleIgnoringErrors(base::Ref<CmdDesc> message, HandleNetMessage next) {
    const NetMessageHandleResult result = co_await Duskel::Async::OnThreadPool(next(message));
    co_return result.IsFailed() && BroadcastMessages::Has(*message) ? DowngradeErrors(result) : result;
}
}

void IgnoreBroadcastErrors(NetworkConnection& connection) { connection.UseMiddleware(HandleIgnoringErrors); }

}
