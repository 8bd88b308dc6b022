#pragma once

#include "app/assets/SpriteTarget.h"
#include "screens/shared/HeaderPanel.h"
#include "screens/shared/MainScreen.h"
#include "ui/items/Counters.h"
#include "ui/navigation/GamepadFrames.h"
#include "ui/screens/SubpanelContainer.h"
#include "ui/toggles/UITabBehaviour.h"

class NewsTab;

/// The screen with two tabs: chats and friends, and mail with news, battles, clan invitations and tips.
class CommunicationsPanel final : public SubpanelContainer, public ICommunicationsPanel {
public:
    void OnInit() override;
    void Show() override;
    void Hide() override;

    void OpenChatSubpanel(std::optional<ChatChannelType> channel) override;
    void OpenMailSubpanel() override { OpenMail(Mail::News); }
    void OpenNewsSubpanel(bool focusOnReleaseNotes) override;
    void OpenClanInvitesSubpanel() override { OpenMail(Mail::ClanInvites); }
    void OpenTipsSubpanel() override { OpenMail(Mail::Tips); }
    void OnBackButtonClick();
    RECORD(CommunicationsPanel)

protected:
    void InitSubpanel(Subpanel& subpanel) override;
    void DeInitSubpanel(Subpanel& subpanel) override;

private:
    enum class Mail : int32_t { News, Battles, ClanInvites, Tips };

    void OpenMail(Mail tab);
    void OnSelectedToggleChanged(int32_t index);
    void SelectPendingChannel();

    engine::Handle<engine::SceneObject> m_subpanelsHolder;
    engine::Handle<UITabGroupBehaviour> m_toggleGroup; // chat, mail
    engine::Handle<Subpanel> m_chatSubpanel, m_mailSubpanel;
    ZR_Client::UI::Common::ViewedBehaviour m_notViewed; // the number of unread messages from the battle group
    engine::Handle<GamepadPanelBehaviour> m_gamepad;
    engine::Handle<UITabGroupBehaviour> _mailToggleGroupBehaviour;
    engine::Handle<NewsTab> _newsTab;

    GamepadFrames m_frames{m_gamepad};
    std::optional<ChatChannelType> m_pendingChannel; // to open once the chat is ready
};

/// The latest message of a channel in the village's header. A click opens the chat.
class CommunicationsBarBehaviour final : public UIBehaviourBase, public ICommunicationsBar {
public:
    void OnInit() override;
    void Tick() override;
    void SetActive(bool isActive) override;
    static void OnChatButtonClick();
    static void OnMailButtonClick();
    void OnChannelSwitchButtonClick() { SwitchToNextChatChannel(); }
    const engine::Handle<ZRText>& MessageText() const noexcept { return m_messageText; }
    RECORD(CommunicationsBarBehaviour)

private:
    void SwitchToNextChatChannel();
    void ChangeCurrentChannel(ChatChannelType type, int32_t id);
    void UpdateMessage();
    void ShowNewsCount();
    std::string PrepareMessageText(const std::string& sender, const std::string& text, bool isLocal) const;

    int32_t m_maxMessageCharactersCount = 30; // including colour tags
    engine::Color m_remoteSenderColor{1, 1, 1, 1}, m_localSenderColor{1, 0.92156863f, 0.015686275f, 1};
    engine::Handle<ZRText> m_messageText;
    ZR_Client::UI::Common::ViewedBehaviour _viewedMessages, _viewedNews;
    engine::Handle<engine::Image> m_channelIcon;
    engine::Handle<BX::Core::Engine::UILegacy::Control> m_chatButton, m_mailButton, m_switchButton;

    ChatChannelType m_type = ChatChannelType::Undefined;
    int32_t m_id = std::numeric_limits<int32_t>::min();
    bool m_isOutdated = false; // Tick has to update the text
};

/// The skald, who has tips for the player.
class SkaldBubbleBehavior final : public UIBehaviourBase {
public:
    void OnInit() override;
    static void OnButtonClick();
    RECORD(SkaldBubbleBehavior)
};
