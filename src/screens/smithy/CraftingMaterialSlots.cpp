#include "screens/smithy/CraftingMaterialSlots.h"

#include "app/assets/AssetPathProvider.h"
#include "app/texts/StringUtils.h"
#include "app/texts/TextProvider.h"
#include "base/Describe.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "screens/shared/rewards/RewardLook.h"
#include "village/items/InventoryJunk.h"

namespace ZR_Client::UI::Village {

DESCRIBE(CraftingMaterialSlot, Base<UIBehaviourBase>, m_view, m_countLabel, m_errorColor, m_successColor)
DESCRIBE(CraftingMainMaterialSlot, Base<CraftingMaterialSlot>, m_chooseMaterialLabel, m_dragSettings)

// ---- Any material

void CraftingMaterialSlot::SetRecipe(const ZR_Core::MaterialDesc& material, bool isFree) {
    m_material = material;
    const auto owned = ::Village().InventoryJunk->TryGetMaterialByRef(material.Type, material.Quality);
    const bool isOpen = material.Quality == MaterialQuality::Any;
    const int32_t has = std::min(owned && !isOpen ? owned->Count() : 0, material.Count);
    m_isSuccess = isFree || (!isOpen && has == material.Count);
    RewardLook look = RewardLook::Of(material);
    look.Count.clear();
    m_view->Show(look);
    const std::string count = base::ToText(material.Count);
    m_countLabel->SetText(
        isFree ? count
               : Utils::StringUtils::GetStringColorRepresentationSdfText(m_isSuccess ? m_successColor : m_errorColor) +
                     (isOpen ? "?" : base::ToText(has)) + "</color> / " + count);
}

// ---- The main one

void CraftingMainMaterialSlot::OnInit() {
    m_subpanel = engine::As<IMainMaterialSuppliesPanel>(Panel());
    m_subscriptions.Add(Control()->EventClick, Method<&CraftingMainMaterialSlot::OnClick>(this));
    m_subscriptions.Add(Control()->EventDown, [this] {
        if (m_isInteractable && IsChosen()) StartDrag();
    });
}

void CraftingMainMaterialSlot::SetRecipe(const ZR_Core::MaterialDesc& material, bool isFree) {
    CraftingMaterialSlot::SetRecipe(material, isFree);
    m_chooseMaterialLabel->GetObject().SetActive(!IsChosen());
    if (IsChosen()) return ShowState();
    m_chooseMaterialLabel->SetText(TextProvider::GetChooseMaterial(material.Type));
    m_view->Show(RewardLook::Of("", std::string(), AssetPathProvider::MaterialRequiredIcon(material.Type)));
    ShowState();
}

void CraftingMainMaterialSlot::SetInteractable(bool isInteractable) {
    m_isInteractable = isInteractable;
    if (!isInteractable) ResetSelection();
}

void CraftingMainMaterialSlot::SetState(ItemState state) {
    m_state = m_isInteractable ? state : ItemState::Usual;
    ShowState();
}

void CraftingMainMaterialSlot::OnClick() {
    if (!m_isInteractable) return;
    m_subpanel->ClickOnMainMaterialSlot(*this);
    ReplaceController::Instance().SetTarget(*this);
}

void CraftingMainMaterialSlot::OnDragStarted() {
    if (!IsFirstSelected()) m_subpanel->ClickOnMainMaterialSlot(*this);
}

ReplaceState CraftingMainMaterialSlot::GetReplaceState(const engine::Handle<IReplaceableObject>& object) const {
    if (!m_isInteractable) return ReplaceState::CanNotBePlaced;
    if (const auto material = engine::As<MaterialBehaviour>(object))
        return material->Type() == Material().Type ? ReplaceState::CanBePlaced : ReplaceState::CanNotBePlaced;
    return engine::As<CraftingMainMaterialSlot>(object) ? ReplaceState::Neutral : ReplaceState::CanNotBePlaced;
}

/// Away from here, and nowhere else.
ReplaceState CraftingMainMaterialSlot::GetReplaceState(const engine::Handle<IReplaceableTarget>& target) const {
    return engine::As<DragTargetForRemove>(target) ? ReplaceState::CanBePlaced : ReplaceState::Neutral;
}

void CraftingMainMaterialSlot::ReplaceTo(const engine::Handle<IReplaceableTarget>& target) {
    if (target) m_subpanel->SetQuality(MaterialQuality::Any);
}

}
