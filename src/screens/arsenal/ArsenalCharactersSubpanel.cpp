#include "screens/arsenal/ArsenalCharactersSubpanel.h"

#include "app/texts/Numbers.h"
#include "app/texts/StringExt.h"
#include "base/Describe.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/actions/HeroActions.h"
#include "core/diagnostics/Assert.h"
#include "core/utils/CallIfRegistered.h"
#include "game/balance/BalanceManager.h"
#include "protocol/lobby/IBattleSearch.h"
#include "screens/arsenal/StatChange.h"
#include "screens/shared/AnalyticsUtils.h"
#include "screens/shared/ListRows.h"
#include "screens/shared/items/CharacterComparer.h"
#include "screens/shared/prices/Purchase.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/locks/TutorialUniqueComponent.h"
#include "village/heroes/Arsenal.h"
#include "village/heroes/VillageMetascore.h"
#include "village/items/InventoryEquip.h"

DESCRIBE(ArsenalCharactersSubpanel, Base<VillageBuildingSubpanel>, _charactersDisplayType, _maxItemsInLine,
         m_scrollList, m_slotsCount, m_metascore, m_title, m_itemPrototype, m_addPrototype, OPERATION(OnAddSlotClick))

void ArsenalCharactersSubpanel::Show() {
    VillageBuildingSubpanel::Show();
    UpdateCharacters();
    const auto update = [this](const auto&...) { UpdateCharacters(); };
    auto& village = Village();
    m_shownSubscriptions.Add(village.Arsenal().EventCharactersChanged, update);
    m_shownSubscriptions.Add(village.Arsenal().EventCharacterAdded, update);
    m_shownSubscriptions.Add(village.InventoryEquip->EventItemEquipped, update);
    m_shownSubscriptions.Add(village.InventoryEquip->EventItemDestroyed, update);
    m_shownSubscriptions.Add(village.EventAdditionalCharacterSlotsCountChanged, [this](bool isDrakkar) {
        if (isDrakkar == IsDrakkar()) UpdateCharacters();
    });
    if (const auto keys = GetTutorialKeys()) keys->Register();
}

void ArsenalCharactersSubpanel::Hide() {
    if (const auto keys = GetTutorialKeys()) keys->Deregister();
    m_shownSubscriptions.Clear();
    ItemUnselected();
    VillageBuildingSubpanel::Hide();
}

/// A squad can be shown in either half. The tutorial uses the one on the right.
engine::Handle<TutorialUniqueComponent> ArsenalCharactersSubpanel::GetTutorialKeys() const {
    return PanelSide() == ::PanelSide::Right ? GetObject().Get<TutorialUniqueComponent>() : nullptr;
}

// ---- Characters

BXList<ArsenalCharactersSubpanel::HeroRef> ArsenalCharactersSubpanel::GetCharacters() const {
    if (IsOtherPlayer()) return m_shownPlayer->Characters;
    const Arsenal& arsenal = Village().Arsenal();
    if (_charactersDisplayType == CharactersDisplayType::All) return arsenal.Characters().Values();
    return (IsDrakkar() ? arsenal.DrakkarCharacters() : arsenal.RaidCharacters()).Values();
}

int32_t ArsenalCharactersSubpanel::GetSlotsCount() const {
    if (IsOtherPlayer()) return m_shownPlayer->Characters.Count();
    const Arsenal& arsenal = Village().Arsenal();
    if (_charactersDisplayType == CharactersDisplayType::All) return arsenal.TotalCharactersCount();
    return IsDrakkar() ? arsenal.DrakkarPlacesCount() : arsenal.RaidPlacesCount();
}

/// The order can be one update late: it uses the stored metascores, which UpdateTexts recalculates only at the end.
void ArsenalCharactersSubpanel::UpdateCharacters() {
    BXList<HeroRef> heroes = GetCharacters();
    const int32_t slotCount = std::max(GetSlotsCount(), heroes.Count());
    std::ranges::stable_sort(heroes, ZR_Client::UI::Village::CharacterComparer());
    const HeroRef chosen = m_selectedRow ? m_selectedRow->Character() : nullptr;
    if (const auto add = std::exchange(m_addCharacter, nullptr)) m_scrollList->RemoveItem(*add);
    m_items.Clear();
    ShowRows<ArsenalCharacterScrollItem>(*m_scrollList, *m_itemPrototype, slotCount,
                                         [this, heroes](ArsenalCharacterScrollItem& row, int32_t index) {
                                             FillRow(row, heroes, index);
                                             m_items.Add(row);
                                         });
    m_selectedRow = nullptr;
    for (const Row& row : m_items)
        if (chosen && row->Character() == chosen) {
            m_selectedRow = row;
            row->SetFirstSelected();
        }
    UpdateBuySlotRow(slotCount, slotCount > heroes.Count());
    UpdateTexts(heroes, slotCount);
}

