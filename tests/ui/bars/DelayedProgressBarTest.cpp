/*
 * Tests a bar that moves toward its value after a delay, and a marker that sits at the end of the
 * filled part.
 */
#include "ui/bars/DelayedProgressBar.h"

#include "engine/ui/CanvasTest.h"
#include "ui/panels/Panel.h"

namespace {

struct DelayedProgressBarTest : engine::CanvasTest {};

/// The bar waits for 0.09 seconds, and then moves by 0.2 in each frame.
TEST_F(DelayedProgressBarTest, TheBarWaitsAndTheMarkerGoesWithIt) {
    auto& object = Show(R"({ "components": [ { "type": "Panel" } ], "children": [
        { "name": "bar", "components": [ { "type": "SpriteRenderer", "Size": [4, 1] },
            { "type": "DelayedProgressBar", "m_delayTime": 0.09, "m_speed": 0.2 },
            { "type": "UIProgressBarSpliter", "m_bar": "@bar", "m_barSprite": "@bar", "m_spliter": "@marker",
                "m_is3D": true } ] },
        { "name": "marker" } ] })");
    object.Find("bar")->Get<engine::SpriteRenderer>()->Sprite = engine::Sprite::White();
    Panel& screen = *object.Get<Panel>();
    screen.Init(nullptr);
    screen.Show();
    auto& marker = *object.Find("marker");
    EXPECT_FALSE(marker.IsActive());
    UIProgressBarBehaviour& bar = *object.Find("bar")->Get<UIProgressBarBehaviour>();
    // Frames add up over the calls, so the checks below look at frames 4, 5 and 10.
    const auto getValueAfter = [&](int frames) {
        while (frames-- > 0) {
            App->Step(0.02);
            screen.Tick();
        }
        return bar.Value();
    };
    bar.SetValue(0.5f);
    // Four frames take 0.08 seconds, less than the delay. The fifth reaches 0.1, and the bar makes
    // its first move in that same frame.
    EXPECT_EQ(getValueAfter(4), 0);
    EXPECT_FLOAT_EQ(getValueAfter(1), 0.2f);
    // The sprite is 4 wide and centred, so its left end is at -2, and the marker belongs at -2 +
    // 0.2 * 4 = -1.2.
    EXPECT_FLOAT_EQ(marker.LocalPosition().X, -1.2f);
    EXPECT_FLOAT_EQ(getValueAfter(5), 0.5f);
    EXPECT_NEAR(marker.LocalPosition().X, 0, 0.001f);
    screen.DeInit();
}

}
