/*
 * Runs the player's search for an online battle and passes what happens in it on to
 * MultiPlayerManager. If the player has a group, a group controller waits until it is ready and
 * then has the workflow start the search. The search itself is a FindBattleController; its events
 * reach this object and the screens through m_searchEvents, which belong to the current search.
 * m_search stays set after the end, so its Complete flag, not the pointer, tells whether a search
 * is running.
 */
#include "client/lobby/BattleSearch.h"

#include "app/profile/Profile.h"
#include "client/IClientWorkflow.h"
#include "client/connection/BattleHost.h"
#include "client/connection/MultiPlayerManager.h"
#include "client/connection/OnlineVillage.h"
#include "client/lobby/BattleGroupReadyForBattleController.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageCompleteProcessClient.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/VillageEvents.h"
#include "client/village/actions/GroupActions.h"
#include "game/balance/BalanceManager.h"
#include "logging/AotLog.h"
#include "ui/boards/UIMessageBoard.h"

using Aldermoor::Logging::AotLog;
using BX::Core::ParameterType;
using BX::Core::SingletonManual;
using MultiPlayerAsync::BattleGroupReadyForBattleController;
using ZR::MetagameService::BattleGroupReadyState;
using ZR_Client::IClientWorkflow;
using ZR_Core::QueueClient;

static MultiPlayerManager& Servers() { return MultiPlayerManager::Instance(); }
static IClientWorkflow& Workflow() { return *SingletonManual<IClientWorkflow>::Instance(); }

BattleSearch::BattleSearch() = default;
BattleSearch::~BattleSearch() = default;

void BattleSearch::Tick() {
    m_controllers.Tick();
    Queue.Tick();
}

// The subscriptions go first, so that nothing the search raises during the shutdown reaches the
// handlers.
void BattleSearch::DeInit() {
    m_searchEvents.Clear();
    StopBattleGroupReadyControllerTry();
    m_controllers.DeInit();
}

// ---- The search

void BattleSearch::StartFindBattle(const BXList<ArenaType>& arenaTypes, BattleMode battleMode) {
    // Setting the flag directly raises no event, so replacing a search isn't reported as a
    // failure.
    if (IsSearchingForBattle()) m_search->Complete = true; // the new search replaces the old one
    m_searchEvents.Clear();
    m_search = base::Make<FindBattleController>(arenaTypes, battleMode);
    const auto subscribe = [this](auto& event, auto handler) { m_searchEvents.Add(event, handler); };
    // Holds the target by reference, so the target has to outlive the subscription.
    const auto forward = [&]<class... A>(ActionNative<A...>& event, ActionNative<A...>& target) {
        subscribe(event, [&target](ParameterType<A>... args) { target.SafeInvoke(args...); });
    };
    using B = BattleSearch;
    auto& search = *m_search;
    auto& servers = Servers();
    subscribe(search.EventConnectedToLobbyServer, [this] { LobbyServerConnected = true; });
    subscribe(search.EventDisconnectedFromLobbyServer, Method<&B::OnDisconnectedFromLobbyServer>(this));
    subscribe(search.EventFailedConnectToLobbyServer,
              [](std::optional<int64_t> status) { PlayerPopups().FailedConnectToLobbyServer(status); });
    subscribe(search.EventBattleStarted, Method<&B::OnBattleStarted>(this));
    // Both kinds of failure share one handler, so a missing battle host resets the queue numbers
    // like any other failure.
    subscribe(search.EventFailedStartBattle, Method<&B::OnFailedStartBattle>(this));
    subscribe(search.EventFailedStartBattleNoBattleHost, Method<&B::OnFailedStartBattle>(this));
    subscribe(search.EventBattleQueueSizeChanged, Method<&B::OnQueueSizeChanged>(this));
    forward(search.EventTeamsCreated, servers.EventTeamsCreated);
    forward(search.EventStartedFindBattle, servers.EventStartedFindBattle);
    forward(search.EventPlayerReadyForBattle, servers.EventPlayerReadyForBattle);
    forward(search.EventTeamsReady, servers.EventTeamsReady);
    forward(search.EventChangeLobbyState, servers.EventChangeLobbyState);
    forward(search.EventNoAvailableClustersInRegion, servers.EventNoAvailableClustersInRegion);
    forward(search.EventStartedFindBattleWithWorstPing, servers.EventStartedFindBattleWithWorstPing);
    forward(search.EventWaitingForPings, servers.EventFindBattleWaitingForPings);
    // m_search is already set here, so subscribers can use Current() although the connection
    // hasn't been opened yet.
    EventSearchStarted.SafeInvoke();
    m_controllers.AddAsyncController(m_search); // last, because this can already end the search if there is no lobby
}

