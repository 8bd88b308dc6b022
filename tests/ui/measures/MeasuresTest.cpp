/*
 * Tests the measuring of widgets: the box around an object and its children, the comparison of
 * rectangles with different parents, and the display size that widgets see. Blocks with a known
 * half size replace real graphics, so the expected spans can be worked out by hand. The display
 * size is static state, which the last test sets and finally restores.
 */
#include "engine/ui/CanvasTest.h"
#include "ui/measures/RectUtils.h"
#include "ui/measures/Screen.h"
#include "ui/measures/UIRendererBoundsHelper.h"

namespace {

using BX::Core::Engine::UILegacy::UIRendererBoundsHelper;
using UIScreen = BX::Core::Engine::UILegacy::Screen; // the display as widgets see it

/// A renderer with a configurable size.
struct Block : engine::Renderer {
    // The second value is half the extent: a block at 8 with a HalfSize of 1 reaches from 7 to 9.
    engine::Bounds Box() const override { return {GetObject().Position(), {HalfSize, HalfSize, 0}}; }
    void Draw(engine::DrawList&) const override {}
    float HalfSize = 1;
    RECORD(Block)
};
DESCRIBE(Block, Base<engine::Renderer>, HalfSize)

struct MeasuresTest : engine::CanvasTest {
    // x is a position in the scene, not relative to the parent. A halfSize of 0 makes an object
    // without a renderer, which has only a position.
    static engine::SceneObject& MakeBlock(engine::SceneObject* parent, float x, float halfSize) {
        auto& object = engine::Scene::Create("block");
        if (parent) object.SetParent(*parent);
        object.SetPosition({x, 0, 0});
        if (halfSize > 0) object.Add<Block>().HalfSize = halfSize;
        return object;
    }
    static std::pair<float, float> MeasureSpan(const engine::SceneObject& object, bool inactive = true,
                                               bool colliders = false) {
        const auto bounds = UIRendererBoundsHelper::GetBounds(object, inactive, colliders);
        return {bounds.Min().X, bounds.Max().X};
    }
};
using Span = std::pair<float, float>;

TEST_F(MeasuresTest, BoundsContainTheRelevantWidgets) {
    auto& top = MakeBlock(/*parent*/ nullptr, 5, 0);
    EXPECT_EQ(MeasureSpan(top), Span(5, 5)); // always contains the position of the object itself
    // This block alone would reach from -95 to 105. Its tag hides it from the measurement, but not
    // its child, which ends at 9.
    auto& ignored = MakeBlock(&top, 5, 100);
    ignored.SetTag("IgnoreBounds");
    MakeBlock(&ignored, 8, 1);
    EXPECT_EQ(MeasureSpan(top), Span(5, 9));
    auto& hidden = MakeBlock(&top, 0, 1);
    hidden.SetActive(false);
    EXPECT_EQ(MeasureSpan(top), Span(-1, 9));
    EXPECT_EQ(MeasureSpan(top, /*inactive*/ false), Span(5, 9));
    // Size is the full width, so around 5 the collider reaches from -5 to 15.
    ignored.Add<engine::BoxCollider2D>().Size = {20, 1}; // the tag excludes only its renderer
    EXPECT_EQ(MeasureSpan(top, /*inactive*/ false, /*colliders*/ true), Span(-5, 15));

    MakeBlock(&hidden, 3, 1).Add<engine::BoxCollider2D>();
    // The child at 3 doesn't count either, neither its renderer nor its collider. Only the
    // position of the object remains.
    EXPECT_EQ(MeasureSpan(hidden, /*inactive*/ false, /*colliders*/ true), Span(0, 0))
        << "an inactive object has no size";
}

TEST_F(MeasuresTest, RectanglesAreComparedAcrossParents) {
    auto& view = Show(R"({ "name": "view", "components": [ { "type": "Rectangle" } ] })");
    auto& content = Show(R"({ "name": "content", "components": [ { "type": "Rectangle" } ] })");
    const auto viewport = view.Get<engine::Rectangle>(), inner = content.Get<engine::Rectangle>();
    viewport->SetSize({200, 100});
    inner->SetSize({50, 50});
    const auto contains = [&](Vector2f position) {
        inner->SetAnchoredPosition(position);
        inner->Rebuild();
        return std::pair(RectUtils::Contains(*viewport, *inner), RectUtils::ContainsByX(*viewport, *inner));
    };
    // The view reaches from -100 to 100 and from -50 to 50. At (60, 0) the inner rectangle ends at
    // 85, which fits; at (60, 40) its top is at 65, too high, but ContainsByX ignores that; at -90
    // it begins at -115, outside to the left.
    EXPECT_EQ(contains({60, 0}), std::pair(true, true));
    EXPECT_EQ(contains({60, 40}), std::pair(false, true));
    EXPECT_EQ(contains({-90, 0}), std::pair(false, false));

    // Still at its last position, (-90, 0), so the left edge is -90 - 25 and the top is 25.
    const auto box = RectUtils::TransformBoundsTo(inner, view);
    EXPECT_NEAR(box.Min().X, -115, 0.01);
    EXPECT_NEAR(box.Max().Y, 25, 0.01);
    EXPECT_EQ(RectUtils::TransformBoundsTo(nullptr, view).Size(), Vector3f());
}

TEST_F(MeasuresTest, AChangedWindowSizeIsAppliedOnce) {
    UIScreen::SetResolution(1280, 720);
    std::vector<int32_t> widths;
    // Declared after the list, so it is destroyed before the list that its handler fills.
    Subscriptions subscriptions;
    subscriptions.Add(UIScreen::EventResolutionChange, [&](int32_t width, int32_t) { widths.push_back(width); });
    engine::Screen::Current().SetSize({800, 600}, /*isFullScreen*/ false);
    UIScreen::CheckResolutionChange();
    EXPECT_EQ(UIScreen::Width(), 1280) << "the first check after SetResolution ignores the window";
    UIScreen::CheckResolutionChange();
    UIScreen::CheckResolutionChange();
    UIScreen::CheckResolutionChange();
    // Of the four checks, the first is ignored, the second applies the new size and raises the
    // event, and the other two find no change.
    EXPECT_THAT(widths, testing::ElementsAre(800));
    // The size outlives this test, so it is set back for others.
    UIScreen::SetResolution(1280, 720);
}

}
