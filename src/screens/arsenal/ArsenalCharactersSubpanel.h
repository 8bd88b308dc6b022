#pragma once

#include "screens/arsenal/ArsenalCharacterScrollItem.h"
#include "screens/shared/items/Equipping.h"
#include "screens/shared/subpanels/VillageSubpanels.h"
#include "ui/lists/ZRScrollList.h"

class TutorialUniqueComponent;

/// The characters of a squad, or all of a player's characters, the strongest first. If the other half of the screen
/// shows the other squad, characters can be moved between the two. If it shows the inventory, characters can be
/// equipped.
class ArsenalCharactersSubpanel final : public VillageBuildingSubpanel,
                                        public IArsenalCharactersSubpanel,
                                        public IEquipmentItemPanel,
                                        public ICanEquipPanel {
public:
    using HeroRef = ArsenalCharacterScrollItem::HeroRef;
    using Row = engine::Handle<ArsenalCharacterScrollItem>;

    void Show() override;
    void Hide() override;

    // ---- Source

    void SetOpenSource(CharactersSubpanelOpenSourceType source) override { m_openSource = source; }
    void SetDisplayType(CharactersDisplayType type) override { _charactersDisplayType = type; }
    void LoadCharacters(const base::Ref<PlayerHeroes>& heroes) override { m_shownPlayer = heroes; }
    CharactersDisplayType DisplayType() const noexcept { return _charactersDisplayType; }
    /// One row for each slot, including empty ones.
    const BXList<Row>& Items() const noexcept { return m_items; }
    /// From 0 (the start of the list) to 1.
    void SetScrollListValue(float value) const { m_scrollList->SetValue(value); }
    bool IsInStatistics() const { return HasOpenSource(CharactersSubpanelOpenSourceType::Statistics); }

    // ---- Selection. The second selection marks the characters that can use the item selected in the other half.

    void ItemSelected(ArsenalCharacterScrollItem& row);
    void ResetSelection() override;
    void ShowCharacterInfo(const ArsenalCharacterScrollItem& row);
    void OnSelectedItemChanged(const base::Ref<ZR_Core::EquipmentItemDesc>& item) override;
    void ResetSecondSelection() override;

    // ---- Dropped items and characters

    void EquipItem(const ZR_Core::EquipmentItemDesc& item, const engine::Handle<IReplaceableTarget>& target) override;
    /// True if the other squad is shown, so that characters can be moved there.
    bool IsCanDrag() const;
    void ReplaceCharacter(const ArsenalCharacterScrollItem& target, const ArsenalCharacterScrollItem& dragged);

    void OnAddSlotClick();
    RECORD(ArsenalCharactersSubpanel)

private:
    bool HasOpenSource(CharactersSubpanelOpenSourceType source) const { return HasAnyFlag(m_openSource, source); }
    bool IsOtherPlayer() const { return HasOpenSource(CharactersSubpanelOpenSourceType::OtherPlayer); }
    bool IsDrakkar() const { return _charactersDisplayType == CharactersDisplayType::Drakkar; }
    BXList<HeroRef> GetCharacters() const;
    int32_t GetSlotsCount() const;
    engine::Handle<TutorialUniqueComponent> GetTutorialKeys() const;

    void UpdateCharacters();
    void FillRow(ArsenalCharacterScrollItem& row, const BXList<HeroRef>& heroes, int32_t index) const;
    void UpdateBuySlotRow(int32_t slotCount, bool hasFreeSlot);
    void UpdateTexts(const BXList<HeroRef>& heroes, int32_t slotCount) const;
    void ItemUnselected();
    void OnGamepadFocusLost() override { ItemUnselected(); }

    // Set by designers.
    CharactersDisplayType _charactersDisplayType{};
    int32_t _maxItemsInLine = 3;
    engine::Handle<ZRScrollList> m_scrollList;
    engine::Handle<ZRText> m_slotsCount, m_metascore, m_title;
    base::Ref<engine::SceneObject> m_itemPrototype, m_addPrototype;

    CharactersSubpanelOpenSourceType m_openSource = CharactersSubpanelOpenSourceType::None;
    base::Ref<PlayerHeroes> m_shownPlayer; // the heroes of the player whose statistics are open
    BXList<Row> m_items;
    engine::Handle<ArsenalAddCharacterScrollItem> m_addCharacter; // null if no more slots can be bought
    Row m_selectedRow;
    Subscriptions m_shownSubscriptions;
};
