/*
 * Opens the shipyard's supplies on the requested tab, and switches the bubbles on board the ship
 * on and off. DrakkarPanel registers as an interior listener in OnInit and leaves in OnDeInit. In
 * between, it activates the bubbles that it finds in an interior when that is shown, and remembers
 * them so that it can hide the same ones later.
 */
#include "screens/shipyard/ShipyardPanels.h"

#include "base/Describe.h"
#include "client/presentation/village/VillageRenderer.h"
#include "screens/shared/subpanels/VillageSubpanels.h"
#include "screens/shipyard/DrakkarInfo.h"

DESCRIBE(ShipyardPanel, Base<BuildingPanel>, OPERATION(OnDrakkarButtonClick), OPERATION(OnHeadsButtonClick))
DESCRIBE(DrakkarPanel, Base<BuildingPanel>)

void ShipyardPanel::ShowSuppliesPanel(ShipyardPanelState state) {
    VillageSubpanels::Open([state](VillageSubpanels& subpanels) { subpanels.ShowStartShipyard(state); });
}

// ---- Ship

void DrakkarPanel::OnInit() {
    BuildingPanel::OnInit();
    if (const auto village = VillageRenderer::Instance()) village->VillageBuildingsRenderer->AddInteriorListener(*this);
}
void DrakkarPanel::OnDeInit() {
    if (const auto village = VillageRenderer::Instance())
        village->VillageBuildingsRenderer->RemoveInteriorListener(*this);
    BuildingPanel::OnDeInit();
}

void DrakkarPanel::OnInteriorShown(VillageBuildingInteriorRenderer& interior) {
    AddBehaviours(interior.GetObject());
    // Inactive widgets are included because OnInteriorHide deactivates the bubbles. Without them,
    // the bubbles wouldn't be found the next time.
    for (const auto& widget : interior.GetObject().GetAllInChildren<UIBehaviourBase>(engine::Inactive::Included)) {
        if (!engine::As<HeadInfo>(widget) && !engine::As<DrakkarInfo>(widget) && !engine::As<SquadInfo>(widget))
            continue;
        widget->GetObject().SetActive(true);
        _bubbleBehaviours.Add(widget);
    }
}

void DrakkarPanel::OnInteriorHide(VillageBuildingInteriorRenderer& interior) {
    // The list is emptied before the loop, so the next interior starts without old handles.
    for (const auto& widget : std::exchange(_bubbleBehaviours, {})) widget->GetObject().SetActive(false);
    TryRemoveBehavioursImmediate(interior.GetObject());
}