void ArsenalCharactersSubpanel::FillRow(ArsenalCharacterScrollItem& row, const BXList<HeroRef>& heroes,
                                        int32_t index) const {
    using Source = CharactersSubpanelOpenSourceType;
    if (index < heroes.Count()) {
        if (IsOtherPlayer()) return row.SetOtherCharacter(heroes[index]);
        return row.SetCharacter(heroes[index], {});
    }
    CharacterType wantedType{};
    if (index == heroes.Count() && HasOpenSource(Source::HireBerserkTask))
        wantedType = CharacterType::Berserk;
    else if (index == heroes.Count() && HasOpenSource(Source::Tasks))
        wantedType = CharacterType::Swordsman; // for these tasks, any type will do
    row.SetCharacter(nullptr, wantedType);
}

// ---- More slots

/// Returns the price of the next slot, or nullopt if the player can't buy one now.
static std::optional<Cost> NextSlotCost(bool isDrakkar) {
    if (!Village().CanAddCharacterSlot(isDrakkar)) return std::nullopt;
    return Cost{Balance().GeneralSettings->AdditionalCharacterSlotResourceType,
                Village().NextCharacterSlotCost(isDrakkar)};
}

void ArsenalCharactersSubpanel::UpdateBuySlotRow(int32_t slotCount, bool hasFreeSlot) {
    using Hint = ArsenalAddCharacterScrollItem::HintPosition;
    if (IsInStatistics() || _charactersDisplayType == CharactersDisplayType::All || !NextSlotCost(IsDrakkar())) return;
    const bool isNeededForTask = HasOpenSource(CharactersSubpanelOpenSourceType::HireBerserkTask) && !hasFreeSlot;
    const int32_t column = slotCount % _maxItemsInLine;
    const Hint hint = column == 0 ? Hint::Right : column == _maxItemsInLine - 1 ? Hint::Left : Hint::Center;
    m_scrollList->AddItems<ArsenalAddCharacterScrollItem>(*m_addPrototype, 1, [=, this](auto& row) {
        m_addCharacter = row;
        row.EventOnClick += [this](ArsenalAddCharacterScrollItem&) { OnAddSlotClick(); };
        row.Control()->EventHoverIn += Method<&ArsenalCharactersSubpanel::ItemUnselected>(this);
        isNeededForTask ? row.ShowHireHint(hint) : row.HideHireHint();
    });
}

void ArsenalCharactersSubpanel::OnAddSlotClick() {
    const auto cost = NextSlotCost(IsDrakkar());
    if (!cost) return BX::Core::Assert::Throw("You already have max slots count");
    Purchase{.Board = UIMessageBoardType::BuyCharacterSlot,
             .Args = {cost->Type, cost->Count},
             .Cost = [isDrakkar = IsDrakkar()] { return NextSlotCost(isDrakkar); },
             .SourceID = AnalyticsUtils::GetSourceId(_charactersDisplayType),
             .Buy = [isDrakkar = IsDrakkar()] { PlayerActions::BuyCharacterSlot(isDrakkar); }}
        .Confirm();
}

// ---- Texts above the list

void ArsenalCharactersSubpanel::UpdateTexts(const BXList<HeroRef>& heroes, int32_t slotCount) const {
    using enum CharactersDisplayType;
    const auto text = [](const char* key, const auto&... args) {
        return StringExt::SetMessageArgs(StringExt::Translate(key), args...);
    };
    const char* const count = _charactersDisplayType == All ? "lbl_character_slots_count"
                              : IsDrakkar()                 ? "lbl_drakkar_character_slots_count"
                                                            : "lbl_raid_character_slots_count";
    m_slotsCount->SetText(text(count, heroes.Count(), slotCount));
    if (_charactersDisplayType != Raid) // raiders keep the title from the template
        m_title->SetText(text(IsDrakkar() && Village().IsRaidAvalible() ? "lbl_title_battle" : "lbl_title_squad"));
    if (IsOtherPlayer()) {
        int32_t sum = 0;
        for (const HeroRef& hero : heroes) sum += hero->Metascore;
        return m_metascore->SetText(Numbers::FormatGrouped(sum));
    }
    for (const HeroRef& hero : heroes) Village().InventoryEquip->UpdateCharacterMetascore(*hero);
    const char* const might = _charactersDisplayType == All ? "lbl_all_heroes_metascore" : "lbl_player_metascore";
    m_metascore->SetText(text(might, Numbers::FormatGrouped(MetascoreOf(Village(), heroes))));
}

// ---- Selection

void ArsenalCharactersSubpanel::ItemSelected(ArsenalCharacterScrollItem& row) {
    const auto list = engine::As<IEquipmentList>(OtherSubpanel());
    if (list) list->ResetSelection(/*onlySecond*/ false);
    m_selectedRow = row;
    for (const Row& other : m_items) other->ResetSelection();
    row.SetFirstSelected();
    if (list) list->CharacterSelected(row.Character().Get());
}

void ArsenalCharactersSubpanel::ItemUnselected() {
    const Row previousRow = std::exchange(m_selectedRow, nullptr);
    if (!previousRow) return;
    previousRow->ResetSelection();
    if (const auto list = engine::As<IEquipmentList>(OtherSubpanel()))
        list->ResetSelection(/*onlySecond*/ true); // the marks on items that fit the hero
}

