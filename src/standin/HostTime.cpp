#include "standin/HostTime.h"

#include "base/Clock.h"
#include "base/Describe.h"

#include <fstream>

namespace StandIn {

using base::DateTime;
using base::TimeSpan;

DESCRIBE(KnownTime, Latest, BackSince, Lead, Start, Counted)

static const base::Clock& Clock() { return base::Clock::Device(); }

/// Each time that the machine is switched on has another name.
static std::string NameOfStart() {
    std::string name = "unknown";
    std::ifstream file("/proc/sys/kernel/random/boot_id");
    std::getline(file, name);
    return name;
}

HostTime::HostTime(base::Ref<Store> store)
    : m_records(std::move(store), "time"), m_kept(m_records.Find(1).value_or(KnownTime())), m_start(NameOfStart()),
      m_latest(m_kept.Latest), m_noted(Clock().Elapsed()) {
    if (m_kept.Start == m_start) m_latest = m_latest + std::max(TimeSpan(), m_noted - m_kept.Counted);
    if (Lead() > TimeSpan()) m_latest = std::max(m_latest, Clock().UtcNow() + m_kept.Lead);
    Note(false);
}

DateTime HostTime::UtcNow() const { return Clock().UtcNow() + Lead(); }

TimeSpan HostTime::Lead() const {
    constexpr std::chrono::minutes Usual{1}; // machines put their clocks right by less
    const TimeSpan lead = m_latest + (Clock().Elapsed() - m_noted) - Clock().UtcNow();
    return lead > Usual ? lead : TimeSpan();
}

void HostTime::Note(bool isAnybodyHere) {
    const DateTime device = Clock().UtcNow();
    KnownTime now{.Latest = device};
    if (const TimeSpan lead = Lead(); lead > TimeSpan()) {
        const DateTime since = m_kept.BackSince == DateTime() ? device : std::min(m_kept.BackSince, device);
        const bool isBelieved = !isAnybodyHere && device >= since.AddDays(1);
        if (!isBelieved) now = {.Latest = device + lead, .BackSince = since, .Lead = lead};
    }
    m_latest = now.Latest;
    m_noted = now.Counted = Clock().Elapsed();
    now.Start = m_start;
    if (now.BackSince == m_kept.BackSince && std::abs((now.Latest - m_kept.Latest).TotalMinutes()) < 1) return;
    m_kept = now;
    m_records.Put(1, now);
}

}
