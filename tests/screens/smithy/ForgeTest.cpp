/*
 * Plays the smithy's screen, whose left half shows materials, running work or items, and whose
 * right half shows the list of schemes or the forge. The fixture opens the forge with the first
 * recipe, and each test goes on from there. An item is forged by putting a main material into the
 * slot, pressing the button and confirming on a message board; the work starts only when the test
 * answers as the host. Tests that are about running work skip this path and start it on the smithy
 * directly.
 */
#include "app/texts/StringUtils.h"
#include "base/RecordJson.h"
#include "client/village/CardsControllerClient.h"
#include "game/balance/BalanceManager.h"
#include "game/data/balance/CardBalance.h"
#include "protocol/metagame/ProductionCommands.h"
#include "screens/Dragging.h"
#include "screens/VillageScreensTest.h"
#include "screens/smithy/EquipmentCraftSubpanel.h"
#include "screens/smithy/SmithSchemesSubpanel.h"
#include "screens/smithy/SuppliesSubpanel.h"
#include "ui/locks/TutorialComponentsContainer.h"
#include "ui/locks/TutorialTargets.h"
#include "ui/screens/PanelType.h"
#include "village/buildings/Smithy.h"
#include "village/cards/CardsHelper.h"
#include "village/items/InventoryEquip.h"
#include "village/items/InventoryJunk.h"

