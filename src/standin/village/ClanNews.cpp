/*
 * Turns the events of Clans into commands for clients and messages in the clan's channel. Updates
 * go straight to the members and are not kept. News is written to the chat through WriteOnce,
 * which replaces an equal earlier entry, and an invitation also goes to the invited player's
 * client.
 */
#include "standin/village/ClanNews.h"

#include "protocol/metagame/ClanCommands.h"
#include "standin/village/OpenVillages.h"

namespace StandIn {

using base::Ref;

ClanNews::ClanNews(Ref<Clans> clans, Ref<Players> players, Ref<Chats> chats, Ref<Clients> clients)
    : m_players(std::move(players)), m_chats(std::move(chats)), m_clients(std::move(clients)) {
    m_subscriptions.Add(clans->EventUpdated, Method<&ClanNews::OnUpdated>(this));
    m_subscriptions.Add(clans->EventNews, Method<&ClanNews::OnNews>(this));
}

void ClanNews::OnUpdated(const Clan& clan, ClanRecords::ClanUpdateKind kind, int32_t account) const {
    // Starts with the account concerned, who may not be among the members, and as a set tells
    // nobody twice: members 7 and 9 with account 12 make three, with account 9 two.
    std::set<int32_t> members{account};
    for (const auto& member : clan.Members) members.insert(member.AccountId);
    for (const int32_t member : members)
        m_clients->Tell<ZR_MultiplayerCore::CmdUpdateClanDesc>(member, [&](auto& message) {
            message.ClanId = clan.Info.Id;
            message.UpdateKind = kind;
            message.InitiatorAccountId = account;
        });
}

void ClanNews::OnNews(const Clan& clan, Ref<ChatRecords::ChatMediaContentDto> news) const {
    if (const auto* invite = dynamic_cast<const ChatRecords::ClanInvite*>(news.Get()))
        m_clients->Tell<ZR_MultiplayerCore::CmdInviteToClanDesc>(invite->TargetId, [&](auto& message) {
            message.ClanId = clan.Info.Id;
            message.ClanName = clan.Info.Name;
            message.InviterAccountId = invite->ActorId;
            message.InviterPlayerName = invite->ActorName;
        });
    // Chats::Write looks up in the rules how many messages to keep. The invitation above doesn't
    // need them, and goes out anyway.
    if (!OpenVillages::HaveRules()) return;
    ChatRecords::ChatMessageDto message;
    message.ChannelId = Chats::FirstOfClans + clan.Info.Id;
    message.Sender.Type = ChatRecords::ChatMessageSenderDto::Kind::ClanMember;
    message.Sender.Id = clan.Info.Id;
    message.Sender.Name = clan.Info.Name;
    if (const auto* request = dynamic_cast<const ChatRecords::ClanJoinRequest*>(news.Get())) {
        message.Sender.AccountId = request->PlayerId;
        message.Sender.PlayerName = request->PlayerName;
        message.Sender.RingType = m_players->Find(request->PlayerId).value_or(PlayerCard()).CurrentRingType;
    }
    // Moved last, since the code above still reads from the news.
    message.MediaContent = std::move(news);
    m_chats->WriteOnce(std::move(message));
}

}
