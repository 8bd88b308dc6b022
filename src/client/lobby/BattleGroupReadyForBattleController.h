#pragma once

#include "protocol/core/AsyncController.h"
#include "protocol/metagame/BattleGroupCommands.h"

namespace MultiPlayerAsync {

/// Reports that the player is ready to fight with their group. Then waits until all members are ready, or until one of
/// them is no longer ready.
class BattleGroupReadyForBattleController final : public ZR_MultiplayerCore::AsyncController {
public:
    using State = ZR::MetagameService::BattleGroupReadyState;

    BattleGroupReadyForBattleController(BXList<ArenaType> arenaTypes, ::BattleMode battleMode)
        : ArenaTypes(std::move(arenaTypes)), BattleMode(battleMode) {}

    /// The arenas and mode that the group has selected, and the result.
    ActionNative<const BXList<ArenaType>&, ::BattleMode, State> EventBattleGroupReadyForBattle;

    BXList<ArenaType> ArenaTypes;
    ::BattleMode BattleMode;

    void Init() override;
    void DeInit() override;
    /// Adopts the group's current arenas and mode, and reports again that the player is ready.
    void ChangeBattleSettings(BXList<ArenaType> arenaTypes, ::BattleMode battleMode);

private:
    void Finish(State state);
    void OnBattleGroupReadyForBattle(const base::Ref<ZR_MultiplayerCore::CmdBattleGroupReadyForBattleDesc>& message);

    Subscriptions m_subscriptions;
};

}
