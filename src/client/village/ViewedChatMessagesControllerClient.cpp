#include "client/village/ViewedChatMessagesControllerClient.h"

#include "app/profile/Profile.h"
#include "client/village/CommunicationControllerClient.h"
#include "client/village/VillageSessionClient.h"

using Controller = ViewedChatMessagesControllerClient;

void Controller::Init() {
    auto& chats = *VillageSessionClient::Current()->CommunicationController;
    m_subscriptions.Add(chats.EventChannelCreated, Method<&Controller::OnChannelCreated>(this));
    m_subscriptions.Add(chats.EventChannelMessageReceived, Method<&Controller::OnPrivateMessageReceived>(this));
}

void Controller::OnChannelCreated(const ZR::MetagameService::Chats::ChannelDesc& channel) {
    auto& settings = Profile::Instance().MiscSettings;
    settings.CurrentGroupChannelId = channel.ID;
    settings.LastGroupChannelMessageId = -1;
    m_privateMessagesIDs.Clear();
    VillageSessionClient::Show(EventViewedMessageCountChanged, 0, ChatChannelType::BattleGroup);
}

void Controller::OnPrivateMessageReceived(const ZR::MetagameService::Chats::ChatMessageDto& message) {
    using ZR::MetagameService::Chats::ChannelType;
    const auto& chats = *VillageSessionClient::Current()->CommunicationController;
    if (!chats.ChannelMessageAccepted(message, ChannelType::BattleGroup)) return;
    m_privateMessagesIDs.Add(message.Id);
    VillageSessionClient::Show(EventViewedMessageCountChanged, GetCountOfNotViewedPrivateMessages(),
                               ChatChannelType::BattleGroup);
}

void Controller::ViewMessages(ChatChannelType type) {
    if (type != ChatChannelType::BattleGroup) return;
    Profile::Instance().MiscSettings.LastGroupChannelMessageId =
        m_privateMessagesIDs.empty() ? 0 : m_privateMessagesIDs.end()[-1];
    EventViewedMessageCountChanged.SafeInvoke(0, ChatChannelType::BattleGroup);
}

int32_t Controller::GetCountOfNotViewedPrivateMessages() const {
    return GetNotViewedMessagesCount(m_privateMessagesIDs, Profile::Instance().MiscSettings.LastGroupChannelMessageId);
}
