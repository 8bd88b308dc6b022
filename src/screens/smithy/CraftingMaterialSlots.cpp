/*
 * Draws the material slots of a recipe and lets the player choose the main material. SetRecipe
 * stores a material with the amount needed, and ShowCount compares that with the inventory to get
 * the label, its colour and IsSuccess. The main slot doesn't change its own material: clicks and
 * removals go to the IMainMaterialSuppliesPanel around it, and a new choice comes back through
 * SetRecipe.
 */
#include "screens/smithy/CraftingMaterialSlots.h"

#include "app/assets/AssetPathProvider.h"
#include "app/texts/Numbers.h"
#include "app/texts/StringUtils.h"
#include "app/texts/TextProvider.h"
#include "base/Describe.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "screens/shared/rewards/RewardLook.h"
#include "village/items/InventoryJunk.h"

namespace ZR_Client::UI::Village {

DESCRIBE(CraftingMaterialSlot, Base<UIBehaviourBase>, m_view, m_countLabel, m_errorColor, m_successColor,
         m_discountColor, m_undefinedColor, m_crystalCount)
DESCRIBE(CraftingMainMaterialSlot, Base<CraftingMaterialSlot>, m_chooseMaterialLabel, m_materialInsertEffect,
         m_dragSettings)

// ---- All materials

void CraftingMaterialSlot::SetRecipe(const ZR_Core::MaterialDesc& material, const Requirement& need) {
    m_material = material;
    // m_crystalCount is a flag: if it is set, discounts don't apply to this slot.
    m_requirement = m_crystalCount ? Requirement{material.Count, material.Count, need.IsFree} : need;
    RewardLook look = RewardLook::Of(material);
    // The count has a label of its own, so it is removed from the item's look.
    look.Count.clear();
    m_view->Show(look);
    ShowCount();
}

void CraftingMaterialSlot::ShowCount() {
    const auto painted = [](const engine::Color& color, const std::string& text) {
        return Utils::StringUtils::GetStringColorRepresentationSdfText(color) + text + "</color>";
    };
    const std::string count = Numbers::FormatGrouped(m_requirement.Count);
    const bool isChosen = m_material.Quality != MaterialQuality::Any;
    const auto owned =
        isChosen ? ::Village().InventoryJunk->TryGetMaterialByRef(m_material.Type, m_material.Quality) : nullptr;
    // Capped at the required amount: with 50 owned and 20 needed the label says 20 / 20, with 5
    // owned it says 5 / 20 in the error colour.
    const int32_t usable = std::min(owned ? owned->Count() : 0, m_requirement.Count);
    // Without a chosen quality nothing counts as owned, so the isChosen test matters when the
    // required count is 0: such a slot must not pass as filled.
    m_isSuccess = m_requirement.IsFree || (isChosen && usable == m_requirement.Count);
    if (m_requirement.IsFree) return m_countLabel->SetText(painted(m_successColor, count));
    if (!isChosen) return m_countLabel->SetText(painted(m_undefinedColor, "? / " + count));
    const bool isCheaper = m_requirement.Count < m_requirement.CountWithoutDiscount;
    // The error colour comes first, so a discounted amount that the player still can't cover is
    // not shown as a bargain.
    const engine::Color& color = !m_isSuccess ? m_errorColor : isCheaper ? m_discountColor : m_successColor;
    m_countLabel->SetText(painted(color, Numbers::FormatGrouped(usable)) + " / " + count);
}

// ---- Main material

void CraftingMainMaterialSlot::OnInit() {
    // The click and drag handlers use m_subpanel without a check, so the panel around this slot
    // has to implement IMainMaterialSuppliesPanel.
    m_subpanel = engine::As<IMainMaterialSuppliesPanel>(Panel());
    m_subscriptions.Add(Control()->EventClick, Method<&CraftingMainMaterialSlot::OnClick>(this));
    // An empty slot has nothing to drag away, and a locked one keeps its material.
    m_subscriptions.Add(Control()->EventDown, [this] {
        if (m_isInteractable && IsChosen()) StartDrag();
    });
}

void CraftingMainMaterialSlot::SetRecipe(const ZR_Core::MaterialDesc& material, const Requirement& need) {
    CraftingMaterialSlot::SetRecipe(material, need);
    m_chooseMaterialLabel->GetObject().SetActive(!IsChosen());
    if (IsChosen()) return ShowState();
    // Replaces the look that the base class has just set with an icon for the required type, as
    // there is no quality to show yet.
    m_view->Show(RewardLook::Of("", std::string(), AssetPathProvider::MaterialRequiredIcon(material.Type)));
    ShowState();
}

void CraftingMainMaterialSlot::PlayInsertEffect() {
    m_materialInsertEffect.Play(m_view->GetObject(), ItemView::ColorOf(Quality::Of(Material().Quality)));
}

void CraftingMainMaterialSlot::SetInteractable(bool isInteractable) {
    m_isInteractable = isInteractable;
    if (!isInteractable) ResetSelection();
}

// A locked slot stays in the usual state whatever is requested, so selecting a fitting material
// elsewhere doesn't mark it.
void CraftingMainMaterialSlot::SetState(ItemState state) {
    m_state = m_isInteractable ? state : ItemState::Usual;
    ShowState();
}

/// While the player is selecting a material, the text shows where to put it.
void CraftingMainMaterialSlot::ShowState() const {
    m_view->SetState(m_state);
    m_chooseMaterialLabel->SetText(m_state == ItemState::Fits ? StringExt::Translate("lbl_put_material_here")
                                                              : TextProvider::GetChooseMaterial(Material().Type));
}

void CraftingMainMaterialSlot::OnClick() {
    if (!m_isInteractable) return;
    m_subpanel->ClickOnMainMaterialSlot(*this);
    ReplaceController::Instance().SetTarget(*this);
}

void CraftingMainMaterialSlot::OnDragStarted() {
    // A drag can begin before the slot has been selected, so it selects the slot in the same way
    // as a click does.
    if (!IsFirstSelected()) m_subpanel->ClickOnMainMaterialSlot(*this);
}

ReplaceState CraftingMainMaterialSlot::GetReplaceState(const engine::Handle<IReplaceableObject>& object) const {
    if (!m_isInteractable) return ReplaceState::CanNotBePlaced;
    // Only the type has to match. The quality is what the player chooses here, so a different one
    // is accepted.
    if (const auto material = engine::As<MaterialBehaviour>(object))
        return material->Type() == Material().Type ? ReplaceState::CanBePlaced : ReplaceState::CanNotBePlaced;
    return engine::As<CraftingMainMaterialSlot>(object) ? ReplaceState::Neutral : ReplaceState::CanNotBePlaced;
}

/// Material from this slot can only be removed, not dropped on another slot.
ReplaceState CraftingMainMaterialSlot::GetReplaceState(const engine::Handle<IReplaceableTarget>& target) const {
    return engine::As<DragTargetForRemove>(target) ? ReplaceState::CanBePlaced : ReplaceState::Neutral;
}

// Taking the material out means choosing no quality. The panel then sets the recipe again, which
// brings back the empty look. A drag that ends without a target changes nothing.
void CraftingMainMaterialSlot::ReplaceTo(const engine::Handle<IReplaceableTarget>& target) {
    if (target) m_subpanel->SetQuality(MaterialQuality::Any);
}

}
