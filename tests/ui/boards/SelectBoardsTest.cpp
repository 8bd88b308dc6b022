/*
 * Tests the boards on which a player chooses a value, puts an emblem together or types a text.
 * Each test opens a board with ShowBoard, whose arguments give the initial choice, then acts
 * through simulated fingers, gamepad or typing, and reads the result from the board. The widgets
 * are looked up by name in the board that is open at that moment, so the helpers need an open
 * board. ShowBoard empties the call log, so only answers given afterwards are compared.
 */
#include "ui/boards/SelectBoards.h"

#include "ui/boards/BoardTest.h"
#include "ui/boards/InputFieldMessageBoard.h"
#include "ui/texts/ZRText.h"

namespace {

using engine::CallLog;
using testing::ElementsAre;
using testing::IsEmpty;

struct SelectBoardsTest : BoardTest {
    using enum UIMessageBoardType;
    // This runs before the base classes take the UI down, so it covers errors from the test itself
    // and not from the cleanup.
    ~SelectBoardsTest() override { EXPECT_THAT(Errors, IsEmpty()); }
    static const engine::SceneObject& FindWidget(const char* name) { return *Board().GetObject().FindInChildren(name); }
    static std::string GetText(const char* name) { return FindWidget(name).GetInChildren<ZRText>()->Text(); }
    static bool IsUsable(const char* button) { return FindWidget(button).Get<engine::Button>()->Interactable(); }

    const BXList<std::string> Values{"Everybody", "On invitation", "Nobody"};
};

TEST_F(SelectBoardsTest, StepThroughValues) {
    // The last two arguments: whether the first value follows the last one, and whether each has its own message.
    const auto& board = ShowBoard<SelectWithButtonsMessageBoard>(SelectClanInvitePolicy, {1, Values, false, true});
    EXPECT_EQ(GetText("value"), "On invitation");
    EXPECT_EQ(board.Message(), "Players ask, and you say yes or no.");
    Tap(FindWidget("right"));
    EXPECT_EQ(board.Index(), 2);
    EXPECT_FALSE(IsUsable("right"));
    // The values don't wrap around here, so "right" is disabled at index 2, the last one, and
    // another tap changes nothing.
    Tap(FindWidget("right"));
    EXPECT_EQ(board.Index(), 2);
    Tap(0);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("yes"));
    Hide();

    // The same board object serves both message types, which is why the reference from the first
    // half is still read below.
    ShowBoard(SelectClanMinTrophies, {2, Values, true, false});
    EXPECT_EQ(board.Message(), "Players with fewer trophies can't join your clan.");
    Tap(FindWidget("right"));
    EXPECT_EQ(board.Index(), 0) << "the first value follows the last one";
    Tap(FindWidget("left"));
    EXPECT_EQ(board.Index(), 2);
}

TEST_F(SelectBoardsTest, ShowValuesAsAList) {
    for (int i = 0; i < 2; ++i) { // the second time, the board is reused
        const auto& board = ShowBoard<SelectStringMessageBoard>(SelectClanCountry, {1, Values});
        EXPECT_EQ(board.Index(), 1);
        const auto toggles = board.GetObject().GetAllInChildren<engine::Toggle>();
        // One toggle for each value, also in the second round: a reused board must not keep the
        // old ones. The assertion ends the test before toggles[2] could be out of range.
        ASSERT_EQ(toggles.Count(), 3);
        Tap(toggles[2]->GetObject());
        EXPECT_EQ(board.Index(), 2);
        Hide();
        // Hiding clears the choice, so an index must be read before the board is hidden.
        EXPECT_EQ(board.Index(), -1);
    }
}

TEST_F(SelectBoardsTest, PutAnEmblemTogether) {
    using Indexes = ZR_Client::Clans::GuidConverter::Indexes;
    const auto guid = [](const Indexes& indexes) { return ZR_Client::Clans::GuidConverter::IndexesToGuid(indexes); };
    // The board must cope with an emblem whose shield, 99, doesn't exist.
    const auto& board = ShowBoard<SelectEmblemMessageBoard>(SelectClanImage, {guid({1, 99, 2})});
    EXPECT_EQ(GetText("value"), "Emblem");
    // The toggles are collected anew for each pick, because they belong to the part being edited
    // and change with it.
    const auto pick = [&](int32_t index) {
        Tap(board.GetObject().GetAllInChildren<engine::Toggle>()[index]->GetObject());
    };
    pick(3);
    Tap(FindWidget("right"));
    EXPECT_EQ(GetText("value"), "Shield");
    EXPECT_EQ(board.GetObject().GetAllInChildren<engine::Toggle>().Count(), 5);
    pick(4);
    // From "Shield", two steps to the right lead over "Wreath" back to "Emblem", and one to the
    // left returns to "Wreath".
    Tap(FindWidget("right"));
    Tap(FindWidget("right"));
    Tap(FindWidget("left"));
    EXPECT_EQ(GetText("value"), "Wreath") << "the last value precedes the first one";
    // The picks replaced 1 with 3 and the unknown 99 with 4. The wreath was visited but not
    // changed, so it keeps its 2.
    EXPECT_EQ(board.SelectedEmblemGuid(), guid({3, 4, 2}));
}

TEST_F(SelectBoardsTest, ServeGamepadsToo) {
    using engine::PadPart;
    UseGamepad(true);
    // Moves a part of the pad and lets it go again, and returns the notifications of both steps.
    const auto press = [this](PadPart part, float value) {
        std::vector<std::string> notifications = MovePad(part, value);
        for (const std::string& line : MovePad(part, 0)) notifications.push_back(line);
        return notifications;
    };
    const auto& list = ShowBoard<SelectStringMessageBoard>(SelectClanCountry, {0, Values});
    press(PadPart::LeftStickY, 1); // from the buttons to the last value
    press(PadPart::A, 1);
    EXPECT_EQ(list.Index(), 2);
    press(PadPart::LeftStickY, -1);
    // Which of the two buttons gets the selection is left open, but exactly one answer must
    // arrive.
    EXPECT_THAT(press(PadPart::A, 1), ElementsAre(testing::AnyOf("yes", "no")));
    Hide();

    const auto& steps = ShowBoard<SelectWithButtonsMessageBoard>(SelectClanMinTrophies, {0, Values, true, false});
    press(PadPart::LeftStickY, 1);
    press(PadPart::A, 1);
    // Either arrow will do: from 0, the values wrap around to 2 or go on to 1.
    EXPECT_NE(steps.Index(), 0);
}

TEST_F(SelectBoardsTest, AcceptATextFromThePlayer) {
    const auto& board =
        ShowBoard<InputFieldMessageBoard>(ChangeClanName, {"<b>Wolves</b>", 300, ResourceType::Premium});
    // Markup in the name must stay as plain characters in the field, and typed text is added at
    // its end.
    EXPECT_EQ(board.Text(), "<b>Wolves</b>");
    EXPECT_EQ(GetText("price"), "300");
    Tap(FindWidget("field"));
    engine::Input::Current().Report(engine::TypedText{"!"});
    // No new board is requested here; the call gives the field frames in which to take the text.
    WaitForBoard();
    EXPECT_EQ(board.Text(), "<b>Wolves</b>!");
    Hide();
    ShowBoard(ChangeClanName, {"Wolves", 0, ResourceType::Premium});
    // A price of 0 hides the price widget instead of showing "0".
    EXPECT_FALSE(FindWidget("price").IsActive());
    Hide();
    EXPECT_EQ(ShowBoard<InputFieldMessageBoard>(RequestClan, {"Let me in"}).Text(), "Let me in");
}

}
