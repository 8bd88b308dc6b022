#pragma once

#include "base/Bytes.h"
#include "game/battle/replay/Replay.h"

namespace ZR_Core {

/// Reads and writes the files of replays.
struct ReplayUtils {
    static base::Bytes SerializeReplay(const ReplayData& replay);
    /// Throws if the file is damaged. Omits the player's key to the battle, which old replays contain.
    static ReplayData DeserializeReplay(base::ByteView file);
};

}

namespace ZR_MultiplayerCore {

/// Records everything that a battle host sends to one player.
class ReplayRecorder {
public:
    ZR_Core::ReplayData Replay;

    /// Records a framed message as its transport delivered it. Omits the player's key to the battle, because everybody
    /// who plays the replay would get it. Throws if the bytes aren't a message.
    void Record(float battleTime, base::ByteView message);
};

}
