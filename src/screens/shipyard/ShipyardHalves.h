#pragma once

#include "screens/shared/items/Wearables.h"
#include "screens/shared/prices/UpgradeBuildingBehaviour.h"
#include "screens/shared/subpanels/Subpanels.h"
#include "screens/shipyard/DrakkarInfo.h"
#include "ui/bars/UIProgressBarBehaviour.h"
#include "ui/context/ContextMenuOpener.h"
#include "ui/toggles/UITabBehaviour.h"

/// The player's ship and figureheads. Each tab opens its store in the other half of the screen.
class ShipyardSuppliesSubpanel final : public VillageBuildingSubpanel, public IShipyardSuppliesSubpanel {
public:
    void OnInit() override;
    void ResetSelection() override { m_heads->ResetSelection(); }
    void SetCurrentTabState(ShipyardPanelState state) override;
    ShipyardPanelState CurrentTabState() const noexcept { return m_currentTabState; }
    RECORD(ShipyardSuppliesSubpanel)

private:
    void Refresh() const;
    void OnTabChanged(int32_t index);
    void ShowStore() const;

    engine::Handle<UITabGroupBehaviour> m_tabGroup; // as in ShipyardPanelState, without Undefined
    engine::Handle<DrakkarInfoBehaviour> m_drakkarInfo;
    engine::Handle<WearablesList> m_heads;

    ShipyardPanelState m_currentTabState{};
};

/// The store for figureheads. Those for the smallest ships come first.
class ShipyardHeadsStoreSubpanel final : public VillageBuildingSubpanel {
public:
    void OnInit() override;
    void ResetSelection() override { m_heads->ResetSelection(); }
    RECORD(ShipyardHeadsStoreSubpanel)

private:
    void Refresh() const;

    engine::Handle<WearablesList> m_heads;
};

/// Offers the next level of the ship. During an upgrade, offers to speed it up.
class ShipyardDrakkarStoreSubpanel final : public VillageBuildingSubpanel {
public:
    void OnInit() override;
    void Show() override;
    void OnTick() override;
    RECORD(ShipyardDrakkarStoreSubpanel)

private:
    void Refresh();
    BXList<ContextButtonSettings> GetSpeedUps() const;

    engine::Handle<DrakkarInfoBehaviour> m_drakkarInfo;
    engine::Handle<UpgradeBuildingBehaviour> m_upgrade;
    engine::Handle<engine::SceneObject> m_alreadyUpgradingBlock;
    engine::Handle<UIProgressBarBehaviour> m_progressBar;
    engine::Handle<ContextMenuOpener> m_contextMenuOpener;
};
