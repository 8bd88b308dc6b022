#include "screens/chat/ChatSubpanel.h"

#include "app/assets/AssetPathProvider.h"
#include "app/texts/TextProvider.h"
#include "base/Describe.h"
#include "client/clans/ClanController.h"
#include "client/connection/MultiPlayerManager.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/CommunicationControllerClient.h"
#include "client/village/PlayersVillage.h"
#include "client/village/ViewedChatMessagesControllerClient.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/actions/ChatActions.h"
#include "engine/template/Instantiate.h"
#include "game/balance/BalanceManager.h"
#include "game/data/kinds/ChatChannels.h"
#include "screens/shared/BuildingPanel.h"
#include "screens/shared/SubpanelsContainer.h"
#include "services/support/HTTPUtils.h"
#include "ui/panels/PanelExtentions.h"
#include "ui/panels/ShowEither.h"
#include "ui/screens/PanelType.h"
#include "village/session/TutorialController.h"

using ZR::MetagameService::Chats::ChannelType;

DESCRIBE(ChatChannelBehaviour, Base<UIBehaviourBase>, m_messageInput, m_submit, m_messagesList, m_sendMessageSound,
         m_receivedPrivateMessageSound, m_chatInputDummy, m_chatUnavailableDummy)
DESCRIBE(ChatClanBehaviour, Base<UIBehaviourBase>, _searchButton, _createButton)
DESCRIBE(ChatRulesBehaviour, Base<UIBehaviourBase>, m_messageText, m_localizationId)
DESCRIBE(ChatChannelScrollItem, Base<ZRScrollListItem>, m_channelName, m_selectedColor, m_channelIcon, m_selectedDummy,
         m_unselectedDummy, m_notViewedDummy, m_notViewedCounter)
DESCRIBE(ChatSubpanel, Base<Subpanel>, m_channelsScrollList, m_channelsDummy, _channelScrollItemTemplate)

// ---- Messages

void ChatChannelBehaviour::OnInit() {
    m_subscriptions.Add(m_messageInput->EventTextCommitted, Method<&ChatChannelBehaviour::OnTextCommitted>(this));
    m_subscriptions.Add(m_submit->EventClick, Method<&ChatChannelBehaviour::OnSubmitTextButtonClick>(this));
    m_subscriptions.Add(Village().EventLevelChanged, [this](int32_t) { UpdateChatLock(); });
}

void ChatChannelBehaviour::OnDeInit() {
    PlayerChats().StopPrivateMessagesCollection(Method<&ChatChannelBehaviour::OnMessageReceived>(this));
}

void ChatChannelBehaviour::Tick() {
    const bool canWrite = IsMessagingAvailable();
    m_messageInput->GetObject().SetActive(canWrite);
    m_submit->GetObject().SetActive(canWrite);
}

void ChatChannelBehaviour::SetChannel(ChatChannelType type, int32_t id, const base::Ref<CurrentClanController>& clan) {
    m_type = type;
    m_id = id;
    m_messagesList->Channel = type;
    m_messagesList->Clan = clan;
    UpdateChatLock();
    PlayerChats().StartPrivateMessagesCollection(Method<&ChatChannelBehaviour::OnMessageReceived>(this));
    m_areStoredMessagesAdded = true;
    m_messagesList->ConsumeQueue();
}

void ChatChannelBehaviour::UpdateChatLock() {
    const bool isAllowed = m_type != ChatChannelType::Region || Village().Level() >= Rules().MinLevelForRegionalChat;
    ShowEither(isAllowed, m_chatInputDummy, m_chatUnavailableDummy);
}

bool ChatChannelBehaviour::IsMessagingAvailable() const {
    return MultiPlayerManager::Instance().CommunicationServerAvailable &&
           (m_type != ChatChannelType::BattleGroup || PlayerSession().BattleGroup.ChannelID >= 1);
}

void ChatChannelBehaviour::OnChannelSelected() {
    m_isSelected = true;
    ViewMessages();
}
void ChatChannelBehaviour::ViewMessages() const { PlayerUnreadMessages().ViewMessages(m_type); }

/// Doesn't create the message's row yet, because an exception here would close the connection to the host.
void ChatChannelBehaviour::OnMessageReceived(const ChatMessageDto& message) {
    const ChannelType type = m_type == ChatChannelType::BattleGroup ? ChannelType::BattleGroup
                             : m_type == ChatChannelType::Clan      ? ChannelType::Clan
                                                                    : ChannelType::General;
    if (!PlayerChats().ChannelMessageAccepted(message, type)) return;
    m_messagesList->AddMessage(message);
    if (m_type != ChatChannelType::BattleGroup ||
        HasAnyFlag(message.Sender.MessageFlags, ZR::MetagameService::Chats::PlayerChatMessageFlags::Banned))
        return;
    if (m_isSelected) ViewMessages();
    // Messages from before the chat was opened always play the sound. Later ones play it if another player sent them.
    const bool isOwn = message.Sender.AccountId == PlayerSession().AccountID;
    if (!m_areStoredMessagesAdded || !isOwn) m_receivedPrivateMessageSound.Play(*this);
}

