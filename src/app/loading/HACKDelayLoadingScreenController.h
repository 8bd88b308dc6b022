#pragma once

#include "core/collections/BXList.h"
#include "core/events/Handler.h"

#include <limits>

/// Delays callbacks until the slow first frames after a load are over. The owner must call Tick.
class HACKDelayLoadingScreenController {
public:
    /// `maxDelayTime` is the maximum delay in seconds of game time.
    explicit HACKDelayLoadingScreenController(double maxDelayTime = 1) : m_maxDelayTime(maxDelayTime) {}

    void Init() { *this = HACKDelayLoadingScreenController(m_maxDelayTime); }
    void DeInit() { Init(); }
    void Tick();
    /// Adds a callback.
    void AddDelayLoadingScreen(BX::Core::Handler<> action);
    /// True if callbacks are waiting.
    bool Enable() const noexcept { return !m_actions.empty(); }

private:
    static constexpr float Never = std::numeric_limits<float>::infinity();

    double m_maxDelayTime;
    BXList<BX::Core::Handler<>> m_actions;
    double m_finishTime = Never;  // when the callbacks are called at the latest
    float m_minDeltaTime = Never; // the shortest frame since the last callback was added
    float m_allTime = 0;          // the total time of all frames in which callbacks were waiting
    int32_t m_frameCount = 0;
    bool m_skipFirstFrame = false;
};
