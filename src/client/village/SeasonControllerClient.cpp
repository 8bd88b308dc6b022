#include "client/village/SeasonControllerClient.h"

#include "client/village/VillageSessionClient.h"
#include "game/balance/BalanceManager.h"
#include "village/buildings/VillageController.h"

using ZR_Core::Managers::BalanceManager;

void SeasonControllerClient::Init(VillageSessionBase& session, const BattlePassDesc& battlePassDesc,
                                  const LeagueDesc& leagueDesc, const SeasonDesc& seasonDesc) {
    SeasonControllerBase::Init(session, battlePassDesc, leagueDesc, seasonDesc);
    auto& client = static_cast<VillageSessionClient&>(session);
    BattlePassController->Init(client);
    LeagueController->Init(client);
}
void SeasonControllerClient::DeInit() {
    LeagueController->DeInit();
    BattlePassController->DeInit();
    SeasonControllerBase::DeInit();
}

int32_t BattlePassControllerClient::BattleVictoryMedalCount() const {
    return BalanceManager::Instance().BattlePass->BattleVictoryMedalCount;
}

int64_t LeagueControllerClient::TotalBattles() const {
    return m_session->VillageSessionBase::VillageController->PlayerStatisticDesc.GetStatisticValue(
        StatisticsActionType::TotalBattles);
}
