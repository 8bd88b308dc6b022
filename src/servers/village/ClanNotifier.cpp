#include "servers/village/ClanNotifier.h"

#include "protocol/metagame/ClanCommands.h"
#include "servers/village/LoadedVillages.h"

namespace GameServers {

using base::Ref;

ClanNotifier::ClanNotifier(Ref<Clans> clans, Ref<Players> players, Ref<Chats> chats, Ref<OnlinePlayers> clients)
    : m_players(std::move(players)), m_chats(std::move(chats)), m_clients(std::move(clients)) {
    m_subscriptions.Add(clans->EventUpdated, Method<&ClanNotifier::OnUpdated>(this));
    m_subscriptions.Add(clans->EventNews, Method<&ClanNotifier::OnNews>(this));
}

void ClanNotifier::OnUpdated(const Clan& clan, ClanRecords::ClanUpdateKind kind, int32_t account) const {
    std::set<int32_t> receivers{account}; // this player may have just left the clan
    for (const auto& member : clan.Members) receivers.insert(member.AccountId);
    for (const int32_t receiver : receivers)
        m_clients->Notify<ZR_MultiplayerCore::CmdUpdateClanDesc>(receiver, [&](auto& message) {
            message.ClanId = clan.Info.Id;
            message.UpdateKind = kind;
            message.InitiatorAccountId = account;
        });
}

void ClanNotifier::OnNews(const Clan& clan, Ref<ChatRecords::ChatMediaContentDto> news) const {
    if (const auto* invite = dynamic_cast<const ChatRecords::ClanInvite*>(news.Get()))
        m_clients->Notify<ZR_MultiplayerCore::CmdInviteToClanDesc>(invite->TargetId, [&](auto& message) {
            message.ClanId = clan.Info.Id;
            message.ClanName = clan.Info.Name;
            message.InviterAccountId = invite->ActorId;
            message.InviterPlayerName = invite->ActorName;
        });
    if (!LoadedVillages::HasRules()) return; // the chats need the balance
    ChatRecords::ChatMessageDto message;
    message.ChannelId = Chats::FirstClanChannel + clan.Info.Id;
    message.Sender.Type = ChatRecords::ChatMessageSenderDto::Kind::ClanMember;
    message.Sender.Id = clan.Info.Id;
    message.Sender.Name = clan.Info.Name;
    if (const auto* request = dynamic_cast<const ChatRecords::ClanJoinRequest*>(news.Get())) {
        message.Sender.AccountId = request->PlayerId;
        message.Sender.PlayerName = request->PlayerName;
        message.Sender.RingType = m_players->Find(request->PlayerId).value_or(PlayerCard()).CurrentRingType;
    }
    message.MediaContent = std::move(news);
    m_chats->WriteOnce(std::move(message));
}

}
