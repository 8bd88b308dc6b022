#pragma once

#include "app/sound/SoundItem.h"
#include "engine/animation/Animation.h"
#include "engine/ui/Image.h"
#include "ui/panels/UIBehaviour.h"
#include "ui/texts/ZRText.h"

namespace ZR_Client::UI::Common {

/// A number with a sign that appears briefly when a value has changed.
class AnimatedParameterChangeBehaviour : public UIBehaviourBase {
public:
    void OnInit() override;

    /// `format` is empty or contains a placeholder for the number, such as "{0:F1}%".
    virtual void SetValueFloat(float value, const std::string& format);
    virtual void SetValueInt(int32_t value, const std::string& format);
    /// `isDamage` is true for a change of the attack, and false for one of the defence.
    virtual void SetValue(int32_t value, bool isDamage);
    /// Called at the end of the animation.
    void TryDisable();
    const engine::Handle<engine::Animation>& Animation() const noexcept { return m_animation; }
    RECORD(AnimatedParameterChangeBehaviour)

protected:
    engine::Handle<engine::Animation> m_animation;
    engine::Handle<ZRText> m_text;
    engine::Color m_positiveColor{0, 1, 0, 1}, m_negativeColor{1, 0, 0, 1};
    engine::Color m_color; // the current colour

private:
    void Show(bool isPositive, const std::string& number);
    void OnPanelHidden();
};

/// Also shows whether attack or defence has changed, and plays the sound of putting on equipment.
class AnimatedParameterChangeEquipmentBehaviour final : public AnimatedParameterChangeBehaviour {
public:
    void SetValue(int32_t value, bool isDamage) override;
    RECORD(AnimatedParameterChangeEquipmentBehaviour)

private:
    engine::Handle<engine::Image> m_attackSign, m_defenceSign;
    SoundItem m_sound;
};

/// Repeats an animation at random intervals. Not used by any template yet.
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
