/*
 * Loads small JSON designs onto a test canvas and compares the resulting sizes and positions with
 * values worked out by hand. Sizes are read straight after a text, a child or a parent has
 * changed, so the layout has to be current whenever it is asked for; a change of the screen size
 * is read after a frame. Local positions are in canvas units, while world corners and the Box of a
 * Canvas are in scene units.
 */
#include "engine/ui/CanvasTest.h"
#include "engine/ui/Label.h"

namespace engine {
namespace {

// Z is ignored. The tolerance is absolute, so for values in scene units it amounts to one whole
// canvas unit.
MATCHER_P2(IsNear, x, y, "") { return std::abs(arg.X - x) < 0.01f && std::abs(arg.Y - y) < 0.01f; }

struct LayoutTest : CanvasTest {};

TEST_F(LayoutTest, RectanglesFollowTheirAnchors) {
    SceneObject& panel = Show(R"({ "name": "panel",
        "components": [ { "type": "Rectangle", "AnchorMin": [0, 0], "AnchorMax": [1, 1], "SizeDelta": [-80, -20] } ],
        "children": [ { "name": "corner", "components": [ { "type": "Rectangle", "AnchorMin": [1, 1], "AnchorMax": [1, 1],
                        "Pivot": [1, 1], "AnchoredPosition": [-10, -5], "SizeDelta": [40, 30] } ] } ] })");
    // The anchors span the whole canvas, so SizeDelta is added to its 1280 x 720 units: 1280 - 80
    // = 1200 and 720 - 20 = 700.
    EXPECT_THAT(SizeOf(panel), IsNear(1200, 700));
    SceneObject& corner = *panel.Find("corner");
    const Rectangle& rectangle = *corner.Get<Rectangle>();
    // Seen from the panel's centre, its top right corner is at (600, 350). The pivot lies 10 to
    // the left of it and 5 below.
    EXPECT_THAT(corner.LocalPosition(), IsNear(590, 345));
    EXPECT_THAT(corner.Position(), IsNear(5.9f, 3.45f)) << "100 canvas units are one scene unit";
    // The pivot is the top right corner, so the bottom left one is a full size away: 590 - 40 =
    // 550 and 345 - 30 = 315 canvas units.
    EXPECT_THAT(rectangle.WorldCorners()[0], IsNear(5.5f, 3.15f));

    corner.SetLocalPosition({500, 345, 0});
    // Moving the object changes its offset from the anchors, not the anchors: 500 - 600 = -100.
    EXPECT_THAT(rectangle.AnchoredPosition(), IsNear(-100, -5));
    Screen::Current().SetSize({1000, 720}, /*isFullScreen*/ false);
    App->Step(0.02);
    EXPECT_THAT(SizeOf(panel), IsNear(920, 700));
    // The panel's right edge is now at 920 / 2 = 460, and 460 - 100 = 360. The height is the same
    // as before, and so is Y.
    EXPECT_THAT(corner.LocalPosition(), IsNear(360, 345)) << "the distance from its anchors stays the same";
}

TEST_F(LayoutTest, ATemplateIsLaidOutOnItsCanvas) {
    DesignFile file;
    const auto source =
        ReadTemplate(R"({ "components": [ { "type": "Rectangle", "SizeDelta": [30, 40] } ], "children": [
        { "name": "a", "components": [ { "type": "Rectangle", "AnchoredPosition": [5, 6], "SizeDelta": [7, 8] } ] } ] })",
                     file);
    EXPECT_THAT(source->Child(0).LocalPosition(), IsNear(0, 0)) << "the layout is computed only on a canvas";
    const SceneObject& copy = Instantiate(*source, {.Parent = CanvasObject});
    EXPECT_THAT(SizeOf(copy.Child(0)), IsNear(7, 8));
    // The design names no anchors, and the child stays relative to the parent's centre, so the
    // parent's 30 x 40 units don't show up here.
    EXPECT_THAT(copy.Child(0).LocalPosition(), IsNear(5, 6));
}

