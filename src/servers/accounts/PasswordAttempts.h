#pragma once

#include "base/Timer.h"
#include "net/core/CmdDesc.h"
#include "servers/RateLimiter.h"
#include "servers/Store.h"

namespace GameServers {

/// Limits password attempts for an account: a few at once, then one per second. Attempts are counted per connection,
/// not per address, because all programs on this machine share one address. Connections with the fewest attempts go
/// first, so one that keeps guessing delays only itself. Devices that the account knows don't wait for unknown ones.
class PasswordAttempts : public base::Object {
public:
    explicit PasswordAttempts(const base::Ref<Store>& store);

    /// Completes with true when the sender may try a password, and with false if it has disconnected or sent another
    /// attempt meanwhile.
    Duskel::Async::Task<bool> WaitForTurnAsync(const BX::Network::CmdDesc& login, int32_t account, int64_t device);

private:
    struct AttemptCounter;
    struct Attempt {
        base::Ref<AttemptCounter> Sender;
        base::CancellationToken Disconnected;
        Duskel::Async::TaskCompletionSource<bool> Turn;
    };
    struct AttemptQueue {
        GameServers::RateLimiter Pace;
        std::vector<Attempt> Waiting;
    };
    void GrantTurns(AttemptQueue& queue);
    void Tick();

    // By account and device. All unknown devices share device 0.
    std::map<std::pair<int32_t, int64_t>, AttemptQueue> m_queues;
    base::Timer m_timer;
};

}
