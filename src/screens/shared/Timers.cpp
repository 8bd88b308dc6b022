/*
 * Turns the game's clock into timer texts, message ages and bar values. A timer is given a target
 * time; Tick waits for the moment when its text changes next, and UpdateValue writes the text,
 * works out the next such moment and notifies the listeners. A countdown's bar reads the clock
 * itself in each Tick, while a message's age is checked at most once a second. SmoothProgressBar
 * moves by real frame time instead, so changes to the game's clock don't disturb a movement.
 */
#include "screens/shared/Timers.h"

#include "app/texts/StringExt.h"
#include "app/texts/StringUtils.h"
#include "base/Describe.h"
#include "core/diagnostics/Assert.h"
#include "engine/routine/Time.h"
#include "game/data/util/TimeSpanExtensions.h"
#include "village/session/GameTime.h"

namespace ZR_Client::UI::Village {

using base::TimeSpan;
using Utils::StringUtils;
using ZR_Core::Utils::TimeSpanExtensions;

DESCRIBE(VillageTimerBehaviour, Base<UIBehaviourBase>, m_timerLabel, m_labelID, m_customFormat, m_format)
DESCRIBE(TimerWithProgressBehaviour, Base<UIBehaviourBase>, m_timer, m_progressBar)
DESCRIBE(TimeStampBehaviour, Base<UIBehaviourBase>, m_label, m_messageLabel, m_timeTemplateID)
DESCRIBE(SmoothProgressBar, Base<StretchingProgressBar>, m_curve, m_maxTime)

static std::string InsertTime(const std::string& textID, std::string time) {
    return textID.empty() ? time : StringExt::SetMessageArgs(StringExt::Translate(textID), time);
}

// ---- Timer

void VillageTimerBehaviour::Start(base::DateTime time, bool isIncreasing) {
    m_targetTime = time;
    m_isIncreasing = isIncreasing;
    m_isEnabled = true;
    // Shows the time without waiting for Tick. If the finish time has already passed, the
    // countdown ends and its events are invoked within this call.
    UpdateValue();
}

void VillageTimerBehaviour::SetLabelID(std::string id) {
    m_labelID = std::move(id);
    if (!m_labelID.empty() && m_isEnabled) UpdateValue();
}

int32_t VillageTimerBehaviour::Accuracy() const {
    switch (m_format) {
    case OutputTimeFormat::ConvertTimeSpan: return 2;
    case OutputTimeFormat::ConvertTimeSpanMaxNumber: return 1;
    case OutputTimeFormat::All: return 4;
    }
    return 2;
}

void VillageTimerBehaviour::Tick() {
    const base::DateTime now = GameTime();
    // After a jump back, m_updateTime may lie far ahead, and the text would stand still until
    // then.
    const bool hasGoneBack = now < std::exchange(m_lastFrameTime, now); // the clock has been changed
    if (m_isEnabled && (m_updateTime <= now || hasGoneBack)) UpdateValue();
}

void VillageTimerBehaviour::UpdateValue() {
    const base::DateTime now = GameTime();
    const TimeSpan span = m_isIncreasing ? now - m_targetTime : m_targetTime - now;
    // An overdue countdown, or a start time that is still to come, is shown as zero.
    const TimeSpan displayedTime = TimeSpanExtensions::Floor(std::max(span, TimeSpan::Zero), Accuracy());
    // When counting up, the text changes when `span` reaches the result of Ceilling. But Ceilling doesn't round up
    // every time span. If it doesn't, the text is updated at the next full second.
    const TimeSpan nextSecond = TimeSpan(TimeSpan::TicksPerSecond - span.Ticks() % TimeSpan::TicksPerSecond);
    const TimeSpan wait = m_isIncreasing ? std::max(TimeSpanExtensions::Ceilling(span, Accuracy()) - span, nextSecond)
                                         : span - displayedTime;
    // With two units, a countdown at 1 h 5 min 20 s shows 1 h 5 min and waits 20 s. The extra
    // millisecond takes it past the boundary: at exactly 1 h 5 min the text is still the same and
    // the wait is 0, so it would be updated again in the next Tick.
    m_updateTime = now + wait + TimeSpan::FromMilliseconds(1);
    const bool isFinished = !m_isIncreasing && span <= TimeSpan::Zero;
    if (isFinished) m_isEnabled = false;
    SetText(InsertTime(m_labelID, FormatTime(displayedTime)));
    // Listeners get the exact span, which is negative if the countdown is overdue.
    EventTimerUpdated.SafeInvoke(span);
    if (isFinished) EventTimerFinished.SafeInvoke(); // last, since handlers may restart the timer
}

std::string VillageTimerBehaviour::FormatTime(TimeSpan time) const {
    if (m_customFormat.empty()) return StringUtils::ConvertTimeSpanFull(time);
    // The time is already cut to the displayed units. With two units, 1 h 5 min 20 s gives 0 for
    // the seconds, so a format that shows them needs OutputTimeFormat::All.
    return base::Format(m_customFormat, time.Days(), time.Hours(), time.Minutes(), time.Seconds());
}

bool VillageTimerBehaviour::HasLabel() const {
    if (!m_timerLabel.HasComponent()) BX::Core::Assert::Throw("There are no text component on timer " + Name());
    return m_timerLabel.HasComponent();
}
std::string VillageTimerBehaviour::Text() const { return HasLabel() ? m_timerLabel.Text() : ""; }
void VillageTimerBehaviour::SetText(std::string text) {
    if (HasLabel()) m_timerLabel.SetText(std::move(text));
}
engine::Handle<engine::SceneObject> VillageTimerBehaviour::TimerLabel() const {
    if (HasLabel()) return m_timerLabel.Component()->GetObject();
    return {};
}

void TimerWithProgressBehaviour::SetTime(base::DateTime finishTime, int32_t durationInSeconds) {
    m_finishTime = finishTime;
    m_durationInSeconds = durationInSeconds;
    m_timer->SetFinishTime(finishTime);
}

void TimerWithProgressBehaviour::Tick() {
    // The bar shows the share that is left: 30 s of 120 s give 0.25. The check also prevents a
    // division by zero.
    if (m_durationInSeconds != 0)
        m_progressBar->SetValue(float((m_finishTime - GameTime()).TotalSeconds()) / float(m_durationInSeconds));
}

// ---- Message time

void TimeStampBehaviour::SetTime(base::DateTime time) {
    m_time = time;
    // The default value makes the next Tick run at once and treat the message as new, so its
    // layout is redone even if the age reads the same.
    m_updateTime = {};
}

void TimeStampBehaviour::Tick() {
    const base::DateTime now = GameTime();
    if (m_time == base::DateTime() || now < m_updateTime) return;
    const bool isNew = m_updateTime == base::DateTime();
    m_updateTime = now + TimeSpan::FromSeconds(1);
    std::string text = FormatTime(now - m_time);
    if (!isNew && text == m_label->Text()) return;
    m_label->SetText(std::move(text));
    if (m_messageLabel) ReserveSpace();
}

std::string TimeStampBehaviour::FormatTime(TimeSpan elapsed) const {
    // Drops the seconds: 150 s count as 2 minutes. Under a minute, or for a time in the future,
    // the text is empty.
    const TimeSpan minutes(elapsed.Ticks() / TimeSpan::TicksPerMinute * TimeSpan::TicksPerMinute);
    return minutes <= TimeSpan::Zero ? "" : InsertTime(m_timeTemplateID, StringUtils::Duration(minutes));
}

void TimeStampBehaviour::ReserveSpace() const {
    std::string message = m_messageLabel->Text();
    // Takes off the line break that an earlier call may have added. Otherwise it would be measured
    // as part of the message, and breaks would pile up.
    if (message.ends_with('\n')) message.pop_back();
    const auto heightOf = [&](const std::string& text) { return m_messageLabel->LayoutOf(text).Size().Y; };
    // The underscores stand for the gap before the time.
    const bool isOnNewLine = heightOf(message + "____" + m_label->Text()) > heightOf(message);
    m_messageLabel->SetText(isOnNewLine ? message + '\n' : message);
}

// ---- Progress bar

void SmoothProgressBar::OnInit() {
    m_targetValue = 0;
    StretchingProgressBar::OnInit();
}

void SmoothProgressBar::SetValue(float fraction) {
    fraction = Mathf::Clamp01(fraction);
    // Compares with the target, not the displayed value, so repeating a value doesn't restart the
    // movement towards it.
    if (fraction == m_targetValue) return;
    m_targetValue = fraction;
    StopAllRoutines();
    if (GetObject().IsActiveInHierarchy())
        StartRoutine(Glide());
    else
        StretchingProgressBar::SetValue(fraction);
}

engine::Routine<> SmoothProgressBar::Glide() {
    // The duration depends on the distance: from 0.25 to 0.75 takes 0.5 s if m_maxTime is 1.
    // Without any distance the loop is skipped, and with it the division by zero. Starting from
    // the displayed value lets a new target take over in mid-movement without a jump.
    const float start = Value(), distance = m_targetValue - start, seconds = std::abs(distance) * m_maxTime;
    for (float elapsed = 0; elapsed < seconds; elapsed += engine::Time::RealFrameTime()) {
        StretchingProgressBar::SetValue(start + distance * m_curve.At(elapsed / seconds));
        co_await engine::NextFrame();
    }
    // Lands exactly on the target, since the last frame usually falls short of it. The base
    // version is called because the overriding one would change the target and stop this routine.
    StretchingProgressBar::SetValue(m_targetValue);
}

}
