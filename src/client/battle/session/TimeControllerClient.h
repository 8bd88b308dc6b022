#pragma once

#include "base/Clock.h"
#include "engine/routine/Time.h"
#include "game/data/util/ITimeController.h"

/// The clock of the battle host, as it was when we asked him. It goes on with the real time of this device.
class TimeControllerClient final : public ITimeController {
public:
    /// How far the host's clock is ahead of ours.
    explicit TimeControllerClient(float offsetSeconds)
        : m_startTime(base::Clock::Device().UtcNow().AddSeconds(offsetSeconds - RealTime())) {}
    /// The time of the last tick.
    base::DateTime UtcNow() const override { return m_utcNow; }
    void Tick() { m_utcNow = m_startTime.AddSeconds(RealTime()); }

private:
    static double RealTime() { return engine::Time::SinceStart(); }

    const base::DateTime m_startTime;
    base::DateTime m_utcNow = m_startTime.AddSeconds(RealTime());
    BX::Core::Registered<ITimeController> m_registered{*this};
};
