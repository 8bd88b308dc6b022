/*
 * Links a thumb, the mouse wheel and an optional scrollable area to one value. Changes from the
 * area arrive through ScrollValueChanged, others are passed to it by UpdateProgress.
 */
#include "ui/bars/UIScrollBarBehaviour.h"

#include "base/Describe.h"
#include "engine/input/Input.h"

namespace BX::Core::Engine::UILegacy {

DESCRIBE(UIScrollBarBehaviour, Base<UISliderBehaviour>, m_thumb, m_scrollableArea, m_wheelScrolling, m_speedDemension,
         m_wheelScrollingSpeed)

void UIScrollBarBehaviour::OnInit() {
    UISliderBehaviour::OnInit();
    if (m_scrollableArea)
        m_subscriptions.Add(m_scrollableArea->EventValueChanged,
                            Method<&UIScrollBarBehaviour::ScrollValueChanged>(this));
}

void UIScrollBarBehaviour::ScrollValueChanged() {
    // While this is set, UpdateProgress moves the thumb but doesn't send the value back to the
    // area that it came from.
    m_progressScrollEvent = true;
    SetValue(m_scrollableArea->Value());
    m_progressScrollEvent = false;
}

void UIScrollBarBehaviour::UpdateProgress() {
    const Vector3f track = Renderer().Box().Size();
    Vector3f position = m_thumb->GetObject().LocalPosition();
    if (m_scrollAxes == Axes::YAxis)
        position.Y = (0.5f - Value()) * track.Y / Renderer().GetObject().Scale().Y;
    else
        position.X = (Value() - 0.5f) * track.X; // horizontal bars must have the scale 1
    m_thumb->GetObject().SetLocalPosition(position);
    if (m_scrollableArea && !m_progressScrollEvent) m_scrollableArea->SetValue(Value());
}

void UIScrollBarBehaviour::Tick() {
    UISliderBehaviour::Tick();
    if (!m_wheelScrolling) return;
    float distance = engine::Input::Current().Axis("Mouse ScrollWheel") * m_wheelScrollingSpeed;
    if (m_speedDemension == SpeedDemension::InUnit) {
        const float length = m_scrollableArea ? m_scrollableArea->ContentLength() : 0;
        // A distance of 50 in content 200 long is 0.25 of the range.
        distance = length == 0 ? 0 : distance / length;
    }
    if (distance != 0) SetValue(m_scrollAxes == Axes::YAxis ? Value() - distance : Value() + distance);
}

}
