/*
 * Turns a fraction into a value, stores it, redraws the bar and informs listeners, in that order.
 */
#include "ui/bars/UIProgressBarBase.h"

#include "base/Describe.h"

namespace BX::Core::Engine::UILegacy {

DESCRIBE(UIProgressBarBase, Base<UIBehaviourBase>, m_minAlphaValue, m_maxAlphaValue)

void UIProgressBarBase::OnInit() { Apply(0); }

void UIProgressBarBase::SetValue(float fraction) {
    // From 0.9 to 0.1, a fraction of 0.25 gives 0.7.
    const float value = m_minAlphaValue + (m_maxAlphaValue - m_minAlphaValue) * Mathf::Clamp01(fraction);
    if (value != m_value) Apply(value);
}

void UIProgressBarBase::SetCutoff(engine::Image& image, float value) {
    static const engine::PropertyBlock::Key cutoff("_Cutoff");
    if (!image.Material) image.Material = base::Make<engine::Material>();
    image.Material->SetNumber(cutoff, value);
}

void UIProgressBarBase::Apply(float value) {
    // Stored first because UpdateProgress implementations read it through Value().
    m_value = value;
    UpdateProgress();
    EventValueChanged.SafeInvoke(value);
}

}
