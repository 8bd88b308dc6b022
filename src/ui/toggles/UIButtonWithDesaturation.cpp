/*
 * Turns a button and its graphics grey or back in one call. SetButtonState needs the materials
 * from CreateMaterials, so it calls that itself; later calls return at once.
 */
#include "ui/toggles/UIButtonWithDesaturation.h"

#include "base/Describe.h"
#include "engine/template/Instantiate.h"
#include "ui/touch/Locks.h"

namespace ZR_Client::UI::Common {

DESCRIBE(UIButtonWithDesaturation, Base<engine::Component>, m_control, m_button, m_renderers, m_graphics)

void UIButtonWithDesaturation::CreateMaterials() {
    if (std::exchange(_materialsCreated, true)) return;
    // Each widget gets its own material, so greying it doesn't affect others that shared the old
    // one, and SetButtonState can rely on a material being there.
    for (const auto& widget : m_graphics)
        widget->Material = widget->Material ? engine::CopyAsset(widget->Material) : base::Make<engine::Material>();
}

void UIButtonWithDesaturation::SetButtonState(bool isEnabled) {
    CreateMaterials(); // not done yet if the object was never active
    if (m_control) SetTouchable(*m_control, GetObject(), isEnabled);
    if (m_button) m_button->SetInteractable(isEnabled);
    const float desaturation = isEnabled ? 0 : 1;
    for (const auto& renderer : m_renderers) renderer->Block().SetNumber("_Desaturation", desaturation);
    for (const auto& widget : m_graphics) widget->Material->SetNumber("_Desaturation", desaturation);
}

}
