/*
 * Runs battles in one process by replacing what a real scene would supply. The constructor
 * installs the singletons, the log sink, the balance data and the hooks that give characters,
 * ships and objects simple bodies. BeginBattle creates a session, whose scene comes from one of
 * these hooks and registers houses, breakable objects and bots; each Tick then advances the time
 * and the session by one step. The bodies belong to TrainingBattle and are only borrowed by the
 * battle, so EndBattle must come before the next BeginBattle.
 */
#include "client/battle/TrainingBattle.h"

#include "EnvironmentNumber.h"
#include "arena/HeroAccount.h"
#include "arena/bots/BehaviourManager.h"
#include "core/utils/RandomUtils.h"
#include "engine/navigation/Navigation.h"
#include "engine/physics/Collider.h"
#include "game/balance/BalanceManager.h"
#include "game/balance/GameSettingsLoader.h"
#include "game/battle/TestBreakable.h"
#include "game/battle/arena/Arena.h"
#include "game/battle/loot/LootObject.h"
#include "game/battle/robbing/RobBuildingController.h"
#include "game/battle/score/BattleResultCalculator.h"
#include "game/battle/world/Drakar.h"
#include "game/battle/world/Fires.h"
#include "game/battle/world/Keys.h"
#include "game/characters/CharacterManager.h"
#include "game/characters/respawn/RespawnController.h"
#include "game/data/kinds/Arenas.h"
#include "logging/LogEvent.h"

using ZR_Core::Managers::BalanceManager;

namespace {

/// Characters spawn in front of their team's ships.
class PlainScenario : public FlatScenario, public ZR_Core::Interfaces::ICharacterResourceLoader {
public:
    void PrepareResources(const CharacterRespawnData& data, Callback callback) override {
        // An existing entry is kept: preparing the same UID again without ClearResources yields
        // the earlier data. The callback runs before this method returns, since there is nothing
        // to load.
        CharacterRespawnData& prepared = m_prepared.emplace(data.UID, data).first->second;
        callback(prepared, true);
    }
    void ClearResources(uint32_t characterUID) override { m_prepared.erase(characterUID); }

private:
    BattleZone GetZoneInPoint(Vector3f position) const override {
        // The village is the strip between Z = -30 and 30, without its edges. The spawn points at
        // Z = -8 and 8 lie inside it, the ships at -40 and 40 outside.
        if (std::abs(position.Z) < 30) return BattleZone::Village;
        return position.Z < 0 ? BattleZone::Team1 : BattleZone::Team2; // around the ships
    }
    BattleZone ActiveZones() const override { return BattleZone::Village | BattleZone::Team1 | BattleZone::Team2; }
    BXList<Vector3f> PatrolPoints() const override { return {{0, 0, -15}, {0, 0, 15}, {20, 0, 0}, {-20, 0, 0}}; }
    static float SideOf(TeamType team) { return team == TeamType::Team1 ? -1.0f : 1.0f; }
    SpawnPoint FindSpawnPoint(int32_t accountId) const override {
        const float side = SideOf(GameProgram().Session()->GetSessionInfoPlayerByAccount(accountId)->TeamUID);
        m_spawnCount++;
        // Both teams share the counter, which shifts successive characters by 1 m and repeats
        // after seven. The first one gets X = 1 - 3 = -2; in team 1 it stands at Z = -8 and looks
        // towards positive Z, at the other team.
        return {{float(m_spawnCount % 7) - 3, 0, side * 8}, Quaternion::LookRotation({0, 0, -side}), {}};
    }
    std::optional<SpawnPoint> FindAnySpawnPoint(int32_t accountId) const override { return FindSpawnPoint(accountId); }
    std::optional<SpawnPoint> FindShipPosition(int32_t, TeamType team, int32_t index) override {
        // Indexes 0, 1 and 2 give X = -12, 0 and 12.
        return SpawnPoint{{float(index) * 12 - 12, 0, SideOf(team) * 40}, Quaternion::identity, {}};
    }
    void MakeCharacterRespawn(uint32_t characterId, Vector3f position, Vector3f targetDirection) override {
        // Throws if PrepareResources hasn't stored this character. The position is changed in a
        // copy, so the prepared data stay as they were for another respawn.
        CharacterRespawnData data = m_prepared.at(characterId);
        data.Position = position;
        data.TargetDir = targetDirection;
        SyncCharacterRespawn(data);
    }
    void SyncCharacterRespawn(const CharacterRespawnData& data) override {
        // The hook that creates a character's body takes these data by non-const reference, hence
        // the copy.
        CharacterRespawnData copy = data;
        GameProgram().BattleController()->CharacterManager->Create(copy)->ApplyRespawnData(copy);
    }

