/*
 * Keeps the screen at NeverSleep during a countdown and hands it back to the system setting when
 * the time is up. Input, a download or a replay refills the countdown, also after it has run out.
 */
#include "ui/devices/TimerSleepDevice.h"

#include "base/Describe.h"
#include "engine/device/Screen.h"
#include "engine/input/Input.h"
#include "engine/routine/Time.h"
#include "engine/scene/Scene.h"
#include "ui/devices/CursorController.h"

using engine::Screen;

DESCRIBE(TimerSleepDevice, Base<engine::Component>)

TimerSleepDevice& TimerSleepDevice::CreateTimer(float duration, engine::SceneObject& parent) {
    auto& timer = engine::Scene::Create("TimerSleepDevice", parent).Add<TimerSleepDevice>();
    timer.SetDuration(duration);
    return timer;
}

void TimerSleepDevice::SetDuration(float duration) {
    m_duration = duration;
    Restart();
}

void TimerSleepDevice::Restart() {
    m_timer = m_duration;
    m_isRun = true;
    Screen::Current().SetSleepTimeout(Screen::NeverSleep);
}

void TimerSleepDevice::OnFrame() {
    // SetDuration has already requested NeverSleep through Restart, and leaving here means that
    // the request is never withdrawn.
    if (m_duration <= 0) return;
    if (engine::Input::Current().IsUsed() || CursorController::IsGamepadPressed() ||
        (IsDownloading && IsDownloading()) || (IsReplayRunning && IsReplayRunning()))
        Restart();
    if (!m_isRun) return;
    if (m_timer > 0) {
        m_timer -= engine::Time::RealFrameTime();
        return;
    }
    m_isRun = false;
    Screen::Current().SetSleepTimeout(Screen::SystemSetting);
}
