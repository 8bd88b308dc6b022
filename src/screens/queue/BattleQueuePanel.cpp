/*
 * Drives the prompt that appears once a battle has been found, where the player accepts or
 * declines before a countdown ends. Showing it resets the flags, fills both teams from the current
 * search, subscribes to lobby events and then replays what had already happened. After that the
 * events move it between waiting for the local answer, waiting for the others, teams ready and
 * cancelled. Four flags hold this state, and the label on each tick, the postponing of boards and
 * the closing read from them. The buttons only send an answer through the search, and the display
 * follows when the matching event arrives.
 */
#include "screens/queue/BattleQueuePanel.h"

#include "app/profile/Profile.h"
#include "app/texts/StringExt.h"
#include "app/texts/StringUtils.h"
#include "base/Describe.h"
#include "base/Format.h"
#include "client/battle/session/HostLog.h"
#include "client/connection/MultiPlayerManager.h"
#include "client/lobby/BattleHostClustersController.h"
#include "client/lobby/BattleSearch.h"
#include "engine/device/Device.h"
#include "game/balance/BalanceManager.h"
#include "game/battle/session/TimeManager.h"
#include "screens/queue/ArenaSelectorUtils.h"
#include "screens/shared/VillageOverlayUpperContainer.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/timers/TimerWaiter.h"

using enum UIMessageBoardType;
using ZR_Client::Utils::StringUtils;

DESCRIBE(BattleQueuePanel, Base<ZROverlayPanel>, m_exceptedRewardContainer, m_winLabel, m_defeatLabel, m_infoLabel,
         m_serverInfoLabel, m_arenaLabel, m_friendlyTeam, m_enemyTeam, m_confirmationDummy, m_closingDelayOnCancel,
         _battleFoundSounds, m_failedStartBattleSound, OPERATION(OnAcceptButtonClick), OPERATION(OnRejectButtonClick))

static BattleSearch& Search() { return MultiPlayerManager::Instance().BattleSearch(); }
static UIMessageBoard& Boards() { return UIMessageBoard::Instance(); }

template <class... A> static std::string Text(const char* id, const A&... arguments) {
    return StringExt::SetMessageArgs(StringExt::Translate(id), arguments...);
}

// ---- Life cycle

void BattleQueuePanel::OnInit() {
    m_friendlyTeam->Hide();
    m_enemyTeam->Hide();
}

// A coroutine: it is suspended for the second between the two pulses, so the caller goes on at
// once.
static engine::Routine<> VibrateTwice() {
    engine::Device::Current().Vibrate();
    co_await engine::Seconds(1);
    engine::Device::Current().Vibrate();
}

void BattleQueuePanel::Show() {
    ZROverlayPanel::Show();
    Boards().HideAllExceptGameEnd();
    // The boards keep this callback beyond the call, so it holds a handle and tests it first
    // instead of relying on a bare `this`.
    Boards().MustWait = [queue = engine::Handle(*this)](auto board) { return queue && queue->MustPostpone(board); };
    // The same panel object can be shown for one offer after another. The flags must be cleared
    // before `SetTeamsCreated`, because its `UpdateInfoLabel` reads them: a leftover
    // `m_battleCanceled` would freeze the label on the old text.
    m_playerReady = m_teamsReady = m_battleCanceled = m_acceptButtonClicked = false;
    m_exceptedRewardContainer->SetActive(false);
    // Must come before the missed events are applied. It draws all players as not ready and would
    // wipe the marks that the replay sets.
    SetTeamsCreated(Search().Current()->BattleQueueTeams());
    SubscribeToSearch();
    // Not if the search has already ended without a battle.
    if (Search().IsSearchingForBattle() || Search().Current()->TeamsReady) ApplyMissedEvents();
    for (SoundItem& sound : _battleFoundSounds) sound.TryPlay(*this);
    StartRoutine(VibrateTwice());
}

/// Postpones boards that would cover the buttons, except those that the player has opened here.
bool BattleQueuePanel::MustPostpone(UIMessageBoardType board) const {
    const bool isPlayersChoice =
        board == RejectStartBattle || board == RejectStartBattleWithAllBots || board == QuitGame;
    // Once the battle is cancelled nothing is held back, so the board that gives the reason can
    // appear while the panel is still waiting to close.
    return IsAppeared(State()) && !m_battleCanceled && !isPlayersChoice;
}

