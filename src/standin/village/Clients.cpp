/*
 * Fills in the commands about player counts and new friends, and sends them through Tell, which
 * drops those for players who aren't present.
 */
#include "standin/village/Clients.h"

#include "protocol/metagame/FriendCommands.h"

namespace StandIn {

using namespace ZR_MultiplayerCore;

void Clients::TellCount(CmdPlayersCountChangedDesc::ChangeType of, size_t count) const {
    // Walks m_present itself, so Send mustn't add or remove clients meanwhile.
    for (const int32_t account : m_present)
        Tell<CmdPlayersCountChangedDesc>(account, [&](auto& message) {
            message.Where = of;
            message.Count = static_cast<uint32_t>(count);
        });
}

void Clients::TellNewFriend(int32_t inviter, int32_t account, const std::string& name) const {
    Tell<CmdAddFriendSpecificAccountDesc>(inviter, [&](auto& message) {
        message.FriendshipIniciatorAccountID = inviter;
        message.FriendAccountID = account;
        message.FriendName = name;
    });
}

}
