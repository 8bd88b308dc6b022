/*
 * Shows the village's topmost screens and handles battle offers from the lobby. New teams open the
 * queue panel and clear the answers to the previous offer; the players' answers are then collected
 * until a lobby state arrives, and OnChangeLobbyState decides from them whether to search again.
 * That decision waits in NeedStartBattleLobby and is carried out when the next switch between
 * panels ends. So the answers have to come before the state, and the state before the end of the
 * switch that closes the queue.
 */
#include "screens/shared/VillageOverlayUpperContainer.h"

#include "base/Describe.h"
#include "client/connection/MultiPlayerManager.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/actions/GroupActions.h"
#include "core/utils/CallIfRegistered.h"
#include "game/data/balance/Leagues.h"
#include "protocol/lobby/IBattleSearch.h"
#include "screens/shared/BuildingPanel.h"
#include "screens/shared/MainScreen.h"
#include "screens/shared/SubpanelsContainer.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/manager/UIManager.h"
#include "ui/screens/PanelType.h"

using ZR::MetagameService::LobbyState;

DESCRIBE(VillageOverlayUpperContainer, Base<PanelContainer>)

static const bool isOverlayRegistered =
    UIManager::VillageOverlayUpperContainer.RegisterClass<VillageOverlayUpperContainer>();

VillageOverlayUpperContainer* VillageOverlayUpperContainer::Current() {
    return UIManager::VillageOverlayUpperContainer.As<VillageOverlayUpperContainer>();
}

void VillageOverlayUpperContainer::Init(engine::Handle<engine::Camera> camera) {
    ZRPanelContainer::Init(std::move(camera));
    auto& servers = MultiPlayerManager::Instance();
    m_subscriptions.Add(servers.EventTeamsCreated,
                        Method<&VillageOverlayUpperContainer::OnBattleQueueTeamsCreated>(this));
    m_subscriptions.Add(servers.EventPlayerReadyForBattle,
                        Method<&VillageOverlayUpperContainer::OnPlayerReadyForBattle>(this));
    m_subscriptions.Add(servers.EventFindBattleHost, Method<&VillageOverlayUpperContainer::OnBattleStarted>(this));
    m_subscriptions.Add(servers.EventFailedFindBattleHost,
                        Method<&VillageOverlayUpperContainer::OnFailedStartBattle>(this));
    m_subscriptions.Add(servers.EventLobbyServerAvailable,
                        Method<&VillageOverlayUpperContainer::OnLobbyServerAvailable>(this));
    m_subscriptions.Add(servers.EventChangeLobbyState, Method<&VillageOverlayUpperContainer::OnChangeLobbyState>(this));
}

void VillageOverlayUpperContainer::DeInit() {
    // Unsubscribes first, so that server events can't open or close panels while the container is
    // shut down.
    m_subscriptions.Clear();
    ZRPanelContainer::DeInit();
}

void VillageOverlayUpperContainer::Clear(std::function<void()> then) {
    auto* const overlay = Current();
    // With nothing to close, `then` runs within this call; otherwise it waits until the panels are
    // hidden.
    if (!overlay || !overlay->CurrentPanel()) return then();
    overlay->HideAllPanels([then = std::move(then)](const engine::Handle<Panel>&) { then(); });
}

// ---- Screens

void VillageOverlayUpperContainer::OpenBattlePass() {
    BuildingPanel::Leave([] { Open(PanelType::BattlePassPanel); });
}

void VillageOverlayUpperContainer::OpenLeagueBonuses(const base::Ref<const ZR_Core::ILeagueSettings>& league) {
    Open(PanelType::LeagueBonusPanel, [league](const engine::Handle<Panel>& panel) {
        if (auto* const bonuses = dynamic_cast<ILeagueBonusPanel*>(panel.Get())) bonuses->SetLeague(*league);
    });
}

void VillageOverlayUpperContainer::ShowBanPlayerPanel(int32_t accountID, std::string playerName) {
    // Set before the panel is shown, because the panel reads its parameters from here.
    BanPlayerParameters = {accountID, std::move(playerName)};
    ShowPanel(PanelType::BanPlayerPanel);
}

void VillageOverlayUpperContainer::OnFinishShowPanelAsync(bool isAborted) {
    ZRPanelContainer::OnFinishShowPanelAsync(isAborted);
    // Clears the flag before starting the search, so one decision starts one search, however many
    // switches follow. An aborted switch starts it, too.
    if (std::exchange(NeedStartBattleLobby, false)) CallIfRegistered(&IBattleSearch::StartBattleLobby);
    EventPanelShown.SafeInvoke(CurrentPanel());
}

// ---- Battle offers

static int32_t PlayerID() { return Village().AccountID; }

