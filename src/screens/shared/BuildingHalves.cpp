// The ways into the halves of buildings.

#include "app/utils/Assert.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/VillageSessionClient.h"
#include "client/workflow/ITutorialFlow.h"
#include "core/diagnostics/Assert.h"
#include "game/balance/BalanceManager.h"
#include "screens/shared/StoreCharacterInfoUtils.h"
#include "screens/shared/SubpanelTabs.h"
#include "screens/shared/VillageSubpanels.h"
#include "village/buildings/SmithingProcess.h"
#include "village/buildings/VillageBuildingsController.h"
#include "village/heroes/Arsenal.h"
#include "village/heroes/GreatHall.h"
#include "village/items/InventoryEquip.h"
#include "village/session/OwnCopy.h"

using enum PanelSide;
using enum SubpanelType;
using ZR_Core::Managers::BalanceManager;

/// Chooses the first tab of its class that fits, also when it is on already.
template <class Tab, class F> static void Select(UIToggleGroupBehaviour& tabs, F isWanted) {
    // Toggles of other classes fail the cast and are skipped. If no tab fits, the selection stays
    // as it was.
    const auto& all = tabs.Toggles();
    for (int32_t i = 0; i < all.Count(); ++i)
        if (const auto* tab = dynamic_cast<const Tab*>(all[i].Get()); tab && isWanted(*tab))
            return tabs.SetSelectedIndex(i);
}

// ---- Smithy and shrine

void VillageSubpanels::ShowStartSmith() {
    m_needSelectHolder = m_rightHolder;
    ShowEquipment(Left);
    ShowAnew(Right, SmithSchemes);
}

void VillageSubpanels::ShowEquipment(::PanelSide side) {
    // The half is looked up on the left whatever `side` is; `side` only decides which holder shows
    // it.
    if (ExistsOrLog(SmithEquipment)) TryShowSubpanel(GetHolderBySide(side), GetPanel(SmithEquipment, Left));
}

void VillageSubpanels::SmithRecipeSelected(const RecipeDesc& recipe) {
    // The null item means that something new is forged. SmithEquipmentItemSelected passes an item
    // here to have it reforged.
    Tell<IEquipmentCraftSubpanel>(SmithCraft, Right, [&](auto& craft) { craft.SetRecipe(recipe, nullptr); });
    ShowAnew(Left, SmithSupplies);
    ShowAnew(Right, SmithCraft);
}

void VillageSubpanels::SmithEquipmentItemSelected(const EquipmentItemDesc& reforged) {
    const auto recipe = BalanceManager::Instance().GetCraftingRecipe(reforged.BalanceID);
    Tell<IEquipmentCraftSubpanel>(SmithCraft, Right, [&](auto& craft) {
        // The craft half gets a new object made from the item, so it doesn't depend on how long
        // the caller's reference lives.
        craft.SetRecipe(*recipe, base::Make<EquipmentItemDesc>(OwnCopy(reforged)));
    });
    ShowAnew(Left, SmithSupplies);
    ShowAnew(Right, SmithCraft);
    HideAllTabs();
}

void VillageSubpanels::ShowProcess(VillageProcess* process) {
    auto* const smithing = dynamic_cast<SmithingProcess*>(process);
    // Processes of other kinds are ignored, and so is null, for which the cast gives null as well.
    if (!smithing) return;
    Tell<ISmithProcessesSubpanel>(SmithProcesses, Left, [&](auto& processes) { processes.SetProcess(*smithing); });
    ShowAnew(Left, SmithProcesses);
    Tell<Half>(SmithCraft, Right, [&](Half& craft) {
        // A craft half that is already on screen keeps what it shows. The process is handed over
        // only when the half has to be brought in.
        if (IsVisible(craft.State())) return;
        dynamic_cast<IEquipmentCraftSubpanel&>(craft).SetProcess(*smithing);
        ShowSubPanel(*m_rightHolder, craft);
    });
    // The left holder is the one to select here, since the list of processes is on the left; the
    // ShowStart methods name the right one.
    m_needSelectHolder = m_leftHolder;
}

void VillageSubpanels::ShrineRuneSelected() { BX::Core::Engine::Assert::Throw("Not implemented"); }

// ---- Trader

