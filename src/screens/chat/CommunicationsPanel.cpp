/*
 * Runs the screen with the chat and mail tabs, and the header bar that shows the latest message of
 * one channel and opens that screen. On the screen, other code only sets the index of a toggle
 * group, and the handler of the selection shows the matching subpanel. A requested chat channel
 * waits in m_pendingChannel until the chat has appeared. In the bar, new messages and channels
 * only set a flag, and Tick then refreshes the text or moves on from a channel that is gone.
 */
#include "screens/chat/CommunicationsPanel.h"

#include "app/assets/AssetPathProvider.h"
#include "app/profile/Profile.h"
#include "app/texts/StringUtils.h"
#include "app/utils/Assert.h"
#include "base/Describe.h"
#include "base/Text.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/CommunicationControllerClient.h"
#include "client/village/NewsModel.h"
#include "client/village/PlayersVillage.h"
#include "client/village/ViewedChatMessagesControllerClient.h"
#include "client/village/VillageCompleteProcessClient.h"
#include "engine/text/MarkedText.h"
#include "game/data/kinds/ChatChannels.h"
#include "screens/chat/ChatSubpanel.h"
#include "screens/chat/ChatTexts.h"
#include "screens/chat/NewsTab.h"
#include "screens/shared/SubpanelsContainer.h"
#include "ui/screens/PanelType.h"

using BX::Core::Engine::Assert;

DESCRIBE(CommunicationsPanel, Base<SubpanelContainer>, m_subpanelsHolder, m_toggleGroup, m_chatSubpanel, m_mailSubpanel,
         m_notViewed, m_gamepad, _mailToggleGroupBehaviour, _newsTab, OPERATION(OnBackButtonClick))
DESCRIBE(CommunicationsBarBehaviour, Base<UIBehaviourBase>, m_maxMessageCharactersCount, m_remoteSenderColor,
         m_localSenderColor, m_messageText, _viewedMessages, _viewedNews, m_channelIcon, m_chatButton, m_mailButton,
         m_switchButton)
DESCRIBE(SkaldBubbleBehavior, Base<UIBehaviourBase>)

// ---- Screen

void CommunicationsPanel::OnInit() {
    // OpenChatSubpanel and OpenMail rely on this handler to show the subpanel, since they only set
    // the index.
    m_subscriptions.Add(m_toggleGroup->EventSelectedItemChange,
                        Method<&CommunicationsPanel::OnSelectedToggleChanged>(this));
    // Second half of OpenChatSubpanel, for a channel requested before the chat was on screen.
    m_subscriptions.Add(m_chatSubpanel->EventAppearFinish, Method<&CommunicationsPanel::SelectPendingChannel>(this));
    // The event comes for several channel types. Without the check, the count of another channel
    // would replace that of the battle group.
    m_subscriptions.Add(PlayerUnreadMessages().EventViewedMessageCountChanged,
                        [this](int32_t count, ChatChannelType type) {
                            if (type == ChatChannelType::BattleGroup) m_notViewed.SetCountNotViewed(count);
                        });
}

void CommunicationsPanel::InitSubpanel(Subpanel& subpanel) {
    SubpanelContainer::InitSubpanel(subpanel);
    m_frames.AddSubpanel(subpanel);
}
// Undoes InitSubpanel in reverse order, so m_frames lets go of the subpanel before the base class
// deinitialises it.
void CommunicationsPanel::DeInitSubpanel(Subpanel& subpanel) {
    m_frames.RemoveSubpanel(subpanel);
    SubpanelContainer::DeInitSubpanel(subpanel);
}

void CommunicationsPanel::Show() {
    SubpanelContainer::Show();
    // The event reports only changes, so the current count is read here.
    m_notViewed.SetCountNotViewed(PlayerUnreadMessages().GetCountOfNotViewedPrivateMessages());
    // A channel requested earlier wins over the last open one; if both are unset, the chat keeps
    // its own choice. As this selects the chat tab, OpenMail has to run after Show to have an
    // effect.
    OpenChatSubpanel(m_pendingChannel ? m_pendingChannel : ChatSubpanel::LastChannel());
}

void CommunicationsPanel::Hide() {
    PlayerPopups().HandleCommunicationsPanelHide();
    SubpanelContainer::Hide();
}

void CommunicationsPanel::OnSelectedToggleChanged(int32_t index) {
    // Index 0 is the chat and 1 the mail. Any other value is reported and leaves the current
    // subpanel in place.
    if (index != 0 && index != 1) return Assert::Throw("Invalid toggle state, index = " + std::to_string(index));
    const auto& target = index == 1 ? m_mailSubpanel : m_chatSubpanel;
    // Keeps a subpanel that is already current from being shown a second time.
    if (CurrentSubpanel(*m_subpanelsHolder) != target) ShowSubPanel(*m_subpanelsHolder, *target);
}

