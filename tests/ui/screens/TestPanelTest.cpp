#include "ui/screens/TestPanel.h"

#include "Clocks.h"
#include "WaitUntil.h"
#include "engine/render/Drawing.h"
#include "engine/render/Drawn.h"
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
        // The first panel counts frames.
        ZR_Core::Managers::TimeManager::FuncRealtimeSinceStartup = [] { return float(engine::Time::SinceStart()); };
        Await(UIManager::CreateInstanceAsync(nullptr, Pad(), nullptr));
        UIManager::Instance().CreateDebugUI();
        Open();
    }
    ~TestPanelTest() override { Await(UIManager::DisposeInstanceAsync()); }

    void Open() {
        UIManager::UIDebug.As<UIDebug>()->ShowPanel(PanelType::TestPanel);
        StepUntil([] { return Panel() && IsShow(Panel()->State()); });
    }
    static TestPanel* Panel() {
        return dynamic_cast<TestPanel*>(UIManager::UIDebug.As<UIDebug>()->CurrentPanel().Get());
    }
    static engine::SceneObject& At(const char* path) { return *Panel()->GetObject().Find(path); }
    void Frames(int count = 3) {
        while (count-- > 0) App->Step(0.02);
    }
    static Vector2f PlaceOf(const engine::SceneObject& object) {
        const Vector3f place = Panel()->Camera()->WorldToScreen(object.Position());
        return {place.X, place.Y};
    }
    void Do(const engine::InputEvent& event) {
        engine::Input::Current().Report(event);
        Frames();
    }
    void Tap(const engine::SceneObject& object) {
        Do(engine::FingerDown{1, PlaceOf(object)});
        Do(engine::FingerUp{1});
    }
    void Click(const engine::SceneObject& object) {
        Do(engine::MouseMove{PlaceOf(object)});
        Do(engine::MouseClick{engine::MouseButton::Left, true});
        Do(engine::MouseClick{engine::MouseButton::Left, false});
    }
    void Write(const char* text) {
        Do(engine::TypedText{text});
        engine::Input::Current().Report(engine::KeyChange{engine::Key::Return, true});
        Do(engine::TypedText{"\n"});
        Do(engine::KeyChange{engine::Key::Return, false});
    }
    void Press(engine::Key key) {
        Do(engine::KeyChange{key, true});
        Do(engine::KeyChange{key, false});
    }
    void Press(PadPart button) {
        Move(button, 1);
        Move(button, 0);
    }
    static std::vector<std::string> Notes() {
        std::vector<std::string> notes;
        for (const auto& item : Panel()->Notes().Items()) notes.push_back(dynamic_cast<TestNote&>(*item).Text());
        return notes;
    }
    static TestNote& Note(int32_t index) { return dynamic_cast<TestNote&>(*Panel()->Notes().GetItem(index)); }
    static engine::SceneObject& Option(TestNote& note) {
        return note.Menu()
            .CurrentContextMenu()
            ->GetObject()
            .GetBelow<ZR_Client::UI::ContextMenu::ContextButton>()
            ->GetObject();
    }
    /// Only compares pictures if drawing is enabled.
    static void ExpectPicture(const std::string& name) {
        if (std::getenv("TESTS_DRAW")) engine::Drawn::ExpectPicture(engine::Drawing::Current().ReadScreen(), name);
    }
};

TEST_F(TestPanelTest, FingersUseAScreen) {
    UseGamepad(false);
    Tap(At("window/notes/field"));
    Write("<b>Hail</b> ^CFF0000FF");
    Tap(At("window/notes/field"));
    Write("Buy mead");
    EXPECT_THAT(Notes(), ElementsAre("<b>Hail</b> ^CFF0000FF", "Buy mead"));
    Tap(Note(0).GetObject());
    ASSERT_TRUE(Note(0).Menu().IsMenuOpened());
    ExpectPicture("screen_menu");
    Tap(Option(Note(0)));
    EXPECT_THAT(Notes(), ElementsAre("Buy mead"));
    Tap(At("window/tabs/widgets"));
    EXPECT_TRUE(At("window/widgets").IsActive());
    EXPECT_FALSE(At("window/notes").IsActive());
    Frames(10);
    ExpectPicture("screen_widgets");
    Tap(At("window/close"));
    Frames(20);
    EXPECT_FALSE(Panel());
    EXPECT_FALSE(UIManager::IsUIBlock());
    EXPECT_THAT(Errors, IsEmpty());
}

