#pragma once

#include "game/data/util/ITimeController.h"
#include "servers/Store.h"

namespace GameServers {

/// The state of HostTime, as it is stored.
struct KnownTime {
    base::DateTime Latest;
    base::DateTime BackSince; ///< when the machine's clock went back, according to that clock; empty if it isn't behind
    base::TimeSpan Lead;      ///< how far Latest was ahead of the machine's clock
    base::TimeSpan GoneBack;  ///< the total time by which the servers' time has gone back
    base::TimeSpan SinceBoot; ///< the machine's uptime, which nobody can set
    std::string BootId;       ///< the boot since which SinceBoot counts; empty in older files
    RECORD(KnownTime)
};

/// The time for all villages, seasons and challenges, and so for their clients. If the machine's clock goes back, this
/// one continues from the latest time that the servers know. So a clock that is briefly wrong doesn't undo anything
/// that has begun, was counted or was paid. Time also passes while the servers are off, even if the machine's clock is
/// behind.
///
/// The time before the clock went back may have been the wrong one, though. If the machine's clock is still behind a
/// day later, it is accepted as soon as no player is in their village. This is the only case in which the servers' time
/// goes back by more than a minute.
class HostTime final : public base::Object, public ITimeController {
public:
    explicit HostTime(base::Ref<Store> store);

    base::DateTime UtcNow() const override;
    /// How far this time is ahead of the machine's clock, which other programs use. Usually 0.
    base::TimeSpan Lead() const;
    /// The total time by which the servers' time has gone back so far. If this has grown since a date was stored, the
    /// date has to move back by the difference.
    base::TimeSpan TotalClockSetback() const { return m_state.GoneBack; }
    /// Updates and saves the time. Called about once a second. Returns true if the time has gone back.
    bool Update(bool isAnybodyHere);

private:
    Records<KnownTime> m_records;
    KnownTime m_state;           // as of the last update
    base::DateTime m_storedTime; // the value of Latest in the store
};

}
