#include "ui/bars/UIProgressBarBehaviourImage.h"

#include "base/Describe.h"

DESCRIBE(UIProgressBarBehaviourImage, Base<UIBehaviourBase>, _image, m_minAlphaValue, m_maxAlphaValue, _invert)

void UIProgressBarBehaviourImage::Init(BX::Core::Engine::UILegacy::Panel& owner) {
    UIBehaviourBase::Init(owner);
    Apply(0);
}

void UIProgressBarBehaviourImage::SetValue(float share) {
    const float value = m_minAlphaValue + (m_maxAlphaValue - m_minAlphaValue) * Mathf::Clamp01(share);
    if (value != m_value) Apply(value);
}

void UIProgressBarBehaviourImage::Apply(float value) {
    m_value = value;
    UpdateProgress();
    EventValueChanged.SafeInvoke(value);
}

void UIProgressBarBehaviourImage::UpdateProgress() {
    static const engine::PropertyBlock::Key cutoff("_Cutoff");
    if (!_image->Material) _image->Material = base::Make<engine::Material>();
    _image->Material->SetNumber(cutoff, _invert ? 1 - Value() : Value());
}
