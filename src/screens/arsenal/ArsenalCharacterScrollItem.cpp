#include "screens/arsenal/ArsenalCharacterScrollItem.h"

#include "app/texts/StringExt.h"
#include "base/Describe.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "game/balance/BalanceManager.h"
#include "screens/arsenal/ArsenalCharacterSubpanel.h"
#include "screens/arsenal/ArsenalCharactersSubpanel.h"
#include "screens/shared/MainScreen.h"
#include "screens/shared/SubpanelsContainer.h"
#include "ui/screens/PanelType.h"
#include "village/heroes/VillageMetascore.h"
#include "village/items/InventoryEquip.h"

DESCRIBE(ArsenalCharacterScrollItem, Base<ZRScrollListItem>, m_view, m_card, m_change, m_dragSettings)
DESCRIBE(ArsenalAddCharacterScrollItem::PositionOffset, Position, LocalOffset)
DESCRIBE(ArsenalAddCharacterScrollItem, Base<ZRScrollListItem>, _hireHint, _hireHintAnchor, _hintOffsets)

void ArsenalCharacterScrollItem::OnInit() {
    ZRScrollListItemOf::OnInit();
    m_list = dynamic_cast<ArsenalCharactersSubpanel&>(*Panel());
}

// ---- Content

void ArsenalCharacterScrollItem::SetCharacter(const HeroRef& hero, CharacterType typeToHire) {
    m_character = hero;
    m_typeToHire = typeToHire;
    ResetSelection();
    if (!hero) return m_card->ShowEmpty(typeToHire != CharacterType{});
    m_card->Show(*hero, StringExt::SetMessageArgs(StringExt::Translate("lbl_metascore"), MetascoreOf(Village(), *hero)),
                 m_list->IsInStatistics() ? 0 : hero->CanIncreaseParamsCount);
}

void ArsenalCharacterScrollItem::SetOtherCharacter(const HeroRef& hero) {
    m_character = hero;
    ResetSelection();
    m_card->Show(*hero, Numbers::FormatGrouped(hero->Metascore), 0);
}

// ---- Clicks

void ArsenalCharacterScrollItem::PerformClick() {
    ZRScrollListItemOf::PerformClick();
    if (!m_character) return OpenHiring();
    // The player has chosen an item that fits this character, and now equips it. Gamepads have other ways to do this.
    if (IsSecondSelected() && !CursorController::Instance().IsNavigating())
        return ReplaceController::Instance().SetTarget(*this);
    if (IsFirstSelected())
        m_list->ShowCharacterInfo(*this);
    else
        m_list->ItemSelected(*this);
}

void ArsenalCharacterScrollItem::OpenHiring() const {
    if (m_list->DisplayType() == CharactersDisplayType::All) return;
    const bool isOnDrakkar = m_list->DisplayType() == CharactersDisplayType::Drakkar;
    SubpanelsContainer::Open<ICharactersPanel>(PanelType::CharactersPanel,
                                               [isOnDrakkar, type = m_typeToHire](auto& heroes) {
                                                   heroes.SetOnDrakkarValue(isOnDrakkar);
                                                   if (type != CharacterType{}) heroes.SelectCharacter(type);
                                               });
}

// ---- Dragging

void ArsenalCharacterScrollItem::OnDown() {
    ZRScrollListItemOf::OnDown();
    if (m_character && m_list->IsCanDrag()) ReplaceController::Instance().StartDrag(*this, *m_dragSettings, *Panel());
}

void ArsenalCharacterScrollItem::Place(const engine::Handle<IReplaceableObject>& object) {
    if (const auto other = engine::As<ArsenalCharacterScrollItem>(object)) m_list->ReplaceCharacter(*this, *other);
}

ReplaceState ArsenalCharacterScrollItem::GetReplaceState(const engine::Handle<IReplaceableObject>& object) const {
    const auto toState = [](bool canBePlaced) {
        return canBePlaced ? ReplaceState::CanBePlaced : ReplaceState::CanNotBePlaced;
    };
    if (const auto other = engine::As<ArsenalCharacterScrollItem>(object))
        return toState(other->m_list->DisplayType() != m_list->DisplayType());
    const auto dragged = engine::As<IDraggedEquipment>(object);
    if (!dragged) return ReplaceState::Neutral;
    if (!m_character || m_list->IsInStatistics() || !dragged->Item()) return ReplaceState::CanNotBePlaced;
    const bool canWear = Balance().CanEquipItem(*dragged->Item(), m_character->CharacterType());
    const auto slot = engine::As<ArsenalEquipmentSlot>(object);
    if (!slot) return toState(canWear);
    if (slot->Subpanel()->Character() == m_character) return ReplaceState::CanNotBePlaced;
    // The two characters would swap their items.
    const auto& equipped = Village().InventoryEquip->GetEquippedItem(m_character->DBID, slot->Slot());
    return toState(canWear && Balance().CanEquipItem(*equipped, slot->Subpanel()->Character()->CharacterType()));
}

// ---- Buying another slot

void ArsenalAddCharacterScrollItem::ShowHireHint(HintPosition position) const {
    for (const PositionOffset& offset : _hintOffsets)
        if (_hireHint && offset.Position == position) _hireHint->SetLocalPosition(offset.LocalOffset);
    SetHintShown(true);
}

void ArsenalAddCharacterScrollItem::SetHintShown(bool isShown) const {
    for (const auto& part : {_hireHint, _hireHintAnchor})
        if (part) part->SetActive(isShown);
}
