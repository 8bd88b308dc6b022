#pragma once

#include "base/Clock.h"
#include "engine/routine/Time.h"
#include "game/data/util/ITimeController.h"

/// The clock of the village host, as of the last request. It continues with the real time of this device.
class TimeControllerClient final : public ITimeController {
public:
    /// `offsetSeconds` is how far the host's clock is ahead of this device's clock.
    explicit TimeControllerClient(double offsetSeconds) : m_startOnHost(ProgramStartTime().AddSeconds(offsetSeconds)) {}
    /// The time of the last tick.
    base::DateTime UtcNow() const override { return m_utcNow; }
    void Tick() { m_utcNow = m_startOnHost.AddSeconds(RealTime()); }

    /// True if the host's time has to be requested again: either the device was asleep, which stops RealTime, or the
    /// device's clock was changed, which also changes the time of a host on the same device.
    bool NeedsSync() const { return std::abs((ProgramStartTime() - m_programStartTime).TotalSeconds()) > 1; }

private:
    static double RealTime() { return engine::Time::SinceStart(); }
    /// The start of this program, on the device's current clock.
    static base::DateTime ProgramStartTime() { return base::Clock::Device().UtcNow().AddSeconds(-RealTime()); }

    const base::DateTime m_programStartTime = ProgramStartTime();
    const base::DateTime m_startOnHost; // the same moment, on the host's clock
    base::DateTime m_utcNow = m_startOnHost.AddSeconds(RealTime());
    BX::Core::Registered<ITimeController> m_registered{*this};
};
