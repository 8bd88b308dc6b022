#include "ui/lists/UIScrollList.h"

#include "engine/ui/CanvasTest.h"
#include "ui/lists/ScrollItemPositionGetter.h"
#include "ui/panels/Panel.h"

namespace BX::Core::Engine::test {

struct TestList : UIScrollList {
    using UIScrollList::m_allowToSwipeWhenContentLenthLowThanVisibleArea;
    using UIScrollList::m_contentContainer;
    using UIScrollList::m_itemsOffset;
    using UIScrollList::m_scrollAxes;
    RECORD(TestList)
};
DESCRIBE(TestList, Base<UIScrollList>)

/// Two units wide and one unit high.
struct TestRow : engine::Renderer {
    engine::Bounds Box() const override { return {GetObject().Position(), {1, 0.5f, 0}}; }
    void Draw(engine::DrawList&) const override {}
    RECORD(TestRow)
};
DESCRIBE(TestRow, Base<engine::Renderer>)

namespace {

using engine::CallLog;
using engine::SceneObject;
using testing::ElementsAre;
using Item = UIScrollListItem;

/// A list with a window of 4 x 4 units. A pixel is 0.01 units.
struct UIScrollListTest : engine::CanvasTest {
    UIScrollListTest() {
        Row.Add<TestRow>();
        Row.Add<UILegacy::Control>();
        Row.Add<Item>();
        Row.SetActive(false); // Fill activates its copies
        List.GetObject().SetParent(Screen.GetObject());
        List.GetObject().SetPosition({0, 2, 0});
        auto& window = List.GetObject().Add<engine::BoxCollider2D>();
        window.Size = {4, 4};
        window.Offset = {0, -2};
        List.GetObject().Add<UILegacy::Control>();
        List.m_contentContainer = engine::Scene::Create("content", List.GetObject());
        CanvasObject.Get<engine::Canvas>()->Camera->GetObject().SetPosition({0, 0, -10});
    }
    ~UIScrollListTest() override {
        if (Screen.IsInited()) Screen.DeInit();
    }
    void Start() {
        Screen.Init(CanvasObject.Get<engine::Canvas>()->Camera);
        Screen.Show();
        List.SetVisibleAreaLength(4);
    }
    void Fill(int32_t count, int32_t index = -1) {
        List.AddItems<Item>(
            Row, count,
            [this](Item& item) {
                item.GetObject().SetName(std::to_string(m_createdRows++));
                item.GetObject().SetActive(true);
            },
            index);
    }
    void RunFrames(int count = 1) {
        while (count-- > 0) {
            App->Step(0.02);
            Screen.Tick();
        }
    }
    std::vector<std::string> Names() const {
        std::vector<std::string> names;
        for (const auto& item : List.Items()) names.push_back(item->GetObject().Name());
        return names;
    }
    float GetTop(int32_t index) const { return List.GetItem(index)->Bounds().Max().Y; }
    /// Takes the height above the centre of the screen.
    static void MoveTouch(UILegacy::Control& control, float y) {
        control.Touch.CapturedControl = control;
        control.Touch.ScreenPosition = {640, 360 + y * 100, 0};
    }