void VillageSubpanels::ShowStartKnorr(KnorrPanelState state) {
    m_needSelectHolder = m_rightHolder;
    Select<KnorrTabBehaviour>(*_knorrToggleGroupBehaviour, [&](const auto& tab) { return tab.State() == state; });
    ShowTabs(_knorrToggleGroupBehaviour, true);
}

void VillageSubpanels::OnKnorrToggleChanged(UIToggleBehaviour& toggle) {
    // The callback reads the member when it runs, not when the tab was clicked. If the tabs change
    // in between, the supplies get the latest state.
    const auto showSupplies = [this] {
        ShowSubpanelAsync<IKnorrSuppliesSubpanel>(
            KnorrSupplies, Left, [this](auto& supplies) { supplies.SetCurrentState(m_currentKnorrState); });
    };
    // Stored before the switch, because showSupplies takes the state from this member.
    m_currentKnorrState = dynamic_cast<const KnorrTabBehaviour&>(toggle).State();
    switch (m_currentKnorrState) {
    // The comma runs both calls from left to right: the supplies are requested first, then the
    // store on the other side.
    case KnorrPanelState::Materials: return showSupplies(), ShowKnorrMaterialsStore();
    case KnorrPanelState::Runes: return showSupplies(), ShowKnorrRunesStore();
    case KnorrPanelState::Rings: return showSupplies(), ShowSubpanelAsync(KnorrRingsStore, Right);
    case KnorrPanelState::Cards:
        showSupplies();
        ShowSubpanelAsync(KnorrCardsStore, Right);
        return PlayersVillage().ViewNewCards();
    // Ammunition is the one tab that puts the equipment on the left in place of the trader's
    // supplies.
    case KnorrPanelState::Ammunition: return ShowEquipment(Left), ShowSubpanelAsync(KnorrAmmunition, Right);
    case KnorrPanelState::Undefined: break;
    }
    // Reached for Undefined and for values without a case, as the other cases return.
    throw base::ArgumentOutOfRangeException("state", base::EnumText(m_currentKnorrState));
}

// ---- Shipyard

void VillageSubpanels::ShowStartShipyard(ShipyardPanelState state) {
    m_needSelectHolder = m_rightHolder;
    ShowAnew(Left, ShipyardSupplies);
    // No store is shown here, because the supplies lead to the one that belongs to the tab they
    // are given.
    Tell<IShipyardSuppliesSubpanel>(ShipyardSupplies, Left, [&](auto& half) { half.SetCurrentTabState(state); });
}

/// The supplies lead to the store that belongs to them, so they are told only when they come.
void VillageSubpanels::ShowShipyardStore(ShipyardPanelState state, ::SubpanelType store) {
    Tell<Half>(ShipyardSupplies, Left, [&](Half& supplies) {
        // Supplies that are on screen already are left alone: giving them a tab again would make
        // them lead to a store once more.
        if (IsVisible(supplies.State())) return;
        ShowSubPanel(*m_leftHolder, supplies);
        dynamic_cast<IShipyardSuppliesSubpanel&>(supplies).SetCurrentTabState(state);
    });
    ShowSubPanel(Right, store);
}

void VillageSubpanels::ShowShipyardHeadsStore() { ShowShipyardStore(ShipyardPanelState::Heads, ShipyardHeadsStore); }
void VillageSubpanels::ShowShipyardDrakkarStore() {
    ShowShipyardStore(ShipyardPanelState::Drakkar, ShipyardDrakkarStore);
}

void VillageSubpanels::ForceChangeShipyardState() {
    // Changes only the tab. It is up to the supplies what follows from it, and neither half is
    // shown here.
    Tell<IShipyardSuppliesSubpanel>(ShipyardSupplies, Left,
                                    [](auto& half) { half.SetCurrentTabState(ShipyardPanelState::Drakkar); });
}

// ---- Heroes

void VillageSubpanels::ShowStartArsenalFrom(CharactersSubpanelOpenSourceType source) {
    m_needSelectHolder = m_rightHolder;
    // Both possible right halves are prepared, because the selected tab decides only in
    // ShowActiveTab which one appears.
    Tell<IArsenalCharactersSubpanel>(DrakkarCharacters, Right, [&](auto& heroes) { heroes.SetOpenSource(source); });
    Tell<IArsenalCharactersSubpanel>(ArsenalCharacters, Right, [&](auto& heroes) {
        heroes.SetOpenSource(source);
        heroes.SetDisplayType(CharactersDisplayType::Raid);
    });
    ShowActiveTab(Left);
    ShowActiveTab(Right);
}

