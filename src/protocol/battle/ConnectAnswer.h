#pragma once

#include "game/battle/session/AccountGameplayInfo.h"
#include "game/battle/session/SessionInfo.h"
#include "game/characters/respawn/CharacterRespawnData.h"
#include "protocol/login/Handshakes.h"

namespace ZR_MultiplayerCore {

/// A battle host accepts or refuses a player. Accepted players get the list of participants and, if the battle is
/// already running, its characters.
struct CmdConnectAnswerDesc : CmdDesc {
    int32_t ClientId = -1;
    CanConnectResult CanConnect = CanConnectResult::Allow; ///< if refused, the other members are unused
    ::ArenaType ArenaType{};
    int32_t BattleLevel = 0;
    bool IsDeveloperMode = false;
    int32_t BattleID = -1;
    bool NeedLoggingHealthCallstacks = false;  ///< for debugging: all changes of health are logged
    bool NeedValidateHealthEquality = false;   ///< for debugging: clients compare characters' health with the host's
    int32_t PlayerBattleInfoSendInterval = -1; ///< seconds between two CmdPlayerBattleInfoDesc
    BXList<base::Ref<SessionInfoPlayer>> SessionInfoPlayers; ///< including bots
    ZR_Core::AccountGameplayInfo LocalAccountGameplayInfo;   ///< of the receiver, including private data
    BXDictionary<int32_t, base::Ref<ZR_Core::AccountGameplayInfo>> AccountGameplayInfos; ///< of all players, by account
    BXList<ZR_Core::CharacterRespawnData> CharactersRespawnData;
    BXDictionary<int32_t, bool> PlayersSurrenderState; ///< by account
    int64_t SceneVersion = 0;                          ///< of the arena; clients don't check it
    WIRE_RECORD(CmdConnectAnswerDesc)

protected:
    void Clear() override;
};

}