namespace {

using namespace ZR_Client::UI::Village;
using namespace ZR_MultiplayerCore;
using testing::Contains;
using testing::HasSubstr;
using testing::IsEmpty;

struct ForgeTest : VillageScreensTest {
    // Touch is forced before the building opens, so the screen starts with that input. Selecting a
    // recipe brings up the forge on the right and its materials on the left. The messages sent
    // until then are dropped, so that the tests see only their own.
    ForgeTest() {
        CursorController::Instance().ForcedInputType = CursorController::InputType::Touch;
        EnterBuilding(PanelType::SmithPanel, VillageBuildingType::Smithy);
        GetHalves().SmithRecipeSelected(*GetSmithy().Recipes()[0]);
        WaitForScreens();
        Host->PopMessages();
    }
    Smithy& GetSmithy() const { return Village().Smithy(); }
    // Looked up on each call, because the halves are replaced while a test moves between pages.
    EquipmentCraftSubpanel& GetForgeHalf() {
        return GetHalves().GetPanel<EquipmentCraftSubpanel>(SubpanelType::SmithCraft, PanelSide::Right);
    }
    SuppliesSubpanel& GetMaterialsHalf() {
        return GetHalves().GetPanel<SuppliesSubpanel>(SubpanelType::SmithSupplies, PanelSide::Left);
    }
    // Throws if the tile is missing, so a test fails here with a clear reason. The materials must
    // be showing on the left.
    const MaterialBehaviour& FindMaterial(MaterialType type, MaterialQuality quality) {
        for (const auto& material : GetMaterialsHalf().GetObject().GetAllInChildren<MaterialBehaviour>())
            if (material->Type() == type && material->Quality() == quality) return *material;
        throw base::Exception("The half doesn't show this material.");
    }
    /// Adds the materials that the item needs, in two qualities.
    void GiveMaterials() {
        // The amounts come from the recipe in the forge and are added to what the player already
        // owns.
        for (const auto& material : GetForgeHalf().Desc().Materials)
            for (const auto quality : {MaterialQuality::Trash, MaterialQuality::Ordinary})
                Village().InventoryJunk->AddMaterials(material.Type, quality, material.Count);
    }
    // Only for cases in which the button leads to a message board, since it waits for one.
    void PressForge() {
        Tap(GetForgeHalf(), "content/ready/start/forge");
        VillageSessionTest::WaitForBoard();
    }
    void ClickBoardButton(int32_t button) {
        // The class is named because this Tap takes the number of a button instead of a path.
        BoardTest::Tap(button);
        VillageSessionTest::WaitForBoard();
    }
};

TEST_F(ForgeTest, ThePlayerFindsItemsForTheirHero) {
    GetHalves().ShowStartSmith();
    WaitForScreens();
    auto& schemes = GetHalves().GetPanel<SmithSchemesSubpanel>(SubpanelType::SmithSchemes, PanelSide::Right);
    // Reads the rows anew, because tabs and heroes change the list.
    const auto rows = [&] { return schemes.GetObject().GetAllInChildren<SchemeScrollItem>(); };
    SavePicture("schemes");
    const auto weapons = rows();
    ASSERT_FALSE(weapons.empty());
    EXPECT_EQ(weapons[0]->Desc()->BonusType, EquipmentItemBonusType::Damage);
    // The list is expected to begin with the highest rank.
    EXPECT_GE(weapons[0]->Desc()->Rank, weapons.Last()->Desc()->Rank);
    Tap(schemes, "content/ready/tabs/helmets");
    RunFrames(5);
    EXPECT_EQ(rows()[0]->Desc()->ItemType, EquipmentItemType::Helmet);
    // The tab stays on helmets when the hero changes, which the item type in the forge confirms
    // below.
    Tap(schemes, "content/ready/hero/next");
    RunFrames(5);
    EXPECT_NE(schemes.CurrentCharacterViewType(), CharacterViewType::Swordsman);
    // Kept to compare it with the row after the return from the forge.
    const auto helmet = rows()[0];
    TapOn(schemes, helmet->GetObject());
    SavePicture("scheme");
    TapOn(schemes, helmet->GetObject()); // a second tap opens the forge, like the "Forge" button
    WaitForScreens();
    EXPECT_EQ(GetForgeHalf().Desc().ItemType, EquipmentItemType::Helmet);
    EXPECT_TRUE(IsVisible(GetForgeHalf().State()));
    Tap(GetForgeHalf(), "content/ready/back");
    WaitForScreens();
    // Compares the row object itself, so a list that was rebuilt with equal items would fail.
    EXPECT_TRUE(rows()[0] == helmet) << "the list hasn't changed";
    EXPECT_THAT(Errors, IsEmpty());
}

TEST_F(ForgeTest, TheListCountsMaterialsLikeTheForge) {
    Village().AddVIPPoints(10'000); // titles save materials
    // A lack of silver must not be what decides whether the row can be forged.
    Village().ChangeResourceCount(ResourceType::Silver, 10'000, ResourceChangeReason::DevFunctional, "", "");
    GetHalves().ShowStartSmith();
    WaitForScreens();
    auto& schemes = GetHalves().GetPanel<SmithSchemesSubpanel>(SubpanelType::SmithSchemes, PanelSide::Right);
    const auto row = schemes.GetObject().GetAllInChildren<SchemeScrollItem>()[0];
    // The amounts after the savings from the player's title, without a card.
    const auto needed = GetSmithy().GetTotalRequiredMaterials(*row->Desc(), /*discount*/ 0);
    // Without a real saving, the rest of the test couldn't tell the reduced amounts from those in
    // the recipe.
    ASSERT_LT(needed[0].Count, row->Desc()->Materials[0].Count);
    // AddMaterials takes a difference, so this adds what is missing or removes the surplus: going
    // from 3 to 5 adds 2, going from 7 to 5 adds -2.
    const auto setCount = [&inventory = *Village().InventoryJunk](MaterialType type, MaterialQuality quality,
                                                                  int32_t count) {
        inventory.AddMaterials(type, quality, count - inventory.GetMaterial(type, quality).Count);
    };
    using enum MaterialQuality;
    // Each quality gets exactly the reduced amount. For the first material that is less than the
    // recipe says, so a list that ignored the title would show the item as out of reach.
    for (const auto& material : needed)
        for (const auto quality : {Trash, Ordinary, Brilliant}) setCount(material.Type, quality, material.Count);
    EXPECT_TRUE(row->IsCanBeForged());
    ASSERT_FALSE(GetSmithy().IsMaterialQualityAvailable(Brilliant)) << "the smithy's level is too low";
    // Brilliant still has enough, but this smithy can't use it. The other two must not be added up
    // either: if 5 are needed, 4 and 4 don't make the item possible.
    for (const auto quality : {Trash, Ordinary}) setCount(needed[0].Type, quality, needed[0].Count - 1);
    EXPECT_FALSE(row->IsCanBeForged());
}

// Follows one item from an empty slot to its cancellation. Along the way it meets each board that
// can stop the player: no main material, too little of it, and the two confirmations.
TEST_F(ForgeTest, AnItemIsForgedFromTheMaterialThatThePlayerTakes) {
    // An image with a material of its own is drawn grey here; without one, the button has its
    // usual colours.
    const auto& image = *GetForgeHalf().GetObject().Find("content/ready/start/forge")->Get<engine::Image>();
    EXPECT_TRUE(image.Material) << "the button is grey";
    PressForge();
    EXPECT_EQ(GetShownType(), UIMessageBoardType::MainMaterialNotSpecified);
    ClickBoardButton(0);

    const MaterialType main = GetForgeHalf().Desc().Materials[0].Type;
    const auto& metal = FindMaterial(main, MaterialQuality::Trash).GetObject();
    const auto& slot = GetForgeHalf().MainSlot().GetObject();
    // The same slot is filled in both ways that the screen offers: first by dragging, there and
    // back, then by a tap on the material and one on the slot.
    Drag(*this, GetMaterialsHalf(), metal, GetForgeHalf(), slot);
    EXPECT_EQ(GetForgeHalf().Desc().MainMaterialQuality(), MaterialQuality::Trash);
    Drag(*this, GetForgeHalf(), slot, GetMaterialsHalf(), metal);
    // Any stands for an empty slot.
    EXPECT_EQ(GetForgeHalf().Desc().MainMaterialQuality(), MaterialQuality::Any) << "the material was removed again";
    TapOn(GetMaterialsHalf(), metal);
    TapOn(GetForgeHalf(), slot);
    EXPECT_EQ(GetForgeHalf().Desc().MainMaterialQuality(), MaterialQuality::Trash);
    EXPECT_FALSE(image.Material);
    const auto count = [&] {
        return GetForgeHalf().GetObject().Find("content/ready/needs/main/need/count")->Get<ZRText>();
    };
    const std::string need = std::to_string(GetForgeHalf().Desc().Materials[0].Count);
    // Adds a negative number: with 40 pieces in stock, this adds -39. The slot keeps its material,
    // but there is too little of it.
    Village().InventoryJunk->AddMaterials(
        main, MaterialQuality::Trash,
        1 - Village().InventoryJunk->TryGetMaterialByRef(main, MaterialQuality::Trash)->Count()); // only one is left
    EXPECT_THAT(count()->Text(), HasSubstr(">1</color> / " + need));
    PressForge();
    EXPECT_EQ(GetShownType(), UIMessageBoardType::NotEnoughMaterials);
    ClickBoardButton(1);
    GiveMaterials();
    // The player now owns one piece more than needed, but the label stops at the need. If 5 are
    // needed, 6 in stock are shown as 5 / 5.
    EXPECT_THAT(count()->Text(), HasSubstr(">" + need + "</color> / " + need));
    EXPECT_TRUE(GetForgeHalf().MainSlot().IsSuccess());
    SavePicture("forge");
    PressForge();
    EXPECT_EQ(GetShownType(), UIMessageBoardType::ConfirmStartForge);
    // Confirming only sends the command. The work appears in the smithy once the answer below has
    // been handled.
    ClickBoardButton(0);
    EXPECT_THAT(Host->PopMessages(), Contains(HasSubstr("CmdStartSmithingProcessDesc")));
    EXPECT_THAT(GetSmithy().Processes(), IsEmpty()) << "the host hasn't answered yet";
    // The answer carries the start time, which is set to the test clock's present.
    Host->SendToClient<CmdStartSmithingProcessAnswerDesc>(
        [&](auto& answer) { answer.StartTime = Environment->Clock.UtcNow(); });
    RunPendingWork();
    WaitForScreens();
    EXPECT_EQ(GetSmithy().Processes().Count(), 1);
    // Only the first 14 characters are compared, which is the length of "SmithProcesses"; the rest
    // of the name doesn't matter.
    EXPECT_EQ(GetHalves().GetCurrentSubpanel(PanelSide::Left)->Name().substr(0, 14), "SmithProcesses");
    SavePicture("forging");

    Tap(GetForgeHalf(), "content/ready/work/cancel");
    VillageSessionTest::WaitForBoard();
    EXPECT_EQ(GetShownType(), UIMessageBoardType::ConfirmCancelForging);
    ClickBoardButton(0);
    // Unlike the start, a cancellation removes the work at once, without waiting for the host.
    EXPECT_THAT(GetSmithy().Processes(), IsEmpty());
    EXPECT_THAT(Host->PopMessages(), Contains(HasSubstr("CmdCancelProductionProcessDesc")));
    EXPECT_FALSE(IsInputFree()) << "input is blocked until the host has returned the materials";
    // The smith has just finished the item, so the host returns nothing.
    Host->SendToClient<CmdSmithingProcessCancelledDesc>([](auto& answer) { answer.CanceledSuccessfully = false; });
    RunPendingWork();
    WaitForScreens();
    EXPECT_FALSE(IsVisible(GetForgeHalf().State())) << "the forge closes when no work is left";
    EXPECT_THAT(Errors, IsEmpty());
}

// The board asks about one piece of work, but by the time of the answer the page shows another.
// The answer must apply to the first or to nothing.
TEST_F(ForgeTest, ConfirmingTooLateDoesNotCancelOtherWork) {
    // Pays for the second smith, who is needed for two items at the same time.
    Village().ChangeResourceCount(ResourceType::Premium, 1000, ResourceChangeReason::DevFunctional, "", "");
    GetSmithy().BuySmith();
    RecipeDesc recipe = GetForgeHalf().Desc();
    // The recipe in the forge has no main material yet, so its quality is set by hand before work
    // is started without the screen.
    recipe.Materials[0].Quality = MaterialQuality::Trash;
    for (int smith = 0; smith < 2; ++smith) {
        GetSmithy().StartProductionProcess(recipe, Environment->Clock.UtcNow(), /*discount*/ 0);
        WaitForScreens();
    }
    // The page shows the work that was started last, at index 1, so the board asks about that one.
    Tap(GetForgeHalf(), "content/ready/work/cancel");
    VillageSessionTest::WaitForBoard();
    ASSERT_EQ(GetShownType(), UIMessageBoardType::ConfirmCancelForging);
    // The item is done before the player answers. The page then shows what the other smith is making.
    GetSmithy().Processes()[1]->FinishInstantly(/*changeMoney*/ false);
    // The finished work leaves the list with this call, which the assertion below relies on.
    GetSmithy().Tick();
    RunFrames(3);
    ASSERT_EQ(GetSmithy().Processes().Count(), 1);
    // Clears the messages so far, so that the last check sees only what the late answer sends.
    Host->PopMessages();
    ClickBoardButton(0);
    EXPECT_EQ(GetSmithy().Processes().Count(), 1);
    EXPECT_THAT(Host->PopMessages(), IsEmpty());
    EXPECT_THAT(Errors, IsEmpty());
}

// All smiths are held up by finished items that have no place to go. The player must be told to
// make space, not that smiths are missing.
TEST_F(ForgeTest, MissingSpaceIsNotReportedAsMissingSmiths) {
    RecipeDesc recipe = GetForgeHalf().Desc();
    recipe.Materials[0].Quality = MaterialQuality::Trash;
    while (GetSmithy().Processes().Count() < GetSmithy().MaxProcessesCount)
        GetSmithy().StartProductionProcess(recipe, Environment->Clock.UtcNow(), /*discount*/ 0);
    while (Village().InventoryEquip->HasAvailableSlot()) Village().InventoryEquip->ReserveSlot();
    // Long enough for all the work to be done, as the assertion below confirms.
    Environment->Clock.Advance(std::chrono::days(30));
    GetSmithy().Tick();
    ASSERT_EQ(GetSmithy().NotFinishedBecauseOfSlots(), GetSmithy().MaxProcessesCount);
    WaitForScreens();
    // Brings back the page for a new item.
    GetHalves().SmithRecipeSelected(*GetSmithy().Recipes()[0]);
    WaitForScreens();
    // With the main material chosen and enough in stock, neither can be the reason for the
    // message.
    GetForgeHalf().SetQuality(MaterialQuality::Trash);
    GiveMaterials();
    // Calls the button's handler directly, without a tap.
    GetForgeHalf().OnCraftActiveClick();
    VillageSessionTest::WaitForBoard();
    EXPECT_EQ(GetShownType(), UIMessageBoardType::ClearEquipmentSlot);
}

TEST_F(ForgeTest, EachItemShowsItsMaterials) {
    // Collects the tutorial's targets by key, and exists before the first of the pages below is
    // shown.
    const auto keys = base::Make<TutorialComponentsContainer>();
    using enum MaterialType;
    for (const MaterialType main : {Leather, Wood, Metal, Leather}) { // also returns to one that was shown before
        // Takes a recipe whose first material, the main one, has this type. The recipes must
        // contain one for each type in the loop, since the result is used without a check.
        GetHalves().SmithRecipeSelected(
            **GetSmithy().Recipes().Find([=](const auto& recipe) { return recipe->Materials[0].Type == main; }));
        WaitForScreens();
        EXPECT_THAT(Errors, IsEmpty()) << base::EnumText(main);
        // The key must move along with the main material: it has to lie on a tile of the type that
        // the present item needs.
        const auto target = keys->GetComponent<TutorialClickTarget>("smithy_material");
        EXPECT_EQ(target->GetObject().GetInParents<MaterialBehaviour>()->Type(), main)
            << "the tutorial can point at the material";
    }
}

TEST_F(ForgeTest, ACardSavesSomeOfTheMainMaterial) {
    Environment->ChangeBalance(&ZR_Core::Managers::BalanceManager::CardsSettings, [](auto& kinds) {
        // The balance has no card for smiths at the moment. But a card for valor also works: a value of 50 saves 50%.
        kinds = {ZR_Core::MakeRecord(base::FromJson<ZR_Core::CardSettingsDesc>(
            R"({ "ID": 1, "Type": "AddValor", "Qualities": { "Ordinary": { "Valor": 50 } } })"))};
    });
    // The settings ID refers to the entry made above. The card's own ID, 12, is the one that the
    // command has to mention later.
    CardDesc card = CardsHelper::CreateCard(/*id*/ 12, /*settingsID*/ 1, CardQuality::Ordinary);
    PlayerCardList().AddCardToPlayer(card);
    GiveMaterials();
    TapOn(GetMaterialsHalf(),
          FindMaterial(GetForgeHalf().Desc().Materials[0].Type, MaterialQuality::Trash).GetObject());
    TapOn(GetForgeHalf(), GetForgeHalf().MainSlot().GetObject());
    // The need without a card, which the counts below are compared with.
    const int32_t usualCount = GetForgeHalf().MainSlot().CountWithoutDiscount();
    // Compares the end of the label, behind the slash. The leading " / " keeps a 5 from matching a
    // 15.
    const auto needs = [&](int32_t count) {
        const auto& label = *GetForgeHalf().GetObject().Find("content/ready/needs/main/need/count")->Get<ZRText>();
        return label.Text().ends_with(" / " + std::to_string(count));
    };
    EXPECT_TRUE(needs(usualCount));
    GetForgeHalf().UseCard(card.Card);
    SavePicture("forge_discount");
    // The saved part is rounded down by the integer division: of 5 pieces the card saves 2, and 3
    // are still needed.
    EXPECT_TRUE(needs(usualCount - usualCount / 2));
    Tap(GetForgeHalf(), "content/ready/needs/main/discount/cancel");
    EXPECT_TRUE(needs(usualCount));

    // The card was only put aside by the cancel button, not used up, so it can be chosen again.
    GetForgeHalf().UseCard(card.Card);
    PressForge();
    ClickBoardButton(0);
    EXPECT_THAT(Host->PopMessages(), Contains(HasSubstr(R"("CardList":[12])")));
    // The forge forgets the card as soon as the player has confirmed, before the host answers. The
    // next item would otherwise seem cheaper too.
    EXPECT_EQ(GetForgeHalf().Discount(), 0) << "the card has been used";
    Host->SendToClient<CmdStartSmithingProcessAnswerDesc>(
        [&](auto& answer) { answer.StartTime = Environment->Clock.UtcNow(); });
    RunPendingWork();
    WaitForScreens();
    EXPECT_THAT(PlayerCardList().PlayerCards(), IsEmpty());
}

// Work in progress has to show the amounts that were paid, with the title's savings and the card's
// discount, also after it was stored and loaded.
TEST_F(ForgeTest, RunningWorkShowsWhatItHasCost) {
    Village().AddVIPPoints(10'000); // titles save materials
    // The recipe must have at least two materials, as both labels are read.
    RecipeDesc recipe = *Balance().CraftingRecipes.Values().Last();
    recipe.Materials[0].Quality = MaterialQuality::Trash;
    constexpr float Discount = 0.5f;
    const auto process = base::Make<SmithingProcess>(GetSmithy(), recipe, Discount, nullptr);
    // Packing and rebuilding the work stands in for a new login. A discount that got lost on the
    // way would show up as higher amounts.
    ZR_Core::SmithingProcessDesc stored;
    process->Pack(stored);
    for (const auto& shown : {process, base::Make<SmithingProcess>(stored, GetSmithy())}) { // before and after a login
        // Shows the work directly; it is never started in the smithy.
        GetForgeHalf().SetProcess(*shown);
        std::string counts;
        for (const char* label : {"content/ready/needs/main/need/count", "content/ready/needs/second/count"})
            counts += GetForgeHalf().GetObject().Find(label)->Get<ZRText>()->Text();
        const auto costs = GetSmithy().GetTotalRequiredMaterials(recipe, Discount);
        // Both numbers must appear as whole label parts and in this order. For costs of 5 and 3
        // the pattern is >5<.*>3<.
        EXPECT_THAT(counts, testing::ContainsRegex(base::Format(">{0}<.*>{1}<", costs[0].Count, costs[1].Count)));
    }
}

// The time on the page and the time of the work are worked out in different places, so they are
// compared for a new item and for one that is forged again.
TEST_F(ForgeTest, ASmithTakesTheTimeThatThePageShows) {
    const auto expectTime = [this](const base::Ref<ZR_Core::EquipmentItemDesc>& reforged) {
        GetForgeHalf().SetQuality(MaterialQuality::Trash);
        // Made only to ask it for its time, and never added to the smithy. Its recipe comes from
        // the page, so the quality must be set before.
        const auto process = base::Make<SmithingProcess>(GetSmithy(), GetForgeHalf().Desc(), 0.0f, reforged);
        EXPECT_EQ(GetForgeHalf().GetObject().Find("content/ready/time/text")->Get<ZRText>()->Text(),
                  ZR_Client::Utils::StringUtils::Duration(base::TimeSpan::FromSeconds(process->BalanceProcessTime())));
    };
    expectTime(nullptr);
    ZR_Core::EquipmentItemDesc old;
    old.DBID = 7;
    // The old item is of the kind that the forge shows at the moment.
    old.BalanceID = GetForgeHalf().Desc().ID;
    Village().InventoryEquip->AddUnequippedItemToInventory(old, /*usesReservedSlot*/ false);
    // Fetched from the inventory by its ID, because the screen needs the player's item and not the
    // local description.
    const auto item = Village().InventoryEquip->Inventory()[old.DBID];
    GetHalves().SmithEquipmentItemSelected(*item);
    WaitForScreens();
    expectTime(item);
}

TEST_F(ForgeTest, AQuickSmithLeavesNoEmptyList) {
    RecipeDesc recipe = GetForgeHalf().Desc();
    recipe.Materials[0].Quality = MaterialQuality::Trash;
    // The screen reacts to new work by opening the list of it. No frame runs before the work is
    // finished again, so that list opens with nothing to show.
    GetSmithy().StartProductionProcess(recipe, Environment->Clock.UtcNow(), /*discount*/ 0);
    // As in a lesson, before the list of running work has loaded.
    GetSmithy().Processes()[0]->FinishInstantly(/*changeMoney*/ false);
    GetSmithy().Tick();
    ASSERT_THAT(GetSmithy().Processes(), IsEmpty());
    WaitForScreens(); // the list of running work opens
    WaitForScreens(); // the player's items replace it
    EXPECT_THAT(GetHalves().GetCurrentSubpanel(PanelSide::Left)->Name(), testing::StartsWith("SmithEquipment"));
    // The right half must leave the forge as well, since no work is left to show there.
    EXPECT_THAT(GetHalves().GetCurrentSubpanel(PanelSide::Right)->Name(), testing::StartsWith("SmithSchemes"));
}

// The room behind the halves shows four places for smiths. Each change in the smithy must be
// visible there, and a tap on a place must lead to the matching page.
TEST_F(ForgeTest, SmithsAreVisibleInTheirRoom) {
    // The fixture has opened the forge, which has to go before the room can be tapped.
    Subpanels().HidePanel();
    WaitForScreens();
    const Panel& room = *Frontend().CurrentPanel();
    // Goes through the places from first to fourth and adds a word for each part that is active. A
    // place without an active part adds nothing.
    const auto smiths = [&] { // returns the state of each smith, such as "free add"
        std::string states;
        for (const char* smith : {"first", "second", "third", "fourth"})
            for (const auto& [part, state] : {std::pair{"busy", "busy "}, {"idle", "free "}, {"add", "add "}})
                if (room.GetObject().Find(std::string("ways/smiths/") + smith + "/" + part)->IsActive())
                    states += state;
        return states;
    };
    // One smith is free, the next place can be bought, and the last two show nothing yet.
    EXPECT_EQ(smiths(), "free add ");
    Village().ChangeResourceCount(ResourceType::Premium, 1000, ResourceChangeReason::DevFunctional, "", "");
    Tap(room, "ways/smiths/second/add");
    VillageSessionTest::WaitForBoard();
    EXPECT_EQ(GetShownType(), UIMessageBoardType::BuySmith);
    ClickBoardButton(0);
    // The purchase shows without an answer from the host, and the offer moves on to the third
    // place.
    EXPECT_EQ(smiths(), "free free add ");
    EXPECT_THAT(Host->PopMessages(), Contains(HasSubstr("CmdBuySmithDesc")));

    RecipeDesc recipe = *GetSmithy().Recipes()[0];
    recipe.Materials[0].Quality = MaterialQuality::Ordinary;
    GetSmithy().StartProductionProcess(recipe, Environment->Clock.UtcNow(), /*discount*/ 0);
    // Only the first smith gets busy, since one piece of work takes one smith.
    EXPECT_EQ(smiths(), "busy free add ");
    SavePicture("smiths");
    // The same tap is tried twice: during the upgrade it must open nothing, afterwards it must
    // open the forge with the running work.
    GetSmithy().StartUpgrade();
    Tap(room, "ways/smiths/first/busy");
    WaitForScreens();
    EXPECT_FALSE(VillageSubpanels::Current()) << "the smiths are upgrading their building";
    GetSmithy().FinishUpgradeProcess();
    Tap(room, "ways/smiths/first/busy");
    WaitForScreens();
    EXPECT_TRUE(IsVisible(GetForgeHalf().State()));
    EXPECT_THAT(Errors, IsEmpty());
}

}
