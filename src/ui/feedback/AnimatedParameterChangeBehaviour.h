#pragma once

#include "app/sound/SoundItem.h"
#include "engine/animation/Animation.h"
#include "engine/ui/Image.h"
#include "ui/panels/UIBehaviour.h"
#include "ui/texts/ZRText.h"

namespace ZR_Client::UI::Common {

/// A number with its sign that pops up when something has changed.
class AnimatedParameterChangeBehaviour : public UIBehaviourBase {
public:
    void OnInit() override;

    /// A format has a place for the number: "{0:F1}%". It may be empty.
    virtual void SetValueFloat(float value, const std::string& format);
    virtual void SetValueInt(int32_t value, const std::string& format);
    virtual void SetValue(int32_t value, bool isDamage);
    /// Called at the end of the animation.
    void TryDisable();
    const engine::Handle<engine::Animation>& Animation() const noexcept { return m_animation; }
    RECORD(AnimatedParameterChangeBehaviour)

protected:
    engine::Handle<engine::Animation> m_animation;
    engine::Handle<ZRText> m_text;
    engine::Color m_positiveColor{0, 1, 0, 1}, m_negativeColor{1, 0, 0, 1};
    engine::Color m_color; // in use

private:
    void Show(bool isPositive, const std::string& number);
    void OnPanelHidden();
};

/// Also shows whether it is attack or defence that has changed, and sounds like what a hero has put on.
class AnimatedParameterChangeEquipmentBehaviour final : public AnimatedParameterChangeBehaviour {
public:
    void SetValue(int32_t value, bool isDamage) override;
    RECORD(AnimatedParameterChangeEquipmentBehaviour)

private:
    engine::Handle<engine::Image> m_attackSign, m_defenceSign;
    SoundItem m_sound;
};

/// Plays an animation again and again, at random times. No template has one yet.
class AnimationIntervalBehaviour final : public engine::Component {
    void OnCreated() override { Reset(); }
    void OnFrame() override;
    void Reset();

    engine::Handle<engine::Animation> _animation;
    float _minTime = 0, _maxTime = 0; // seconds
    float _timeLeft = 0;
    RECORD(AnimationIntervalBehaviour)
};

}
