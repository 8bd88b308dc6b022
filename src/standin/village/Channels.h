#pragma once

#include "standin/accounts/Clans.h"
#include "standin/village/BattleGroups.h"
#include "standin/village/Chats.h"
#include "standin/village/Clients.h"
#include "village/session/VillageSessionDesc.h"

namespace StandIn {

/// Defines who reads which channel: all players who are in their villages read the region's, and members read those of
/// their clan and battle group. Sends new messages to the readers.
class Channels : public base::Object {
public:
    Channels(base::Ref<Chats> chats, base::Ref<Clans> clans, base::Ref<BattleGroups> groups,
             base::Ref<Clients> clients);

    BXList<int32_t> ReadersOf(int32_t channel) const;
    bool CanRead(int32_t account, int32_t channel) const { return ReadersOf(channel).Contains(account); }
    BXList<ChannelWithAccounts> Of(int32_t account) const;
    /// Called when a player begins or stops reading a channel. Notifies all readers, and sends a new one the earlier
    /// messages. Clients can't handle messages from channels that they don't know.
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
