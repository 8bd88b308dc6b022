/*
 * Ties messages to the presses by which a player causes them, as a table that a test can walk
 * through. Each row has a function that opens a screen, and the widgets to press there in turn.
 * The functions differ in whom they ask: the village header for a building, a container for a
 * panel, or the halves of the screen for a particular view. Go has to run before the presses, and
 * some functions first change the village or pick an item or a hero, so that the widgets are there
 * to be pressed.
 */
#pragma once

#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/deeds/BuildingDeeds.h"
#include "core/utils/RandomUtils.h"
#include "game/balance/BalanceManager.h"
#include "screens/shared/SubpanelsContainer.h"
#include "screens/shared/VillageOverlayUpperContainer.h"
#include "screens/shared/halves/VillageSubpanels.h"
#include "screens/shared/prices/StoreCharacterInfoUtils.h"
#include "ui/screens/PanelType.h"
#include "village/buildings/Smithy.h"
#include "village/heroes/Arsenal.h"
#include "village/items/InventoryEquip.h"

/// An action of a player: the message that the host or a service receives, and the way to the screen where it is done.
struct Errand {
    // Commands go by the name of their type, while requests to a service have a plain word, such
    // as "exchange-resources".
    std::string_view Word;
    // A plain function pointer, so a destination can't carry data: its building, panel or tab has
    // to be fixed at compile time as a template argument.
    void (*Go)();
    // Spaces separate the names, so a text that is split over two lines needs a space at the
    // break, or two names would run together.
    std::string_view Presses; ///< names of widgets, with a part of the path where it is needed
};

template <VillageBuildingType Building> void GoInto() {
    BX::Core::Ask(&IVillageHeader::ShowBuilding, Building, nullptr);
}
template <PanelType Screen> void GoTo() { SubpanelsContainer::Current()->ShowPanel(Screen); }
template <PanelType Screen> void GoAbove() { VillageOverlayUpperContainer::Current()->ShowPanel(Screen); }
// Show is a member function of the halves and Arguments are its parameters. Since all are template
// arguments, the lambda captures nothing. For example, GoToTrader with Rings opens Knorr and calls
// ShowStartKnorr(KnorrPanelState::Rings).
template <VillageBuildingType Building, auto Show, auto... Arguments> void GoToHalves() {
    VillageSubpanels::OpenIn(Building, [](VillageSubpanels& halves) { (halves.*Show)(Arguments...); });
}
// A variable template that holds a function's address, so rows can name it without parentheses,
// with the tab as the only choice left open.
template <KnorrPanelState Tab>
constexpr auto GoToTrader = GoToHalves<VillageBuildingType::Knorr, &VillageSubpanels::ShowStartKnorr, Tab>;
template <ShipyardPanelState Tab>
constexpr auto GoToShipwright = GoToHalves<VillageBuildingType::Shipyard, &VillageSubpanels::ShowStartShipyard, Tab>;
/// Cancels the upgrade of the smithy, since nobody can forge while it lasts.
inline void GoToSmith() {
    Deeds::CancelBuildingUpgrade(Village().Smithy());
    GoToHalves<VillageBuildingType::Smithy, &VillageSubpanels::ShowStartSmith>();
}
/// Opens the reforging screen of an ordinary item that no hero is wearing.
inline void GoToReforge() {
    // Repeated here because this way doesn't lead through GoToSmith.
    Deeds::CancelBuildingUpgrade(Village().Smithy());
    VillageSubpanels::OpenIn(VillageBuildingType::Smithy, [](VillageSubpanels& halves) {
        // Takes the first item that fits and stops. If none does, no item is selected and the
        // smithy stays as it was opened.
        for (const auto& [id, item] : Village().InventoryEquip->Inventory()) {
            const auto* const recipe = Balance().CraftingRecipes.Find(item->BalanceID);
            // The recipe is tested first because items without one have no materials to look at.
            // Its first material has to be metal, as the presses of the reforging row go through
            // "metal/qualities/rare".
            if (recipe && item->MainMaterial == MaterialQuality::Trash &&
                (*recipe)->Materials[0].Type == MaterialType::Metal)
                return halves.SmithEquipmentItemSelected(*item);
        }
    });
}
constexpr auto GoToHeroes = GoToHalves<VillageBuildingType::GreatHall, &VillageSubpanels::ShowStartArsenal>;
constexpr auto GoToArmoury = GoToHalves<VillageBuildingType::GreatHall, &VillageSubpanels::ShowStartArsenalForEquip>;
inline void GoToHero() {
    VillageSubpanels::OpenIn(VillageBuildingType::GreatHall, [](VillageSubpanels& halves) {
        // A random hero, so repeated errands don't depend on a single one, who may have no dice to
        // throw, for instance. With no heroes, nothing is shown.
        const auto heroes = Village().Arsenal().Characters().Values();
        if (!heroes.empty()) halves.ShowCharacter(*BX::Core::RandomUtils::GetRandomElement(heroes), PanelSide::Left);
    });
}
inline void GoToProfile() {
    // The profile belongs to no building, hence Open instead of OpenIn.
    VillageSubpanels::Open([](VillageSubpanels& halves) { halves.ShowProfileFull(false); });
}
inline void GoToHire() {
    VillageSubpanels::OpenIn(VillageBuildingType::GreatHall, [](VillageSubpanels& halves) {
        // Builds a default swordsman instead of looking for one in the store, so no offer has to
        // be found first.
        halves.ShowStoreCharacter(StoreCharacterInfoUtils::CreateDefault(CharacterType::Swordsman));
    });
}
// Lets rows without a way still have a function to call, so Go is never null. The daily reward and
// the extra league reward use it and need just "yes".
inline void Stay() {} // opens by itself

