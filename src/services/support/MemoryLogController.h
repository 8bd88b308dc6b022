#pragma once

#include "base/DateTime.h"
#include "base/Timer.h"
#include "core/threading/DdMonitor.h"
#include "logging/MemoryLogger.h"

/// Buffers the game's log in memory and sends it to the support service at regular intervals, for a limited time or
/// until it is stopped. If sending fails, the text is sent with the next batch.
class MemoryLogController : public base::Object {
public:
    /// Limits the interval, because sending the log adds lines to it as well.
    static constexpr base::TimeSpan MinInterval = std::chrono::seconds(5);

    /// Starts collecting messages. Throws InvalidOperationException if called twice.
    void Init();
    void DeInit();
    /// Both are in seconds. Sending ends after `logTime`; 0 means no limit.
    void Start(float logInterval, int32_t logTime);
    /// Called every frame: the log contains the time of the last frame.
    void Tick();

private:
    static constexpr std::chrono::milliseconds InternalTickDelta{100};
    void InternalTick();
    void SendLog();
    void StopListening();

    BX::Core::DdMonitor m_locker{"MemoryLogController"};
    base::TimeSpan m_logInterval = MinInterval, m_logTime;
    base::DateTime m_startTime, m_nextLogTime;
    base::Ref<BX::Core::MemoryLogger> m_logger; // null after it has stopped
    std::atomic<bool> m_isLogSending = false;
    std::atomic<int64_t> m_lastEngineTick = 0;
    bool m_inited = false;
    std::optional<base::Timer> m_tickTimer;
};
