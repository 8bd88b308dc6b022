/*
 * Tests scroll views with simulated drags, a jump to a target, and a list that fills a view with
 * badges. The fixture puts a horizontal view in the first row of a vertical one, so a press at one
 * point can move either of them. Positions run from 0 to 1, and a vertical position of 1 is the
 * top of the content.
 */
#include "core/diagnostics/Assert.h"
#include "engine/ui/CanvasTest.h"
#include "ui/scrollviews/NestedScrolling.h"
#include "ui/scrollviews/ScrollRectCollection.h"
#include "ui/scrollviews/ScrollRectExtensions.h"

namespace ZR_Client::UI::test {

// Keeps the number it was last given, so that a test can read back what the collection assigned.
struct TestBadge : UIBehaviour, IScrollRectItem<int32_t> {
    const int32_t& Data() const override { return m_data; }
    void SetData(const int32_t& data) override { m_data = data; }
    RECORD(TestBadge)

private:
    int32_t m_data = 0;
};
DESCRIBE(TestBadge, Base<UIBehaviour>)

namespace {

using testing::ElementsAre;

/// A vertical view of 300 x 200 with a content of 1000. At its top, there is a horizontal view of 300 x 100 with a
/// content of 900.
struct ScrollViewsTest : engine::CanvasTest {
    engine::SceneObject& Object = Show(R"({ "name": "view", "components": [
            { "type": "Rectangle", "SizeDelta": [300, 200] }, { "type": "Image" },
            { "type": "ScrollView", "Content": "@rows", "IsHorizontal": false } ],
        "children": [ { "name": "rows", "components": [ { "type": "Rectangle", "AnchorMin": [0.5, 1],
                "AnchorMax": [0.5, 1], "Pivot": [0.5, 1], "SizeDelta": [300, 1000] } ],
            "children": [ { "name": "line", "components": [
                { "type": "Rectangle", "AnchorMin": [0.5, 1], "AnchorMax": [0.5, 1], "Pivot": [0.5, 1],
                    "SizeDelta": [300, 100] },
                { "type": "Image" }, { "type": "NestedScrollRect", "Content": "@rows/line/cells", "IsVertical": false } ],
                "children": [ { "name": "cells", "components": [ { "type": "Rectangle", "AnchorMin": [0, 0.5],
                    "AnchorMax": [0, 0.5], "Pivot": [0, 0.5], "SizeDelta": [900, 100] } ],
                    "children": [ { "name": "cell", "components": [ { "type": "Rectangle" } ] } ] } ] } ] } ] })");
    // These references are initialised in the order of their declaration, so Object has to stay
    // above them. Line is found by its base type, although the tree calls it NestedScrollRect.
    engine::ScrollView& View = *Object.Get<engine::ScrollView>();
    engine::ScrollView& Line = *Object.Find("rows/line")->Get<engine::ScrollView>();
};

TEST_F(ScrollViewsTest, ADragAcrossTheAxisOfAViewMovesTheOuterView) {
    Press({0, 50});
    Move({0, 70});
    Move({50, 90}); // the drag stays with the outer view
    EXPECT_LT(View.VerticalPosition(), 0.99f);
    EXPECT_FLOAT_EQ(Line.HorizontalPosition(), 0);
    Release();
    // Back to the top, so that the last check can tell that the sideways drag left the outer view
    // alone.
    View.SetVerticalPosition(1);
    Press({0, 50});
    Move({-20, 50});
    Move({-60, 50});
    // The row hides 900 - 300 = 600 units, so a drag of 60 gives at most 0.1.
    EXPECT_GT(Line.HorizontalPosition(), 0.05f);
    EXPECT_FLOAT_EQ(View.VerticalPosition(), 1);
    Release();
}

TEST_F(ScrollViewsTest, AViewScrollsToItsTarget) {
    const auto& cell = *Object.Find("rows/line/cells/cell")->Get<engine::Rectangle>();
    EXPECT_FALSE(ScrollRectExtensions::TargetInsideViewport(Line, cell));
    ScrollRectExtensions::ScrollTo(Line, cell);
    // The cell is in the middle of the content. Centring it leaves 450 - 150 = 300 of the 600
    // hidden units on the left, hence 0.5.
    EXPECT_NEAR(Line.HorizontalPosition(), 0.5f, 0.001f);
    EXPECT_TRUE(ScrollRectExtensions::TargetInsideViewport(Line, cell));
    Line.IsVertical = true; // it now scrolls along both axes, so the axis is ambiguous
    EXPECT_THROW(ScrollRectExtensions::ScrollTo(Line, cell), BX::Core::AssertionException);
}

TEST_F(ScrollViewsTest, BadgesAreReusedForOtherData) {
    auto& prototype = engine::Scene::Create("badge").Add<TestBadge>();
    ScrollRectCollection<TestBadge, int32_t> badges(View, prototype);
    const auto getData = [&] {
        std::vector<int32_t> data;
        for (const auto& badge : badges.Items()) data.push_back(badge->Data());
        return data;
    };
    badges.AddRange(std::vector{1, 2, 3});
    const auto first = badges.Items()[0];
    badges.Repopulate(std::vector{7, 8});
    EXPECT_THAT(getData(), ElementsAre(7, 8));
    EXPECT_EQ(badges.Items()[0], first);
    badges.Repopulate(std::vector{4, 5, 6});
    // The predicate selects what goes: 4 and 6 are removed. The badge behind first carried 4, and
    // the copied handle can still be asked about it afterwards.
    badges.Remove([](int32_t data) { return data != 5; });
    EXPECT_THAT(getData(), ElementsAre(5));
    App->Step(0.02);
    EXPECT_FALSE(first) << "removed badges are destroyed";
}

}

}
