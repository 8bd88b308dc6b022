/*
 * Lets the player pick a battle mode on tabs and then an arena, alone or in a group, and starts
 * the battle. The choice lives in the profile's `SelectedStorage`, which the tabs, locks and start
 * all share and which is saved on hiding. Turning on a tab, by a click or from code, leads to
 * `OnBattleModeToggled`, which stores the mode and refreshes the arenas. Group events lead to
 * `UpdateBattleGroup`, which updates the tabs first, then the selected arena, then the arena
 * locks. A leader's choices are sent to the group, and the panels of the other members follow
 * them.
 */
#include "screens/queue/BattleSettingsPanel.h"

#include "app/profile/Profile.h"
#include "app/texts/StringExt.h"
#include "base/Describe.h"
#include "client/IClientWorkflow.h"
#include "client/connection/MultiPlayerManager.h"
#include "client/connection/OnlineVillage.h"
#include "client/lobby/BattleSearch.h"
#include "client/village/CommunicationControllerClient.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/VillageEvents.h"
#include "client/village/actions/GroupActions.h"
#include "game/balance/BalanceManager.h"
#include "protocol/metagame/SocialHandlers.h"
#include "screens/queue/ArenaSelectorUtils.h"
#include "screens/shared/DisableBehaviours.h"
#include "screens/shared/SubpanelsContainer.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/manager/UIManager.h"
#include "ui/navigation/SelectableItem.h"
#include "ui/screens/PanelType.h"
#include "village/heroes/Arsenal.h"

using namespace ZR_MultiplayerCore;
using ZR::MetagameService::IsMultiplayer;
using ZR_Core::Managers::BalanceManager;

DESCRIBE(BattleTypeDummy, _type, _dummy, _isCanPlayerChoose)
DESCRIBE(BattleSettingsPanel, Base<ZRPanel>, _normalTab, _raidTab, _weeklyTab, _ratedTab, _trainingTab,
         _raidSettingsView, _weeklySettingsView, _arenaSelector, _battleCommonElements, _ratingBattleWarningDummy,
         _trainingBattleWarningDummy, _lockReasonDummy, _lockReason, _serverSelectionDummy,
         OPERATION(OnBattleButtonClick), OPERATION(OnCloseButtonClick), OPERATION(OnServerSelectButtonClick))

DESCRIBE(BattleSettingsGamepad, Base<GamepadPanelBehaviour>, m_arenas)

Selectable BattleSettingsGamepad::GetStartSelectableItem() {
    // Gamepads start at the first arena that is active, has no lock reason and is scrolled into
    // view. If there is none, the base class decides.
    const auto* const card = m_arenas->AllArenaViews.Find([this](const auto& one) {
        return one->GetObject().IsActiveInHierarchy() && one->LockReason() == ArenaLockReason{} &&
               m_arenas->IsInView(*one);
    });
    return card ? Selectable((*card)->GetObject().Find("play")->Get<SelectableItem>())
                : GamepadPanelBehaviour::GetStartSelectableItem();
}

static bool HasGroup() { return Village().IsInBattleGroup(); }
static bool IsAdmin() { return PlayerActions::IsGroupAdmin(); }
static int64_t TotalBattles() {
    return Village().PlayerStatisticDesc.GetStatisticValue(StatisticsActionType::TotalBattles);
}
static auto& Choice() { return Profile::Instance().SelectedStorage; }

// ---- Life cycle

