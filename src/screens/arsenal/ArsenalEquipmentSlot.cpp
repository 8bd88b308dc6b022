#include "screens/arsenal/ArsenalEquipmentSlot.h"

#include "base/Describe.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "game/balance/BalanceManager.h"
#include "logging/Logger.h"
#include "screens/arsenal/ArsenalCharacterScrollItem.h"
#include "screens/arsenal/ArsenalCharacterSubpanel.h"
#include "screens/arsenal/StatChange.h"
#include "ui/devices/CursorController.h"
#include "village/items/InventoryEquip.h"

using Aldermoor::Logging::AotLog;

DESCRIBE(ArsenalEquipmentSlot, Base<UIBehaviourBase>, m_slotType, m_activeDummy, m_inactiveDummy, m_view, m_infoButton,
         m_unequipButton, m_change, m_dragSettings, OPERATION(OnShowInfoClick), OPERATION(OnUnequipClick))

void ArsenalEquipmentSlot::OnInit() {
    m_subpanel = dynamic_cast<ArsenalCharacterSubpanel&>(*Panel());
    m_subscriptions.Add(Control()->EventDown, Method<&ArsenalEquipmentSlot::OnDown>(this));
    m_subscriptions.Add(Control()->EventClick, [this] {
        m_subpanel->SlotSelected(*this);
        ReplaceController::Instance().SetTarget(*this); // if an item is waiting for a slot, it moves here
    });
    m_subscriptions.Add(Village().InventoryEquip->EventItemChanged, Method<&ArsenalEquipmentSlot::OnItemChanged>(this));
}

// ---- Content

void ArsenalEquipmentSlot::Refresh() {
    // The warnings use the old names of these two values.
    const auto warn = [this](const char* text) {
        AotLog::Warning(text, m_subpanel->IsHired(), !m_subpanel->IsEditable());
    };
    if (ReplaceController::Instance().IsDragInProgress(*this))
        warn("Refresh() when drag prev item. m_isArsenal = {0} IsOpenedFromStatistic = {1}");
    const bool isWeapon = m_slotType == CharacterSlotType::RightWeapon || m_slotType == CharacterSlotType::LeftWeapon;
    const auto hero = ToCharacterViewType(m_subpanel->CharacterInfo().CharacterType());
    const bool isActive = !isWeapon || Balance().IsCharacterHasWeaponSlot(hero, m_slotType);
    m_activeDummy->SetActive(isActive);
    m_inactiveDummy->SetActive(!isActive);
    m_item = isActive ? m_subpanel->GetItem(m_slotType) : nullptr;
    if (isActive && !m_item) warn("Refresh() item is null m_isArsenal = {0} IsOpenedFromStatistic = {1}");
    if (m_item && !Balance().AllRecipes.ContainsKey(m_item->BalanceID)) {
        AotLog::Warning("Refresh() balanceDesc is null id = {Item}", m_item->BalanceID);
        m_item = nullptr;
    }
    if (m_item) {
        EquipmentLook look = EquipmentLook::Of(*m_item);
        // Items that a hero comes with show no details. Heroes from a high-level great hall have better ones, which
        // would otherwise look like items from the smithy.
        if (!m_subpanel->IsHired() || IsDefaultItem() || Balance().AllRecipes[m_item->BalanceID]->DefaultItem) {
            look.Name.clear();
            look.Rank = 0;
            look.Quality = ItemQuality::Grey;
            look.Glyphs.Clear();
        }
        m_view->Show(look);
    }
    ResetSelection();
}

void ArsenalEquipmentSlot::OnItemChanged(ZR_Core::EquipmentItemDesc& item) {
    if (m_item && m_item->DBID == item.DBID && IsVisible(Panel()->State())) Refresh();
}

void ArsenalEquipmentSlot::ShowChange(const ZR_Core::EquipmentItemDesc& item) const {
    if (!m_item) return;
    const StatChange change = StatChange::Of(*m_subpanel->Character(), item, m_slotType);
    m_change->SetValue(change.Value, change.IsDamage);
}

void ArsenalEquipmentSlot::SetState(ItemState state) {
    Choosable::SetState(state);
    UpdateButtons();
}

void ArsenalEquipmentSlot::UpdateButtons() const {
    const bool hasInfo = IsFirstSelected() && m_item && m_subpanel->IsHired() && !IsDefaultItem();
    m_infoButton->SetActive(hasInfo);
    m_unequipButton->SetActive(hasInfo && m_subpanel->IsEditable() && CursorController::Instance().IsNavigating());
}

bool ArsenalEquipmentSlot::IsDefaultItem() const { return m_subpanel->IsDefaultItem(m_item->DBID); }

// ---- Dragging the item

void ArsenalEquipmentSlot::OnDown() {
    if (m_item && m_subpanel->IsEditable() && !IsDefaultItem())
        ReplaceController::Instance().StartDrag(*this, *m_dragSettings, *Panel());
}

void ArsenalEquipmentSlot::OnDragStarted() {
    if (!IsFirstSelected()) m_subpanel->SlotSelected(*this);
}

ReplaceState ArsenalEquipmentSlot::GetReplaceState(const engine::Handle<IReplaceableTarget>& target) const {
    const bool takesItems = engine::As<ArsenalEquipmentSlot>(target) ||
                            engine::As<ArsenalCharacterScrollItem>(target) ||
                            engine::As<ZR_Client::UI::Village::DragTargetForRemove>(target);
    return takesItems ? ReplaceState::CanBePlaced : ReplaceState::Neutral;
}

void ArsenalEquipmentSlot::ReplaceTo(const engine::Handle<IReplaceableTarget>& target) {
    if (!target || !m_item) return;
    if (const auto slot = engine::As<ArsenalEquipmentSlot>(target))
        m_subpanel->SwapItem(*this, slot->Subpanel()->Character(), slot->Slot(), slot.Get());
    else if (const auto other = engine::As<ArsenalCharacterScrollItem>(target))
        m_subpanel->SwapItem(*this, other->Character(), m_slotType);
    else
        m_subpanel->Unequip(*this);
}

// ---- Dropped items

ReplaceState ArsenalEquipmentSlot::GetReplaceState(const engine::Handle<IReplaceableObject>& object) const {
    const auto slot = engine::As<ArsenalEquipmentSlot>(object);
    if (slot && slot.Get() == this) return ReplaceState::Neutral;
    const auto dragged = engine::As<IDraggedEquipment>(object);
    if (!dragged || !dragged->Item() || !m_item) return ReplaceState::CanNotBePlaced;
    if (!m_subpanel->IsEditable()) return ReplaceState::Neutral;
    const bool canSwap = !slot || slot->Subpanel()->IsCanEquip(*m_item, slot->Slot());
    return canSwap && m_subpanel->IsCanEquip(*dragged->Item(), m_slotType) ? ReplaceState::CanBePlaced
                                                                           : ReplaceState::CanNotBePlaced;
}

// ---- Buttons

void ArsenalEquipmentSlot::OnShowInfoClick() {
    if (m_item && m_infoButton->IsActive())
        m_subpanel->Container()->ShowEquipmentInfo(
            {.Item = m_item, .Wearer = m_subpanel->Character().Get(), .IsOtherPlayer = m_subpanel->IsOtherPlayer()},
            m_subpanel->PanelSide());
}

void ArsenalEquipmentSlot::OnUnequipClick() {
    if (m_item && m_unequipButton->IsActive()) m_subpanel->Unequip(*this);
}