TEST_F(TestPanelTest, MouseAndKeyboardUseAScreen) {
    CursorController::Instance().ForcedInputType = CursorController::InputType::MouseKeyboard;
    Click(At("window/notes/field"));
    for (int32_t i = 0; i < 20; ++i) {
        Write(std::to_string(i).c_str());
        Click(At("window/notes/field"));
    }
    const float before = Note(0).GetObject().Position().Y;
    Do(engine::MouseMove{PlaceOf(At("window/notes/list"))});
    Do(engine::WheelTurn{-3});
    Frames(10);
    EXPECT_GT(Note(0).GetObject().Position().Y, before) << "the wheel scrolls";
    Click(At("window/close"));
    Frames(20);
    EXPECT_FALSE(Panel());
    EXPECT_THAT(Errors, IsEmpty());
}

TEST_F(TestPanelTest, TheClickThatPutsAGamepadAwayCounts) {
    CursorController::Instance().ForcedInputType.reset();
    Press(PadPart::Start);
    ASSERT_TRUE(CursorController::Instance().IsGamepadPresent());
    Click(At("window/tabs/widgets"));
    EXPECT_TRUE(At("window/widgets").IsActive());
}

TEST_F(TestPanelTest, AKeyboardAloneUsesAScreen) {
    CursorController::Instance().ForcedInputType = CursorController::InputType::MouseKeyboard;
    Press(engine::Key::F2);
    EXPECT_TRUE(At("window/widgets").IsActive());
    Press(engine::Key::F1);
    Press(engine::Key::Tab);
    Write("Hail");
    Press(engine::Key::Tab);
    Do(engine::TypedText{"Buy"});
    Press(engine::Key::Escape); // only ends the text input
    Frames(20);
    ASSERT_TRUE(Panel());
    EXPECT_THAT(Notes(), ElementsAre("Hail"));
    Note(0).Menu().Show();
    Frames();
    Press(engine::Key::Escape); // closes the menu
    Frames(20);
    ASSERT_TRUE(Panel());
    EXPECT_FALSE(Note(0).Menu().IsMenuOpened());
    Press(engine::Key::Escape);
    Frames(20);
    EXPECT_FALSE(Panel());
    EXPECT_THAT(Errors, IsEmpty());
}

TEST_F(TestPanelTest, AGamepadUsesAScreen) {
    const auto down = [this] {
        Move(PadPart::LeftStickY, -1);
        Move(PadPart::LeftStickY, 0);
    };
    down(); // from the tab to the field
    Press(PadPart::A);
    Do(engine::TypedText{"Hail"}); // from the system's on-screen keyboard, which sends no keys
    Press(PadPart::A);
    EXPECT_THAT(Notes(), ElementsAre("Hail"));
    Move(PadPart::LeftStickY, 1);
    Move(PadPart::LeftStickY, 0);
    Press(PadPart::A);
    ASSERT_TRUE(Note(0).Menu().IsMenuOpened());
    ExpectPicture("screen_menu_gamepad");
    Press(PadPart::B);
    ASSERT_TRUE(Panel()) << "only the menu has closed";
    EXPECT_FALSE(Note(0).Menu().IsMenuOpened());
    Press(PadPart::A);
    Press(PadPart::A); // its only option deletes the note
    EXPECT_THAT(Notes(), IsEmpty());
    Press(PadPart::B);
    Frames(20);
    EXPECT_FALSE(Panel());
    EXPECT_THAT(Errors, IsEmpty());
}

/// The screen has 39 widgets, and loads in the background. Other programs on the machine may delay some of the
/// attempts.
TEST_F(TestPanelTest, NoFrameIsLongWhileItComes) {
    double longest = 0, best = 1e9; // milliseconds
    for (int way = 0; way < 5; ++way, best = std::min(best, std::exchange(longest, 0))) {
        UIManager::UIDebug.As<UIDebug>()->HideAllPanels();
        StepUntil([] { return !Panel(); });
        Frames(20);
        UIManager::UIDebug.As<UIDebug>()->ShowPanel(PanelType::TestPanel);
        WaitUntil([] { return Panel() && IsShow(Panel()->State()); },
                  [&] {
                      base::Thread::Sleep(std::chrono::milliseconds(1)); // gives other threads time
                      const double before = OwnSeconds();
                      App->Step(0.02);
                      longest = std::max(longest, (OwnSeconds() - before) * 1000);
                  });
    }
    RecordProperty("milliseconds", std::to_string(best));
    EXPECT_LT(best, 12) << "4 without a sanitizer";
}

}
