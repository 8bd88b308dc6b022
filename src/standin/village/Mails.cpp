/*
 * Delivers a letter from one player to several others. Send makes one mail with one new ID, then
 * decides for each recipient: whoever is here gets it at once, and for whoever is away it goes
 * into the notes of his village, if there is room. HandOver later empties those notes into
 * messages, built by the same helper as the immediate ones.
 */
#include "standin/village/Mails.h"

#include "base/Limits.h"
#include "protocol/metagame/ContainerCommands.h"
#include "village/session/GameTime.h"

namespace StandIn {

using namespace ZR::MetagameService;
using ZR_MultiplayerCore::CmdReceiveContainerDesc;

/// A player gets what waits for him all at once, and nobody fills his box alone.
static bool HasRoomFor(const BXList<ReceivedMailDesc>& box, int32_t sender) {
    const auto isHis = [=](const auto& mail) { return mail.Sender.AccountID == sender; };
    // Both limits are strict, so a box that holds exactly MailsInBox letters takes no more.
    return box.Count() < base::Limits::MailsInBox && std::ranges::count_if(box, isHis) < base::Limits::MailsOfOne;
}

static auto Incoming(int32_t recipient, const ReceivedMailDesc& mail) {
    return [=](auto& message) {
        auto container = base::Make<IncomingMailContainer>();
        container->AccountID = recipient;
        container->Data = mail;
        message.Container = std::move(container);
    };
}

void Mails::Send(int32_t account, const std::string& name, const std::string& subject, const std::string& body,
                 const BXList<int32_t>& recipients) const {
    ReceivedMailDesc mail;
    mail.Mail = {.ID = static_cast<int32_t>(m_accounts->Store->NewId("mails", 1)),
                 .Subject = subject,
                 .Body = body,
                 .CreateDate = GameTime()};
    mail.Sender = {mail.Mail.ID, account, name};
    auto sent = base::Make<OutgoingMailContainer>();
    sent->Data.Mail = mail.Mail;
    for (const int32_t recipient : std::set(recipients.begin(), recipients.end())) { // each once
        const auto known = m_accounts->Find(recipient);
        // A recipient who is unknown, deleted or has blacklisted the sender is passed over
        // silently, and is missing from the sender's copy too.
        if (!known || known->Info.IsCleared || known->Player.BlackListedAccountIds.Contains(account)) continue;
        const bool isHere = m_clients->IsHere(recipient);
        if (!isHere && !HasRoomFor(m_villages->NotesOf(recipient).Mails, account)) continue;
        sent->Data.Recipients.Add({mail.Mail.ID, recipient, known->Player.Name});
        if (isHere)
            m_clients->Tell<CmdReceiveContainerDesc>(recipient, Incoming(recipient, mail));
        else
            m_villages->In(recipient, [&](HostVillage& village) { village.Notes.Mails.Add(mail); });
    }
    // The sender gets his copy even if nobody was left to receive the mail; its list names just
    // those who did.
    m_clients->Tell<CmdReceiveContainerDesc>(account, [&](auto& message) { message.Container = sent; });
}

void Mails::HandOver(HostVillage& village) {
    for (const auto& mail : std::exchange(village.Notes.Mails, {}))
        village.Tell<CmdReceiveContainerDesc>(Incoming(village.AccountID, mail));
}

}
