#pragma once

#include "game/data/util/ITimeController.h"
#include "standin/Store.h"

namespace StandIn {

struct KnownTime {
    base::DateTime Latest;
    base::DateTime BackSince; ///< what the machine's clock said when it had gone back; none while it hasn't
    base::TimeSpan Lead;      ///< how far Latest was ahead of that clock
    // What the machine has counted by then, since it was switched on. Nobody can set that.
    std::string Start;
    base::TimeSpan Counted;
    RECORD(KnownTime)
};

/// What time it is for all villages, seasons and contests, and so for their clients. It only moves forward: where the
/// clock of this machine has gone back, it goes on from the latest time that the servers know. So nothing that has
/// begun, was counted or was paid is taken back by a clock that is wrong for a login. While the servers don't run, it
/// goes on as well: by what the machine has counted, and by its clock, if that has been behind before.
///
/// The clock may as well have been wrong before. If it is still back a day later, it is believed, as soon as no client
/// is here who goes by the other time.
class HostTime final : public base::Object, public ITimeController {
public:
    explicit HostTime(base::Ref<Store> store);

    base::DateTime UtcNow() const override;
    /// How far it is ahead of the machine's clock, by which other programs go: mostly not at all.
    base::TimeSpan Lead() const;
    /// Keeps in mind how late it is. Once a second or so.
    void Note(bool isAnybodyHere);

private:
    Records<KnownTime> m_records;
    KnownTime m_kept; // as it was last written
    const std::string m_start;
    base::DateTime m_latest; // when it was last noted
    base::TimeSpan m_noted;  // the same in the seconds that nobody can set
};

}
