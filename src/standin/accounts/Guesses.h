#pragma once

#include "base/Timer.h"
#include "net/core/CmdDesc.h"
#include "standin/Pace.h"
#include "standin/Store.h"

namespace StandIn {

/// Limits password attempts for an account: a few at once, then one per second. All programs on this machine share one
/// address, so unknown senders are told apart by their connections: those with the fewest attempts go first, so a
/// connection that keeps guessing delays only itself. Devices that the account knows don't wait for unknown ones.
class Guesses : public base::Object {
public:
    explicit Guesses(const base::Ref<Store>& store);

    /// Completes with true when the sender may try a password, and with false if it has disconnected or sent another
    /// attempt meanwhile.
    Duskel::Async::Task<bool> TurnOf(const BX::Network::CmdDesc& login, int32_t account, int64_t device);

private:
    struct Guesser;
    struct Guess {
        base::Ref<Guesser> Who;
        base::CancellationToken HasGone;
        Duskel::Async::TaskCompletionSource<bool> Turn;
    };
    struct Line {
        StandIn::Pace Pace;
        std::vector<Guess> Waiting;
    };
    void Advance(Line& line);
    void Tick();

    std::map<std::pair<int32_t, int64_t>, Line> m_lines; // by account and device; device 0 is for unknown devices
    base::Timer m_clock;
};

}