// Where a certain row of a list is needed, any row is pressed, and sooner or later the right one.
inline const Errand Errands[] = {
    {"CmdUpgradeBuildingDesc", GoInto<VillageBuildingType::Shipyard>, "upgrade/start yes"},
    {"CmdInstantFinishUpgradeDesc", GoInto<VillageBuildingType::GreatHall>, "upgrade/start yes running/finish yes"},
    {"CmdCancelUpgradeDesc", GoInto<VillageBuildingType::Shipyard>, "upgrade/start yes running/cancel yes"},

    {"CmdStartSmithingProcessDesc", GoToSmith, "scheme scheme/forge metal/qualities/plain needs/main start/forge yes"},
    {"CmdFinishProductionProcessInstantlyDesc", GoToSmith,
     "scheme scheme/forge metal/qualities/plain needs/main start/forge yes work/finish option yes"},
    {"CmdCancelProductionProcessDesc", GoToSmith,
     "scheme scheme/forge metal/qualities/plain needs/main start/forge yes work/cancel yes"},
    {"CmdBuySmithDesc", GoToSmith,
     "scheme scheme/forge metal/qualities/plain needs/main start/forge yes "
     "ready/forge scheme scheme/forge metal/qualities/plain needs/main start/forge yes"},
    {"CmdStartReforgingProcessDesc", GoToReforge, "metal/qualities/rare needs/main start/forge yes"},
    {"CmdDestroyEquipmentItemDesc", GoToSmith, "item buttons/destroy yes"},

    {"CmdStartRunespellProcessDesc", GoInto<VillageBuildingType::Shrine>, "glyph buttons/make"},
    {"CmdSetGlyphDesc", GoInto<VillageBuildingType::Shrine>, "places/first buttons/unequip"},
    {"start-item-enchantment", GoInto<VillageBuildingType::Shrine>,
     "tabs/passive glyph buttons/make tabs/enchant item places/first"},
    {"apply-item-enchantment", GoInto<VillageBuildingType::Shrine>,
     "tabs/passive glyph buttons/make tabs/enchant item places/first options/first buttons/take yes"},

    {"CmdCollectVidezevudOfferingsDesc", GoInto<VillageBuildingType::Videzevud>, "ways/open"},
    {"CmdPurchasePremiumTimeDesc", GoTo<PanelType::PremiumStorePanel>, "offer_0/buy yes"},

    {"CmdBuyCharactersCountDesc", GoToHeroes, "add_place yes"},
    {"CmdBuyCharacterDesc", GoToHire, "hire/offer/buy yes"},
    {"CmdDeleteCharacterDesc", GoToHero, "gear_tab buttons/fire yes"},
    {"CmdMoveCharactersDesc", GoToHeroes,
     "left_tabs/DrakkarCharacters right_tabs/ArsenalCharacters "
     "DrakkarCharacters/content/ready/list/content/hero>ArsenalCharacters/content/ready/list/content/hero"},
    {"CmdEquipItemDesc", GoToArmoury, "item>hero"},
    {"CmdThrowDiceDesc", GoToHero, "dice/tab stats/throw"},
    {"CmdIncreaseLevelDesc", GoToHero, "dice/tab stats/throw stats/take yes"},

    {"CmdBuyResourcesDesc", GoToTrader<KnorrPanelState::Materials>, "pack_0/buy yes"},
    {"CmdUnpackResourcesDesc", GoTo<PanelType::KnorrPackagesSubpanel>, "opening/open"},
    {"exchange-resources", GoTo<PanelType::KnorrExchangePanel>,
     "sources/content/exchange_item targets/content/exchange_item content/ready/exchange yes"},
    {"CmdDiscreteConvertResourceDesc", GoTo<PanelType::KnorrExchangePanel>, "silver/few yes"},
    {"CmdBuyRingDesc", GoToTrader<KnorrPanelState::Rings>, "wearable wearable/buy yes"},
    {"CmdSetupRingDesc", GoToTrader<KnorrPanelState::Rings>, "wearable wearable/put_on"},
    {"CmdBuyCardDesc", GoToTrader<KnorrPanelState::Cards>, "card_offer buttons/choose option yes"},
    {"CmdApplyCardDesc", GoToTrader<KnorrPanelState::Cards>, "content/card buttons/use yes"},
    {"CmdBuyEquipmentDesc", GoToTrader<KnorrPanelState::Ammunition>, "equipment_offer equipment_offer/buy yes"},
    {"CmdBuyDrakkarHeadDesc", GoToShipwright<ShipyardPanelState::Heads>, "wearable wearable/buy yes"},
    {"CmdSetupDrakkarHeadDesc", GoToShipwright<ShipyardPanelState::Heads>, "wearable wearable/put_on"},

    {"CmdTakeTaskRewardDesc", GoTo<PanelType::DailyTasksPanel>, "tabs/general take/button"},
    {"CmdChangeDailyTaskDesc", GoTo<PanelType::DailyTasksPanel>, "tabs/daily task/change yes"},
    {"CmdWatchAdStreakDesc", GoTo<PanelType::DailyTasksPanel>, "tabs/adverts advert/watch"},
    {"CmdCollectAdStreakRewardDesc", GoTo<PanelType::DailyTasksPanel>, "tabs/adverts advert/watch advert/take"},
    {"CmdTakeDailyRewardDesc", Stay, "yes"},
    {"CmdProcessExtraLeagueRewardDesc", Stay, "yes"},
    {"CmdTakeBattlePassRewardDesc", GoAbove<PanelType::BattlePassPanel>, "free/touch yes"},
    {"CmdBattlePassOpenNextLevelDesc", GoAbove<PanelType::BattlePassPanel>, "window/right skip/button yes"},
    {"CmdTakeLeagueRewardDesc", GoTo<PanelType::LeaderboardsPanel>, "ready/take yes"},

    {"CmdBuySmileyDesc", GoToProfile, "emote/buy yes"},
    {"CmdAddWithReplacementToSmileysUsedInBattleDesc", GoToProfile, "emote/use emote_worn"},
};
