#include "ui/feedback/WindowMotion.h"

#include "base/Describe.h"
#include "engine/routine/Time.h"
#include "ui/panels/Panel.h"

namespace ZR_Client::UI::Common {

DESCRIBE(WindowMotion, Base<UIBehaviourBase>, m_group, m_window, m_openingTime, m_closingTime, m_smallest)

void WindowMotion::OnInit() { FollowPanel(); }

void WindowMotion::Begin(bool isOpening) {
    m_isOpening = isOpening;
    m_time = 0;
    SetInProggres(true);
    Show(isOpening ? 0 : 1);
}

/// It comes quickly and slows down, and goes the other way round.
void WindowMotion::Tick() {
    if (!InProggres()) return;
    m_time += engine::Time::RealFrameTime();
    const float left = std::max(1 - m_time / (m_isOpening ? m_openingTime : m_closingTime), 0.0f);
    Show(m_isOpening ? 1 - left * left * left : 1 - (1 - left) * (1 - left) * (1 - left));
    if (left == 0) SetInProggres(false);
}

void WindowMotion::Show(float share) {
    m_group->Opacity = share;
    const float size = std::lerp(m_smallest, 1.0f, share);
    m_window->SetLocalScale({size, size, 1});
}

}
