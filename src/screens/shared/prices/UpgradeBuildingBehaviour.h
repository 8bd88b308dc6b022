#pragma once

#include "client/village/actions/BuildingActions.h"
#include "screens/shared/BuildingPanel.h"
#include "screens/shared/ItemSelector.h"
#include "screens/shared/Timers.h"
#include "screens/shared/prices/Prices.h"

/// Offers the next level of a building. During an upgrade, shows the remaining time and lets the player finish it for
/// gold or cancel it. Asks for confirmation each time.
///
/// On a building's screens, it shows that building. In the village's header, SetOwner selects the building.
class UpgradeBuildingBehaviour : public UIBehaviourBase {
public:
    void OnInit() override;
    void OnDeInit() override { SubscribeToPanel(nullptr); }
    void Tick() override;

    /// Shows nothing if `panel` is null or doesn't want the upgrade in the header.
    void SetOwner(::BuildingPanel* panel);
    const engine::Handle<::TaskArrow>& TaskArrow() const noexcept { return m_taskArrow; }

    // Called by the template's buttons.

    void OnUpgradeButtonClick();
    void OnFinishUpgradeButtonClick();
    void OnCancelUpgradeButtonClick();
    RECORD(UpgradeBuildingBehaviour)

private:
    void SubscribeToPanel(const engine::Handle<IBuildingPanel>& panel);
    /// Returns the ship instead of the shipyard, because the shipyard upgrades the ship.
    VillageBuilding& Building() const;
    void Refresh();
    void UpdateTimeToUpgrade();

    void OnBuildingChanged(IBuildingPanel&) { Refresh(); }
    void OnUpgradeStarted(VillageBuilding&) { OnUpgradeChanged(); }
    void OnUpgradeFinished(VillageBuilding&, bool) { OnUpgradeChanged(); }
    void OnUpgradeChanged();
    void OnVIPPointsChanged(int32_t) { UpdateTimeToUpgrade(); }

    /// Returns a handler that hides the board, then calls `action` if this object still exists.
    Handler<> HideBoardAndRun(void (UpgradeBuildingBehaviour::*action)());
    void FinishNow() { PlayerActions::FinishUpgradeProcessInstantly(*m_building); }
    void Cancel() { PlayerActions::CancelBuildingUpgrade(*m_building); }

    // At most one is shown. The last one says that the building has reached its highest level.
    engine::Handle<engine::SceneObject> m_startUpgradeBlock, m_alreadyUpgradingBlock, m_comingSoonBlock;
    engine::Handle<ZRText> m_upgradeLabel, m_timeToUpgrade;
    engine::Handle<PriceBehaviour> m_ordinaryCost, m_upgradeCost; // for the next level; for finishing immediately
    engine::Handle<VillageTimerBehaviour> m_upgradingTimer;
    engine::Handle<::TaskArrow> m_taskArrow;

    engine::Handle<IBuildingPanel> m_panel;
    base::Ptr<VillageBuilding> m_building; // the building that was shown last
    bool m_isBlocked = false;              // the button is grey, and only says why
    int32_t m_shownCost = 0;               // the displayed price for finishing the upgrade now
    base::DateTime m_finishTime;
    Subscriptions m_panelSubscriptions, m_buildingSubscriptions;
};
