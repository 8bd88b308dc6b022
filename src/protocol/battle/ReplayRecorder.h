#pragma once

#include "base/Bytes.h"
#include "game/battle/replay/Replay.h"

namespace ZR_Core {

/// The file of a replay.
struct ReplayUtils {
    static base::Bytes SerializeReplay(const ReplayData& replay);
    /// Throws for a damaged one. Old replays have the player's key to the battle, which is left out.
    static ReplayData DeserializeReplay(base::ByteView file);
};

}

namespace ZR_MultiplayerCore {

/// Keeps what a battle host sends to one player.
class ReplayRecorder {
public:
    ZR_Core::ReplayData Replay;

    /// A framed message, as its transport delivered it. The player's key to the battle is left out, which whoever plays
    /// the replay would get otherwise. Throws for what is no message.
    void Record(float battleTime, base::ByteView message);
};

}
