/*
 * Tests how a gamepad moves through a screen: which button is selected first, where the sticks
 * lead, and how the triggers step through tabs. Each test builds its screen from JSON with Show(),
 * then moves the pad and compares the log lines that this caused. Parts keep the position they
 * were moved to, so a stick has to return to 0 before it can be pushed the same way again.
 */
#include "engine/ui/Toggle.h"
#include "ui/ScreenTest.h"
#include "ui/toggles/UITabBehaviour.h"

namespace {

using engine::CallLog;
using engine::PadPart;
using testing::ElementsAre;
using testing::IsEmpty;

/// "axe?" means that the gamepad has selected the button "axe", and "axe" that it has pressed the button.
struct GamepadPanelTest : ScreenTest {
    // All buttons have the same height within their parent, so x alone decides which one is to the
    // left or right.
    static std::string MakeButton(const std::string& name, float x, const std::string& components = "") {
        return MakeWidget(name, "kit/button", {x, 0}, components);
    }
    // Only the lines from the release are returned and those from the press are dropped, so a
    // button is expected to react when it is let go.
    std::vector<std::string> Press(PadPart button) {
        MovePad(button, 1);
        return MovePad(button, 0);
    }
    /// -1 is the left trigger, 1 the right one. Each steps forward through its own tabs, and doesn't affect the others.
    void PullTrigger(float side) {
        // Going back to 0 makes the next pull a new one.
        MovePad(PadPart::Triggers, side);
        MovePad(PadPart::Triggers, 0);
    }
};

TEST_F(GamepadPanelTest, AScreenCanBeUsedWithAGamepadAlone) {
    // "back" is never selected: its InputableButton reacts to B directly, whatever is selected.
    Show(R"({ "type": "GamepadPanelBehaviour", "m_processorGetter": "@", "m_startItem": "@axe" })",
         MakeButton("axe", 0) + MakeButton("bow", 250) +
             MakeWidget("back", "kit/touch", {-250, 0}, R"({ "type": "InputableButton", "m_buttonName": "ButtonB" })"));
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("axe?"));
    const auto& hints = UIManager::Instance().GamepadHelp()->GetObject();
    EXPECT_TRUE(hints.FindInChildren("choose(Clone)")->IsActiveInHierarchy());
    EXPECT_FALSE(hints.FindInChildren("back(Clone)")->IsActive()); // only shown in context menus
    EXPECT_THAT(Press(PadPart::A), ElementsAre("axe"));
    EXPECT_THAT(MovePad(PadPart::LeftStickX, 1), ElementsAre("bow?"));
    EXPECT_THAT(Press(PadPart::A), ElementsAre("bow"));
    EXPECT_THAT(Press(PadPart::B), ElementsAre("back"));

    // "bow" is the selected button, so the selection has to go to one that is still active.
    Screen->GetObject().Find("bow")->SetActive(false);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("axe?"));
    Screen->GetObject().Find("back")->SetActive(false);
    EXPECT_THAT(Press(PadPart::B), IsEmpty());
    Screen->Hide();
    // A hidden screen must not react to the gamepad any more, and its hints go too.
    EXPECT_THAT(Press(PadPart::A), IsEmpty());
    EXPECT_FALSE(hints.FindInChildren("choose(Clone)")->IsActive());
}

// The screen has two parts. "frame" belongs to "main" but is the m_selectable of "shelf", so it
// serves as the entrance: selecting it passes the selection on to the first start item of the
// shelf.
TEST_F(GamepadPanelTest, BothSticksMoveWithinAPartOfAScreenAndTheLeftOneLeavesIt) {
    Show("", R"({ "name": "main", "components": [ { "type": "Rectangle" },
                { "type": "GamepadPanelBehaviour", "m_useOnlyChildren": true, "m_processorGetter": "@",
                  "m_startItem": "@main/other" } ], "children": [ )" +
                 MakeButton("other", -400) + MakeButton("frame", 0) +
                 R"( ] }, { "name": "shelf", "components": [ { "type": "Rectangle" },
                { "type": "GamepadSubpanelBehaviour", "m_useOnlyChildren": true, "m_processorGetter": "@shelf",
                  "m_selectable": "@main/frame", "m_startItems": ["@shelf/axe", "@shelf/bow"],
                  "m_selection": "@shelf/mark" } ], "children": [ { "name": "mark" }, )" +
                 MakeButton("axe", 0) + MakeButton("bow", 250) + "] }");
    const auto mark = Screen->GetObject().Find("shelf/mark");
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("other?"));
    // "frame" is to the right of "other", but it leads out of this part, which the right stick
    // can't do.
    EXPECT_THAT(MovePad(PadPart::RightStickX, 1), IsEmpty());
    MovePad(PadPart::RightStickX, 0);
    EXPECT_FALSE(mark->IsActive());
    // One push logs both the entrance and the button behind it.
    EXPECT_THAT(MovePad(PadPart::LeftStickX, 1), ElementsAre("frame?", "axe?"));
    // The mark is only visible while the selection is inside the shelf.
    EXPECT_TRUE(mark->IsActive());
    EXPECT_THAT(MovePad(PadPart::RightStickX, 1), ElementsAre("bow?"));
    // The first push to the left goes from "bow" to "axe", within the shelf. The second finds
    // nothing further left, so it leaves the shelf and goes to "other", without stopping at
    // "frame".
    for (const char* next : {"axe?", "other?"}) {
        MovePad(PadPart::LeftStickX, 0);
        EXPECT_THAT(MovePad(PadPart::LeftStickX, -1), ElementsAre(next));
    }
    EXPECT_FALSE(mark->IsActive());
}

