#pragma once

#include "game/battle/session/AccountGameplayInfo.h"
#include "game/battle/session/SessionInfo.h"
#include "game/characters/respawn/CharacterRespawnData.h"
#include "protocol/login/Handshakes.h"

namespace ZR_MultiplayerCore {

/// A battle host lets somebody in, and tells him who takes part. Who joins a battle that runs finds its characters too.
struct CmdConnectAnswerDesc : CmdDesc {
    int32_t ClientId = -1;
    CanConnectResult CanConnect = CanConnectResult::Allow; ///< else the rest says nothing
    ::ArenaType ArenaType{};
    int32_t BattleLevel = 0;
    bool IsDeveloperMode = false;
    int32_t BattleID = -1;
    bool NeedLoggingHealthCallstacks = false;
    bool NeedValidateHealthEquality = false;
    int32_t PlayerBattleInfoSendInterval = -1;
    BXList<base::Ref<SessionInfoPlayer>> SessionInfoPlayers; ///< bots too
    ZR_Core::AccountGameplayInfo LocalAccountGameplayInfo;   ///< of who gets the answer, with what only he may know
    BXDictionary<int32_t, base::Ref<ZR_Core::AccountGameplayInfo>> AccountGameplayInfos; ///< of all, by account
    BXList<ZR_Core::CharacterRespawnData> CharactersRespawnData;
    BXDictionary<int32_t, bool> PlayersSurrenderState; ///< by account
    int64_t SceneVersion = 0;
    WIRE_RECORD(CmdConnectAnswerDesc)

protected:
    void Clear() override;
};

}
