/*
 * Turns a held touch into a progress value. The control's down event starts a drag, release and
 * hover-out end it, and each tick in between maps the touch position to a fraction of the bar.
 */
#include "ui/bars/UISliderBehaviour.h"

#include "base/Describe.h"

namespace BX::Core::Engine::UILegacy {

DESCRIBE(UISliderBehaviour, Base<UIProgressBarBehaviour>, m_scrollAxes)

void UISliderBehaviour::OnInit() {
    UIProgressBarBehaviour::OnInit();
    m_subscriptions.Add(Control()->EventDown, Method<&UISliderBehaviour::OnEventDown>(this));
    m_subscriptions.Add(Control()->EventRelease, Method<&UISliderBehaviour::OnEventRelease>(this));
    m_subscriptions.Add(Control()->EventHoverOut, Method<&UISliderBehaviour::OnEventHoverOut>(this));
}

void UISliderBehaviour::OnDeInit() { m_dragEnabled = false; }

void UISliderBehaviour::Tick() {
    if (m_dragEnabled) Drag();
}

void UISliderBehaviour::Drag() {
    const engine::Bounds bar = Renderer().Box();
    const Vector3f touch = Control()->Touch.WorldPosition, size = bar.Size();
    // A bar from Y = 2 to Y = 6 touched at Y = 5 gives (6 - 5) / 4 = 0.25. The size check avoids a
    // division by zero.
    if (m_scrollAxes == Axes::YAxis && size.Y > 0) SetValue((bar.Max().Y - touch.Y) / size.Y);
    if (m_scrollAxes == Axes::XAxis && size.X > 0) SetValue((touch.X - bar.Min().X) / size.X);
}

}
