#include "standin/village/Chats.h"

#include "base/Clock.h"
#include "game/balance/BalanceManager.h"

namespace StandIn {

using namespace ChatRecords;

ChannelExtDesc Chats::Channel(int32_t channel) {
    ChannelExtDesc desc;
    desc.ID = channel;
    desc.IsOpen = channel == Region;
    desc.ChannelType = channel >= FirstOfGroups  ? ChannelType::BattleGroup
                       : channel >= FirstOfClans ? ChannelType::Clan
                                                 : ChannelType::General;
    return desc;
}

void Chats::Write(ChatMessageDto message) {
    message.Id = static_cast<int32_t>(m_messages.NewId());
    message.Timestamp = base::Clock::Device().UtcNow();
    m_messages.Put(message.Id, message);
    const BXList<ChatMessageDto> last = Last(message.ChannelId);
    const int32_t kept = ZR_Core::Managers::BalanceManager::Instance().GeneralSettings->StartChannelChatMessagesCount;
    for (int32_t i = 0; i < last.Count() - kept; ++i) m_messages.Remove(last[i].Id);
    EventWritten.SafeInvoke(message);
}

BXList<ChatMessageDto> Chats::Last(int32_t channel) const {
    BXList<ChatMessageDto> last;
    for (const ChatMessageDto& message : m_messages.All())
        if (message.ChannelId == channel) last.Add(message);
    return last;
}

bool Chats::Ban(int32_t id) {
    std::optional<ChatMessageDto> message = m_messages.Find(id);
    if (!message) return false;
    message->Sender.MessageFlags = message->Sender.MessageFlags | PlayerChatMessageFlags::Banned;
    m_messages.Put(id, *message);
    return true;
}

void Chats::Forget(int32_t account) {
    for (const ChatMessageDto& message : m_messages.All())
        if (message.Sender.AccountId == account) m_messages.Remove(message.Id);
}

}
