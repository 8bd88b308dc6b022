#include "ui/feedback/PressFeedback.h"

#include "engine/ui/CanvasTest.h"
#include "ui/panels/Panel.h"
#include "ui/touch/Control.h"

namespace {

using namespace BX::Core::Engine::UILegacy;
using testing::ElementsAre;

struct PressFeedbackTest : engine::CanvasTest {
    /// Shows a panel with a button that also has this component.
    void ShowButton(const std::string& component) {
        Root = Show(R"({ "name": "screen", "components": [ { "type": "Panel" } ], "children": [
            { "name": "button", "scale": [2, 1, 1], "components": [ { "type": "Control" }, )" +
                    component + R"( ], "children": [ { "name": "lit" }, { "name": "dark" } ] } ] })");
        Screen = Root->Get<Panel>();
        Button = GetAt<Control>(*Root, "button");
        Screen->Init(/*camera*/ nullptr);
        Screen->Show();
    }
    ~PressFeedbackTest() override { Screen->DeInit(); }
    /// Returns the width of the button after this many frames of 0.05 s.
    float GetWidthAfter(int frames) {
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
    ShowButton(R"({ "type": "UITweenBehaviour" })");
    Button->HoverIn();
    Button->Down();
    EXPECT_FLOAT_EQ(GetWidthAfter(1), 2); // the animation starts in this frame
    EXPECT_FLOAT_EQ(GetWidthAfter(1), 1.8f);
    Button->HoverOut();
    EXPECT_FLOAT_EQ(GetWidthAfter(3), 2) << "the finger slid off";
    Button->HoverIn();
    Screen->Hide();
    GetWidthAfter(1);
    EXPECT_TRUE(IsHiding(Screen->State())) << "the panel waits for the animation";
    EXPECT_FLOAT_EQ(GetWidthAfter(2), 1.8f);
    EXPECT_TRUE(IsHide(Screen->State()));
    Button->Release();
    Screen->DeInit();
    Screen->Init(/*camera*/ nullptr);
    EXPECT_FLOAT_EQ(GetWidthAfter(0), 2);
    Button->HoverIn();
    EXPECT_FLOAT_EQ(GetWidthAfter(3), 2) << "the button isn't pressed";
}

TEST_F(PressFeedbackTest, APulseEndsAutomatically) {
    ShowButton(R"({ "type": "UITweenBehaviour", "m_canHeldDown": false })");
    Button->Down();
    EXPECT_FLOAT_EQ(GetWidthAfter(2), 1.8f);
    EXPECT_FLOAT_EQ(GetWidthAfter(3), 2);
}

TEST_F(PressFeedbackTest, KeysPressAButtonAndFocusLightsIt) {
    ShowButton(
        R"({ "type": "UIInputBehaviour", "m_inputKeys": [ "Return" ] }, { "type": "UIFocusBehaviour", "m_focused": "@button/lit",
        "m_unfocused": "@button/dark" })");
    Button->EventClick += [] { engine::CallLog::Add("click"); };
    for (const bool isDown : {true, false}) {
        Report(engine::KeyChange{engine::Key::Return, isDown});
        Screen->Tick();
        EXPECT_EQ(Button->Pressed(), isDown);
    }
    EXPECT_THAT(engine::CallLog::PopLines(), ElementsAre("click"));
    EXPECT_FALSE(Root->Find("button/lit")->IsActive());
    Button->FocusGain();
    EXPECT_TRUE(Root->Find("button/lit")->IsActive());
    EXPECT_FALSE(Root->Find("button/dark")->IsActive());
}

}