void CommunicationsPanel::OpenChatSubpanel(std::optional<ChatChannelType> channel) {
    // Stored before the index changes, because that change can make the chat appear, and
    // SelectPendingChannel reads this value then. A nullopt drops an earlier request.
    m_pendingChannel = channel;
    m_toggleGroup->SetSelectedIndex(0);
    // A chat that is already shown won't send EventAppearFinish for this request, so the channel
    // is selected at once.
    if (IsShow(m_chatSubpanel->State())) SelectPendingChannel();
}

void CommunicationsPanel::SelectPendingChannel() {
    // The exchange clears the request as it is read. Otherwise each later appearance of the chat
    // would take the player back to this channel.
    if (const auto channel = std::exchange(m_pendingChannel, std::nullopt))
        dynamic_cast<ChatSubpanel&>(*m_chatSubpanel).TrySelectChannel(*channel);
}

void CommunicationsPanel::OpenMail(Mail tab) {
    m_toggleGroup->SetSelectedIndex(1);
    m_gamepad->SelectIn(m_toggleGroup->Toggles()[1]->GetObject());
    // The values of Mail serve as tab indices, for instance 2 for ClanInvites, so the enum has to
    // keep the order of the tabs.
    _mailToggleGroupBehaviour->SetSelectedIndex(int32_t(tab));
}

void CommunicationsPanel::OpenNewsSubpanel(bool focusOnReleaseNotes) {
    OpenMailSubpanel();
    if (!focusOnReleaseNotes) return;
    // Scrolls now if the list is already filled. The flag repeats it when NewsTab refills its list
    // or the panel finishes appearing, and hiding the tab resets it.
    _newsTab->FocusOnReleaseNotes();
    _newsTab->KeepFocusOnReleaseNotes = true;
}

void CommunicationsPanel::OnBackButtonClick() { SubpanelsContainer::Close(); }

// ---- Chat bar in the header

static void Open(std::function<void(ICommunicationsPanel&)> action) {
    SubpanelsContainer::Open<ICommunicationsPanel>(PanelType::CommunicationsPanel, std::move(action));
}

void CommunicationsBarBehaviour::OnInit() {
    // m_type is still Undefined here, so this selects the regional channel and fills the icon and
    // text.
    SwitchToNextChatChannel();
    const auto showCount = [this] {
        _viewedMessages.SetCountNotViewed(PlayerUnreadMessages().GetCountOfNotViewedPrivateMessages());
    };
    showCount();
    m_subscriptions.Add(m_chatButton->EventClick, Method<&CommunicationsBarBehaviour::OnChatButtonClick>());
    m_subscriptions.Add(m_mailButton->EventClick, Method<&CommunicationsBarBehaviour::OnMailButtonClick>());
    m_subscriptions.Add(m_switchButton->EventClick,
                        Method<&CommunicationsBarBehaviour::OnChannelSwitchButtonClick>(this));
    // Tick updates the text, since an exception in this handler would close the connection.
    const auto update = [this](const auto&) { m_isOutdated = true; };
    m_subscriptions.Add(PlayerChats().EventChannelMessageReceived, update);
    m_subscriptions.Add(PlayerChats().EventChannelCreated, update);
    m_subscriptions.Add(Panel()->EventAppearFinish, showCount);
    m_subscriptions.Add(PlayerUnreadMessages().EventViewedMessageCountChanged,
                        [this](int32_t count, ChatChannelType type) {
                            // At the moment, only the messages of the battle group are counted.
                            if (type == ChatChannelType::Clan || type == ChatChannelType::BattleGroup)
                                _viewedMessages.SetCountNotViewed(count);
                        });
    // The message on display was filtered under the old setting, so it is built again.
    m_subscriptions.Add(Profile::Instance().MiscSettings.EventObsceneCensorEnabledChanged,
                        [this](bool) { UpdateMessage(); });
    m_subscriptions.Add(PlayerNews().EventNewsUpdated, Method<&CommunicationsBarBehaviour::ShowNewsCount>(this));
}

void CommunicationsBarBehaviour::Tick() {
    // Clears the flag while reading it, so several messages between two ticks cost one update.
    if (!std::exchange(m_isOutdated, false)) return;
    // After the player leaves a clan or group, its ID is no longer among the channels.
    // SwitchToNextChatChannel then doesn't find it either and falls back to the region.
    const bool isRemoved = m_type != ChatChannelType::Region && !PlayerChats().InChannel(m_id);
    isRemoved ? SwitchToNextChatChannel() : UpdateMessage();
}

void CommunicationsBarBehaviour::SetActive(bool isActive) {
    GetObject().SetActive(isActive);
    if (isActive) ShowNewsCount();
}
void CommunicationsBarBehaviour::ShowNewsCount() {
    _viewedNews.SetCountNotViewed(PlayerNews().GetNewsCount(Profile::Instance().MiscSettings.ViewedNews));
}

