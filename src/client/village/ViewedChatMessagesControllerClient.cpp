#include "client/village/ViewedChatMessagesControllerClient.h"

#include "app/profile/Profile.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/CommunicationControllerClient.h"
#include "client/village/PlayersVillage.h"

void ViewedChatMessagesControllerClient::Init() {
    auto& chats = *PlayerSession().CommunicationController;
    m_subscriptions.Add(chats.EventChannelCreated, Method<&ViewedChatMessagesControllerClient::OnChannelCreated>(this));
    m_subscriptions.Add(chats.EventChannelMessageReceived,
                        Method<&ViewedChatMessagesControllerClient::OnPrivateMessageReceived>(this));
}

void ViewedChatMessagesControllerClient::OnChannelCreated(const ZR::MetagameService::Chats::ChannelDesc& channel) {
    if (channel.ChannelType != ZR::MetagameService::Chats::ChannelType::BattleGroup) return;
    auto& settings = Profile::Instance().MiscSettings;
    settings.CurrentGroupChannelId = channel.ID;
    settings.LastGroupChannelMessageId = -1;
    m_privateMessagesIDs.Clear();
    OnlineVillage::NotifyScreens(EventViewedMessageCountChanged, 0, ChatChannelType::BattleGroup);
}

void ViewedChatMessagesControllerClient::OnPrivateMessageReceived(
    const ZR::MetagameService::Chats::ChatMessageDto& message) {
    using ZR::MetagameService::Chats::ChannelType;
    const auto& chats = *PlayerSession().CommunicationController;
    const bool isOwn = message.Sender.AccountId == PlayerSession().AccountID;
    if (isOwn || !chats.ChannelMessageAccepted(message, ChannelType::BattleGroup)) return;
    m_privateMessagesIDs.Remove(message.Id); // messages are received again when a moderator bans them
    if (!HasAnyFlag(message.Sender.MessageFlags, ZR::MetagameService::Chats::PlayerChatMessageFlags::Banned))
        m_privateMessagesIDs.Add(message.Id);
    OnlineVillage::NotifyScreens(EventViewedMessageCountChanged, GetCountOfNotViewedPrivateMessages(),
                                 ChatChannelType::BattleGroup);
}

void ViewedChatMessagesControllerClient::ViewMessages(ChatChannelType type) {
    if (type != ChatChannelType::BattleGroup) return;
    Profile::Instance().MiscSettings.LastGroupChannelMessageId =
        m_privateMessagesIDs.empty() ? 0 : std::ranges::max(m_privateMessagesIDs);
    EventViewedMessageCountChanged.SafeInvoke(0, ChatChannelType::BattleGroup);
}

int32_t ViewedChatMessagesControllerClient::GetCountOfNotViewedPrivateMessages() const {
    return GetNotViewedMessagesCount(m_privateMessagesIDs, Profile::Instance().MiscSettings.LastGroupChannelMessageId);
}