// Doesn't end the search itself: FindBattleController raises EventFailedStartBattle right after
// this event, and OnFailedStartBattle does the rest.
void BattleSearch::OnDisconnectedFromLobbyServer() {
    AotLog::Warning("OnDisconnectedFromLobbyServer");
    LobbyServerConnected = false;
    Servers().EventLobbyServerAvailable.SafeInvoke(false);
    UIMessageBoard::Instance().ShowMessage(UIMessageBoardType::LobbyServerBecameUnavailable);
}

// The numbers are stored before the event is raised, so subscribers that read the members see the
// new values.
void BattleSearch::OnQueueSizeChanged(int32_t ready, int32_t missing, bool noFreeBattleHost) {
    LastBattleQueueReadyCount = ready;
    LastBattleQueueMissingCount = missing;
    LastNoFreeBattleHost = noFreeBattleHost;
    Servers().EventBattleQueueSizeChanged.SafeInvoke(ready, missing, noFreeBattleHost);
}

// Complete is set here too, because FailForGroup and OnFindBattleHost raise their event before
// they set it. Subscribers of EventFailedFindBattleHost thus find that no search is running. As
// the subscriptions are gone, a second failure of the same search isn't reported.
void BattleSearch::OnFailedStartBattle() {
    m_searchEvents.Clear();
    m_search->Complete = true;
    LastBattleQueueReadyCount = LastBattleQueueMissingCount = 0;
    LastNoFreeBattleHost = false;
    Servers().EventFailedFindBattleHost.SafeInvoke();
}

// FindBattleController sets Complete only after this handler returns, so IsSearchingForBattle is
// still true while the battle starts.
void BattleSearch::OnBattleStarted(const ZR_Core::ClientBattleInfo& battle) {
    Servers().BattleHost()->StartBattle(battle, true); // true: the profile remembers the host
}

// The numbers are reset by OnFailedStartBattle, which ForceCancel triggers through
// EventFailedStartBattle.
void BattleSearch::StopSearchForBattle() { m_search->ForceCancel(); }

// If the search is still running, Cancel also leads to OnFailedStartBattle, so
// EventFailedFindBattleHost comes before EventLeaveBattleQueue. If it has already ended, Cancel
// does nothing, but the numbers are reset and EventLeaveBattleQueue is raised all the same.
void BattleSearch::LeaveBattleQueue() {
    m_search->Cancel();
    LastBattleQueueReadyCount = LastBattleQueueMissingCount = 0;
    LastNoFreeBattleHost = false;
    Servers().EventLeaveBattleQueue.SafeInvoke();
}

void BattleSearch::LeaveAnyBattleQueue() {
    const int32_t player = Profile::Instance().AuthenticationSettings.PlayerID;
    // The player is ready but the group as a whole isn't, so only the readiness is withdrawn and
    // m_search stays untouched.
    if (HasVillage() && Village().IsInBattleGroup() && !PlayerSession().BattleGroup.ReadyForBattle &&
        PlayerSession().IsPlayerReadyForBattleInBattleGroup(player))
        return PlayerActions::LeaveFromBattleGroupQueue(player, Village().BattleGroupID);
    if (m_search) LeaveBattleQueue();
}

void BattleSearch::StartBattleLobby() { Workflow().StartBattleLobby(); }

// ---- The state of the search