void VillageSubpanels::ShowStartArsenalRaid() {
    // Selected before the arsenal opens, since ShowActiveTab takes the half from the selected tab.
    m_arsenalRightTabGroup->SetSelectedIndex(1);
    ShowStartArsenal();
}

void VillageSubpanels::ShowStartArsenalForEquip() {
    m_needSelectHolder = m_rightHolder;
    Tell<IArsenalCharactersSubpanel>(ArsenalCharacters, Right, [](auto& heroes) {
        heroes.SetOpenSource(CharactersSubpanelOpenSourceType::None);
        heroes.SetDisplayType(CharactersDisplayType::Raid);
    });
    ShowAnew(Left, SmithEquipment);
    // For example, if the first item fits a hero on the drakkar, or the inventory is empty, the
    // drakkar's heroes appear; if it fits none of them, the raid's do.
    ShowAnew(Right, IsFirstItemForRaid() ? ArsenalCharacters : DrakkarCharacters);
}

/// Nobody on the drakkar can wear it.
bool VillageSubpanels::IsFirstItemForRaid() {
    // Only the first entry in the inventory's own order counts, whatever the other items are.
    const auto& items = Village().InventoryEquip->Inventory();
    if (items.empty()) return false;
    const auto& recipe = *BalanceManager::Instance().AllRecipes[items.begin()->Value->BalanceID];
    // The recipe holds its wearers as a set of flags, so each hero's type is turned into a flag to
    // test it. With no heroes on the drakkar, none_of is true and the item counts as one for the
    // raid.
    return std::ranges::none_of(Buildings().Arsenal().DrakkarCharacters(), [&](auto& hero) {
        return HasAnyFlag(recipe.CharacterViewTypes, ToCharacterViewTypeFlag(hero.Value->Type));
    });
}

void VillageSubpanels::ShowActiveTab(::PanelSide side) {
    if (!IsInGreatHall()) return;
    // A side that shows a hero's view returns to the half the view has covered. Without such a
    // view, or if it remembers no half, the selected tab decides.
    const auto* const view = dynamic_cast<const IGreatHallCharacterSubpanel*>(GetCurrentSubpanel(side).Get());
    if (const auto previous = view ? view->PreviousSubpanel() : nullptr)
        return ShowSubPanel(GetHolderBySide(side), *previous);
    const auto& tabs = side == Left ? *m_arsenalLeftTabGroup : *m_arsenalRightTabGroup;
    ShowSubPanel(side, tabs.SelectedToggle().GetObject().Get<ArsenalTab>()->SubpanelType());
}

void VillageSubpanels::ShowCharacter(const CharacterDesc& character, ::PanelSide side) {
    Tell<IArsenalCharacterSubpanel>(ArsenalCharacter, side, [&](auto& half) {
        half.SetCharacter(character);
        half.SetOpenSource(OpenSourceType::Arsenal, false);
    });
    ShowAnew(side, ArsenalCharacter);
}

void VillageSubpanels::ShowOtherCharacter(const CharacterDesc& character, const base::Ref<HeroesOfPlayer>& heroes,
                                          bool isOtherPlayer) {
    Tell<IArsenalCharacterSubpanel>(ArsenalCharacter, Right, [&](auto& half) {
        half.LoadCharacter(heroes);
        half.SetCharacter(character);
        // The sources are combined as flags, whereas ShowCharacter gives the arsenal alone.
        half.SetOpenSource(OpenSourceType::Statistics | OpenSourceType::Arsenal, isOtherPlayer);
    });
    ShowAnew(Right, ArsenalCharacter);
}

void VillageSubpanels::ShowCharacterView(const ICharacterInfo& character, ::PanelSide side, CharacterSource source) {
    Tell<IGreatHallCharacterSubpanel>(GreatHallCharacter, side, [&](auto& half) {
        // Remembered so that ShowActiveTab can bring this half back. It has to be read before
        // ShowAnew replaces it.
        if (const auto current = engine::As<Half>(GetCurrentSubpanel(side))) half.SetPreviousSubpanel(current);
        half.SetCharacter(character, source);
    });
    ShowAnew(side, GreatHallCharacter);
}

