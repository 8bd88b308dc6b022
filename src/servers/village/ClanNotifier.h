#pragma once

#include "servers/accounts/Clans.h"
#include "servers/village/Chats.h"
#include "servers/village/OnlinePlayers.h"

namespace GameServers {

/// Notifies members about changes in their clan, writes them to its chat, and notifies players who are invited.
class ClanNotifier : public base::Object {
public:
    ClanNotifier(base::Ref<Clans> clans, base::Ref<Players> players, base::Ref<Chats> chats,
                 base::Ref<OnlinePlayers> clients);

private:
    void OnUpdated(const Clan& clan, ClanRecords::ClanUpdateKind kind, int32_t account) const;
    void OnNews(const Clan& clan, base::Ref<ChatRecords::ChatMediaContentDto> news) const;

    const base::Ref<Players> m_players;
    const base::Ref<Chats> m_chats;
    const base::Ref<OnlinePlayers> m_clients;
    Subscriptions m_subscriptions;
};

}
