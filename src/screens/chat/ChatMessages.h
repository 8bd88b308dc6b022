#pragma once

#include "client/clans/CurrentClanController.h"
#include "engine/ui/Image.h"
#include "game/data/kinds/ChatChannels.h"
#include "game/data/metagame/ChatMessages.h"
#include "screens/shared/players/PlayerCard.h"
#include "screens/shared/replays/ReplayBehaviour.h"
#include "ui/kit/PieceStates.h"
#include "ui/lists/ZRScrollList.h"

using ZR::MetagameService::Chats::ChatMessageDto;

class ChatMessagesList;

/// A row that reports an event, and the base class of all other rows.
class ChatMessageBase : public ZRScrollListItem {
public:
    virtual void SetMessage(const ChatMessageDto& message, ChatMessagesList& list);
    RECORD(ChatMessageBase)

private:
    engine::Handle<ZRText> _messageText, _time;
};

/// A message from a player. A click opens the sender's menu.
class ChatMessageWithSender : public ChatMessageBase {
public:
    void OnInit() override;
    void SetMessage(const ChatMessageDto& message, ChatMessagesList& list) override;
    void SetContexMenuButtons(); ///< opens the sender's menu
    bool IsMenuOpened() const { return m_contextMenuOpener->IsMenuOpened(); }
    int32_t MessageId() const noexcept { return m_message.Id; }
    RECORD(ChatMessageWithSender)

private:
    using CustomOptions = ZR_Client::UI::Village::PlayerMenu::CustomOptions;

    void ShowName(const ZR::MetagameService::Chats::ChatMessageSenderDto& sender);
    ZR_Client::UI::Village::PlayerMenu::ItemTypes GetMenuItemTypes() const;
    CustomOptions GetModeratorOptions() const;

    engine::Handle<ContextMenuOpener> m_contextMenuOpener;
    engine::Color m_remoteSenderColor{1, 1, 1, 1}, m_localSenderColor{1, 0.92156863f, 0.015686275f, 1};
    engine::Handle<ZRText> m_playerName;
    engine::Handle<engine::SceneObject> m_bannedLock;
    engine::Handle<engine::Image> m_ringIcon, m_playerPlate;
    base::Ref<FontReplacementSettings> _premiumFontReplacementSettings;

    ChatMessageDto m_message;
    engine::Handle<ChatMessagesList> m_list;
};

/// A battle that the sender has shared.
class ChatMessageBattleResult final : public ChatMessageWithSender {
public:
    void SetMessage(const ChatMessageDto& message, ChatMessagesList& list) override;
    RECORD(ChatMessageBattleResult)

private:
    engine::Handle<ReplayBehaviour> _replayBehaviour;
};

/// Buttons that accept or reject a request to join the clan.
class JoinClanRequestBehaviour final : public UIBehaviourBase {
public:
    using Request = ZR::MetagameService::Chats::ClanJoinRequest;

    void OnInit() override;
    void OnDeInit() override { m_cancellation.Cancel(); }
    void SetDesc(const Request& request, const base::Ref<CurrentClanController>& clan);
    RECORD(JoinClanRequestBehaviour)

private:
    using Task = Duskel::Async::Task<>;
    using Answer = Task (CurrentClanController::*)(int64_t, base::CancellationToken);

    Duskel::Async::FireAndForget Load();
    Duskel::Async::FireAndForget Decide(Answer answer, bool isAccepted);
    void ShowDecision(bool isAccepted);
    void SetAsDecision(); ///< shows the buttons, because there is no decision yet
    void SetButtons(bool canAccept, bool canReject) const;

    engine::Handle<engine::SceneObject> _messageDummy; // the buttons and the decision
    engine::Handle<BX::Core::Engine::UILegacy::Control> _acceptButton, _rejectButton;
    engine::Handle<ZRText> _acceptText;
    engine::Handle<engine::SceneObject> _acceptedSign, _rejectedSign;

    int64_t m_requestId = 0;
    bool m_isPending = false; // true while there is no decision
    base::Ref<CurrentClanController> m_clan;
    base::CancellationSource m_cancellation;
};

/// A player's request to join the clan.
class ChatMessageJoinClanRequest final : public ChatMessageWithSender {
public:
    void SetMessage(const ChatMessageDto& message, ChatMessagesList& list) override;
    RECORD(ChatMessageJoinClanRequest)

private:
    engine::Handle<JoinClanRequestBehaviour> _joinClanRequestBehaviour;
    engine::Handle<ZRText> _requestMessageText;
};

/// The newest messages of a channel, the latest first. Adds only a few rows per frame, so that many new messages don't
/// cause long frames.
class ChatMessagesList final : public UIBehaviourBase {
public:
    ChatChannelType Channel{};
    base::Ref<CurrentClanController> Clan; ///< for requests to join it

    void Tick() override;
    /// Adds a message. When a moderator deletes a message, it arrives a second time: then its row is removed, unless
    /// the local player is the author.
    void AddMessage(const ChatMessageDto& message);
    /// Creates all pending rows.
    void ConsumeQueue() {
        while (!m_queue.empty()) HandleMessageQueue();
    }
    const BXList<ContextItemType>& ContextItemTypes() const noexcept { return m_contextItemTypes; }
    RECORD(ChatMessagesList)

private:
    void HandleMessageQueue(); ///< handles only the next message
    engine::Handle<ChatMessageWithSender> FindRow(int32_t messageId) const;
    base::Ref<engine::SceneObject> FindRowPrototype(const ChatMessageDto& message) const;

    engine::Handle<PieceStates> m_states; // shows the list, or why there is none
    engine::Handle<ZRScrollList> m_list;
    int32_t m_maxMessagesCount = 30;
    base::Ref<engine::SceneObject> _messagePrototype, _systemMessagePrototype, _replayMessagePrototype,
        _clanJoinRequestMessagePrototype;
    BXList<ContextItemType> m_contextItemTypes;

    std::deque<ChatMessageDto> m_queue;
};
