/*
 * Keeps the battle button in step with the battle search, the player's group and the penalty for
 * missed battles. OnInit only subscribes; events from the search, the servers and the group
 * commands then lead to a few drawing methods. ShowButton switches between the battle and the
 * cancel button, UpdateStateLabels picks the text of the first, and UpdateCancelButton that of the
 * second. The label methods read the current state from the search and the session instead of
 * keeping copies, so they can be called at any time and repeatedly.
 */
#include "screens/village/BattleSearchButtonBehaviour.h"

#include "app/texts/StringUtils.h"
#include "base/Describe.h"
#include "client/connection/MultiPlayerManager.h"
#include "client/connection/OnlineVillage.h"
#include "client/lobby/BattleSearch.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageCompleteProcessClient.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/VillageEvents.h"
#include "game/balance/BalanceManager.h"
#include "protocol/metagame/SocialHandlers.h"
#include "screens/shared/HeaderPanel.h"
#include "screens/shared/SubpanelsContainer.h"
#include "screens/shared/VillageOverlayUpperContainer.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/manager/UIManager.h"
#include "ui/screens/PanelType.h"
#include "village/session/TutorialController.h"

using ZR::MetagameService::BattleGroupReadyState;
using namespace ZR_MultiplayerCore;

DESCRIBE(BattleSearchButtonBehaviour, Base<UIBehaviour>, _battleButton, _cancelButton, _battlePlayLabelDummy,
         _battleWaitGroupLabelDummy, _battlePenaltyLabelDummy, _cancelNormalLabelDummy, _cancelAdvancedLabelDummy,
         _tutorialArrowDummy, _battlePenaltyTimer, _battleQueueTimer, OPERATION(OnClick))

static BattleSearch& Search() { return MultiPlayerManager::Instance().BattleSearch(); }
static void ShowBoard(UIMessageBoardType board) { UIMessageBoard::Instance().ShowMessage(board); }

/// True if the player is ready in their battle group.
static bool IsReady() {
    // Players who aren't in the group's list aren't found, and count as not ready.
    const auto* player = PlayerSession().BattleGroup.Players.Find(Village().AccountID);
    return player && player->ReadyForBattle;
}

// Draws nothing itself, so Refresh has to be called for the first display.
void BattleSearchButtonBehaviour::OnInit() {
    auto& servers = MultiPlayerManager::Instance();
    // The handlers use this, so their subscriptions are all kept in m_subscriptions and can end
    // together.
    const auto subscribe = [this](auto& event, auto handler) { m_subscriptions.Add(event, std::move(handler)); };
    // Any of these three events counts as a start, so OnSearchStarted may run several times for
    // one search.
    subscribe(Search().EventSearchStarted, Method<&BattleSearchButtonBehaviour::OnSearchStarted>(this));
    subscribe(servers.EventFindBattleWaitingForPings, Method<&BattleSearchButtonBehaviour::OnSearchStarted>(this));
    subscribe(servers.EventStartedFindBattle, Method<&BattleSearchButtonBehaviour::OnSearchStarted>(this));
    subscribe(servers.EventFailedFindBattleHost, Method<&BattleSearchButtonBehaviour::OnSearchFailed>(this));
    subscribe(servers.EventLobbyServerAvailable, Method<&BattleSearchButtonBehaviour::OnLobbyServerAvailable>(this));
    subscribe(servers.EventTeamsCreated, [this](bool areReady) {
        if (!areReady) return; // the players still have to confirm the battle
        // With the teams ready there is nothing left to start or cancel. Both buttons stay hidden
        // until the next ShowButton.
        _battleButton->SetActive(false);
        _cancelButton->SetActive(false);
    });

    // Takes any arguments, so that it fits events with different signatures.
    const auto updateLabels = [this](const auto&...) { UpdateStateLabels(); };
    subscribe(CmdCreateBattleGroupAnswer::EventExecute, updateLabels);
    subscribe(CmdAcceptInviteInGroupAnswer::EventExecute, updateLabels);
    subscribe(CmdPlayerReadyForBattleInBattleGroupSpecificAccount::EventExecute, updateLabels);
    subscribe(PlayerEvents().EventLeaveBattleGroup, updateLabels);
    subscribe(servers.EventPlayerStartBattleGroupLobby, updateLabels);
    subscribe(Search().Queue.EventPenaltyStateChanged, updateLabels);
    subscribe(CmdBattleGroupReadyForBattle::EventExecute,
              [this](const auto& command) { OnBattleGroupReady(command->State); });
    subscribe(CmdBattleGroupClustersInfo::EventExecute, [](const auto& command) {
        if (command->ClustersInfo == BattleClustersInfoType::ClustersInRegionNotExists)
            ShowBoard(UIMessageBoardType::ClustersInRegionNotExists);
    });
    subscribe(PlayerTutorial().EventPackageFinished, [this](int32_t) { Refresh(); });
    // The timer's updates also serve to notice that the search has become long, which changes the
    // text of the cancel button.
    subscribe(_battleQueueTimer->EventTimerUpdated, [this](base::TimeSpan) { UpdateCancelButton(); });
}

