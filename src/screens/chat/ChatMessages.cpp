#include "screens/chat/ChatMessages.h"

#include "app/assets/AssetPathProvider.h"
#include "app/profile/Profile.h"
#include "app/singletons/FrameBudget.h"
#include "app/texts/ColorSettings.h"
#include "app/utils/DateTimeExtensions.h"
#include "app/web/RequestFailure.h"
#include "base/Describe.h"
#include "client/clans/ClanController.h"
#include "client/clans/ClanExceptions.h"
#include "client/clans/ClanUtils.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/CommunicationControllerClient.h"
#include "client/village/PlayersVillage.h"
#include "client/village/actions/ChatActions.h"
#include "engine/text/MarkedText.h"
#include "game/data/kinds/PlayerLooks.h"
#include "logging/AotLog.h"
#include "protocol/metagame/ClanCommands.h"
#include "screens/chat/ChatTexts.h"
#include "screens/shared/VillageOverlayUpperContainer.h"
#include "ui/manager/UIManager.h"
#include "ui/panels/PanelExtentions.h"
#include "ui/touch/Control.h"
#include "ui/touch/Locks.h"

using namespace ZR::MetagameService::Chats;
using Aldermoor::Logging::AotLog;
using Duskel::Async::FireAndForget;
using ZR_Client::UI::Village::PlayerMenu;

DESCRIBE(ChatMessageBase, Base<ZRScrollListItem>, _messageText, _time)
DESCRIBE(ChatMessageWithSender, Base<ChatMessageBase>, m_contextMenuOpener, m_remoteSenderColor, m_localSenderColor,
         m_playerName, m_bannedLock, m_ringIcon, m_playerPlate, _premiumFontReplacementSettings)
DESCRIBE(ChatMessageBattleResult, Base<ChatMessageWithSender>, _replayBehaviour)
DESCRIBE(ChatMessageJoinClanRequest, Base<ChatMessageWithSender>, _joinClanRequestBehaviour, _requestMessageText)
DESCRIBE(JoinClanRequestBehaviour, Base<UIBehaviourBase>, _messageDummy, _acceptButton, _rejectButton, _acceptText,
         _acceptedSign, _rejectedSign)
DESCRIBE(ChatMessagesList, Base<UIBehaviourBase>, m_states, m_list, m_maxMessagesCount, _messagePrototype,
         _systemMessagePrototype, _replayMessagePrototype, _clanJoinRequestMessagePrototype, m_contextItemTypes)

// ---- Message list

void ChatMessagesList::AddMessage(const ChatMessageDto& message) {
    m_queue.push_back(message);
    if (int32_t(m_queue.size()) > m_maxMessagesCount) m_queue.pop_front(); // too old to be shown
}

/// Returns null for messages that aren't shown.
base::Ref<engine::SceneObject> ChatMessagesList::FindRowPrototype(const ChatMessageDto& message) const {
    const auto* const content = message.MediaContent.Get();
    const bool isFromPlayer = message.Sender.Type == ChatMessageSenderDto::Kind::Player;
    if (!content)
        return isFromPlayer || message.Sender.Type == ChatMessageSenderDto::Kind::ClanMember ? _messagePrototype
                                                                                             : nullptr;
    if (dynamic_cast<const BattleResultMedia*>(content)) return _replayMessagePrototype;
    if (dynamic_cast<const ClanJoinRequest*>(content)) return _clanJoinRequestMessagePrototype;
    if (dynamic_cast<const ClanEvent*>(content) || dynamic_cast<const Caution*>(content))
        return _systemMessagePrototype;
    return nullptr;
}

/// Rows stay in place while one of them has its menu open, so that the menu doesn't move away from under the finger.
void ChatMessagesList::Tick() {
    const auto hasMenu = [](const auto& item) {
        const auto row = engine::As<ChatMessageWithSender>(item);
        return row && row->IsMenuOpened();
    };
    if (m_list->Items().Exists(hasMenu)) return;
    for (const FrameBudget budget; !m_queue.empty() && budget.HasTimeLeft();) HandleMessageQueue();
}

