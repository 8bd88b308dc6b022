#include "standin/HostTime.h"

#include "base/Clock.h"
#include "base/Describe.h"

#include <ctime>

namespace StandIn {

using base::DateTime;
using base::TimeSpan;

DESCRIBE(KnownTime, Latest, BackSince, Lead, GoneBack, SinceBoot)

static const base::Clock& Clock() { return base::Clock::Device(); }

TimeSpan HostTime::SystemTimeAsleep() {
    std::timespec all{}, awake{};
    clock_gettime(CLOCK_BOOTTIME, &all);
    clock_gettime(CLOCK_MONOTONIC, &awake);
    return std::chrono::seconds(all.tv_sec - awake.tv_sec);
}

/// If the machine was switched off meanwhile, SinceBoot has begun again, and even more time has passed than it says.
HostTime::HostTime(base::Ref<Store> store, TimeAsleep timeAsleep)
    : m_records(std::move(store), "time"), m_timeAsleep(timeAsleep), m_now(m_records.Find(1).value_or(KnownTime())) {
    const TimeSpan before = std::exchange(m_now.SinceBoot, SinceBoot());
    if (before > TimeSpan() && before < SinceBoot()) m_now.Latest = m_now.Latest + (SinceBoot() - before);
    if (Lead() > TimeSpan()) m_now.Latest = std::max(m_now.Latest, Clock().UtcNow() + m_now.Lead);
    Note(false);
}

/// The two clocks are read one after the other, so their difference is never quite the same. Time mustn't go back by
/// it.
TimeSpan HostTime::SinceBoot() const {
    if (const TimeSpan asleep = m_timeAsleep(); asleep - m_asleep > std::chrono::seconds(1)) m_asleep = asleep;
    return Clock().Elapsed() + m_asleep;
}
DateTime HostTime::UtcNow() const { return Clock().UtcNow() + Lead(); }

TimeSpan HostTime::Lead() const {
    constexpr std::chrono::minutes Usual{1}; // machines put their clocks right by less
    const TimeSpan lead = m_now.Latest - Clock().UtcNow() + (SinceBoot() - m_now.SinceBoot);
    return lead > Usual ? lead : TimeSpan();
}

bool HostTime::Note(bool isAnybodyHere) {
    const DateTime device = Clock().UtcNow();
    const TimeSpan lead = Lead();
    const DateTime since = m_now.BackSince == DateTime() ? device : std::min(m_now.BackSince, device);
    const bool isAhead = lead > TimeSpan(), isBelieved = isAhead && !isAnybodyHere && device >= since.AddDays(1);
    KnownTime now{.Latest = device, .GoneBack = m_now.GoneBack, .SinceBoot = SinceBoot()};
    if (isBelieved)
        now.GoneBack = now.GoneBack + lead;
    else if (isAhead)
        std::tie(now.Latest, now.BackSince, now.Lead) = std::tuple(device + lead, since, lead);
    const bool isOld = now.BackSince != m_now.BackSince || std::abs((now.Latest - m_written).TotalMinutes()) >= 1;
    m_now = now;
    if (isOld) {
        m_written = now.Latest;
        m_records.Put(1, now);
    }
    return isBelieved;
}

}
