/*
 * Plays through a whole screen with fingers, mouse, keyboard and gamepad, from typing notes to
 * closing the window. Input events are reported to the engine, and a few frames run after each
 * step so that the widgets can react. The results are read from the panel's list of notes, its
 * menus and its tabs. The last test measures how long frames take while the screen opens. The
 * fixture has already opened the screen when a test starts.
 */
#include "ui/screens/TestPanel.h"

#include "Clocks.h"
#include "TempFolder.h"
#include "WaitUntil.h"
#include "engine/device/DeviceStore.h"
#include "engine/render/Drawing.h"
#include "engine/render/DrawingTest.h"
#include "engine/routine/Time.h"
#include "engine/ui/CanvasEvents.h"
#include "game/battle/session/TimeManager.h"
#include "ui/devices/GamepadTest.h"
#include "ui/manager/UIManager.h"
#include "ui/screens/BattleContainers.h"
#include "ui/screens/PanelType.h"

namespace {

using engine::PadPart;
using testing::ElementsAre;
using testing::IsEmpty;

/// A player who uses a real screen with all input devices.
struct TestPanelTest : GamepadTest {
    TestPanelTest() {
        // The container's first panel shows the frame rate, which needs the time.
        ZR_Core::Managers::TimeManager::FuncRealtimeSinceStartup = [] { return float(engine::Time::SinceStart()); };
        // The order matters: the manager must exist before its debug container is created, and
        // Open() shows the panel in that container.
        Await(UIManager::CreateInstanceAsync(/*sounds*/ nullptr, GetPad(), /*effects*/ nullptr));
        UIManager::Instance().CreateDebugUI();
        Open();
    }
    ~TestPanelTest() override { Await(UIManager::DisposeInstanceAsync()); }

    void Open() {
        UIManager::UIDebug.As<UIDebug>()->ShowPanel(PanelType::TestPanel);
        // Waits until the panel is completely shown, not just until it exists.
        StepUntil([] { return FindPanel() && IsShow(FindPanel()->State()); });
    }
    static TestPanel* FindPanel() {
        // Returns null if no panel is open or if it is a different one. The helpers below that use
        // the result directly need an open screen.
        return dynamic_cast<TestPanel*>(UIManager::UIDebug.As<UIDebug>()->CurrentPanel().Get());
    }
    static engine::SceneObject& FindWidget(const char* path) { return *FindPanel()->GetObject().Find(path); }
    void RunFrames(int count = 3) {
        while (count-- > 0) App->Step(0.02);
    }
    static Vector2f ScreenPositionOf(const engine::SceneObject& object) {
        const Vector3f position = FindPanel()->Camera()->WorldToScreen(object.Position());
        return {position.X, position.Y};
    }
    void ReportAndStep(const engine::InputEvent& event) {
        engine::Input::Current().Report(event);
        // Runs frames after each event, so a press has been handled before its release is
        // reported. Three frames take 0.06 seconds.
        RunFrames();
    }
    void Tap(const engine::SceneObject& object) {
        ReportAndStep(engine::FingerDown{1, ScreenPositionOf(object)});
        ReportAndStep(engine::FingerUp{1});
    }
    void Click(const engine::SceneObject& object) {
        // The click events carry no position, so the mouse has to move to the object first.
        ReportAndStep(engine::MouseMove{ScreenPositionOf(object)});
        ReportAndStep(engine::MouseClick{engine::MouseButton::Left, true});
        ReportAndStep(engine::MouseClick{engine::MouseButton::Left, false});
    }
    void TypeText(const char* text) {
        ReportAndStep(engine::TypedText{text});
        // One press of Return arrives both as a key and as text, so the two are reported without a
        // frame in between. The key is released afterwards.
        engine::Input::Current().Report(engine::KeyChange{engine::Key::Return, true});
        ReportAndStep(engine::TypedText{"\n"});
        ReportAndStep(engine::KeyChange{engine::Key::Return, false});
    }
    void Press(engine::Key key) {
        ReportAndStep(engine::KeyChange{key, true});
        ReportAndStep(engine::KeyChange{key, false});
    }
    void Press(PadPart button) {
        // A button is an axis with the value 1 while it is pressed and 0 after its release.
        MovePad(button, 1);
        MovePad(button, 0);
    }
    static std::vector<std::string> GetNoteTexts() {
        std::vector<std::string> notes;
        // The cast to a reference throws if an item isn't a note, so a wrong item can't be
        // overlooked.
        for (const auto& item : FindPanel()->Notes().Items()) notes.push_back(dynamic_cast<TestNote&>(*item).Text());
        return notes;
    }
    static TestNote& FindNote(int32_t index) { return dynamic_cast<TestNote&>(*FindPanel()->Notes().GetItem(index)); }
    // The menu must be open, because it is what holds the button.
    static engine::SceneObject& GetOption(TestNote& note) {
        return note.Menu()
            .CurrentContextMenu()
            ->GetObject()
            .GetInChildren<ZR_Client::UI::ContextMenu::ContextButton>()
            ->GetObject();
    }
    /// Only compares pictures if drawing is enabled.
    static void ExpectPicture(const std::string& name) {
        if (std::getenv("TESTS_DRAW"))
            engine::DrawingTest::ExpectPicture(engine::Drawing::Current().ReadScreen(), name);
    }

