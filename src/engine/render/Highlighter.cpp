/*
 * Sets or clears the outline on the renderers of its object. ConstantOn and ConstantOff keep the
 * wish in m_isOn, from which enabling restores the outline after disabling cleared it.
 */
#include "engine/render/Highlighter.h"

#include "base/Describe.h"
#include "engine/scene/SceneObject.h"

namespace engine {

DESCRIBE(Highlighter, Base<Component>, ConstantColor, SeeThrough)

void Highlighter::ConstantOn(Color color) {
    ConstantColor = color;
    m_isOn = true;
    Show(IsActiveAndEnabled());
}
void Highlighter::ConstantOff() {
    m_isOn = false;
    Show(false);
}

void Highlighter::OnEngineEnabled() { Show(m_isOn); }
void Highlighter::OnEngineDisabled() { Show(false); }

void Highlighter::Show(bool isShown) const {
    // Renderers get a copy of the colour, so later changes to ConstantColor need another Show.
    for (const base::Ref<Component>& component : GetObject().Components())
        if (auto* renderer = dynamic_cast<Renderer*>(component.Get()))
            renderer->Highlight = isShown ? std::optional(Renderer::Line{ConstantColor, SeeThrough}) : std::nullopt;
}

}
