#pragma once

#include "servers/Store.h"

namespace GameServers {

struct Replay {
    base::Bytes Data; ///< see ReplayUtils
    int32_t Views = 0;
    RECORD(Replay)
};

/// The replays of battles, by battle ID.
using Replays = Records<Replay>;

}
