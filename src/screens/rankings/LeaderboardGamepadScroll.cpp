/*
 * Moves a scroll view by the stick's vertical axis on each tick. It works only while a gamepad
 * reaction is running, the base class agrees and part of the content is hidden.
 */
#include "screens/rankings/LeaderboardGamepadScroll.h"

#include "base/Describe.h"
#include "engine/input/Input.h"
#include "engine/routine/Time.h"
#include "ui/devices/CursorController.h"

DESCRIBE(LeaderboardGamepadScroll, Base<ZR_Client::UI::Common::InputableElement>, m_scroll, m_sensitivity)

static float HiddenHeight(const engine::ScrollView& view) { return view.Content->Size().Y - view.View().Size().Y; }

bool LeaderboardGamepadScroll::IsCanReact() const {
    return m_isReact && InputableElement::IsCanReact() && HiddenHeight(*m_scroll) > 0;
}

void LeaderboardGamepadScroll::Tick() {
    if (!IsCanReact()) return;
    const float input = engine::Input::Current().Axis(GamepadAxis::SecondaryAxisY);
    // The position is a fraction from 0 to 1, so the distance is divided by the hidden height,
    // which IsCanReact has found to be above zero. At 1200 units per second, a full push crosses
    // 2400 hidden units in two seconds.
    if (input != 0)
        m_scroll->SetVerticalPosition(
            std::clamp(m_scroll->VerticalPosition() +
                           input * m_sensitivity * engine::Time::RealFrameTime() / HiddenHeight(*m_scroll),
                       0.f, 1.f));
}
