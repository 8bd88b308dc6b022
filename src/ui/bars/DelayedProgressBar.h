#pragma once

#include "ui/bars/UIProgressBarBehaviour.h"

namespace ZR_Client::UI::Common {

/// The base of health bars.
class GradientProgressBar : public UIProgressBarBehaviour {
    RECORD(GradientProgressBar)
};

/// Approaches its new value at a constant speed after a delay, to show how much health a hit has cost. If the delay is
/// 0, it doesn't move until UpdateWithoutDelay is called.
class DelayedProgressBar : public GradientProgressBar {
public:
    void Tick() override;
    /// Sets the target value. Value() returns the one that is currently shown.
    void SetValue(float value) override;
    void UpdateWithoutDelay() { ShowValue(m_destValue); }
    RECORD(DelayedProgressBar)

protected:
    float m_delayTime = 0; // seconds
    float m_speed = 0.05f; // per frame

private:
    void ShowValue(float value) { GradientProgressBar::SetValue(m_shownValue = value); }

    float m_currentDelayTime = -1;
    float m_destValue = 1, m_shownValue = 0;
    bool m_isSmoothChangeEnabled = false;
};

/// Marks the end of the filled part of a bar, unless the bar is empty or full.
class UIProgressBarSpliter : public UIBehaviourBase {
public:
    void OnInit() override;
    RECORD(UIProgressBarSpliter)

protected:
    engine::Handle<UIProgressBarBehaviour> m_bar;
    engine::Handle<engine::SpriteRenderer> m_barSprite;
    engine::Handle<engine::SceneObject> m_spliter;
    bool m_is3D = false; // true: the mark moves along its parent's X axis, within the initial width of the bar

private:
    void OnAppearStart() override;
    void OnValueChanged(float value);

    float m_defaultSize = 0; // half the initial width of the bar
};

}
