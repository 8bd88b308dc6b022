#include "app/crashes/ZRCrashReporter.h"
#include "app/profile/Profile.h"
#include "app/web/ConnectionException.h"
#include "client/IClientWorkflow.h"
#include "client/ITutorialFlow.h"
#include "client/battle/session/TimeControllerClient.h"
#include "client/connection/AccountController.h"
#include "client/connection/AnalyticsClientAdapter.h"
#include "client/connection/MultiPlayerManager.h"
#include "client/connection/MultiplayerHelper.h"
#include "client/connection/OnlineVillage.h"
#include "client/connection/VillageHost.h"
#include "client/lobby/BattleSearch.h"
#include "logging/AotLog.h"
#include "protocol/lobby/IBattleSearch.h"
#include "protocol/lobby/OnlineCommands.h"
#include "protocol/metagame/BattleGroupCommands.h"
#include "protocol/metagame/ChatCommands.h"
#include "protocol/metagame/ContainerCommands.h"
#include "protocol/metagame/ContainerHandlers.h"
#include "protocol/metagame/RatingCommands.h"
#include "services/analytics/DeviceInfoManager.h"
#include "services/analytics/IAnalytics.h"
#include "services/reminders/LocalNotificationManager.h"
#include "services/reminders/PushNotifications.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/manager/UIManager.h"
#include "village/buildings/VillageController.h"
#include "village/session/CommunicationController.h"
#include "village/session/InvitedSocialFriendsControllerBase.h"

// Connects to the village host and takes the player to their village. Also handles the host's messages about the
// servers and about invitations to battle groups.

using namespace BX::Network;
using namespace ZR_MultiplayerCore;
using Aldermoor::Logging::AotLog;
using BX::Core::SingletonManual;
using Duskel::Async::FireAndForget;
using Duskel::Async::Task;
using Duskel::Async::WithCancellation;
using ZR::MetagameService::RetranslateContainers;
using ZR::MetagameService::Chats::ChannelType;
using ZR_Client::IClientWorkflow;
using ZR_Client::ITutorialFlow;
using ZR_Client::Notifications::LocalNotificationManager;

// ---- The connection

void MultiPlayerManager::ConnectToHost() {
    if (const auto previous = std::exchange(m_host, nullptr)) Duskel::Async::Ignore(previous->StopAsync());
    using M = MultiPlayerManager;
    try {
        m_host = base::Make<VillageHost>();
    } catch (const base::Exception& error) { // the address isn't valid
        AotLog::Error("{Message}", error.Message());
        return OnHostEnded({.Details = "Failed connect to Host"});
    }
    m_host->EventConnected += Method<&M::OnConnectedToHost>(this);
    m_host->EventAdmitted += Method<&M::OnCanConnectToHost>(this);
    m_host->EventTimeSynced += Method<&M::OnHostTimeSynced>(this);
    m_host->EventVillage += Method<&M::OnGetVillage>(this);
    m_host->EventEnded += Method<&M::OnHostEnded>(this);
    ClientNetworkConnection& connection = *m_host->Connection;
    connection.AddHandler<CmdLobbyServerAvailableDesc>(Method<&M::OnLobbyServerAvailable>(this));
    connection.AddHandler<CmdCommunicationServerAvailableDesc>(Method<&M::OnCommunicationServerAvailable>(this));
    connection.AddHandler<CmdPlayersCountChangedDesc>(Method<&M::OnPlayersCountChanged>(this));
    connection.AddHandler<CmdInviteInBattleGroupAnswerDesc>(Method<&M::OnInviteInBattleGroupAnswer>(this));
    connection.AddHandler<CmdAcceptInviteInGroupAnswerDesc>(Method<&M::OnAcceptInviteInBattleGroupAnswer>(this));
    m_host->Open();
}

void MultiPlayerManager::OnConnectedToHost() {
    DeInitVillageSession();
    m_village = MakeVillage();
    m_village->Init(*m_host->Connection, Profile::Instance().AuthenticationSettings.PlayerID);
}

void MultiPlayerManager::OnCanConnectToHost(const CmdConnectHostAnswerDesc& answer) {
    LobbyServerAvailable = answer.LobbyServerAvailable;
    CommunicationServerAvailable = answer.CommunicationServerAvailable;
    AnalyticsClientAdapter::Instance().UseHost(m_host->Connection);
    ZRCrashReporter::Instance().CheckForNewCrashLogs();
}

void MultiPlayerManager::OnHostTimeSynced(double deltaTime) {
    HostDeltaTime = deltaTime;
    m_timeController = std::make_unique<::TimeControllerClient>(deltaTime);
    if (m_village->IsControllersInited()) return; // only the time was measured again
    m_expiredTokensUpdater->UpdateExpiredTokensAsync();
    BX::Analytics::Client::DeviceInfoManager::InitInstance();
}

// ---- The village