void VillageSubpanels::ShowOtherCharacterView(const CharacterDesc& character, const base::Ref<HeroesOfPlayer>& heroes) {
    HideAllTabs();
    Tell<IGreatHallCharacterSubpanel>(GreatHallCharacter, Left,
                                      [&](auto& half) { half.SetOtherCharacter(character, heroes); });
    // Another player's hero is shown on the left without noting the half it covers, unlike in
    // ShowCharacterView.
    ShowAnew(Left, GreatHallCharacter);
}

void VillageSubpanels::ShowStoreCharacter(const StoreCharacterInfo& character) {
    m_needSelectHolder = m_rightHolder;
    // The two sides show the same offer: the view of the hero on the left and the details on the
    // right.
    ShowCharacterView(character, Left, CharacterSource::Store);
    Tell<IArsenalCharacterSubpanel>(ArsenalCharacter, Right, [&](auto& half) {
        half.SetCharacter(character);
        half.SetOpenSource(OpenSourceType::GreatHall, false);
    });
    ShowAnew(Right, ArsenalCharacter);
}

/// Who is sold in it.
static BXList<StoreCharacterInfo> OffersOf(ComicsBundleType bundle) {
    BXList<StoreCharacterInfo> offers;
    const auto add = [&](PremiumCharacterType type) {
        offers.Add(StoreCharacterInfoUtils::CreateDefault(ToCharacterType(type)));
    };
    // A bundle for one character gives a list of one, whether or not the player has that
    // character.
    if (bundle != ComicsBundleType::AllCharacters) return add(ToPremiumCharacterType(bundle)), offers;
    // The full bundle lists only the characters still missing. With two missing the list has 2
    // entries; with none there is nothing to sell, and it throws.
    for (const auto type : Buildings().GreatHall().GetMissingPremiumCharacters()) add(type);
    if (offers.empty())
        throw BX::Core::AssertionException(
            "There are no non-bought premium characters, but player is attempting to buy ones.");
    return offers;
}

void VillageSubpanels::ShowComicsBundleInfo(ComicsBundleType bundle) {
    // Worked out first, so that the exception for an empty offer comes before any half has
    // changed.
    const auto offers = OffersOf(bundle);
    m_needSelectHolder = m_rightHolder;
    Tell<IGreatHallCharacterSubpanel>(GreatHallCharacter, Left, [&](auto& half) { half.SetComicsBundleInfo(bundle); });
    ShowAnew(Left, GreatHallCharacter);
    Tell<IArsenalCharacterSubpanel>(ArsenalCharacter, Right, [&](auto& half) {
        // Two or more offers are shown as a list. A single one, even from the full bundle, is
        // shown like any other character, and offers[0] exists because OffersOf never returns an
        // empty list.
        if (offers.Count() > 1)
            half.SetCharactersListForComicsBundle(offers);
        else
            half.SetCharacter(offers[0]);
        half.SetOpenSource(OpenSourceType::None, false);
    });
    ShowAnew(Right, ArsenalCharacter);
    // Kept apart from the setup above, so that the refresh follows the request to show the half.
    Tell<IArsenalCharacterSubpanel>(ArsenalCharacter, Right,
                                    [](auto& half) { half.RefreshCharacterForComicsBundle(); });
}

void VillageSubpanels::ShowEquipmentInfo(const ShownEquipment& equipment, ::PanelSide side) {
    // While a tutorial package is playing, the request is dropped and the side keeps its half.
    if (Ask(&ZR_Client::ITutorialFlow::IsPackagePlaying)) return;
    Tell<Half>(SmithEquipmentInfo, side, [&](Half& half) {
        auto& info = dynamic_cast<IEquipmentInfoSubpanel&>(half);
        // When the info is already open, it is the current half itself. Recording it then would
        // make it its own predecessor and lose the half to return to.
        if (!IsVisible(half.State())) info.SetPreviousSubpanel(engine::As<Half>(GetCurrentSubpanel(side)));
        info.SetEquipment(equipment);
    });
    ShowAnew(side, SmithEquipmentInfo);
}
