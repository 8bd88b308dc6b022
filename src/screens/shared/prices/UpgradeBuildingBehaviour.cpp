/*
 * Shows the upgrade of a panel's building in at most one of three blocks: start, running or coming
 * soon. SubscribeToPanel connects it to a panel, Refresh chooses the block and follows the
 * building's events, and Tick keeps the timer, the price of finishing at once and the grey state
 * up to date. The buttons open boards, and the callbacks of these check that this object and its
 * building are still there before they act.
 */
#include "screens/shared/prices/UpgradeBuildingBehaviour.h"

#include "app/texts/StringExt.h"
#include "app/texts/StringUtils.h"
#include "base/Describe.h"
#include "client/village/MissingMoney.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/actions/BuildingActions.h"
#include "game/balance/BalanceManager.h"
#include "screens/shared/prices/BuildingLevels.h"
#include "screens/shared/prices/Purchase.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/touch/Locks.h"
#include "village/buildings/SmallBuildings.h"
#include "village/buildings/UpgradeProcess.h"
#include "village/buildings/VillageBuildingsController.h"

DESCRIBE(UpgradeBuildingBehaviour, Base<UIBehaviourBase>, m_startUpgradeBlock, m_alreadyUpgradingBlock,
         m_comingSoonBlock, m_upgradeLabel, m_timeToUpgrade, m_ordinaryCost, m_upgradeCost, m_upgradingTimer,
         m_taskArrow, OPERATION(OnUpgradeButtonClick), OPERATION(OnFinishUpgradeButtonClick),
         OPERATION(OnCancelUpgradeButtonClick))

/// Returns the board that confirms the upgrade. Not every building has one.
static std::optional<UIMessageBoardType> FindConfirmationBoard(VillageBuildingType type) {
    // The board is found by its name: for Drakkar, the text is "StartUpgradeBuildingDrakkar".
    // Renaming a value in only one of the two enums makes the board disappear without a compiler
    // error, and the building then counts as one without levels.
    return base::TryParseEnum<UIMessageBoardType>("StartUpgradeBuilding" + base::EnumText(type));
}

bool HasLevels(VillageBuildingType type) {
    // Both parts are needed: OnUpgradeButtonClick dereferences the board without a check and
    // relies on FindNextLevel having asked here.
    return FindConfirmationBoard(type) && Balance().VillageBuildingUpgrades.ContainsKey(type);
}

/// Returns null if the building has reached its highest level, or if it has no levels.
static auto FindNextLevel(const VillageBuilding& building) {
    const auto next = Balance().GetBuildingUpgradeDesc(building.BuildingType(), building.Level());
    return HasLevels(building.BuildingType()) ? next : nullptr;
}

static std::string GetUpgradeTime(const ZR_Core::BuildingUpgradeDesc& level) {
    const auto status = Balance().GetVIPStatusDescByVIPPoints(Village().VIPPoints());
    const auto time = base::TimeSpan::FromSeconds(status->BuildingUpgradeTime(level.UpgradeTime));
    return ZR_Client::Utils::StringUtils::Duration(time);
}

static std::optional<Cost> NextLevelCost(const VillageBuilding& building) {
    // A running upgrade has no price, so if one starts while the board is open, Purchase stops
    // without paying.
    const auto next = building.IsUpgrading() ? nullptr : FindNextLevel(building);
    if (!next) return {};
    return Cost{next->CostResourceType, next->Cost};
}

/// True while the smithy forges something.
static bool IsBlockedByProduction(const VillageBuilding& building) {
    return building.FindUpgradeObstacle() == VillageBuilding::UpgradeObstacle::ProductionRunning;
}

// ---- Building

void UpgradeBuildingBehaviour::OnInit() {
    if (const auto panel = engine::As<IBuildingPanel>(Panel())) SubscribeToPanel(panel);
}

void UpgradeBuildingBehaviour::SetOwner(::BuildingPanel* panel) {
    SubscribeToPanel(engine::Handle<::BuildingPanel>(panel && panel->IsUpgradeHeaderAvailable() ? panel : nullptr));
    GetObject().SetActive(bool(m_panel));
}

void UpgradeBuildingBehaviour::SubscribeToPanel(const engine::Handle<IBuildingPanel>& panel) {
    // Everything tied to the former panel goes first. While m_building is null, Tick does nothing,
    // and the next Refresh subscribes anew even if the building is the same.
    m_panelSubscriptions.Clear();
    m_buildingSubscriptions.Clear();
    m_building = nullptr;
    m_panel = panel;
    if (!panel) return;
    using Self = UpgradeBuildingBehaviour;
    m_panelSubscriptions.Add(panel->EventBuildingChanged, Method<&Self::OnBuildingChanged>(this));
    m_panelSubscriptions.Add(Village().EventVIPPointsChanged, Method<&Self::OnVIPPointsChanged>(this));
}

VillageBuilding& UpgradeBuildingBehaviour::Building() const {
    VillageBuilding& building = *m_panel->Building();
    // At the shipyard it is the ship that gets upgraded, so its level, price and events replace
    // those of the panel's building.
    if (building.BuildingType() == VillageBuildingType::Shipyard) return Village().Drakkar();
    return building;
}

void UpgradeBuildingBehaviour::OnUpgradeChanged() {
    m_taskArrow->HideTaskArrow();
    Refresh();
}

// ---- Content

