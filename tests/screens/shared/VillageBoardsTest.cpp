#include "client/village/MissingMoney.h"
#include "client/village/VillageSessionTest.h"
#include "protocol/metagame/TraderCommands.h"
#include "screens/shared/Refusals.h"
#include "screens/shared/items/HeroBoards.h"
#include "screens/shared/items/ItemBoards.h"
#include "screens/shared/prices/StoreCharacterInfoUtils.h"
#include "village/buildings/SmallBuildings.h"

namespace {

using namespace ZR_Core;
using engine::Diary;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

struct VillageBoardsTest : VillageSessionTest {
    using enum UIMessageBoardType;
    static engine::SceneObject& At(const char* name) { return *Board().GetObject().FindBelow(name); }
    void Enter() {
        engine::Input::Current().Report(engine::TypedText{"\n"});
        Press(engine::Key::Return);
    }
    static int32_t CardCount() { return Board().GetObject().GetAllBelow<UIRewardItem>().Count(); }
};

TEST_F(VillageBoardsTest, AQuestionHasItsPrice) {
    Village().ChangeResourceCount(ResourceType::Premium, 1000 - Village().Gold(), ResourceChangeReason::Tutorial);
    const auto amount = [] { return At("amount").Get<ZRText>(); };
    Ask(BuySmith, {ResourceType::Silver, 1234567});
    EXPECT_EQ(amount()->Text(), "1\u00A0234\u00A0567");
    const engine::Color red = amount()->Style().Color;
    EXPECT_TRUE(At("silver").IsActiveInHierarchy());
    Hide();
    Ask(BuySmith, {ResourceType::Premium, 250});
    EXPECT_TRUE(At("gold").IsActiveInHierarchy());
    EXPECT_FALSE(amount()->Style().Color == red);
}

TEST_F(VillageBoardsTest, MissingSilverCanBeBought) {
    const auto ask = [&](int32_t gold) {
        Village().ChangeResourceCount(ResourceType::Premium, gold - Village().Gold(), ResourceChangeReason::Tutorial);
        Host->Told();
        ShowNotEnoughResourceMessage(ResourceType::Silver, 500, "smith", Note("go on"));
        Wait();
        EXPECT_EQ(At("amount").Get<ZRText>()->Text(), "10");
        EXPECT_THAT(Board().Message(), HasSubstr("500"));
        Tap(0);
        Wait();
    };
    ask(9);
    EXPECT_EQ(Shown(), NotEnoughGold);
    EXPECT_THAT(Host->Told(), IsEmpty());
    Hide();
    ask(10);
    EXPECT_FALSE(Boards().CurrentMessage());
    EXPECT_THAT(Host->Told(), ElementsAre(HasSubstr("CmdConvertResourceDesc")));
    EXPECT_THAT(Diary::Take(), IsEmpty());
    Host->Say<ZR_MultiplayerCore::CmdConvertResourceDesc>([](auto& answer) {
        answer.ResourceConversionPair = ResourceConversionPair::SilverForGold;
        answer.TargetResourceAmount = 500;
    });
    EXPECT_THAT(Diary::Take(), ElementsAre("go on"));
}

TEST_F(VillageBoardsTest, AHeroCostsMoreAtAHigherLevel) {
    for (int32_t level = Village().Drakkar().Level(); level < 5; ++level) {
        Village().Drakkar().StartUpgrade();
        Village().Drakkar().FinishUpgradeProcess();
    }
    const StoreCharacterInfo offer = StoreCharacterInfoUtils::CreateDefault(CharacterType::Berserk);
    auto& board = Ask<ZRHireCharacterMessageBoard>(ConfirmHireCharacter, {offer});
    EXPECT_EQ(board.StoreCharacterInfo().Price, offer.Price);
    auto& slider = *At("slider").Get<engine::Slider>();
    slider.SetValue(slider.Max);
    Frames(2);
    TakePicture("ConfirmHireCharacter");
    EXPECT_GT(slider.Max, 1);
    EXPECT_EQ(board.StoreCharacterInfo().Level, slider.Max);
    EXPECT_GT(board.StoreCharacterInfo().Price, offer.Price);
    slider.SetValue(1);
    EXPECT_EQ(board.StoreCharacterInfo().Price, offer.Price);
    BoardTest::Tap(0);
    EXPECT_THAT(Diary::Take(), ElementsAre("yes"));
}

TEST_F(VillageBoardsTest, ANewNameMayHaveAPrice) {
    const auto isSeen = [](const char* button) { return At(button).IsActive(); };
    auto& hero = Ask<ZRRenameCharacterMessageBoard>(RenameCharacter, {"Olaf", 12, false});
    EXPECT_FALSE(isSeen("yes") || isSeen("options"));
    At("field").Get<engine::InputField>()->SetText("Harald");
    EXPECT_TRUE(isSeen("yes") && !isSeen("options"));
    EXPECT_EQ(hero.Text(), "Harald");
    Hide();

    Village().SetFreeRenameCount(0);
    auto& player = Ask<ZRRenameCharacterMessageBoard>(RenamePlayer, {"Olaf", 12, true, ResourceType::Premium, 250});
    At("field").Get<engine::InputField>()->SetText("Harald");
    EXPECT_TRUE(!isSeen("yes") && isSeen("options"));
    player.ShowContextMenu();
    Frames(2);
    TakePicture("RenamePlayer");
    const auto option = At("options").GetBelow<ZR_Client::UI::ContextMenu::ContextButton>();
    option->OnClick();
    EXPECT_THAT(Diary::Take(), ElementsAre("yes"));
    Hide();

    Ask<ZRRenameCharacterMessageBoard>(RenamePlayer, {"Player", 12, true, ResourceType::Premium, -1});
    At("field").Get<engine::InputField>()->SetText("Harald");
    EXPECT_TRUE(isSeen("yes") && !isSeen("options")) << "his first name";
    EXPECT_TRUE(At("field").Get<engine::InputField>()->IsEditing()) << "he need not click first";
    Enter();
    EXPECT_THAT(Diary::Take(), IsEmpty()) << "it ends his writing";
    Enter();
    EXPECT_THAT(Diary::Take(), ElementsAre("yes"));
}

TEST_F(VillageBoardsTest, ARefusalIsReadAndGone) {
    for (const auto reason : {TextMessage::WrongPassword, TextMessage::InternalServerError}) { // these end the game
        ShowRefusal(reason, Note("read"));
        Wait();
        Tap(0);
        Wait();
        EXPECT_FALSE(Boards().CurrentMessage());
        EXPECT_THAT(Diary::Take(), ElementsAre("read"));
    }
}

TEST_F(VillageBoardsTest, WhoWritesOnABoardNeedsNoMouse) {
    for (const bool isMeant : {true, false}) {
        Ask(RequestClan, {"Let me in"});
        engine::Input::Current().Report(engine::TypedText{"Hello"});
        Frames(2);
        EXPECT_EQ(At("field").Get<engine::InputField>()->Text(), "Hello");
        if (isMeant) Enter();
        isMeant ? Enter() : Press(engine::Key::Escape);
        EXPECT_THAT(Diary::Take(), ElementsAre(isMeant ? "yes" : "no"));
        Hide();
    }
    UseGamepad(true);
    Ask(RequestClan, {"Let me in"});
    engine::Input::Current().Report(engine::TypedText{"Hello"});
    Frames(2);
    EXPECT_EQ(At("field").Get<engine::InputField>()->Text(), "Hello");
    for (const float value : {1, 0}) {
        engine::Input::Current().Report(engine::PadChange{engine::PadPart::A, value});
        Frames(2);
    }
    EXPECT_THAT(Diary::Take(), ElementsAre("yes"));
}

TEST_F(VillageBoardsTest, ThingsComeBackAndAreExchanged) {
    Ask(MaterialsReceivedAfterItemDestroy,
        {CraftingResourceType::Material,
         BXList<MaterialDesc>{{MaterialType::Metal, MaterialQuality::Trash, 2}, {MaterialType::Wood, {}, 1}},
         ResourceType::Silver, 30, "Axe"});
    EXPECT_EQ(CardCount(), 3);
    Hide();
    Ask(RunesReceivedAfterGlyphDestroy,
        {CraftingResourceType::Rune, BXList<RuneDesc>{{RuneType::Special, 2}}, ResourceType::Silver, 0, "Glyph"});
    EXPECT_EQ(CardCount(), 1);
    Hide();
    Ask(ConfirmKnorrExchange, {CraftingCurrencyType::RuneCommon, 10, CraftingCurrencyType::WoodRare, 5});
    EXPECT_EQ(CardCount(), 2);
}

}
