/*
 * Collects log messages in a MemoryLogger and sends them in batches. Init subscribes to the
 * engine's log and starts a timer, Start sets the interval and the time limit, and each
 * InternalTick checks whether a batch is due. The timer's thread takes the text, but the request
 * is made on the main thread; m_locker guards the state they share, apart from the two atomics.
 */
#include "services/support/MemoryLogController.h"

#include "app/crashes/ZRCrashReporter.h"
#include "base/Clock.h"
#include "engine/routine/MainThread.h"
#include "services/support/HTTPUtils.h"

using BX::Core::Logger;
using BX::Core::MemoryLogger;
using engine::IEngineLog;

static base::DateTime Now() { return base::Clock::Device().UtcNow(); }

void MemoryLogController::Init() {
    const auto lock = m_locker.Lock();
    if (m_inited) throw base::InvalidOperationException("Already inited!");
    m_inited = true;
    m_logger = base::Make<MemoryLogger>();
    m_startTime = Now();
    // Sets the time of the last frame before the timer can report it.
    Tick();
    m_logger->Log(BX::Core::LogType::Info, "", ZRCrashReporter::Instance().CrashLog());
    IEngineLog::EventMessageReceived += OwningMethod<&MemoryLogger::LogEngineMessage>(m_logger);
    m_tickTimer.emplace([self = base::Weak(this)] {
        if (const auto controller = self.Lock()) controller->InternalTick();
    });
    m_tickTimer->Start(InternalTickDelta, InternalTickDelta);
}

void MemoryLogController::DeInit() {
    const auto lock = m_locker.Lock();
    if (!std::exchange(m_inited, false)) return;
    StopListening();
}

void MemoryLogController::StopListening() {
    m_tickTimer->Stop();
    // Null if the time limit has already ended the log and DeInit follows. Both callers hold
    // m_locker.
    if (!m_logger) return;
    IEngineLog::EventMessageReceived -= OwningMethod<&MemoryLogger::LogEngineMessage>(m_logger);
    m_logger = nullptr;
}

void MemoryLogController::Start(float logInterval, int32_t logTime) {
    const auto lock = m_locker.Lock();
    if (!m_inited) throw base::InvalidOperationException("Doesn't inited!");
    // An interval of 2 becomes 5 seconds, while 60 stays 60.
    m_logInterval = std::max(base::TimeSpan::FromSeconds(logInterval), MinInterval);
    m_logTime = base::TimeSpan::FromSeconds(logTime);
    m_startTime = Now();
    Tick();
}

// Atomic, so that a frame needn't wait for the lock.
void MemoryLogController::Tick() { m_lastEngineTick = Now().Ticks(); }

/// Runs in a separate thread, so that even while the game hangs, the log says when the last frame was. But the log is
/// only sent once the game continues.
void MemoryLogController::InternalTick() {
    const auto lock = m_locker.Lock();
    if (!m_logger) return;
    const base::DateTime now = Now();
    if (m_logTime > base::TimeSpan() && now - m_startTime > m_logTime) return StopListening();
    // The next time is counted from the start of a batch. If sending takes longer than the
    // interval, the next batch follows at the first tick after it.
    if (m_isLogSending || now < m_nextLogTime) return;
    m_nextLogTime = now + m_logInterval;
    Logger::LogWarning("Send memory log to server, last Engine tick was " +
                       base::DateTime(m_lastEngineTick, base::DateTimeKind::Utc).ToString());
    SendLog();
}

void MemoryLogController::SendLog() {
    std::string log = m_logger->ReadAndClear();
    if (log.empty()) return;
    m_isLogSending = true;
    // HTTPUtils may only be used on the main thread. The controller is kept alive until the flag
    // is cleared, and the logger is captured separately because m_logger may be null by then.
    engine::MainThread::Post([self = base::Ref(this), logger = m_logger, log = std::move(log)] {
        HTTPUtils::SendLogToServerAsync("Log", log, [self, logger, log](const std::exception_ptr& error, const auto&) {
            if (error) {
                Logger::LogError("Can't send memory log to server. Exception: " + base::ErrorText(error));
                logger->PutBack(log);
            }
            // Cleared after success and failure alike, or no further batch would be sent.
            self->m_isLogSending = false;
        });
    });
}
