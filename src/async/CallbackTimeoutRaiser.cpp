/*
 * Watches one thread from a timer callback and interrupts it when its latest heartbeat gets too
 * old. The watched thread only publishes heartbeats; Watch either looks for a timeout or, after an
 * interrupt, for a response. Each check starts the timer for the next one, so a dead thread or a
 * thrown error ends the watching.
 */
#include "async/CallbackTimeoutRaiser.h"

#include "base/Clock.h"
#include "base/Errors.h"
#include "base/Format.h"

namespace Duskel::Async {

namespace {
constexpr base::TimeSpan CheckInterval = std::chrono::milliseconds(250);
constexpr base::TimeSpan ResponseTime = std::chrono::seconds(5);

std::string Describe(const base::Thread& thread) {
    const bool isNamed = thread.Name().find_first_not_of(' ') != std::string::npos;
    return base::Format(isNamed ? "#{0} '{1}'" : "#{0}", thread.ManagedThreadId(), thread.Name());
}
}

CallbackTimeoutRaiser::CallbackTimeoutRaiser(base::Ref<base::Thread> thread)
    : m_thread(std::move(thread)), m_timer([this] { Watch(); }) {
    m_timer.Start(CheckInterval);
}

void CallbackTimeoutRaiser::Update(int32_t timeoutInterval) noexcept {
    // A plain load and store are enough because only the watched thread writes. The number makes a
    // repeated timeout a new heartbeat: {4, 1000} becomes {5, 1000}.
    const Heartbeat last = m_heartbeat.load(std::memory_order_relaxed);
    if (timeoutInterval == -1 && last.TimeoutInterval == -1) return;
    m_heartbeat.store({last.Number + 1, timeoutInterval}, std::memory_order_release);
}

void CallbackTimeoutRaiser::Watch() {
    if (!m_thread->IsAlive()) return;
    if (const auto stateAtTimeout = std::exchange(m_stateAtTimeout, std::nullopt))
        CheckResponse(*stateAtTimeout);
    else
        CheckHeartbeat();
}

void CallbackTimeoutRaiser::CheckHeartbeat() {
    const base::TimeSpan now = base::Clock::Device().Elapsed();
    const Heartbeat heartbeat = m_heartbeat.load(std::memory_order_acquire);
    // The timeout starts at the next check, unless that finds another heartbeat. So the watched thread never has to
    // read the clock.
    if (std::exchange(m_lastHeartbeat, heartbeat) != heartbeat) m_idleSince = now + CheckInterval;
    // With a timeout of 1000 first seen at 0 ms, m_idleSince is 250 ms and 1250 ms are left. Later
    // checks are requested at most 250 ms apart, and one at 1250 ms finds nothing left.
    const base::TimeSpan left = heartbeat.TimeoutInterval < 0
                                    ? CheckInterval
                                    : m_idleSince + std::chrono::milliseconds(heartbeat.TimeoutInterval) - now;
    if (left > base::TimeSpan::Zero) {
        m_timer.Start(std::min(left, CheckInterval));
        return;
    }
    m_stateAtTimeout = m_thread->State();
    // Cleared before the interrupt, or a quick response could be erased.
    m_hasResponded = false;
    m_thread->Interrupt();
    m_timer.Start(ResponseTime);
}

void CallbackTimeoutRaiser::CheckResponse(base::ThreadState stateAtTimeout) {
    // Either a reported interruption or a newer heartbeat shows that the thread runs again.
    if (m_hasResponded || m_heartbeat.load(std::memory_order_acquire) != m_lastHeartbeat) {
        m_timer.Start(CheckInterval);
        return;
    }
    const base::ThreadState state = m_thread->State();
    const base::TimeSpan interval = std::chrono::milliseconds(m_lastHeartbeat.TimeoutInterval);
    throw base::Exception(base::Format("Thread {0} didn't respond in {1}. Failed to interrupt/abort it. ",
                                       Describe(*m_thread), interval) +
                          base::Format(state == stateAtTimeout
                                           ? "Thread state was '{0}' at timeout and wasn't changed."
                                           : "Thread state was '{0}' at timeout and changed to '{1}' for now.",
                                       stateAtTimeout, state));
}

}
