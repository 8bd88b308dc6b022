#include "screens/queue/BattleSettingsPanel.h"

#include "app/profile/Profile.h"
#include "base/Describe.h"
#include "client/connection/MultiPlayerManager.h"
#include "client/lobby/BattleSearch.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/VillageSessionClient.h"
#include "client/workflow/IClientWorkflow.h"
#include "game/balance/BalanceManager.h"
#include "protocol/metagame/SocialHandlers.h"
#include "screens/queue/ArenaSelectorUtils.h"
#include "screens/shared/SubpanelsContainer.h"
#include "ui/boards/UIMessageBoard.h"
#include "village/heroes/Arsenal.h"

using namespace ZR_MultiplayerCore;
using Screen = BattleSettingsPanel;
using ZR::MetagameService::IsMultiplayer;
using ZR_Core::Managers::BalanceManager;

DESCRIBE(BattleTypeDummy, _type, _dummy, _isCanPlayerChoose)
DESCRIBE(BattleSettingsPanel, Base<ZRPanel>, _normalTab, _raidTab, _weeklyTab, _ratedTab, _trainingTab,
         _raidSettingsView, _weeklySettingsView, _arenaSelector, _battleCommonElements, _ratingBattleWarningDummy,
         _trainingBattleWarningDummy, _serverSelectionDummy, OPERATION(OnCloseButtonClick),
         OPERATION(OnServerSelectButtonClick))

static VillageSessionClient& Village() { return *VillageSessionClient::Current(); }
static bool IsInGroup() { return Village().VillageController->IsInBattleGroup(); }
static bool IsAdmin() { return Village().IsGroupAdmin(); }
static auto& Choice() { return Profile::Instance().SelectedStorage; }

// ---- Life

void Screen::OnInit() {
    for (const Tab& tab : Tabs()) tab->Init();
    _battleModeTabs = {{BattleMode::RealtimeMultiplayer, _normalTab},
                       {BattleMode::Rating, _ratedTab},
                       {BattleMode::WeeklyMod, _weeklyTab},
                       {BattleMode::Training, _trainingTab}};
    m_hasRaids = Village().VillageController->IsRaidAvalible();
    _raidTab->Lock(!m_hasRaids);
    _serverSelectionDummy->SetActive(BalanceManager::Instance().CanSelectRegions(
        Village().VillageController->PlayerStatisticDesc.GetStatisticValue(StatisticsActionType::TotalBattles)));
    UpdateFindBattleView();
    Follow();
    FollowGroup();
    if (m_hasRaids) _raidSettingsView->Init();
    _weeklySettingsView->Init();
    if (IsInGroup())
        ForceSelectBattleMode(Village().BattleGroup.BattleMode);
    else if (Choice().SelectedRaidMode && m_hasRaids)
        ForceSelectRaid();
    else
        ForceSelectBattleMode(Choice().SelectedBattleMode);
    UpdateBattleGroup(true);
}

void Screen::OnDeInit() {
    if (m_hasRaids) _raidSettingsView->DeInit();
    _weeklySettingsView->DeInit();
    for (const Tab& tab : Tabs()) tab->DeInit();
    _battleModeTabs.Clear();
}

void Screen::Follow() {
    const auto follow = [this](auto& event, auto handler) { m_subscriptions.Add(event, std::move(handler)); };
    const auto updateWarnings = [this](const auto&...) { UpdateFindBattleView(); };
    auto& servers = MultiPlayerManager::Instance();
    follow(_arenaSelector->EventOnSelectionConfirmed, Method<&Screen::OnArenaSelectionConfirmed>(this));
    for (const Tab& tab : Tabs()) follow(tab->EventToggledOn, Method<&Screen::OnBattleModeToggled>(this));
    follow(servers.EventFindHostControllerDestroyed, updateWarnings);
    follow(servers.EventFailedFindBattleHost, updateWarnings);
    follow(servers.EventLeaveBattleQueue, updateWarnings);
    follow(servers.BattleSearch().Queue.EventPenaltyStateChanged, [this] { UpdateBattleGroup(false); });
}

void Screen::FollowGroup() {
    const auto update = [this](auto& event, bool focus) {
        m_subscriptions.Add(event, [this, focus](const auto&...) { UpdateBattleGroup(focus); });
    };
    update(CmdCreateBattleGroupAnswer::EventExecute, true);
    update(CmdAcceptInviteInGroupAnswer::EventExecute, false);
    update(CmdLeaveBattleGroupAnswer::EventExecute, true);
    update(Village().EventChangeAdminBattleGroup, false);
    m_subscriptions.Add(Village().EventChangeBattleGroupReadyState,
                        [this](const auto&) { UpdateBattleGroup(!IsAdmin()); });
    m_subscriptions.Add(Village().EventChangeBattleGroupSettings, [this](const auto&) { OnGroupSettingsChanged(); });
}

void Screen::Show() {
    ZRPanel::Show();
    m_shown.Add(CmdBattleGroupReadyForBattle::EventExecute,
                [](const auto&) { SubpanelsContainer::Current()->HidePanel(); });
}

void Screen::ShowFinish() {
    ZRPanel::ShowFinish();
    _arenaSelector->OnShow();
}

void Screen::Hide() {
    m_shown.Clear();
    Profile::Instance().Save();
    ZRPanel::Hide();
}

// ---- The mode

void Screen::ForceSelectBattleMode(BattleMode mode) {
    const auto* const pair = _battleModeTabs.Find([mode](const auto& known) { return known.first == mode; });
    if (pair) pair->second->Toggle(true);
}

