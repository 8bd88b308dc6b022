#include "protocol/battle/BattleHostCommands.h"

#include "base/DescribeWire.h"

namespace ZR_MultiplayerCore {

// ---- Registration of a battle host

DESCRIBE_WIRE(CmdRegisterBattleHostDesc, Base<CmdMasterServerDesc>, HostInfo)
DESCRIBE_WIRE(CmdRegisterBattleHostAnswerDesc, Base<CmdMasterServerDesc>, As<uint8_t>(RegisterBattleHostAnswer),
              BattleInfo)

// ---- Preparing a battle

DESCRIBE_WIRE(CmdBattleLevelLoadedDesc, Base<CmdResponseDesc>)
DESCRIBE_WIRE(CmdLoadBattleLevelDesc, Base<CmdRequestDesc<CmdBattleLevelLoadedDesc>>, ArenaType, BattleMode,
              PresentFlag(Mods))

DESCRIBE_WIRE(CmdStartBattleSessionAnswerDesc, Base<CmdResponseDesc>)

void CmdStartBattleSessionDesc::Player::WriteTo(base::BinaryWriter& writer) const {
    writer.Write(PlayerIP);
    SessionInfo->WriteTo(writer);
    GameplayInfo->WriteTo(writer, /*withPrivateData*/ true);
    writer.Write(ExitSecretKey);
}
void CmdStartBattleSessionDesc::Player::ReadFrom(base::BinaryReader& reader) {
    reader.Read(PlayerIP);
    SessionInfo->ReadFrom(reader);
    GameplayInfo->ReadFrom(reader, /*withPrivateData*/ true);
    reader.Read(ExitSecretKey);
}
// `Teams` isn't described, so that logs never contain the players' keys. `ExitSecretKeys` is unused, and isn't sent.
DESCRIBE(CmdStartBattleSessionDesc, Base<CmdRequestDesc<CmdStartBattleSessionAnswerDesc>>, Level, BotNurseryIndex,
         FatalityEnabled, ArenaType, BattleMode, Secret(ExitSecretKeys))
WIRE(CmdStartBattleSessionDesc, Base<CmdRequestDesc<CmdStartBattleSessionAnswerDesc>>, Teams, Level, BotNurseryIndex,
     FatalityEnabled, ArenaType, BattleMode)

// ---- From the village host to the lobby

DESCRIBE_WIRE(CmdPlayerConnectedDesc, Base<CmdMasterServerDesc>, AccountID, Connected)

}
