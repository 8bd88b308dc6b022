#pragma once

#include "game/data/records/BattleHostRecords.h"

#include <vector>

namespace ZR_Core {

/// A message from a battle host, exactly as received, with its time.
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
    int32_t StartGameCmdIndex = 0; ///< all commands up to this one are handled immediately
    WIRE_RECORD(ReplayData)
};

/// The version of the format above. Servers store replays by version.
constexpr int32_t ReplayVersion = 6;

}
