#include "client/village/AtHome.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/VillageSessionClient.h"
#include "game/battle/session/AccountGameplayInfo.h"
#include "game/effects/formulas/CharacterDescCalculators.h"
#include "protocol/battle/BroughtIntoBattle.h"
#include "screens/shared/SubpanelsContainer.h"
#include "screens/shared/halves/VillageSubpanels.h"
#include "standin/village/HostVillage.h"
#include "ui/context/ContextMenuOpener.h"
#include "ui/lists/UIScrollList.h"
#include "ui/texts/ZRText.h"
#include "village/TestBattle.h"
#include "village/buildings/SmallBuildings.h"
#include "village/buildings/Smithy.h"
#include "village/heroes/Arsenal.h"
#include "village/items/InventoryEquip.h"
#include "village/items/InventoryJunk.h"

namespace {

using StandIn::HostVillage;

/// A player in his smithy, and what his host knows of it.
struct ForgedAtHomeTest : AtHome {
    /// By the numbers that the host has given them.
    BXList<int32_t> ItemsAtHost() const {
        return AtHost(
            [](HostVillage& village) { return village.VillageController->InventoryEquip->Inventory().Keys(); });
    }
    static BXList<int32_t> Items() { return Village().InventoryEquip->Inventory().Keys(); }

    /// Of those in the list.
    void ForgeFirst() {
        PressRow(PanelSide::Right, "scheme(Clone)");
        Press(*Half(PanelSide::Right).GetObject().FindBelow("scheme(Clone)")->Find("forge"), Half(PanelSide::Right));
        Settle();
        PressOn(PanelSide::Left, "content/ready/metal/qualities/plain");
        PressOn(PanelSide::Right, "content/ready/needs/main");
        PressOn(PanelSide::Right, "content/ready/start/forge");
        SayYes();
    }
    static std::string TextOn(PanelSide side, const std::string& path) {
        return Half(side).GetObject().Find(path)->Get<ZRText>()->Text();
    }
    /// The row of his heroes where that stands.
    void PressHero(const std::string& name) {
        for (const auto& row : Half(PanelSide::Right).GetObject().GetAllBelow<ZRScrollListItem>())
            for (const char* label : {"name", "note"})
                if (const auto text = row->GetObject().Find(label); text && text->Get<ZRText>()->Text() == name) {
                    Press(row->GetObject(), Half(PanelSide::Right));
                    return Settle();
                }
        throw base::Exception("He sees no " + name);
    }
};

TEST_F(ForgedAtHomeTest, AnItemIsForgedLookedAtAndDestroyed) {
    PressAll();
    Visit("Smithy", "forge");
    const int32_t before = Items().Count();
    ForgeFirst();
    ASSERT_EQ(Village().Smithy().Processes().Count(), 1);
    Pass(std::chrono::minutes(20));
    RunUntil([&] { return Items().Count() > before; });
    PressAll();
    EXPECT_EQ(Items(), ItemsAtHost());

    VillageSubpanels::Current()->ShowStartSmith();
    Settle();
    PressRow(PanelSide::Left, "item(Clone)");
    PressOn(PanelSide::Left, "content/ready/buttons/info");
    PressOn(PanelSide::Left, "content/ready/buttons/more");
    const auto menu = Half(PanelSide::Left).GetObject().GetBelow<ContextMenuOpener>()->CurrentContextMenu();
    menu->GetObject().GetAllBelow<ZR_Client::UI::ContextMenu::ContextButton>().Last()->OnClick();
    SayYes();
    PressAll();
    EXPECT_EQ(Items().Count(), before);
    EXPECT_EQ(Items(), ItemsAtHost());
}

/// All that a new player makes for a hero, and what their battle has brought, is there in the next one.
TEST_F(ForgedAtHomeTest, AnAxeAGlyphAndDiceGoWithTheirHeroIntoBattle) {
    using enum PanelSide;
    const auto isMeant = [](const auto& hero) { return hero.Value->Type == CharacterViewType::Axefighter; };
    PressAll();
    const ZR_Core::CharacterDesc& hero = *std::ranges::find_if(Village().Arsenal().DrakkarCharacters(), isMeant)->Value;

    Visit("Smithy", "forge");
    while (TextOn(Right, "content/ready/hero/name") != "Axe fighter") PressOn(Right, "content/ready/hero/next");
    ForgeFirst();
    PressOn(Right, "content/ready/work/finish");
    const auto menu = Half(Right).GetObject().GetBelow<ContextMenuOpener>()->CurrentContextMenu();
    Press(menu->GetObject().GetBelow<ZR_Client::UI::ContextMenu::ContextButton>()->GetObject(), Half(Right));
    SayYes();
    PressAll();
    PressOn(Left, "content/ready/ways/heroes");
    PressRow(Left, "item(Clone)");
    PressHero("Axe fighter");
    const auto axe = Village().InventoryEquip->GetEquippedItem(hero.DBID, CharacterSlotType::RightWeapon);
    ASSERT_FALSE(Village().InventoryEquip->IsDefaultItem(axe->DBID));

    const auto find = [](VillageController& owner) { owner.InventoryJunk->AddRunes(RuneType::Legendary, 1); };
    find(Village());
    AtHost([&](HostVillage& village) { find(*village.VillageController); });
    Visit("Shrine");
    for (const char* step : {"left/content/ready/tabs/passive", "right/content/ready/craft/buttons/make",
                             "right/content/ready/tabs/enchant"}) {
        Press("window/" + std::string(step));
        Settle();
    }
    PressFirst("item(Clone)");
    Settle();
    for (const char* step : {"chosen/places/first", "choice/options/first", "choice/buttons/take"}) {
        Press("window/right/content/ready/enchant/" + std::string(step));
        Settle();
    }
    PressAll();
    EXPECT_TRUE(axe->HasAnyGlyph());

    const int32_t crew = Village().Arsenal().TotalCharactersCount();
    Visit("GreatHall", "heroes");
    for (int i = 0; i < 2; ++i) PressHero("Scout");
    PressOn(Right, "content/ready/gear/buttons/fire"); // the ship is full
    SayYes();
    PressAll();
    Half(Right).GetObject().GetBelow<UIScrollList>()->SetValue(1);
    Settle();
    PressHero("A free place");
    Press("window/about/hire");
    SayYes();
    PressAll();
    EXPECT_EQ(Village().Arsenal().TotalCharactersCount(), crew);

    TestBattle battle(true);
    battle.Reward().CharactersValor.Add(hero.DBID, {500, 0});
    Servers->Realm->Book({PlayersSession().AccountID, battle.End});
    GoHome();
    Visit("GreatHall", "heroes");
    PressHero("Axe fighter");
    PressHero("Axe fighter");
    const int32_t level = hero.HealthIncrement;
    while (hero.CanIncreaseParamsCount > 0) {
        PressOn(Right, "content/ready/dice/page/stats/throw");
        Play(3);
        PressOn(Right, "content/ready/dice/page/stats/take");
        PressAll();
    }
    EXPECT_GT(hero.HealthIncrement, level);
    Play(4); // the figures have been counted
    ExpectEqualVillages();

    const auto brought = AtHost([](HostVillage& village) { return BroughtIntoBattle(village); });
    const auto figure = [&](auto calculator) {
        calculator.Refresh(*brought->Characters.Find([&](const auto& one) { return one.DBID == hero.DBID; }),
                           brought->CharactersEquipment[hero.DBID], brought->CharactersEquippedItems[hero.DBID],
                           Village().Drakkar().CurrentHead());
        return calculator;
    };
    const auto told = [&](const std::string& stat) {
        return std::stoi(
            base::Replace(TextOn(Right, "content/ready/dice/page/stats/" + stat + "/figures/total"), " ", ""));
    };
    EXPECT_EQ(told("health"), int32_t(figure(CharacterDescHealthCalculator()).TotalHealth()));
    EXPECT_EQ(told("damage"), int32_t(figure(CharacterDescDamageCalculator()).TotalDamage()));
}

}
