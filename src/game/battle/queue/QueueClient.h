#pragma once

#include "base/Object.h"
#include "game/data/records/PlayerRecords.h"

namespace ZR_Core {

/// A player who waits for a battle.
struct QueueClient : base::Object {
    QueueClient() = default;
    /// Assigns a new ID.
    explicit QueueClient(PlayerDesc playerDesc, int32_t metascore = 0, int32_t connectionID = 0, bool isBot = false);

    uint32_t UniqueID = UINT32_MAX;
    bool IsBot = false;
    int32_t ConnectionID = -1;
    std::optional<ZR_Core::PlayerDesc> PlayerDesc; // not set for hidden players: others don't learn who they are
    int32_t Metascore = -1;
    int32_t DeltaTrophiesWin = -1;
    int32_t DeltaTrophiesDefeat = -1;
    WIRE_RECORD(QueueClient)

    bool IsHidden() const { return !PlayerDesc; }
    /// Starts at 1. Thread-safe.
    static uint32_t GetNextQueueClientID();
};

}
