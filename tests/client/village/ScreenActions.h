/*
 * Describes how to provoke messages through the user interface: a row of the table names a
 * message, a function that opens the right screen, and the widgets to press there. The openers are
 * small functions without parameters, many made from templates, so that building, panel and tab
 * are fixed at compile time and a row holds nothing but constants. Many rows first bring about the
 * state they need, as the row for cancelling an upgrade starts one. The openers work on the
 * current village and its screen containers, so a village has to be shown before one is called.
 */
#pragma once

#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/actions/BuildingActions.h"
#include "core/utils/RandomUtils.h"
#include "game/balance/BalanceManager.h"
#include "screens/shared/SubpanelsContainer.h"
#include "screens/shared/VillageOverlayUpperContainer.h"
#include "screens/shared/prices/StoreCharacterInfoUtils.h"
#include "screens/shared/subpanels/VillageSubpanels.h"
#include "ui/screens/PanelType.h"
#include "village/buildings/Smithy.h"
#include "village/heroes/Arsenal.h"
#include "village/items/InventoryEquip.h"

/// An action of a player: the message that the host or a service receives, and the way to the screen where it is done.
struct ScreenAction {
    // Two spellings occur in the table: names beginning with Cmd and hyphenated ones such as
    // "start-item-enchantment". Both string members are views that own no text, so a row must be
    // built from literals or other strings that outlive it.
    std::string_view MessageName;
    // A plain function pointer, so an opener can't carry state. Whatever it needs has to be a
    // template argument or be looked up when it runs.
    void (*OpenScreen)();
    /// The widgets to press, one after another. Each name is the end of a widget's path, such as "buy" or "offer/buy".
    /// "a>b" drags a to b, and "yes" is the first button of the message board in front.
    std::string_view WidgetNames;
};

// The building is a template argument so that OpenBuilding<VillageBuildingType::Shipyard> is
// itself a function without parameters, which fits ScreenAction::OpenScreen.
template <VillageBuildingType Building> void OpenBuilding() {
    BX::Core::CallIfRegistered(&IVillageHeader::ShowBuilding, Building, nullptr);
}
// Current() is evaluated when the opener runs, not when the table is set up, so the container must
// exist by then but may be replaced between two actions.
template <PanelType Screen> void OpenPanel() { SubpanelsContainer::Current()->ShowPanel(Screen); }
template <PanelType Screen> void OpenOverlay() { VillageOverlayUpperContainer::Current()->ShowPanel(Screen); }
// Show is a pointer to a member function of VillageSubpanels, and Arguments are the constants
// passed to it. As template parameters they needn't be captured by the lambda.
// OpenTrader<KnorrPanelState::Rings>, for instance, ends in
// subpanels.ShowStartKnorr(KnorrPanelState::Rings).
template <VillageBuildingType Building, auto Show, auto... Arguments> void OpenHalves() {
    VillageSubpanels::OpenIn(Building, [](VillageSubpanels& subpanels) { (subpanels.*Show)(Arguments...); });
}
// A variable template that holds a function pointer. The table can therefore write OpenTrader with
// a tab just as it writes OpenPanel with a panel.
template <KnorrPanelState Tab>
constexpr auto OpenTrader = OpenHalves<VillageBuildingType::Knorr, &VillageSubpanels::ShowStartKnorr, Tab>;
template <ShipyardPanelState Tab>
constexpr auto OpenShipwright = OpenHalves<VillageBuildingType::Shipyard, &VillageSubpanels::ShowStartShipyard, Tab>;
/// Cancels the upgrade of the smithy, because an upgrade blocks forging.
inline void OpenSmithy() {
    // This has to precede the opening, so that the presses that follow find a smithy that can
    // forge.
    PlayerActions::CancelBuildingUpgrade(Village().Smithy());
    OpenHalves<VillageBuildingType::Smithy, &VillageSubpanels::ShowStartSmith>();
}
/// Opens the reforging screen of an item of plain metal that no hero is wearing.
inline void OpenReforging() {
    // Reforging is done in the smithy too, so a running upgrade is cancelled here for the same
    // reason as in OpenSmithy.
    PlayerActions::CancelBuildingUpgrade(Village().Smithy());
    VillageSubpanels::OpenIn(VillageBuildingType::Smithy, [](VillageSubpanels& subpanels) {
        // Takes the first item that matches and returns from the lambda, so one item at most is
        // selected. If none matches, the smithy is opened without a selection, and the row's
        // presses have no reforging screen to work on.
        for (const auto& [id, item] : Village().InventoryEquip->Inventory()) {
            const auto* const recipe = Balance().CraftingRecipes.Find(item->BalanceID);
            // The recipe is tested first because Find yields null for an item whose BalanceID has
            // no recipe. Only the first material decides whether an item counts as metal.
            if (recipe && item->MainMaterial == MaterialQuality::Trash &&
                (*recipe)->Materials[0].Type == MaterialType::Metal)
                return subpanels.SmithEquipmentItemSelected(*item);
        }
    });
}
// OpenHeroes and OpenArmoury lead to the same building but to different halves: the first serves
// the rows that buy places and move heroes, the second the row that drags an item onto a hero.
constexpr auto OpenHeroes = OpenHalves<VillageBuildingType::GreatHall, &VillageSubpanels::ShowStartArsenal>;
constexpr auto OpenArmoury = OpenHalves<VillageBuildingType::GreatHall, &VillageSubpanels::ShowStartArsenalForEquip>;
inline void OpenHero() {
    VillageSubpanels::OpenIn(VillageBuildingType::GreatHall, [](VillageSubpanels& subpanels) {
        // A random hero is chosen at each call, so repeating an action can reach a hero for whom
        // it succeeds. Without heroes nothing is shown, since there is no element to pick.
        const auto heroes = Village().Arsenal().Characters().Values();
        if (!heroes.empty()) subpanels.ShowCharacter(*BX::Core::RandomUtils::GetRandomElement(heroes), PanelSide::Left);
    });
}
inline void OpenProfile() {
    VillageSubpanels::Open([](VillageSubpanels& subpanels) { subpanels.ShowProfileFull(/*showWithNameArrow*/ false); });
}
inline void OpenHiring() {
    // Shows a default swordsman built on the spot instead of one picked from a list, so the row
    // can go straight to the offer's button.
    VillageSubpanels::OpenIn(VillageBuildingType::GreatHall, [](VillageSubpanels& subpanels) {
        subpanels.ShowStoreCharacter(StoreCharacterInfoUtils::CreateDefault(CharacterType::Swordsman));
    });
}
// Keeps OpenScreen callable for rows without a screen of their own. Those rows press just "yes",
// so their message board must already be in front.
inline void DoNothing() {} ///< for screens that open by themselves

