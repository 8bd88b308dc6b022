/*
 * Stores chat messages and derives the kind of a channel from its number alone. A new message goes
 * through Write, which numbers and dates it, stores it with Put, trims its channel and raises
 * EventWritten. Last, Ban and Forget filter what All rebuilds from the records; these are copies,
 * so a change lasts only when it is Put back.
 */
#include "standin/village/Chats.h"

#include "base/BinaryReader.h"
#include "base/BinaryWriter.h"
#include "base/Clock.h"
#include "base/Describe.h"
#include "base/Limits.h"
#include "game/balance/BalanceManager.h"

namespace StandIn {

using namespace ChatRecords;

DESCRIBE(StoredMessage, Base<ChatMessageDto>, Whole)

void Chats::Put(const ChatMessageDto& message) {
    // MediaContent lives on only in Whole. Changes to a stored message have to come through here,
    // or All reads the old bytes over them.
    base::BinaryWriter bytes;
    bytes.Write(message);
    StoredMessage stored{message, base::ToBytes(bytes.Written())};
    stored.MediaContent = nullptr;
    m_messages.Put(message.Id, stored);
}

std::vector<ChatMessageDto> Chats::All() const {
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
    // From the highest range down: 1'000'005 belongs to a battle group, 100'007 to a clan, and 1
    // is General. In the other order, groups would pass as clans.
    desc.ChannelType = channel >= FirstOfGroups  ? ChannelType::BattleGroup
                       : channel >= FirstOfClans ? ChannelType::Clan
                                                 : ChannelType::General;
    return desc;
}

bool Chats::TakeTurn(int32_t account) {
    const base::TimeSpan now = base::Clock::Device().Elapsed();
    std::erase_if(m_paces, [=](const auto& player) { return player.second.IsOver(now); });
    return m_paces[account].Take(base::Limits::ChatTextsAtOnce, base::Limits::ChatPause, now);
}

void Chats::Write(ChatMessageDto message) {
    message.Id = static_cast<int32_t>(m_messages.NewId());
    message.Timestamp = base::Clock::Device().UtcNow();
    message.Sender.AccountExtra = ExtraOfAll;
    Put(message);
    // The new message counts already, since Put comes first. With 50 to keep and 52 there, the
    // loop removes last[0] and last[1]; with fewer than 50 it doesn't run.
    const BXList<ChatMessageDto> last = Last(message.ChannelId);
    const int32_t kept = Rules().StartChannelChatMessagesCount;
    for (int32_t i = 0; i < last.Count() - kept; ++i) m_messages.Remove(last[i].Id);
    EventWritten.SafeInvoke(message);
}

// Leaves out number, time and sender, so that only the content decides what is a repeat. Without
// MediaContent all messages give the same bytes, so WriteOnce is for messages that have some.
static base::Bytes ContentOf(const ChatMessageDto& message) {
    ChatMessageDto content;
    content.MediaContent = message.MediaContent;
    base::BinaryWriter bytes;
    bytes.Write(content);
    return base::ToBytes(bytes.Written());
}

void Chats::WriteOnce(ChatMessageDto message) {
    const base::Bytes content = ContentOf(message);
    for (const ChatMessageDto& earlier : Last(message.ChannelId))
        if (ContentOf(earlier) == content) m_messages.Remove(earlier.Id);
    Write(std::move(message));
}

void Chats::Say(const PlayerCard& speaker, int32_t channel, const std::string& text) {
    ChatMessageDto message;
    message.ChannelId = channel;
    message.Text = text;
    message.Sender.AccountId = speaker.AccountId;
    message.Sender.PlayerName = speaker.Name;
    message.Sender.RingType = speaker.CurrentRingType;
    Write(std::move(message));
}

BXList<ChatMessageDto> Chats::Last(int32_t channel) const {
    BXList<ChatMessageDto> last;
    for (const ChatMessageDto& message : All())
        if (message.ChannelId == channel) last.Add(message);
    return last;
}

bool Chats::Ban(int32_t id) {
    for (ChatMessageDto& message : All()) {
        if (message.Id != id) continue;
        message.Sender.MessageFlags = message.Sender.MessageFlags | PlayerChatMessageFlags::Banned;
        Put(message);
        EventWritten.SafeInvoke(message); // once more, so that it goes everywhere
        return true;
    }
    return false;
}

void Chats::Forget(int32_t account) {
    for (const ChatMessageDto& message : All())
        if (message.Sender.AccountId == account) m_messages.Remove(message.Id);
}

}