TEST_F(GamepadPanelTest, LeftAndRightStayInTheSameRow) {
    // The text ends with a comma, so that rows can be joined.
    const auto row = [](const std::string& name, int32_t y, const std::string& buttons) {
        return R"({ "name": ")" + name + R"(", "components": [ { "type": "Rectangle", "AnchoredPosition": [0, )" +
               std::to_string(y) + R"(], "SizeDelta": [800, 70] } ], "children": [ )" + buttons + " ] },";
    };
    Show(R"({ "type": "GamepadPanelBehaviour", "m_processorGetter": "@", "m_startItem": "@emotes/wave" })",
         row("emotes", -40, MakeButton("wave", -250)) +
             row("enemies", 40, MakeButton("ulf", -250) + MakeButton("orm", 0)));
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("wave?"));
    // "orm" is further right and only 80 higher, but in the other row, so a push to the right must
    // not reach it. It takes a push up to "ulf" and then one to the right.
    EXPECT_THAT(MovePad(PadPart::LeftStickX, 1), IsEmpty());
    MovePad(PadPart::LeftStickX, 0);
    EXPECT_THAT(MovePad(PadPart::LeftStickY, 1), ElementsAre("ulf?"));
    MovePad(PadPart::LeftStickY, 0);
    EXPECT_THAT(MovePad(PadPart::LeftStickX, 1), ElementsAre("orm?"));
}

TEST_F(GamepadPanelTest, WidgetsAddedToAnEmptyPartOfAScreenAreSelected) {
    Show(R"({ "type": "GamepadPanelBehaviour", "m_useOnlyChildren": true, "m_processorGetter": "@",
              "m_startItem": "@main/frame" })",
         R"({ "name": "main", "components": [ { "type": "Rectangle" } ], "children": [ )" + MakeButton("frame", 0) +
             R"( ] }, { "name": "shelf", "components": [ { "type": "Rectangle" },
                { "type": "GamepadSubpanelBehaviour", "m_useOnlyChildren": true, "m_processorGetter": "@shelf",
                  "m_selectable": "@main/frame" } ], "children": [ )" +
             MakeButton("axe", 0) + MakeButton("bow", 250) + "] }");
    const auto& shelf = *Screen->GetObject().Find("shelf");
    // The selection passes through "frame" into the shelf at once.
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("frame?", "axe?"));
    for (const char* name : {"bow", "axe"}) shelf.Find(name)->SetActive(false);
    Tick();
    // What is logged while the shelf becomes empty doesn't matter here.
    CallLog::PopLines();
    shelf.Find("bow")->SetActive(true);
    Tick();
    // The part was empty, yet it takes the selection again as soon as it has a button, without a
    // move of the stick.
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("bow?"));
}

TEST_F(GamepadPanelTest, ATriggerStepsThroughTabs) {
    std::string tabs;
    for (const char* name : {"all", "friends", "clan"}) tabs += MakeWidget(name, "kit/tab", {0, 0});
    Show(R"({ "type": "GamepadPanelBehaviour", "m_processorGetter": "@" })",
         R"({ "name": "tabs", "components": [ { "type": "Rectangle" }, { "type": "GamepadTabGroup" } ],
              "children": [ )" +
             tabs + " ] }");
    const auto& group = GetComponent<UITabGroupBehaviour>("tabs");
    // The group starts at 0 and has three tabs, so the third step returns to the first.
    for (const int32_t selected : {1, 2, 0}) {
        // The left trigger must do nothing here. If it stepped too, the first pass would end at 2
        // instead of 1.
        PullTrigger(-1);
        PullTrigger(1);
        EXPECT_EQ(group.SelectedIndex(), selected);
    }
    // The first tab is selected now, so the next step would reach this one.
    Screen->GetObject().FindInChildren("friends")->SetActive(false);
    PullTrigger(1);
    EXPECT_EQ(group.SelectedIndex(), 2) << "hidden tabs are skipped";
}

TEST_F(GamepadPanelTest, ATriggerStepsThroughAToggleGroup) {
    std::string tabs;
    for (const char* name : {"all", "friends", "clan"})
        tabs += MakeWidget(name, "kit/touch", {0, 0}, R"({ "type": "Toggle", "Group": "@tabs" })");
    Show(R"({ "type": "GamepadPanelBehaviour", "m_processorGetter": "@" })",
         R"({ "name": "tabs", "components": [ { "type": "Rectangle" }, { "type": "ToggleGroup" },
                { "type": "ToggleGroupTrigger", "m_isLeftTrigger": true } ], "children": [ )" +
             tabs + " ] }");
    // Can't be chosen, so the steps go from "all" directly to "clan" and then back to the start.
    GetComponent<engine::Toggle>("friends").SetInteractable(false);
    for (const char* chosen : {"all", "clan", "all"}) { // before the first step, nothing is chosen
        // The group listens to the left trigger, so the right one must have no effect. If it
        // stepped as well, the first pass would already end at "clan".
        PullTrigger(1);
        PullTrigger(-1);
        EXPECT_TRUE(GetComponent<engine::Toggle>(chosen).IsChecked()) << chosen;
    }
}

}
