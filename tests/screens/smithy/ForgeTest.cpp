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
    ForgeTest() {
        CursorController::Instance().ForcedInputType = CursorController::InputType::Touch;
        Enter(PanelType::SmithPanel, VillageBuildingType::Smithy);
        Halves().SmithRecipeSelected(*Smiths().Recipes()[0]);
        WaitForScreens();
        Host->Told();
    }
    Smithy& Smiths() const { return Village().Smithy(); }
    EquipmentCraftSubpanel& Forge() {
        return Halves().GetPanel<EquipmentCraftSubpanel>(SubpanelType::SmithCraft, PanelSide::Right);
    }
    SuppliesSubpanel& Materials() {
        return Halves().GetPanel<SuppliesSubpanel>(SubpanelType::SmithSupplies, PanelSide::Left);
    }
    const MaterialBehaviour& Material(MaterialType type, MaterialQuality quality) {
        for (const auto& material : Materials().GetObject().GetAllBelow<MaterialBehaviour>())
            if (material->Type() == type && material->Quality() == quality) return *material;
        throw base::Exception("There is none.");
    }
    /// Gives the player exactly the materials that the item needs.
    void GiveMaterials() {
        for (const auto& material : Forge().Desc().Materials)
            for (const auto quality : {MaterialQuality::Trash, MaterialQuality::Ordinary})
                Village().InventoryJunk->AddMaterials(material.Type, quality, material.Count);
    }
    void PressForge() {
        Tap(Forge(), "content/ready/start/forge");
        VillageSessionTest::Wait();
    }
    void Answer(int32_t button) {
        BoardTest::Tap(button);
        VillageSessionTest::Wait();
    }
};

TEST_F(ForgeTest, ThePlayerFindsWhatSuitsHisHero) {
    Halves().ShowStartSmith();
    WaitForScreens();
    auto& schemes = Halves().GetPanel<SmithSchemesSubpanel>(SubpanelType::SmithSchemes, PanelSide::Right);
    const auto rows = [&] { return schemes.GetObject().GetAllBelow<SchemeScrollItem>(); };
    TakePicture("schemes");
    const auto weapons = rows();
    ASSERT_FALSE(weapons.empty());
    EXPECT_EQ(weapons[0]->Desc()->BonusType, EquipmentItemBonusType::Damage);
    EXPECT_GE(weapons[0]->Desc()->Rank, weapons.Last()->Desc()->Rank);
    Tap(schemes, "content/ready/tabs/helmets");
    Frames(5);
    EXPECT_EQ(rows()[0]->Desc()->ItemType, EquipmentItemType::Helmet);
    Tap(schemes, "content/ready/hero/next");
    Frames(5);
    EXPECT_NE(schemes.CurrentCharacterViewType(), CharacterViewType::Swordsman);
    const auto helmet = rows()[0];
    TapOn(schemes, helmet->GetObject());
    TakePicture("scheme");
    TapOn(schemes, helmet->GetObject()); // as the "Forge" button does
    WaitForScreens();
    EXPECT_EQ(Forge().Desc().ItemType, EquipmentItemType::Helmet);
    EXPECT_TRUE(IsVisible(Forge().State()));
    Tap(Forge(), "content/ready/back");
    WaitForScreens();
    EXPECT_TRUE(rows()[0] == helmet) << "the list is as he has left it";
    EXPECT_THAT(Errors, IsEmpty());
}