    SceneObject& Row = engine::Scene::Create("row");
    Panel& Screen = engine::Scene::Create("screen").Add<Panel>();
    TestList& List = engine::Scene::Create("list").Add<TestList>();

private:
    int m_createdRows = 0;
};

TEST_F(UIScrollListTest, ItemsAreBelowEachOtherWhereverTheListIs) {
    List.GetObject().SetPosition({30, -48, 0});
    List.m_itemsOffset = 0.5f;
    Start();
    Fill(2);
    Fill(3, 0); // at the start, each above the previous one
    EXPECT_THAT(Names(), ElementsAre("4", "3", "2", "0", "1"));
    EXPECT_FLOAT_EQ(List.ContentLength(), 7.5f);
    EXPECT_FLOAT_EQ(GetTop(0), -48.5f);
    EXPECT_FLOAT_EQ(GetTop(4), -54.5f);
    List.GetItem(1)->GetObject().SetActive(false);
    List.UpdateItemsPositions();
    EXPECT_FLOAT_EQ(GetTop(4), -53);
    EXPECT_FALSE(List.GetItem(5));
    List.SetValue(1);
    EXPECT_FLOAT_EQ(GetTop(4), -51) << "at the lower end of the window";
}

TEST_F(UIScrollListTest, ItemsAddedDuringAClearRemain) {
    Start();
    List.EventOnItemsCleared += [] { CallLog::Add("cleared"); };
    List.EventOnItemsCreated += [this] { CallLog::Add("created " + std::to_string(List.ItemsCount())); };
    List.Clear();
    Fill(3);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("cleared", "created 3"));
    const auto last = List.GetItem(2);
    last->EventDeInited += [&](UIBehaviourBase&) {
        Fill(7);
        List.Clear(); // discards these items
        Fill(1);
        Fill(1);
    };
    List.Clear();
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("created 1", "created 2", "cleared"));
    EXPECT_FALSE(last);
    EXPECT_FALSE(List.IsEmptyOrClearing());
    List.RemoveItem(*List.GetItem(0));
    EXPECT_EQ(List.ItemsCount(), 1);
    EXPECT_EQ(Screen.Components().Count(), 2) << "the list and its item";
}

TEST_F(UIScrollListTest, ADragFromAnItemMovesTheListWhichSpringsBack) {
    Start();
    Fill(10);
    UILegacy::Control& control = *List.GetItem(0)->Control();
    control.EventClick += [] { CallLog::Add("click"); };
    MoveTouch(control, 0);
    control.Down();
    RunFrames();
    EXPECT_TRUE(control.Pressed());
    MoveTouch(control, 3);
    RunFrames();
    EXPECT_FALSE(control.Pressed()) << "it became a swipe";
    EXPECT_NEAR(List.Value(), 0.5f, 0.001f);
    MoveTouch(control, -1);
    RunFrames();
    EXPECT_LT(List.Percent(), 0);
    control.Release();
    EXPECT_FALSE(List.InProggres());
    RunFrames(100);
    EXPECT_NEAR(GetTop(0), 2, 0.01f);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre());
}

TEST_F(UIScrollListTest, EachSwipeBeyondTheLastItemIsReported) {
    Start();
    Fill(10);
    List.EventReachEndCallback += [] { CallLog::Add("end"); };
    UILegacy::Control& control = *List.Control();
    for (int swipe = 1; swipe <= 3; ++swipe) {
        MoveTouch(control, -3.5f);
        control.Down();
        MoveTouch(control, 3.5f);
        RunFrames();
        control.Release();
        RunFrames();
        EXPECT_THAT(CallLog::PopLines(), ElementsAre("end")) << swipe;
        Fill(2); // more rows are loaded while the list springs back
        RunFrames(50);
    }
}

TEST_F(UIScrollListTest, AFlickScrollsEquallyFarAtAnyFrameRate) {
    Start();
    Fill(50);
    UILegacy::Control& control = *List.Control();
    const auto flick = [&](int framesPerSecond) {
        const auto runFrame = [&] {
            App->Step(1.0 / framesPerSecond);
            Screen.Tick();
        };
        List.SetValue(0);
        MoveTouch(control, 0);
        control.Down();
        for (int frame = 1; frame <= framesPerSecond / 10; ++frame) {
            MoveTouch(control, 5 * float(frame) / float(framesPerSecond));
            runFrame();
        }
        control.Release();
        for (int frame = 0; frame < 5 * framesPerSecond; ++frame) runFrame();
        return GetTop(0);
    };
    const float distance = flick(60);
    EXPECT_GT(distance, 4);
    EXPECT_NEAR(flick(30), distance, 0.2f);
    EXPECT_NEAR(flick(120), distance, 0.2f);
}

TEST_F(UIScrollListTest, ContentAsLongAsTheWindowStaysWhereItIs) {
    List.m_allowToSwipeWhenContentLenthLowThanVisibleArea = true;
    Start();
    Fill(4);
    UILegacy::Control& control = *List.GetItem(0)->Control();
    MoveTouch(control, 0);
    control.Down();
    MoveTouch(control, 3);
    RunFrames(2);
    control.Release();
    RunFrames(50);
    EXPECT_EQ(List.Percent(), 0);
    EXPECT_FLOAT_EQ(GetTop(0), 2);
}

