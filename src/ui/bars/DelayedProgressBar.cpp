/*
 * Animates a bar towards a target and places a mark at the end of a bar. SetValue only stores the
 * target and restarts the delay; Tick counts it down and then shows a new value each frame.
 * UIProgressBarSpliter follows its bar through EventValueChanged.
 */
#include "ui/bars/DelayedProgressBar.h"

#include "base/Describe.h"
#include "engine/routine/Time.h"
#include "ui/panels/Panel.h"

namespace ZR_Client::UI::Common {

DESCRIBE(GradientProgressBar, Base<UIProgressBarBehaviour>)
DESCRIBE(DelayedProgressBar, Base<GradientProgressBar>, m_delayTime, m_speed)
DESCRIBE(UIProgressBarSpliter, Base<UIBehaviourBase>, m_bar, m_barSprite, m_spliter, m_is3D)

void DelayedProgressBar::SetValue(float value) {
    m_destValue = Mathf::Clamp01(value);
    // A new value during a movement stops it where it is and starts the wait again.
    m_isSmoothChangeEnabled = false;
    m_currentDelayTime = m_delayTime;
}

void DelayedProgressBar::Tick() {
    if (m_currentDelayTime > 0) {
        m_currentDelayTime -= engine::Time::FrameTime();
        if (m_currentDelayTime <= 0) {
            m_currentDelayTime = -1;
            m_isSmoothChangeEnabled = true;
        }
    }
    if (!m_isSmoothChangeEnabled) return;
    const float distance = m_destValue - m_shownValue;
    // With a speed of 0.05, going from 1 to 0.88 shows 0.95, 0.90 and then exactly 0.88, as the
    // last 0.02 is less than a step.
    m_isSmoothChangeEnabled = std::abs(distance) > m_speed;
    if (distance != 0)
        ShowValue(m_isSmoothChangeEnabled ? m_shownValue + std::copysign(m_speed, distance) : m_destValue);
}

void UIProgressBarSpliter::OnInit() {
    const float scale = m_barSprite->GetObject().Scale().X;
    m_defaultSize = scale == 0 ? 0 : m_barSprite->Box().Extents.X / scale * m_barSprite->GetObject().LocalScale().X;
    SubscribeToPanel();
}

void UIProgressBarSpliter::OnAppearStart() {
    m_shownSubscriptions.Add(m_bar->EventValueChanged, Method<&UIProgressBarSpliter::OnValueChanged>(this));
    // The event reports only later changes, so the mark is placed once here.
    OnValueChanged(m_bar->Value());
}

void UIProgressBarSpliter::OnValueChanged(float value) {
    const bool isShown = value > 0 && value < 1;
    m_spliter->SetActive(isShown);
    if (!isShown) return;
    // Maps 0 to 1 onto the whole width: 0.75 lies at half of m_defaultSize right of the centre.
    if (m_is3D) return m_spliter->SetLocalPosition({m_defaultSize * (2 * value - 1), 0, 0});
    const engine::Bounds bar = m_barSprite->Box();
    m_spliter->SetPosition({bar.Max().X, bar.Center.Y, bar.Center.Z});
}

}
