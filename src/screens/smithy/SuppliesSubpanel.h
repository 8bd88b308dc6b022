#pragma once

#include "screens/shared/halves/VillageSubpanels.h"
#include "screens/shared/items/MaterialBehaviour.h"

namespace ZR_Client::UI::Village {

class EquipmentCraftSubpanel;

/// All materials that the player has, beside the forge. He gives it one of those that fit.
class SuppliesSubpanel final : public VillageBuildingSubpanel, public IMaterialSuppliesPanel {
public:
    void OnInit() override { m_materials = GetObject().GetAllBelow<MaterialBehaviour>(engine::Inactive::Included); }
    void Show() override;
    void ResetSelection() override;

    /// Marks those.
    void SetMaterialsTab(ZR_Core::MaterialType type);
    void OnMaterialClick(MaterialBehaviour& material) override;
    void OnMaterialApplied(MaterialBehaviour& material) override;
    /// Takes the material that the player has chosen, if there is one.
    void ApplyChosen();
    bool IsNeighbourExists() const override { return bool(Craft()); }

    void OnBuyClick() { Container()->OpenTrader(KnorrPanelState::Materials); }
    RECORD(SuppliesSubpanel)

private:
    void OnOtherSubpanelShown(Subpanel& other) override;
    /// None while another half lies beside this one.
    engine::Handle<EquipmentCraftSubpanel> Craft() const;
    void ResetMaterials() const;

    engine::Handle<engine::SceneObject> m_buyMaterialsHintBubble;
    BXList<engine::Handle<MaterialBehaviour>> m_materials;
};

}
