/*
 * Keeps a session's chats and mails in memory and passes changes on to subscribers. Init fills the
 * channels; after that, the OnReceive methods update the dictionaries and invoke the events, while
 * late subscribers first get what is already stored. m_messages owns the messages and each channel
 * only points to them, so whoever removes a message must keep both in step. A channel's
 * LastMessageID decides how far the player can read, which lets a channel stay readable after the
 * player has left it.
 */
#include "village/session/CommunicationController.h"

#include "base/Limits.h"
#include "village/challenges/ChallengeController.h"
#include "village/session/VillageSessionBase.h"
#include "village/session/VillageSessionDesc.h"

using ZR::MetagameService::Chats::ChatMessageSenderDto;
using ZR::MetagameService::Chats::PlayerChatMessageFlags;

void CommunicationController::Init(const VillageSessionDesc& desc, VillageSessionBase& session) {
    // Clears what an earlier session left, so that a second Init doesn't mix the channels and
    // messages of two sessions.
    DeInit();
    m_session = &session;
    m_region = desc.Region;
    m_regionChannel = desc.RegionChannel;
    for (const auto& [channel, accounts] : desc.Channels)
        AddChannel(channel, accounts.ConvertAll([](const ChannelAccountDesc& account) { return account.AccountID; }));
}

void CommunicationController::DeInit() {
    // Handlers stay subscribed, as the events aren't touched here.
    m_session = nullptr;
    m_channels.Clear();
    m_messages.Clear();
    m_receivedMails.Clear();
    m_sendedMails.Clear();
}

void CommunicationController::AddChannel(const ChannelExtDesc& channel, const BXList<int32_t>& memberAccountIds) {
    StoredChannel* storedChannel = m_channels.Find(channel.ID);
    // A known channel keeps its description, position and messages; only the set of members is
    // replaced below.
    if (!storedChannel) storedChannel = &m_channels.Add(channel.ID, {.Desc = channel});
    storedChannel->Members = {memberAccountIds.begin(), memberAccountIds.end()};
}

// ---- Queries

BXList<CommunicationController::ChannelExtDesc> CommunicationController::Channels() const {
    BXList<ChannelExtDesc> channels;
    for (const auto& [id, channel] : m_channels) channels.Add(channel.Desc);
    return channels;
}

const CommunicationController::ChannelDesc* CommunicationController::MayGetChannel(int32_t channelID) const {
    const StoredChannel* channel = m_channels.Find(channelID);
    return channel ? &channel->Desc : nullptr;
}

bool CommunicationController::HasAccountInChannel(int32_t channelID, int32_t accountID) const {
    const StoredChannel* channel = m_channels.Find(channelID);
    return channel && channel->Members.contains(accountID);
}

const CommunicationController::ChatMessageDto*
CommunicationController::GetLastChannelPlayerMessage(int32_t channelID) const {
    const StoredChannel* channel = m_channels.Find(channelID);
    if (!channel) return nullptr;
    // Compares IDs instead of taking the last entry, because the list is in order of arrival: for
    // 12, 15, 14 the result is 15. It stays null if no player has written.
    const ChatMessageDto* last = nullptr;
    for (const auto& message : channel->Messages)
        if (message->Sender.Type == ChatMessageSenderDto::Kind::Player && (!last || message->Id > last->Id))
            last = message.Get();
    return last;
}

bool CommunicationController::ChannelMessageAccepted(const ChatMessageDto& message, ChannelType type) const {
    const StoredChannel* channel = m_channels.Find(message.ChannelId);
    // While the player is a member, LastMessageID is StillMember. After leaving it is the highest
    // ID stored at that time, so later messages are refused.
    return channel && channel->Desc.ChannelType == type && channel->Desc.LastMessageID >= message.Id;
}

// ---- Subscribers

void CommunicationController::StartPrivateMessagesCollection(const Handler<ChatMessageDto>& handler) {
    EventChannelMessageReceived += handler;
    // Sorts a separate list, since m_messages may hold messages out of order. The channels' own
    // lists stay as they are.
    auto messages = m_messages.Values();
    std::ranges::sort(messages, {}, [](const auto& message) { return message->Id; });
    for (const auto& message : messages) handler.SafeInvoke(*message);
}
void CommunicationController::StopPrivateMessagesCollection(const Handler<ChatMessageDto>& handler) {
    EventChannelMessageReceived -= handler;
}

