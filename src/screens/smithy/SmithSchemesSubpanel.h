#pragma once

#include "game/balance/BalanceRecords.h"
#include "screens/shared/items/EquipmentLook.h"
#include "screens/shared/items/Equipping.h"
#include "screens/shared/subpanels/VillageSubpanels.h"
#include "ui/lists/ZRScrollList.h"
#include "ui/lists/ZRScrollListItem.h"
#include "ui/toggles/UITabBehaviour.h"

namespace ZR_Client::UI::Village {

class SmithSchemesSubpanel;

/// A recipe.
class SchemeScrollItem final : public ZRScrollListItemOf<SchemeScrollItem> {
public:
    void OnInit() override;

    void SetDesc(const ZR_Core::BalanceRecord<ZR_Core::RecipeDesc>& recipe);
    const ZR_Core::BalanceRecord<ZR_Core::RecipeDesc>& Desc() const noexcept { return m_recipe; }
    /// Updates whether the item can be forged and how many are in progress.
    void Refresh();
    /// True if the player can forge the item in at least one quality.
    bool IsCanBeForged() const { return GetObstacle().empty(); }

    void SetFirstSelected() override { Select(true); }
    void ResetSelection() override { Select(false); }

    void OnCraftClick();
    void OnAlreadyMadeButtonClick();
    RECORD(SchemeScrollItem)

private:
    /// Returns a text that explains why the item can't be forged. Empty if it can.
    std::string GetObstacle() const;
    void Select(bool isChosen);

    engine::Handle<EquipmentView> m_view;
    engine::Handle<engine::SceneObject> m_craftButton, m_value; // only one is shown; the value is damage or health
    engine::Handle<engine::SceneObject> m_alreadyMadeButton;    // shown while a smith forges this item
    engine::Handle<engine::SceneObject> m_notEnoughSpaceIcon;   // shown instead while finished items wait for space
    engine::Handle<ZRText> m_alreadyMadeCount;

    engine::Handle<SmithSchemesSubpanel> m_subpanel;
    ZR_Core::BalanceRecord<ZR_Core::RecipeDesc> m_recipe;
};

/// The recipes for a type of character: weapons, shields, armour or helmets.
class SmithSchemesSubpanel final : public VillageBuildingSubpanel,
                                   public IEquipmentItemPanel,
                                   public ISmithSchemesSubpanel {
public:
    void Show() override;
    void Hide() override;

    void ItemSelected(SchemeScrollItem& row);
    void SetCharacterType(CharacterViewType type) override { m_currentType = type; }
    CharacterViewType CurrentCharacterViewType() const noexcept { return m_currentType; }

    void OnSelectedItemChanged(const base::Ref<ZR_Core::EquipmentItemDesc>& item) override;
    void ResetSecondSelection() override {}

    void OnNextButtonClick() { ChangeType(&GetNext); }
    void OnPrevButtonClick() { ChangeType(&GetPrevious); }
    RECORD(SmithSchemesSubpanel)

private:
    void OnGamepadFocusLost() override { Unselect(); }
    void ChangeType(CharacterViewType (*step)(CharacterViewType));
    void OnTabChanged(UIToggleBehaviour&) { FillScrollList(); }
    void FillScrollList();
    void RefreshRows();
    void Unselect();
    BXList<ZR_Core::BalanceRecord<ZR_Core::RecipeDesc>> GetFiltered() const;
    bool IsOnTab(const ZR_Core::RecipeDesc& recipe) const;

    engine::Handle<UIToggleGroupBehaviour> m_filtersGroup; // weapons, shields, armour, helmets
    engine::Handle<ZRScrollList> m_scrollList;
    base::Ref<engine::SceneObject> m_itemPrototype;
    engine::Handle<ZRText> m_currentTypeLabel;
    engine::Handle<engine::Image> m_currentTypeIcon;

    CharacterViewType m_currentType = CharacterViewType::Swordsman;
    BXList<engine::Handle<SchemeScrollItem>> m_currentItems;
    engine::Handle<SchemeScrollItem> m_lastSelected;
    Subscriptions m_shownSubscriptions;
};

}