void BattleQueuePanel::Hide() {
    for (const auto question : {RejectStartBattle, RejectStartBattleWithAllBots}) // it would cover the battle
        Boards().HidePanel(question);
    m_friendlyTeam->Hide();
    m_enemyTeam->Hide();
    // `Show` subscribes anew each time. Without this, a hidden panel would go on reacting to the
    // lobby, and the next showing would handle every event twice.
    m_shownSubscriptions.Clear();
    ZROverlayPanel::Hide();
}

void BattleQueuePanel::CreateHideAsyncWaiters() {
    ZROverlayPanel::CreateHideAsyncWaiters();
    Waiters.Add(base::Make<TimerWaiter>(m_closingDelayOnCancel)); // in spite of its name, delays every closing
    if (m_battleCanceled) ReleaseInput();
}

/// The panel stays visible long enough to read why the battle was cancelled, but doesn't block input.
void BattleQueuePanel::ReleaseInput() {
    if (auto* const overlays = VillageOverlayUpperContainer::Current()) overlays->ReleaseBlock();
}

void BattleQueuePanel::SubscribeToSearch() {
    auto& servers = MultiPlayerManager::Instance();
    m_shownSubscriptions.Add(servers.EventFailedFindBattleHost, Method<&BattleQueuePanel::OnFailedStartBattle>(this));
    m_shownSubscriptions.Add(servers.EventPlayerReadyForBattle,
                             Method<&BattleQueuePanel::OnPlayerReadyForBattle>(this));
    m_shownSubscriptions.Add(servers.EventTeamsReady, Method<&BattleQueuePanel::OnTeamsReady>(this));
    m_shownSubscriptions.Add(servers.EventChangeLobbyState, Method<&BattleQueuePanel::OnChangeLobbyState>(this));
}

/// Applies what happened before the panel was shown.
void BattleQueuePanel::ApplyMissedEvents() {
    // Replays the stored answers through the same handlers as live events, so a refusal given
    // before the panel opened cancels it in the same way.
    auto& search = *Search().Current();
    for (const auto& player : BXDictionary(search.ReadyPlayers))
        OnPlayerReadyForBattle(search.GetQueueClient(player.Key), player.Value);
    if (!search.TeamsReady) return;
    // Teams become ready only after everybody has accepted, so the local player's acceptance
    // follows from it.
    m_playerReady = true;
    OnTeamsReady();
}

// ---- Content

static std::string GetClusterName(const std::string& cluster) {
    const std::string id = BattleHostClustersController::NameTextId(cluster);
    // A cluster without a translated name is shown under its raw identifier.
    return StringExt::HasTranslate(id) ? StringExt::Translate(id) : cluster;
}

/// Returns the name of the requested arena, or "Random" if there are several.
static std::string GetRequestedArena() {
    // Only a count of exactly one names an arena, so an empty list also gives "Random".
    const auto& arenas = Search().Current()->ArenaTypes;
    return StringExt::Translate(arenas.Count() == 1 ? base::EnumText(arenas[0]) : "Random");
}

void BattleQueuePanel::SetTeamsCreated(const ZR_MultiplayerCore::QueueTeams& teams) {
    FillTeams(teams, /*areReady*/ false);
    m_arenaLabel->SetText(GetRequestedArena());
    const std::string& cluster = Search().Current()->BattleClusterName;
    const auto* const ping = MultiPlayerManager::Instance().BattleHostsPings.All().Find(cluster);
    // The ping is unknown if the cluster has no entry or its time is negative, and then "-" is
    // shown. A time of 0 counts as known.
    const bool isKnown = ping && (*ping)->Time() >= 0;
    // `OnTeamsReady` hides this label, so it has to be turned on again for the next offer. The
    // same goes for the buttons below, which are hidden after an answer or a cancellation.
    m_serverInfoLabel->GetObject().SetActive(true);
    m_serverInfoLabel->SetText(Text("lbl_battle_cluster_name", GetClusterName(cluster)) + "\n" +
                               Text("lbl_ping_value", isKnown ? base::ToText((*ping)->Time()) : "-"));
    UpdateInfoLabel();
    m_confirmationDummy->SetActive(true);
}

