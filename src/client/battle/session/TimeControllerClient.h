#pragma once

#include "base/Clock.h"
#include "engine/routine/Time.h"
#include "game/data/util/ITimeController.h"

/// The clock of the village host, as it was when we asked him. It goes on with the real time of this device.
class TimeControllerClient final : public ITimeController {
public:
    /// How far the host's clock is ahead of ours.
    explicit TimeControllerClient(float offsetSeconds) : m_startTime(DevicesStart().AddSeconds(offsetSeconds)) {}
    /// The time of the last tick.
    base::DateTime UtcNow() const override { return m_utcNow; }
    void Tick() { m_utcNow = m_startTime.AddSeconds(RealTime()); }

    /// The device was asleep, and what we count stood still meanwhile, or somebody has set its clock, which may be the
    /// host's as well. He has to be asked again.
    bool IsDoubtful() const { return std::abs((DevicesStart() - m_devicesStart).TotalSeconds()) > 1; }

private:
    static double RealTime() { return engine::Time::SinceStart(); }
    /// When this program began, as the device's clock has it now.
    static base::DateTime DevicesStart() { return base::Clock::Device().UtcNow().AddSeconds(-RealTime()); }

    const base::DateTime m_devicesStart = DevicesStart();
    const base::DateTime m_startTime;
    base::DateTime m_utcNow = m_startTime.AddSeconds(RealTime());
    BX::Core::Registered<ITimeController> m_registered{*this};
};
