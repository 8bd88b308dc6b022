#pragma once

#include "standin/Store.h"

namespace StandIn {

struct Replay {
    base::Bytes Data; ///< see ReplayUtils
    int32_t Views = 0;
    RECORD(Replay)
};

/// What can be seen of battles again, by their numbers.
using Replays = Records<Replay>;

}
