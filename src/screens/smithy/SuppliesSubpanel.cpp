#include "screens/smithy/SuppliesSubpanel.h"

#include "base/Describe.h"
#include "screens/smithy/EquipmentCraftSubpanel.h"

namespace ZR_Client::UI::Village {

DESCRIBE(SuppliesSubpanel, Base<VillageBuildingSubpanel>, m_buyMaterialsHintBubble, OPERATION(OnBuyClick))

engine::Handle<EquipmentCraftSubpanel> SuppliesSubpanel::GetCraftSubpanel() const {
    return engine::As<EquipmentCraftSubpanel>(OtherSubpanel());
}

void SuppliesSubpanel::Show() {
    VillageBuildingSubpanel::Show();
    m_buyMaterialsHintBubble->SetActive(false);
}

/// Greys out all materials that the recipe doesn't need.
void SuppliesSubpanel::OnOtherSubpanelShown(Subpanel& other) {
    VillageBuildingSubpanel::OnOtherSubpanelShown(other);
    const auto craft = GetCraftSubpanel();
    if (!craft || craft->Desc().Materials.empty()) return;
    const auto& needed = craft->Desc().Materials;
    const ZR_Core::MaterialDesc& main = needed[0]; // can have any quality
    // The tutorial finds selectable materials by keys, which materials of different types share. So those of the
    // previous recipe must be disabled first.
    for (const auto& material : m_materials)
        if (material->Type() != main.Type) material->SetSelectableAsMainMaterial(false);
    for (const auto& material : m_materials) {
        material->SetSelectableAsMainMaterial(material->Type() == main.Type);
        material->SetDesaturation(!needed.Exists([&](const ZR_Core::MaterialDesc& one) {
            return one.Type == material->Type() &&
                   (&one == &main || one.Quality == material->Quality() || one.Quality == MaterialQuality::Any);
        }));
    }
}

// ---- Selection. "First selected" is what the player has chosen, and "second selected" is what fits the choice.

void SuppliesSubpanel::ResetMaterials() const {
    for (const auto& material : m_materials) material->ResetSelected();
}

void SuppliesSubpanel::ResetSelection() {
    VillageBuildingSubpanel::ResetSelection();
    ResetMaterials();
    if (const auto craft = GetCraftSubpanel()) craft->MainSlot().ResetSelection();
}

void SuppliesSubpanel::SetMaterialsTab(ZR_Core::MaterialType type) {
    ResetMaterials();
    for (const auto& material : m_materials)
        if (material->Type() == type) material->SetSecondSelected();
}

void SuppliesSubpanel::OnMaterialClick(MaterialBehaviour& material) {
    m_buyMaterialsHintBubble->SetActive(material.Count() == 0);
    const auto craft = GetCraftSubpanel();
    if (!craft || craft->Desc().Materials.empty()) return;
    const ZR_Core::MaterialDesc& main = craft->Desc().Materials[0];
    const bool canApply = material.Type() == main.Type && material.Quality() != main.Quality;
    if (canApply && material.IsFirstSelected()) return OnMaterialApplied(material); // second click
    craft->MainSlot().ResetSelection();
    ResetMaterials();
    material.SetFirstSelected(canApply);
    ReplaceController::Instance().SetObject(material); // a tap on the main slot then puts it there, if it fits
    if (canApply) craft->MainSlot().SetSecondSelected();
}

void SuppliesSubpanel::OnMaterialApplied(MaterialBehaviour& material) {
    if (const auto craft = GetCraftSubpanel()) craft->SetQuality(material.Quality());
}

void SuppliesSubpanel::ApplyChosen() {
    const auto* const chosen = m_materials.Find([](const auto& material) { return material->IsFirstSelected(); });
    if (chosen) OnMaterialApplied(**chosen);
}

}
