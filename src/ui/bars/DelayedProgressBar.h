#pragma once

#include "ui/bars/UIProgressBarBehaviour.h"

namespace ZR_Client::UI::Common {

/// The base of health bars.
class GradientProgressBar : public UIProgressBarBehaviour {
    RECORD(GradientProgressBar)
};

/// Follows its value after a while, and at a steady pace: how much health a hit took. Without a delay it waits for
/// UpdateWithoutDelay.
class DelayedProgressBar : public GradientProgressBar {
public:
    void Tick() override;
    /// Where it goes. Value() is what it shows.
    void SetValue(float share) override;
    void UpdateWithoutDelay() { ShowShare(m_destValue); }
    RECORD(DelayedProgressBar)

protected:
    float m_delayTime = 0; // seconds
    float m_speed = 0.05f; // a frame

private:
    void ShowShare(float share) { GradientProgressBar::SetValue(m_shownShare = share); }

    float m_currentDelayTime = -1;
    float m_destValue = 1, m_shownShare = 0;
    bool m_isSmoothChangeEnabled = false;
};

/// Stands where a bar ends, unless that is empty or full.
class UIProgressBarSpliter : public UIBehaviourBase {
public:
    void OnInit() override;
    RECORD(UIProgressBarSpliter)

protected:
    engine::Handle<UIProgressBarBehaviour> m_bar;
    engine::Handle<engine::SpriteRenderer> m_barSprite;
    engine::Handle<engine::SceneObject> m_spliter;
    bool m_is3D = false; // it moves along its parent's x axis, as wide as the sprite was at first

private:
    void OnAppearStart() override;
    void OnValueChanged(float value);

    float m_defaultSize = 0; // half the width
};

}