void Screen::OnBattleModeToggled(const BX::Core::Engine::UI::TabBehaviour& tab) {
    const bool isRaid = _raidTab.Get() == &tab;
    _battleCommonElements->SetActive(!isRaid);
    Choice().SelectedRaidMode = isRaid;
    if (isRaid) return UpdateFindBattleView();
    const auto* const pair = _battleModeTabs.Find([&](const auto& known) { return known.second.Get() == &tab; });
    const BattleMode mode = pair ? pair->first : BattleMode::RealtimeMultiplayer;
    Choice().SelectedBattleMode = mode;
    if (IsInGroup()) {
        if (IsMultiplayer(mode) && IsAdmin() && mode != Village().BattleGroup.BattleMode) ChangeGroupMode(mode);
        _arenaSelector->UpdateBattleMode(mode);
    } else {
        _arenaSelector->UpdateBattleMode(mode);
        _arenaSelector->DiscardSelection(true);
    }
    UpdateLock();
    UpdateFindBattleView();
}

/// For all its members, who don't search any more.
void Screen::ChangeGroupMode(BattleMode mode) {
    if (Ask(&IBattleSearch::IsAnyControllerInProcess)) Ask(&IBattleSearch::LeaveAnyBattleQueue);
    Village().SendCmdChangeArenaTypeBattleGroup(Choice());
    Village().ChangeBattleGroupSettings(Choice().SelectedArenaTypes(), mode);
    _arenaSelector->DiscardSelection(true);
}

void Screen::OnGroupSettingsChanged() {
    if (IsAdmin()) return;
    ForceSelectBattleMode(Village().BattleGroup.BattleMode);
    UpdateBattleGroup(true);
}

// ---- Locks

void Screen::UpdateBattleGroup(bool focus) {
    UpdateTabLocks();
    if (IsInGroup()) SelectAsGroup(focus);
    UpdateLock();
}

void Screen::UpdateTabLocks() {
    if (IsInGroup() && !IsAdmin()) {
        for (const auto& [mode, tab] : _battleModeTabs)
            tab->Lock(mode == BattleMode::Training || mode != Village().BattleGroup.BattleMode);
        return;
    }
    const bool isNovice = ArenaSelectorUtils::IsNovice();
    for (const auto& [mode, tab] : _battleModeTabs) tab->Lock(isNovice && mode != BattleMode::RealtimeMultiplayer);
    const BattleMode chosen = Choice().SelectedBattleMode;
    if (isNovice && (chosen == BattleMode::Rating || chosen == BattleMode::WeeklyMod))
        ForceSelectBattleMode(BattleMode::RealtimeMultiplayer);
}

/// What its leader has chosen, once he is ready.
void Screen::SelectAsGroup(bool focus) {
    const auto& group = Village().BattleGroup;
    const auto* const leader = group.Players.Find(group.AdminPlayerID);
    if (group.ArenaTypes.empty() || !leader || !leader->ReadyForBattle)
        _arenaSelector->DiscardSelection(focus);
    else if (group.ArenaTypes.Count() == 1)
        _arenaSelector->ForceSelection(group.ArenaTypes[0], focus);
    else
        _arenaSelector->ForceRandomSelection(focus);
}

void Screen::UpdateLock() {
    using enum ArenaLockReason;
    const bool isInGroup = IsInGroup(), isAdmin = IsAdmin();
    const int32_t playerCount = isInGroup ? Village().BattleGroup.Players.Count() : 0;
    _arenaSelector->UpdateLock(MultiPlayerManager::Instance().BattleSearch().Queue.IsPenaltyActive(), PenaltyIsActive);
    _arenaSelector->UpdateRatedBattleGroupLock(playerCount > 1);
    _arenaSelector->UpdateLock(isInGroup && !isAdmin, NotPartyLeader);
    _arenaSelector->UpdateCurrentLock(false, NotPartyLeader);
    _arenaSelector->UpdateLock(isAdmin && !IsMultiplayer(Choice().SelectedBattleMode), InvalidBattleMode);
    if (isAdmin)
        _arenaSelector->UpdateLockByPartyMembersCount(playerCount);
    else
        _arenaSelector->UpdateLock(false, InvalidPartyMembersCount);
}

void Screen::UpdateFindBattleView() {
    const BattleMode mode = Choice().SelectedBattleMode;
    if (mode == BattleMode::Rating) _ratingBattleWarningDummy->SetActive(ArenaSelectorUtils::IsNovice());
    _trainingBattleWarningDummy->SetActive(IsInGroup() && !IsMultiplayer(mode));
}

// ---- Into the battle

void Screen::OnArenaSelectionConfirmed(const BXList<ArenaType>& arenas) {
    Choice().SetSelectedArenaTypes(arenas);
    if (IsAdmin()) {
        Village().SendCmdChangeArenaTypeBattleGroup(Choice());
        Village().ChangeBattleGroupSettings(arenas, Choice().SelectedBattleMode);
        UpdateBattleGroup(false);
    }
    StartBattle();
    if (!IsInGroup()) OnCloseButtonClick();
}

void Screen::StartBattle() {
    if (Village().VillageController->Arsenal().DrakkarCharactersCount() <
        BalanceManager::Instance().GeneralSettings->MinCharactersCountToFire)
        return UIMessageBoard::Instance().ShowMessage(UIMessageBoardType::NoCharactersForStartBattle);
    Ask(&ZR_Client::IClientWorkflow::StartBattle, Choice().SelectedArenaTypes(), Choice().SelectedBattleMode,
        m_hasRaids ? std::optional(_raidSettingsView->CurrentRaidProgressId()) : std::nullopt);
    UpdateFindBattleView();
}

// ---- Buttons

void Screen::OnCloseButtonClick() { SubpanelsContainer::Current()->HidePanel(); }
void Screen::OnServerSelectButtonClick() { SubpanelsContainer::Current()->ShowPanel(PanelType::RegionSelectionPanel); }
