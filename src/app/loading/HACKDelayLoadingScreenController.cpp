#include "app/loading/HACKDelayLoadingScreenController.h"

#include "engine/routine/Time.h"

void HACKDelayLoadingScreenController::AddDelayLoadingScreen(BX::Core::Handler<> action) {
    m_finishTime = std::min(m_finishTime, engine::Time::Game() + m_maxDelayTime);
    m_minDeltaTime = Never;
    m_skipFirstFrame = true;
    m_actions.Add(std::move(action));
}

/// A frame that is much shorter than the average indicates that the slow frames after a load are over.
void HACKDelayLoadingScreenController::Tick() {
    constexpr float ShortFrame = 0.2f;
    if (!Enable() || std::exchange(m_skipFirstFrame, false)) return;
    const float frame = engine::Time::FrameTime();
    m_minDeltaTime = std::min(m_minDeltaTime, frame);
    m_allTime += frame;
    m_frameCount++;
    const float average = m_allTime / float(m_frameCount);
    if (engine::Time::Game() < m_finishTime && m_minDeltaTime > average * ShortFrame) return;
    m_finishTime = Never;
    for (const auto& action : std::exchange(m_actions, {})) action.SafeInvoke();
}
