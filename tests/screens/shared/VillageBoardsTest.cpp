/*
 * Shows the village's message boards one at a time and checks their texts, their buttons and what
 * they answer. A test opens a board, looks up its widgets by name in whichever board is current,
 * and presses buttons or keys as a player would. The outcome is read from two queues: lines that
 * callbacks leave in CallLog and commands that reach the test host. Reading either queue empties
 * it, so each check sees only what happened since the previous one.
 */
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
using engine::CallLog;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

struct VillageBoardsTest : VillageSessionTest {
    using enum UIMessageBoardType;
    // Searches the current board only, so a board must be open and must contain a child of this
    // name: the result is dereferenced unchecked.
    static engine::SceneObject& FindWidget(const char* name) { return *Board().GetObject().FindInChildren(name); }
    // One Enter arrives in two ways, as typed text for a field that is being edited and as a key.
    // Both are reported, so that the focused field and the board can each react to it.
    void PressEnter() {
        engine::Input::Current().Report(engine::TypedText{"\n"});
        Press(engine::Key::Return);
    }
    static int32_t CardCount() { return Board().GetObject().GetAllInChildren<UIRewardItem>().Count(); }
};

TEST_F(VillageBoardsTest, AnUnaffordablePriceIsRed) {
    // ChangeResourceCount() takes a difference, not a total: with 300 gold this adds 700 to reach
    // exactly 1000.
    Village().ChangeResourceCount(ResourceType::Premium, 1000 - Village().Gold(), ResourceChangeReason::Tutorial);
    // The widget is looked up at each call, because the second price appears after the first board
    // was hidden.
    const auto amount = [] { return FindWidget("amount").Get<ZRText>(); };
    ShowBoard(BuySmith, {ResourceType::Silver, 1234567});
    EXPECT_EQ(amount()->Text(), "1\u00A0234\u00A0567");
    // The colour is copied while the price is too high. Later 250 of 1000 gold is affordable, so
    // that price must have a different colour.
    const engine::Color red = amount()->Style().Color;
    EXPECT_TRUE(FindWidget("silver").IsActiveInHierarchy());
    Hide();
    ShowBoard(BuySmith, {ResourceType::Premium, 250});
    EXPECT_TRUE(FindWidget("gold").IsActiveInHierarchy());
    EXPECT_FALSE(amount()->Style().Color == red);
}

TEST_F(VillageBoardsTest, MissingSilverCanBeBought) {
    // Offers to buy 500 missing silver with the given amount of gold and accepts. The offer costs
    // 10 gold, so 9 is just too little and 10 is just enough.
    const auto ask = [&](int32_t gold) {
        Village().ChangeResourceCount(ResourceType::Premium, gold - Village().Gold(), ResourceChangeReason::Tutorial);
        // Drops earlier messages, so that the checks after ask() see only what the purchase sends.
        Host->PopMessages();
        ShowNotEnoughResourceMessage(ResourceType::Silver, 500, "smith", MakeLogger("go on"));
        WaitForBoard();
        EXPECT_EQ(FindWidget("amount").Get<ZRText>()->Text(), "10");
        EXPECT_THAT(Board().Message(), HasSubstr("500"));
        Tap(0);
        WaitForBoard();
    };
    // With one gold too few, another board replaces the offer and the host gets no command.
    ask(9);
    EXPECT_EQ(GetShownType(), NotEnoughGold);
    EXPECT_THAT(Host->PopMessages(), IsEmpty());
    Hide();
    ask(10);
    EXPECT_FALSE(Boards().CurrentMessage());
    EXPECT_THAT(Host->PopMessages(), ElementsAre(HasSubstr("CmdConvertResourceDesc")));
    // Sending the command isn't enough to continue: the callback must wait for the host's answer.
    EXPECT_THAT(CallLog::PopLines(), IsEmpty());
    Host->SendToClient<ZR_MultiplayerCore::CmdConvertResourceDesc>([](auto& answer) {
        answer.ResourceConversionPair = ResourceConversionPair::SilverForGold;
        answer.TargetResourceAmount = 500;
    });
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("go on"));
}

TEST_F(VillageBoardsTest, AHeroCostsMoreAtAHigherLevel) {
    // The ship's level limits the level of new heroes.
    for (int32_t level = Village().Drakkar().Level(); level < 5; ++level) {
        // Each pass raises the ship by one level, so a ship of level 1 needs four passes to reach
        // 5.
        Village().Drakkar().StartUpgrade();
        Village().Drakkar().FinishUpgradeProcess();
    }
    const StoreCharacterInfo offer = StoreCharacterInfoUtils::CreateDefault(CharacterType::Berserk);
    auto& board = ShowBoard<ZRHireCharacterMessageBoard>(ConfirmHireCharacter, {offer});
    EXPECT_EQ(board.StoreCharacterInfo().Price, offer.Price);
    auto& slider = *FindWidget("slider").Get<engine::Slider>();
    slider.SetValue(slider.Max);
    RunFrames(2);
    SavePicture("ConfirmHireCharacter");
    // With a maximum of 1 there would be no higher level to choose, and the price couldn't rise.
    EXPECT_GT(slider.Max, 1);
    EXPECT_EQ(board.StoreCharacterInfo().Level, slider.Max);
    EXPECT_GT(board.StoreCharacterInfo().Price, offer.Price);
    // Going back to level 1 must restore the price of the offer exactly, so the price follows the
    // slider in both directions.
    slider.SetValue(1);
    EXPECT_EQ(board.StoreCharacterInfo().Price, offer.Price);
    Tap(0);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("yes"));
}

