#pragma once

#include "protocol/core/AsyncController.h"
#include "protocol/metagame/BattleGroupCommands.h"

namespace MultiPlayerAsync {

/// The player is ready to fight beside his group, and waits until all are, or somebody isn't any more.
class BattleGroupReadyForBattleController final : public ZR_MultiplayerCore::AsyncController {
public:
    using State = ZR::MetagameService::BattleGroupReadyState;

    BattleGroupReadyForBattleController(BXList<ArenaType> arenaTypes, ::BattleMode battleMode)
        : ArenaTypes(std::move(arenaTypes)), BattleMode(battleMode) {}

    /// How it ended, and what they wanted to play.
    ActionNative<const BXList<ArenaType>&, ::BattleMode, State> EventBattleGroupReadyForBattle;

    BXList<ArenaType> ArenaTypes;
    ::BattleMode BattleMode;

    void Init() override;
    void DeInit() override;
    /// The player says once more that he is ready, now for other arenas or another mode.
    void ChangeBattleSettings(BXList<ArenaType> arenaTypes, ::BattleMode battleMode);

private:
    void Finish(State state);
    void OnBattleGroupReadyForBattle(const base::Ref<ZR_MultiplayerCore::CmdBattleGroupReadyForBattleDesc>& news);

    Subscriptions m_subscriptions;
};

}
