/*
 * Works out who reads a chat channel and keeps the clients of these readers up to date. Channels
 * have no reader lists of their own: ReadersOf derives them from the ID, using the members of a
 * clan or battle group, or the online players. The constructor subscribes to membership changes in
 * clans, which NotifyReaders passes on, and to written messages, which go to each reader through
 * SendMessage.
 */
#include "servers/village/Channels.h"

#include "protocol/metagame/ContainerCommands.h"

namespace GameServers {

using namespace ZR::MetagameService;
using base::Make;
using base::Ref;
using ZR_MultiplayerCore::CmdReceiveContainerDesc;

Channels::Channels(Ref<Chats> chats, Ref<Clans> clans, Ref<BattleGroups> groups, Ref<OnlinePlayers> clients)
    : m_chats(std::move(chats)), m_clans(std::move(clans)), m_groups(std::move(groups)), m_clients(std::move(clients)) {
    m_subscriptions.Add(m_clans->EventMemberChanged, [this](const Clan& clan, int32_t account) {
        NotifyReaders(Chats::FirstClanChannel + clan.Info.Id, account);
    });
    m_subscriptions.Add(m_chats->EventWritten, [this](const ChatRecords::ChatMessageDto& message) {
        for (const int32_t reader : ReadersOf(message.ChannelId)) SendMessage(reader, message);
    });
    // Cleans up channels whose clan or group has no members any more. The region is exempt, since
    // it has no readers while nobody is online.
    m_chats->DeleteChannels([this](int32_t id) { return id != Chats::Region && ReadersOf(id).empty(); });
}

BXList<int32_t> Channels::ReadersOf(int32_t channel) const {
    BXList<int32_t> readers;
    // The ranges have to be tested from the top down, since the IDs of groups are also above
    // FirstClanChannel. Clan 7 has the channel FirstClanChannel + 7.
    if (channel >= Chats::FirstGroupChannel) {
        if (const auto group = m_groups->Find(channel - Chats::FirstGroupChannel)) readers = group->Desc.Players.Keys();
    } else if (channel >= Chats::FirstClanChannel) {
        for (const Clan& clan : m_clans->All())
            if (clan.Info.Id == channel - Chats::FirstClanChannel)
                for (const auto& member : clan.Members) readers.Add(member.AccountId);
    } else if (channel == Chats::Region)
        for (const int32_t account : m_clients->GetAccounts()) readers.Add(account);
    return readers;
}

BXList<ChannelWithAccounts> Channels::GetPlayerChannels(int32_t account) const {
    BXList<ChannelWithAccounts> channels;
    const auto add = [&](int32_t channel) {
        ChannelWithAccounts& added = channels.Add({.Channel = Chats::Channel(channel), .Accounts = {}});
        if (channel == Chats::Region) return; // doesn't list the readers: that would be everybody
        for (const int32_t reader : ReadersOf(channel)) added.Accounts.Add({channel, reader});
    };
    add(Chats::Region);
    if (const auto clan = m_clans->FindByMember(account)) add(Chats::FirstClanChannel + clan->Info.Id);
    if (const auto group = m_groups->FindByMember(account)) add(group->Desc.ChannelID);
    return channels;
}

// Has to be called after the membership has changed: whether the account is among the readers
// tells joining from leaving.
void Channels::NotifyReaders(int32_t channel, int32_t account) const {
    BXList<int32_t> readers = ReadersOf(channel);
    if (readers.empty()) m_chats->DeleteChannels([=](int32_t id) { return id == channel; }); // the last reader has left
    const bool isReader = readers.Contains(account);
    // Someone who has left is added again for this one notification, so that their client learns
    // of it too.
    if (!isReader) readers.Add(account);
    for (const int32_t reader : readers)
        m_clients->Notify<CmdReceiveContainerDesc>(reader, [&](auto& message) {
            // If account 5 joins readers 3 and 8, it receives the channel itself, while 3 and 8
            // are told about the new reader. If 5 leaves, all three get the same removal message.
            if (isReader && reader == account) {
                auto container = Make<AddPlayerToChannelContainer>();
                container->AccountID = account;
                container->Channel = Chats::Channel(channel);
                message.Container = std::move(container);
            } else if (isReader) {
                auto container = Make<PlayerAddedToChannelContainer>();
                container->ChannelId = channel;
                container->Channel = Chats::Channel(channel);
                container->AccountId = account;
                message.Container = std::move(container);
            } else {
                auto container = Make<PlayerRemovedFromChannelContainer>();
                container->ChannelId = channel;
                container->AccountId = account;
                message.Container = std::move(container);
            }
        });
    if (!isReader) return;
    // Sends the history only to the new reader, and after the notification above, so that the
    // client knows the channel before its messages arrive.
    for (const auto& message : m_chats->GetMessages(channel)) SendMessage(account, message);
}

void Channels::SendMessage(int32_t reader, const ChatRecords::ChatMessageDto& written) const {
    m_clients->Notify<CmdReceiveContainerDesc>(reader, [&](auto& message) {
        auto container = Make<ChatMessageContainer>();
        container->ChannelId = written.ChannelId;
        container->Message = written;
        message.Container = std::move(container);
    });
}

}
