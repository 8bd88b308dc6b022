/*
 * Tests two UI behaviours that are set up from JSON. One turns the chosen value into a
 * localization key and goes on at the other end of its list. The other places a sprite beside its
 * own when the panel is initialised.
 */
#include "engine/ui/CanvasTest.h"
#include "ui/panels/Panel.h"
#include "ui/texts/FlippingLabelBehaviour.h"
#include "ui/texts/UIBindingSpriteTextBehaviour.h"

namespace {

struct FlippingLabelTest : engine::CanvasTest {};
struct BindingSpriteTextTest : engine::CanvasTest {};

TEST_F(FlippingLabelTest, ItsValuesWrapAround) {
    auto& object = Show(R"({ "name": "mode", "components": [ { "type": "Rectangle" }, { "type": "ZRText" },
        { "type": "FlippingLabelBehaviour", "m_label": "@", "m_localization_id": "mode_" } ] })");
    auto& label = *object.Get<ZR_Client::UI::FlippingLabelBehaviour>();
    label.SetValues({"FastMode", "Slow"});
    // The value is put in snake case after the prefix, so FastMode gives mode_fast_mode. SetValues
    // has selected the first value.
    EXPECT_EQ(object.Get<ZRText>()->Text(), ">mode_fast_mode<"); // the key, because there is no such text
    label.OnPrevButtonClick();
    EXPECT_EQ(label.CurrentObject(), "Slow");
    label.OnNextButtonClick();
    EXPECT_EQ(label.CurrentObject(), "FastMode");
}

TEST_F(BindingSpriteTextTest, PlacesASpriteAfterAnother) {
    auto& screen = Show(R"({ "components": [ { "type": "Panel" } ], "children": [
        { "name": "bar", "components": [ { "type": "SpriteRenderer", "Size": [4, 1] },
            { "type": "UIBindingSpriteTextBehaviour", "m_spriteRenderer": "@icon", "m_offset": 0.5 } ] },
        { "name": "icon", "components": [ { "type": "SpriteRenderer", "Size": [1, 1] } ] } ] })");
    for (const char* name : {"bar", "icon"})
        screen.Find(name)->Get<engine::SpriteRenderer>()->Sprite = engine::Sprite::White();
    Panel& panel = *screen.Get<Panel>();
    panel.Init(/*camera*/ nullptr);
    // 4 / 2 + 1 / 2 + 0.5 = 3, counted from the centre of the bar.
    EXPECT_FLOAT_EQ(screen.Find("icon")->Position().X, 3); // half of both widths, and the offset
    panel.DeInit();
}

}
