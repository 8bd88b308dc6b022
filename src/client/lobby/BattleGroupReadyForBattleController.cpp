#include "client/lobby/BattleGroupReadyForBattleController.h"

#include "client/connection/MultiPlayerManager.h"
#include "client/connection/OnlineVillage.h"
#include "logging/AotLog.h"
#include "protocol/metagame/SocialHandlers.h"
#include "ui/boards/UIMessageBoard.h"

namespace MultiPlayerAsync {

using namespace ZR_MultiplayerCore;
using Aldermoor::Logging::AotLog;

static VillageSessionBase& PlayerVillageSession() { return *MultiPlayerManager::Instance().VillageSession(); }

static void SendReady() {
    auto message = CmdDesc::Get<CmdPlayerReadyForBattleInBattleGroupDesc>();
    message->IsReady = BattleGroupPlayerReadyState::Ready;
    message->BattleGroupID = PlayerVillageSession().BattleGroup.BattleGroupID;
    MultiPlayerManager::Instance().SendToHost(std::move(message));
}

void BattleGroupReadyForBattleController::Init() {
    const int32_t player = PlayerVillageSession().AccountID;
    if (PlayerVillageSession().BattleGroup.ReadyForBattle) {
        AotLog::Information("BattleGroupReadyForBattleController.Init, but battle group ready!");
        // If the player isn't ready, the other members fight without them.
        const bool isPlayerReady = PlayerVillageSession().IsPlayerReadyForBattleInBattleGroup(player);
        if (!isPlayerReady)
            UIMessageBoard::Instance().ShowMessage(UIMessageBoardType::CurrentBattleGroupReadyForBattle);
        return Finish(isPlayerReady ? State::Ready : State::SomeoneNotEligibleToStart);
    }
    m_subscriptions.Add(CmdBattleGroupReadyForBattle::EventExecute,
                        Method<&BattleGroupReadyForBattleController::OnBattleGroupReadyForBattle>(this));
    if (PlayerVillageSession().IsPlayerReadyForBattleInBattleGroup(player))
        return AotLog::Warning("BattleGroupReadyForBattleController.Init, but player ready for battle!");
    PlayerVillageSession().ReadyForBattleInBattleGroup(player, BattleGroupPlayerReadyState::Ready);
    SendReady();
}

void BattleGroupReadyForBattleController::DeInit() { m_subscriptions.Clear(); }

void BattleGroupReadyForBattleController::ChangeBattleSettings(BXList<ArenaType> arenaTypes, ::BattleMode battleMode) {
    ArenaTypes = std::move(arenaTypes);
    BattleMode = battleMode;
    SendReady();
}

void BattleGroupReadyForBattleController::OnBattleGroupReadyForBattle(
    const base::Ref<CmdBattleGroupReadyForBattleDesc>& message) {
    AotLog::Information("OnBattleGroupReadyForBattle {State}", message->State);
    m_subscriptions.Clear();
    Finish(message->State);
}

void BattleGroupReadyForBattleController::Finish(State state) {
    const base::Ref self(this); // the handler releases this object, but still uses its members
    Complete = true;
    EventBattleGroupReadyForBattle.SafeInvoke(ArenaTypes, BattleMode, state);
}

}
