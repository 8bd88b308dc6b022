#pragma once

#include "app/Program.h"
#include "app/profile/Profile.h"
#include "client/battle/session/TutorialBattleSession.h"
#include "client/bots/BehaviourManager.h"
#include "engine/navigation/Navigation.h"
#include "engine/physics/Collider.h"
#include "game/balance/BalanceManager.h"
#include "game/balance/GameSettingsLoader.h"
#include "game/battle/FlatField.h"
#include "game/battle/IMainManager.h"
#include "game/battle/robbing/RobBuildingController.h"
#include "game/battle/world/Drakar.h"
#include "game/characters/CharacterManager.h"
#include "game/characters/FighterFiles.h"

#include <gmock/gmock.h>

using ZR_Core::Managers::BalanceManager;

/// A plain with a ship for each player. Whoever comes stands before his ship.
class Plain : public FlatScenario, public ZR_Core::Interfaces::ICharacterResourceLoader {
public:
    void PrepareResources(const CharacterRespawnData& data, Callback callback) override {
        CharacterRespawnData& prepared = m_prepared.emplace(data.UID, data).first->second;
        callback(prepared, true);
    }
    void ClearResources(uint32_t characterUID) override { m_prepared.erase(characterUID); }

private:
    BattleZone GetZoneInPoint(Vector3f) const override { return BattleZone::Village; }
    BattleZone ActiveZones() const override { return BattleZone::Village; }
    BXList<Vector3f> PatrolPoints() const override { return {{0, 0, -15}, {0, 0, 15}, {20, 0, 0}, {-20, 0, 0}}; }
    static float SideOf(TeamType team) { return team == TeamType::Team1 ? -1.0f : 1.0f; }
    Place FindPlace(int32_t accountId) const override {
        const float side = SideOf(Main().Session()->GetSessionInfoPlayerByAccount(accountId)->TeamUID);
        m_count++;
        return {{float(m_count % 7) - 3, 0, side * 8}, Quaternion::LookRotation({0, 0, -side}), {}};
    }
    std::optional<Place> FindAnyPlace(int32_t accountId) const override { return FindPlace(accountId); }
    std::optional<Place> FindShipPlace(int32_t, TeamType team, int32_t index) override {
        return Place{{float(index) * 12 - 12, 0, SideOf(team) * 40}, Quaternion::identity, {}};
    }
    void MakeCharacterRespawn(uint32_t characterId, Vector3f position, Vector3f targetDirection) override {
        CharacterRespawnData data = m_prepared.at(characterId);
        data.Position = position;
        data.TargetDir = targetDirection;
        Main().BattleController()->CharacterManager->Create(data)->ApplyRespawnData(data);
    }

    std::map<uint32_t, CharacterRespawnData> m_prepared;
    mutable int32_t m_count = 0;
};

struct PlainScene : ISceneController {
    void Init(BattleController& battle) override {
        for (House& house : Houses) battle.RobBuildingController->RegisterRobBuilding(house);
        Bots->Init(battle);
    }
    void DeInit() override { Bots->DeInit(); }
    void Tick() override { Bots->Tick(); }
    void LateTick() override {}
    base::Ptr<IScenarioManager> ScenarioManager() override { return &Arena; }
    base::Ptr<IBehaviourManager> BehaviourManager() override { return Bots.Get(); }
    base::Ptr<ZR_Core::Interfaces::ICharacterResourceLoader> ResourceLoader() override { return &Arena; }

    Plain Arena;
    std::deque<House> Houses = [] {
        std::deque<House> houses;
        for (int32_t i = 1; i <= 16; i++) houses.emplace_back(i);
        return houses;
    }();
    const base::Ref<Vevozu::Engine::AI::BehaviourManager> Bots = base::Make<Vevozu::Engine::AI::BehaviourManager>();
};

