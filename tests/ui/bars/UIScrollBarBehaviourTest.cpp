/*
 * Tests a scroll bar tied to a scrollable area, and an object dragged by a finger. A value set in
 * the area moves the thumb, and a finger held on the bar changes the area's value, which runs from
 * 0 at the top to 1 at the bottom. Touches are simulated by writing a control's world position and
 * calling its methods directly.
 */
#include "ui/bars/UIScrollBarBehaviour.h"

#include "engine/Headless.h"
#include "ui/bars/UIDragBehaviour.h"
#include "ui/panels/Panel.h"

namespace BX::Core::Engine::test {

// The using lines make inherited members public, so that the fixture can connect the parts in
// code.
struct TestScrollBar : UIScrollBarBehaviour {
    using UIScrollBarBehaviour::m_scrollableArea;
    using UIScrollBarBehaviour::m_scrollAxes;
    using UIScrollBarBehaviour::m_thumb;
    RECORD(TestScrollBar)
};
DESCRIBE(TestScrollBar, Base<UIScrollBarBehaviour>)

struct TestArea : UIScrollableArea {
    using UIScrollableArea::m_contentContainer;
    RECORD(TestArea)
};
DESCRIBE(TestArea, Base<UIScrollableArea>)

namespace {

struct UIScrollBarBehaviourTest : engine::Headless {
    UIScrollBarBehaviourTest() {
        Area.m_contentContainer = engine::Scene::Create("content", Area.GetObject());
        Area.SetContentLength(11); // with a visible part of 1
        auto& track = Bar.GetObject().Add<engine::SpriteRenderer>();
        track.Sprite = engine::Sprite::White();
        track.Size = {1, 4};
        Bar.GetObject().Add<UILegacy::Control>();
        Bar.m_thumb = engine::Scene::Create("thumb", Bar.GetObject()).Add<engine::SpriteRenderer>();
        Bar.m_scrollAxes = UILegacy::Axes::YAxis;
        Bar.m_scrollableArea = Area;
        Screen.Init(nullptr);
        Screen.AddBehaviour(Area);
        Screen.AddBehaviour(Bar);
    }
    ~UIScrollBarBehaviourTest() override { Screen.DeInit(); }
    float GetThumbPosition() const { return Bar.m_thumb->GetObject().LocalPosition().Y; }

    // These initializers run before the constructor's body, which can therefore use all three
    // objects.
    Panel& Screen = engine::Scene::Create("screen").Add<Panel>();
    TestArea& Area = engine::Scene::Create("area").Add<TestArea>();
    TestScrollBar& Bar = engine::Scene::Create("bar").Add<TestScrollBar>();
};

TEST_F(UIScrollBarBehaviourTest, ThumbAndAreaMoveEachOther) {
    EXPECT_FLOAT_EQ(GetThumbPosition(), 2) << "at the top";
    Area.SetValue(0.25f);
    // The track is 4 high and centred, so the thumb goes from 2 down to -2, and 0.25 puts it at 2
    // - 0.25 * 4 = 1.
    EXPECT_FLOAT_EQ(GetThumbPosition(), 1);

    UILegacy::Control& control = *Bar.Control();
    const auto dragTo = [&](float y) {
        control.Touch.WorldPosition = {0, y, 0};
        Screen.Tick();
        return Area.Value();
    };
    control.Down();
    // The finger's position counts, not its distance from the thumb: (2 + 1) / 4 = 0.75. The
    // content then moves by 0.75 of the hidden length, 11 - 1 = 10.
    EXPECT_FLOAT_EQ(dragTo(-1), 0.75f);
    EXPECT_FLOAT_EQ(Area.ContentContainerOffset().Y, 7.5f);
    // A finger far below the track can't push the value past 1, and after the release its position
    // no longer matters.
    EXPECT_FLOAT_EQ(dragTo(-9), 1);
    control.Release();
    EXPECT_FLOAT_EQ(dragTo(0), 1);
}

TEST_F(UIScrollBarBehaviourTest, AnObjectFollowsTheFinger) {
    auto& object = engine::Scene::Create("dragged");
    auto& control = object.Add<UILegacy::Control>();
    Screen.AddBehaviour(object.Add<UIDragBehaviour>());
    // Movement is measured from the latest Down, so a second touch 50 units away doesn't make the
    // object jump. Each round adds (1, 2), without the depth of 3, and the move after Release adds
    // nothing.
    for (const float start : {0.f, 50.f}) {
        control.Touch.WorldPosition = {start, 0, 0};
        control.Down();
        control.Touch.WorldPosition = {start + 1, 2, 3};
        control.EventMove.SafeInvoke();
        control.Release();
        control.EventMove.SafeInvoke();
    }
    EXPECT_EQ(object.Position(), Vector3f(2, 4, 0));
}

}

}