TEST_F(UIScrollListTest, ItGlidesToAnItemButNotBeyondTheContent) {
    Start();
    Fill(10);
    const auto scrollTo = [&](int32_t index, ItemAnchor anchor) {
        List.SetScrollItemToTag(index, /*isSmooth*/ true, /*isBorderChecked*/ true, anchor);
        RunFrames(100);
        return List.Value();
    };
    EXPECT_NEAR(scrollTo(3, ItemAnchor::Top), 0.5f, 0.001f);
    EXPECT_NEAR(scrollTo(9, ItemAnchor::Top), 1, 0.001f);
    EXPECT_NEAR(scrollTo(0, ItemAnchor::Bottom), 0, 0.001f);
    const float start = GetTop(4);
    List.SetScrollItemToTag(4, /*isSmooth*/ true, /*isBorderChecked*/ true, ItemAnchor::Top);
    RunFrames();
    EXPECT_GT(GetTop(4), start);
    EXPECT_LT(GetTop(4), 2) << "the list is still scrolling";
}

TEST_F(UIScrollListTest, ItStaysWhereItHasJumped) {
    Start();
    Fill(10);
    List.SetScrollItemToTag(3, /*isSmooth*/ false, /*isBorderChecked*/ true, ItemAnchor::Top);
    List.UpdateContentLength();
    EXPECT_NEAR(List.Value(), 0.5f, 0.001f);
    EXPECT_FLOAT_EQ(GetTop(3), 2);
}

TEST_F(UIScrollListTest, OnlyItemsNearTheWindowAreSwitchedOn) {
    constexpr int32_t Count = 300;
    Start();
    Fill(Count);
    const auto getActiveRange = [&] {
        std::pair<int32_t, int32_t> range{-1, -1};
        for (int32_t i = 0; i < Count; ++i)
            if (List.GetItem(i)->GetObject().IsActiveInHierarchy()) range = {range.first < 0 ? i : range.first, i};
        return range;
    };
    RunFrames();
    EXPECT_EQ(getActiveRange(), std::pair(0, 7)); // 4 visible rows, and the next 4
    List.SetValue(0.5f);
    RunFrames();
    // 148 to 151 are visible, and 4 more on each side are active. A row that touches this range is also active at its
    // start (143), but not at its end (156).
    EXPECT_EQ(getActiveRange(), std::pair(143, 155));
    List.SetValue(1);
    RunFrames();
    EXPECT_EQ(getActiveRange().second, Count - 1);
    EXPECT_FLOAT_EQ(GetTop(Count - 1), -1);
    const auto names = Names();
    Screen.DeInit();
    Start();
    EXPECT_EQ(Names(), names) << "the screen was opened again";
}

TEST_F(UIScrollListTest, TilesFillRowsOrColumns) {
    using ZR_Client::UI::Common::ScrollListItemPositionTile;
    Start();
    Fill(4);
    auto& tiles = engine::Scene::Create("tiles").Add<ScrollListItemPositionTile>();
    const auto getPositions = [&](ScrollListItemPositionTile::Frame frame, UILegacy::Axes axes) {
        tiles.SetBoundsRect(frame);
        tiles.UpdateItemsPositions(List.Items(), axes, {}, {1, 1, 1}, 0.5f);
        std::vector<std::pair<float, float>> positions;
        for (const auto& item : List.Items())
            positions.emplace_back(item->GetObject().Position().X, item->GetObject().Position().Y);
        return positions;
    };
    using Position = std::pair<float, float>;
    EXPECT_THAT(getPositions({0, 0, 6.1f, 9}, UILegacy::Axes::YAxis),
                ElementsAre(Position(1, -0.5f), Position(3, -0.5f), Position(5, -0.5f), Position(1, -2)));
    EXPECT_THAT(getPositions({0, 0, 6, 9}, UILegacy::Axes::YAxis)[2], Position(1, -2))
        << "the third tile would end exactly at the edge";
    EXPECT_THAT(getPositions({0, 0, 9, 2.1f}, UILegacy::Axes::XAxis),
                ElementsAre(Position(1, -0.5f), Position(1, -1.5f), Position(3.5f, -0.5f), Position(3.5f, -1.5f)));
}

}

}
