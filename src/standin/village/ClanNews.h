#pragma once

#include "standin/accounts/Clans.h"
#include "standin/village/Chats.h"
#include "standin/village/Clients.h"

namespace StandIn {

/// Notifies members about changes in their clan, writes them to its chat, and notifies players who are invited.
class ClanNews : public base::Object {
public:
    ClanNews(base::Ref<Clans> clans, base::Ref<Players> players, base::Ref<Chats> chats, base::Ref<Clients> clients);

private:
    void OnUpdated(const Clan& clan, ClanRecords::ClanUpdateKind kind, int32_t account) const;
    void OnNews(const Clan& clan, base::Ref<ChatRecords::ChatMediaContentDto> news) const;

    const base::Ref<Players> m_players;
    const base::Ref<Chats> m_chats;
    const base::Ref<Clients> m_clients;
    Subscriptions m_subscriptions;
};

}
