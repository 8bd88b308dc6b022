/*
 * Draws the value as the "_Cutoff" of an image's material or of a sprite's property block.
 */
#include "ui/bars/UIProgressBarBehaviour.h"

#include "base/Describe.h"
#include "core/diagnostics/Guards.h"

namespace BX::Core::Engine::UILegacy {

DESCRIBE(UIProgressBarBehaviour, Base<UIProgressBarBase>, m_progressBar, m_image)

void UIProgressBarBehaviour::UpdateProgress() {
    // Returns before Renderer(), so a bar with an image needs no sprite.
    if (m_image) return SetCutoff(*m_image, Value());
    static const engine::PropertyBlock::Key cutoff("_Cutoff");
    Renderer().Block().SetNumber(cutoff, Value());
}

engine::SpriteRenderer& UIProgressBarBehaviour::Renderer() {
    // Looked up on first use, then kept.
    if (!m_renderer) m_renderer = m_progressBar ? m_progressBar : GetObject().Get<engine::SpriteRenderer>();
    ReferenceTypeGuard::ShouldNotBeNull(m_renderer.Get(), "m_renderer");
    return *m_renderer;
}

}
