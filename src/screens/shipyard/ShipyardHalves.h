#pragma once

#include "screens/shared/halves/Halves.h"
#include "screens/shared/items/Wearables.h"
#include "screens/shared/prices/UpgradeBuildingBehaviour.h"
#include "screens/shipyard/DrakkarInfo.h"
#include "ui/bars/UIProgressBarBehaviour.h"
#include "ui/context/ContextMenuOpener.h"
#include "ui/toggles/UITabBehaviour.h"

/// What the player has: his ship, and his figureheads. Each tab has its store in the other half.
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

    engine::Handle<UITabGroupBehaviour> m_tabGroup; // as ShipyardPanelState, without the first one
    engine::Handle<DrakkarInfoBehaviour> m_drakkarInfo;
    engine::Handle<WearablesList> m_heads;

    ShipyardPanelState m_currentTabState{};
};

/// All figureheads, those for the smallest ships first.
class ShipyardHeadsStoreSubpanel final : public VillageBuildingSubpanel {
public:
    void OnInit() override;
    void ResetSelection() override { m_heads->ResetSelection(); }
    RECORD(ShipyardHeadsStoreSubpanel)

private:
    void Refresh() const;

    engine::Handle<WearablesList> m_heads;
};

/// The next level of the ship. While it is built, that can be done sooner.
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
