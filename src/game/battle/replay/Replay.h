#pragma once

#include "game/data/records/BattleHostRecords.h"

#include <vector>

namespace ZR_Core {

/// A message of a battle host, as it came, and when.
struct ReplayCmdDesc {
    float CmdTime = 0; // battle time
    std::vector<uint8_t> DescData;
    WIRE_RECORD(ReplayCmdDesc)
};

/// A recorded battle.
struct ReplayData {
    ::ArenaType ArenaType{};
    ::BattleMode BattleMode{};
    std::optional<BattleModsArenaDesc> Mods;
    BXList<ReplayCmdDesc> CmdDescs;
    int32_t StartGameCmdIndex = 0; ///< those up to it are handled at once
    WIRE_RECORD(ReplayData)
};

/// The version of the form above. Servers keep replays by it.
constexpr int32_t ReplayVersion = 6;

}