void CommunicationController::StartMailsCollection(const Handler<ReceivedMailDesc>& received,
                                                   const Handler<SendedMailDesc>& sent) {
    EventIncomingMailReceived += received;
    EventOutgoingMailReceived += sent;
    for (const auto& mail : m_receivedMails.Values()) received.SafeInvoke(*mail);
    for (const auto& mail : m_sendedMails.Values()) sent.SafeInvoke(*mail);
}
void CommunicationController::StopMailsCollection(const Handler<ReceivedMailDesc>& received,
                                                  const Handler<SendedMailDesc>& sent) {
    EventIncomingMailReceived -= received;
    EventOutgoingMailReceived -= sent;
}

// ---- Messages and mails

/// True if a moderator has deleted the message, or this player ignores the sender. Never true for the player's
/// own messages.
bool CommunicationController::IsUnwanted(const ChatMessageDto& message) const {
    // Reads the account and the ignored players from m_session, so messages can only be handled
    // between Init and DeInit.
    const ChatMessageSenderDto& sender = message.Sender;
    if (sender.Type != ChatMessageSenderDto::Kind::Player || sender.AccountId == m_session->AccountID) return false;
    return (sender.MessageFlags & PlayerChatMessageFlags::Banned) != PlayerChatMessageFlags{} ||
           m_session->PlayerDesc.BlackListedAccountIds.Contains(sender.AccountId);
}

void CommunicationController::OnReceiveChannelMessage(const ChatMessageDto& message) {
    // There are four outcomes: a banned version of a stored message replaces it, an unwanted
    // message is dropped, a repeated one is ignored, and a new one is stored and announced.
    const auto* const stored = m_messages.Find(message.Id);
    const bool isBanned = (message.Sender.MessageFlags & PlayerChatMessageFlags::Banned) != PlayerChatMessageFlags{};
    if (stored && isBanned) { // deleted by a moderator, or hidden by HideMessagesOf
        **stored = message;   // otherwise the next screen would show the message again
        // Takes the message out of the channel's list but leaves it in m_messages, so
        // GetChannelMessage still finds it. The player's own message is never unwanted and
        // therefore stays in the list, with its new flags.
        if (StoredChannel* storedChannel = m_channels.Find(message.ChannelId); storedChannel && IsUnwanted(message))
            storedChannel->Messages.RemoveAll([&](const auto& candidate) { return candidate->Id == message.Id; });
        // Handlers get the banned version too, so they must look at the flags and not treat each
        // call as a new message.
        return EventChannelMessageReceived.SafeInvoke(message);
    }
    // Comes before the search for the channel, so that an unwanted message for an unknown channel
    // is dropped instead of throwing.
    if (IsUnwanted(message)) return;
    StoredChannel* channel = m_channels.Find(message.ChannelId);
    if (!channel) // the text contains old names of m_channels and m_messages
        throw base::Exception(base::Format("Receiving message error: {0} - {1};\n m_messagesByChannel: {1} - {2};\n"
                                           "m_channelMessages: {3} - {4};",
                                           base::EnumText(message.Sender.Type), message.ChannelId, false, message.Id,
                                           stored != nullptr));
    if (stored) return; // already in the channel's history
    const auto added = m_messages.Add(message.Id, std::make_shared<ChatMessageDto>(message));
    // Points to the object that m_messages owns. A later banned version is assigned into that same
    // object, so this pointer stays valid.
    channel->Messages.Add(added.get());
    EventChannelMessageReceived.SafeInvoke(*added);
}

void CommunicationController::HideMessagesOf(int32_t accountID) {
    for (const auto& stored : m_messages.Values()) {
        const ChatMessageSenderDto& sender = stored->Sender;
        if (sender.Type != ChatMessageSenderDto::Kind::Player || sender.AccountId != accountID) continue;
        // Changes a copy and sends it through OnReceiveChannelMessage as if a moderator had banned
        // it. The flag alone makes the message unwanted, so this works even if the account isn't
        // in BlackListedAccountIds yet. Handlers are called once for each message.
        ChatMessageDto hidden = *stored;
        hidden.Sender.MessageFlags = hidden.Sender.MessageFlags | PlayerChatMessageFlags::Banned;
        OnReceiveChannelMessage(hidden);
    }
}

void CommunicationController::OnReceiveIncomingMail(const ReceivedMailDesc& mail) {
    if (m_receivedMails.ContainsKey(mail.Mail.ID)) return; // a mail may come twice
    // Makes room only after the check for duplicates; otherwise a repeated mail would push out
    // another one.
    if (m_receivedMails.Count() >= base::Limits::MailsInBox) m_receivedMails.Remove(m_receivedMails.begin()->Key);
    const auto stored = m_receivedMails.Add(mail.Mail.ID, std::make_shared<ReceivedMailDesc>(mail));
    EventIncomingMailReceived.SafeInvoke(*stored);
}
void CommunicationController::OnReceiveOutgoingMail(const SendedMailDesc& mail) {
    // Sent mails have no limit here and stay until DeInit.
    if (m_sendedMails.ContainsKey(mail.Mail.ID)) return;
    const auto stored = m_sendedMails.Add(mail.Mail.ID, std::make_shared<SendedMailDesc>(mail));
    EventOutgoingMailReceived.SafeInvoke(*stored);
}

