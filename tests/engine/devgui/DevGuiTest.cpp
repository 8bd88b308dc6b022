/*
 * Drives the developer GUI in a headless application, with a tool whose drawing code each test
 * supplies as a lambda. Simulated mouse, key and text events go through Input, and a frame is
 * stepped after each reported event, so the GUI sees them one at a time. Widgets that react add
 * lines to CallLog, and PopLines removes them, so each check covers only what happened since the
 * one before. The last test compares a drawn frame with a picture instead.
 */
#include "engine/devgui/DevGui.h"

#include "engine/Headless.h"
#include "engine/input/Input.h"
#include "engine/render/DrawingTest.h"
#include "logging/Debug.h"

namespace engine {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::StartsWith;

/// Calls `Show` to draw its widgets.
struct TestTool : Component, IDeveloperTool {
    // An empty std::function throws when it is called, so a test sets this before its first step.
    // Captures by reference let the test change what the next frame draws.
    std::function<void(DevGui&)> Show;
    void OnStarted() override { DevGui::Current().Add(*this); }
    void OnGui(DevGui& gui) override { Show(gui); }
    RECORD(TestTool)
};
DESCRIBE(TestTool, Base<Component>)

struct DevGuiTest : Headless {
    TestTool& Tool = Scene::Create("tool").Add<TestTool>();

    void Report(const InputEvent& event) {
        Input::Current().Report(event);
        App->Step(0.02);
    }
    /// The position is in pixels from the upper left corner of a 1280 x 720 screen.
    void Click(float x, float y) {
        // Input counts y from the lower edge, so 20 pixels from the top becomes 700.
        Report(MouseMove{{x, 720 - y}, {}});
        Report(MouseClick{MouseButton::Left, true});
        EXPECT_THAT(CallLog::PopLines(), IsEmpty()) << "widgets react when the mouse button is released";
        Report(MouseClick{MouseButton::Left, false});
    }
};

TEST_F(DevGuiTest, ButtonsActWhenTheyAreReleased) {
    Tool.Show = [&](DevGui& gui) {
        // The box below covers this corner too and is added later, so the click at (20, 20) gets
        // here only because of the smaller depth.
        if (gui.ButtonAt({0, 0, 50, 50}, "top")) CallLog::Add("top");
        gui.Look.Depth = 70;
        gui.Box({0, 0, 400, 400});
        const auto area = gui.Area({100, 100, 200, 300});
        gui.Look.IsEnabled = false;
        // The area starts at (100, 100), so this button spans y from 100 to 150 and the click at
        // (150, 120) hits it while it is disabled.
        if (gui.Button("cheat", {200, 50})) CallLog::Add("cheat");
        gui.Look.IsEnabled = true;
        {
            // Both buttons have the same text and size, so they must be told apart by position:
            // the first ends at x = 180, and the click is at 220.
            const auto row = gui.Row();
            if (gui.Button("same", {80, 50})) CallLog::Add("left");
            if (gui.Button("same", {80, 50})) CallLog::Add("right");
        }
        // The tool is destroyed while its own OnGui is running. The GUI has to finish this frame
        // and the next one without it.
        if (gui.Button("end", {200, 50})) DestroyNow(Tool.GetObject());
    };
    App->Step(0.02);
    App->Step(0.02);
    Click(20, 20);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("top")) << "widgets with a smaller depth are on top";
    Click(150, 120);
    EXPECT_THAT(CallLog::PopLines(), IsEmpty());
    Click(220, 180);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("right"));
    // Tool is a plain reference and dangles after the click, whereas a handle can still be asked
    // whether its object exists.
    const Handle<TestTool> tool = Tool;
    Click(150, 230);
    EXPECT_FALSE(tool);
    App->Step(0.02);
    EXPECT_THAT(Errors, IsEmpty());
}

