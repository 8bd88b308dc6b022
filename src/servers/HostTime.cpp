#include "servers/HostTime.h"

#include "base/Clock.h"
#include "base/Describe.h"

#include <fstream>

namespace GameServers {

using base::DateTime;
using base::TimeSpan;

DESCRIBE(KnownTime, Latest, BackSince, Lead, GoneBack, SinceBoot, BootId)

static const base::Clock& Clock() { return base::Clock::Device(); }

/// A random ID that the kernel creates at each boot. So no other machine has it either.
static std::string ReadBootId() {
    std::string id;
    std::ifstream("/proc/sys/kernel/random/boot_id") >> id;
    return id;
}

/// Includes the time that has passed while the servers were off. Within the same boot, Lead knows it from the uptime.
/// After another boot or on another machine, it is known only from the machine's clock, which may still be behind.
HostTime::HostTime(base::Ref<Store> store)
    : m_records(std::move(store), "time"), m_state(m_records.Find(1).value_or(KnownTime())) {
    if (std::string bootId = ReadBootId(); m_state.BootId != bootId) {
        m_state.BootId = std::move(bootId);
        m_state.SinceBoot = Clock().SinceBoot();
        if (Lead() > TimeSpan()) m_state.Latest = std::max(m_state.Latest, Clock().UtcNow() + m_state.Lead);
    }
    Update(/*isAnybodyHere*/ false);
}

DateTime HostTime::UtcNow() const { return Clock().UtcNow() + Lead(); }

TimeSpan HostTime::Lead() const {
    constexpr std::chrono::minutes MaxCorrection{1}; // smaller jumps are normal clock corrections
    const TimeSpan lead = m_state.Latest - Clock().UtcNow() + (Clock().SinceBoot() - m_state.SinceBoot);
    return lead > MaxCorrection ? lead : TimeSpan();
}

bool HostTime::Update(bool isAnybodyHere) {
    const DateTime device = Clock().UtcNow();
    const TimeSpan lead = Lead();
    const DateTime backSince = m_state.BackSince == DateTime() ? device : std::min(m_state.BackSince, device);
    const bool isAhead = lead > TimeSpan(), acceptsClock = isAhead && !isAnybodyHere && device >= backSince.AddDays(1);
    KnownTime now{
        .Latest = device, .GoneBack = m_state.GoneBack, .SinceBoot = Clock().SinceBoot(), .BootId = m_state.BootId};
    if (acceptsClock) {
        now.GoneBack = now.GoneBack + lead;
    } else if (isAhead) {
        now.Latest = device + lead;
        now.BackSince = backSince;
        now.Lead = lead;
    }
    const bool needsSaving =
        now.BackSince != m_state.BackSince || std::abs((now.Latest - m_storedTime).TotalMinutes()) >= 1;
    m_state = now;
    if (needsSaving) {
        m_storedTime = now.Latest;
        m_records.Put(1, now);
    }
    return acceptsClock;
}

}
