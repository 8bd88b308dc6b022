#pragma once

#include "async/Task.h"
#include "base/Cancellation.h"
#include "base/DateTime.h"

#include <functional>

// Helpers for asking the host again at a certain time, and for sharing one request between all callers.

/// Tasks with its token are cancelled when the token is refreshed, and when this object is destroyed.
class TokenBehaviour {
public:
    TokenBehaviour() = default;
    TokenBehaviour(const TokenBehaviour&) = delete;
    ~TokenBehaviour() { Dispose(); }

    base::CancellationToken Token() const { return m_cancellation.Token(); }
    void RefreshToken() {
        m_cancellation.Cancel();
        m_cancellation = {};
    }
    void Dispose() { m_cancellation.Cancel(); }

private:
    base::CancellationSource m_cancellation;
};

struct WaiterBehaviour {
    /// The host's clock may be slightly behind.
    static constexpr base::TimeSpan ClockTolerance = std::chrono::seconds(1);
    static constexpr base::TimeSpan RetryTime = std::chrono::seconds(10);

    /// Waits until the game's clock has reached the time, whatever happens to the clock in the meantime: the device may
    /// sleep for hours.
    static Duskel::Async::Task<> WaitUntil(base::DateTime time, base::CancellationToken token);
    /// Does the work at that time, unless the token has been cancelled by then. If a server doesn't answer, the work is
    /// repeated after a pause.
    static Duskel::Async::FireAndForget BeginWait(base::DateTime time, base::CancellationToken token,
                                                  std::function<Duskel::Async::Task<>()> work);
};

class SingleTaskBehaviour {
public:
    /// Starts the work, or waits for the work that is already running.
    Duskel::Async::Task<> Run(const std::function<Duskel::Async::Task<>()>& begin) {
        if (m_task.IsCompleted()) m_task = begin();
        return m_task;
    }
    void Dispose() { m_task = {}; }

private:
    Duskel::Async::Task<> m_task;
};