    // The folder is declared first, so it exists before the store uses it and outlives it. Both
    // are ready before the constructor's body creates the container.
    TempFolder Folder;
    engine::DeviceStore Store{Folder.Path}; // the container's first panel remembers its position
};

TEST_F(TestPanelTest, FingersUseAScreen) {
    UseGamepad(false);
    Tap(FindWidget("window/notes/field"));
    TypeText("<b>Hail</b> ^CFF0000FF"); // tags and colour codes stay as the player typed them
    Tap(FindWidget("window/notes/field"));
    TypeText("Buy mead");
    EXPECT_THAT(GetNoteTexts(), ElementsAre("<b>Hail</b> ^CFF0000FF", "Buy mead"));
    Tap(FindNote(0).GetObject());
    ASSERT_TRUE(FindNote(0).Menu().IsMenuOpened());
    ExpectPicture("screen_menu");
    // This tap follows the one that opened the menu without a pause, like the second half of a
    // double click.
    Tap(GetOption(FindNote(0)));
    EXPECT_EQ(GetNoteTexts().size(), 2u) << "a double click chooses nothing from the menu that it opens";
    // After a pause of 20 * 0.02 = 0.4 seconds, the same tap counts as a choice.
    RunFrames(20);
    Tap(GetOption(FindNote(0)));
    EXPECT_THAT(GetNoteTexts(), ElementsAre("Buy mead"));
    Tap(FindWidget("window/tabs/widgets"));
    EXPECT_TRUE(FindWidget("window/widgets").IsActive());
    EXPECT_FALSE(FindWidget("window/notes").IsActive());
    RunFrames(10);
    ExpectPicture("screen_widgets");
    Tap(FindWidget("window/close"));
    // Closing takes some time, so the panel is checked after 0.4 seconds.
    RunFrames(20);
    EXPECT_FALSE(FindPanel());
    EXPECT_FALSE(UIManager::IsUIBlock());
    EXPECT_THAT(Errors, IsEmpty());
}

TEST_F(TestPanelTest, MouseAndKeyboardUseAScreen) {
    // Fixes the kind of input, so the result doesn't depend on whether a gamepad seems to be
    // present.
    CursorController::Instance().ForcedInputType = CursorController::InputType::MouseKeyboard;
    Click(FindWidget("window/notes/field"));
    // Makes enough notes for the list to scroll. Return ends the text input, so the field is
    // clicked again after each note.
    for (int32_t i = 0; i < 20; ++i) {
        TypeText(std::to_string(i).c_str());
        Click(FindWidget("window/notes/field"));
    }
    const float initialHeight = FindNote(0).GetObject().Position().Y;
    // The wheel event has no position either. The mouse must be over the list for it to scroll.
    ReportAndStep(engine::MouseMove{ScreenPositionOf(FindWidget("window/notes/list"))});
    ReportAndStep(engine::WheelTurn{-3});
    RunFrames(10);
    EXPECT_GT(FindNote(0).GetObject().Position().Y, initialHeight) << "the wheel scrolls";
    Click(FindWidget("window/close"));
    RunFrames(20);
    EXPECT_FALSE(FindPanel());
    EXPECT_THAT(Errors, IsEmpty());
}

TEST_F(TestPanelTest, AClickAfterUsingAGamepadPressesTheButton) {
    // Without a forced type, the controller decides by itself. After the Start button it assumes a
    // gamepad, and the very first click must still press the button instead of just changing the
    // device.
    CursorController::Instance().ForcedInputType.reset();
    Press(PadPart::Start);
    ASSERT_TRUE(CursorController::Instance().IsGamepadPresent());
    Click(FindWidget("window/tabs/widgets"));
    EXPECT_TRUE(FindWidget("window/widgets").IsActive());
}

TEST_F(TestPanelTest, AKeyboardAloneUsesAScreen) {
    CursorController::Instance().ForcedInputType = CursorController::InputType::MouseKeyboard;
    // F2 opens the second tab and F1 goes back to the first, which has the text field.
    Press(engine::Key::F2);
    EXPECT_TRUE(FindWidget("window/widgets").IsActive());
    Press(engine::Key::F1);
    Press(engine::Key::Tab); // starts the text input
    TypeText("Hail");
    Press(engine::Key::Tab);
    // This text isn't confirmed with Return, so Escape discards it and no second note appears.
    ReportAndStep(engine::TypedText{"Buy"});
    Press(engine::Key::Escape); // only ends the text input
    RunFrames(20);
    // Elsewhere the screen is gone after these 20 frames, so this proves that Escape didn't start
    // to close it.
    ASSERT_TRUE(FindPanel());
    EXPECT_THAT(GetNoteTexts(), ElementsAre("Hail"));
    FindNote(0).Menu().Show();
    RunFrames();
    Press(engine::Key::Escape); // closes the menu
    RunFrames(20);
    ASSERT_TRUE(FindPanel());
    EXPECT_FALSE(FindNote(0).Menu().IsMenuOpened());
    // Each Escape ends one thing, from the inside out: first the text input, then the menu, and
    // now the screen.
    Press(engine::Key::Escape);
    RunFrames(20);
    EXPECT_FALSE(FindPanel());
    EXPECT_THAT(Errors, IsEmpty());
}

TEST_F(TestPanelTest, NeitherSpaceNorTheMouseInterruptsTyping) {
    using engine::Key;
    CursorController::Instance().ForcedInputType = CursorController::InputType::MouseKeyboard;
    Press(Key::Down); // shows the selection
    Press(Key::Down); // from the tab to the field
    Press(Key::Return);
    ReportAndStep(engine::TypedText{"Hello"});
    // The key and its text arrive together, as from a real keyboard. Space must add a character
    // here and not also press the selected widget.
    engine::Input::Current().Report(engine::KeyChange{Key::Space, true});
    ReportAndStep(engine::TypedText{" "});
    ReportAndStep(engine::KeyChange{Key::Space, false});
    ReportAndStep(engine::TypedText{"there"});
    // Typing hides the cursor, and the movement below shows it again.
    EXPECT_FALSE(engine::Input::Current().MouseCursor().IsVisible());
    // The second value is the distance moved, which Click() leaves out. The mouse is now over
    // another tab, but without a click the text input must go on.
    ReportAndStep(engine::MouseMove{ScreenPositionOf(FindWidget("window/tabs/widgets")), {1, 1}});
    EXPECT_TRUE(engine::Input::Current().MouseCursor().IsVisible());
    // Continues the same text, so the note below consists of all four pieces.
    TypeText(", Ylva");
    EXPECT_THAT(GetNoteTexts(), ElementsAre("Hello there, Ylva"));
    Press(Key::Tab); // starts the text input again
    Click(FindWidget("window/tabs/widgets"));
    EXPECT_TRUE(FindWidget("window/widgets").IsActive()) << "a click ends the text input";
    EXPECT_FALSE(CursorController::Instance().IsNavigating());
    EXPECT_THAT(Errors, IsEmpty());
}

TEST_F(TestPanelTest, AGamepadUsesAScreen) {
    const auto down = [this] {
        // The stick has to return to the centre after each push, so that the next one counts as a
        // new step.
        MovePad(PadPart::LeftStickY, -1);
        MovePad(PadPart::LeftStickY, 0);
    };
    down(); // from the tab to the field
    Press(PadPart::A);
    ReportAndStep(engine::TypedText{"Hail"}); // from the system's on-screen keyboard, which sends no keys
    // No Return key arrives in this case, so the button has to confirm the text.
    Press(PadPart::A);
    EXPECT_THAT(GetNoteTexts(), ElementsAre("Hail"));
    // Goes up from the field to the new note, whose menu then opens with the button.
    MovePad(PadPart::LeftStickY, 1);
    MovePad(PadPart::LeftStickY, 0);
    Press(PadPart::A);
    ASSERT_TRUE(FindNote(0).Menu().IsMenuOpened());
    ExpectPicture("screen_menu_gamepad");
    Press(PadPart::B);
    ASSERT_TRUE(FindPanel()) << "only the menu has closed";
    EXPECT_FALSE(FindNote(0).Menu().IsMenuOpened());
    Press(PadPart::A); // opens the menu again
    Press(PadPart::A); // its only option deletes the note
    EXPECT_THAT(GetNoteTexts(), IsEmpty());
    // The menu closed with its note, so this time the button closes the screen.
    Press(PadPart::B);
    RunFrames(20);
    EXPECT_FALSE(FindPanel());
    EXPECT_THAT(Errors, IsEmpty());
}

/// The screen loads in the background. The best of five attempts counts: other programs can slow down the processor.
TEST_F(TestPanelTest, NoFrameIsLongWhileItOpens) {
    double longest = 0, best = 1e9; // milliseconds
    // After each attempt, its longest frame is compared with the best one and reset to 0. If the
    // longest frames take 9, 15 and 7 ms, the result is 7.
    for (int attempt = 0; attempt < 5; ++attempt, best = std::min(best, std::exchange(longest, 0))) {
        // The fixture has already opened the screen, so it is closed first. The extra frames keep
        // the work of closing out of the measurement.
        UIManager::UIDebug.As<UIDebug>()->HideAllPanels();
        StepUntil([] { return !FindPanel(); });
        RunFrames(20);
        UIManager::UIDebug.As<UIDebug>()->ShowPanel(PanelType::TestPanel);
        WaitUntil([] { return FindPanel() && IsShow(FindPanel()->State()); },
                  [&] {
                      base::Thread::Sleep(std::chrono::milliseconds(1)); // gives other threads time
                      // Counts the processor time of this thread, so neither the sleep above nor
                      // the work of other threads is included.
                      const double before = ThreadCpuSeconds();
                      App->Step(0.02);
                      longest = std::max(longest, (ThreadCpuSeconds() - before) * 1000);
                  });
    }
    RecordProperty("milliseconds", std::to_string(best));
    EXPECT_LT(best, 12) << "it takes 4 ms without a sanitizer";
}

}
