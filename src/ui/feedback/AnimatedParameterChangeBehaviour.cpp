#include "ui/feedback/AnimatedParameterChangeBehaviour.h"

#include "app/texts/Numbers.h"
#include "base/Describe.h"
#include "core/utils/RandomUtils.h"
#include "engine/routine/Time.h"
#include "ui/panels/Panel.h"

namespace ZR_Client::UI::Common {

DESCRIBE(AnimatedParameterChangeBehaviour, Base<UIBehaviourBase>, m_animation, m_text, m_positiveColor, m_negativeColor,
         OPERATION(TryDisable))
DESCRIBE(AnimatedParameterChangeEquipmentBehaviour, Base<AnimatedParameterChangeBehaviour>, m_attackSign, m_defenceSign,
         m_sound)
DESCRIBE(AnimationIntervalBehaviour, Base<engine::Component>, _animation, _minTime, _maxTime)

void AnimatedParameterChangeBehaviour::OnInit() {
    m_subscriptions.Add(Panel()->EventHideFinish, Method<&AnimatedParameterChangeBehaviour::OnPanelHidden>(this));
}

/// Jumps to the end of the animation, so that it doesn't continue when the panel is shown again.
void AnimatedParameterChangeBehaviour::OnPanelHidden() {
    if (!m_animation->IsPlaying()) return;
    if (m_animation->Clip)
        if (const auto state = m_animation->State(m_animation->Clip->Name())) state->SetNormalizedTime(1);
    m_animation->Sample();
    m_animation->Stop();
}

void AnimatedParameterChangeBehaviour::TryDisable() {
    if (!m_animation->IsPlaying()) GetObject().SetActive(false);
}

void AnimatedParameterChangeBehaviour::SetValueFloat(float value, const std::string& format) {
    Show(value >= 0, Numbers::LocalizeDecimalPoint(format.empty() ? base::ToText(value) : base::Format(format, value)));
}

void AnimatedParameterChangeBehaviour::SetValueInt(int32_t value, const std::string& format) {
    Show(value >= 0, format.empty() ? Numbers::FormatGrouped(value) : base::Format(format, value));
}

void AnimatedParameterChangeBehaviour::SetValue(int32_t value, bool) {
    Show(value >= 0, Numbers::FormatGrouped(value));
}

void AnimatedParameterChangeBehaviour::Show(bool isPositive, const std::string& number) {
    GetObject().SetActive(true);
    m_color = isPositive ? m_positiveColor : m_negativeColor;
    m_text->SetText(isPositive ? "+" + number : number);
    m_text->Color = m_color;
    m_animation->Rewind(); // the previous number may still be shown
    m_animation->Play();
}

void AnimatedParameterChangeEquipmentBehaviour::SetValue(int32_t value, bool isDamage) {
    AnimatedParameterChangeBehaviour::SetValue(value, isDamage);
    m_attackSign->Color = m_defenceSign->Color = m_color;
    m_attackSign->GetObject().SetActive(isDamage);
    m_defenceSign->GetObject().SetActive(!isDamage);
    m_sound.TryPlay(*this);
}

void AnimationIntervalBehaviour::OnFrame() {
    _timeLeft -= engine::Time::RealFrameTime();
    if (_timeLeft > 0) return;
    _animation->Rewind();
    _animation->Play();
    Reset();
}

void AnimationIntervalBehaviour::Reset() { _timeLeft = BX::Core::RandomUtils::GetRandomNumber(_minTime, _maxTime); }

}
