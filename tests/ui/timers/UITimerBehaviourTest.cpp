/*
 * Tests a countdown with a device clock that the test controls. The remaining time follows this
 * clock, while the frames and the panel's Tick decide when the label is updated, so a test has to
 * move both.
 */
#include "engine/ui/CanvasTest.h"
#include "ui/panels/Panel.h"
#include "ui/timers/TimerWaiter.h"
#include "ui/timers/UIFormattableTimerBehaviour.h"

namespace BX::Core::Engine::test {

// Makes members of the base public, so that the tests can set and call them directly.
struct TestTimer : UIFormattableTimerBehaviour {
    using UIFormattableTimerBehaviour::GetTimeText;
    using UIFormattableTimerBehaviour::HasSameTimeText;
    using UIFormattableTimerBehaviour::LastUpdateTime;
    using UIFormattableTimerBehaviour::m_formatType;
    using UIFormattableTimerBehaviour::m_timerLabel;
    RECORD(TestTimer)
};
DESCRIBE(TestTimer, Base<UIFormattableTimerBehaviour>)

namespace {

using base::TimeSpan;
using UILegacy::OutputTimeFormat;

struct UITimerBehaviourTest : engine::Headless {
    struct DeviceClock : base::Clock {
        base::DateTime UtcNow() const override { return Time; }
        TimeSpan Elapsed() const override { return {}; }
        base::DateTime Time{2026, 12, 23};
    } Clock;
    UITimerBehaviourTest() { base::Clock::SetDevice(&Clock); }
    // The clock is registered globally, so it has to be taken out before the fixture and its Clock
    // are gone.
    ~UITimerBehaviourTest() override { base::Clock::SetDevice(nullptr); }

    TestTimer& Timer = engine::Scene::Create("timer").Add<TestTimer>();
};

TEST_F(UITimerBehaviourTest, TheLabelCountsDownAndHides) {
    Timer.m_timerLabel = engine::Scene::Create("label").Add<SpriteText>();
    Timer.m_formatType = OutputTimeFormat::MinutesAndSeconds;
    Panel& screen = engine::Scene::Create("screen").Add<Panel>();
    screen.Init(nullptr);
    screen.AddBehaviour(Timer);
    EXPECT_FALSE(Timer.m_timerLabel->GetObject().IsActive());
    Timer.SetTimer(114, /*updateInterval*/ 1);
    EXPECT_EQ(Timer.m_timerLabel->Text(), "1:54");
    const auto wait = [&](double seconds) {
        Clock.Time = Clock.Time + TimeSpan::FromSeconds(seconds);
        for (int i = 0; i < 60; ++i) { // a little longer than the update interval
            App->Step(0.02);
            screen.Tick();
        }
    };
    wait(50);
    // 114 - 50 = 64 seconds remain, which is 1 minute and 4 seconds. The next wait of 64 brings
    // the countdown to zero.
    EXPECT_EQ(Timer.m_timerLabel->Text(), "1:4"); // "01:04" would need an m_formatString
    wait(64);
    EXPECT_FALSE(Timer.IsShowing() || Timer.m_timerLabel->GetObject().IsActive());
    screen.DeInit();
}

TEST_F(UITimerBehaviourTest, ALongCountdownOnlyShowsDaysAndHours) {
    Timer.m_formatType = OutputTimeFormat::ConvertTimeSpan;
    // HasSameTimeText compares with this value, so it has to be set first. 26 hours with or
    // without the 10 minutes give 1d 2h, while 25 hours give 1d 1h.
    Timer.LastUpdateTime = TimeSpan(26, 10, 0); // the time that remained at the last update
    EXPECT_EQ(Timer.GetTimeText(Timer.LastUpdateTime), "1d 2h ");
    EXPECT_TRUE(Timer.HasSameTimeText(TimeSpan(26, 0, 5)));
    EXPECT_FALSE(Timer.HasSameTimeText(TimeSpan(25, 10, 0)));
}

}

}