void BattleSettingsPanel::OnInit() {
    for (const Tab& tab : Tabs()) tab->Init();
    // Raids have no entry, because a raid is stored as a separate flag and not as a mode. Loops
    // over this list therefore leave the raid tab's lock alone.
    _battleModeTabs = {{BattleMode::RealtimeMultiplayer, _normalTab},
                       {BattleMode::Rating, _ratedTab},
                       {BattleMode::WeeklyMod, _weeklyTab},
                       {BattleMode::Training, _trainingTab}};
    // Read once and kept, so that `OnDeInit` closes the raid view exactly if it was initialised
    // here, even if raids become available in between.
    m_hasRaids = Village().IsRaidAvalible();
    _raidTab->Lock(!m_hasRaids);
    _serverSelectionDummy->SetActive(BalanceManager::Instance().CanSelectRegions(TotalBattles()));
    UpdateFindBattleView();
    // Must come before the first tab is selected below, because `OnBattleModeToggled` is reached
    // only through these subscriptions.
    SubscribeToSettings();
    SubscribeToGroup();
    if (m_hasRaids) _raidSettingsView->Init();
    _weeklySettingsView->Init();
    // Must be called before a tab is selected, because it may replace the saved mode. While the panel is hidden,
    // turning on a second tab doesn't turn off the first.
    UpdateTabLocks();
    // The group's mode takes precedence over the player's saved choice. A saved raid counts only
    // while raids are available, otherwise the saved mode is used.
    if (HasGroup())
        ForceSelectBattleMode(PlayerSession().BattleGroup.BattleMode);
    else if (Choice().SelectedRaidMode && m_hasRaids)
        ForceSelectRaid();
    else
        ForceSelectBattleMode(Choice().SelectedBattleMode);
    UpdateBattleGroup(/*focus*/ true);
}

void BattleSettingsPanel::OnDeInit() {
    if (m_hasRaids) _raidSettingsView->DeInit();
    _weeklySettingsView->DeInit();
    for (const Tab& tab : Tabs()) tab->DeInit();
    _battleModeTabs.Clear();
}

void BattleSettingsPanel::SubscribeToSettings() {
    const auto subscribe = [this](auto& event, auto handler) { m_subscriptions.Add(event, std::move(handler)); };
    const auto updateWarnings = [this](const auto&...) { UpdateFindBattleView(); };
    auto& servers = MultiPlayerManager::Instance();
    subscribe(_arenaSelector->EventOnSelectionConfirmed, Method<&BattleSettingsPanel::OnArenaSelectionConfirmed>(this));
    for (const Tab& tab : Tabs()) {
        subscribe(tab->EventToggledOn, Method<&BattleSettingsPanel::OnBattleModeToggled>(this));
        subscribe(tab->EventLockedClick, Method<&BattleSettingsPanel::OnLockedTabClicked>(this));
    }
    // A lock reason stays visible until the next press of a control.
    subscribe(UIManager::Instance().ControlInput().EventControlDown,
              [this](const auto&) { _lockReasonDummy->SetActive(false); });
    subscribe(servers.EventFindHostControllerDestroyed, updateWarnings);
    subscribe(servers.EventFailedFindBattleHost, updateWarnings);
    subscribe(servers.EventLeaveBattleQueue, updateWarnings);
    // The start and end of a penalty change the arena locks, but shouldn't move the focus away
    // from what the player is doing.
    subscribe(servers.BattleSearch().Queue.EventPenaltyStateChanged, [this] { UpdateBattleGroup(/*focus*/ false); });
}

void BattleSettingsPanel::SubscribeToGroup() {
    // `focus` is passed on to the arena selector. It is set for creating and leaving a group,
    // which change the whole panel, and not for news about members.
    const auto update = [this](auto& event, bool focus) {
        m_subscriptions.Add(event, [this, focus](const auto&...) { UpdateBattleGroup(focus); });
    };
    update(CmdCreateBattleGroupAnswer::EventExecute, true);
    update(CmdAcceptInviteInGroupAnswer::EventExecute, false);
    update(CmdAcceptInviteInBattleGroupSpecificAccount::EventExecute, false);
    update(CmdLeaveBattleGroupAnswer::EventExecute, true);
    update(PlayerSession().EventChangeAdminBattleGroup, false);
    update(PlayerEvents().EventChangedBattleGroupMemberState, false);
    m_subscriptions.Add(PlayerSession().EventChangeBattleGroupReadyState,
                        [this](const auto&) { UpdateBattleGroup(!IsAdmin()); });
    m_subscriptions.Add(PlayerSession().EventChangeBattleGroupSettings,
                        [this](const auto&) { OnGroupSettingsChanged(); });
}

