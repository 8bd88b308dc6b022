#pragma once

#include "servers/accounts/Clans.h"
#include "servers/village/BattleGroups.h"
#include "servers/village/Chats.h"
#include "servers/village/OnlinePlayers.h"
#include "village/session/VillageSessionDesc.h"

namespace GameServers {

/// Defines who reads which channel: all players who are in their villages read the region's, and members read those of
/// their clan and battle group. Sends new messages to the readers.
class Channels : public base::Object {
public:
    Channels(base::Ref<Chats> chats, base::Ref<Clans> clans, base::Ref<BattleGroups> groups,
             base::Ref<OnlinePlayers> clients);

    BXList<int32_t> ReadersOf(int32_t channel) const;
    bool CanRead(int32_t account, int32_t channel) const { return ReadersOf(channel).Contains(account); }
    BXList<ChannelWithAccounts> GetPlayerChannels(int32_t account) const;
    /// Called when a player begins or stops reading a channel. Notifies the player and all readers, and only
    /// then sends a new reader the earlier messages: clients can't handle messages from channels that they don't know.
    void NotifyReaders(int32_t channel, int32_t account) const;

private:
    void SendMessage(int32_t reader, const ChatRecords::ChatMessageDto& message) const;

    const base::Ref<Chats> m_chats;
    const base::Ref<Clans> m_clans;
    const base::Ref<BattleGroups> m_groups;
    const base::Ref<OnlinePlayers> m_clients;
    Subscriptions m_subscriptions;
};

}