static void TrackLoyalty(const OnlineVillage& village) {
    const base::TimeSpan age = base::Clock::Device().UtcNow() - village.AccountDesc.CreateDate;
    const ::VillageController& controller = *village.VillageController;
    CallIfRegistered(&IAttribution::TrackLoyalUserCriteria, controller.Level(), int32_t(age.TotalDays()),
                     controller.VIPPoints());
}

void MultiPlayerManager::OnGetVillage(const base::Ref<CmdGetVillageAnswerDesc>& answer) {
    Profile::Instance().OnVillageLoad();
    m_village->InitControllers(*answer);
    m_village->InitCommunicationController(*answer);
    m_village->InitFriends(*answer);
    m_village->PostInitControllers();
    // This handler is needed before the chats are loaded, because the host's next messages already report what has
    // happened in the player's absence.
    m_host->Connection->AddHandler<CmdReceiveContainerDesc>(
        Method<&MultiPlayerManager::OnReceiveCommunicationContainer>(this));
    m_village->InvitedSocialFriendsController->SetInvitesCount(answer->InvitedSocialFriendsCount);
    m_battleSearch->Queue.SyncPenalty(answer->LobbyPunishmentTime);
    MessageObservers::Notify(EventVillageReceived, *answer);
    SendSavedLogEventsToHost(m_requests.Token());
    SendToHost(CmdDesc::Get<CmdGetRateInfoDesc>());
    TrackLoyalty(*m_village);
    PushNotifications::Instance().RegisterRemoteNotification();
    PushNotifications::Instance().RegisterLanguageTopics();
    if (LocalNotificationManager::Inited()) LocalNotificationManager::Instance().SendClickedNotificationEvents();
    if (Profile::Instance().AuthenticationSettings.BattlePort < 1)
        LoadVillageAsync(answer);
    else
        ContinueOnGetVillage(*answer); // the player is joining a battle
}

void MultiPlayerManager::ContinueOnGetVillage(const CmdGetVillageAnswerDesc& answer) {
    BattleHostsPings.PingBattleHosts(answer.BattleHosts);
    const auto search = SingletonManual<IBattleSearch>::Instance();
    if (search && m_village->IsPlayerReadyForBattleInBattleGroup(m_village->AccountID)) search->StartBattleLobby();
}

/// Blocks input until the village or a tutorial battle starts to load, or until the connection ends.
FireAndForget MultiPlayerManager::LoadVillageAsync(base::Ref<CmdGetVillageAnswerDesc> answer) {
    const auto loading = m_villageLoading.TrackSingly();
    m_enteringSource = base::CancellationSource();
    m_enteringBlock = std::make_unique<UIBlock>();
    const base::CancellationToken token = m_enteringSource.Token();
    try {
        co_await WithCancellation(m_village->LoadClanAsync(token), token);
        co_await LoadChatsAsync(token);
        if (const auto tutorial = SingletonManual<ITutorialFlow>::Instance())
            co_await WithCancellation(tutorial->LoadTutorialAsync(), token);
        token.ThrowIfCancellationRequested();
        if (CallIfRegistered(&ITutorialFlow::ShouldLoadTutorialBattle))
            CallIfRegistered(&ITutorialFlow::LoadCurrentTutorialBattle);
        else
            SingletonManual<IClientWorkflow>::Instance()->BeginLoadVillage(/*afterBattle*/ false);
        ContinueOnGetVillage(*answer);
        m_enteringBlock = nullptr;
        co_return;
    } catch (const base::OperationCanceledException&) { // the caller of CancelEntering handles the rest
        co_return;
    } catch (...) {
        AotLog::Error(std::current_exception(), "Failed to enter the village.");
    }
    DisconnectFromHost();
}

void MultiPlayerManager::CancelEntering() {
    m_enteringSource.Cancel();
    m_enteringBlock = nullptr;
}

// ---- Chats

Task<> MultiPlayerManager::LoadChatsAsync(base::CancellationToken token) {
    const auto village = m_village;
    co_await LoadChannelChat(village->CommunicationController->GetRegionChannelId(), /*playerID*/ 0,
                             ChannelType::General, token);
    if (IsBattleGroupChatAvailable(*village))
        co_await LoadChannelChat(/*channelID*/ 0, village->AccountID, ChannelType::BattleGroup, token);
    if (const auto clan = village->ClanChannelId())
        co_await LoadChannelChat(*clan, /*playerID*/ 0, ChannelType::General, token);
    token.ThrowIfCancellationRequested();
}

/// A channel that can't be loaded has no history.
Task<> MultiPlayerManager::LoadChannelChat(int32_t channelID, int32_t playerID, ChannelType type,
                                           base::CancellationToken token) {
    const auto village = m_village;
    auto request = CmdDesc::Get<CmdLoadChannelChatDesc>();
    request->ChannelID = channelID;
    request->PlayerID = playerID;
    request->ChannelType = type;
    try {
        const auto answer = co_await SendToHostRequestAsync(std::move(request), token);
        token.ThrowIfCancellationRequested();
        for (const auto& message : answer->Messages) village->CommunicationController->OnReceiveChannelMessage(message);
    } catch (const CommandRequestException&) {
    } catch (const base::OperationCanceledException&) {
    }
}

