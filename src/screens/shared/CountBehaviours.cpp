/*
 * Implements two number widgets. The animated counter stores a start value, a target and a start
 * time, and computes the displayed number from the elapsed time in each tick. In the counter with
 * buttons, typing, button presses and SetCount all go through UpdateCount, which limits the value,
 * refreshes the text and the button locks, and reports changes. Holding a button sets a direction,
 * and Tick turns the time held into further steps.
 */
#include "screens/shared/CountBehaviours.h"

#include "app/texts/Numbers.h"
#include "base/Describe.h"
#include "base/Text.h"
#include "engine/routine/Time.h"
#include "ui/touch/Control.h"
#include "ui/touch/Locks.h"

namespace ZR_Client::UI::Village {

DESCRIBE(IncrementalCounterBehaviour, Base<UIBehaviourBase>, m_updatePeriod, m_formatString, m_numberGroupSeparator,
         m_counterLabel)
DESCRIBE(ChangeableCountBehaviour, Base<UIBehaviourBase>, _countLabel, _countInput, _incrementButton, _decrementButton,
         _automaticEnrollmentCurve)

// ---- Animated counter

void IncrementalCounterBehaviour::SetCounterInstant(Number value) {
    m_currentValue = value;
    WriteText();
}

void IncrementalCounterBehaviour::SetCounter(Number targetValue, Number startValue) {
    // With a period of 0, the target is shown at once and Update never divides by the period.
    m_updating = m_updatePeriod > 0;
    m_targetValue = targetValue;
    m_startValue = m_currentValue = m_updating ? startValue : targetValue;
    m_startTime = engine::Time::SinceStart();
    Update();
}

void IncrementalCounterBehaviour::Tick() {
    if (m_updating) Update();
}

void IncrementalCounterBehaviour::Update() {
    const double elapsed = engine::Time::SinceStart() - m_startTime;
    m_updating = m_updating && elapsed < m_updatePeriod;
    // Counting from 100 to 200 with a period of 2, the value after 0.5 seconds is 100 + 0.5 * 100
    // / 2 = 125. At the end the target itself is assigned, so no rounding error remains.
    m_currentValue =
        m_updating ? m_startValue + elapsed * (m_targetValue - m_startValue) / m_updatePeriod : m_targetValue;
    WriteText();
}

void IncrementalCounterBehaviour::WriteText() {
    m_counterLabel->SetText(base::Replace(base::ToText(m_currentValue, m_formatString), ",", m_numberGroupSeparator));
}

// ---- Counter with buttons

void ChangeableCountBehaviour::OnInit() {
    if (_countInput) {
        m_subscriptions.Add(_countInput->EventChanged, Method<&ChangeableCountBehaviour::OnInput>(this));
        // Replaces an invalid text with the last valid number.
        m_subscriptions.Add(_countInput->EventEnded, [this](auto&&) { UpdateCount(m_count, /*notify*/ false); });
    }
    m_subscriptions.Add(_incrementButton->EventDown, [this] { Press(1); });
    m_subscriptions.Add(_decrementButton->EventDown, [this] { Press(-1); });
    for (const auto& button : {_incrementButton, _decrementButton})
        m_subscriptions.Add(button->EventPostRelease, [this] { m_direction = 0; });
}

void ChangeableCountBehaviour::SetCount(int32_t count, int32_t maxCount, bool notify) {
    m_maxCount = maxCount;
    UpdateCount(count, notify);
}

void ChangeableCountBehaviour::UpdateCount(int64_t value, bool notify) {
    // The sum of count and steps arrives as 64 bits and is limited before it is narrowed: with a
    // maximum of 10, 8 + 5 becomes 10. A negative maximum counts as 0, because std::clamp needs an
    // upper bound that isn't below the lower one.
    const int32_t previous = std::exchange(m_count, int32_t(std::clamp<int64_t>(value, 0, std::max(m_maxCount, 0))));
    if (_countInput)
        _countInput->SetTextWithoutEvent(base::ToText(m_count));
    else
        _countLabel->SetText(Numbers::FormatGrouped(m_count));
    const auto lock = [](const auto& button, bool isLocked) {
        // Acts only if the button's state has to change, so repeated updates don't lock it again.
        if (button->IsOn() == isLocked) SetLocked(button->GetObject(), button->GetObject(), isLocked);
    };
    lock(_incrementButton, m_count >= m_maxCount);
    lock(_decrementButton, m_count <= 0);
    if (m_count <= 0 || m_count >= m_maxCount) m_direction = 0; // the pressed button has been disabled
    if (notify && m_count != previous) EventOnCountChanged.SafeInvoke(m_count);
}

void ChangeableCountBehaviour::OnInput(const std::string& text) {
    // The field is rewritten while the player types: with a maximum of 20, entering 50 turns into
    // 20 immediately.
    if (const auto number = base::TryParse<int32_t>(text)) UpdateCount(*number, /*notify*/ true);
}

void ChangeableCountBehaviour::Press(int32_t direction) {
    m_direction = direction;
    m_time = m_stepFraction = 0;
    // The first step is immediate, so a short tap changes the count by one. Tick adds the rest.
    Step(1);
}

void ChangeableCountBehaviour::Tick() {
    if (m_direction == 0) return;
    m_time += engine::Time::RealFrameTime();
    // At 4 steps per second and frames of 0.1 seconds, each frame adds 0.4. The third reaches 1.2,
    // which makes one step and carries 0.2 over, so the speed doesn't depend on the frame rate.
    m_stepFraction += _automaticEnrollmentCurve.At(m_time) * engine::Time::RealFrameTime();
    const auto steps = int64_t(m_stepFraction);
    m_stepFraction -= float(steps);
    if (steps > 0) Step(steps);
}

}