TEST_F(ForgeTest, AnItemIsForgedFromTheMaterialThatThePlayerTakes) {
    const auto& look = *Forge().GetObject().Find("content/ready/start/forge")->Get<engine::Image>();
    EXPECT_TRUE(look.Material) << "it is grey";
    PressForge();
    EXPECT_EQ(Shown(), UIMessageBoardType::MainMaterialNotSpecified);
    Answer(0);

    const MaterialType main = Forge().Desc().Materials[0].Type;
    const auto& metal = Material(main, MaterialQuality::Trash).GetObject();
    const auto& slot = Forge().MainSlot().GetObject();
    Drag(*this, Materials(), metal, Forge(), slot);
    EXPECT_EQ(Forge().Desc().MainMaterialQuality(), MaterialQuality::Trash);
    Drag(*this, Forge(), slot, Materials(), metal);
    EXPECT_EQ(Forge().Desc().MainMaterialQuality(), MaterialQuality::Any) << "he has taken it away again";
    TapOn(Materials(), metal);
    TapOn(Forge(), slot);
    EXPECT_EQ(Forge().Desc().MainMaterialQuality(), MaterialQuality::Trash);
    EXPECT_FALSE(look.Material);
    const auto count = [&] { return Forge().GetObject().Find("content/ready/needs/main/need/count")->Get<ZRText>(); };
    const std::string need = std::to_string(Forge().Desc().Materials[0].Count);
    Village().InventoryJunk->AddMaterials(
        main, MaterialQuality::Trash,
        1 - Village().InventoryJunk->TryGetMaterialByRef(main, MaterialQuality::Trash)->Count());
    EXPECT_THAT(count()->Text(), HasSubstr(">1</color> / " + need));
    PressForge();
    EXPECT_EQ(Shown(), UIMessageBoardType::NotEnoughMaterials);
    Answer(1);
    GiveMaterials();
    EXPECT_THAT(count()->Text(), HasSubstr(">" + need + "</color> / " + need));
    EXPECT_TRUE(Forge().MainSlot().IsSuccess());
    TakePicture("forge");
    PressForge();
    EXPECT_EQ(Shown(), UIMessageBoardType::ConfirmStartForge);
    Answer(0);
    EXPECT_THAT(Host->Told(), Contains(HasSubstr("CmdStartSmithingProcessDesc")));
    EXPECT_THAT(Smiths().Processes(), IsEmpty()) << "the host hasn't spoken yet";
    Host->Say<CmdStartSmithingProcessAnswerDesc>([&](auto& answer) { answer.StartTime = World->Clock.UtcNow(); });
    GoOn();
    WaitForScreens();
    EXPECT_EQ(Smiths().Processes().Count(), 1);
    EXPECT_EQ(Halves().GetCurrentSubpanel(PanelSide::Left)->Name().substr(0, 14), "SmithProcesses");
    TakePicture("forging");

    Tap(Forge(), "content/ready/work/cancel");
    VillageSessionTest::Wait();
    EXPECT_EQ(Shown(), UIMessageBoardType::ConfirmCancelForging);
    Answer(0);
    EXPECT_THAT(Smiths().Processes(), IsEmpty());
    EXPECT_THAT(Host->Told(), Contains(HasSubstr("CmdCancelProductionProcessDesc")));
    EXPECT_FALSE(IsInputFree()) << "until he knows what comes back";
    Host->Say<CmdSmithingProcessCancelledDesc>([](auto& answer) { answer.CanceledSuccessfully = false; });
    GoOn();
    WaitForScreens();
    EXPECT_FALSE(IsVisible(Forge().State())) << "nobody works any more";
    EXPECT_THAT(Errors, IsEmpty());
}

TEST_F(ForgeTest, ALackOfRoomIsNotBlamedOnTheSmiths) {
    RecipeDesc recipe = Forge().Desc();
    recipe.Materials[0].Quality = MaterialQuality::Trash;
    while (Smiths().Processes().Count() < Smiths().MaxProcessesCount)
        Smiths().StartProductionProcess(recipe, World->Clock.UtcNow(), 0);
    while (Village().InventoryEquip->HasAvailableSlot()) Village().InventoryEquip->ReserveSlot();
    World->Clock.Advance(std::chrono::days(30));
    Smiths().Tick();
    ASSERT_EQ(Smiths().NotFinishedBecauseOfSlots(), Smiths().MaxProcessesCount);
    WaitForScreens();
    Halves().SmithRecipeSelected(*Smiths().Recipes()[0]);
    WaitForScreens();
    Forge().SetQuality(MaterialQuality::Trash);
    GiveMaterials();
    Forge().OnCraftActiveClick();
    VillageSessionTest::Wait();
    EXPECT_EQ(Shown(), UIMessageBoardType::ClearEquipmentSlot);
}

TEST_F(ForgeTest, OneItemAfterTheOtherShowsWhatItTakes) {
    const auto keys = base::Make<TutorialComponentsContainer>();
    using enum MaterialType;
    for (const MaterialType main : {Leather, Wood, Metal, Leather}) {
        Halves().SmithRecipeSelected(
            **Smiths().Recipes().Find([=](const auto& recipe) { return recipe->Materials[0].Type == main; }));
        WaitForScreens();
        EXPECT_THAT(Errors, IsEmpty()) << base::EnumText(main);
        const auto fits = keys->GetComponent<TutorialClickTarget>("smithy_material");
        EXPECT_EQ(fits->GetObject().GetAbove<MaterialBehaviour>()->Type(), main) << "the tutorial finds it";
    }
}

