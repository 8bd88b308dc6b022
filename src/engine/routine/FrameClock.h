#pragma once

#include "base/DateTime.h"
#include "core/utils/Singleton.h"

namespace engine {

/// Advances the clocks of Time from frame to frame. It counts in whole ticks, so that ten steps of 0.02 s are exactly
/// 0.2 s.
class FrameClock {
public:
    FrameClock();
    FrameClock(const FrameClock&) = delete;
    static FrameClock& Current() { return *BX::Core::SingletonManual<FrameClock>::Instance(); }

    /// Starts a new frame, `realTime` after the previous one.
    void Advance(base::TimeSpan realTime);
    /// Returns true once for each fixed step that is due in this frame.
    bool ConsumeFixedStep() noexcept;
    void MarkSceneLoad() noexcept { m_sceneLoad = m_game; }

private:
    friend struct Time;
    const base::TimeSpan m_start; // on the device's clock
    int32_t m_frame = 0;
    double m_scale = 1;
    base::TimeSpan m_realFrame, m_gameFrame; // since the previous frame
    base::TimeSpan m_game;
    base::TimeSpan m_sceneLoad;
    base::TimeSpan m_fixedTime; // the game time up to which fixed steps have run
    BX::Core::Registered<FrameClock> m_registered{*this};
};

}
