/*
 * Places objects relative to the screen, the camera's view or a canvas, then changes the size and
 * compares the results with hand-calculated numbers. Anchors on a screen and platform checks work
 * when the panel ticks, the camera adapts during an engine step, and anchors on a canvas follow
 * when its bounds are updated.
 */
#include "engine/device/Device.h"
#include "engine/ui/CanvasTest.h"
#include "ui/panels/Panel.h"
#include "ui/places/AnchorCanvas.h"
#include "ui/places/FitWidthCamera.h"

namespace {

struct PlacesTest : engine::CanvasTest {
    /// Opens a screen with the given child objects.
    Panel& OpenPanel(const std::string& design) {
        auto& panel = Show(R"({ "components": [ { "type": "Panel" } ], "children": [ )" + design + " ] }");
        Panel& screen = *panel.Get<Panel>();
        screen.Init(CanvasObject.Get<engine::Canvas>()->Camera);
        screen.Show();
        return screen;
    }
};

TEST_F(PlacesTest, AnAnchorFollowsTheScreensSide) {
    Panel& screen = OpenPanel(R"({ "name": "map", "components": [
        { "type": "UIAnchorBehaviour", "m_anchor": "Right", "m_offset": -1 } ] })");
    auto& map = *screen.GetObject().Find("map");
    // The offset of -1 is added to the right side: 6.4 - 1 = 5.4.
    EXPECT_NEAR(map.Position().X, 5.4f, 0.001f); // the screen ends at 6.4
    // Moves the map away from its anchor, so that a tick which placed it again would be noticed.
    map.SetPosition({});
    screen.Tick();
    EXPECT_EQ(map.Position(), Vector3f()) << "the anchor only moves the map when the screen's size changes";
    engine::Screen::Current().SetSize({720, 720}, /*isFullScreen*/ false);
    screen.Tick();
    EXPECT_NEAR(map.Position().X, 2.6f, 0.001f); // now the screen ends at 3.6
    screen.DeInit();
}

TEST_F(PlacesTest, NarrowScreensShowEverythingSmaller) {
    engine::Camera& camera = *CanvasObject.Get<engine::Canvas>()->Camera;
    camera.GetObject().Add<FitWidthCamera>();
    // The view keeps a half width of 3.6 * 1280 / 720 = 6.4 on narrower screens. At 960 pixels
    // this needs a size of 6.4 * 720 / 960 = 4.8, and the field of view becomes 2 * atan(tan(30°)
    // * 4 / 3) = 75.18°. Wider screens keep the initial values and show more at the sides.
    for (const auto& [width, size, fieldOfView] :
         {std::tuple(1280, 3.6f, 60.f), {960, 4.8f, 75.18f}, {1720, 3.6f, 60.f}}) {
        engine::Screen::Current().SetSize({width, 720}, /*isFullScreen*/ false);
        App->Step(0.02);
        EXPECT_NEAR(camera.OrthographicSize, size, 0.001f) << width;
        EXPECT_NEAR(camera.FieldOfView, fieldOfView, 0.01f) << width;
    }
}

TEST_F(PlacesTest, WidgetsThatAPlatformLacksAreRemoved) {
    const std::string design = R"({ "name": "share", "components": [
        { "type": "UIPlatformDisablerBehaviour", "m_platforms": [ "PLATFORM" ] } ],
        "children": [ { "name": "icon", "components": [ { "type": "UIBehaviourBase" } ] } ] })";
    for (const auto& [platform, count] : {std::pair(engine::Device::Current().Facts.Platform, 0), {"Other", 2}}) {
        // Replaces the placeholder in a copy, so the second round still finds it. The search is
        // case-sensitive and skips the type's name and the key before it.
        Panel& screen = OpenPanel(std::string(design).replace(design.find("PLATFORM"), 8, platform));
        screen.Tick();
        // The other platform keeps two components, the disabler and the icon's widget. On the
        // current one, the child's widget has to go too.
        EXPECT_EQ(screen.Components().Count(), count);
        EXPECT_EQ(screen.GetObject().Find("share")->IsActive(), count > 0);
        screen.DeInit();
    }
}

TEST_F(PlacesTest, AnAnchorFollowsItsCanvas) {
    const auto sprite = [](const std::string& name, const std::string& anchor) {
        return R"({ "name": ")" + name + R"(", "components": [ { "type": "SpriteRenderer", "Size": [2, 1] },
            { "type": "AnchorCanvas", "m_parent": "@", )" +
               anchor + " } ] },";
    };
    auto& window =
        Show(R"({ "components": [ { "type": "SpaceCanvas" } ], "children": [ )" +
             sprite("icon", R"("m_anchorHorizontalType": "Left", "OffsetLeft": 1, "m_anchorVerticalType": "Top")") +
             sprite("bar", R"("m_anchorHorizontalType": "Wrap", "OffsetLeft": 1, "OffsetRight": 3)") + " ] }");
    auto& canvas = *window.Get<ZR_Client::UI::Common::SpaceCanvas>();
    canvas.Init(CanvasObject.Get<engine::Canvas>()->Camera);
    auto& icon = *window.Find("icon");
    auto& bar = *window.Find("bar");
    for (const auto* object : {&icon, &bar}) object->Get<engine::SpriteRenderer>()->Sprite = engine::Sprite::White();
    for (const float halfWidth : {10.0f, 6.0f}) {
        canvas.SetBoundsExtends(halfWidth, 5, 0);
        canvas.UpdateBounds();
        // The left edge plus the offset gives -10 + 1 = -9, then -6 + 1 = -5. The sprite's own
        // size doesn't matter here.
        EXPECT_EQ(icon.LocalPosition(), Vector3f(1 - halfWidth, 5, 0));
        // The bar fills the space between its offsets. With a half width of 10 it goes from -9 to
        // 7, so its centre is -1 and its width 16; with 6 it goes from -5 to 3, with the same
        // centre and a width of 8.
        EXPECT_EQ(bar.LocalPosition(), Vector3f(-1, 0, 0));
        EXPECT_NEAR(bar.Get<engine::SpriteRenderer>()->Box().Size().X, 2 * halfWidth - 4, 0.001f);
    }
    icon.Get<AnchorCanvas>()->Bind(/*keepsOffsets*/ false);
    // The sprite is 2 wide and 1 high, so its centre is at -6 + 1 = -5 and 5 - 0.5 = 4.5.
    EXPECT_EQ(icon.LocalPosition(), Vector3f(-5, 4.5f, 0))
        << "the icon's edge is at the edge of the canvas, without an offset";
}

}