// ---- Content

void BattleSearchButtonBehaviour::Refresh() {
    const auto& village = Village();
    // The arrow is for players without a single battle, and only once the great hall's part of the
    // tutorial is completed.
    const bool isNew = village.PlayerStatisticDesc.GetStatisticValue(StatisticsActionType::TotalBattles) == 0;
    _tutorialArrowDummy->SetActive(isNew && PlayerTutorial().IsGreatHallCompleted());
    UpdateStateLabels();
    ShowButton(Search().IsSearchingForBattle());
}

void BattleSearchButtonBehaviour::ShowButton(bool isSearching) {
    _battleButton->SetActive(!isSearching);
    _cancelButton->SetActive(isSearching);
    if (!isSearching) return;
    // Counts from the stored start, not from now: if the screen is refreshed 40 seconds into a
    // search, the timer continues at 40 seconds.
    _battleQueueTimer->StartIncreasingTimer(Search().Queue.StartTime);
    UpdateCancelButton();
}

// Exactly one of the three labels is shown. A penalty goes before waiting, and waiting means that
// the player is ready but the group as a whole isn't. For example, a ready player with a penalty
// sees the penalty and its timer, not the waiting text.
void BattleSearchButtonBehaviour::UpdateStateLabels() {
    const bool isPunished = Search().Queue.IsPenaltyActive();
    const bool isWaiting =
        !isPunished && Village().IsInBattleGroup() && !PlayerSession().BattleGroup.ReadyForBattle && IsReady();
    _battlePenaltyLabelDummy->SetActive(isPunished);
    _battleWaitGroupLabelDummy->SetActive(isWaiting);
    _battlePlayLabelDummy->SetActive(!isPunished && !isWaiting);
    if (isPunished) _battlePenaltyTimer->SetFinishTime(Search().Queue.PenaltyEndTime);
}

void BattleSearchButtonBehaviour::UpdateCancelButton() {
    const bool takesLong = Search().IsSearchingForBattle() && Search().Queue.IsAdvancedTimeActive();
    _cancelAdvancedLabelDummy->SetActive(takesLong);
    _cancelNormalLabelDummy->SetActive(!takesLong);
}

// ---- Search events

void BattleSearchButtonBehaviour::OnSearchStarted() {
    // Must come first, because ShowButton reads the queue's start time.
    Search().Queue.StartQueue();
    ShowButton(/*isSearching*/ true);
}

void BattleSearchButtonBehaviour::OnSearchFailed() {
    ShowButton(/*isSearching*/ false);
    // The battle button is visible again, so its text has to match the present state.
    UpdateStateLabels();
}