bool MultiPlayerManager::IsBattleGroupChatAvailable(const OnlineVillage& village) {
    return !village.IsBattleGroupEmpty() || village.CommunicationController->Channels().Exists([](const auto& channel) {
        return channel.ChannelType == ChannelType::BattleGroup;
    });
}

void MultiPlayerManager::OnReceiveCommunicationContainer(CmdReceiveContainerDesc& message) {
    const auto& handler = RetranslateContainers::DefaultHandler();
    handler.CallCommunicationControllerEvent(*message.Container, *m_village->CommunicationController);
    handler.CallSessionEvent(*message.Container, *m_village);
}

// ---- Messages about the state of the servers

void MultiPlayerManager::OnLobbyServerAvailable(CmdLobbyServerAvailableDesc& message) {
    LobbyServerAvailable = message.LobbyServerAvailable;
    MessageObservers::Notify(EventBattleOnlineChanged, m_battlePlayersCount = message.BattlePlayersCount);
    MessageObservers::Notify(EventLobbyServerAvailable, LobbyServerAvailable);
}

void MultiPlayerManager::OnCommunicationServerAvailable(CmdCommunicationServerAvailableDesc& message) {
    CommunicationServerAvailable = message.CommunicationServerAvailable;
    MessageObservers::Notify(EventCommunicationServerAvailable, CommunicationServerAvailable);
}

void MultiPlayerManager::OnPlayersCountChanged(CmdPlayersCountChangedDesc& message) {
    using enum CmdPlayersCountChangedDesc::ChangeType;
    switch (message.Where) {
    case Host: return MessageObservers::Notify(EventTotalOnlineChanged, m_totalPlayersCount = message.Count);
    case Battle: return MessageObservers::Notify(EventBattleOnlineChanged, m_battlePlayersCount = message.Count);
    }
    throw base::NotImplementedException("Not implemented type " + base::EnumText(message.Where));
}

// ---- Invitations to battle groups. Message boards show the errors.

void MultiPlayerManager::OnInviteInBattleGroupAnswer(CmdInviteInBattleGroupAnswerDesc& answer) {
    using enum UIMessageBoardType;
    // In the order of BattleGroupInviteAnswerType, from SameAccount on.
    static constexpr UIMessageBoardType Boards[] = {BattleGroupInviteErrorSameAccount,
                                                    BattleGroupInviteErrorAccountsIncompatible,
                                                    BattleGroupInviteErrorAccountsNotFound,
                                                    BattleGroupInviteErrorInviterNotInBattleGroup,
                                                    BattleGroupInviteErrorAlreadyInGroup,
                                                    BattleGroupInviteErrorDuplicated,
                                                    BattleGroupInviteErrorTooManyInvitesToPlayer,
                                                    BattleGroupInviteErrorTooManyInvites};
    UIManager::UnblockUI();
    const int32_t error = int32_t(answer.AnswerType) - int32_t(BattleGroupInviteAnswerType::SameAccount);
    if (error >= std::ssize(Boards)) return; // an unknown answer
    if (error >= 0) return UIMessageBoard::Instance().ShowMessage(Boards[error]);
    m_village->AddOutcomingInviteToBattleGroup(answer.InvitedAccountId);
    m_village->EventInviteSended.SafeInvoke(answer.InvitedAccountId, answer.InvitedPlayerName,
                                            CompleteProcessPopupType::BattleGroupInviteSend);
}

void MultiPlayerManager::OnAcceptInviteInBattleGroupAnswer(CmdAcceptInviteInGroupAnswerDesc& answer) {
    const auto board = [&] {
        switch (answer.AnswerType) {
            using enum AcceptInviteAnswerType;
        case GroupNotExist: return UIMessageBoardType::BattleGroupNotExist;
        case GroupFull: return UIMessageBoardType::BattleGroupFull;
        case CurrentGroupReadyForBattle: return UIMessageBoardType::CurrentBattleGroupReadyForBattle;
        case GroupReadyForBattle: return UIMessageBoardType::BattleGroupReadyForBattle;
        case CommunicationServerNotAvailable: return UIMessageBoardType::CommunicationServerNotAvailable;
        case GroupInBattle: return UIMessageBoardType::BattleGroupInBattle;
        case CurrentGroupInBattle: return UIMessageBoardType::CurrentBattleGroupInBattle;
        case NoInvite: return UIMessageBoardType::BattleGroupNoInvite;
        default:
            throw base::NotImplementedException(
                base::Format("Invalid InviteInBattleGroupAnswer = {0}", int32_t(answer.AnswerType)));
        }
    };
    if (answer.AnswerType != AcceptInviteAnswerType::Success) UIMessageBoard::Instance().ShowMessage(board());
}
