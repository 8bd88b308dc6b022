/*
 * Feeds finger and mouse events to the control input and checks which controls receive which
 * events, and in what order. An event is first reported and then handled by a tick of the input,
 * which asks its clickers in order of camera depth for the controls under the pointer. Each
 * control made here logs its events under its own name, so the log shows hovering, focus, presses,
 * clicks and drags of several controls in one sequence. The tests also cover what ends a touch
 * early: distance, loss of focus, a removed clicker or a destroyed object.
 */
#include "ui/touch/ControlInput.h"

#include "engine/ui/CanvasGroup.h"
#include "engine/ui/CanvasTest.h"
#include "ui/diagnostics/IDeveloperMenu.h"
#include "ui/panels/Panel.h"

namespace {

using namespace BX::Core::Engine::UILegacy;
using engine::CallLog;
using testing::ElementsAre;

/// Positions are in pixels from the centre of the screen. A pixel is 0.01 units of the scene.
struct ControlInputTest : engine::CanvasTest {
    // `Fingers` and `FrontClicker` already exist here, because members are initialised before this
    // body.
    ControlInputTest() {
        Fingers.Init();
        Fingers.AddClicker(FrontClicker);
    }
    ~ControlInputTest() override { Fingers.DeInit(); }

    // A clicker looks through its own camera and finds only objects on the given layer. The depth
    // decides its rank among the clickers: the greater one is asked first.
    static base::Ref<Raycast2DClicker> MakeClicker(float depth, const char* layer) {
        auto& camera = engine::Scene::Create("eye").Add<engine::Camera>();
        camera.IsOrthographic = true;
        // At 0.01 units per pixel, 3.6 units are 360 pixels.
        camera.OrthographicSize = 3.6f;
        camera.Depth = depth;
        return base::Make<Raycast2DClicker>(RaycastClicker::Desc{10, {layer}}, camera);
    }
    /// Creates a control of 100 x 100 pixels that records its events.
    static Control& MakeControl(const std::string& name, float x, const std::string& settings = "") {
        // Problems in the design are collected here instead of ending the test, so the check below
        // reports a mistake in `settings`.
        engine::DesignFile file{.Path = "design"};
        // `settings` is inserted directly after the type, so it has to begin with a comma when it
        // isn't empty. The collider is what the clicker's ray can hit.
        const auto source = engine::ReadTemplate(R"({ "name": ")" + name + R"(", "components": [
            { "type": "BoxCollider2D" }, { "type": "Control")" +
                                                     settings + " } ] }",
                                                 file);
        EXPECT_THAT(file.Errors, ElementsAre());
        auto& object = engine::Instantiate(*source);
        object.SetPosition({x / 100, 0, 0});
        Control& control = *object.Get<Control>();
        const auto logEvent = [&](ActionNative<>& event, const char* what) {
            // The handler owns a copy of the finished line, such as "a down", because `name` and
            // `what` may be gone when the event is raised.
            event += [line = name + " " + what] { CallLog::Add(line); };
        };
        logEvent(control.EventDown, "down");
        logEvent(control.EventClick, "click");
        logEvent(control.EventRelease, "release");
        logEvent(control.EventHoverIn, "in");
        logEvent(control.EventHoverOut, "out");
        logEvent(control.EventFocusGain, "focus");
        logEvent(control.EventFocusLost, "blur");
        logEvent(control.EventMove, "move");
        logEvent(control.EventDoubleClick, "double");
        return control;
    }
    // Handles the event at once without stepping the application, which only Wait does.
    void ReportAndStep(const engine::InputEvent& event) {
        Report(event);
        Fingers.Tick();
    }
    // Slide and LiftFinger move and lift finger 1, so a test that uses another number can only put
    // that finger down with these helpers.
    void PutFingerDown(float x, int64_t finger = 1) {
        ReportAndStep(engine::FingerDown{finger, ToScreenPoint({x, 0})});
    }
    void Slide(float x) { ReportAndStep(engine::FingerMove{1, ToScreenPoint({x, 0})}); }
    void LiftFinger() { ReportAndStep(engine::FingerUp{1}); }
    // Time passes first, then the input is ticked with no new event. This is how a test sees
    // effects that come one tick after an event.
    void Wait(double seconds = 0.02) {
        App->Step(seconds);
        Fingers.Tick();
    }