// ---- Channels

void CommunicationController::UpdateChannel(const ChannelDesc& channel) {
    // Carries the members and messages over to the new entry. The message objects belong to
    // m_messages and don't move.
    StoredChannel storedChannel = std::move(m_channels[channel.ID]);
    m_channels.Remove(channel.ID); // so that it moves to the end
    // Building the description anew also resets LastMessageID, which OnReceiveChannelPlayerRemoved
    // may have lowered.
    storedChannel.Desc = {channel};
    m_channels.Add(channel.ID, std::move(storedChannel));
}

void CommunicationController::OnReceiveChannelCreated(const ChannelDesc& channel,
                                                      const BXList<int32_t>& memberAccountIds) {
    AddChannel({channel}, memberAccountIds);
    // Handlers get a copy of the stored description, so it stays valid even if they change the
    // channels. For a channel that was already known, this is the earlier description and not the
    // one just received.
    EventChannelCreated.SafeInvoke(ChannelDesc(GetChannel(channel.ID)));
}
void CommunicationController::OnReceiveChannelRenamed(const ChannelDesc& channel) {
    UpdateChannel(channel);
    EventChannelRenamed.SafeInvoke(channel);
}
void CommunicationController::OnReceiveChannelOwnerChanged(const ChannelDesc& channel) {
    UpdateChannel(channel);
    EventChannelOwnerChanged.SafeInvoke(channel);
}

/// Removes the channels of groups or clans that the player has left, and could still read until now.
void CommunicationController::RemovePreviousChannels(ChannelType type) {
    // Channels() returns a separate list, so removing entries from m_channels doesn't disturb the
    // loop.
    for (const ChannelExtDesc& channel : Channels()) {
        if (channel.ChannelType != type) continue;
        // The messages must go first, because the channel's list is what tells which ones belong
        // to it.
        for (const auto& message : GetChannelMessages(channel.ID)) m_messages.Remove(message->Id);
        m_channels.Remove(channel.ID);
    }
}

void CommunicationController::OnReceiveAddPlayerToChannel(const ChannelDesc& channel, int32_t memberAccountId) {
    const bool isNew = !InChannel(channel.ID);
    // With clan channel 5 stored, joining clan channel 8 removes 5 and its messages. Coming back
    // to 5 itself isn't new, so its history stays. General channels don't replace each other.
    if (isNew && channel.ChannelType != ChannelType::General) RemovePreviousChannels(channel.ChannelType);
    if (isNew) AddChannel({channel}, {});
    // Handlers run before the member is added: for a new channel, HasAccountInChannel is still
    // false for this account.
    EventChannelCreated.SafeInvoke(ChannelDesc(GetChannel(channel.ID)));
    OnReceiveChannelPlayerAdded(channel, memberAccountId);
}

void CommunicationController::OnReceiveChannelPlayerAdded(const ChannelDesc& channel, int32_t memberAccountId) {
    StoredChannel& storedChannel = m_channels[channel.ID];
    storedChannel.Members.insert(memberAccountId);
    // Lifts the reading limit when this player returns to a channel that was kept after they left.
    if (memberAccountId == m_session->AccountID) storedChannel.Desc.LastMessageID = ChannelExtDesc::StillMember;
}

void CommunicationController::OnReceiveChannelPlayerRemoved(int32_t channelID, int32_t memberAccountId) {
    StoredChannel* channel = m_channels.Find(channelID);
    if (!channel) return;
    channel->Members.erase(memberAccountId);
    if (memberAccountId != m_session->AccountID) return;
    // The channel itself stays, to be read up to this point. Stored IDs 12, 15 and 14 give 15, so
    // message 16 won't be accepted; without messages the limit stays 0.
    channel->Desc.LastMessageID = 0;
    for (const auto& message : channel->Messages) // messages may have arrived out of order
        channel->Desc.LastMessageID = std::max(channel->Desc.LastMessageID, message->Id);
}

// ---- Challenges

void CommunicationController::OnReceiveChallengeFriendLead(int32_t challengeID, const AccountIDAndName& leader) {
    // Challenges aren't stored here, only passed on to the session's controller.
    m_session->ChallengeController->OnReceiveChallengeAdvancingFriend(challengeID, leader);
}
void CommunicationController::OnReceiveChallengeLeadershipLoss(int32_t challengeID, const AccountIDAndName& leader) {
    m_session->ChallengeController->OnReceiveChallengeLeadershipLoss(challengeID, leader);
}
