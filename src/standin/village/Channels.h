#pragma once

#include "standin/accounts/Clans.h"
#include "standin/village/BattleGroups.h"
#include "standin/village/Chats.h"
#include "standin/village/Clients.h"
#include "village/session/VillageSessionDesc.h"

namespace StandIn {

/// Who reads which channel: all who are here read that of the region, and members those of their clan and battle group.
/// What is written there, they hear.
class Channels : public base::Object {
public:
    Channels(base::Ref<Chats> chats, base::Ref<Clans> clans, base::Ref<BattleGroups> groups,
             base::Ref<Clients> clients);

    BXList<int32_t> ReadersOf(int32_t channel) const;
    bool CanRead(int32_t account, int32_t channel) const { return ReadersOf(channel).Contains(account); }
    BXList<ChannelWithAccounts> Of(int32_t account) const;
    /// Tells a player that he reads a channel from now on, with what was written before, or doesn't any more. Clients
    /// know nothing of channels that they weren't told of, and can't take a message from there.
    void TellReaders(int32_t channel, int32_t account) const;

private:
    void TellMessage(int32_t reader, const ChatRecords::ChatMessageDto& message) const;

    const base::Ref<Chats> m_chats;
    const base::Ref<Clans> m_clans;
    const base::Ref<BattleGroups> m_groups;
    const base::Ref<Clients> m_clients;
    Subscriptions m_subscriptions;
};

}
