#pragma once

#include "core/collections/BXList.h"
#include "core/events/Handler.h"

#include <limits>

/// Keeps callbacks until the first frames after a load are over, which take long. Its owner ticks it.
class HACKDelayLoadingScreenController {
public:
    /// Seconds of the game after which it doesn't wait any longer.
    explicit HACKDelayLoadingScreenController(double maxDelayTime = 1) : m_maxDelayTime(maxDelayTime) {}

    void Init() { *this = HACKDelayLoadingScreenController(m_maxDelayTime); }
    void DeInit() { Init(); }
    void Tick();
    void AddDelayLoadingScreen(BX::Core::Handler<> action);
    /// Whether somebody waits.
    bool Enable() const noexcept { return !m_actions.empty(); }

private:
    static constexpr float Never = std::numeric_limits<float>::infinity();

    double m_maxDelayTime;
    BXList<BX::Core::Handler<>> m_actions;
    double m_finishTime = Never;  // when they are called, however long frames take
    float m_minDeltaTime = Never; // of the frames since the last one was added
    float m_allTime = 0;          // of all frames so far
    int32_t m_frameCount = 0;
    bool m_skipFirstFrame = false;
};
