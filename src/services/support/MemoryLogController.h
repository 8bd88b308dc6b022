#pragma once

#include "base/DateTime.h"
#include "base/Timer.h"
#include "core/threading/DdMonitor.h"
#include "logging/MemoryLogger.h"

/// Keeps what the game logs, and sends it to the support service at regular intervals, for some time or until it is
/// stopped. What couldn't be sent goes with the next lot.
class MemoryLogController : public base::Object {
public:
    /// What is sent makes lines of its own.
    static constexpr base::TimeSpan ShortestInterval = std::chrono::seconds(5);

    /// Begins to collect. Throws InvalidOperationException the second time.
    void Init();
    void DeInit();
    /// In seconds; a time of 0 has no end. After an end nothing more is sent.
    void Start(float logInterval, int32_t logTime);
    /// Each frame: the log tells when the last one was.
    void Tick();

private:
    static constexpr std::chrono::milliseconds InternalTickDelta{100};
    void InternalTick();
    void SendLog();
    void StopListening();

    BX::Core::DdMonitor m_locker{"MemoryLogController"};
    base::TimeSpan m_logInterval = ShortestInterval, m_logTime;
    base::DateTime m_startTime, m_nextLogTime;
    base::Ref<BX::Core::MemoryLogger> m_logger; // while it listens
    std::atomic<bool> m_isLogSending = false;
    std::atomic<int64_t> m_lastEngineTick = 0;
    bool m_inited = false;
    std::optional<base::Timer> m_tickTimer;
};