bool BattleSearch::IsAnyControllerInProcess() const {
    // A group controller only counts while the player is in a group, so one left over from a
    // former group doesn't.
    return IsSearchingForBattle() ||
           (m_groupController && !m_groupController->Complete && HasVillage() && Village().IsInBattleGroup());
}

bool BattleSearch::ShouldApplyBattleQueuePunishment() const {
    const auto& rules = Rules();
    // A punishment of zero or less switches the rule off.
    if (rules.LobbyPunishmentForCancelGame <= 0 || !m_search) return false;
    ptrdiff_t playerCount = 0;
    for (const auto& team : m_search->BattleQueueTeams())
        playerCount += std::ranges::count(team, false, &QueueClient::IsBot);
    // One of the humans is the player, so there must be at least one more. With two teams of
    // three, four bots leave 2 humans and the result is true; five bots leave 1 and it is false.
    // Before the teams exist the count is 0.
    return playerCount > 1;
}

// The result refers to an entry in the teams of m_search, so don't keep it beyond the next search.
// Hidden clients are skipped before their PlayerDesc is read.
const QueueClient& BattleSearch::GetLocalQueueClient() const {
    const int32_t player = Profile::Instance().AuthenticationSettings.PlayerID;
    for (const auto& team : m_search->BattleQueueTeams())
        for (const QueueClient& client : team)
            if (!client.IsHidden() && client.PlayerDesc->AccountID == player) return client;
    throw base::Exception("no local QueueClient " + base::ToText(player));
}

// ---- The player's group

void BattleSearch::TryInitBattleGroupReadyForBattleController(const BXList<ArenaType>& arenaTypes,
                                                              BattleMode battleMode) {
    if (m_groupController) return m_groupController->ChangeBattleSettings(arenaTypes, battleMode);
    // Init runs inside this call and can already end the waiting, so the event may be raised when
    // m_groupController is null again.
    StartBattleGroupReadyControllerTry(arenaTypes, battleMode);
    Servers().EventPlayerStartBattleGroupLobby.SafeInvoke();
}

void BattleSearch::StartBattleGroupReadyControllerTry(const BXList<ArenaType>& arenaTypes, BattleMode battleMode) {
    if (m_groupController) return;
    m_groupController = base::Make<BattleGroupReadyForBattleController>(arenaTypes, battleMode);
    // All subscriptions are made before Init, because the group may turn out to be ready during
    // that call.
    m_groupEvents.Add(PlayerEvents().EventLeaveBattleGroup, Method<&BattleSearch::OnLeaveBattleGroup>(this));
    m_groupEvents.Add(m_groupController->EventBattleGroupReadyForBattle,
                      Method<&BattleSearch::OnBattleGroupReadyForBattle>(this));
    // Stops waiting as soon as the player is no longer ready, no matter who has changed that.
    m_groupEvents.Add(PlayerSession().EventChangeBattleGroupReadyState, [this](const auto&) {
        if (!PlayerSession().IsPlayerReadyForBattleInBattleGroup(PlayerSession().AccountID))
            StopBattleGroupReadyControllerTry();
    });
    const auto group = m_groupController; // Init may reset the member
    group->Init();
}

// The member is emptied before DeInit, so a nested call finds nothing left to stop. Calling this
// without a group controller has no effect.
void BattleSearch::StopBattleGroupReadyControllerTry() {
    m_groupEvents.Clear();
    if (const auto group = std::exchange(m_groupController, nullptr)) group->DeInit();
}

void BattleSearch::OnLeaveBattleGroup(int32_t battleGroupID) {
    // The log calls m_groupController by its old name.
    AotLog::Information("Player leave battle group {Group}, call m_battleGroupReadyForBattleController.DeInit",
                        battleGroupID);
    StopBattleGroupReadyControllerTry();
}

void BattleSearch::OnBattleGroupReadyForBattle(const BXList<ArenaType>& arenaTypes, BattleMode battleMode,
                                               BattleGroupReadyState state) {
    // The waiting ends for every state, but only Ready leads to a search.
    StopBattleGroupReadyControllerTry();
    if (state == BattleGroupReadyState::Ready) Workflow().StartFindBattle(arenaTypes, battleMode);
}