engine::Handle<ChatMessageWithSender> ChatMessagesList::FindRow(int32_t messageId) const {
    for (const auto& item : m_list->Items())
        if (const auto row = engine::As<ChatMessageWithSender>(item); row && row->MessageId() == messageId) return row;
    return {};
}

void ChatMessagesList::HandleMessageQueue() {
    if (m_queue.empty()) return;
    const ChatMessageDto message = std::move(m_queue.front());
    m_queue.pop_front();
    const bool isMine = message.Sender.AccountId == PlayerSession().AccountID;
    if (const auto row = FindRow(message.Id)) { // the message comes again because it has been banned
        if (isMine) return row->SetMessage(message, *this);
        m_list->RemoveItem(*row);
        return;
    }
    if (!isMine && HasAnyFlag(message.Sender.MessageFlags, PlayerChatMessageFlags::Banned)) return;
    try { // a message that can't be shown must not block the others
        const auto prototype = FindRowPrototype(message);
        if (!prototype) return AotLog::Warning("There is no row for chat message {Id}.", message.Id);
        m_states->Show(PieceState::Ready);
        m_list->AddItemAtStart<ChatMessageBase>(*prototype,
                                                [&](ChatMessageBase& row) { row.SetMessage(message, *this); });
    } catch (...) {
        AotLog::Error(std::current_exception(), "Failed to show a chat message.");
    }
    while (m_list->ItemsCount() > m_maxMessagesCount) {
        const int32_t count = m_list->ItemsCount();
        m_list->RemoveItem(*m_list->GetItem(count - 1));
        if (m_list->ItemsCount() == count) break; // the list removes the row in a later frame
    }
}

// ---- Rows

void ChatMessageBase::SetMessage(const ChatMessageDto& message, ChatMessagesList&) {
    _messageText->SetText(ChatTexts::TextOf(message));
    _time->SetText(DateTimeExtensions::FormatChatDateTime(message.Timestamp));
}

void ChatMessageWithSender::OnInit() {
    ChatMessageBase::OnInit();
    if (Control())
        m_subscriptions.Add(Control()->EventClick, Method<&ChatMessageWithSender::SetContexMenuButtons>(this));
}

void ChatMessageWithSender::SetMessage(const ChatMessageDto& message, ChatMessagesList& list) {
    ChatMessageBase::SetMessage(message, list);
    m_message = message;
    m_list = list;
    const auto& sender = message.Sender;
    const bool isModerator = HasAnyFlag(sender.MessageFlags, PlayerChatMessageFlags::Moderator);
    const bool isBanned = HasAnyFlag(sender.MessageFlags, PlayerChatMessageFlags::Banned) ||
                          (PlayerSession().PlayerDesc.IsModerator && PlayerChats().IsLocallyBanned(message.Id));
    m_bannedLock->SetActive(isBanned);
    ShowName(sender);
    const std::string ring = AssetPathProvider::RingIcon(sender.RingType);
    m_ringIcon->GetObject().SetActive(!ring.empty());
    if (!ring.empty()) SetSprite(m_ringIcon, ring);
    SetSprite(m_playerPlate,
              AssetPathProvider::ChatPlayerPlate(isModerator ? VIPRingType::Moderator : sender.RingType));
}

/// Accepts web colours: "#FFCC00" or "red".
static std::optional<engine::Color> ParseColor(const std::string& name) {
    const auto sample = engine::ParsedText::Read("<color=" + name + ">.</color>");
    return sample.Looks[sample.LookIndices[0]].Color;
}

void ChatMessageWithSender::ShowName(const ChatMessageSenderDto& sender) {
    const bool isPremium = HasAnyFlag(sender.MessageFlags, PlayerChatMessageFlags::PremiumBattlePass);
    const bool isLocal = sender.AccountId == PlayerSession().AccountID;
    FontReplacementSettings::ShowPlayerName(*m_playerName, sender.PlayerName, _premiumFontReplacementSettings,
                                            isPremium, isLocal);
    engine::Color color = isLocal ? m_localSenderColor : m_remoteSenderColor;
    if (HasAnyFlag(sender.MessageFlags, PlayerChatMessageFlags::Moderator))
        color = UIManager::Instance().ColorSettings().ChatModeratorColor();
    else if (!isPremium)
        color = ParseColor(sender.MessageColor).value_or(color);
    m_playerName->SetStyleColor(color);
}

