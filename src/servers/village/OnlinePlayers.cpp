/*
 * Tells each player in a village about a changed player count, filling one message per recipient
 * and sending it through Notify.
 */
#include "servers/village/OnlinePlayers.h"

namespace GameServers {

using namespace ZR_MultiplayerCore;

void OnlinePlayers::NotifyPlayersCount(CmdPlayersCountChangedDesc::ChangeType type, size_t count) const {
    for (const int32_t account : m_accounts)
        Notify<CmdPlayersCountChangedDesc>(account, [&](auto& message) {
            message.Where = type;
            message.Count = static_cast<uint32_t>(count);
        });
}

}