/// Somebody whose village has two heroes.
struct TwoHeroes : IBattleVillage {
    Player LocalPlayer() const override {
        const auto gameplay = base::Make<ZR_Core::AccountGameplayInfo>();
        int32_t id = 20000;
        for (const auto type : {CharacterViewType::Swordsman, CharacterViewType::Spearman}) {
            auto hero = BalanceManager::Instance().GenerateNPCCharacter(type);
            hero.DBID = ++id;
            gameplay->Characters.Add(hero);
            BXDictionary<int32_t, ZR_Core::EquipmentItemDesc> items;
            const auto item = [&](EquipmentItemType slot) {
                const auto* recipe = BalanceManager::Instance().DefaultEquipmentID[type].Find(slot);
                if (!recipe) return 0;
                ZR_Core::EquipmentItemDesc made;
                made.DBID = ++id;
                made.BalanceID = *recipe;
                items.Add(id, made);
                return id;
            };
            ZR_Core::CharacterEquipmentDesc equipment;
            equipment.CharacterID = hero.DBID;
            equipment.HelmetID = item(EquipmentItemType::Helmet);
            equipment.ChestID = item(EquipmentItemType::Chest);
            equipment.RightWeaponID = item(EquipmentItemType::RightWeapon);
            equipment.LeftWeaponID = item(EquipmentItemType::LeftWeapon);
            if (!equipment.LeftWeaponID) equipment.LeftWeaponID = equipment.RightWeaponID;
            gameplay->CharactersEquipment.Add(hero.DBID, equipment);
            gameplay->CharactersDefaultEquipment.Add(hero.DBID, {equipment});
            gameplay->CharactersEquippedItems.Add(hero.DBID, items);
        }
        gameplay->DrakarLevel = gameplay->GlyphsLevel = gameplay->AccountLevel = 1;
        gameplay->PlayerTotalBattles = gameplay->PlayerTrophies = gameplay->PlayerVIPPoints = 0;
        return {.AccountID = 12345, .Name = "Ragna", .GameplayInfo = gameplay};
    }
    int32_t SeasonNumber() const override { return 1; }
    int32_t LeagueNumber() const override { return 1; }
    void OnBattleFinished(const ZR_Core::Analytics::BattleResultCalculator& results) override {
        Rows = results.PlayerData.Count();
        Reason = results.BattleEndReason();
    }

    int32_t Rows = 0;
    std::optional<BattleEndReason> Reason;
};

