/*
 * Drives a countdown label: SetTimer stores an end time in the provider, and Tick then updates at
 * a fixed interval while the label is showing. Updates go through the UpdateTimer without
 * parameters, which hides the label once the time has elapsed, and otherwise rewrites it only if
 * the text would differ.
 */
#include "ui/timers/UITimerBehaviour.h"

#include "base/Describe.h"
#include "engine/routine/Time.h"

namespace BX::Core::Engine::UILegacy {

DESCRIBE(UITimerBehaviour, Base<UIBehaviourBase>, m_timerLabel)

void UITimerBehaviour::OnInit() {
    // A timer that was set before OnInit and had time left stays visible.
    if (!m_isStart) HideTimer();
    SubscribeToPanel();
}

void UITimerBehaviour::OnAppearStart() {
    if (m_isShowing) UpdateTimer();
}

void UITimerBehaviour::Tick() {
    if (!m_isShowing) return;
    m_updateTimer += engine::Time::RealFrameTime();
    if (m_updateTimer < m_updateInterval) return;
    // Keeps the excess: at an interval of 1 second, 1.02 leaves 0.02 for the next round, so the
    // updates don't drift.
    m_updateTimer -= m_updateInterval;
    UpdateTimer();
}

void UITimerBehaviour::SetTimer(float remainingSeconds, float updateInterval) {
    m_updateInterval = updateInterval;
    UpdateTimer(remainingSeconds);
    // A full interval makes the next Tick update at once. This also hides a timer that was started
    // with no time left, since ShowTimer shows it regardless.
    m_updateTimer = updateInterval;
    ShowTimer();
}

void UITimerBehaviour::UpdateTimer(float remainingSeconds) {
    TimerTimeProvider().UpdateFinishTime(remainingSeconds);
    UpdateTimer();
}

void UITimerBehaviour::UpdateTimer() {
    m_isStart = !TimerTimeProvider().IsFinished();
    if (!m_isStart) return HideTimer();
    const base::TimeSpan remaining = TimerTimeProvider().RemainingTime();
    if (HasSameTimeText(remaining)) return;
    LastUpdateTime = remaining;
    UpdateTimerLabel(remaining);
}

void UITimerBehaviour::ShowTimer() {
    m_isShowing = true;
    SetTimerLabelActivity(true);
    EventTimerShown.SafeInvoke();
}

void UITimerBehaviour::HideTimer() {
    m_isShowing = false;
    SetTimerLabelActivity(false);
    EventTimerHidden.SafeInvoke();
}

std::string UITimerBehaviour::GetTimeText(base::TimeSpan remaining) const {
    return base::Format("{0:D2}:{1:D2}", remaining.Minutes(), remaining.Seconds());
}

bool UITimerBehaviour::HasSameTimeText(base::TimeSpan remaining) const {
    return remaining.Seconds() == LastUpdateTime.Seconds() && remaining.Minutes() == LastUpdateTime.Minutes();
}

}
