#include "ui/devices/TimerSleepDevice.h"

#include "engine/Headless.h"
#include "engine/device/Screen.h"
#include "engine/input/Input.h"

namespace {

using engine::Screen;

using TimerSleepDeviceTest = engine::Headless;

TEST_F(TimerSleepDeviceTest, TheDisplayStaysAwakeWhileThePlayerPlaysOrWaits) {
    const auto timeoutAfter = [&](double seconds) {
        for (double passed = 0; passed < seconds; passed += 0.1) App->Step(0.1);
        return Screen::Current().SleepTimeout();
    };
    TimerSleepDevice& timer = TimerSleepDevice::CreateTimer(2, engine::Scene::Create("parent"));
    EXPECT_EQ(timeoutAfter(1.5), Screen::NeverSleep);
    struct Case {
        engine::InputEvent Begin, End;
        double Seconds = 1.5; // between them
    };
    using namespace engine;
    // A finger or stick also keeps the display on while it is held. The stick ends in its dead zone.
    const Case cases[] = {{FingerDown{1, {}}, FingerUp{1}, 5},
                          {KeyChange{engine::Key::W, true}, KeyChange{engine::Key::W, false}},
                          {MouseClick{MouseButton::Left, true}, MouseClick{MouseButton::Left, false}},
                          {MouseMove{{}, {1, 0}}, MouseMove{{}, {-1, 0}}},
                          {PadChange{PadPart::LeftStickX, 1}, PadChange{PadPart::LeftStickX, 0.1f}, 5}};
    for (const auto& [begin, end, seconds] : cases) {
        EXPECT_EQ(timeoutAfter(3), Screen::SystemSetting);
        Input::Current().Report(begin);
        EXPECT_EQ(timeoutAfter(seconds), Screen::NeverSleep) << "input " << begin.index();
        Input::Current().Report(end);
    }
    EXPECT_EQ(timeoutAfter(3), Screen::SystemSetting);

    for (auto* const mustStayAwake : {&TimerSleepDevice::IsDownloading, &TimerSleepDevice::IsReplayRunning}) {
        *mustStayAwake = [] { return true; };
        EXPECT_EQ(timeoutAfter(5), Screen::NeverSleep);
        *mustStayAwake = nullptr;
        EXPECT_EQ(timeoutAfter(3), Screen::SystemSetting);
    }
    timer.SetDuration(0); // keeps the display on permanently
    EXPECT_EQ(timeoutAfter(5), Screen::NeverSleep);
}

}
