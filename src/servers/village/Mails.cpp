#include "servers/village/Mails.h"

#include "base/Clock.h"
#include "base/Limits.h"
#include "protocol/metagame/ContainerCommands.h"
#include "village/session/GameTime.h"

namespace GameServers {

using namespace ZR::MetagameService;
using ZR_MultiplayerCore::CmdReceiveContainerDesc;

/// Returns the index of the mail that a new one replaces in a player's mailbox. If the mailbox is full, this is the
/// oldest mail from the player who has sent the most; otherwise it is the end, and nothing is replaced. Returns nullopt
/// if `sender` already has enough mails in the mailbox, so that a single player can't fill it.
static std::optional<int32_t> FindMailboxIndex(const BXList<ReceivedMailDesc>& box, int32_t sender) {
    std::map<int32_t, int32_t> counts{{sender, 0}};
    for (const auto& mail : box) ++counts[mail.Sender.AccountID];
    if (counts[sender] >= base::Limits::MailsFromSender) return {};
    if (box.Count() < base::Limits::MailsInBox) return box.Count();
    const auto busiestSender = std::ranges::max_element(counts, {}, [](const auto& count) { return count.second; });
    const auto isFromSender = [&](const auto& mail) { return mail.Sender.AccountID == busiestSender->first; };
    return static_cast<int32_t>(std::ranges::find_if(box, isFromSender) - box.begin());
}

static auto Incoming(int32_t recipient, const ReceivedMailDesc& mail) {
    return [=](auto& message) {
        auto container = base::Make<IncomingMailContainer>();
        container->AccountID = recipient;
        container->Data = mail;
        message.Container = std::move(container);
    };
}

void Mails::Send(int32_t sender, const std::string& senderName, const std::string& subject, const std::string& body,
                 const BXList<int32_t>& recipients) const {
    ReceivedMailDesc mail;
    mail.Mail = {.ID = static_cast<int32_t>(m_accounts->Store->NewId("mails", 1)),
                 .Subject = subject,
                 .Body = body,
                 .CreateDate = GameTime()};
    mail.Sender = {mail.Mail.ID, sender, senderName};
    auto sent = base::Make<OutgoingMailContainer>();
    sent->Data.Mail = mail.Mail;
    for (const int32_t recipient : std::set(recipients.begin(), recipients.end())) { // skips duplicates
        const auto player = m_accounts->Find(recipient);
        if (!player || player->Info.IsCleared || player->Player.BlackListedAccountIds.Contains(sender)) continue;
        const auto index = FindMailboxIndex(m_villages->GetServerData(recipient).Mails, sender);
        if (!index && !m_clients->IsInVillage(recipient)) continue; // can neither be stored nor delivered
        sent->Data.Recipients.Add({mail.Mail.ID, recipient, player->Player.Name});
        m_clients->Notify<CmdReceiveContainerDesc>(recipient, Incoming(recipient, mail));
        if (!index) continue;
        m_villages->Modify(recipient, [&](HostVillage& village) {
            BXList<ReceivedMailDesc>& box = village.ServerData.Mails;
            if (*index < box.Count()) box.RemoveAt(*index);
            box.Add(mail);
            village.LastMailTime = base::Clock::Device().Elapsed();
        });
    }
    m_clients->Notify<CmdReceiveContainerDesc>(sender, [&](auto& message) { message.Container = sent; });
}

void Mails::SendWaiting(HostVillage& village) {
    village.LastMailTime = base::Clock::Device().Elapsed();
    for (const auto& mail : village.ServerData.Mails)
        village.Send<CmdReceiveContainerDesc>(Incoming(village.AccountID, mail));
}

}