    std::map<uint32_t, CharacterRespawnData> m_prepared;
    // Mutable because FindSpawnPoint is const but has to count.
    mutable int32_t m_spawnCount = 0;
};

/// A house of Breendalen, in one of two rows.
struct VillageHouse : TestHouse {
    explicit VillageHouse(const ZR_Core::World::ArenaHouse& house) : TestHouse(house.Id), m_house(house) {}
    // Odd IDs form the row at X = -14, even ones the row at 14. House 1 is at Z = -10, house 2 at
    // -5 and house 3 at 0, so neighbours in a row are 10 m apart.
    Vector3f Position() const override { return {ID() % 2 ? -14.0f : 14.0f, 0, float(ID()) * 5 - 15}; }
    ZR_Core::RobBuildingType BuildingType() const override { return m_house.BuildingType; }
    bool AllowKeyGeneration() const override { return m_house.AllowKeyGeneration; }

private:
    // A copy, so that the house doesn't depend on the lifetime of the loaded arena.
    const ZR_Core::World::ArenaHouse m_house;
};

/// The physical part that all interactive objects share. Only key gates need an IPhysicKeyGate.
struct TestPhysicalPart : ZR_Core::Interactive::IPhysicKeyGate {
    void Init() override {}
    void DeInit() override {}
    void Opened() override {}
    void Closed() override {}
};

// Fills in the fields that all kinds of interactive objects share; callers add those of the
// specific type, such as RespawnTime or SilverCount.
template <class Data> Data MakeDataAt(Vector3f position, InteractiveType type) {
    Data data;
    data.UID = NoUID;
    data.Position = position;
    data.InteractiveType = type;
    return data;
}

struct PlainScene : ISceneController {
    explicit PlainScene(bool hasVillage) : HasVillage(hasVillage) {}
    void Init(BattleController& battle) override {
        if (HasVillage) {
            for (VillageHouse& house : Houses) battle.RobBuildingController->RegisterRobBuilding(house);
            for (TestBreakable& breakable : Breakables) battle.BreakableManager->Create(breakable);
            AddInteractives(*battle.InteractivObjectManager);
        } else { // a battle can't start without houses for its loot
            for (TestHouse& house : FarHouses) battle.RobBuildingController->RegisterRobBuilding(house);
        }
        // The bots start last, when the houses and objects are already registered.
        Bots->Init(battle);
    }
    void DeInit() override { Bots->DeInit(); }
    void Tick() override { Bots->Tick(); }
    void LateTick() override {}
    // The same object is also the resource loader, because MakeCharacterRespawn needs the data
    // that PrepareResources has stored.
    base::Ptr<IScenarioManager> ScenarioManager() override { return &Arena; }
    base::Ptr<IBehaviourManager> BehaviourManager() override { return Bots.Get(); }
    base::Ptr<ZR_Core::Interfaces::ICharacterResourceLoader> ResourceLoader() override { return &Arena; }

    static void AddInteractives(InteractivObjectManager& objects) {
        using namespace ZR_Core::Interactive;
        for (const float x : {-8.0f, 8.0f}) {
            auto fire = MakeDataAt<FireplaceRespawnData>({x, 0, 0}, InteractiveType::Fireplace);
            fire.IsBurning = true;
            fire.RespawnTime = 5;
            objects.Create(fire);
        }
        auto bag = MakeDataAt<LootRespawnData>({0, 0, 3}, InteractiveType::Loot);
        bag.SilverCount = 40;
        objects.Create(bag);
        auto gate = MakeDataAt<InteractiveObjectRespawnData>({12, 0, 0}, InteractiveType::Keygate);
        objects.Create(gate);
        auto grail = MakeDataAt<InteractiveObjectRespawnData>({-12, 0, 0}, InteractiveType::Grail);
        objects.Create(grail);
    }

