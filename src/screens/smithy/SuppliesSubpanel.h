#pragma once

#include "screens/shared/items/MaterialBehaviour.h"
#include "screens/shared/subpanels/VillageSubpanels.h"

namespace ZR_Client::UI::Village {

class EquipmentCraftSubpanel;

/// The player's materials, shown next to the forge. The player selects the main material for the recipe here.
class SuppliesSubpanel final : public VillageBuildingSubpanel, public IMaterialSuppliesPanel {
public:
    void OnInit() override {
        m_materials = GetObject().GetAllInChildren<MaterialBehaviour>(engine::Inactive::Included);
    }
    void Show() override;
    void ResetSelection() override;

    /// Marks the materials of this type. Despite the name, there are no tabs.
    void SetMaterialsTab(ZR_Core::MaterialType type);
    void OnMaterialClick(MaterialBehaviour& material) override;
    void OnMaterialApplied(MaterialBehaviour& material) override;
    /// Uses the selected material for the recipe, if any.
    void ApplyChosen();
    bool IsNeighbourExists() const override { return bool(GetCraftSubpanel()); }

    void OnBuyClick() { Container()->OpenTrader(KnorrPanelState::Materials); }
    RECORD(SuppliesSubpanel)

private:
    void OnOtherSubpanelShown(Subpanel& other) override;
    /// Returns null if the other half of the screen doesn't show the forge.
    engine::Handle<EquipmentCraftSubpanel> GetCraftSubpanel() const;
    void ResetMaterials() const;

    engine::Handle<engine::SceneObject> m_buyMaterialsHintBubble;
    BXList<engine::Handle<MaterialBehaviour>> m_materials;
};

}
