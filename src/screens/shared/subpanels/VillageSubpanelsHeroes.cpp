// Operations of VillageSubpanels for characters.

#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "core/diagnostics/Assert.h"
#include "game/balance/BalanceManager.h"
#include "screens/shared/prices/StoreCharacterInfoUtils.h"
#include "screens/shared/subpanels/SubpanelTabs.h"
#include "screens/shared/subpanels/VillageSubpanels.h"
#include "village/buildings/VillageBuildingsController.h"
#include "village/heroes/Arsenal.h"
#include "village/heroes/GreatHall.h"
#include "village/items/InventoryEquip.h"

using enum PanelSide;
using enum SubpanelType;
using ZR_Core::Managers::BalanceManager;

void VillageSubpanels::ShowStartArsenalFrom(CharactersSubpanelOpenSourceType source) {
    m_needSelectHolder = m_rightHolder; // the gamepad starts there
    GetPanel<IArsenalCharactersSubpanel>(DrakkarCharacters, Right).SetOpenSource(source);
    auto& heroes = GetPanel<IArsenalCharactersSubpanel>(ArsenalCharacters, Right);
    heroes.SetOpenSource(source);
    heroes.SetDisplayType(CharactersDisplayType::Raid);
    ShowActiveTab(Left);
    ShowActiveTab(Right);
}

void VillageSubpanels::ShowStartArsenalRaid() {
    m_arsenalRightTabGroup->SetSelectedIndex(1); // the heroes for raids
    ShowStartArsenal();
}

/// Shows the inventory, and the heroes that its first item is for: those on the ship, or those for raids.
void VillageSubpanels::ShowStartArsenalForEquip() {
    m_needSelectHolder = m_rightHolder;
    auto& heroes = GetPanel<IArsenalCharactersSubpanel>(ArsenalCharacters, Right);
    heroes.SetOpenSource(CharactersSubpanelOpenSourceType::None);
    heroes.SetDisplayType(CharactersDisplayType::Raid);
    const bool isForRaid = IsFirstItemForRaid();
    m_arsenalLeftTabGroup->SetSelectedIndex(0);
    m_arsenalRightTabGroup->SetSelectedIndex(isForRaid);
    Reopen(Left, SmithEquipment);
    Reopen(Right, isForRaid ? ArsenalCharacters : DrakkarCharacters);
}

/// Returns true if no character on the ship can use the first item of the inventory.
bool VillageSubpanels::IsFirstItemForRaid() {
    const auto& items = Village().InventoryEquip->Inventory();
    if (items.empty()) return false;
    const auto& recipe = *BalanceManager::Instance().AllRecipes[items.begin()->Value->BalanceID];
    return std::ranges::none_of(Buildings().Arsenal().DrakkarCharacters(), [&](auto& hero) {
        return HasAnyFlag(recipe.CharacterViewTypes, ToCharacterViewTypeFlag(hero.Value->Type));
    });
}

void VillageSubpanels::ShowActiveTab(::PanelSide side) {
    if (!BuildingPanel::IsIn(VillageBuildingType::GreatHall)) return;
    const auto* const view = dynamic_cast<const IGreatHallCharacterSubpanel*>(GetCurrentSubpanel(side).Get());
    if (const auto previous = view ? view->PreviousSubpanel() : nullptr)
        return ShowSubPanel(GetHolderBySide(side), *previous);
    const auto getList = [](const auto& tabs) {
        return tabs->SelectedToggle().GetObject().template Get<ArsenalTab>()->SubpanelType();
    };
    if (getList(m_arsenalLeftTabGroup) == getList(m_arsenalRightTabGroup)) {
        // Don't show the same list twice. The left side's first tab is the equipment, which the right side lacks.
        m_arsenalLeftTabGroup->SetSelectedIndex(0);
        if (side == Right) ShowSubPanel(Left, getList(m_arsenalLeftTabGroup));
    }
    ShowSubPanel(side, getList(side == Left ? m_arsenalLeftTabGroup : m_arsenalRightTabGroup));
}