// If an action needs a certain row of a list, random rows are pressed until it succeeds.
inline const ScreenAction ScreenActions[] = {
    {"CmdUpgradeBuildingDesc", OpenBuilding<VillageBuildingType::Shipyard>, "upgrade/start yes"},
    {"CmdInstantFinishUpgradeDesc", OpenBuilding<VillageBuildingType::GreatHall>,
     "upgrade/start yes running/finish yes"},
    {"CmdCancelUpgradeDesc", OpenBuilding<VillageBuildingType::Shipyard>, "upgrade/start yes running/cancel yes"},

    {"CmdStartSmithingProcessDesc", OpenSmithy, "scheme scheme/forge metal/qualities/plain needs/main start/forge yes"},
    {"CmdFinishProductionProcessInstantlyDesc", OpenSmithy,
     "scheme scheme/forge metal/qualities/plain needs/main start/forge yes work/finish option yes"},
    {"CmdCancelProductionProcessDesc", OpenSmithy,
     "scheme scheme/forge metal/qualities/plain needs/main start/forge yes work/cancel yes"},
    {"CmdBuySmithDesc", OpenSmithy, // to forge two items at once
     "scheme scheme/forge metal/qualities/plain needs/main start/forge yes "
     "ready/forge scheme scheme/forge metal/qualities/plain needs/main start/forge yes"},
    {"CmdStartReforgingProcessDesc", OpenReforging, "metal/qualities/rare needs/main start/forge yes"},
    {"CmdDestroyEquipmentItemDesc", OpenSmithy, "item buttons/destroy yes"},

    {"CmdStartRunespellProcessDesc", OpenBuilding<VillageBuildingType::Shrine>, "glyph buttons/make"},
    {"CmdSetGlyphDesc", OpenBuilding<VillageBuildingType::Shrine>, "places/first buttons/unequip"},
    {"start-item-enchantment", OpenBuilding<VillageBuildingType::Shrine>,
     "tabs/passive glyph buttons/make tabs/enchant item places/first"},
    {"apply-item-enchantment", OpenBuilding<VillageBuildingType::Shrine>,
     "tabs/passive glyph buttons/make tabs/enchant item places/first options/first buttons/take yes"},

    {"CmdCollectVidezevudOfferingsDesc", OpenBuilding<VillageBuildingType::Videzevud>, "ways/open"},
    {"CmdPurchasePremiumTimeDesc", OpenPanel<PanelType::PremiumStorePanel>, "offer_0/buy yes"},

    {"CmdBuyCharactersCountDesc", OpenHeroes, "add_place yes"},
    {"CmdBuyCharacterDesc", OpenHiring, "hire/offer/buy yes"},
    {"CmdDeleteCharacterDesc", OpenHero, "gear_tab buttons/fire yes"},
    {"CmdMoveCharactersDesc", OpenHeroes,
     "left_tabs/DrakkarCharacters right_tabs/ArsenalCharacters "
     "DrakkarCharacters/content/ready/list/content/hero>ArsenalCharacters/content/ready/list/content/hero"},
    {"CmdEquipItemDesc", OpenArmoury, "item>hero"},
    {"CmdThrowDiceDesc", OpenHero, "dice/tab stats/throw"},
    {"CmdIncreaseLevelDesc", OpenHero, "dice/tab stats/throw stats/take yes"},

    {"CmdBuyResourcesDesc", OpenTrader<KnorrPanelState::Materials>, "pack_0/buy yes"},
    {"CmdUnpackResourcesDesc", OpenPanel<PanelType::KnorrPackagesSubpanel>, "opening/open"},
    {"exchange-resources", OpenPanel<PanelType::KnorrExchangePanel>,
     "sources/content/exchange_item targets/content/exchange_item content/ready/exchange yes"},
    {"CmdDiscreteConvertResourceDesc", OpenPanel<PanelType::KnorrExchangePanel>, "silver/few yes"},
    {"CmdBuyRingDesc", OpenTrader<KnorrPanelState::Rings>, "wearable wearable/buy yes"},
    {"CmdSetupRingDesc", OpenTrader<KnorrPanelState::Rings>, "wearable wearable/put_on"},
    {"CmdBuyCardDesc", OpenTrader<KnorrPanelState::Cards>, "card_offer buttons/choose option yes"},
    {"CmdApplyCardDesc", OpenTrader<KnorrPanelState::Cards>, "content/card buttons/use yes"},
    {"CmdBuyEquipmentDesc", OpenTrader<KnorrPanelState::Ammunition>, "equipment_offer equipment_offer/buy yes"},
    {"CmdBuyDrakkarHeadDesc", OpenShipwright<ShipyardPanelState::Heads>, "wearable wearable/buy yes"},
    {"CmdSetupDrakkarHeadDesc", OpenShipwright<ShipyardPanelState::Heads>, "wearable wearable/put_on"},

    {"CmdTakeTaskRewardDesc", OpenPanel<PanelType::DailyTasksPanel>, "tabs/general take/button"},
    {"CmdChangeDailyTaskDesc", OpenPanel<PanelType::DailyTasksPanel>, "tabs/daily task/change yes"},
    {"CmdWatchAdStreakDesc", OpenPanel<PanelType::DailyTasksPanel>, "tabs/adverts advert/watch"},
    {"CmdCollectAdStreakRewardDesc", OpenPanel<PanelType::DailyTasksPanel>, "tabs/adverts advert/watch advert/take"},
    {"CmdTakeDailyRewardDesc", DoNothing, "yes"},
    {"CmdProcessExtraLeagueRewardDesc", DoNothing, "yes"},
    {"CmdTakeBattlePassRewardDesc", OpenOverlay<PanelType::BattlePassPanel>, "free/touch yes"},
    {"CmdBattlePassOpenNextLevelDesc", OpenOverlay<PanelType::BattlePassPanel>, "window/right skip/button yes"},
    {"CmdTakeLeagueRewardDesc", OpenPanel<PanelType::LeaderboardsPanel>, "ready/take yes"},

    {"CmdBuySmileyDesc", OpenProfile, "emote/buy yes"},
    {"CmdAddWithReplacementToSmileysUsedInBattleDesc", OpenProfile, "emote/use emote_worn"},
};
