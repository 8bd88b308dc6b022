#pragma once

#include "core/collections/BXList.h"
#include "core/events/Event.h"
#include "game/data/kinds/ChatChannels.h"
#include "game/data/metagame/ChatMessages.h"

/// Counts the unread messages in the chat of the player's battle group, here called private messages. The profile has
/// the last message that was read.
class ViewedChatMessagesControllerClient : public base::Object {
public:
    void Init();
    void DeInit() { m_subscriptions.Clear(); }

    ActionNative<int32_t, ChatChannelType> EventViewedMessageCountChanged; ///< the number of unread messages
    /// Called when the player has looked at the channel.
    void ViewMessages(ChatChannelType type);
    int32_t GetCountOfNotViewedPrivateMessages() const;
    static int32_t GetNotViewedMessagesCount(const BXList<int32_t>& messages, int32_t lastMessageID) {
        return messages.FindAll([=](int32_t id) { return id > lastMessageID; }).Count();
    }

private:
    void OnChannelCreated(const ZR::MetagameService::Chats::ChannelDesc& channel);
    void OnPrivateMessageReceived(const ZR::MetagameService::Chats::ChatMessageDto& message);

    BXList<int32_t> m_privateMessagesIDs; // of the current group
    Subscriptions m_subscriptions;
};