    ControlInput& Fingers = engine::Scene::Create("fingers").Add<ControlInput>();
    base::Ref<Raycast2DClicker> FrontClicker = MakeClicker(10, "Default");
};

TEST_F(ControlInputTest, ATapClicksAndASlideOffDoesNot) {
    MakeControl("a", 0);
    PutFingerDown(0);
    // The control is hovered and focused before it is pressed.
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("a in", "a focus", "a down"));
    LiftFinger();
    // The click comes before the release. Hovering and focus last until the next tick, which is
    // why they end only after Wait.
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("a click", "a release"));
    Wait();
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("a out", "a blur"));

    PutFingerDown(0);
    CallLog::PopLines();
    Slide(25);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre()) << "a drag begins after 2% of the screen's width: 25.6 pixels";
    Slide(26);
    Wait();
    // A drag logs a move in each tick, even while the finger rests: one line is from Slide and one
    // from Wait.
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("a move", "a move"));
    // The control reaches from -50 to 50, so 200 is outside it. The release still arrives there,
    // but no click.
    Slide(200);
    LiftFinger();
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("a out", "a move", "a release"));
}

TEST_F(ControlInputTest, AHeldControlKnowsThePositionOfTheFinger) {
    const Control& a = MakeControl("a", 0);
    PutFingerDown(45);
    // The edge is at 50, so the finger is 5 pixels outside after a way of 10, and a drag needs
    // 25.6. The touch has to follow the finger all the same.
    Slide(55); // next to the control, but not far enough for a drag
    EXPECT_EQ(a.Touch.ScreenPosition.X, ToScreenPoint({55, 0}).X);
}

TEST_F(ControlInputTest, AMaskHidesWidgetsThatHaveNoCanvasOfTheirOwn) {
    auto& list = engine::Scene::Create("list");
    // One unit is 100 pixels, so the mask shows -50 to 50, while the option lies between 50 and
    // 150 and is cut off completely.
    list.Add<engine::Rectangle>().SetSizeDelta({1, 1});
    list.Add<engine::Mask>();
    auto& menu = engine::Scene::Create("menu");
    // Keeps the positions in the scene, so that the option stays at 100 in spite of its new
    // parents.
    menu.SetParent(list, engine::Keep::WorldTransform);
    MakeControl("option", 100).GetObject().SetParent(menu, engine::Keep::WorldTransform);
    PutFingerDown(100);
    LiftFinger();
    EXPECT_THAT(CallLog::PopLines(), ElementsAre());
    // The menu now has a canvas that sorts itself, between the option and the mask. The mask no
    // longer applies to the option, and the same tap reaches it.
    menu.Add<engine::Canvas>().SortsItself = true;
    PutFingerDown(100);
    LiftFinger();
    EXPECT_THAT(CallLog::PopLines(), testing::Contains("option click"));
}

TEST_F(ControlInputTest, LosingFocusReleasesAllControls) {
    Control& a = MakeControl("a", 0);
    // A mouse click carries no position, so the pointer has to be moved there first.
    ReportAndStep(engine::MouseMove{ToScreenPoint({0, 0})});
    ReportAndStep(engine::MouseClick{engine::MouseButton::Left, true});
    EXPECT_TRUE(a.Pressed());
    // The button is still held down, so only this call can release the control.
    Fingers.ReleaseAllControls(); // called when the program loses the focus
    EXPECT_FALSE(a.Pressed());
}

TEST_F(ControlInputTest, TwoQuickClicksAreADoubleClick) {
    MakeControl("a", 0);
    // Returns the double clicks of this call only, because popping the lines also empties the log
    // for the next call.
    const auto countDoubleClicks = [&](int clicks, double pause) {
        for (int i = 0; i < clicks; ++i) {
            PutFingerDown(0);
            LiftFinger();
            Wait(pause);
        }
        return std::ranges::count(CallLog::PopLines(), "a double");
    };
    // The first two clicks form the pair. The third one doesn't form another with the second, but
    // waits for a partner itself.
    EXPECT_EQ(countDoubleClicks(3, 0.02), 1);
    Fingers.WaitDoubleClickControl = nullptr; // forgets the third click
    PutFingerDown(0);
    LiftFinger();
    // 30 waits of 0.02 seconds make 0.6 seconds, and the click after them comes too late for a
    // pair.
    for (int i = 0; i < 30; ++i) Wait();
    EXPECT_EQ(countDoubleClicks(1, 0.02), 0) << "the clicks are more than half a second apart";
}

TEST_F(ControlInputTest, TheUppermostInteractableControlWins) {
    Control& front = MakeControl("front", 0);
    MakeControl("back", 0).GetObject().SetLayer(engine::Layers::Number("UI"));
    // The uppermost clicker sees only a layer without controls. It finds nothing, and the search
    // goes on below it.
    const auto backClicker = MakeClicker(0, "UI"), topClicker = MakeClicker(20, "Terrain");
    Fingers.AddClicker(backClicker);
    Fingers.AddClicker(topClicker);
    // Sorted by depth, 20, 10 and 0, and not by the order in which they were added.
    EXPECT_THAT(Fingers.Clickers(), ElementsAre(topClicker, FrontClicker, backClicker));
    PutFingerDown(0);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("front in", "front focus", "front down"));
    // The touch knows both controls under the finger, although only the front one receives events.
    EXPECT_EQ(front.Touch.AllControls.Count(), 2);
    LiftFinger();
    Wait();
    CallLog::PopLines();
    // A control that isn't interactable lets the finger through to the one behind it.
    front.Interactable = false;
    PutFingerDown(0);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("back in", "back focus", "back down"));
}

