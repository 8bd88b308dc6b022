/*
 * Replaces the login with a hook that loads the balance data, builds a village session from files
 * and passes it to the workflow, which then enters a battle or the village. The session object
 * also serves as the game's time controller and is ticked with the program. While battles are
 * wanted, each tick checks whether the player is back in the village and sends them into the next
 * one. The object keeps a reference to its bypass, so the bypass must outlive it.
 */
#include "client/battle/StoredVillage.h"

#include "base/Clock.h"
#include "base/RecordJson.h"
#include "client/village/SeasonControllerClient.h"
#include "client/village/VillageSessionClient.h"
#include "engine/device/Folders.h"
#include "game/balance/GameSettingsLoader.h"
#include "village/heroes/NewHero.h"

StoredVillage::LoginBypass::LoginBypass() {
    // The hook reads the fields when the login happens, so they can still be changed after
    // construction.
    ZR_Client::ClientWorkflow::LogIn = [this](ZR_Client::ClientWorkflow& workflow) {
        ZR_Core::Managers::BalanceManager::Instance().Load(ZR_Core::GameSettingsLoader(),
                                                           engine::Folders::Content / "balance");
        workflow.LoginResources = base::Make<StoredVillage>(*this);
        workflow.NeedVillageIntroShow = ShowsIntro;
        if (StartsBattles)
            GoToBattle(workflow);
        else
            workflow.BeginLoadVillage(/*afterBattle*/ false);
    };
}
StoredVillage::LoginBypass::~LoginBypass() { ZR_Client::ClientWorkflow::LogIn = nullptr; }

void StoredVillage::LoginBypass::GoToBattle(ZR_Client::ClientWorkflow& workflow) const {
    workflow.LoadTutorialBattle(BattleMode, Arena);
}

// Buildings missing from this list keep their level.
void StoredVillage::SetLevels(VillageDesc& village, int32_t level) {
    for (VillageBuildingDesc* building : std::initializer_list<VillageBuildingDesc*>{
             &village.SmithyDesc, &village.ShrineDesc, &village.ShipyardDesc, &village.GreatHallDesc,
             &village.ArsenalDesc, &village.DrakkarDesc, &village.KnorrDesc, &village.TingDesc, &village.VidezevudDesc,
             &village.ClanHallDesc})
        building->SetLevel(level);
}

void StoredVillage::PutOnlyHeroAboard(VillageSessionDesc& village, CharacterType type) {
    for (auto& other : village.Characters) other.OnDrakkar = false;
    int32_t id = 30000; // higher than any existing ID
    // The counter restarts at 30000 in each call, so a second hero in the same village would
    // repeat these IDs.
    CharacterInfoDesc hero = MakeNewHero(type, /*hallLevel*/ 1, [&id] { return id++; });
    hero.Character.OnDrakkar = true;
    village.Characters.Add(hero.Character);
    village.PlayerCharactersEquipment.Add(hero.Equipment);
    village.PlayerCharactersDefaultEquipment.Add(hero.DefaultEquipment);
    village.PlayerCharactersEquipmentItems.AddRange(hero.EquipmentsItems);
}

StoredVillage::StoredVillage(const LoginBypass& login) : m_login(login), m_session(base::Make<VillageSessionClient>()) {
    using ZR_MultiplayerCore::CmdGetVillageAnswerDesc;
    BX::Core::SingletonManual<ITimeController>::SetInstance(this);
    // `village` refers into the answer, so later changes to it also reach InitControllers.
    const auto answer = BX::Network::CmdDesc::Get<CmdGetVillageAnswerDesc>();
    VillageSessionDesc& village = *answer;
    base::ReadJsonFile(village.AsRecord(), engine::Folders::Content / "server/village");
    // This runs after the file has been read, to override it, and before the controllers see the
    // data. If it sets TotalBattles to 5, the statistic below grows by 5 too.
    login.ChangeVillage(village);
    // The files of the village contain no statistics.
    village.Statistic.IncreaseStatisticValue(StatisticsActionType::TotalBattles, village.VillageDesc.TotalBattles);
    m_session->Init();
    m_session->InitControllers(*answer);
    m_session->InitCommunicationController(village);
    m_session->InitFriends(village);
    m_session->PostInitControllers();
    // The season and the league would normally come from a host.
    m_session->SeasonController->SetSeasonNumber(village.VillageDesc.SeasonDesc.Number);
    m_session->LeagueController().SetTrophies(village.VillageDesc.LeagueDesc.Trophies);
    Profile::Instance().AuthenticationSettings.PlayerID = m_session->AccountID;
    // Registered last, because Tick needs an initialised session.
    BX::Core::Engine::TickableManager::Register(*this);
}
StoredVillage::~StoredVillage() {
    // Ticks end before the session is torn down, and the time controller stays until that is done.
    BX::Core::Engine::TickableManager::Deregister(*this);
    m_session->DeInit();
    BX::Core::SingletonManual<ITimeController>::SetInstance(nullptr);
}
base::DateTime StoredVillage::UtcNow() const { return base::Clock::Device().UtcNow(); }
void StoredVillage::Tick() {
    m_session->Tick();
    auto& workflow = MainManager::Instance()->Workflow();
    // Without the check for tracking, a battle could be requested while a level is still loading.
    if (m_login.StartsBattles && workflow.CurrentGameState() == GameState::Village &&
        !workflow.LevelLoadingTracker.IsTracking())
        m_login.GoToBattle(workflow);
}