void ChatMessageBattleResult::SetMessage(const ChatMessageDto& message, ChatMessagesList& list) {
    ChatMessageWithSender::SetMessage(message, list);
    const auto& battle = dynamic_cast<const BattleResultMedia&>(*message.MediaContent).Result;
    BXList<int32_t> players = battle.Team1Accounts;
    players.AddRange(battle.Team2Accounts);
    const int32_t sender = message.Sender.AccountId; // may be a moderator who shares another player's battle
    _replayBehaviour->SetDesc(players.Contains(sender) || players.empty() ? sender : players[0], battle);
}

void ChatMessageJoinClanRequest::SetMessage(const ChatMessageDto& message, ChatMessagesList& list) {
    ChatMessageWithSender::SetMessage(message, list);
    const auto& request = dynamic_cast<const ClanJoinRequest&>(*message.MediaContent);
    _requestMessageText->SetText(ChatTexts::FilterText(request.Message));
    _joinClanRequestBehaviour->SetDesc(request, list.Clan);
}

// ---- Sender's menu

void ChatMessageWithSender::SetContexMenuButtons() {
    const auto& sender = m_message.Sender;
    if (sender.AccountId == PlayerSession().AccountID) return;
    const bool mayBeInvited = sender.AccountExtra.CompatiableWith(Profile::Instance().MiscSettings.AccountExtra);
    const ZR_Core::ExtendedPlayerInfo player = {
        .AccountId = sender.AccountId, .Name = sender.PlayerName, .CanBeInvited = mayBeInvited};
    PanelExtentions::ProcessTaskAsync(*Panel(), [=, this](auto token) {
        return PlayerMenu::ShowAsync(m_contextMenuOpener, GetMenuItemTypes(), player,
                                     StatisticsOpenerType::Communication, token, GetModeratorOptions());
    });
}

PlayerMenu::ItemTypes ChatMessageWithSender::GetMenuItemTypes() const {
    const bool isInRegion = m_list && m_list->Channel == ChatChannelType::Region;
    const bool mayBeInvited =
        m_message.Sender.AccountExtra.CompatiableWith(Profile::Instance().MiscSettings.AccountExtra);
    return m_list->ContextItemTypes().FindAll([=](ContextItemType type) {
        return type != ContextItemType::InviteToBattleGroup || (isInRegion && mayBeInvited);
    });
}

/// The actions of moderators in the regional chat.
ChatMessageWithSender::CustomOptions ChatMessageWithSender::GetModeratorOptions() const {
    const bool canModerate =
        PlayerSession().PlayerDesc.IsModerator && m_list && m_list->Channel == ChatChannelType::Region;
    const auto& sender = m_message.Sender;
    const bool isBanned = HasAnyFlag(sender.MessageFlags, PlayerChatMessageFlags::Banned);
    const auto ban = [id = sender.AccountId, name = sender.PlayerName] {
        if (auto* const overlays = VillageOverlayUpperContainer::Current()) overlays->ShowBanPlayerPanel(id, name);
    };
    const auto caution = [id = sender.AccountId, name = sender.PlayerName] {
        PlayerActions::CautionPlayerChat(id, name);
    };
    const auto banMessage = [id = m_message.Id, mark = m_bannedLock] {
        PlayerActions::BanRegionalChatMessage(id);
        if (mark) mark->SetActive(true);
    };
    return {PlayerMenu::MakeOption(ContextItemType::BanPlayer, canModerate, ban),
            PlayerMenu::MakeOption(ContextItemType::CautionPlayer, canModerate, caution),
            PlayerMenu::MakeOption(ContextItemType::BanMessage, canModerate && !isBanned, banMessage)};
}

// ---- Requests to join the clan

