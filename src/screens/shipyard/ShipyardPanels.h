#pragma once

#include "client/presentation/village/VillageBuildingsRenderer.h"
#include "screens/shared/BuildingPanel.h"
#include "screens/shared/halves/Halves.h"

/// Where the ship is built, and gets its figurehead.
class ShipyardPanel final : public BuildingPanel {
public:
    // What the template's buttons do.

    void OnDrakkarButtonClick() { ShowSuppliesPanel(ShipyardPanelState::Drakkar); }
    void OnHeadsButtonClick() { ShowSuppliesPanel(ShipyardPanelState::Heads); }
    RECORD(ShipyardPanel)

private:
    static void ShowSuppliesPanel(ShipyardPanelState state);
};

/// On board. Signs beside the ship tell of it, its head and its crew.
class DrakkarPanel final : public BuildingPanel, public IInteriorListener {
public:
    void OnInit() override;
    void OnDeInit() override;

    VillageBuildingType InteriorBuilding() const override { return VillageBuildingType::Drakkar; }
    void OnInteriorShown(VillageBuildingInteriorRenderer& interior) override;
    void OnInteriorHide(VillageBuildingInteriorRenderer& interior) override;
    RECORD(DrakkarPanel)

private:
    BXList<engine::Handle<UIBehaviourBase>> _bubbleBehaviours; // that are shown
};