TEST_F(LayoutTest, AListFitsItsContentImmediately) {
    SceneObject& list = Show(R"({ "name": "list", "components": [ { "type": "Rectangle", "SizeDelta": [200, 10] },
            { "type": "Arrangement", "Kind": "Column", "Top": 5, "Bottom": 5, "Spacing": [0, 10], "FillsWidth": true },
            { "type": "FitToContent" } ],
        "children": [
            { "name": "title", "components": [ { "type": "Rectangle" }, { "type": "Label", "Text": "Title" } ] },
            { "name": "line", "components": [ { "type": "Rectangle" }, { "type": "Canvas" }, { "type": "LayoutSize", "Preferred": [0, 40] } ] },
            { "name": "last", "components": [ { "type": "Rectangle" }, { "type": "LayoutSize", "Preferred": [0, 30] } ] } ] })");
    const float titleHeight = SizeOf(*list.Find("title")).Y;
    // Besides the title, the height consists of 40 + 30 for the other children, two gaps of 10,
    // and 5 + 5 at the top and bottom.
    EXPECT_THAT(SizeOf(list), IsNear(200, titleHeight + 100));
    EXPECT_THAT(SizeOf(*list.Find("line")), IsNear(200, 40));
    // No frame runs between this and the next reading, so the new text has to invalidate the sizes
    // of both the title and the list.
    GetAt<Label>(list, "title")->SetText("a text that is long enough for several lines of two hundred units");
    const float longTitleHeight = SizeOf(*list.Find("title")).Y;
    // The width is fixed at 200, so a longer text can only grow downwards. The factor of 2.5
    // demands about three lines without depending on the exact metrics of the font.
    EXPECT_GT(longTitleHeight, titleHeight * 2.5f);
    EXPECT_THAT(SizeOf(list), IsNear(200, longTitleHeight + 100));

    // Fetched before the object is destroyed, because the reference is used afterwards.
    const Canvas& line = *GetAt<Canvas>(list, "line");
    Destroy(list.Find("line"));
    // The line's 40 units and one gap are gone, which leaves 30 + 10 + 5 + 5 = 50.
    EXPECT_THAT(SizeOf(list), IsNear(200, longTitleHeight + 50)) << "objects that are being destroyed take no space";
    EXPECT_THAT(line.Box().Size(), IsNear(0, 0)) << "a gamepad may still ask for the size of a destroyed object";
    list.Find("last")->SetActive(false);
    // An inactive child loses its gap too, so just the 5 + 5 at the edges remain.
    EXPECT_THAT(SizeOf(list), IsNear(200, longTitleHeight + 10));
}

TEST_F(LayoutTest, WidgetsThatAreMovedAwayAndBackKeepTheirSize) {
    SceneObject& row = Show(R"({ "name": "row", "components": [ { "type": "Rectangle", "SizeDelta": [100, 30] },
                                                              { "type": "Canvas" } ] })");
    // This isn't on the canvas, so the row is 100 scene units wide there, not 1.
    SceneObject& outside = Scene::Create("outside");
    // The second round would reveal a size that was remembered from the first stay under either
    // parent.
    for (int i = 0; i < 2; ++i) {
        row.SetParent(outside, Keep::LocalTransform);
        EXPECT_THAT(row.Get<Canvas>()->Box().Size(), IsNear(100, 30)) << i;
        row.SetParent(CanvasObject, Keep::LocalTransform);
        // The local transform is kept, so the canvas's scale applies again: 100 / 100 = 1 and 30 /
        // 100 = 0.3.
        EXPECT_THAT(row.Get<Canvas>()->Box().Size(), IsNear(1, 0.3f)) << i;
    }
}

TEST_F(LayoutTest, RowsAndGridsDistributeTheirSpace) {
    SceneObject& row = Show(R"({ "name": "row", "components": [ { "type": "Rectangle", "SizeDelta": [400, 50] },
            { "type": "Arrangement", "Kind": "Row", "Spacing": [10, 0], "Left": 20 } ],
        "children": [
            { "name": "a", "components": [ { "type": "Rectangle" }, { "type": "LayoutSize", "Preferred": [60, 20], "Flexible": [1, 0] } ] },
            { "name": "b", "components": [ { "type": "Rectangle" }, { "type": "LayoutSize", "Preferred": [60, 20], "Flexible": [3, 0] } ] },
            { "name": "c", "components": [ { "type": "Rectangle", "SizeDelta": [10, 10] }, { "type": "LayoutSize", "IsIgnored": true } ] } ] })");
    // Of the 400 units, 20 + 10 are taken by the left edge and the gap, and 120 by the preferred
    // widths. The other 250 are shared 1 : 3, so the children get 60 + 62.5 and 60 + 187.5.
    EXPECT_THAT(SizeOf(*row.Find("a")), IsNear(122.5f, 20));
    EXPECT_THAT(SizeOf(*row.Find("b")), IsNear(247.5f, 20));
    // X adds up from the row's left edge to the middle of "b", whose half width is 123.75. Y is
    // the top edge minus half the height: 25 - 10 = 15.
    EXPECT_THAT(row.Find("b")->LocalPosition(), IsNear(-200 + 20 + 122.5f + 10 + 123.75f, 15));
    // An ignored child keeps its own size, and the widths above show that it uses up neither space
    // nor a gap.
    EXPECT_THAT(SizeOf(*row.Find("c")), IsNear(10, 10));

    SceneObject& grid = Show(R"({ "name": "grid", "components": [ { "type": "Rectangle", "SizeDelta": [230, 0] },
            { "type": "Arrangement", "Kind": "Grid", "CellSize": [50, 40], "Spacing": [10, 10] }, { "type": "FitToContent" } ] })");
    for (int i = 0; i < 6; ++i) Scene::Create("cell", grid).Add<Rectangle>();
    // Four cells and three gaps fill the width exactly: 4 * 50 + 3 * 10 = 230. Six cells need two
    // rows: 2 * 40 + 10 = 90.
    EXPECT_THAT(SizeOf(grid), IsNear(230, 90)) << "four columns";
    // The last cell is the second one of the second row, so one cell and one gap precede it in
    // both directions.
    EXPECT_THAT(grid.Child(5).LocalPosition(), IsNear(-115 + 60 + 25, 45 - 50 - 20));
}

}
}
