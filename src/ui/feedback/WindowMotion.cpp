#include "ui/feedback/WindowMotion.h"

#include "base/Describe.h"
#include "engine/routine/Time.h"
#include "engine/ui/Rectangle.h"
#include "ui/panels/Panel.h"

namespace ZR_Client::UI::Common {

DESCRIBE(WindowMotion, Base<UIBehaviourBase>, m_group, m_window, m_openingTime, m_closingTime, m_smallest)

void WindowMotion::OnInit() { SubscribeToPanel(); }

void WindowMotion::Begin(bool isOpening) {
    m_isOpening = isOpening;
    m_time = 0;
    SetInProggres(true);
    Show(isOpening ? 0 : 1);
}

/// Decelerates while opening and accelerates while closing.
void WindowMotion::Tick() {
    if (!InProggres()) return FitToDisplay(); // the display may have been rotated
    m_time += engine::Time::RealFrameTime();
    const float remaining = std::max(1 - m_time / (m_isOpening ? m_openingTime : m_closingTime), 0.0f);
    Show(m_isOpening ? 1 - remaining * remaining * remaining : 1 - (1 - remaining) * (1 - remaining) * (1 - remaining));
    if (remaining == 0) SetInProggres(false);
}

void WindowMotion::Show(float fraction) {
    m_group->Opacity = fraction;
    m_size = std::lerp(m_smallest, 1.0f, fraction);
    FitToDisplay();
}

static float PortraitScale(Vector2f display, Vector2f window) {
    constexpr float Edge = 40, MaxScale = 1.7f;
    if (display.X >= display.Y || window.X <= 0 || window.Y <= 0) return 1;
    return std::clamp(std::min((display.X - Edge) / window.X, (display.Y - 4 * Edge) / window.Y), 1.0f, MaxScale);
}

void WindowMotion::FitToDisplay() {
    const float size = m_size * PortraitScale(m_group->GetObject().Get<engine::Rectangle>()->Size(),
                                              m_window->Get<engine::Rectangle>()->Size());
    if (m_window->LocalScale().X != size) m_window->SetLocalScale({size, size, 1});
}

}