    // Fixed for the life of the scene; each battle gets a new scene.
    const bool HasVillage;
    PlainScenario Arena;
    // The battle receives references to the houses. A deque builds its elements in place and
    // doesn't move them as it grows.
    std::deque<TestHouse> FarHouses = [] {
        std::deque<TestHouse> houses;
        for (int32_t i = 1; i <= 16; i++) houses.emplace_back(i);
        return houses;
    }();
    // Loaded for every scene, even one without a village. The path is relative to the working
    // directory.
    std::deque<VillageHouse> Houses = [] {
        std::deque<VillageHouse> houses;
        for (const auto& house : ZR_Core::World::Arena::Load("content/arenas/breendalen.json").Houses)
            houses.emplace_back(house);
        return houses;
    }();
    // The gates stand between the spawn points and the ships, each on its own team's side.
    std::deque<TestBreakable> Breakables{{BreakableViewType::Gate, TeamType::Team1, {0, 0, -20}},
                                         {BreakableViewType::Gate, TeamType::Team2, {0, 0, 20}},
                                         {BreakableViewType::Barrel, TeamType::Neutral, {2, 0, 2}},
                                         {BreakableViewType::Box, TeamType::Neutral, {-2, 0, -2}}};
    const base::Ref<Vevozu::Engine::AI::BehaviourManager> Bots = base::Make<Vevozu::Engine::AI::BehaviourManager>();
};

// One instance is enough for all objects and battles, as its methods do nothing.
TestPhysicalPart PhysicalPart;

/// Collects the errors of the log, without quotes around their values ("l").
struct ErrorSink : Aldermoor::Logging::LogSink {
    // The sink writes into the caller's vector, which must exist until another logger is set. The
    // destructor of TrainingBattle does that before its members are destroyed.
    explicit ErrorSink(std::vector<std::string>& errors)
        : LogSink(Aldermoor::Logging::LogEventLevel::Error), Errors(errors) {}
    void Emit(const Aldermoor::Logging::LogEvent& event) override { Errors.push_back(event.RenderMessage("l")); }
    std::vector<std::string>& Errors;
};

}

TrainingBattle::TrainingBattle(float step) : Step(step) {
    // The seed determines the heroes and the decisions of bots.
    BX::Core::RandomUtils::Seed(uint32_t(EnvironmentNumber("SEED", 1)));
    BX::Core::SingletonManual<IMainManager>::SetInstance(this);
    BX::Core::SingletonManual<IBattleVillage>::SetInstance(&Village);
    Aldermoor::Logging::AotLog::SetLogger(Aldermoor::Logging::AotLogger({base::Make<ErrorSink>(LoggedErrors)}, {}));
    engine::SceneObject& field = engine::Scene::Create("field");
    field.SetLayer(engine::Layers::Number("Terrain"));
    // The box is 1 m high, so its top is at Y = 0, the height at which everything is placed. It
    // reaches from Z = -50 to 50 and thus also lies under the ships.
    field.SetPosition({0, -0.5f, 0});
    field.Add<engine::BoxCollider>().SetSize({80, 1, 100});
    engine::Scene::Create("ways").Add<engine::NavigationSurface>();
    ResetTime(Step);
    // m_hasVillage is read when a session creates its scene, not here, so BeginBattle can choose
    // anew for each battle.
    ZR_Core::Managers::MainManager::CreateSceneController = [this] { return base::Make<PlainScene>(m_hasVillage); };
    Handlers.Add(Character::CreateControllerFunc, [this](Character& character, CharacterRespawnData& data) {
        // The character gets plain pointers to its body and agent. Holding them by unique_ptr
        // keeps these valid when the vectors grow.
        m_bodies.push_back(
            std::make_unique<FlatBody>(m_ground, data.Position, Quaternion::LookRotation(data.TargetDir)));
        m_agents.push_back(std::make_unique<FlatAgent>(*m_bodies.back()));
        character.CharacterController = m_bodies.back().get();
        character.NavMeshAgent = m_agents.back().get();
    });
    Handlers.Add(Drakar::CreateControllerFunc, [this](Drakar& ship, DrakarRespawnData& data) {
        // Ships get a ground of their own, so their bodies aren't among those of the characters.
        m_bodies.push_back(std::make_unique<FlatBody>(m_water, data.Position, data.Rotation));
        ship.Controller = m_bodies.back().get();
    });
    Handlers.Add(InteractiveObject::CreateControllerFunc,
                 [](InteractiveObject& object, auto&) { object.Controller = &PhysicalPart; });
    Handlers.Add(BreakableBase::CreateControllerFunc, [](BreakableBase& breakable, IBreakablePoint& point) {
        // The cast relies on PlainScene, which creates breakable objects from TestBreakable only.
        // The point itself serves as the controller.
        breakable.Controller = &static_cast<TestBreakable&>(point);
    });
    Handlers.Add(Character::DestroyControllerFunc, [this](Character& character) {
        // This only takes the body off the ground. Its memory stays in m_bodies until EndBattle,
        // so remaining pointers to it don't dangle during the battle.
        m_ground.Bodies.Remove(static_cast<FlatBody*>(character.CharacterController.Get()));
    });
    Handlers.Add(Drakar::DestroyControllerFunc, [](Drakar&) {});
    Handlers.Add(InteractiveObject::DestroyControllerFunc, [](InteractiveObject&) {});
    Handlers.Add(BreakableBase::DestroyControllerFunc, [](BreakableBase&) {});
    // Nothing blocks a melee hit here, not even a house or gate between the two characters.
    Character::RaycastMeleeHitLineOfSight = [](const Character&, const ITarget&) { return true; };
    BalanceManager::InitInstance();
    BalanceManager::Instance().Load(ZR_Core::GameSettingsLoader(), engine::Folders::Content / "balance");
}

