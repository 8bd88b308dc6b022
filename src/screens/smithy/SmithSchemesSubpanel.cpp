/*
 * Lists the recipes for one hero, filtered by tab, and tells on each row whether the item can be
 * forged now and, if not, why. Rows work out their state from the smithy and the village at each
 * Refresh, so most events only need to redraw them. A change of hero or the end of an upgrade goes
 * through FillScrollList, which rebuilds the rows if the recipes differ. The first click selects a
 * row and the second passes its recipe to the container. This list and the inventory beside it
 * clear each other's selection.
 */
#include "screens/smithy/SmithSchemesSubpanel.h"

#include "app/assets/AssetPathProvider.h"
#include "app/texts/TextProvider.h"
#include "base/Describe.h"
#include "base/Text.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "game/balance/BalanceManager.h"
#include "screens/smithy/SmithPanel.h"
#include "ui/touch/Locks.h"
#include "village/buildings/Smithy.h"
#include "village/items/InventoryJunk.h"

namespace ZR_Client::UI::Village {

DESCRIBE(SchemeScrollItem, Base<ZRScrollListItem>, m_view, m_craftButton, m_value, m_alreadyMadeButton,
         m_notEnoughSpaceIcon, m_alreadyMadeCount, OPERATION(OnCraftClick), OPERATION(OnAlreadyMadeButtonClick))
DESCRIBE(SmithSchemesSubpanel, Base<VillageBuildingSubpanel>, m_filtersGroup, m_scrollList, m_itemPrototype,
         m_currentTypeLabel, m_currentTypeIcon, OPERATION(OnNextButtonClick), OPERATION(OnPrevButtonClick))

// ---- Recipe

void SchemeScrollItem::OnInit() {
    ZRScrollListItemOf::OnInit();
    // A cast to a reference throws if the row is placed in another kind of panel, so a wrong setup
    // fails here and not at the first click.
    m_subpanel = dynamic_cast<SmithSchemesSubpanel&>(*Panel());
    ResetSelection();
}

void SchemeScrollItem::SetDesc(const BalanceRecord<ZR_Core::RecipeDesc>& recipe) {
    m_recipe = recipe;
    Refresh();
}

void SchemeScrollItem::Refresh() {
    int32_t running = 0, waiting = 0; // waiting: already forged, but the inventory is full
    for (const auto& [index, process] : PlayerSmithy().Processes())
        if (process->Recipe.ID == m_recipe->ID) ++(process->IsRunning() ? running : waiting);
    EquipmentLook look = EquipmentLook::Of(*m_recipe, MaterialQuality::Any);
    // Running work takes precedence over waiting work, and both over any obstacle. With one
    // process running and one waiting, the note says that the item is being made, the space icon
    // stays hidden and the counter shows 2.
    const bool isMade = running > 0 || waiting > 0;
    look.Note = isMade ? StringExt::Translate(running > 0 ? "lbl_scheme_is_made" : "lbl_scheme_waits") : GetObstacle();
    if (look.Note.empty()) look.Note = StringExt::Translate("lbl_scheme_can_be_forged");
    if (m_craftButton->IsActive() && !isMade)
        look.Note += ". " + look.Effect(); // the button hides the label with the effect
    m_view->Show(look);
    SetGrey(*m_craftButton, PlayerSmithy().IsUpgrading()); // a click still shows the required materials
    m_alreadyMadeButton->SetActive(running > 0);
    m_notEnoughSpaceIcon->SetActive(running == 0 && waiting > 0);
    m_alreadyMadeCount->GetObject().Parent()->SetActive(running + waiting > 0);
    m_alreadyMadeCount->SetText(base::ToText(running + waiting));
}

// Returns only the first obstacle, in the order upgrade, smiths, silver, materials. With neither a
// free smith nor enough silver, the note names the smith. An empty text means that nothing stands
// in the way.
std::string SchemeScrollItem::GetObstacle() const {
    const ::Smithy& smithy = PlayerSmithy();
    if (smithy.IsUpgrading()) return StringExt::Translate("lbl_scheme_smiths_build");
    // Processes that wait for space count too and keep their smith occupied: with 2 smiths, one
    // running and one waiting process leave none free.
    if (smithy.Processes().Count() >= smithy.MaxProcessesCount) return StringExt::Translate("lbl_scheme_no_free_smith");
    if (!::Village().HasResourceCount(ResourceType::Silver, Balance().GetCraftingCost(*m_recipe, /*reforging*/ false)))
        return StringExt::Translate("lbl_scheme_no_silver");
    // A large stock doesn't help if the smithy can't use that quality yet, so both conditions must
    // hold.
    const auto hasEnough = [&](const ZR_Core::MaterialDesc& material, MaterialQuality quality) {
        return smithy.IsMaterialQualityAvailable(quality) &&
               ::Village().InventoryJunk->GetMaterial(material.Type, quality).Count >= material.Count;
    };
    using enum MaterialQuality;
    // If any quality will do, a single one must still cover the whole amount: when 5 are needed, 3
    // of Trash and 4 of Ordinary aren't enough, although they add up to 7. The text's key is built
    // from the enum name of the type, so each material type needs a text with a matching key.
    for (const ZR_Core::MaterialDesc& material : smithy.GetTotalRequiredMaterials(*m_recipe, /*discount*/ 0))
        if (material.Quality != Any
                ? !hasEnough(material, material.Quality)
                : !hasEnough(material, Trash) && !hasEnough(material, Ordinary) && !hasEnough(material, Brilliant))
            return StringExt::Translate("lbl_scheme_no_" + base::ToLower(base::EnumText(material.Type)));
    return "";
}

void SchemeScrollItem::Select(bool isChosen) {
    m_view->SetState(isChosen ? ItemState::Chosen : ItemState::Usual);
    // Must come before Refresh, which reads the button's state to decide whether the note has to
    // include the effect.
    m_craftButton->SetActive(isChosen);
    m_value->SetActive(!isChosen);
    // OnInit resets the selection before SetDesc has supplied a recipe, and Refresh can't work
    // without one.
    if (m_recipe) Refresh();
}

void SchemeScrollItem::OnCraftClick() { m_subpanel->Container()->SmithRecipeSelected(*m_recipe); }

void SchemeScrollItem::OnAlreadyMadeButtonClick() {
    // Opens the first match, running or waiting, if several smiths work on the same recipe. Does
    // nothing if the process has ended in the meantime.
    for (const auto& [index, process] : PlayerSmithy().Processes())
        if (process->Recipe.ID == m_recipe->ID) return m_subpanel->Container()->ShowProcess(process.Get());
}

// ---- List

void SmithSchemesSubpanel::Show() {
    VillageBuildingSubpanel::Show();
    const auto refresh = [this](auto&&...) { RefreshRows(); };
    m_shownSubscriptions.Add(m_filtersGroup->EventSelectedToggleChange,
                             Method<&SmithSchemesSubpanel::OnTabChanged>(this));
    m_shownSubscriptions.Add(PlayerSmithy().EventProductionProcessStarted, refresh);
    m_shownSubscriptions.Add(PlayerSmithy().EventProductionProcessFinished, refresh);
    m_shownSubscriptions.Add(PlayerSmithy().EventUpgradeStarted, refresh);
    // Reads the smithy's recipes again, whereas RefreshRows would only redraw the rows that
    // already exist.
    m_shownSubscriptions.Add(PlayerSmithy().EventUpgradeFinished, [this](auto&&...) { FillScrollList(); });
    // The change between running and waiting is reported by the process itself, and it decides
    // which of the two marks a row shows.
    for (const auto& [index, process] : PlayerSmithy().Processes())
        m_shownSubscriptions.Add(process->EventRunningStateChanged, refresh);
    m_shownSubscriptions.Add(::Village().EventSilverChanged, refresh);
    m_shownSubscriptions.Add(::Village().InventoryJunk->EventMaterialCountChanged, refresh);
    // The hero is remembered between visits and may be disabled by now.
    if (PlayerSession().IsCharacterDisabled(m_currentType)) return OnNextButtonClick();
    FillScrollList();
}

void SmithSchemesSubpanel::Hide() {
    m_shownSubscriptions.Clear();
    // Only the selection is dropped. The rows stay, so that FillScrollList can reuse them at the
    // next Show.
    Unselect();
    VillageBuildingSubpanel::Hide();
}

void SmithSchemesSubpanel::RefreshRows() {
    for (const auto& row : m_currentItems)
        if (row) row->Refresh();
}

/// Keeps the list unchanged if it already shows the right recipes, for example after a visit to the forge.
void SmithSchemesSubpanel::FillScrollList() {
    m_currentTypeLabel->SetText(TextProvider::GetCharacterName(m_currentType));
    SetSprite(m_currentTypeIcon, AssetPathProvider::CharacterIcon(m_currentType));
    Unselect();
    const auto recipes = GetFiltered();
    const auto shows = [](const auto& row, const auto& recipe) { return row && row->Desc() == recipe; };
    // Equal means the same recipes in the same order and number. An empty result always takes the
    // long way, so the scroll list is cleared and given zero rows.
    if (!recipes.empty() && std::ranges::equal(m_currentItems, recipes, shows)) return RefreshRows();
    m_currentItems.Clear();
    m_scrollList->Clear();
    m_scrollList->AddItems<SchemeScrollItem>(*m_itemPrototype, recipes.Count(), [=, this](SchemeScrollItem& row) {
        // The number of rows added so far is the index of this row's recipe: 0 for the first, 1
        // for the second. That is why m_currentItems is cleared beforehand and why Add must follow
        // SetDesc. The lambda holds its own copy of the recipes.
        row.SetDesc(recipes[m_currentItems.Count()]);
        row.EventOnClick += Method<&SmithSchemesSubpanel::ItemSelected>(this);
        m_currentItems.Add(row);
    });
}

/// Sorts the best recipes first.
BXList<BalanceRecord<ZR_Core::RecipeDesc>> SmithSchemesSubpanel::GetFiltered() const {
    BXList<BalanceRecord<ZR_Core::RecipeDesc>> recipes;
    const auto hero = ToCharacterViewTypeFlag(m_currentType);
    for (const auto& recipe : PlayerSmithy().Recipes())
        if (HasAnyFlag(recipe->CharacterViewTypes, hero) && IsOnTab(*recipe)) recipes.Add(recipe);
    // Compares by rank and then by the modifier: (3, 10) comes before (3, 5), and both before (2,
    // 50). Ties keep the smithy's order, so repeated calls give the same sequence, which the
    // comparison in FillScrollList relies on.
    std::ranges::stable_sort(recipes, std::greater<>(),
                             [](const auto& recipe) { return std::pair(recipe->Rank, recipe->MaxStatModifierValue); });
    return recipes;
}

/// By its type, a shield is a weapon for the hand that holds it, so the tab depends on what the hero holds there.
bool SmithSchemesSubpanel::IsOnTab(const ZR_Core::RecipeDesc& recipe) const {
    // These numbers must match the order of the toggles in m_filtersGroup.
    constexpr int32_t Weapons = 0, Shields = 1, Armour = 2, Helmets = 3;
    const int32_t tab = m_filtersGroup->SelectedIndex();
    const auto hero = Balance().GetCharacterBalance(m_currentType);
    // A hand belongs to the tab if holding a shield and being on the shield tab are both true or
    // both false. For a hero with a sword on the right and a shield on the left, Weapons shows the
    // right hand and Shields the left.
    const bool showsRightHand = (hero->RightWeaponType == WeaponType::Shield) == (tab == Shields),
               showsLeftHand = (hero->LeftWeaponType == WeaponType::Shield) == (tab == Shields);
    // Needed because on Armour and Helmets the comparison above is also true for a hand without a
    // shield.
    const bool isTabForHands = tab == Weapons || tab == Shields;
    switch (recipe.ItemType) {
    case EquipmentItemType::RightWeapon: return isTabForHands && showsRightHand;
    case EquipmentItemType::LeftWeapon: return isTabForHands && showsLeftHand;
    case EquipmentItemType::AnyHandWeapon: return isTabForHands && (showsRightHand || showsLeftHand);
    case EquipmentItemType::Chest: return tab == Armour;
    case EquipmentItemType::Helmet: return tab == Helmets;
    }
    // An item type without a case above appears on no tab.
    return false;
}

/// Skips disabled heroes and NPCs. IsPlayerAI is true for players' characters, no matter who controls them.
void SmithSchemesSubpanel::ChangeType(CharacterViewType (*step)(CharacterViewType)) {
    // Always takes at least one step, then goes on until it meets an enabled hero. `step` must
    // therefore be able to reach one, or the loop doesn't end.
    do m_currentType = step(m_currentType);
    while (!IsPlayerAI(m_currentType) || PlayerSession().IsCharacterDisabled(m_currentType));
    FillScrollList();
}

// ---- Selection

void SmithSchemesSubpanel::Unselect() {
    // The member is emptied before the row is reset, so code that runs during the reset already
    // finds nothing selected.
    if (const auto row = std::exchange(m_lastSelected, nullptr)) row->ResetSelection();
}

/// A second click opens the forge.
void SmithSchemesSubpanel::ItemSelected(SchemeScrollItem& row) {
    // Has to be compared before Unselect, which forgets the last row.
    if (m_lastSelected == engine::Handle(row)) return row.OnCraftClick();
    Unselect();
    m_lastSelected = row;
    row.SetFirstSelected();
    // The cast gives null if the other half doesn't list equipment, and then there is no selection
    // to clear.
    if (const auto equipment = engine::As<IEquipmentList>(OtherSubpanel()))
        equipment->ResetSelection(/*onlySecond*/ false);
}

/// The player has selected something in the other half, the inventory.
void SmithSchemesSubpanel::OnSelectedItemChanged(const base::Ref<ZR_Core::EquipmentItemDesc>& item) {
    // Null means that the inventory has nothing selected, which ItemSelected itself can bring
    // about. Unselecting in that case would drop the recipe that was just clicked.
    if (item) Unselect();
}

}