void BattleSettingsPanel::Show() {
    ZRPanel::Show();
    // Once the group is ready for battle the panel closes itself. `OnArenaSelectionConfirmed`
    // relies on this and leaves the panel open for groups.
    m_shownSubscriptions.Add(CmdBattleGroupReadyForBattle::EventExecute, [this](const auto&) { OnCloseButtonClick(); });
    // The servers write news about members to the group's chat, such as "can't fight in this arena yet". The panel
    // covers the chat, so it shows this news itself. Unlike messages from players, news has the type ClanMember.
    m_shownSubscriptions.Add(PlayerChats().EventChannelMessageReceived, [this](const auto& message) {
        const bool isNews = message.Sender.Type == ZR::MetagameService::Chats::ChatMessageSenderDto::Kind::ClanMember;
        if (!isNews || message.ChannelId != PlayerSession().BattleGroup.ChannelID) return;
        _lockReasonDummy->SetActive(true);
        _lockReason->SetText(message.Sender.PlayerName + ": " + message.Text.value_or(""));
    });
}

void BattleSettingsPanel::ShowFinish() {
    _arenaSelector->OnShow(); // gamepads start at the arena that is scrolled into view
    ZRPanel::ShowFinish();
}

void BattleSettingsPanel::Hide() {
    m_shownSubscriptions.Clear();
    // Tabs and arenas change the choice only in memory, and this writes it out.
    Profile::Instance().Save();
    ZRPanel::Hide();
}

// ---- Battle mode

void BattleSettingsPanel::ForceSelectBattleMode(BattleMode mode) {
    // A mode without a tab is ignored, and the current tab stays selected.
    const auto* const pair = _battleModeTabs.Find([mode](const auto& entry) { return entry.first == mode; });
    if (pair) pair->second->Toggle(true);
}

void BattleSettingsPanel::OnBattleModeToggled(const BX::Core::Engine::UI::TabBehaviour& tab) {
    const bool isRaid = _raidTab.Get() == &tab;
    _battleCommonElements->SetActive(!isRaid);
    // A raid sets only this flag. `SelectedBattleMode` keeps the last mode with arenas.
    Choice().SelectedRaidMode = isRaid;
    if (isRaid) return UpdateFindBattleView();
    const auto* const pair = _battleModeTabs.Find([&](const auto& entry) { return entry.second.Get() == &tab; });
    const BattleMode mode = pair ? pair->first : BattleMode::RealtimeMultiplayer;
    Choice().SelectedBattleMode = mode;
    if (HasGroup()) {
        // The leader sends a mode only if it differs from the group's. Selecting the group's own
        // mode, as `OnInit` does, therefore neither sends a command nor cancels a search.
        if (IsMultiplayer(mode) && IsAdmin() && mode != PlayerSession().BattleGroup.BattleMode) ChangeGroupMode();
        _arenaSelector->UpdateBattleMode(mode);
    } else {
        _arenaSelector->UpdateBattleMode(mode);
        // An arena selected under the previous mode must not carry over. In a group the selection
        // is left alone here, since it shows the group's state.
        _arenaSelector->DiscardSelection(/*focus*/ true);
    }
    UpdateLock();
    UpdateFindBattleView();
}

