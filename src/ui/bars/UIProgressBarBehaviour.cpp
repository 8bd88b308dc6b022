#include "ui/bars/UIProgressBarBehaviour.h"

#include "base/Describe.h"
#include "core/diagnostics/Guards.h"

namespace BX::Core::Engine::UILegacy {

DESCRIBE(UIProgressBarBehaviour, Base<UIBehaviourBase>, m_progressBar, m_minAlphaValue, m_maxAlphaValue)

void UIProgressBarBehaviour::Init(UILegacy::Panel& owner) {
    UIBehaviourBase::Init(owner);
    Apply(0);
}

void UIProgressBarBehaviour::SetValue(float share) {
    const float value = m_minAlphaValue + (m_maxAlphaValue - m_minAlphaValue) * Mathf::Clamp01(share);
    if (value != m_value) Apply(value);
}

void UIProgressBarBehaviour::Apply(float value) {
    m_value = value;
    UpdateProgress();
    EventValueChanged.SafeInvoke(value);
}

void UIProgressBarBehaviour::UpdateProgress() {
    static const engine::PropertyBlock::Key cutoff("_Cutoff");
    engine::PropertyBlock block = Renderer().Block();
    block.SetNumber(cutoff, Value());
    Renderer().SetBlock(std::move(block));
}

engine::SpriteRenderer& UIProgressBarBehaviour::Renderer() {
    if (!m_renderer) m_renderer = m_progressBar ? m_progressBar : GetObject().Get<engine::SpriteRenderer>();
    ReferenceTypeGuard::ShouldNotBeNull(m_renderer.Get(), "m_renderer");
    return *m_renderer;
}

}