void ArsenalCharactersSubpanel::ResetSelection() {
    VillageBuildingSubpanel::ResetSelection();
    if (const Row previousRow = std::exchange(m_selectedRow, nullptr)) previousRow->ResetSelection();
}

void ArsenalCharactersSubpanel::ShowCharacterInfo(const ArsenalCharacterScrollItem& row) {
    if (IsInStatistics())
        Container()->ShowOtherCharacter(*row.Character(), m_shownPlayer, IsOtherPlayer());
    else
        Container()->ShowCharacter(*row.Character(), PanelSide());
}

void ArsenalCharactersSubpanel::OnSelectedItemChanged(const base::Ref<ZR_Core::EquipmentItemDesc>& item) {
    m_selectedRow = nullptr;
    for (const Row& row : m_items) {
        row->ResetSelection();
        const HeroRef hero = row->Character();
        if (item && hero && !hero->IsTrial() && Balance().CanEquipItem(*item, hero->CharacterType()))
            row->SetSecondSelected();
    }
}

void ArsenalCharactersSubpanel::ResetSecondSelection() {
    for (const Row& row : m_items) row->ResetSelection();
}

// ---- Dropped items and characters

/// An item that fits either hand replaces the weaker weapon.
static CharacterSlotType ChooseSlot(const ZR_Core::EquipmentItemDesc& item, const ZR_Core::CharacterDesc& hero) {
    using enum CharacterSlotType;
    const EquipmentItemType type = Balance().AllRecipes[item.BalanceID]->ItemType;
    for (const CharacterSlotType slot : {Chest, Helmet})
        if (CanContainItem(slot, type)) return slot;
    const auto canHold = [&](CharacterSlotType hand) {
        return CanContainItem(hand, type) && Balance().IsCharacterHasWeaponSlot(hero.Type, hand);
    };
    if (!canHold(LeftWeapon)) return RightWeapon;
    if (!canHold(RightWeapon)) return LeftWeapon;
    const auto strength = [&](CharacterSlotType hand) {
        return Village().InventoryEquip->GetEquippedItem(hero.DBID, hand)->GetStatModifier();
    };
    return strength(RightWeapon) < strength(LeftWeapon) ? RightWeapon : LeftWeapon;
}

void ArsenalCharactersSubpanel::EquipItem(const ZR_Core::EquipmentItemDesc& item,
                                          const engine::Handle<IReplaceableTarget>& target) {
    const auto row = engine::As<ArsenalCharacterScrollItem>(target);
    const HeroRef hero = row ? row->Character() : nullptr;
    if (!hero || !Village().InventoryEquip->HasUnequippedItem(item.DBID)) return;
    if (hero->IsTrial()) return UIMessageBoard::Instance().ShowMessage(UIMessageBoardType::CannotEquipTrialCharacter);
    const CharacterSlotType slot = ChooseSlot(item, *hero);
    const StatChange change = StatChange::Of(*hero, item, slot);
    PlayerActions::EquipItem(*hero, item, slot); // fills the rows again, so `row` may show another hero now
    for (const Row& newRow : m_items)
        if (newRow->Character() == hero) newRow->ShowChange(change.Value, change.IsDamage);
    if (const auto list = engine::As<IEquipmentList>(OtherSubpanel())) list->ResetSelection(/*onlySecond*/ false);
}

bool ArsenalCharactersSubpanel::IsCanDrag() const {
    const auto other = engine::As<ArsenalCharactersSubpanel>(OtherSubpanel());
    return other && IsVisible(other->State()) && other->DisplayType() != DisplayType();
}

void ArsenalCharactersSubpanel::ReplaceCharacter(const ArsenalCharacterScrollItem& target,
                                                 const ArsenalCharacterScrollItem& dragged) {
    if (!dragged.Character()) return;
    const BXList<int32_t> arrivingHeroes{dragged.Character()->DBID};
    BXList<int32_t> leavingHeroes;
    if (target.Character()) leavingHeroes.Add(target.Character()->DBID);
    const bool isExchange = !leavingHeroes.empty(), isLeavingShip = !IsDrakkar() && !isExchange;
    // During the search for a battle, enough heroes must stay on the ship.
    if (isLeavingShip && CallIfRegistered(&IBattleSearch::IsAnyControllerInProcess) &&
        !Village().Arsenal().IsDrakkarReadyWithout(arrivingHeroes[0]))
        return UIMessageBoard::Instance().ShowMessage(UIMessageBoardType::NoCharactersForStartBattle);
    const BXList<int32_t>& toDrakkar = IsDrakkar() ? arrivingHeroes : leavingHeroes;
    const BXList<int32_t>& fromDrakkar = IsDrakkar() ? leavingHeroes : arrivingHeroes;
    // Characters on trial don't take up a slot, so another character may not fit in their place.
    if (!Village().Arsenal().CanMoveCharacters(toDrakkar, fromDrakkar))
        return UIMessageBoard::Instance().ShowMessage(UIMessageBoardType::NotEnoughCharacterSlots);
    PlayerActions::MoveCharacters(toDrakkar, fromDrakkar);
}
