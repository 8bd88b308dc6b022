#pragma once

#include "game/battle/queue/BattleDesc.h"
#include "game/battle/session/AccountGameplayInfo.h"
#include "game/battle/session/SessionInfo.h"
#include "net/masterserver/MasterServerCommands.h"
#include "protocol/core/CommandBases.h"

// Messages between the lobby and battle hosts before the players connect, and from the village host to the lobby. The
// local servers don't send them: their lobby and battle hosts exchange files, see BattleSetup.h.

namespace ZR_MultiplayerCore {

using BX::MasterServer::CmdMasterServerDesc;

// ---- Registration of a battle host

struct CmdRegisterBattleHostDesc : CmdMasterServerDesc {
    ZR_Core::ZRBattleHostInfo HostInfo;
    WIRE_RECORD(CmdRegisterBattleHostDesc)
};

ENUM(RegisterBattleHostResult, uint8_t, Failed, Success)

struct CmdRegisterBattleHostAnswerDesc : CmdMasterServerDesc {
    RegisterBattleHostResult RegisterBattleHostAnswer{};
    ZR_Core::BattleDesc BattleInfo;
    WIRE_RECORD(CmdRegisterBattleHostAnswerDesc)
};

// ---- Preparing a battle: first the level, then the players

struct CmdBattleLevelLoadedDesc : CmdResponseDesc {
    WIRE_RECORD(CmdBattleLevelLoadedDesc)
};
struct CmdLoadBattleLevelDesc : CmdRequestDesc<CmdBattleLevelLoadedDesc> {
    ::ArenaType ArenaType{};
    ::BattleMode BattleMode{};
    std::optional<ZR_Core::BattleModsArenaDesc> Mods;
    WIRE_RECORD(CmdLoadBattleLevelDesc)
};

struct CmdStartBattleSessionAnswerDesc : CmdResponseDesc {
    WIRE_RECORD(CmdStartBattleSessionAnswerDesc)
};
struct CmdStartBattleSessionDesc : CmdRequestDesc<CmdStartBattleSessionAnswerDesc> {
    struct Player {
        std::string PlayerIP;
        base::Ref<ZR_Core::SessionInfoPlayer> SessionInfo = base::Make<ZR_Core::SessionInfoPlayer>();
        base::Ref<ZR_Core::AccountGameplayInfo> GameplayInfo = base::Make<ZR_Core::AccountGameplayInfo>();
        std::string ExitSecretKey; ///< proves to the lobby that the player may join another battle

        void WriteTo(base::BinaryWriter& writer) const;
        void ReadFrom(base::BinaryReader& reader);
    };

    BXList<BXList<Player>> Teams; // sent, but not described, so that logs never contain the players' keys
    int32_t Level = 0;
    int32_t BotNurseryIndex = -1; ///< in BalanceManager::NurseryBattleSettings, for new players; -1 for none
    bool FatalityEnabled = false;
    ::ArenaType ArenaType{};
    ::BattleMode BattleMode{};
    BXDictionary<int32_t, std::string> ExitSecretKeys; ///< by account; unused: each Player has an ExitSecretKey
    WIRE_RECORD(CmdStartBattleSessionDesc)

protected:
    void Clear() override { Teams.Clear(); } // described members are reset automatically
};

// ---- From the village host to the lobby

/// A player has logged in to their village or has left it.
struct CmdPlayerConnectedDesc : CmdMasterServerDesc {
    int32_t AccountID = -1;
    bool Connected = false;
    WIRE_RECORD(CmdPlayerConnectedDesc)
};

}