/// Starts with the regional channel. The others follow in the order of PlayerChats().Channels().
void CommunicationsBarBehaviour::SwitchToNextChatChannel() {
    const auto& chats = PlayerChats();
    const int32_t region = chats.GetRegionChannelId();
    const auto channels = chats.Channels().FindAll([=](const auto& channel) { return channel.ID != region; });
    if (m_type == ChatChannelType::Undefined) return ChangeCurrentChannel(ChatChannelType::Region, region);
    const auto current = std::ranges::find_if(channels, [this](const auto& channel) { return channel.ID == m_id; });
    // With region 1 and the other channels 5 and 9, the steps are 1 to 5 (next = 0), 5 to 9 (next
    // = 1) and 9 back to 1 (next = 2, the count). For an ID that isn't found, `current` is the
    // end, so `next` is beyond the count as well.
    const int32_t next = m_id == region ? 0 : int32_t(current - channels.begin()) + 1;
    if (next >= channels.Count()) // after the last channel, or if the current one no longer exists
        return ChangeCurrentChannel(ChatChannelType::Region, region);
    // Every channel here that isn't a clan's is treated as a battle group.
    const bool isClan = channels[next].ChannelType == ZR::MetagameService::Chats::ChannelType::Clan;
    ChangeCurrentChannel(isClan ? ChatChannelType::Clan : ChatChannelType::BattleGroup, channels[next].ID);
}

void CommunicationsBarBehaviour::ChangeCurrentChannel(ChatChannelType type, int32_t id) {
    // Type and ID are set first, because UpdateMessage looks up the message by m_id.
    m_type = type;
    m_id = id;
    SetSprite(m_channelIcon, AssetPathProvider::ChatChannelIcon(type));
    UpdateMessage();
}

void CommunicationsBarBehaviour::UpdateMessage() {
    const auto* const message = PlayerChats().GetLastChannelPlayerMessage(m_id);
    // Without a player's message the text is cleared, so that the previous channel's message
    // doesn't remain.
    m_messageText->SetText(message ? PrepareMessageText(message->Sender.PlayerName, message->Text.value_or(""),
                                                        message->Sender.AccountId == PlayerSession().AccountID)
                                   : "");
}

/// Escapes what players write, so that a message can't imitate another sender and no colour tag is cut in half.
std::string CommunicationsBarBehaviour::PrepareMessageText(const std::string& sender, const std::string& text,
                                                           bool isLocal) const {
    constexpr int32_t ColorsLength = 20; // the length of the colour tags, which count as characters
    const std::string name = sender.substr(0, sender.find(',')); // in case a server allows commas in names; ours don't
    std::string line = name + ": " + ChatTexts::FilterText(text);
    const int32_t maxLength = m_maxMessageCharactersCount - ColorsLength;
    // With the default of 30, 10 units remain for the line: "Olaf: hello there" has 17 and becomes
    // "Olaf: h...". For a setting below 23 the length would be negative, so std::max keeps it at 0
    // and only the dots remain.
    if (int32_t(base::Utf16Length(line)) > maxLength)
        line = base::Utf16Substring(line, 0, std::max(maxLength - 3, 0)) + "...";
    // The cut may fall inside the name. A name of 12 plain letters leaves a line of 10 characters,
    // and substr further down would throw if it started beyond the end of the line.
    const size_t nameLength = std::min(name.size(), line.size());
    // Escaping happens after the cut, so the added characters neither count towards the limit nor
    // get split.
    const auto quote = [](std::string_view words) { return engine::ParsedText::Escape(words); };
    return ZR_Client::Utils::StringUtils::GetRichTextColored(quote(line.substr(0, nameLength)),
                                                             isLocal ? m_localSenderColor : m_remoteSenderColor) +
           quote(line.substr(nameLength));
}

void CommunicationsBarBehaviour::OnChatButtonClick() {
    // No particular channel is requested.
    Open([](ICommunicationsPanel& screen) { screen.OpenChatSubpanel(std::nullopt); });
}
void CommunicationsBarBehaviour::OnMailButtonClick() {
    Open([](ICommunicationsPanel& screen) { screen.OpenMailSubpanel(); });
}

// ---- Skald

void SkaldBubbleBehavior::OnInit() {
    m_subscriptions.Add(Control()->EventClick, Method<&SkaldBubbleBehavior::OnButtonClick>());
}
void SkaldBubbleBehavior::OnButtonClick() {
    // Leads to OpenMail with Tips, which selects the mail tab and then its inner tab 3.
    Open([](ICommunicationsPanel& screen) { screen.OpenTipsSubpanel(); });
}
