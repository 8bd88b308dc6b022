#pragma once

#include "async/Task.h"
#include "core/utils/Singleton.h"
#include "game/data/metagame/Battles.h"

#include <optional>

namespace ZR_Core {
struct ClientBattleInfo;
}

namespace ZR_Client {

/// Where the player is, as the connections see it. Registered in SingletonManual<IClientWorkflow>.
struct IClientWorkflow {
    virtual ~IClientWorkflow() = default;
    /// The connection to the village's host may go without a word to the player.
    virtual bool CanHiddenDisconnectFromHost() const = 0;
    virtual Duskel::Async::FireAndForget BeginLoadVillage(bool afterBattle) = 0;
    /// From the village, as the player has chosen. Where there are raids, a battle with others needs one.
    virtual void StartBattle(const BXList<ArenaType>& arenaTypes, BattleMode battleMode,
                             std::optional<int32_t> raidProgressId) {}
    /// Into a battle with others: with his group, if he has one, or else alone, as he has chosen last.
    virtual void StartBattleLobby() {}
    virtual void StartFindBattle(const BXList<ArenaType>& arenaTypes, BattleMode battleMode) {}
    /// He goes back into a battle that still runs. Its host is looked for already.
    virtual void ReconnectBattle(const ZR_Core::ClientBattleInfo& battle) {}
};

}
