#pragma once

#include "game/data/util/ITimeController.h"
#include "standin/Store.h"

namespace StandIn {

struct KnownTime {
    base::DateTime Latest;
    base::DateTime BackSince; ///< what the machine's clock said when it had gone back; none while it hasn't
    base::TimeSpan Lead;      ///< how far Latest was ahead of that clock
    base::TimeSpan GoneBack;  ///< the sum of all jumps back
    base::TimeSpan SinceBoot; ///< how long the machine was switched on. Nobody can set that
    RECORD(KnownTime)
};

/// What time it is for all villages, seasons and contests, and so for their clients. It only moves forward: where the
/// clock of this machine has gone back, it goes on from the latest time that the servers know. So nothing that has
/// begun, was counted or was paid is taken back by a clock that is wrong for a login. While the servers don't run, it
/// goes on as well: by what the machine has counted, and by its clock, if that has been behind before.
///
/// The clock may as well have been wrong before. If it is still back a day later, it is believed, as soon as no client
/// is here who goes by the other time. Nothing else decides that the time has gone back.
class HostTime final : public base::Object, public ITimeController {
public:
    explicit HostTime(base::Ref<Store> store);

    base::DateTime UtcNow() const override;
    /// How far it is ahead of the machine's clock, by which other programs go: mostly not at all.
    base::TimeSpan Lead() const;
    /// By how much it has gone back so far. The difference tells what a date of an earlier moment has to move.
    base::TimeSpan GoneBack() const { return m_now.GoneBack; }
    /// Remembers what time it is. Called about once a second. True if the time has gone back.
    bool Note(bool isAnybodyHere);

private:
    Records<KnownTime> m_records;
    KnownTime m_now;          // as of the last Note
    base::DateTime m_written; // the Latest that the store has
};

}