TEST_F(ControlInputTest, TheDevelopersMenuKeepsItsClicks) {
    struct MenuOnTheLeft final : IDeveloperMenu {
        void Open() override {}
        void Close() override {}
        void OnLogin(bool) override {}
        bool IsPositionOverMenu(Vector2f point) const override { return point.X < ToScreenPoint({0, 0}).X; }
        // Nothing hands the menu to `Fingers`, which finds it through this registration.
        const BX::Core::Registered<IDeveloperMenu> Registration{*this};
    };
    const MenuOnTheLeft menu;
    MakeControl("below", -200);
    MakeControl("beside", 200);
    PutFingerDown(-200);
    LiftFinger();
    EXPECT_THAT(CallLog::PopLines(), ElementsAre());
    PutFingerDown(200);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("beside in", "beside focus", "beside down"));
}

TEST_F(ControlInputTest, AFingerCanReleaseSeveralControlsByDistance) {
    // Hovering is enough to press these controls, so one finger can press the second by sliding
    // onto it.
    const std::string settings = R"(, "_pressOnHoverIn": true, "_releaseOnDistance": true, "_releaseDistance": 30)";
    Control& a = MakeControl("a", 0, settings);
    Control& b = MakeControl("b", 100, settings);
    PutFingerDown(0);
    // 40 pixels exceed the release distance of 30, although the finger is still on the control,
    // which ends at 50.
    Slide(40);
    EXPECT_FALSE(a.Pressed());
    Slide(100);
    // The same happens to the second control, which reaches from 50 to 150: the finger is still on
    // it, but 40 pixels further than before.
    Slide(140);
    EXPECT_FALSE(a.Interactable || b.Interactable) << "released controls ignore the finger until it is lifted";
    LiftFinger();
    Wait();
    EXPECT_TRUE(a.Interactable && b.Interactable);
}

TEST_F(ControlInputTest, AControlThatTheMouseHasDraggedCanBeClickedAgain) {
    const Control& control = MakeControl("a", 0, R"(, "_releaseOnDistance": true, "_releaseDistance": 30)");
    ReportAndStep(engine::MouseMove{ToScreenPoint({0, 0})});
    ReportAndStep(engine::MouseClick{engine::MouseButton::Left, true});
    Wait();
    // The button is still held, so the control is released by distance and stays out of play.
    ReportAndStep(engine::MouseMove{ToScreenPoint({40, 0})});
    EXPECT_FALSE(control.Interactable);
    ReportAndStep(engine::MouseClick{engine::MouseButton::Left, false});
    // The control is available again in the very tick that handles the button, without a wait.
    EXPECT_TRUE(control.Interactable);
}

TEST_F(ControlInputTest, AControlHasOneFingerAndOutlivesItsClicker) {
    Control& a = MakeControl("a", 0, R"(, "_releaseOnHoverOut": true)");
    PutFingerDown(0);
    CallLog::PopLines();
    PutFingerDown(10, 2);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("a focus")) << "the second finger doesn't press the control";
    // The finger is still down. The control loses its press, hovering and focus together, and this
    // must not count as a click.
    Fingers.RemoveClicker(FrontClicker);
    EXPECT_FALSE(a.Pressed() || a.Hover() || a.Focused());
    EXPECT_EQ(std::ranges::count(CallLog::PopLines(), "a click"), 0);
}

TEST_F(ControlInputTest, HandlersCanDestroyTheTouchedObject) {
    Control& a = MakeControl("a", 0);
    // The click is raised before the release, so lifting the finger first removes the clicker and
    // then destroys the object, both while the input is still handling that touch.
    a.EventClick += [&] { Fingers.RemoveClicker(FrontClicker); };
    a.EventRelease += [&] { engine::Destroy(a.GetObject()); };
    PutFingerDown(0);
    LiftFinger();
    // Further ticks would show whether the input still uses the destroyed control.
    Wait();
    Wait();
    EXPECT_THAT(Errors, ElementsAre());
}

TEST_F(ControlInputTest, AWidgetKnowsTheControlOfItsObject) {
    auto& object = MakeControl("a", 0).GetObject();
    auto& widget = object.Add<UIBehaviourBase>();
    // The panel belongs to another object, so the control can only come from the widget's own
    // object.
    widget.Init(engine::Scene::Create("panel").Add<Panel>());
    EXPECT_EQ(widget.Control(), object.Get<Control>());
    widget.DeInit();
}

}
