#pragma once

#include "game/battle/replay/Replay.h"

namespace ZR_MultiplayerCore {

/// Keeps what a battle host sends to one player.
class ReplayRecorder {
public:
    ZR_Core::ReplayData Replay;

    /// A framed message, as its transport delivered it. Throws InvalidOperationException for what is no message.
    void Record(float battleTime, base::ByteView message);
    /// Without the player's key to the battle, which whoever plays a replay would get otherwise. For old replays too.
    static base::Bytes WithoutSecrets(base::ByteView message);
};

}
