/*
 * Shows the item given to SetEquipment and offers what can be done with it: equip, unequip, buy,
 * reforge or destroy. SetEquipment has to come before Show, which draws m_item without a null
 * check. While the panel is shown, inventory events redraw it or lead back, and the tick leaves it
 * once the trader's offer is no longer available. The buttons depend on the item and on the other
 * half of the screen, so a change in either runs UpdateButtons. The drag object at the end takes
 * its item from this panel and hands drops back to EquipItem.
 */
#include "screens/smithy/EquipmentInfoSubpanel.h"

#include "app/texts/TextProvider.h"
#include "base/Describe.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/actions/CraftActions.h"
#include "game/balance/BalanceManager.h"
#include "screens/shared/items/KnorrOffers.h"
#include "screens/shared/rewards/RewardLook.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/manager/UIManager.h"
#include "village/items/InventoryEquip.h"

namespace ZR_Client::UI::Village {

DESCRIBE(EquipmentInfoSubpanel, Base<VillageBuildingSubpanel>, m_view, m_statModifier, m_materials, _glyphSlots,
         m_equipButtons, m_unequipButton, _buyButtonDummy, m_destroyButton, m_contextMenuOpener, _priceBehaviour,
         m_destroyEffect, OPERATION(OnClickBack), OPERATION(OnUnequipItem), OPERATION(OnBuyButtonClick))
DESCRIBE(EquipmentInfoDragObject, Base<UIBehaviourBase>, m_dragSettings)

static InventoryEquip& PlayerItems() { return *::Village().InventoryEquip; }

void EquipmentInfoSubpanel::OnInit() {
    // Passes a function instead of a finished list, because the options depend on m_item and the
    // building, and no item has been set at this point.
    m_contextMenuOpener->SetButtonSettingsesProvider([this] { return MenuOptions(); });
}

// Only stores the values; Show draws them. The offer is reset first, so that an item that isn't
// for sale doesn't inherit the offer of the item shown before it.
void EquipmentInfoSubpanel::SetEquipment(const ShownEquipment& equipment) {
    m_item = equipment.Item;
    m_offer.reset();
    if (equipment.StoreSlot) m_offer = *equipment.StoreSlot;
    m_isOtherPlayer = equipment.IsOtherPlayer;
}

void EquipmentInfoSubpanel::Show() {
    using Self = EquipmentInfoSubpanel;
    VillageBuildingSubpanel::Show();
    m_shownSubscriptions.Add(PlayerItems().EventItemEquipped, Method<&Self::OnEquipmentChanged>(this));
    m_shownSubscriptions.Add(PlayerItems().EventItemUnequipped, Method<&Self::OnEquipmentChanged>(this));
    m_shownSubscriptions.Add(PlayerItems().EventItemChanged, Method<&Self::OnItemChanged>(this));
    m_shownSubscriptions.Add(PlayerItems().EventItemDestroyed, Method<&Self::OnItemDestroyed>(this));
    UpdateEquipmentItem();
    UpdateBuyButton();
}

/// Returns to the trader's goods when they change.
void EquipmentInfoSubpanel::OnTick() {
    // The offer is cleared before going back, so the next tick returns at the first test and
    // doesn't go back a second time.
    if (!m_offer || KnorrOffers::IsAvailable(*m_offer)) return;
    m_offer.reset();
    OnClickBack();
}

void EquipmentInfoSubpanel::Hide() {
    m_shownSubscriptions.Clear();
    m_destroyEffect->Finish();
    VillageBuildingSubpanel::Hide();
}

void EquipmentInfoSubpanel::OnClickBack() {
    // In spite of its name, ShowGlyphInfoPreviousPanel isn't only for glyphs.
    if (m_previousSubpanel) Container()->ShowGlyphInfoPreviousPanel(*m_previousSubpanel, PanelSide());
}

// ---- Item

/// Hides the widgets that aren't needed.
template <class T, class F> static void Fill(const BXList<engine::Handle<T>>& widgets, int32_t count, F show) {
    // Surplus widgets are hidden without calling `show`, so `show` may index its data by i. With
    // three widgets and two materials, indices 0 and 1 are shown and 2 is hidden. If there are
    // more materials than widgets, the rest isn't displayed.
    for (int32_t i = 0; i < widgets.Count(); ++i) {
        widgets[i]->GetObject().SetActive(i < count);
        if (i < count) show(*widgets[i], i);
    }
}

void EquipmentInfoSubpanel::UpdateEquipmentItem() {
    const EquipmentLook look = EquipmentLook::Of(*m_item);
    m_view->Show(look);
    m_statModifier->SetText(look.Effect());
    // Held by value and not by reference, because the main material's quality is written into it
    // below. The recipe supplies the materials, but the quality belongs to this particular item.
    BXList<ZR_Core::MaterialDesc> materials = Balance().AllRecipes[m_item->BalanceID]->Materials;
    if (!materials.empty()) materials[0].Quality = m_item->MainMaterial;
    Fill(m_materials, materials.Count(), [&](ItemView& view, int32_t i) { view.Show(RewardLook::Of(materials[i])); });
    look.ShowGlyphs(_glyphSlots,
                    [](auto& slot, const ZR_Core::GlyphSlot& glyph) { slot.SetGlyph(glyph.GlyphType, glyph.Level); });
    UpdateButtons();
}

void EquipmentInfoSubpanel::OnItemChanged(ZR_Core::EquipmentItemDesc& item) {
    if (item.DBID == m_item->DBID) UpdateEquipmentItem();
}
void EquipmentInfoSubpanel::OnItemDestroyed(ZR_Core::EquipmentItemDesc& item) {
    // StartDestroying doesn't leave the panel itself; this event does.
    if (item.DBID == m_item->DBID) OnClickBack();
}

// ---- Equipping

engine::Handle<IArsenalCharacterSubpanel> EquipmentInfoSubpanel::Hero() const {
    // The panel in the other half may be of another kind or absent, in which case the cast gives
    // null.
    const auto hero = engine::As<IArsenalCharacterSubpanel>(OtherSubpanel());
    return hero && HasAnyFlag(hero->OpenSource(), OpenSourceType::Arsenal) ? hero : nullptr;
}

bool EquipmentInfoSubpanel::IsWornBy(const engine::Handle<IArsenalCharacterSubpanel>& hero) const {
    // Two cases lead to null and so to false: no character is shown, or the character has no entry
    // in the equipment table. Callers may therefore pass the result of Hero() unchecked.
    const auto* const equipment =
        hero ? PlayerItems().Equipment().Find(hero->CharacterInfo().Character->DBID) : nullptr;
    return equipment && equipment->GetEquipmentItemsIDs().Contains(m_item->DBID);
}

void EquipmentInfoSubpanel::OnOtherSubpanelShown(Subpanel& other) {
    VillageBuildingSubpanel::OnOtherSubpanelShown(other);
    // The other half can appear before SetEquipment has been called, and UpdateButtons
    // dereferences m_item.
    if (m_item) UpdateButtons();
}

void EquipmentInfoSubpanel::UpdateButtons() {
    const auto hero = m_isOtherPlayer ? nullptr : Hero();
    // Calls Hero() again instead of testing `hero`, which is also null for another player's item.
    // A character panel for which Hero() returns null is one without the Arsenal flag.
    const bool isHeroForSale = engine::As<IArsenalCharacterSubpanel>(OtherSubpanel()) && !Hero();
    m_unequipButton->SetActive(IsWornBy(hero));
    // An item that is already equipped, by whichever character, is passed as null, so it has to be
    // unequipped before it can be offered to another one.
    m_equipButtons->Show(PlayerItems().IsItemEquipped(m_item->DBID) ? nullptr : m_item, hero);
    m_destroyButton->SetActive(!m_isOtherPlayer && !isHeroForSale);
}

void EquipmentInfoSubpanel::EquipItem(const engine::Handle<IReplaceableTarget>& target) const {
    // The copy of the reference keeps the item alive, even if m_item changes during the call.
    if (const auto hero = engine::As<ICanEquipPanel>(OtherSubpanel())) hero->EquipItem(*base::Ref(m_item), target);
}

/// Moves the item to the inventory. The character uses its default item again.
void EquipmentInfoSubpanel::OnUnequipItem() {
    const auto hero = Hero();
    // Also covers a null hero, so hero can be dereferenced below.
    if (!IsWornBy(hero)) return;
    // The item needs a free slot to return to, so this is checked before the character's equipment
    // is touched.
    if (!PlayerItems().HasAvailableSlot())
        return UIMessageBoard::Instance().ShowMessage(UIMessageBoardType::ClearEquipmentSlot);
    const auto& equipment = PlayerItems().GetCharacterEquipment(hero->CharacterInfo().Character->DBID);
    hero->SetDefaultItem(equipment.GetItemSlot(m_item->DBID));
}

// ---- Buying

void EquipmentInfoSubpanel::UpdateBuyButton() {
    // A bought offer stays in m_offer with Bought set: the button disappears, but the tick still
    // watches whether the offer is available.
    _buyButtonDummy->SetActive(m_offer && !m_offer->Bought);
    if (m_offer)
        _priceBehaviour->SetInfo(m_offer->DiscountPrice, m_offer->ResourceType, /*useEnoughResourceColor*/ false);
}

void EquipmentInfoSubpanel::OnBuyButtonClick() {
    if (!m_offer) return;
    KnorrOffers::TryBuy(*this, *m_offer, [this] {
        if (!m_offer) return; // the trader's goods have changed
        // Marks the panel's own copy of the offer, which is what UpdateBuyButton reads.
        m_offer->Bought = true;
        UpdateBuyButton();
    });
}

// ---- Other actions

ContextMenuOpener::Options EquipmentInfoSubpanel::MenuOptions() {
    // Building() may be null, hence the test before its type is read. Outside the smithy the menu
    // holds only the destroy entry.
    const bool canForge = Building() && Building()->BuildingType() == VillageBuildingType::Smithy &&
                          Balance().CraftingRecipes.ContainsKey(m_item->BalanceID); // default items can't be forged
    ContextMenuOpener::Options options;
    if (canForge)
        options.Add({.Name = StringExt::Translate("btn_reforge"),
                     .Callback = Method<&EquipmentInfoSubpanel::OnReforgeItem>(this)});
    options.Add(
        {.Name = StringExt::Translate("btn_destroy"), .Callback = Method<&EquipmentInfoSubpanel::OnDestroyItem>(this)});
    return options;
}

/// m_destroyButton opens the menu. If it has been hidden since then, does nothing, like OnDestroyItem.
void EquipmentInfoSubpanel::OnReforgeItem() {
    if (m_destroyButton->IsActive()) Container()->SmithEquipmentItemSelected(*m_item);
}

void EquipmentInfoSubpanel::OnDestroyItem() {
    if (!m_destroyButton->IsActive()) return;
    // The answer may come after the panel has gone, been hidden or been given another item. The
    // handle, the comparison with the remembered item and the visibility test cover these three
    // cases; the message is closed in each of them.
    const auto destroy = [self = engine::Handle(*this), item = m_item] {
        UIMessageBoard::Instance().HidePanel();
        if (self && self->m_item == item && IsVisible(self->State())) self->StartDestroying();
    };
    UIMessageBoard::Instance().ShowMessage(
        UIMessageBoardType::DestroyEquipmentItem,
        {.FirstButtonCallback = destroy, .Args = {TextProvider::GetEquipmentItem(*m_item)}});
}

void EquipmentInfoSubpanel::StartDestroying() {
    // The item may have left the inventory while the question was open.
    if (!PlayerItems().HasItem(m_item->DBID)) return;
    m_view->Show({});
    // The request is sent from the effect's callback, not before the effect starts. The callback
    // captures only the ID, so it needs neither the panel nor m_item.
    m_destroyEffect->Play(m_view->GetObject(), [item = m_item->DBID] { PlayerActions::DestroyItem(item); });
}

// ---- Dragging the picture

void EquipmentInfoDragObject::OnInit() {
    // The cast is to a reference, so placing this object in another kind of panel throws
    // std::bad_cast.
    m_subpanel = dynamic_cast<EquipmentInfoSubpanel&>(*Panel());
    m_subscriptions.Add(Control()->EventDown, Method<&EquipmentInfoDragObject::OnDown>(this));
}

/// Equipped items and items for sale can't be dragged.
void EquipmentInfoDragObject::OnDown() {
    if (PlayerItems().HasUnequippedItem(Item()->DBID)) StartDrag();
}

ReplaceState EquipmentInfoDragObject::GetReplaceState(const engine::Handle<IReplaceableTarget>& target) const {
    // A drag can outlast the panel that it came from; once that panel is hidden, no target accepts
    // the item.
    return IsVisible(Panel()->State()) ? Draggable::GetReplaceState(target) : ReplaceState::CanNotBePlaced;
}

void EquipmentInfoDragObject::ReplaceTo(const engine::Handle<IReplaceableTarget>& target) {
    if (target) m_subpanel->EquipItem(target);
}

}
