#include "servers/village/Chats.h"

#include "base/BinaryReader.h"
#include "base/BinaryWriter.h"
#include "base/Clock.h"
#include "base/Describe.h"
#include "base/Limits.h"
#include "game/balance/BalanceManager.h"

namespace GameServers {

using namespace ChatRecords;

DESCRIBE(StoredMessage, Base<ChatMessageDto>, Whole)

void Chats::Put(const ChatMessageDto& message) {
    base::BinaryWriter bytes;
    bytes.Write(message);
    StoredMessage stored{message, base::ToBytes(bytes.Written())};
    stored.MediaContent = nullptr; // `Whole` contains it
    m_messages.Put(message.Id, stored);
}

std::vector<ChatMessageDto> Chats::GetAllMessages() const {
    std::vector<ChatMessageDto> all;
    for (StoredMessage& message : m_messages.All()) {
        if (!message.Whole.empty()) base::BinaryReader(message.Whole).Read<ChatMessageDto>(message);
        all.push_back(std::move(message));
    }
    return all;
}

ChannelExtDesc Chats::Channel(int32_t channel) {
    ChannelExtDesc desc;
    desc.ID = channel;
    desc.IsOpen = channel == Region;
    desc.ChannelType = channel >= FirstGroupChannel  ? ChannelType::BattleGroup
                       : channel >= FirstClanChannel ? ChannelType::Clan
                                                     : ChannelType::General;
    return desc;
}

bool Chats::AllowMessage(int32_t account) {
    const base::TimeSpan now = base::Clock::Device().Elapsed();
    std::erase_if(m_rateLimits, [=](const auto& player) { return player.second.HasFullBurst(now); });
    return m_rateLimits[account].TryAcquire(base::Limits::ChatBurst, base::Limits::ChatInterval, now);
}

void Chats::Write(ChatMessageDto message) {
    message.Id = static_cast<int32_t>(m_messages.NewId());
    message.Timestamp = base::Clock::Device().UtcNow();
    message.Sender.AccountExtra = CommonAccountExtra;
    Put(message);
    const BXList<ChatMessageDto> stored = GetMessages(message.ChannelId);
    const int32_t maxCount = Rules().StartChannelChatMessagesCount;
    for (int32_t i = 0; i < stored.Count() - maxCount; ++i) m_messages.Remove(stored[i].Id);
    EventWritten.SafeInvoke(message);
}

/// Returns what a message says, to compare it with others. Leaves out the names of players who join or leave, since
/// they may have changed.
static base::Bytes ContentOf(const ChatMessageDto& message) {
    ChatMessageDto content;
    content.Sender.AccountId = message.Sender.AccountId;
    content.Text = message.Text;
    content.MediaContent = message.MediaContent;
    const auto removeName = [&]<class E>(const E* event) {
        if (!event) return;
        auto nameless = base::Make<E>();
        nameless->MemberId = event->MemberId;
        content.MediaContent = nameless;
    };
    removeName(dynamic_cast<const ClanMemberJoined*>(message.MediaContent.Get()));
    removeName(dynamic_cast<const ClanMemberLeft*>(message.MediaContent.Get()));
    base::BinaryWriter bytes;
    bytes.Write(content);
    return base::ToBytes(bytes.Written());
}

void Chats::WriteOnce(ChatMessageDto message) {
    const base::Bytes content = ContentOf(message);
    for (const ChatMessageDto& earlier : GetMessages(message.ChannelId))
        if (ContentOf(earlier) == content) m_messages.Remove(earlier.Id);
    Write(std::move(message));
}

ChatMessageDto Chats::MakeMessage(const PlayerCard& speaker, int32_t channel, const std::string& text) {
    ChatMessageDto message;
    message.ChannelId = channel;
    message.Text = text;
    message.Sender.AccountId = speaker.AccountId;
    message.Sender.PlayerName = speaker.Name;
    message.Sender.RingType = speaker.CurrentRingType;
    return message;
}

BXList<ChatMessageDto> Chats::GetMessages(int32_t channel) const {
    BXList<ChatMessageDto> messages;
    for (const ChatMessageDto& message : GetAllMessages())
        if (message.ChannelId == channel) messages.Add(message);
    return messages;
}

bool Chats::Ban(int32_t id) {
    for (ChatMessageDto& message : GetAllMessages()) {
        if (message.Id != id) continue;
        message.Sender.MessageFlags = message.Sender.MessageFlags | PlayerChatMessageFlags::Banned;
        Put(message);
        EventWritten.SafeInvoke(message); // sent again, so that all readers get the change
        return true;
    }
    return false;
}

void Chats::DeleteChannels(const std::function<bool(int32_t channel)>& isGone) {
    std::map<int32_t, bool> isChannelGone;
    for (const ChatMessageDto& message : GetAllMessages()) {
        const auto [channel, isNew] = isChannelGone.try_emplace(message.ChannelId);
        if (isNew) channel->second = isGone(message.ChannelId);
        if (channel->second) m_messages.Remove(message.Id);
    }
}

void Chats::DeletePlayerMessages(int32_t account) {
    for (const ChatMessageDto& message : GetAllMessages())
        if (message.Sender.AccountId == account) m_messages.Remove(message.Id);
}

}