static bool IsOwnTeam(const BXList<ZR_Core::QueueClient>& team) {
    return team.Exists(QueuePlayerConatiner::IsLocalPlayer);
}

// Puts the local player's team on the friendly side, whichever place it has in the list. If the
// player is in `teams[1]`, `isFirst` is false, so the friendly side gets `teams[1]` and the enemy
// side `teams[0]`. A list that isn't empty must hold both teams.
void BattleQueuePanel::FillTeams(const ZR_MultiplayerCore::QueueTeams& teams, bool areReady) {
    m_friendlyTeam->Hide();
    m_enemyTeam->Hide();
    if (teams.empty()) return; // the battle was cancelled, and a new search has started
    const bool isFirst = IsOwnTeam(teams[0]);
    m_friendlyTeam->Show(teams[isFirst ? 0 : 1], areReady);
    m_enemyTeam->Show(teams[isFirst ? 1 : 0], areReady);
}

void BattleQueuePanel::UpdateInfoLabel() {
    // Runs on every tick. After a cancellation it must not overwrite the text set by
    // `OnFailedStartBattle`, and there may be no current search any more.
    if (m_battleCanceled || !Search().Current()) return;
    const auto& search = *Search().Current();
    // There are two countdowns: one for accepting, and once the teams are ready, another until the
    // battle begins.
    const float end = m_teamsReady ? search.BattlePostPrepareTimeEnd : search.BattlePrepareTimeEnd;
    const char* const text = m_teamsReady    ? "lbl_battle_begins"
                             : m_playerReady ? "lbl_waiting_for_other_players"
                                             : "lbl_confirm_participation";
    // Fractions are cut off and the result never drops below 0. With an end of 100 and a time of
    // 92.6 the label shows 7, and at a time of 103 it shows 0 instead of -3.
    m_infoLabel->SetText(Text(text, std::max(int32_t(end - TimeManager::Time), 0)));
}

/// Shows the trophies that the player can win or lose. Hidden in unrated battles and for new players, who get the same
/// number for a win and a defeat.
void BattleQueuePanel::ShowTrophies() {
    m_exceptedRewardContainer->SetActive(Search().Current()->BattleMode == BattleMode::Rating &&
                                         !ArenaSelectorUtils::IsNovice());
    const QueueClient& player = Search().GetLocalQueueClient();
    m_winLabel->SetText(StringUtils::ToSignedString(player.DeltaTrophiesWin));
    m_defeatLabel->SetText(StringUtils::ToSignedString(player.DeltaTrophiesDefeat));
}

// ---- Player's decision

void BattleQueuePanel::OnAcceptButtonClick() {
    // The flag is set only if the panel is visible, because `||` stops at the first true
    // condition. A click that comes too early is therefore not used up, while a second valid click
    // is ignored until the next `Show`.
    if (!IsVisible(State()) || std::exchange(m_acceptButtonClicked, true)) return;
    if (!Search().IsSearchingForBattle()) return;
    auto& choice = Profile::Instance().SelectedStorage;
    HostLog::SendLogEventToHost("accept_battle_button_pressed",
                                {{"arena_type", base::Join(",", choice.SelectedArenaTypes())},
                                 {"battle_mode", base::EnumText(choice.SelectedBattleMode)}});
    Search().ReadyForBattle(true);
}

/// Returns the duration of the penalty for declining now, or nullopt if there is none, as when all others are bots.
static std::optional<std::string> GetPenaltyText() {
    if (!Search().ShouldApplyBattleQueuePunishment()) return {};
    const auto& rules = Rules();
    return StringUtils::Duration(std::chrono::seconds(rules.LobbyPunishmentForCancelGame));
}

static void Decline() {
    Boards().HidePanel();
    // The question may have stayed open while the search ended, so this is checked again at the
    // moment of the answer.
    if (Search().IsSearchingForBattle()) Search().ReadyForBattle(false);
}

