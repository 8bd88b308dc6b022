#include "ui/touch/ControlInput.h"

#include "engine/ui/CanvasGroup.h"
#include "engine/ui/OnCanvas.h"
#include "ui/diagnostics/IDeveloperMenu.h"
#include "ui/panels/Panel.h"

namespace {

using namespace BX::Core::Engine::UILegacy;
using engine::Diary;
using testing::ElementsAre;

/// A pixel is 0.01 units of the scene, counted from the centre of the screen.
struct ControlInputTest : engine::OnCanvas {
    ControlInputTest() {
        Fingers.Init();
        Fingers.AddClicker(Front);
    }
    ~ControlInputTest() override { Fingers.DeInit(); }

    static base::Ref<Raycast2DClicker> MakeClicker(float depth, const char* layer) {
        auto& camera = engine::Scene::Create("eye").Add<engine::Camera>();
        camera.IsOrthographic = true;
        camera.OrthographicSize = 3.6f;
        camera.Depth = depth;
        return base::Make<Raycast2DClicker>(RaycastClicker::Desc{10, {layer}}, camera);
    }
    /// Creates a control of 100 x 100 pixels that records its events.
    static Control& Make(const std::string& name, float x, const std::string& settings = "") {
        engine::DesignFile file{.Path = "design"};
        const auto source = engine::ReadTemplate(R"({ "name": ")" + name + R"(", "components": [
            { "type": "BoxCollider2D" }, { "type": "Control")" +
                                                     settings + " } ] }",
                                                 file);
        EXPECT_THAT(file.Mistakes, ElementsAre());
        auto& object = engine::Instantiate(*source);
        object.SetPosition({x / 100, 0, 0});
        Control& control = *object.Get<Control>();
        const auto write = [&](ActionNative<>& event, const char* what) {
            event += [line = name + " " + what] { Diary::Add(line); };
        };
        write(control.EventDown, "down");
        write(control.EventClick, "click");
        write(control.EventRelease, "release");
        write(control.EventHoverIn, "in");
        write(control.EventHoverOut, "out");
        write(control.EventFocusGain, "focus");
        write(control.EventFocusLost, "blur");
        write(control.EventMove, "move");
        write(control.EventDoubleClick, "double");
        return control;
    }
    void Do(const engine::InputEvent& event) {
        Report(event);
        Fingers.Tick();
    }
    void Down(float x, int64_t finger = 1) { Do(engine::FingerDown{finger, Pixel({x, 0})}); }
    void Slide(float x) { Do(engine::FingerMove{1, Pixel({x, 0})}); }
    void Up() { Do(engine::FingerUp{1}); }
    void Wait(double seconds = 0.02) {
        App->Step(seconds);
        Fingers.Tick();
    }