void ChatChannelBehaviour::OnTextCommitted(const std::string& text) {
    if (text.empty() || !IsMessagingAvailable()) return;
    PlayerActions::SendChatMessage(m_type, m_id, text);
    m_sendMessageSound.Play(*this);
}

void ChatChannelBehaviour::OnSubmitTextButtonClick() {
    const std::string text = m_messageInput->Text();
    m_messageInput->SetText("");
    OnTextCommitted(text);
}

// ---- Clan and rules

void ChatClanBehaviour::OnInit() {
    m_subscriptions.Add(_searchButton->EventClick, [] {
        BuildingPanel::Enter(VillageBuildingType::ClanHall, [](const auto&) {
            SubpanelsContainer::Open<IClanInfoPanel>(PanelType::ClanInfoPanel, &IClanInfoPanel::ShowSearch);
        });
    });
    m_subscriptions.Add(_createButton->EventClick, [] {
        BuildingPanel::Enter(VillageBuildingType::ClanHall,
                             [](const auto&) { SubpanelsContainer::Open(PanelType::ClanInfoPanel); });
    });
}

void ChatRulesBehaviour::OnInit() {
    m_messageText->SetText(StringExt::SetMessageArgs(StringExt::Translate(m_localizationId), HTTPUtils::SupportUrl()));
}

// ---- Channel button

void ChatChannelScrollItem::OnInit() {
    ZRScrollListItemOf::OnInit();
    m_defaultColor = m_channelName->Style().Color;
    m_subscriptions.Add(PlayerUnreadMessages().EventViewedMessageCountChanged,
                        [this](int32_t count, ChatChannelType type) {
                            if (type == ChatChannelType::BattleGroup) ShowNotViewed(count);
                        });
}

void ChatChannelScrollItem::SetChannel(ChatChannelType type, int32_t id, engine::SceneObject& content) {
    m_type = type;
    m_id = id;
    m_content = content;
    m_channelName->SetText(TextProvider::GetChatChannelName(type));
    SetSprite(m_channelIcon, AssetPathProvider::ChatChannelIcon(type));
    ShowNotViewed(PlayerUnreadMessages().GetCountOfNotViewedPrivateMessages());
}

/// Only groups have unread messages.
void ChatChannelScrollItem::ShowNotViewed(int32_t count) const {
    m_notViewedDummy->SetActive(m_type == ChatChannelType::BattleGroup && count > 0);
    m_notViewedCounter->SetText(base::ToText(count));
}

void ChatChannelScrollItem::SetSelection(bool isSelected) {
    m_channelName->SetStyleColor(isSelected ? m_selectedColor : m_defaultColor);
    ShowEither(isSelected, m_selectedDummy, m_unselectedDummy);
    m_content->SetActive(isSelected);
    const auto chat = m_content->Get<ChatChannelBehaviour>();
    if (chat && !isSelected) chat->OnChannelLeft();
    const auto content = m_content->Get<IChatChannelContent>();
    if (content && isSelected) content->OnChannelSelected();
}

// ---- Channels

struct ChatSubpanel::ChannelInfo {
    ChatChannelType Type;
    const char* Template;
    std::optional<int32_t> (*Id)(); // NoChannel for a page without a chat, nullopt if its button is hidden
};

static constexpr int32_t NoChannel = -1;

/// Players who have left a group can still read its messages.
static bool HasOldGroupMessages() {
    return PlayerChats().Channels().Exists([](const auto& channel) {
        return channel.ChannelType == ChannelType::BattleGroup && !PlayerChats().GetChannelMessages(channel.ID).empty();
    });
}

/// In the order of the buttons.
const ChatSubpanel::ChannelInfo ChatSubpanel::ChannelInfos[] = {
    {ChatChannelType::Region, "templates/ui/chat/channel",
     [] { return std::optional(PlayerChats().GetRegionChannelId()); }},
    {ChatChannelType::Clan, "templates/ui/chat/channel", [] { return PlayerClans().ChatChannelId(); }},
    {ChatChannelType::Clan, "templates/ui/chat/no_clan",
     [] {
         const bool canHaveClan = PlayerTutorial().IsClanAvailable();
         return canHaveClan && !PlayerClans().InClan() ? std::optional(NoChannel) : std::nullopt;
     }},
    {ChatChannelType::BattleGroup, "templates/ui/chat/channel",
     [] {
         const bool isShown = !PlayerSession().IsBattleGroupEmpty() || HasOldGroupMessages();
         return isShown ? std::optional(PlayerSession().BattleGroup.ChannelID) : std::nullopt;
     }},
    {ChatChannelType::FriendList, "templates/ui/friends/friends", [] { return std::optional(NoChannel); }},
    {ChatChannelType::BlackList, "templates/ui/friends/black_list",
     [] { return Rules().BlackListEnabled ? std::optional(NoChannel) : std::nullopt; }},
    {ChatChannelType::ChatRules, "templates/ui/chat/rules", [] { return std::optional(NoChannel); }},
};

