#include "engine/ui/CanvasTest.h"
#include "ui/feedback/AnimatedParameterChangeBehaviour.h"
#include "ui/feedback/HoverBlinking.h"
#include "ui/panels/Panel.h"
#include "ui/touch/Control.h"

namespace {

using namespace ZR_Client::UI::Common;

struct FeedbackTest : engine::CanvasTest {
    void RunFrame() {
        App->Step(0.02);
        Screen.Tick();
    }
    engine::SceneObject& Object = Show(R"({ "components": [ { "type": "Panel" } ], "children": [
        { "name": "sign", "components": [ { "type": "SpriteRenderer", "Color": [0, 0, 1, 1] }, { "type": "Control" },
            { "type": "BlinkingColorCustom" },
            { "type": "HoverBlinkingImage", "m_image": "@sign", "m_colorProvider": "@sign",
                "m_curve": { "Keys": [ { "Time": 0, "Value": 0.5 }, { "Time": 1, "Value": 0.5 } ] } } ] },
        { "name": "change", "components": [ { "type": "Rectangle" }, { "type": "ZRText" }, { "type": "Animation" },
            { "type": "AnimatedParameterChangeBehaviour", "m_text": "@change", "m_animation": "@change" } ] } ] })");
    Panel& Screen = *Object.Get<Panel>();
};

TEST_F(FeedbackTest, ASignBlinksUnderTheMouseAndNumbersShowPlusOrMinus) {
    Screen.Init(nullptr);
    Screen.Show();
    auto& sign = *Object.Find("sign");
    // m_curve stays halfway between the blinking colours, which are black and white by default.
    const engine::Color ownColor{0, 0, 1, 1}, blinkColor{0.5f, 0.5f, 0.5f, 1};
    const auto getNextColor = [&] { return RunFrame(), sign.Get<engine::SpriteRenderer>()->Color; };
    EXPECT_EQ(getNextColor(), ownColor);
    sign.Get<BX::Core::Engine::UILegacy::Control>()->HoverIn();
    EXPECT_EQ(getNextColor(), blinkColor);
    sign.Get<BX::Core::Engine::UILegacy::Control>()->HoverOut();
    EXPECT_EQ(getNextColor(), ownColor);

    const auto change = Object.Find("change")->Get<AnimatedParameterChangeBehaviour>();
    const auto text = Object.Find("change")->Get<ZRText>();
    change->SetValue(0, /*isDamage*/ false);
    EXPECT_EQ(text->Text(), "+0");
    change->SetValueFloat(-2.5f, /*format*/ "");
    EXPECT_EQ(text->Text(), "-2.5");
    EXPECT_EQ(text->Color, (engine::Color{1, 0, 0, 1}));
    Screen.DeInit();
}

}
