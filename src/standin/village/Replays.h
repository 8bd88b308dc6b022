#pragma once

#include "standin/Store.h"

namespace StandIn {

struct Replay {
    base::Bytes Data; ///< see ReplayUtils
    int32_t Views = 0;
    RECORD(Replay)
};

/// The replays of battles, by battle ID.
using Replays = Records<Replay>;

}