    ControlInput& Fingers = engine::Scene::Create("fingers").Add<ControlInput>();
    base::Ref<Raycast2DClicker> Front = MakeClicker(10, "Default");
};

TEST_F(ControlInputTest, ATapClicksAndASlideOffDoesNot) {
    Make("a", 0);
    Down(0);
    EXPECT_THAT(Diary::Take(), ElementsAre("a in", "a focus", "a down"));
    Up();
    EXPECT_THAT(Diary::Take(), ElementsAre("a click", "a release"));
    Wait();
    EXPECT_THAT(Diary::Take(), ElementsAre("a out", "a blur"));

    Down(0);
    Diary::Take();
    Slide(25);
    EXPECT_THAT(Diary::Take(), ElementsAre()) << "2% of 1280 pixels are 25.6";
    Slide(26);
    Wait();
    EXPECT_THAT(Diary::Take(), ElementsAre("a move", "a move"));
    Slide(200);
    Up();
    EXPECT_THAT(Diary::Take(), ElementsAre("a out", "a move", "a release"));
}

TEST_F(ControlInputTest, WhatIsHeldKnowsWhereTheFingerIs) {
    const Control& a = Make("a", 0);
    Down(45);
    Slide(55); // next to it, but not far enough for a drag
    EXPECT_EQ(a.Touch.ScreenPosition.X, Pixel({55, 0}).X);
}

TEST_F(ControlInputTest, AMaskHidesAllButWhatHasACanvasOfItsOwn) {
    auto& list = engine::Scene::Create("list");
    list.Add<engine::Rectangle>().SetSizeDelta({1, 1});
    list.Add<engine::Mask>();
    auto& menu = engine::Scene::Create("menu");
    menu.SetParent(list, engine::Keep::WorldPlace);
    Make("option", 100).GetObject().SetParent(menu, engine::Keep::WorldPlace);
    Down(100);
    Up();
    EXPECT_THAT(Diary::Take(), ElementsAre());
    menu.Add<engine::Canvas>().SortsItself = true;
    Down(100);
    Up();
    EXPECT_THAT(Diary::Take(), testing::Contains("option click"));
}

TEST_F(ControlInputTest, WhoeverLeavesTheGameHoldsNothing) {
    Control& a = Make("a", 0);
    Do(engine::MouseMove{Pixel({0, 0})});
    Do(engine::MouseClick{engine::MouseButton::Left, true});
    EXPECT_TRUE(a.Pressed());
    Fingers.ReleaseAllControls();
    EXPECT_FALSE(a.Pressed());
}

TEST_F(ControlInputTest, TwoQuickClicksAreADoubleClick) {
    Make("a", 0);
    const auto countDoubles = [&](int clicks, double pause) {
        for (int i = 0; i < clicks; ++i) {
            Down(0);
            Up();
            Wait(pause);
        }
        return std::ranges::count(Diary::Take(), "a double");
    };
    EXPECT_EQ(countDoubles(3, 0.02), 1);
    Fingers.WaitDoubleClickControl = nullptr;
    for (int i = 0; i < 40; ++i) Wait();
    Down(0);
    Up();
    for (int i = 0; i < 30; ++i) Wait();
    EXPECT_EQ(countDoubles(1, 0.02), 0);
}

TEST_F(ControlInputTest, TheUppermostCameraWinsUnlessItsControlIsOff) {
    Control& front = Make("front", 0);
    Make("back", 0).GetObject().SetLayer(engine::Layers::Number("UI"));
    const auto back = MakeClicker(0, "UI"), top = MakeClicker(20, "Terrain");
    Fingers.AddClicker(back);
    Fingers.AddClicker(top);
    EXPECT_THAT(Fingers.Clickers(), ElementsAre(top, Front, back));
    Down(0);
    EXPECT_THAT(Diary::Take(), ElementsAre("front in", "front focus", "front down"));
    EXPECT_EQ(front.Touch.AllControls.Count(), 2);
    Up();
    Wait();
    Diary::Take();
    front.Interactable = false;
    Down(0);
    EXPECT_THAT(Diary::Take(), ElementsAre("back in", "back focus", "back down"));
}

TEST_F(ControlInputTest, TheDevelopersMenuKeepsItsClicks) {
    struct MenuOnTheLeft final : IDeveloperMenu {
        void Open() override {}
        void Close() override {}
        void OnLogin(bool) override {}
        bool IsPositionOverMenu(Vector2f point) const override { return point.X < Pixel({0, 0}).X; }
        const BX::Core::Registered<IDeveloperMenu> Registration{*this};
    };
    const MenuOnTheLeft menu;
    Make("below", -200);
    Make("beside", 200);
    Down(-200);
    Up();
    EXPECT_THAT(Diary::Take(), ElementsAre());
    Down(200);
    EXPECT_THAT(Diary::Take(), ElementsAre("beside in", "beside focus", "beside down"));
}

TEST_F(ControlInputTest, AFingerCanLetGoOfSeveralControlsByDistance) {
    const std::string settings = R"(, "_pressOnHoverIn": true, "_releaseOnDistance": true, "_releaseDistance": 30)";
    Control& a = Make("a", 0, settings);
    Control& b = Make("b", 100, settings);
    Down(0);
    Slide(40);
    EXPECT_FALSE(a.Pressed());
    Slide(100);
    Slide(140);
    EXPECT_FALSE(a.Interactable || b.Interactable);
    Up();
    Wait();
    EXPECT_TRUE(a.Interactable && b.Interactable);
}

TEST_F(ControlInputTest, AControlHasOneFingerAndOutlivesItsClicker) {
    Control& a = Make("a", 0, R"(, "_releaseOnHoverOut": true)");
    Down(0);
    Diary::Take();
    Down(10, 2);
    EXPECT_THAT(Diary::Take(), ElementsAre("a focus"));
    Fingers.RemoveClicker(Front);
    EXPECT_FALSE(a.Pressed() || a.Hover() || a.Focused());
    EXPECT_EQ(std::ranges::count(Diary::Take(), "a click"), 0);
}

TEST_F(ControlInputTest, HandlersMayDestroyWhatIsTouched) {
    Control& a = Make("a", 0);
    a.EventClick += [&] { Fingers.RemoveClicker(Front); };
    a.EventRelease += [&] { engine::Destroy(a.GetObject()); };
    Down(0);
    Up();
    Wait();
    Wait();
    EXPECT_THAT(Errors, ElementsAre());
}

TEST_F(ControlInputTest, AWidgetKnowsTheControlOfItsObject) {
    auto& object = Make("a", 0).GetObject();
    auto& widget = object.Add<UIBehaviourBase>();
    widget.Init(engine::Scene::Create("panel").Add<Panel>());
    EXPECT_EQ(widget.Control(), object.Get<Control>());
    widget.DeInit();
}

}
