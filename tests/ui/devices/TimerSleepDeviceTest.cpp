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
    const engine::InputEvent inputs[] = {engine::FingerDown{1, {}}, engine::KeyChange{engine::Key::W, true},
                                         engine::MouseClick{engine::MouseButton::Left, true},
                                         engine::MouseMove{{}, {1, 0}},
                                         engine::PadChange{engine::PadPart::LeftStickX, 1}};
    for (const engine::InputEvent& input : inputs) {
        engine::Input::Current().Report(input);
        EXPECT_EQ(timeoutAfter(1.5), Screen::NeverSleep);
    }
    engine::Input::Current().Report(engine::FingerUp{1});
    engine::Input::Current().Report(engine::PadChange{engine::PadPart::LeftStickX, 0.1f}); // within the dead zone
    EXPECT_EQ(timeoutAfter(1.5), Screen::NeverSleep);
    EXPECT_EQ(timeoutAfter(1.5), Screen::SystemSetting);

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
