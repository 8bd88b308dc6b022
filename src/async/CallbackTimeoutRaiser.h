#pragma once

#include "base/DateTime.h"
#include "base/Thread.h"
#include "base/Timer.h"

namespace Duskel::Async {

/// Watches a thread that runs callbacks. When it gives no sign of life for too long, its blocking wait is broken; when
/// that doesn't help either, an unhandled error tells of it, and the watch ends.
class CallbackTimeoutRaiser {
public:
    explicit CallbackTimeoutRaiser(base::Ref<base::Thread> thread);

    // What the watched thread calls.

    /// A sign of life. The next one is due within `timeoutInterval` milliseconds, or any time when that is -1.
    void Update(int32_t timeoutInterval) noexcept;
    /// A callback ended because its wait was broken: the thread responds.
    void OnInterruptedOrAborted() noexcept { m_hasResponded = true; }

private:
    struct Sign {
        uint32_t Number = 0;
        int32_t TimeoutInterval = -1;
        bool operator==(const Sign&) const = default;
    };

    void Watch();
    void Look();
    void CheckResponse(base::ThreadState stateAtTimeout);

    const base::Ref<base::Thread> m_thread;
    std::atomic<Sign> m_sign = Sign();
    std::atomic<bool> m_hasResponded = false;

    // The rest belongs to the timer's callback.
    Sign m_seenSign;
    base::TimeSpan m_quietSince;
    std::optional<base::ThreadState> m_stateAtTimeout; // while an interrupt waits for its response
    base::Timer m_timer;
};

}