void BattleSettingsPanel::OnLockedTabClicked(const BX::Core::Engine::UI::TabBehaviour& tab) {
    _lockReasonDummy->SetActive(true);
    if (_raidTab.Get() == &tab)
        return _lockReason->SetText(
            StringExt::SetMessageArgs(StringExt::Translate("lbl_raids_only_later"),
                                      GetRequiredTaskText(Rules().RequiredTutorialPackageIDForRaid)));
    const auto& noviceBattles = BalanceManager::Instance().LastNoviceLeague->Value;
    // Follows the two cases of `UpdateTabLocks`: members are bound to the leader's mode, and
    // everybody else is kept out only as a novice.
    const char* const reason = HasGroup() && !IsAdmin() ? "lbl_leader_chooses_mode" : "lbl_opens_with_first_league";
    _lockReason->SetText(
        StringExt::SetMessageArgs(StringExt::Translate(reason), noviceBattles.MaxCount - TotalBattles()));
}

/// Changing the group's mode cancels the search of all members.
void BattleSettingsPanel::ChangeGroupMode() {
    if (CallIfRegistered(&IBattleSearch::IsAnyControllerInProcess))
        CallIfRegistered(&IBattleSearch::LeaveAnyBattleQueue);
    // Sends the mode from the storage, so `OnBattleModeToggled` must have stored the new one
    // before calling this.
    PlayerActions::SendCmdChangeArenaTypeBattleGroup(Choice());
    _arenaSelector->DiscardSelection(/*focus*/ true);
}

void BattleSettingsPanel::OnGroupSettingsChanged() {
    // The leader's panel already shows the change, since it was made there.
    if (IsAdmin()) return;
    ForceSelectBattleMode(PlayerSession().BattleGroup.BattleMode);
    UpdateBattleGroup(/*focus*/ true);
}

// ---- Group and locks

void BattleSettingsPanel::UpdateBattleGroup(bool focus) {
    // Has to be first, because it may switch to another tab and so change the mode that
    // `UpdateLock` reads.
    UpdateTabLocks();
    if (HasGroup()) SelectGroupArena(focus);
    UpdateLock();
    UpdateFindBattleView();
}

void BattleSettingsPanel::UpdateTabLocks() {
    if (HasGroup() && !IsAdmin()) {
        // Members can open only the tab of the group's mode. If the leader has chosen `Rating`,
        // the rated tab is open and the others are locked. Training stays locked for them in any
        // case.
        for (const auto& [mode, tab] : _battleModeTabs)
            tab->Lock(mode == BattleMode::Training || mode != PlayerSession().BattleGroup.BattleMode);
        return;
    }
    const bool isNovice = ArenaSelectorUtils::IsNovice();
    for (const auto& [mode, tab] : _battleModeTabs) tab->Lock(isNovice && mode != BattleMode::RealtimeMultiplayer);
    const BattleMode chosen = Choice().SelectedBattleMode;
    // Moves a novice away from a tab that has just been locked. The toggle stores
    // `RealtimeMultiplayer`, so the next call finds nothing left to switch.
    if (isNovice && (chosen == BattleMode::Rating || chosen == BattleMode::WeeklyMod))
        ForceSelectBattleMode(BattleMode::RealtimeMultiplayer);
}

/// Shows the group's arena as selected while the leader or the local player is ready. Players who are ready can cancel
/// on its card, even after the leader has cancelled.
void BattleSettingsPanel::SelectGroupArena(bool focus) {
    const auto& group = PlayerSession().BattleGroup;
    const auto isReady = [&](int32_t player) { return PlayerSession().IsPlayerReadyForBattleInBattleGroup(player); };
    // With no arenas, or with neither the leader nor the local player ready, the selection is
    // cleared. One arena selects its own card, and several select the random one.
    if (group.ArenaTypes.empty() || (!isReady(group.AdminPlayerID) && !isReady(PlayerSession().AccountID)))
        _arenaSelector->DiscardSelection(focus);
    else if (group.ArenaTypes.Count() == 1)
        _arenaSelector->ForceSelection(group.ArenaTypes[0], focus);
    else
        _arenaSelector->ForceRandomSelection(focus);
}