void VillageOverlayUpperContainer::OnBattleQueueTeamsCreated(bool) {
    // During the game end message the offer is ignored: no queue opens, and the answers to the
    // previous offer stay as they were.
    if (UIMessageBoard::Instance().IsShowingGameEnd()) return;
    MultiPlayerManager::Instance().SendSaveVillageCommand();
    if (auto* const screens = SubpanelsContainer::Current()) screens->HideAllPanels();
    UIManager::Instance().HideComicsContainer(); // a story would cover the queue
    ForceShowPanel(PanelType::BattleQueuePanel);
    m_isBattleOffered = true;
    // Drops a search that is still due; it would otherwise start when the switch to the queue
    // ends.
    NeedStartBattleLobby = false;
    LocalPlayerState = PlayerState::NotReady;
    LeaveQueueClient.reset();
    // Answers left over from the previous offer would count for this one in ShouldResumeSearch.
    ReadyPlayers.Clear();
}

bool VillageOverlayUpperContainer::CancelBattleOffer() {
    auto* const screens = Current();
    return screens && std::exchange(screens->m_isBattleOffered, false);
}

void VillageOverlayUpperContainer::OnPlayerReadyForBattle(const QueueClient& client, bool isReady) {
    if (isReady)
        ReadyPlayers.Add(client);
    else
        LeaveQueueClient = client;
    // A hidden player's answer is stored as well, but PlayerDesc is read only if the player isn't
    // hidden.
    if (!client.IsHidden() && client.PlayerDesc->AccountID == PlayerID())
        LocalPlayerState = isReady ? PlayerState::Ready : PlayerState::Cancel;
}

/// If the search for a battle host fails twice in a row, stops searching and tells the player. Otherwise the search
/// would never end, and the player would have no chance to cancel it.
void VillageOverlayUpperContainer::OnChangeLobbyState(LobbyState state) {
    const bool isHostMissing = state == LobbyState::HostNotFound;
    // The first HostNotFound finds m_isHostMissing false, so the search goes on; a second one in a
    // row finds it true and gives up. Any other state in between resets it, but a new offer
    // doesn't.
    const bool isGivenUp = std::exchange(m_isHostMissing, isHostMissing) && isHostMissing;
    NeedStartBattleLobby = !isGivenUp && ShouldResumeSearch(state);
    if (!isGivenUp) return;
    // Starts the count afresh, so the player's next search gets two tries again.
    m_isHostMissing = false;
    UIMessageBoard::Instance().ShowMessage(UIMessageBoardType::FailedStartBattleNoBattleHost,
                                           {.Args = {base::EnumText(state)}});
}

/// A group continues if only players from outside of it have declined or not answered.
bool VillageOverlayUpperContainer::ShouldResumeSearch(LobbyState state) const {
    const bool isInGroup = Village().IsInBattleGroup();
    switch (state) {
    case LobbyState::Success:
    case LobbyState::Error: return false;
    case LobbyState::HostNotFound: return true;
    case LobbyState::LeavePlayer: // somebody has declined or left
        // A player without a group searches on unless they have declined themselves; not having
        // answered yet doesn't count as declining.
        if (!isInGroup) return LocalPlayerState != PlayerState::Cancel;
        // A decline by a group member ends the search for the group, while one by a stranger
        // doesn't. An unknown or hidden player is treated as a stranger.
        return !LeaveQueueClient || LeaveQueueClient->IsHidden() ||
               !PlayerSession().IsPlayerInBattleGroup(LeaveQueueClient->PlayerDesc->AccountID);
    case LobbyState::TimeLeft: // somebody hasn't answered in time
        // Unlike above, NotReady isn't enough here: it means that this player has let the time run
        // out.
        if (!isInGroup) return LocalPlayerState == PlayerState::Ready;
        // Bots and offline members pass without an answer, but each member who is online must be
        // ready. If one of two online members is ready and the other is silent, the search ends.
        return std::ranges::all_of(PlayerSession().BattleGroup.Players.Keys(), [&](int32_t member) {
            return ZR_Core::IsBotAccount(member) || PlayerActions::IsGroupMemberOffline(member) ||
                   ReadyPlayers.Exists([&](const QueueClient& client) {
                       return !client.IsHidden() && client.PlayerDesc->AccountID == member;
                   });
        });
    // A state added to LobbyState needs its own case here, or handling it ends in this exception.
    default: throw base::Exception("OnChangeLobbyState: unhandled lobby state: " + base::EnumText(state));
    }
}

void VillageOverlayUpperContainer::OnLobbyServerAvailable(bool isAvailable) {
    if (!isAvailable) CloseQueue();
}

/// Leaves other panels open.
void VillageOverlayUpperContainer::CloseQueue() {
    // Back acts on the current panel, hence the check. A queue that is still loading counts as
    // well, or it would appear after the offer has ended.
    if (IsShownOrLoading(PanelType::BattleQueuePanel)) Back();
}
