#include "game/battle/replay/Replay.h"

#include "base/Deflate.h"
#include "base/DescribeWire.h"

namespace ZR_Core {

DESCRIBE_WIRE(ReplayCmdDesc, CmdTime, DescData)
DESCRIBE_WIRE(ReplayData, ArenaType, BattleMode, CmdDescs, StartGameCmdIndex, PresentFlag(Mods))

base::Bytes ReplayUtils::SerializeReplay(const ReplayData& replay) {
    base::BinaryWriter writer;
    replay.WriteTo(writer);
    return base::Deflate(writer.Written());
}

ReplayData ReplayUtils::DeserializeReplay(base::ByteView file) {
    constexpr size_t LargestReplay = 256 << 20;
    const base::Bytes data = base::Inflate(file, LargestReplay);
    base::BinaryReader reader(data);
    ReplayData replay;
    replay.ReadFrom(reader);
    if (replay.StartGameCmdIndex < 0 || replay.StartGameCmdIndex >= std::max(replay.CmdDescs.Count(), 1))
        throw base::FormatException("The replay has no message that starts the game.");
    return replay;
}

}