TEST_F(DevGuiTest, ALabelIsAsTallAsItsTextUnlessItHasAHeight) {
    float height = 0;
    Tool.Show = [&](DevGui& gui) {
        const auto area = gui.Area({0, 0, 300, 300});
        // With a height of 0 the three lines of text decide where the button starts, and y = 80
        // hits it. With 150 the same point is still inside the label.
        gui.Label("Failed:\nthe battle\nhas ended", {200, height});
        if (gui.Button("next", {200, 50})) CallLog::Add("next");
    };
    App->Step(0.02);
    Click(100, 20);
    EXPECT_THAT(CallLog::PopLines(), IsEmpty()) << "the button is below the text";
    Click(100, 80);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("next"));
    height = 150;
    Click(100, 80);
    EXPECT_THAT(CallLog::PopLines(), IsEmpty());
}

TEST_F(DevGuiTest, ToolsCanHandleKeysWhileTheirFieldHasTheFocus) {
    std::string text = "a";
    Vector2f scroll{0, 40};
    Tool.Show = [&](DevGui& gui) {
        const auto area = gui.Area({0, 0, 300, 200});
        // The name passed to TextField identifies the focused field. Emptying the text here also
        // shows that the field accepts changes by its caller while it is being edited.
        if (gui.FocusedField() == "server" && Input::Current().Keys().WentDown(Key::Return))
            CallLog::Add(std::exchange(text, ""));
        gui.TextField("server", text, {300, 40});
        const auto view = gui.ScrollView(scroll);
        for (int i = 0; i < 30; ++i) gui.Label("line", {100, 20});
    };
    App->Step(0.02);
    App->Step(0.02); // the view scrolls in its second frame
    EXPECT_EQ(scroll.Y, 40) << "the view keeps the position that the caller has set";
    Click(250, 10);
    Report(TypedText{"bЖ"});
    EXPECT_EQ(text, "abЖ");
    for (const Key key : {Key::LeftControl, Key::A}) Report(KeyChange{key, true});
    for (const Key key : {Key::LeftControl, Key::A}) Report(KeyChange{key, false});
    Report(TypedText{"new"});
    EXPECT_EQ(text, "new") << "Ctrl+A selects the previous text";
    Report(KeyChange{Key::Return, true});
    App->Step(0.02);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("new")) << "a key that is held counts only once";
    Report(KeyChange{Key::Return, false});
    App->Step(0.02);
    Report(TypedText{"c"});
    EXPECT_EQ(text, "c") << "the field keeps the focus";
    Report(MouseMove{{100, 720 - 150}, {}});
    Report(WheelTurn{-1});
    App->Step(0.02);
    EXPECT_GT(scroll.Y, 40);
}

TEST_F(DevGuiTest, AnErrorEndsOnlyOneToolAndIsReportedOnce) {
    std::vector<std::string> notifications;
    BX::Core::Subscriptions log;
    log.Add(Debug::EventLog,
            [&](const std::string& text, const base::Object*, LogType) { notifications.push_back(text); });
    Tool.Show = [](DevGui& gui) {
        // The area is still open when the exception leaves the tool, and the tools after it must
        // draw normally.
        const auto area = gui.Area({0, 0, 300, 200});
        throw base::Exception("Test exception");
    };
    auto& other = Scene::Create("other").Add<TestTool>();
    other.Show = [](DevGui&) { CallLog::Add("other"); };
    auto& third = Scene::Create("third").Add<TestTool>();
    third.Show = [](DevGui&) { CallLog::Add("third"); };
    App->Step(0.02);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("other", "third"));
    third.SetOn(false);
    App->Step(0.02);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("other"));
    // Two frames have run by now, but there is a single report.
    EXPECT_THAT(notifications, ElementsAre(StartsWith("A developer tool has failed. base.Exception: Test exception")));
    EXPECT_THAT(Errors, IsEmpty()) << "unhandled errors would end the game";
}

TEST_F(DrawingTest, DeveloperTools) {
    AddCamera(2.7f);
    Scene::Create("tool").Add<TestTool>().Show = [](DevGui& gui) {
        gui.Box({10, 10, 200, 150});
        const auto area = gui.Area({20, 20, 180, 130});
        gui.Label("Воинов: 40");
        // Changes to Look apply to the widgets that follow, so the label keeps the default style
        // and only the button gets this one.
        gui.Look.Background = {0.7f, 0.3f, 0.2f, 1};
        gui.Look.FontSize = 24;
        gui.Button("Go", {160, 50});
    };
    DrawFrame();
    ExpectPicture(DrawFrame(), "developer_tools");
}

}
}
