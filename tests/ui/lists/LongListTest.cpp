#include "Clocks.h"
#include "engine/routine/Time.h"
#include "ui/ScreenTest.h"
#include "ui/lists/ZRScrollList.h"
#include "ui/lists/ZRScrollListItem.h"

/// A screen with a scrolling list, and with an object that arranges its children as rows.
struct LongListTest : ScreenTest {
    LongListTest() {
        Show("", R"({ "name": "list", "template": "templates/ui/kit/touch", "components": [
                         { "type": "Rectangle", "SizeDelta": [680, 400] }, { "type": "Mask" },
                         { "type": "ZRScrollList", "m_contentContainer": "@list/content", "m_visibleAreaLength": 400 } ],
                       "children": [ { "name": "content", "components": [ { "type": "Rectangle", "SizeDelta": [0, 0] } ] } ] },
                     { "name": "rows", "components": [ { "type": "Rectangle" }, { "type": "Arrangement" } ] })");
    }
    static double MeasureMilliseconds(const auto& act) {
        const double start = ThreadCpuSeconds();
        act();
        return (ThreadCpuSeconds() - start) * 1000;
    }
    /// Returns the shortest of three measurements: on a busy machine, some take twice as long.
    static double MinOfThree(const auto& measure, int32_t count) {
        return std::min({measure(count), measure(count), measure(count)});
    }
};

/// Measurements vary, so up to 8 times as long is accepted. Quadratic time would take 16 times as long.
TEST_F(LongListTest, FourTimesAsManyRowsTakeFourTimesAsLong) {
    const auto note = engine::Resources::Load<engine::SceneObject>("templates/ui/test/note");
    auto& list = GetComponent<ZRScrollList>("list");
    const auto fill = [&](int32_t count) {
        const double time = MeasureMilliseconds([&] { list.AddItems<ZRScrollListItem>(*note, count, {}); });
        list.Clear();
        return time;
    };
    fill(10);
    const double listTime100 = MinOfThree(fill, 100), listTime400 = MinOfThree(fill, 400);
    RecordProperty("list", std::to_string(listTime400));
    std::cout << "list: " << listTime100 << ", " << listTime400 << ", " << fill(1600) << " ms\n";
    EXPECT_LT(listTime400, listTime100 * 8);

    const auto toggle = engine::Resources::Load<engine::SceneObject>("templates/ui/kit/slide_toggle");
    const auto addRows = [&](int32_t count) {
        return MeasureMilliseconds([&] {
            for (int32_t i = 0; i < count; ++i)
                Screen->AddBehaviours(engine::Instantiate(*toggle, {.Parent = Screen->GetObject().Find("rows")}));
        });
    };
    addRows(10);
    const double layoutTime100 = MinOfThree(addRows, 100), layoutTime400 = MinOfThree(addRows, 400);
    std::cout << "layout: " << layoutTime100 << ", " << layoutTime400 << " ms\n";
    EXPECT_LT(layoutTime400, layoutTime100 * 8);
}

TEST_F(LongListTest, RowsAreEquallyHighRightAfterTheListHasMoved) {
    auto& list = GetComponent<ZRScrollList>("list");
    list.GetObject().Get<engine::Rectangle>()->SetAnchoredPosition({0, -300}); // as in a window of another size
    list.AddItems<ZRScrollListItem>("templates/ui/test/note", 2, {});
    EXPECT_FLOAT_EQ(list.GetItem(0)->Bounds().Extents.Y, list.GetItem(1)->Bounds().Extents.Y);
}
