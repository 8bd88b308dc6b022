/*
 * Binds a widget to one of the player's materials and passes taps and drags on it to the panel
 * that owns it. The panel answers through the selection setters, which change flags and end in
 * ShowState; that method alone turns the flags and the count into a look. A change of the count
 * arrives through a subscription and redraws everything.
 */
#include "screens/shared/items/MaterialBehaviour.h"

#include "app/texts/StringExt.h"
#include "base/Describe.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "screens/shared/rewards/RewardLook.h"
#include "ui/devices/CursorController.h"
#include "village/items/InventoryJunk.h"

DESCRIBE(MaterialBehaviour, Base<UIBehaviourBase>, m_type, m_quality, m_view, m_dragSettings, m_applyButton)

void MaterialBehaviour::OnInit() {
    m_subpanel = engine::As<IMaterialSuppliesPanel>(Panel());
    m_subscriptions.Add(Control()->EventDown, Method<&MaterialBehaviour::OnDown>(this));
    m_subscriptions.Add(Control()->EventClick, [this] { m_subpanel->OnMaterialClick(*this); });
    if (m_applyButton)
        m_subscriptions.Add(m_applyButton->EventClick, [this] {
            m_subpanel->OnMaterialApplied(*this);
            m_applyButton->GetObject().SetActive(false);
        });
    // Must come before ResetSelected, which reads the count through m_material.
    Bind();
    ResetSelected();
}

void MaterialBehaviour::SetType(ZR_Core::MaterialType type) {
    m_type = type;
    Bind();
}

void MaterialBehaviour::Bind() {
    m_material = base::Ref(&Village().InventoryJunk->GetMaterialByRef(m_type, m_quality));
    // Drops the subscription to the previous material, which would otherwise keep refreshing this
    // widget after SetType.
    m_countSubscription.Clear();
    m_countSubscription.Add(m_material->EventCountChanged, Method<&MaterialBehaviour::OnCountChanged>(this));
    Refresh();
}

void MaterialBehaviour::Refresh() {
    RewardLook look = RewardLook::Of(m_material->Desc());
    look.Count = StringExt::SetMessageArgs(StringExt::Translate("lbl_count"), Count());
    m_view->Show(look);
    ShowState();
}

// ---- Selection, and whether the material fits the other half of the screen

/// Greys out materials that the player doesn't have.
void MaterialBehaviour::ShowState() {
    const bool fits = (m_isMarked || m_isSelectable) && Count() > 0;
    // The first match wins. A chosen material looks chosen even when its count is 0, while a
    // marked one with a count of 0 is greyed out.
    m_view->SetState(m_isChosen                 ? ItemState::Chosen
                     : m_isGrey || Count() == 0 ? ItemState::Off
                     : fits                     ? ItemState::Fits
                                                : ItemState{});
}

void MaterialBehaviour::SetFirstSelected(bool canApply) {
    m_isChosen = true;
    if (m_applyButton) m_applyButton->GetObject().SetActive(canApply && CursorController::Instance().IsNavigating());
    ShowState();
}
void MaterialBehaviour::SetSecondSelected() {
    m_isMarked = true;
    ShowState();
}
void MaterialBehaviour::ResetSelected() {
    m_isChosen = m_isMarked = false;
    if (m_applyButton) m_applyButton->GetObject().SetActive(false);
    ShowState();
}
void MaterialBehaviour::SetSelectableAsMainMaterial(bool isSelectable) {
    m_isSelectable = isSelectable;
    // This also clears the mark from SetSecondSelected, so a mark has to be set after this call.
    if (!isSelectable) ResetSelected();
    ShowState();
}
void MaterialBehaviour::SetDesaturation(bool isGrey) {
    m_isGrey = isGrey;
    ShowState();
}

// ---- Dragging

void MaterialBehaviour::OnDown() {
    if (m_isSelectable && m_subpanel->IsNeighbourExists()) StartDrag();
}

void MaterialBehaviour::OnDragStarted() {
    // A material that is already chosen isn't reported as clicked again.
    if (!m_isChosen) m_subpanel->OnMaterialClick(*this);
}

void MaterialBehaviour::ReplaceTo(const engine::Handle<IReplaceableTarget>& target) {
    // A null target means the drag or selection ended without a slot, so nothing is applied.
    if (target) m_subpanel->OnMaterialApplied(*this);
}
