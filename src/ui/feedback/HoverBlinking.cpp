#include "ui/feedback/HoverBlinking.h"

#include "base/Describe.h"
#include "engine/routine/Time.h"
#include "ui/manager/UIManager.h"
#include "ui/touch/Control.h"

namespace ZR_Client::UI::Common {

DESCRIBE(BlinkingColorBase, Base<engine::Component>)
DESCRIBE(BlinkingColorCustom, Base<BlinkingColorBase>, m_blinkingColorFrom, m_blinkingColorTo)
DESCRIBE(BlinkingColorShared, Base<BlinkingColorBase>)
DESCRIBE(HoverBlinking, Base<UIBehaviourBase>, m_curve, m_colorProvider)
DESCRIBE(HoverBlinkingImage, Base<HoverBlinking>, m_image)
DESCRIBE(HoverBlinkingText, Base<HoverBlinking>, m_text)

engine::Color BlinkingColorShared::GetBlinkingColorFrom() const {
    return UIManager::Instance().ColorSettings().GetBlinkingColorFrom();
}
engine::Color BlinkingColorShared::GetBlinkingColorTo() const {
    return UIManager::Instance().ColorSettings().GetBlinkingColorTo();
}

void HoverBlinking::OnInit() {
    m_subscriptions.Add(Control()->EventHoverIn, Method<&HoverBlinking::HoverChanged>(this));
    m_subscriptions.Add(Control()->EventHoverOut, Method<&HoverBlinking::HoverChanged>(this));
    m_color = Target();
    HoverChanged();
}

/// Ignores fingers that hold another control.
void HoverBlinking::HoverChanged() {
    const auto& captured = Control()->Touch.CapturedControl;
    if (captured && captured != Control()) return;
    if (Control()->Hover())
        m_color = Target();
    else
        Target() = m_color;
    m_time = Control()->Hover() ? 0 : -1;
}

void HoverBlinking::Tick() {
    if (m_time < 0) return;
    const engine::Color from = m_colorProvider->GetBlinkingColorFrom(), to = m_colorProvider->GetBlinkingColorTo();
    const float fraction = Mathf::Clamp01(m_curve.At(m_time));
    Target() = {std::lerp(from.Red, to.Red, fraction), std::lerp(from.Green, to.Green, fraction),
                std::lerp(from.Blue, to.Blue, fraction), std::lerp(from.Opacity, to.Opacity, fraction)};
    m_time += engine::Time::RealFrameTime();
    if (m_time >= m_curve.Last().Time) m_time = 0;
}

}