void UpgradeBuildingBehaviour::Refresh() {
    if (!m_panel || !m_panel->Building()) return;
    VillageBuilding& building = Building();
    // Subscriptions are renewed only when the building differs, and those to the former building
    // are dropped so that its events no longer reach this object.
    if (m_building != &building) {
        m_building = &building;
        m_buildingSubscriptions.Clear();
        using Self = UpgradeBuildingBehaviour;
        m_buildingSubscriptions.Add(building.EventUpgradeStarted, Method<&Self::OnUpgradeStarted>(this));
        m_buildingSubscriptions.Add(building.EventUpgradeFinished, Method<&Self::OnUpgradeFinished>(this));
    }
    const auto next = FindNextLevel(building);
    // The three conditions exclude each other. Both at the highest level and without any levels,
    // `next` is null; HasLevels tells these cases apart, and a building without levels shows no
    // block unless it is upgrading.
    m_startUpgradeBlock->SetActive(!building.IsUpgrading() && next);
    m_alreadyUpgradingBlock->SetActive(building.IsUpgrading());
    m_comingSoonBlock->SetActive(!building.IsUpgrading() && !next && HasLevels(building.BuildingType()));
    if (building.IsUpgrading() || !next) return;
    // Level() is the current level, so a building at level 3 offers level 4.
    m_upgradeLabel->SetText(StringExt::SetMessageArgs(StringExt::Translate("lbl_start_upgrade"), building.Level() + 1));
    m_ordinaryCost->SetInfo(next->Cost, next->CostResourceType, /*useEnoughResourceColor*/ true);
    UpdateTimeToUpgrade();
}

void UpgradeBuildingBehaviour::UpdateTimeToUpgrade() {
    if (const auto next = m_building ? FindNextLevel(*m_building) : nullptr)
        m_timeToUpgrade->SetText(GetUpgradeTime(*next));
}

void UpgradeBuildingBehaviour::Tick() {
    if (!m_building) return;
    const bool isBlocked = IsBlockedByProduction(*m_building);
    // std::exchange stores the new value and returns the old one, so the block is only touched in
    // the tick in which the state changes. The finish time and the cost below are compared in the
    // same way.
    if (std::exchange(m_isBlocked, isBlocked) != isBlocked) SetGrey(*m_startUpgradeBlock, isBlocked);
    if (!m_building->IsUpgrading()) return;
    const UpgradeProcess& upgrade = *m_building->UpgradeProcess();
    if (std::exchange(m_finishTime, upgrade.FinishTime()) != upgrade.FinishTime())
        m_upgradingTimer->SetFinishTime(upgrade.FinishTime());
    const int32_t cost = upgrade.FinishCost();
    if (std::exchange(m_shownCost, cost) != cost)
        m_upgradeCost->SetInfo(cost, ResourceType::Premium, /*useEnoughResourceColor*/ true);
}

// ---- Upgrading

Handler<> UpgradeBuildingBehaviour::HideBoardAndRun(void (UpgradeBuildingBehaviour::*action)()) {
    // If this object has gone or has lost its building by the time of the answer, the click only
    // hides the board.
    return [action, self = engine::Handle(*this)] {
        UIMessageBoard::Instance().HidePanel();
        if (self && self->m_building) (*self.*action)();
    };
}

void UpgradeBuildingBehaviour::OnUpgradeButtonClick() {
    const auto next = FindNextLevel(*m_building);
    if (!next || m_building->IsUpgrading()) return;
    if (IsBlockedByProduction(*m_building))
        return UIMessageBoard::Instance().ShowMessage(UIMessageBoardType::CannotUpgradeSmithyWithActiveProcess);
    const VillageBuildingType type = m_building->BuildingType();
    const engine::Handle self(*this);
    // The arguments are fixed when the board opens, while Cost is read again when the player pays.
    // Buy can use `self` without a check because Pay calls it right after Cost has returned a
    // price, which requires a live object with a building.
    Purchase{.Board = *FindConfirmationBoard(type),
             .Args = {next->CostResourceType, next->Cost, type, m_building->Level() + 1, GetUpgradeTime(*next)},
             .Cost = [self] { return self && self->m_building ? NextLevelCost(*self->m_building) : std::nullopt; },
             .SourceID = base::EnumText(next->BuildingType),
             .Buy = [self] { PlayerActions::BuildingStartUpgrade(*self->m_building); }}
        .Confirm();
}

// ---- Running upgrade. It may have ended by the time the player answers.

void UpgradeBuildingBehaviour::OnFinishUpgradeButtonClick() {
    if (!m_building->IsUpgrading()) return;
    const UpgradeProcess& upgrade = *m_building->UpgradeProcess();
    auto& boards = UIMessageBoard::Instance();
    // The null handler means that nothing resumes once the player has got more gold; they have to
    // click again.
    if (!upgrade.CanBeFinishedInstantly())
        return ShowNotEnoughResourceMessage(ResourceType::Premium,
                                            upgrade.FinishCost() - Village().GetResourceCount(ResourceType::Premium),
                                            base::EnumText(m_building->BuildingType()), nullptr);
    const bool isShip = m_building->BuildingType() == VillageBuildingType::Drakkar;
    boards.ShowMessage(isShip ? UIMessageBoardType::FinishUpgradeDrakkar : UIMessageBoardType::FinishUpgradeBuilding,
                       {.FirstButtonCallback = HideBoardAndRun(&UpgradeBuildingBehaviour::FinishNow),
                        .Args = {ResourceType::Premium, upgrade.FinishCost()}});
}

// The upgrade runs on while the board is open; only the first button leads to Cancel.
void UpgradeBuildingBehaviour::OnCancelUpgradeButtonClick() {
    UIMessageBoard::Instance().ShowMessage(
        UIMessageBoardType::ConfirmCancelUpgrade,
        {.FirstButtonCallback = HideBoardAndRun(&UpgradeBuildingBehaviour::Cancel),
         .Args = {Balance().GeneralSettings->UpgradeCancelReturningResourcesPercent}});
}
