#pragma once

#include "base/DateTime.h"
#include "base/Thread.h"
#include "base/Timer.h"

namespace Duskel::Async {

/// A watchdog for a thread that runs callbacks. If the thread shows no activity for too long, its blocking wait is
/// interrupted. If that doesn't help, an unhandled error is reported and the watchdog stops.
class CallbackTimeoutRaiser {
public:
    explicit CallbackTimeoutRaiser(base::Ref<base::Thread> thread);

    // Called by the watched thread.

    /// Reports activity. The next report is due within `timeoutInterval` milliseconds; -1 means no timeout.
    void Update(int32_t timeoutInterval) noexcept;
    /// Called when a callback ended because its wait was interrupted, which shows that the thread responds.
    void OnInterruptedOrAborted() noexcept { m_hasResponded = true; }

private:
    struct Heartbeat {
        uint32_t Number = 0;
        int32_t TimeoutInterval = -1;
        bool operator==(const Heartbeat&) const = default;
    };

    void Watch();
    void CheckHeartbeat();
    void CheckResponse(base::ThreadState stateAtTimeout);

    const base::Ref<base::Thread> m_thread;
    std::atomic<Heartbeat> m_heartbeat = Heartbeat();
    std::atomic<bool> m_hasResponded = false;

    // The members below belong to the timer's callback.
    Heartbeat m_lastHeartbeat;
    base::TimeSpan m_idleSince;
    std::optional<base::ThreadState> m_stateAtTimeout; // set while waiting for the response to an interrupt
    base::Timer m_timer;
};

}