TrainingBattle::~TrainingBattle() {
    // A running battle must end first, while the balance data and the singletons still exist.
    if (Battle) EndBattle();
    BalanceManager::FreeInstance();
    Aldermoor::Logging::AotLog::SetLogger(Aldermoor::Logging::AotLogger::None);
    BX::Core::SingletonManual<IBattleVillage>::SetInstance(nullptr);
    BX::Core::SingletonManual<IMainManager>::SetInstance(nullptr);
}

void TrainingBattle::BeginBattle(Rules rules) {
    // Must be set before the session is created, because the scene hook reads it.
    m_hasVillage = rules.VillagerCount > 0;
    // A copy, so that the changed times don't leak into the balance data that later battles use.
    auto settings = *BalanceManager::Instance().BattleSettings[ArenaType::Breendalen];
    settings.BattleTime = rules.BattleTime;
    settings.TimeToStartBattle = 1000; // milliseconds
    settings.DelayAfterBattleEnd = 2;  // seconds
    Battle = base::Make<TutorialBattleSession>(
        base::Make<ZR_Core::BattleSessionSettings>(ZR_Core::MakeRecord(settings), BattleMode::Training, std::nullopt));
    Battle->Init();
    Battle->BattleLevelLoaded();
    // Villagers are spawned through the session's respawn controller, so this has to follow its
    // initialisation. With a count of 0 it does nothing.
    AddVillagers(*Battle, rules.VillagerCount);
}

void TrainingBattle::AddVillagers(LocalBattleSession& battle, int32_t count) {
    constexpr std::array Kinds{CharacterViewType::Peasant, CharacterViewType::Militiaman, CharacterViewType::Guardian,
                               CharacterViewType::Priest, CharacterViewType::Lancelot};
    // The kinds repeat after five villagers: number 5 is a peasant again. With fewer than four
    // villagers, nobody carries the grail.
    for (int32_t i = 0; i < count; i++) {
        CharacterRespawnData villager = RespawnControllerServer::NewNPC(Kinds[size_t(i) % Kinds.size()]);
        villager.HaveGrail = i == 3; // the first priest carries the grail that AddInteractives has created
        // Rows of eight, 3 m apart. Villager 0 stands at X = -10, Z = -6, villager 7 at X = 11,
        // and villager 8 begins the next row at X = -10, Z = -3.
        villager.Position = {float(i % 8) * 3 - 10, 0, float(i / 8) * 3 - 6};
        villager.TargetDir = Vector3f::forward;
        // These three values depend on each other: four points, at least 3 m apart, have to fit
        // into a radius of 6 m.
        villager.NPCConfig.MaxPatrolRadius = 6;
        villager.NPCConfig.CountPatrolPoints = 4;
        villager.NPCConfig.MinDistBetweenPatrolPoints = 3;
        battle.RespawnControllerServer()->RespawnNPC(villager);
    }
}

void TrainingBattle::EndBattle() {
    // The order matters. DeInit comes while the bodies still exist, since the hook that destroys a
    // character's controller uses its body. The agents go before the bodies they refer to. An
    // empty Battle tells the destructor that nothing is left to end.
    Battle->DeInit();
    Battle = nullptr;
    m_agents.clear();
    m_bodies.clear();
}

void TrainingBattle::Tick() {
    // The time advances first, so that both ticks of the session see the new step. A battle must
    // have begun.
    NextStep();
    Battle->Tick();
    Battle->LateTick();
}

// ---- The player

IBattleVillage::Player TrainingBattle::TwoHeroVillage::LocalPlayer() const {
    // TotalBattles is read at the time of the call, so tests set it before BeginBattle.
    return {.AccountID = 12345,
            .Name = "Ragna",
            .GameplayInfo = ::MakeHeroAccount(/*IDs of heroes and items start after*/ 20000, TotalBattles)};
}

// The results are copied into the village, which outlives the session, so tests can read them
// after EndBattle. They remain until another battle finishes.
void TrainingBattle::TwoHeroVillage::OnBattleFinished(const ZR_Core::Analytics::BattleResultCalculator& results) {
    ResultRowCount = results.PlayerData.Count();
    EndReason = results.BattleEndReason();
}
