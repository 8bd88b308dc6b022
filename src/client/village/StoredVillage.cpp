#include "client/village/StoredVillage.h"

#include "app/ticking/TickableManager.h"
#include "base/Clock.h"
#include "base/RecordJson.h"
#include "client/village/SeasonControllerClient.h"
#include "client/village/VillageSessionClient.h"
#include "engine/device/Folders.h"

using BX::Core::SingletonManual;
using ZR_MultiplayerCore::CmdGetVillageAnswerDesc;

StoredVillage::StoredVillage() : Session(base::Make<VillageSessionClient>()) {
    SingletonManual<ITimeController>::SetInstance(this);
    const auto answer = BX::Network::CmdDesc::Get<CmdGetVillageAnswerDesc>();
    VillageSessionDesc& village = *answer;
    base::ReadJsonFile(village.AsRecord(), engine::Folders::Content / "server/village");
    village.Statistic.IncreaseStatisticValue(StatisticsActionType::TotalBattles, village.VillageDesc.TotalBattles);
    Session->Init();
    Session->InitControllers(*answer);
    Session->InitCommunicationController(village);
    Session->InitFriends(village);
    Session->PostInitControllers();
    // The season and the league are asked from a host.
    Session->SeasonController->SetSeasonNumber(village.VillageDesc.SeasonDesc.Number);
    Session->LeagueController().SetTrophies(village.VillageDesc.LeagueDesc.Trophies);
    BX::Core::Engine::TickableManager::Register(*this);
}
StoredVillage::~StoredVillage() {
    BX::Core::Engine::TickableManager::Deregister(*this);
    Session->DeInit();
    SingletonManual<ITimeController>::SetInstance(nullptr);
}

base::DateTime StoredVillage::UtcNow() const { return base::Clock::Device().UtcNow(); }
void StoredVillage::Tick() { Session->Tick(); }
