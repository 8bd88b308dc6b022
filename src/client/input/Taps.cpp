#include "client/input/Taps.h"

#include "arena/bridge/IBattleView.h"
#include "engine/device/Screen.h"
#include "engine/routine/Time.h"
#include "game/battle/session/TimeManager.h"

float Taps::GetDistanceForMove() {
    const Vector2i screen = engine::Screen::Current().Size();
    return CallIfRegistered(&IBattleView::InputSensitivity) * float(std::max(screen.X, screen.Y));
}

void Taps::Press(Vector2f position) {
    m_lastPress = {TimeManager::RealtimeSinceStartup(), position};
    m_isSecond = !m_isSecond && m_lastPress.Time - m_firstPress.Time < DoubleClickDeltaTime;
    if (!m_isSecond) m_firstPress = m_lastPress;
}

/// The press may have ended right after the previous frame, so the time since then doesn't count.
bool Taps::IsQuickPress(const PressStart& press, float seconds, Vector2f end) {
    const float sinceSeen = TimeManager::RealtimeSinceStartup() - press.Time;
    const float slide = std::hypot(end.X - press.Position.X, end.Y - press.Position.Y);
    return sinceSeen - engine::Time::RealFrameTime() < seconds && slide <= GetDistanceForMove() &&
           !IBattleView::IsOverUI(end);
}

bool Taps::OneTap(Vector2f position) const { return IsQuickPress(m_lastPress, OneClickDeltaTime, position); }

bool Taps::DoubleTap(Vector2f position) {
    return std::exchange(m_isSecond, false) &&
           IsQuickPress(std::exchange(m_firstPress, {}), DoubleClickDeltaTime, position);
}