TEST_F(ForgeTest, ACardSparesSomeOfTheMainMaterial) {
    World->Adjust(&ZR_Core::Managers::BalanceManager::CardsSettings, [](auto& kinds) {
        // The balance has no card for smiths at the moment, but one with a value of 50 must work too.
        kinds = {ZR_Core::Share(base::FromJson<ZR_Core::CardSettingsDesc>(
            R"({ "ID": 1, "Type": "AddValor", "Qualities": { "Ordinary": { "Valor": 50 } } })"))};
    });
    CardDesc card = CardsHelper::CreateCard(12, 1, CardQuality::Ordinary);
    PlayersCards().AddCardToPlayer(card);
    GiveMaterials();
    TapOn(Materials(), Material(Forge().Desc().Materials[0].Type, MaterialQuality::Trash).GetObject());
    TapOn(Forge(), Forge().MainSlot().GetObject());
    const int32_t usual = Forge().MainSlot().CountWithoutDiscount();
    const auto needs = [&](int32_t count) {
        const auto& label = *Forge().GetObject().Find("content/ready/needs/main/need/count")->Get<ZRText>();
        return label.Text().ends_with(" / " + std::to_string(count));
    };
    EXPECT_TRUE(needs(usual));
    Forge().UseCard(card.Card);
    TakePicture("forge_discount");
    EXPECT_TRUE(needs(usual - usual / 2));
    Tap(Forge(), "content/ready/needs/main/discount/cancel");
    EXPECT_TRUE(needs(usual));

    Forge().UseCard(card.Card);
    PressForge();
    Answer(0);
    EXPECT_THAT(Host->Told(), Contains(HasSubstr(R"("CardList":[12])")));
    EXPECT_EQ(Forge().Discount(), 0) << "it is used up";
    Host->Say<CmdStartSmithingProcessAnswerDesc>([&](auto& answer) { answer.StartTime = World->Clock.UtcNow(); });
    GoOn();
    WaitForScreens();
    EXPECT_THAT(PlayersCards().PlayerCards(), IsEmpty());
}

TEST_F(ForgeTest, ASmithTakesAsLongAsThePageSays) {
    const auto expectTime = [this](const base::Ref<ZR_Core::EquipmentItemDesc>& reforged) {
        Forge().SetQuality(MaterialQuality::Trash);
        const auto work = base::Make<SmithingProcess>(Smiths(), Forge().Desc(), 0.0f, reforged);
        EXPECT_EQ(Forge().GetObject().Find("content/ready/time/text")->Get<ZRText>()->Text(),
                  ZR_Client::Utils::StringUtils::Duration(base::TimeSpan::FromSeconds(work->BalanceProcessTime())));
    };
    expectTime(nullptr);
    ZR_Core::EquipmentItemDesc old;
    old.DBID = 7;
    old.BalanceID = Forge().Desc().ID;
    Village().InventoryEquip->AddUnequippedItemToInventory(old, false);
    const auto item = Village().InventoryEquip->Inventory()[old.DBID];
    Halves().SmithEquipmentItemSelected(*item);
    WaitForScreens();
    expectTime(item);
}

TEST_F(ForgeTest, AQuickSmithLeavesNoEmptyList) {
    RecipeDesc recipe = Forge().Desc();
    recipe.Materials[0].Quality = MaterialQuality::Trash;
    Smiths().StartProductionProcess(recipe, World->Clock.UtcNow(), 0);
    Smiths().Processes()[0]->FinishInstantly(false); // as in a lesson, before the list of forged items has loaded
    Smiths().Tick();
    ASSERT_THAT(Smiths().Processes(), IsEmpty());
    WaitForScreens();
    WaitForScreens();
    EXPECT_THAT(Halves().GetCurrentSubpanel(PanelSide::Left)->Name(), testing::StartsWith("SmithEquipment"));
    EXPECT_THAT(Halves().GetCurrentSubpanel(PanelSide::Right)->Name(), testing::StartsWith("SmithSchemes"));
}

TEST_F(ForgeTest, SmithsAreSeenInTheirRoom) {
    Subpanels().HidePanel();
    WaitForScreens();
    const Panel& room = *Frontend().CurrentPanel();
    const auto smiths = [&] { // returns "free add", for example
        std::string seen;
        for (const char* smith : {"first", "second", "third", "fourth"})
            for (const auto& [part, state] : {std::pair{"busy", "busy "}, {"idle", "free "}, {"add", "add "}})
                if (room.GetObject().Find(std::string("ways/smiths/") + smith + "/" + part)->IsActive()) seen += state;
        return seen;
    };
    EXPECT_EQ(smiths(), "free add ");
    Village().ChangeResourceCount(ResourceType::Premium, 1000, ResourceChangeReason::BuyRing, "", "");
    Tap(room, "ways/smiths/second/add");
    VillageSessionTest::Wait();
    EXPECT_EQ(Shown(), UIMessageBoardType::BuySmith);
    Answer(0);
    EXPECT_EQ(smiths(), "free free add ");
    EXPECT_THAT(Host->Told(), Contains(HasSubstr("CmdBuySmithDesc")));

    RecipeDesc recipe = *Smiths().Recipes()[0];
    recipe.Materials[0].Quality = MaterialQuality::Ordinary;
    Smiths().StartProductionProcess(recipe, World->Clock.UtcNow(), 0);
    EXPECT_EQ(smiths(), "busy free add ");
    TakePicture("smiths");
    Smiths().StartUpgrade();
    Tap(room, "ways/smiths/first/busy");
    WaitForScreens();
    EXPECT_FALSE(VillageSubpanels::Current()) << "they build";
    Smiths().FinishUpgradeProcess();
    Tap(room, "ways/smiths/first/busy");
    WaitForScreens();
    EXPECT_TRUE(IsVisible(Forge().State()));
    EXPECT_THAT(Errors, IsEmpty());
}

}
