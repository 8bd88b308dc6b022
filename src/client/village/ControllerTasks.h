#pragma once

#include "async/Task.h"
#include "base/Cancellation.h"
#include "base/DateTime.h"

#include <functional>

// How the controllers of a season ask the host: again when its time has come, and once for all who want to know.

/// What waits or asks with its token ends when there is another one, and with this object.
class TokenBehaviour {
public:
    TokenBehaviour() = default;
    TokenBehaviour(const TokenBehaviour&) = delete;
    ~TokenBehaviour() { Dispose(); }

    base::CancellationToken Token() const { return m_source.Token(); }
    void RefreshToken() {
        m_source.Cancel();
        m_source = {};
    }
    void Dispose() { m_source.Cancel(); }

private:
    base::CancellationSource m_source;
};

struct WaiterBehaviour {
    static constexpr base::TimeSpan Reserve = std::chrono::seconds(1); ///< for the host it may be a moment earlier
    static constexpr base::TimeSpan RetryTime = std::chrono::seconds(10);

    /// Waits until the game's clock says so, whatever happens to it meanwhile: the device may be asleep for hours.
    static Duskel::Async::Task<> WaitUntil(base::DateTime time, base::CancellationToken token);
    /// Does the work at that time, unless the token is cancelled before. Work that a server hasn't answered is tried
    /// again after a pause.
    static Duskel::Async::FireAndForget BeginWait(base::DateTime time, base::CancellationToken token,
                                                  std::function<Duskel::Async::Task<>()> work);
};

class SingleTaskBehaviour {
public:
    /// Begins the work, or waits for what is under way.
    Duskel::Async::Task<> Run(const std::function<Duskel::Async::Task<>()>& begin) {
        if (m_task.IsCompleted()) m_task = begin();
        return m_task;
    }
    void Dispose() { m_task = {}; }

private:
    Duskel::Async::Task<> m_task;
};