void VillageSubpanels::ShowArsenalTab(::PanelSide side, ::SubpanelType list) {
    ShowSubPanel(side, list);
    const auto otherSide = side == Left ? Right : Left;
    const auto other = engine::As<Half>(GetCurrentSubpanel(otherSide));
    if (!other || other->SubpanelType() != list) return;
    auto& tabs = otherSide == Left ? *m_arsenalLeftTabGroup : *m_arsenalRightTabGroup;
    tabs.SetSelectedIndex(1 - tabs.SelectedIndex()); // each side has two tabs
    ShowSubPanel(otherSide, tabs.SelectedToggle().GetObject().Get<ArsenalTab>()->SubpanelType());
}

void VillageSubpanels::ShowCharacter(const CharacterDesc& character, ::PanelSide side) {
    auto& half = GetPanel<IArsenalCharacterSubpanel>(ArsenalCharacter, side);
    half.SetCharacter(character);
    half.SetOpenSource(OpenSourceType::Arsenal, /*isOtherPlayer*/ false);
    Reopen(side, ArsenalCharacter);
}

void VillageSubpanels::ShowOtherCharacter(const CharacterDesc& character, const base::Ref<PlayerHeroes>& heroes,
                                          bool isOtherPlayer) {
    auto& half = GetPanel<IArsenalCharacterSubpanel>(ArsenalCharacter, Right);
    half.LoadCharacter(heroes);
    half.SetCharacter(character);
    half.SetOpenSource(OpenSourceType::Statistics | OpenSourceType::Arsenal, isOtherPlayer);
    Reopen(Right, ArsenalCharacter);
}

void VillageSubpanels::ShowCharacterView(const ICharacterInfo& character, ::PanelSide side, CharacterSource source) {
    auto& half = GetPanel<IGreatHallCharacterSubpanel>(GreatHallCharacter, side);
    if (const auto current = engine::As<Half>(GetCurrentSubpanel(side))) half.SetPreviousSubpanel(current);
    half.SetCharacter(character, source);
    Reopen(side, GreatHallCharacter);
}

void VillageSubpanels::ShowOtherCharacterView(const CharacterDesc& character, const base::Ref<PlayerHeroes>& heroes) {
    HideAllTabs();
    GetPanel<IGreatHallCharacterSubpanel>(GreatHallCharacter, Left).SetOtherCharacter(character, heroes);
    Reopen(Left, GreatHallCharacter);
}

void VillageSubpanels::ShowStoreCharacter(const StoreCharacterInfo& character) {
    m_needSelectHolder = m_rightHolder;
    ShowCharacterView(character, Left, CharacterSource::Store);
    auto& half = GetPanel<IArsenalCharacterSubpanel>(ArsenalCharacter, Right);
    half.SetCharacter(character);
    half.SetOpenSource(OpenSourceType::GreatHall, /*isOtherPlayer*/ false);
    Reopen(Right, ArsenalCharacter);
}

/// Returns the characters that are sold in the bundle.
static BXList<StoreCharacterInfo> GetBundleOffers(ComicsBundleType bundle) {
    BXList<StoreCharacterInfo> offers;
    const auto add = [&](PremiumCharacterType type) {
        offers.Add(StoreCharacterInfoUtils::CreateDefault(ToCharacterType(type)));
    };
    if (bundle != ComicsBundleType::AllCharacters) return add(ToPremiumCharacterType(bundle)), offers;
    for (const auto type : Buildings().GreatHall().GetMissingPremiumCharacters()) add(type);
    if (offers.empty())
        throw BX::Core::AssertionException(
            "There are no non-bought premium characters, but player is attempting to buy ones.");
    return offers;
}

void VillageSubpanels::ShowComicsBundleInfo(ComicsBundleType bundle) {
    const auto offers = GetBundleOffers(bundle);
    m_needSelectHolder = m_rightHolder;
    GetPanel<IGreatHallCharacterSubpanel>(GreatHallCharacter, Left).SetComicsBundleInfo(bundle);
    Reopen(Left, GreatHallCharacter);
    auto& half = GetPanel<IArsenalCharacterSubpanel>(ArsenalCharacter, Right);
    if (offers.Count() > 1)
        half.SetCharactersListForComicsBundle(offers);
    else
        half.SetCharacter(offers[0]);
    half.SetOpenSource(OpenSourceType::None, /*isOtherPlayer*/ false);
    Reopen(Right, ArsenalCharacter);
    half.RefreshCharacterForComicsBundle();
}