void BattleSearchButtonBehaviour::OnLobbyServerAvailable(bool isAvailable) {
    // The battle button returns in both cases, as a change of the lobby server ends the display of
    // a search.
    ShowButton(/*isSearching*/ false);
    if (isAvailable) return PlayerPopups().ShowLobbyServerBecameAvailable();
    UpdateStateLabels();
    // Only a player who was searching has to leave the queue and is told about the lost server.
    if (!Search().IsSearchingForBattle()) return;
    Search().LeaveBattleQueue();
    ShowBoard(UIMessageBoardType::LobbyServerBecameUnavailable);
}

// Some messages go to every member who gets the command, others only to those who were ready, as
// the rest weren't waiting for the battle. The labels are updated for every state, including those
// without a message.
void BattleSearchButtonBehaviour::OnBattleGroupReady(BattleGroupReadyState state) {
    switch (state) {
    case BattleGroupReadyState::CommunicationServerNotAvailable:
        ShowBoard(UIMessageBoardType::BattleGroupCommunicationServerNotAvailable);
        break;
    case BattleGroupReadyState::SomeoneConnectTimeout:
        ShowBoard(UIMessageBoardType::BattleGroupSomeoneConnectTimeout);
        break;
    case BattleGroupReadyState::SomeoneLeaveFindBattle:
        if (IsReady()) ShowBoard(UIMessageBoardType::BattleGroupSomeoneCancelFindbattle);
        break;
    case BattleGroupReadyState::SomeoneNotAcceptBattle: OnMatchNotAccepted(IsReady()); break;
    case BattleGroupReadyState::SomeoneDisconnected:
        if (IsReady()) ShowBoard(UIMessageBoardType::BattleGroupSomeoneDisconnected);
        break;
    case BattleGroupReadyState::SomeoneCancelBattle:
        ShowBoard(UIMessageBoardType::BattleGroupSomeoneCancelBattle);
        break;
    default: break;
    }
    UpdateStateLabels();
}

/// Called when a battle was cancelled because somebody wasn't ready. If it was the player, they get a penalty, unless
/// all others are bots.
void BattleSearchButtonBehaviour::OnMatchNotAccepted(bool wasReady) {
    if (!VillageOverlayUpperContainer::CancelBattleOffer()) return; // the player already knows, or had no offer
    // Ready players aren't to blame, so they only learn that somebody else didn't accept. A player
    // who wasn't ready gets the same message if no penalty applies.
    if (wasReady || !Search().ShouldApplyBattleQueuePunishment())
        return ShowBoard(UIMessageBoardType::BattleGroupSomeoneNotAcceptBattle);
    Search().Queue.ApplyPenalty();
    const auto* const overlays = VillageOverlayUpperContainer::Current();
    // Tells an explicit refusal from a missing answer. Without overlays, it counts as a missing
    // answer.
    const bool hasDeclined =
        overlays && overlays->LocalPlayerState == VillageOverlayUpperContainer::PlayerState::Cancel;
    // The rule is in seconds: a value of 300 is shown as a duration of five minutes.
    const auto length = std::chrono::seconds(Rules().LobbyPunishmentForCancelGame);
    using enum UIMessageBoardType;
    UIMessageBoard::Instance().ShowMessage(hasDeclined ? MatchIsCanceledByPlayerPressedCancel
                                                       : MatchIsCanceledByPlayerNotConfirmedReadiness,
                                           {.Args = {ZR_Client::Utils::StringUtils::Duration(length)}});
}

// ---- Clicks

void BattleSearchButtonBehaviour::OnClick() {
    // During a search a click only cancels, and never reaches the settings.
    if (Search().IsSearchingForBattle()) return Search().LeaveAnyBattleQueue();
    auto* const screens = SubpanelsContainer::Current();
    if (!screens) return;
    // A second click closes the settings again.
    if (screens->IsOpen(PanelType::BattleSettingsPanel)) return screens->HidePanel();
    const auto openSettings = [] { SubpanelsContainer::Open(PanelType::BattleSettingsPanel); };
    auto* const header = HeaderPanel::Current();
    // An open header menu has to go first, so the opening is passed on as a callback. Without a
    // header it runs directly.
    header ? header->HideCurrentMenu(openSettings) : openSettings();
}