// Each call sets or clears a single reason without touching the others, and an arena is open only
// when no reason is left. Every reason must therefore be updated both ways, or an old one would
// remain.
void BattleSettingsPanel::UpdateLock() {
    using enum ArenaLockReason;
    const bool isInGroup = HasGroup(), isAdmin = IsAdmin();
    // Counts members who are online, so a leader whose group is offline is treated like a single
    // player.
    const int32_t playerCount = PlayerActions::OnlineGroupSize();
    _arenaSelector->UpdateLock(MultiPlayerManager::Instance().BattleSearch().Queue.IsPenaltyActive(), PenaltyIsActive);
    _arenaSelector->UpdateRatedBattleGroupLock(playerCount > 1);
    _arenaSelector->UpdateLock(isInGroup && !isAdmin, NotPartyLeader);
    _arenaSelector->UpdateCurrentLock(/*isLocked*/ false, NotPartyLeader); // members can join the leader's choice
    // A leader can't take other online members into a mode that isn't for several players.
    _arenaSelector->UpdateLock(playerCount > 1 && isAdmin && !IsMultiplayer(Choice().SelectedBattleMode),
                               InvalidBattleMode);
    if (isAdmin)
        _arenaSelector->UpdateLockByPartyMembersCount(playerCount);
    else
        _arenaSelector->UpdateLock(/*isLocked*/ false, InvalidPartyMembersCount);
    _arenaSelector->UpdateTutorialArrow();
}

void BattleSettingsPanel::UpdateFindBattleView() {
    const BattleMode mode = Choice().SelectedBattleMode;
    if (mode == BattleMode::Rating) _ratingBattleWarningDummy->SetActive(ArenaSelectorUtils::IsNovice());
    // Unlike the lock for `InvalidBattleMode`, this warning doesn't depend on being the leader.
    _trainingBattleWarningDummy->SetActive(PlayerActions::OnlineGroupSize() > 1 && !IsMultiplayer(mode));
}

// ---- Starting the battle

void BattleSettingsPanel::OnArenaSelectionConfirmed(const BXList<ArenaType>& arenas) {
    // Stored first, because both the command to the group and `StartBattle` read the arenas from
    // the storage.
    Choice().SetSelectedArenaTypes(arenas);
    if (IsAdmin() && IsMultiplayer(Choice().SelectedBattleMode)) {
        PlayerActions::SendCmdChangeArenaTypeBattleGroup(Choice());
        UpdateBattleGroup(/*focus*/ false);
    }
    StartBattle();
    // A player without a group is done here. In a group the others may still have to get ready, so
    // the panel stays.
    if (!HasGroup()) OnCloseButtonClick();
}

void BattleSettingsPanel::StartBattle() {
    if (!Village().Arsenal().IsDrakkarReady())
        return UIMessageBoard::Instance().ShowMessage(UIMessageBoardType::NoCharactersForStartBattle);
    CallIfRegistered(&ZR_Client::IClientWorkflow::StartBattle, Choice().SelectedArenaTypes(),
                     Choice().SelectedBattleMode,
                     m_hasRaids ? std::optional(_raidSettingsView->CurrentRaidProgressId()) : std::nullopt);
    UpdateFindBattleView();
}

// ---- Buttons

/// This button on the raid tab doesn't start a battle. It switches to a tab with arenas.
void BattleSettingsPanel::OnBattleButtonClick() {
    // The toggle also clears `SelectedRaidMode` through `OnBattleModeToggled`, so the panel won't
    // open on the raid tab next time.
    ForceSelectBattleMode(HasGroup() ? PlayerSession().BattleGroup.BattleMode : BattleMode::RealtimeMultiplayer);
}
void BattleSettingsPanel::OnCloseButtonClick() {
    if (auto* const screens = SubpanelsContainer::Current()) screens->HidePanel();
}
void BattleSettingsPanel::OnServerSelectButtonClick() { SubpanelsContainer::Open(PanelType::RegionSelectionPanel); }
