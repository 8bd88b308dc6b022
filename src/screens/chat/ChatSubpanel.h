#pragma once

#include "app/sound/SoundItem.h"
#include "client/clans/CurrentClanController.h"
#include "engine/ui/Image.h"
#include "screens/chat/ChatMessages.h"
#include "screens/shared/MainScreen.h"
#include "screens/shared/ReturnState.h"
#include "ui/inputs/InputFieldAdapter.h"
#include "ui/screens/Subpanel.h"

/// A chat channel with its messages and an input field.
class ChatChannelBehaviour final : public UIBehaviourBase, public IChatChannelContent {
public:
    void OnInit() override;
    void OnDeInit() override;
    void Tick() override;
    void SetChannel(ChatChannelType type, int32_t id, const base::Ref<CurrentClanController>& clan);
    void OnChannelSelected() override;
    /// Called when another channel is shown.
    void OnChannelLeft() { m_isSelected = false; }
    bool IsMessagingAvailable() const;
    void OnSubmitTextButtonClick();
    RECORD(ChatChannelBehaviour)

private:
    void UpdateChatLock();
    void OnMessageReceived(const ChatMessageDto& message);
    void OnTextCommitted(const std::string& text);
    void ViewMessages() const;

    engine::Handle<InputFieldAdapter> m_messageInput;
    engine::Handle<BX::Core::Engine::UILegacy::Control> m_submit;
    engine::Handle<ChatMessagesList> m_messagesList;
    SoundItem m_sendMessageSound;
    SoundItem m_receivedPrivateMessageSound; // for messages of the player's group
    engine::Handle<engine::SceneObject> m_chatInputDummy, m_chatUnavailableDummy;

    ChatChannelType m_type{};
    int32_t m_id = -1;
    bool m_isSelected = false;
    bool m_areStoredMessagesAdded = false; // messages from before the chat was opened
};

/// Replaces the clan channel for players without a clan.
class ChatClanBehaviour final : public UIBehaviourBase {
public:
    void OnInit() override;
    RECORD(ChatClanBehaviour)

private:
    engine::Handle<BX::Core::Engine::UILegacy::Control> _searchButton, _createButton;
};

/// The rules of the chat.
class ChatRulesBehaviour final : public UIBehaviourBase {
public:
    void OnInit() override;
    RECORD(ChatRulesBehaviour)

private:
    engine::Handle<ZRText> m_messageText;
    std::string m_localizationId; // of a text with a placeholder for the support address
};

/// The button of a channel.
class ChatChannelScrollItem final : public ZRScrollListItemOf<ChatChannelScrollItem> {
public:
    void OnInit() override;
    void SetChannel(ChatChannelType type, int32_t id, engine::SceneObject& content);
    void SetSelection(bool isSelected);
    ChatChannelType Type() const noexcept { return m_type; }
    int32_t ChannelID() const noexcept { return m_id; }
    engine::SceneObject& ChannelDummy() const { return *m_content; }
    RECORD(ChatChannelScrollItem)

private:
    void ShowNotViewed(int32_t count) const;

    engine::Handle<ZRText> m_channelName;
    engine::Color m_selectedColor{1, 0.92156863f, 0.015686275f, 1};
    engine::Handle<engine::Image> m_channelIcon;
    engine::Handle<engine::SceneObject> m_selectedDummy, m_unselectedDummy, m_notViewedDummy;
    engine::Handle<ZRText> m_notViewedCounter;

    ChatChannelType m_type{};
    int32_t m_id = -1;
    engine::Handle<engine::SceneObject> m_content;
    engine::Color m_defaultColor;
};

/// Chats, friends and the block list. Clan and group channels appear and disappear with the player's membership.
class ChatSubpanel final : public Subpanel {
public:
    void Show() override;
    void Hide() override;
    /// Does nothing if the player doesn't have this channel.
    void TrySelectChannel(ChatChannelType type);
    const BXList<engine::Handle<ChatChannelScrollItem>>& ChannelScrollItems() const noexcept { return m_channels; }
    const engine::Handle<ChatChannelScrollItem>& SelectedChannelItem() const noexcept { return m_selected; }
    /// The channel that was open when the player went to another screen from here, such as another player's statistics.
    static std::optional<ChatChannelType> LastChannel() { return s_lastChannel.Value(); }
    RECORD(ChatSubpanel)

private:
    using Channel = ChatChannelScrollItem;
    struct ChannelInfo;
    static const ChannelInfo ChannelInfos[];

    void UpdateChannels();
    void AddChannel(const ChannelInfo& info, int32_t id, int32_t position);
    void RemoveChannel(const engine::Handle<Channel>& channel);
    void OnChannelSelected(Channel& channel);

    static inline VillageScoped<ChatChannelType> s_lastChannel;

    engine::Handle<ZRScrollList> m_channelsScrollList;
    engine::Handle<engine::SceneObject> m_channelsDummy; // parent of the channels' content
    base::Ref<engine::SceneObject> _channelScrollItemTemplate;

    BXList<engine::Handle<Channel>> m_channels; // in the order of the buttons
    engine::Handle<Channel> m_selected;
    base::Ref<CurrentClanController> m_clan;
    Subscriptions m_shownSubscriptions;
};