void BattleQueuePanel::OnRejectButtonClick() {
    if (!IsVisible(State())) return;
    // Captures nothing from the panel, so the answer still works if the panel has been closed in
    // the meantime.
    const Handler<> decline = [] { Decline(); };
    if (const auto time = GetPenaltyText())
        Boards().ShowMessage(RejectStartBattle, {.FirstButtonCallback = decline, .Args = {*time}});
    else
        Boards().ShowMessage(RejectStartBattleWithAllBots, {.FirstButtonCallback = decline});
}

// ---- Status of the battle

void BattleQueuePanel::OnPlayerReadyForBattle(const QueueClient& client, bool isReady) {
    const bool isLocal = QueuePlayerConatiner::IsLocalPlayer(client);
    if (!isReady) {
        // Must run before `OnPlayerDeclined`: it sets `m_battleCanceled`, without which
        // `MustPostpone` would hold back the board shown there.
        OnFailedStartBattle();
        return OnPlayerDeclined(isLocal);
    }
    for (const auto& team : {m_friendlyTeam, m_enemyTeam})
        if (team->ContainsPlayer(client)) {
            team->SetPlayerReady(client, true);
            break;
        }
    // Another player's acceptance only changes the mark next to that player. The buttons and the
    // label depend on the local answer alone.
    if (!isLocal) return;
    m_confirmationDummy->SetActive(false);
    // Sets the click flag too, because a replayed acceptance arrives without a click during this
    // showing.
    m_acceptButtonClicked = m_playerReady = true;
}

void BattleQueuePanel::OnPlayerDeclined(bool isLocalPlayer) {
    if (!VillageOverlayUpperContainer::CancelBattleOffer()) return; // the player already knows
    if (!isLocalPlayer) return Boards().ShowMessage(MatchIsCanceledByOtherPlayerPressedCancel);
    const auto time = GetPenaltyText();
    // Without a penalty the player's own refusal needs no explanation, so no board is shown.
    if (!time) return;
    Search().Queue.ApplyPenalty();
    Boards().ShowMessage(MatchIsCanceledByPlayerPressedCancel, {.Args = {*time}});
}

void BattleQueuePanel::OnTeamsReady() {
    const auto& search = *Search().Current();
    // Set before `UpdateInfoLabel`, which then switches to the second countdown and its text.
    m_teamsReady = true;
    FillTeams(search.BattleQueueTeams(), /*areReady*/ true);
    UpdateInfoLabel();
    const bool isFirst = IsOwnTeam(search.BattleQueueTeams()[0]);
    // The search stores the chances by place in the list, so they are swapped in the same way as
    // the teams. If the player's team is second, the friendly side gets `Team2WinChance`.
    m_friendlyTeam->ShowMoreInfoAfterTeamsReady(isFirst ? search.Team1WinChance : search.Team2WinChance);
    m_enemyTeam->ShowMoreInfoAfterTeamsReady(isFirst ? search.Team2WinChance : search.Team1WinChance);
    m_serverInfoLabel->GetObject().SetActive(false);
    ShowTrophies();
}

void BattleQueuePanel::OnFailedStartBattle() {
    m_confirmationDummy->SetActive(false);
    m_infoLabel->SetText(StringExt::Translate("lbl_battle_canceled"));
    // A refusal and the failure event can both arrive for one battle, and the exchange lets the
    // sound play only for the first.
    if (!std::exchange(m_battleCanceled, true)) m_failedStartBattleSound.TryPlay(*this);
    ReleaseInput();
}

void BattleQueuePanel::OnChangeLobbyState(ZR::MetagameService::LobbyState state) {
    // TimeLeft: somebody hasn't answered in time.
    if (state != ZR::MetagameService::LobbyState::TimeLeft || Boards().IsShowingGameEnd()) return;
    if (!VillageOverlayUpperContainer::CancelBattleOffer()) return; // the player already knows
    // Closes a board that is still open, such as the question about declining, which no longer
    // matters.
    Boards().HidePanel();
    // If the local player had accepted, somebody else let the time run out. Otherwise the local
    // player did, and the penalty may apply.
    if (m_playerReady) return Boards().ShowMessage(MatchIsCanceledByOtherPlayerNotConfirmedReadiness);
    const auto time = GetPenaltyText();
    if (!time) return;
    Search().Queue.ApplyPenalty();
    Boards().ShowMessage(MatchIsCanceledByPlayerNotConfirmedReadiness, {.Args = {*time}});
}