/// A short battle of three against three, with a player who has two heroes and doesn't send them yet.
struct TrainingBattle : testing::Test, IMainManager {
    TrainingBattle() {
        BX::Core::SingletonManual<IMainManager>::SetInstance(this);
        BX::Core::SingletonManual<IBattleVillage>::SetInstance(&Village);
        engine::SceneObject& field = engine::Scene::Create("field");
        field.SetLayer(engine::Layers::Number("Terrain"));
        field.SetPosition({0, -0.5f, 0});
        field.Add<engine::BoxCollider>().SetSize({80, 1, 100});
        engine::Scene::Create("ways").Add<engine::NavigationSurface>();
        TimeManager::DeltaTime = Step;
        TimeManager::Time = 0;
        TimeManager::FuncRealtimeSinceStartup = [this] { return Now; };
        TimeManager::FuncFrameCount = [this] { return Frame; };
        TimeManager::GetTimeScaleFunc = [] { return 1.0f; };
        TimeManager::SetTimeScaleFunc = [](float) {};
        ZR_Core::Managers::MainManager::CreateSceneController = [] { return base::Make<PlainScene>(); };
        Makers.Add(Character::CreateControllerFunc, [this](Character& character, CharacterRespawnData& data) {
            Bodies.push_back(
                std::make_unique<FlatBody>(Ground, data.Position, Quaternion::LookRotation(data.TargetDir)));
            Agents.push_back(std::make_unique<FlatAgent>(*Bodies.back()));
            character.CharacterController = Bodies.back().get();
            character.NavMeshAgent = Agents.back().get();
        });
        Makers.Add(Drakar::CreateControllerFunc, [this](Drakar& ship, DrakarRespawnData& data) {
            Bodies.push_back(std::make_unique<FlatBody>(Water, data.Position, data.Rotation));
            ship.Controller = Bodies.back().get();
        });
        Makers.Add(Character::DestroyControllerFunc, [](Character&) {});
        Makers.Add(Drakar::DestroyControllerFunc, [](Drakar&) {});
        Character::RaycastMeleeHitLineOfSight = [](const Character&, const ITarget&) { return true; };
        BalanceManager::InitInstance();
        BalanceManager::Instance().Load(ZR_Core::GameSettingsLoader(), engine::Folders::Content / "balance");

        // A short battle.
        auto rules = *BalanceManager::Instance().BattleSettings[ArenaType::Breendalen];
        rules.BattleTime = 150;
        rules.TimeToStartBattle = 1000;
        rules.DelayAfterBattleEnd = 2;
        Battle = base::Make<TutorialBattleSession>(
            base::Make<ZR_Core::BattleSessionSettings>(ZR_Core::Share(rules), BattleMode::Training, std::nullopt));
        Battle->Init();
        Battle->BattleLevelLoaded();
    }
    ~TrainingBattle() override {
        Battle->DeInit();
        Battle = nullptr;
        BalanceManager::FreeInstance();
        BX::Core::SingletonManual<IBattleVillage>::SetInstance(nullptr);
        BX::Core::SingletonManual<IMainManager>::SetInstance(nullptr);
    }
    template <class Until> bool RunUntil(float seconds, Until until) {
        for (const float end = Now + seconds; Now < end && !until();) Tick();
        return until();
    }
    void Tick() {
        TimeManager::Time = Now += Step;
        Frame++;
        Battle->Tick();
        Battle->LateTick();
    }
    /// The player's first hero, once he has come.
    CharacterHuman& SendHero() {
        EXPECT_TRUE(RunUntil(5, [&] { return Battle->SessionState() == BattleSessionState::Battle; }));
        SessionInfoPlayer& me = Battle->GetLocalPlayerSessionInfo();
        Drakar& ship = *Battle->BattleController->DrakarManager->GetCharacterDrakar(me.AccountID);
        InputController& input = *Battle->InputController();
        input.SetNextPlayerToSpawn(me, *ship.Characters[0], 0, false, false);
        EXPECT_TRUE(RunUntil(15, [&] { return input.Player() != nullptr; }));
        return *input.Player();
    }

    static constexpr float Step = 1.0f / 60;
    Program<PlainLauncher> Application;
    std::vector<std::string> Errors;
    base::Unhandled::Subscription ErrorSubscription =
        base::Unhandled::Subscribe([this](auto, const auto& error) { Errors.push_back(base::ErrorMessage(error)); });
    float Now = 0;
    int32_t Frame = 0;
    FighterFiles Files;
    TwoHeroes Village;
    FlatGround Ground, Water;
    std::vector<std::unique_ptr<FlatBody>> Bodies;
    std::vector<std::unique_ptr<FlatAgent>> Agents;
    Subscriptions Makers;
    base::Ref<TutorialBattleSession> Battle;

    GameState CurrentGameState() const override { return GameState::SingleBattle; }
    bool IsHost() const override { return false; }
    bool IsLocalBattleLogic() const override { return true; }
    bool IsRemoteBattleLogic() const override { return false; }
    bool IsReplay() const override { return false; }
    base::Ptr<BattleSessionBase> Session() const override { return Battle.Get(); }
    base::Ptr<::BattleController> BattleController() const override { return Battle->BattleController; }
    base::Ptr<ISceneController> SceneController() const override { return Battle->SceneController; }
    base::Ptr<const ZR_Core::BattleSettingsDesc> BattleSettings() const override { return &Battle->BattleSettings(); }
    void SaveClientCrashLog(const std::string& log) override { throw base::Exception(log); }
};