void JoinClanRequestBehaviour::OnInit() {
    m_cancellation = {};
    m_subscriptions.Add(_acceptButton->EventClick,
                        [this] { Decide(&CurrentClanController::AcceptRequest, /*isAccepted*/ true); });
    m_subscriptions.Add(_rejectButton->EventClick,
                        [this] { Decide(&CurrentClanController::RejectRequest, /*isAccepted*/ false); });
    m_subscriptions.Add(ZR_MultiplayerCore::CmdUpdateClan::EventExecute, [this](const auto& update) {
        // Another member may have answered, or the player's rank may have changed.
        if (m_isPending && update->UpdateKind != ClanRecords::ClanUpdateKind::Bank) Load();
    });
}

void JoinClanRequestBehaviour::SetDesc(const Request& request, const base::Ref<CurrentClanController>& clan) {
    m_requestId = request.JoinRequestId;
    m_clan = clan;
    for (const auto& sign : {_acceptedSign, _rejectedSign}) sign->SetActive(false);
    SetButtons(/*canAccept*/ false, /*canReject*/ false);
    _acceptText->SetText(StringExt::Translate("lbl_accept"));
    Load();
}

FireAndForget JoinClanRequestBehaviour::Load() {
    const auto token = m_cancellation.Token();
    try {
        const auto decision = co_await m_clan->RequestWasAccepted(m_requestId, token);
        co_await m_clan->Refresh(token);
        token.ThrowIfCancellationRequested();
        // If there is no decision yet, SetAsDecision shows the buttons.
        decision ? ShowDecision(*decision) : SetAsDecision();
    } catch (const ZR_Client::Clans::InvalidClanOperationException&) { // the request is too old, or for another clan
        if (!token.IsCancellationRequested()) _messageDummy->SetActive(false);
    } catch (...) {
        if (ZR_Client::IsRequestFailure(std::current_exception())) co_return;
        AotLog::Warning(std::current_exception(), "Failed to load the decision about a request to join the clan.");
    }
}

FireAndForget JoinClanRequestBehaviour::Decide(Answer answer, bool isAccepted) {
    std::exchange(m_cancellation, {}).Cancel(); // a Load that is still running doesn't know the decision
    const auto token = m_cancellation.Token();
    m_isPending = false;
    SetButtons(/*canAccept*/ false, /*canReject*/ false);
    const bool isDone = co_await ClanUtils::TryClanRequest((m_clan.Get()->*answer)(m_requestId, token), nullptr);
    if (token.IsCancellationRequested()) co_return;
    isDone ? ShowDecision(isAccepted) : SetAsDecision();
}

void JoinClanRequestBehaviour::ShowDecision(bool isAccepted) {
    m_isPending = false;
    for (const auto& button : {_acceptButton, _rejectButton}) button->GetObject().SetActive(false);
    _acceptedSign->SetActive(isAccepted);
    _rejectedSign->SetActive(!isAccepted);
}

void JoinClanRequestBehaviour::SetAsDecision() {
    m_isPending = true;
    const auto& clans = PlayerClans();
    const auto& clan = m_clan->Model();
    const int32_t maximum = clans.ConfigurationData.MembersMaxCount;
    const bool mayDecide =
        clan.PlayerClanData &&
        clans.ConfigurationData.HasRole(clan.PlayerClanData->Rank, ClanRecords::ClanMemberRole::HandleJoinRequest);
    for (const auto& sign : {_acceptedSign, _rejectedSign}) sign->SetActive(false);
    for (const auto& button : {_acceptButton, _rejectButton}) button->GetObject().SetActive(mayDecide);
    _acceptText->SetText(
        StringExt::SetMessageArgs(StringExt::Translate("lbl_accept_clan_request_format"), *clan.MemberCount, maximum));
    SetButtons(*clan.MemberCount < maximum, /*canReject*/ true);
}

void JoinClanRequestBehaviour::SetButtons(bool canAccept, bool canReject) const {
    SetLocked(_acceptButton->GetObject(), _acceptButton->GetObject(), !canAccept);
    SetLocked(_rejectButton->GetObject(), _rejectButton->GetObject(), !canReject);
}