TEST_F(VillageBoardsTest, ANewNameMayHaveAPrice) {
    const auto isShown = [](const char* button) { return FindWidget(button).IsActive(); };
    auto& hero = ShowBoard<ZRRenameCharacterMessageBoard>(RenameCharacter, {"Olaf", 12, /*isPlayer*/ false});
    // The field still holds the old name, so there is nothing to confirm yet.
    EXPECT_FALSE(isShown("yes") || isShown("options"));
    FindWidget("field").Get<engine::InputField>()->SetText("Harald");
    EXPECT_TRUE(isShown("yes") && !isShown("options"));
    EXPECT_EQ(hero.Text(), "Harald");
    Hide();

    // If the new name costs something, "options" replaces "yes": it opens a menu with the price.
    Village().SetFreeRenameCount(0);
    auto& player = ShowBoard<ZRRenameCharacterMessageBoard>(
        RenamePlayer, {"Olaf", 12, /*isPlayer*/ true, ResourceType::Premium, 250});
    FindWidget("field").Get<engine::InputField>()->SetText("Harald");
    EXPECT_TRUE(!isShown("yes") && isShown("options"));
    player.ShowContextMenu();
    RunFrames(2);
    SavePicture("RenamePlayer");
    // The open menu places its buttons below "options". Choosing one gives the same answer as
    // "yes" does on a board without a price.
    const auto option = FindWidget("options").GetInChildren<ZR_Client::UI::ContextMenu::ContextButton>();
    option->OnClick();
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("yes"));
    Hide();

    // No free renames are left at this point, yet "yes" must appear instead of the menu.
    ShowBoard<ZRRenameCharacterMessageBoard>(RenamePlayer,
                                             {"Player", 12, /*isPlayer*/ true, ResourceType::Premium, -1});
    FindWidget("field").Get<engine::InputField>()->SetText("Harald");
    EXPECT_TRUE(isShown("yes") && !isShown("options")) << "the default name can be changed for free";
    EXPECT_TRUE(FindWidget("field").Get<engine::InputField>()->IsEditing()) << "the field must have the focus";
    PressEnter();
    EXPECT_THAT(CallLog::PopLines(), IsEmpty()) << "the key only ends the text input";
    PressEnter();
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("yes"));
}

TEST_F(VillageBoardsTest, ARefusalIsShownAndClosed) {
    // The second error's board is one that UIMessageBoard::HidePanel() doesn't hide.
    for (const auto reason : {TextMessage::WrongPassword, TextMessage::InternalServerError}) {
        // Both errors go through the same steps: button 0 must close the board and run the
        // callback exactly once.
        ShowServerError(reason, MakeLogger("read"));
        WaitForBoard();
        Tap(0);
        WaitForBoard();
        EXPECT_FALSE(Boards().CurrentMessage());
        EXPECT_THAT(CallLog::PopLines(), ElementsAre("read"));
    }
}

TEST_F(VillageBoardsTest, TextBoardsNeedNoMouse) {
    for (const bool isConfirmed : {true, false}) {
        ShowBoard(RequestClan, {"Let me in"});
        // The text is reported without a click on the field, so it only arrives if the board gives
        // the field the focus by itself.
        engine::Input::Current().Report(engine::TypedText{"Hello"});
        RunFrames(2);
        EXPECT_EQ(FindWidget("field").Get<engine::InputField>()->Text(), "Hello");
        if (isConfirmed) PressEnter(); // only ends the text input
        // Confirming takes two presses of Enter in total, while a single Escape cancels even
        // during the text input.
        isConfirmed ? PressEnter() : Press(engine::Key::Escape);
        EXPECT_THAT(CallLog::PopLines(), ElementsAre(isConfirmed ? "yes" : "no"));
        Hide();
    }
    UseGamepad(true);
    ShowBoard(RequestClan, {"Let me in"});
    engine::Input::Current().Report(engine::TypedText{"Hello"});
    RunFrames(2);
    EXPECT_EQ(FindWidget("field").Get<engine::InputField>()->Text(), "Hello");
    // A press of the button is two reports, 1 for down and 0 for up, with frames in between so
    // that both are noticed. Unlike Enter, one press is enough to confirm.
    for (const float value : {1, 0}) {
        engine::Input::Current().Report(engine::PadChange{engine::PadPart::A, value});
        RunFrames(2);
    }
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("yes"));
}

TEST_F(VillageBoardsTest, ReturnedAndExchangedItemsAreShown) {
    ShowBoard(MaterialsReceivedAfterItemDestroy,
              {CraftingResourceType::Material,
               BXList<MaterialDesc>{{MaterialType::Metal, MaterialQuality::Trash, 2}, {MaterialType::Wood, {}, 1}},
               ResourceType::Silver, 30, "Axe"});
    // Two kinds of material and the silver make three cards; the number of pieces of a material
    // doesn't matter.
    EXPECT_EQ(CardCount(), 3);
    Hide();
    ShowBoard(RunesReceivedAfterGlyphDestroy,
              {CraftingResourceType::Rune, BXList<RuneDesc>{{RuneType::Special, 2}}, ResourceType::Silver, 0, "Glyph"});
    // An amount of 0 silver gets no card, which leaves only the rune.
    EXPECT_EQ(CardCount(), 1);
    Hide();
    ShowBoard(ConfirmKnorrExchange, {CraftingCurrencyType::RuneCommon, 10, CraftingCurrencyType::WoodRare, 5});
    // One card shows what is given and one what is received.
    EXPECT_EQ(CardCount(), 2);
}

}
