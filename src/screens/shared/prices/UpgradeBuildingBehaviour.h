#pragma once

#include "client/village/deeds/BuildingDeeds.h"
#include "screens/shared/BuildingPanel.h"
#include "screens/shared/ItemSelector.h"
#include "screens/shared/Timers.h"
#include "screens/shared/prices/Prices.h"

/// Offers the next level of a building, or tells how long it still takes and lets the player end that with gold or give
/// it up. It asks him before each of these.
///
/// On a screen or half of a building it is about that one; elsewhere its owner says which.
class UpgradeBuildingBehaviour : public UIBehaviourBase {
public:
    void OnInit() override;
    void OnDeInit() override { Follow(nullptr); }
    void Tick() override;

    /// Shows nothing for a screen that doesn't want the header to offer it, and without one.
    void SetOwner(::BuildingPanel* panel);
    const engine::Handle<::TaskArrow>& TaskArrow() const noexcept { return m_taskArrow; }

    // What the template's buttons do.

    void OnUpgradeButtonClick();
    void OnFinishUpgradeButtonClick();
    void OnCancelUpgradeButtonClick();
    RECORD(UpgradeBuildingBehaviour)

private:
    void Follow(const engine::Handle<IBuildingPanel>& panel);
    /// The shipyard makes the ship better, not itself.
    VillageBuilding& Building() const;
    void Refresh();
    void UpdateTimeToUpgrade();

    void OnBuildingChanged(IBuildingPanel&) { Refresh(); }
    void OnUpgradeStarted(VillageBuilding&) { OnUpgradeChanged(); }
    void OnUpgradeFinished(VillageBuilding&, bool) { OnUpgradeChanged(); }
    void OnUpgradeChanged();
    void OnVIPPointsChanged(int32_t) { UpdateTimeToUpgrade(); }

    /// Hides it first. Nothing when this has gone meanwhile.
    Handler<> AfterTheBoard(void (UpgradeBuildingBehaviour::*action)());
    void FinishNow() { Deeds::FinishUpgradeProcessInstantly(*m_building); }
    void Cancel() { Deeds::CancelBuildingUpgrade(*m_building); }

    engine::Handle<engine::SceneObject> m_startUpgradeBlock, m_alreadyUpgradingBlock, m_comingSoonBlock;
    engine::Handle<ZRText> m_upgradeLabel, m_timeToUpgrade;
    engine::Handle<PriceBehaviour> m_ordinaryCost, m_upgradeCost; // of the next level; of finishing it now
    engine::Handle<VillageTimerBehaviour> m_upgradingTimer;
    engine::Handle<::TaskArrow> m_taskArrow;

    engine::Handle<IBuildingPanel> m_panel;
    base::Ptr<VillageBuilding> m_building; // that was shown last
    int32_t m_shownCost = 0;               // of finishing now
    base::DateTime m_shownFinish;
    Subscriptions m_panelSubscriptions, m_buildingSubscriptions;
};
