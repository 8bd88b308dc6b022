#pragma once

#include "base/Timer.h"
#include "net/core/CmdDesc.h"
#include "standin/Pace.h"
#include "standin/Store.h"

namespace StandIn {

/// Who tries the passwords of an account: a few at once, and then one a second. All programs of this machine have one
/// address, so a stranger is known by his connection: who has tried least comes next, and who goes on and on holds up
/// nobody but himself. A device that the account knows waits for no stranger.
class Guesses : public base::Object {
public:
    explicit Guesses(const base::Ref<Store>& store);

    /// True when it is the sender's turn to try one. False when he has gone, or tries another one meanwhile.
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

    std::map<std::pair<int32_t, int64_t>, Line> m_lines; // for each account, one for strangers and one for each device
    base::Timer m_clock;
};

}
