#pragma once

#include "client/presentation/village/VillageBuildingsRenderer.h"
#include "screens/shared/BuildingPanel.h"
#include "screens/shared/subpanels/Subpanels.h"

/// The shipyard, where players upgrade the ship and change its figurehead.
class ShipyardPanel final : public BuildingPanel {
public:
    // Called by the template's buttons.

    void OnDrakkarButtonClick() { ShowSuppliesPanel(ShipyardPanelState::Drakkar); }
    void OnHeadsButtonClick() { ShowSuppliesPanel(ShipyardPanelState::Heads); }
    RECORD(ShipyardPanel)

private:
    /// Shows the player's ship or figureheads, next to the store for them.
    static void ShowSuppliesPanel(ShipyardPanelState state);
};

/// On board the ship, with a sign ("bubble") for the ship, its figurehead and its crew.
class DrakkarPanel final : public BuildingPanel, public IInteriorListener {
public:
    void OnInit() override;
    void OnDeInit() override;

    VillageBuildingType InteriorBuilding() const override { return VillageBuildingType::Drakkar; }
    void OnInteriorShown(VillageBuildingInteriorRenderer& interior) override;
    void OnInteriorHide(VillageBuildingInteriorRenderer& interior) override;
    RECORD(DrakkarPanel)

private:
    BXList<engine::Handle<UIBehaviourBase>> _bubbleBehaviours; // the visible bubbles
};