void ChatSubpanel::Show() {
    Subpanel::Show();
    m_clan = base::Make<CurrentClanController>();
    m_clan->SubscribeUpdates();
    UpdateChannels();
    TrySelectChannel(ChatChannelType::Region);
    const auto update = Method<&ChatSubpanel::UpdateChannels>(this);
    m_shownSubscriptions.Add(PlayerSession().EventBattleGroupStateUpdated, update);
    m_shownSubscriptions.Add(PlayerClans().EventOnClanRefresh, update);
    m_shownSubscriptions.Add(PlayerChats().EventChannelCreated, [this](const auto&) { UpdateChannels(); });
    PanelExtentions::ProcessBackgroundTaskAsync( // for the replays that players have shared in messages
        *this, [this](auto token) { return ReplayBehaviour::PollViewCounts(GetObject(), std::move(token)); });
}

void ChatSubpanel::Hide() {
    m_shownSubscriptions.Clear();
    const auto* const screens = SubpanelsContainer::Current();
    const bool isAnotherScreenNext = screens && screens->NextPanelGetter(); // from which the player may come back
    s_lastChannel.Set(isAnotherScreenNext && m_selected ? std::optional(m_selected->Type()) : std::nullopt);
    for (const auto& channel : BXList(m_channels)) RemoveChannel(channel);
    m_clan->UnsubscribeUpdates();
    Subpanel::Hide();
}

void ChatSubpanel::UpdateChannels() {
    const auto matches = [](const engine::Handle<Channel>& channel, const ChannelInfo& info) {
        return channel->Type() == info.Type && info.Id() == channel->ChannelID();
    };
    const auto selected = m_selected ? m_selected->Type() : ChatChannelType::Undefined;
    const bool isFirstUpdate = m_channels.empty();
    for (const auto& channel : BXList(m_channels))
        if (std::ranges::none_of(ChannelInfos, [&](const ChannelInfo& info) { return matches(channel, info); }))
            RemoveChannel(channel);
    int32_t position = 0;
    for (const ChannelInfo& info : ChannelInfos) {
        const auto id = info.Id();
        if (!id) continue;
        const bool hasChannel = position < m_channels.Count() && matches(m_channels[position], info);
        if (!hasChannel) AddChannel(info, *id, position);
        const bool isNewGroup = info.Type == ChatChannelType::BattleGroup && !PlayerSession().IsBattleGroupEmpty();
        if (!hasChannel && !isFirstUpdate && (isNewGroup || info.Type == selected))
            OnChannelSelected(*m_channels[position]);
        ++position;
    }
}

void ChatSubpanel::AddChannel(const ChannelInfo& info, int32_t id, int32_t position) {
    const auto source = engine::Resources::Load<engine::SceneObject>(info.Template);
    engine::SceneObject& content = engine::Instantiate(*source, {.Parent = m_channelsDummy});
    AddBehaviours(content);
    if (const auto chat = content.Get<ChatChannelBehaviour>()) chat->SetChannel(info.Type, id, m_clan);
    const auto add = [&](Channel& button) {
        button.SetChannel(info.Type, id, content);
        button.SetSelection(false);
        button.EventOnClick += Method<&ChatSubpanel::OnChannelSelected>(this);
        m_channels.Insert(position, button);
    };
    m_channelsScrollList->AddItems<Channel>(*_channelScrollItemTemplate, 1, add,
                                            position < m_channels.Count() ? position : -1);
}

void ChatSubpanel::RemoveChannel(const engine::Handle<Channel>& channel) {
    if (m_selected == channel) m_selected = nullptr;
    m_channels.Remove(channel);
    engine::SceneObject& content = channel->ChannelDummy();
    RemoveBehavioursImmediate(content);
    engine::DestroyNow(content);
    m_channelsScrollList->RemoveItem(*channel);
}

void ChatSubpanel::TrySelectChannel(ChatChannelType type) {
    const auto* const channel = m_channels.Find([type](const auto& each) { return each->Type() == type; });
    if (channel && *channel == m_selected) return m_selected->SetSelection(true); // refreshes its content
    if (channel) OnChannelSelected(**channel);
}

void ChatSubpanel::OnChannelSelected(Channel& channel) {
    if (m_selected == engine::Handle(channel)) return;
    if (m_selected) m_selected->SetSelection(false);
    m_selected = channel;
    channel.SetSelection(true);
}
