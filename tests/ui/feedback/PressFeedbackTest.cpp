#include "ui/feedback/PressFeedback.h"

#include "engine/ui/OnCanvas.h"
#include "ui/panels/Panel.h"
#include "ui/touch/Control.h"

namespace {

using namespace BX::Core::Engine::UILegacy;
using testing::ElementsAre;

struct PressFeedbackTest : engine::OnCanvas {
    /// Shows a panel with a button that also has this component.
    void Start(const std::string& component) {
        Root = Show(R"({ "name": "screen", "components": [ { "type": "Panel" } ], "children": [
            { "name": "button", "scale": [2, 1, 1], "components": [ { "type": "Control" }, )" +
                    component + R"( ], "children": [ { "name": "lit" }, { "name": "dark" } ] } ] })");
        Screen = Root->Get<Panel>();
        Button = On<Control>(*Root, "button");
        Screen->Init(nullptr);
        Screen->Show();
    }
    ~PressFeedbackTest() override { Screen->DeInit(); }
    /// Returns the width of the button after this many frames of 0.05 s.
    float Width(int frames) {
        while (frames-- > 0) {
            App->Step(0.05);
            Screen->Tick();
        }
        return Button->GetObject().LocalScale().X;
    }
    engine::Handle<engine::SceneObject> Root;
    engine::Handle<Panel> Screen;
    engine::Handle<Control> Button;
};

TEST_F(PressFeedbackTest, AButtonIsSmallWhileItIsPressed) {
    Start(R"({ "type": "UITweenBehaviour" })");
    Button->HoverIn();
    Button->Down();
    EXPECT_FLOAT_EQ(Width(1), 2);
    EXPECT_FLOAT_EQ(Width(1), 1.8f);
    Button->HoverOut();
    EXPECT_FLOAT_EQ(Width(3), 2) << "the finger slid off";
    Button->HoverIn();
    Screen->Hide();
    Width(1);
    EXPECT_TRUE(IsHiding(Screen->State())) << "it waits for the movement";
    EXPECT_FLOAT_EQ(Width(2), 1.8f);
    EXPECT_TRUE(IsHide(Screen->State()));
    Button->Release();
    Screen->DeInit();
    Screen->Init(nullptr);
    EXPECT_FLOAT_EQ(Width(0), 2);
    Button->HoverIn();
    EXPECT_FLOAT_EQ(Width(3), 2) << "nobody presses it";
}

TEST_F(PressFeedbackTest, APulseComesBackByItself) {
    Start(R"({ "type": "UITweenBehaviour", "m_canHeldDown": false })");
    Button->Down();
    EXPECT_FLOAT_EQ(Width(2), 1.8f);
    EXPECT_FLOAT_EQ(Width(3), 2);
}

TEST_F(PressFeedbackTest, KeysPressAButton) {
    Start(
        R"({ "type": "UIInputBehaviour", "m_inputKeys": [ "Return" ] }, { "type": "UIFocusBehaviour", "m_focused": "@button/lit",
        "m_unfocused": "@button/dark" })");
    Button->EventClick += [] { engine::Diary::Add("click"); };
    for (const bool isDown : {true, false}) {
        Report(engine::KeyChange{engine::Key::Return, isDown});
        Screen->Tick();
        EXPECT_EQ(Button->Pressed(), isDown);
    }
    EXPECT_THAT(engine::Diary::Take(), ElementsAre("click"));
    EXPECT_FALSE(Root->Find("button/lit")->IsActive());
    Button->FocusGain();
    EXPECT_TRUE(Root->Find("button/lit")->IsActive());
    EXPECT_FALSE(Root->Find("button/dark")->IsActive());
}

}
