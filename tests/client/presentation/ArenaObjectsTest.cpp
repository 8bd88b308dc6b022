#include "app/assets/AssetProvider.h"
#include "arena/bridge/SceneController.h"
#include "arena/scenario/ScenarioManager.h"
#include "client/battle/TrainingBattle.h"
#include "client/battle/WholeBattle.h"
#include "client/presentation/battle/BattleRenderer.h"
#include "client/presentation/characters/CharactersRenderer.h"
#include "client/presentation/objects/breakables/BreakablesRenderer.h"
#include "client/presentation/objects/breakables/SimpleBreakables.h"
#include "client/presentation/objects/doors/DoorRenderers.h"
#include "client/presentation/objects/interactives/ControlPointRenderer.h"
#include "client/presentation/objects/interactives/InteractivObjectsRenderer.h"
#include "client/presentation/objects/interactives/ObjectiveRenderers.h"
#include "client/presentation/objects/location/BattleLocationRenderer.h"
#include "client/presentation/objects/location/FakeShadows.h"
#include "client/presentation/objects/location/VisibleObjects.h"
#include "client/presentation/objects/ships/DrakarsRenderer.h"
#include "engine/render/Atmosphere.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/render/Terrain.h"
#include "engine/render/TerrainPart.h"
#include "engine/scene/Scene.h"
#include "game/battle/robbing/RobBuildingController.h"
#include "game/battle/world/Fires.h"
#include "game/battle/world/ThorHammer.h"
#include "game/characters/CharacterManager.h"
#include "game/characters/Kill.h"
#include "protocol/battle/JoiningCommands.h"

namespace {

using ZR_Core::World::BreakableBase;
using ZR_Core::World::Drakar;

/// The objects of an arena. These tests start before the characters spawn.
struct ArenaObjectsTest : WholeBattle {
    ArenaObjectsTest() { WaitUntilLoaded(); }
    ~ArenaObjectsTest() override { EXPECT_THAT(Errors, testing::IsEmpty()); }

    static BattleRenderer& GetBattleRenderer() { return BattleRenderer::Instance(); }
    void Wait(double seconds) {
        RunUntil(seconds, [] { return false; });
    }
    static void Hit(BreakableBase& breakable, int32_t times) {
        PunchInfo punch;
        punch.m_damageDone = 1;
        for (int32_t i = 0; i < times; i++) breakable.TakeHit(punch);
    }
    /// Moves the character between the camera and the player's hero.
    static void MoveInFrontOfHero(CharacterHuman& character) {
        const Vector3f position = GameProgram().Session()->GetLocalPlayer()->Position();
        Vector3f offset = GetBattleRenderer().CameraManager().GetMainCamera()->GetObject().Position() - position;
        offset.Y = 0;
        character.Relocate(position + offset.normalized() * 1.2f);
    }
    static bool IsEffectPlaying(std::string_view name) {
        return std::ranges::any_of(EffectManager::Instance().ActiveEffects().LinkedReferences(),
                                   [&](const auto& link) { return link->Source()->EffectName() == name; });
    }
    static std::string ShownStageOf(const BreakableRenderer& renderer) {
        const engine::SceneObject* part = &renderer.Renderer()->GetObject();
        while (!part->Name().starts_with("stage_")) part = part->Parent().Get();
        return part->Name();
    }
};

TEST_F(ArenaObjectsTest, AllObjectsAreShownWhereTheyStand) {
    const auto expectShown = [](const auto& objects) {
        EXPECT_GT(objects.Count(), 0);
        for (const auto& object : objects) {
            const auto renderer = GetBattleRenderer().TryGetRenderer<RendererITarget>(*object);
            ASSERT_TRUE(renderer) << object->ToString();
            EXPECT_LT(Vector3f::Distance(renderer->GetObject().Position(), object->Position()), 0.01f);
            EXPECT_TRUE(renderer->TagFlag) << object->ToString() << " has no place for the flag that marks a target";
            EXPECT_GT(
                renderer->GetObject().template GetAllInChildren<engine::Renderer>(engine::Inactive::Included).Count(),
                0);
        }
    };
    expectShown(Battle().DrakarManager->Objects);
    expectShown(Battle().BreakableManager->Objects);
    expectShown(Battle().InteractivObjectManager->Objects);
    for (const auto& house : Battle().RobBuildingController->RobBuildings()) {
        const RobDoorTarget door(*house);
        EXPECT_EQ(GetBattleRenderer().TryGetRenderer<DoorRenderer>(door)->RobBuilding(), house.Get());
    }
}

TEST_F(ArenaObjectsTest, ABreakableLooksWorseWithEachLevelOfDamage) {
    // The highest durability in each stage, for each type.
    for (const auto& [type, stages] : std::initializer_list<std::pair<BreakableViewType, std::vector<int32_t>>>{
             {BreakableViewType::Barrel, {2, 1, 0}}, {BreakableViewType::Gate, {15, 10, 5, 0}}}) {
        BreakableBase& breakable = **Battle().BreakableManager->Objects.Find(
            [&, type = type](const auto& object) { return object->Desc->BreakableType() == type; });
        const auto renderer = GetBattleRenderer().TryGetRenderer<BreakableRenderer>(breakable);
        for (size_t stage = 0; stage < stages.size(); stage++) {
            Hit(breakable, breakable.Durability - stages[stage]);
            EXPECT_EQ(ShownStageOf(*renderer), "stage_" + std::to_string(stage));
        }
        EXPECT_FALSE(ColliderObjectOf(breakable)->IsActive()) << "the object doesn't block the way any more";
    }
    Wait(0.5); // errors in the effects would fail the test
}

TEST_F(ArenaObjectsTest, ABurningShipSinksAWhileAfterItBroke) {
    Drakar& ship = *Battle().DrakarManager->Objects[0];
    const engine::SceneObject& shipObject = GetBattleRenderer().TryGetRenderer<DrakarRenderer>(ship)->GetObject();
    const auto hull = shipObject.FindInChildren("hull");
    const auto getDissolveValue = [&](const char* part) {
        const auto* const value =
            shipObject.FindInChildren(part)->Get<engine::Renderer>()->Block().Find<float>("_DissolveValue");
        return value ? *value : 0;
    };
    PunchInfo torch;
    torch.m_bleedingPower = 1; // a ship that bleeds is on fire
    torch.m_bleedingTime = 60;
    ship.TakeHit(torch);
    Wait(2);
    EXPECT_GT(getDissolveValue("hull"), 0);
    EXPECT_GT(getDissolveValue("sail"), getDissolveValue("hull")) << "the sail burns first";

    ship.OnBreak(torch, /*sync*/ true); // as for a player who joins later
    Wait(2.8);
    EXPECT_NEAR(hull->Position().Y, ship.Position().Y, 0.1);
    Wait(0.4);
    EXPECT_LT(hull->Position().Y, ship.Position().Y - 3);
    EXPECT_TRUE(IsEffectPlaying("ship_smoke") && !IsEffectPlaying("ship_fire")) << "the smoke stays for a while";
}

/// The host's snapshot of a battle doesn't say how a state has begun.
TEST_F(ArenaObjectsTest, PlayersWhoJoinLateSeeWhatBurns) {
    Drakar& ship = *Battle().DrakarManager->Objects[0];
    PunchInfo fireDamage; // the torch itself hit before the player joined
    fireDamage.m_type = PunchType::Bleeding;
    fireDamage.m_damageDone = 100;
    ship.TakeHit(fireDamage);
    EXPECT_TRUE(IsEffectPlaying("ship_fire"));

    const auto fires = Battle().InteractivObjectManager->GetObjects<ZR_Core::Interactive::Fireplace>();
    for (const auto& fire : fires) { // only fireplaces that burn have a cooldown
        const auto info = fire->GetSyncData();
        dynamic_cast<ZR_Core::Interactive::FireplaceInfo&>(*info).CurrRespawnTime = fire->IsBurning ? 2 : 0;
        fire->ApplySyncData(*info);
    }
    EXPECT_TRUE(IsEffectPlaying("embers") && !IsEffectPlaying("fireplace")) << "the fires can't be used yet";
    Wait(2.1);
    EXPECT_TRUE(IsEffectPlaying("fireplace") && !IsEffectPlaying("embers"));
}

TEST_F(ArenaObjectsTest, PlayersWhoJoinLateDoNotSeeGatesBreakAgain) {
    const auto getEffects = [] {
        std::set<std::string> effects;
        for (const auto& link : EffectManager::Instance().ActiveEffects().LinkedReferences())
            effects.insert(link->Source()->EffectName());
        return effects;
    };
    const auto state = BX::Network::CmdDesc::Get<ZR_MultiplayerCore::CmdStartGameDesc>();
    state->Populate(GameProgram().Session()->GetLocalPlayerSessionInfo().AccountID);
    state->Drakars.Clear(); // they already exist
    for (auto& gate : state->BreakableInfos) gate.Durability = 0;
    const auto previousEffects = getEffects();
    state->ApplyToBattle(Battle().StartBattleTime());
    for (const auto& gate : Battle().BreakableManager->Objects) EXPECT_TRUE(gate->IsDestroy());
    EXPECT_EQ(getEffects(), previousEffects);
}

TEST_F(ArenaObjectsTest, NewObjectsAreShownUntilTheyAreTaken) {
    using namespace ZR_Core::Interactive;
    InteractivObjectManager& objects = *Battle().InteractivObjectManager;
    for (const auto& [type, name] :
         std::initializer_list<std::pair<InteractiveType, const char*>>{{InteractiveType::Key, "key"},
                                                                        {InteractiveType::Grail, "grail"},
                                                                        {InteractiveType::ThorHammer, "thor_hammer"},
                                                                        {InteractiveType::Torch, "torch"},
                                                                        {InteractiveType::Loot, "loot_rich"}}) {
        const auto data = InteractiveFactory::CreateRespawnData(type);
        data->UID = NoUID;
        data->Name = name;
        data->InteractiveType = type;
        data->Position = {0, 3, 10};
        if (auto* const torch = dynamic_cast<TorchRespawnData*>(data.Get())) torch->AliveTime = 60;
        const base::Ref<InteractiveObject> object(objects.Create(*data).Get());
        EXPECT_TRUE(GetBattleRenderer().TryGetRenderer<InteractivObjectRenderer>(*object)) << name;
        Wait(0.2);
        objects.DeregisterImmediate(*object);
        EXPECT_FALSE(GetBattleRenderer().TryGetRenderer<InteractivObjectRenderer>(*object)) << name;
    }

    // A gate opens its grille, and then no longer offers to be opened.
    KeyGate& gate = *objects.GetObjects<KeyGate>()[0];
    const auto renderer = GetBattleRenderer().TryGetRenderer<KeyGateRenderer>(gate);
    EXPECT_TRUE(renderer->IsInteractZoneEnabled());
    gate.Open();
    Wait(1.6);
    EXPECT_FALSE(renderer->IsInteractZoneEnabled());
    EXPECT_LT(renderer->GetObject().FindInChildren("grille")->LocalPosition().Y, -2) << "the grille moves down";
}

TEST_F(ArenaObjectsTest, ThePlayerIsToldWhatToDoNext) {
    const auto& tasks = GetBattleRenderer().MinimapTaskController();
    Wait(0.1);
    EXPECT_EQ(tasks.Text(), "objective_WaitStartBattle");
    ASSERT_TRUE(RunUntil(10, [] { return IsBattleInState(BattleSessionState::Battle); }));
    Wait(0.1);
    EXPECT_EQ(tasks.Text(), "objective_BreakGateTask");
    EXPECT_EQ(tasks.CurrentMinimapTask()->SceneObjects().Count(), 1);
    BreakableBase& gate = *Battle().BreakableManager->GetObjects<ZR_Core::World::BreakableGate>()[0];
    PunchInfo punch;
    punch.m_damageDone = 1;
    while (!gate.IsDestroy()) gate.TakeHit(punch);
    Wait(0.1);
    EXPECT_EQ(tasks.Text(), "objective_FiredTorchTask");
    EXPECT_EQ(tasks.CurrentMinimapTask()->SceneObjects().Count(), 1) << "only the burning fire is marked";

    using namespace ZR_Core::Interactive;
    BattleSessionBase& session = *GameProgram().Session();
    ASSERT_TRUE(RunUntil(15, [&] { return bool(session.GetLocalPlayer()); }));
    CharacterHuman& hero = *session.GetPlayerByAccountID(session.AccountID());
    const auto data = InteractiveFactory::CreateRespawnData(InteractiveType::Torch);
    data->UID = NoUID;
    data->Name = "torch";
    data->InteractiveType = InteractiveType::Torch;
    InteractivObjectManager& objects = *Battle().InteractivObjectManager;
    dynamic_cast<Torch&>(*objects.Create(*data)).PickUp(hero);
    Wait(0.1);
    EXPECT_EQ(tasks.Text(), "objective_BreakDrakarTask");

    using ZR_Client::MinimapTasks::MinimapTaskType;
    auto& objectives = GetBattleRenderer().MinimapTaskController();
    gate.SetDurability(1); // as if the player had taken another way to the fire
    objectives.StopCurrentTask();
    objectives.SetNextTask(MinimapTaskType::BreakGateTask);
    Wait(0.1);
    EXPECT_EQ(tasks.Text(), "objective_BreakDrakarTask") << "with a torch, the player no longer needs the gate";
    objectives.StopCurrentTask(); // as a lesson does while it shows its own objective
    Kill(hero);
    Wait(0.1);
    objectives.SetNextTask(MinimapTaskType::BreakDrakarTask); // when the lesson ends
    Wait(0.1);
    EXPECT_EQ(tasks.Text(), "objective_FiredTorchTask") << "the torch is gone";

    for (const auto& [team, text] : {std::pair(session.GetEnemyTeam().TeamUID, "objective_DropThorHammer_2"),
                                     {session.GetPlayerTeam().TeamUID, "objective_DropThorHammer"}}) {
        CharacterHuman& bearer = **Battle().CharacterManager->Humans().Find(
            [&, team = team](const auto& human) { return human->Alive && human->TeamUID() == team; });
        static_cast<Vevozu::Engine::SceneController&>(*GameProgram().SceneController())
            .Scenario()
            .ForceThorHammerRespawn();
        objects.GetObjects<ThorHammer>()[0]->ApplyThorEffect(bearer);
        objectives.StopCurrentTask();
        objectives.SetNextTask(MinimapTaskType::DropThorHammer); // arenas can include it in their sequence
        Wait(0.1);
        EXPECT_EQ(tasks.Text(), text);
        objectives.StopCurrentTask();
        Kill(bearer);
    }

    session.SessionController->SetTeamWin(session.GetPlayerTeam(), BattleEndReason::AllDrakarsDead);
    Wait(0.1);
    EXPECT_FALSE(tasks.CurrentMinimapTask());
    objectives.SetNextTask(MinimapTaskType::BreakDrakarTask);
    Wait(0.1);
    EXPECT_FALSE(tasks.CurrentMinimapTask()) << "a lesson that ends after the battle must not restore its objective";
}

TEST_F(ArenaObjectsTest, AHouseInFrontOfTheHeroIsHiddenEvenWithoutACollider) {
    const auto house = engine::Scene::FindAll<VisibleObjectHouse>()[0];
    const engine::SceneObject& parts = *house->GetObject().Parent();
    auto& buildings = static_cast<Vevozu::Engine::SceneController&>(*GameProgram().SceneController()).Buildings();
    for (const bool hasCollider : {true, false}) {
        if (!hasCollider) buildings.DeInit(); // as if the buildings had no templates for their colliders
        for (const bool isVisible : {false, true}) {
            house->SwitchGeometry(isVisible);
            EXPECT_EQ(parts.Find("body")->IsActive(), isVisible);
            EXPECT_EQ(parts.Find("foot")->IsActive(), !isVisible);
        }
    }
    buildings.Init(Battle());
}

/// An object stays hidden for a while, even if it is in the way for only one frame.
TEST_F(ArenaObjectsTest, ObjectsThatAreBarelyInTheWayDoNotFlicker) {
    const auto house = engine::Scene::FindAll<VisibleObjectHouse>()[0];
    const auto isSeen = [&] { return house->GetObject().Parent()->Find("body")->IsActive(); };
    const Vector3f middle = house->GetObject().Position() + Vector3f::up, side = house->GetObject().Right() * 5;
    const auto hidesOthers = [&] {
        return GetBattleRenderer().VisibleObjectsController->IsAnyBetween(middle - side, middle + side,
                                                                          engine::LayerMask::Of({"NoCollision"}));
    };
    ASSERT_TRUE(isSeen());
    EXPECT_TRUE(hidesOthers());
    GetBattleRenderer().VisibleObjectsController->AddHidenObject(house->GetObject().Get<engine::Collider>());
    Wait(0.3);
    EXPECT_FALSE(isSeen());
    EXPECT_FALSE(hidesOthers());
    Wait(0.4);
    EXPECT_TRUE(isSeen());
}

TEST_F(ArenaObjectsTest, AGateGlowsWhileThePlayerCanBreakIt) {
    const auto gate = GetBattleRenderer().TryGetRenderer<BreakableGateRenderer>(
        *Battle().BreakableManager->GetObjects<ZR_Core::World::BreakableGate>()[0]);
    const auto glow = [&] { return gate->Renderer()->Block().Find<engine::Color>("_EmissionColor")->Red; };
    gate->SetActiveIndication(true);
    EXPECT_EQ(glow(), 0);
    Wait(0.8);
    const float full = glow();
    EXPECT_GT(full, 0.35f);
    Wait(0.4);
    EXPECT_LT(glow(), full * 0.7f);
    gate->SetActiveIndication(false);
    EXPECT_EQ(glow(), 0);
}

TEST_F(ArenaObjectsTest, JarsBreakWhenACharacterRunsIntoThem) {
    const auto jars = Vevozu::Engine::ScenarioSettings::Active->_simpleBreakables[0];
    const auto renderer = jars->GetObject().Get<SimpleBreakableRenderer>();
    EXPECT_TRUE(renderer->NotBrokenView()->IsActive() && !renderer->BrokenView()->IsActive());
    ASSERT_TRUE(RunUntil(5, [] { return Battle().CharacterManager->Objects.Count() > 0; }));
    Battle().CharacterManager->Objects[0]->Relocate(jars->GetObject().Position());
    EXPECT_TRUE(RunUntil(1, [&] { return jars->IsBroken(); }));
    EXPECT_TRUE(!renderer->NotBrokenView()->IsActive() && renderer->BrokenView()->IsActive());
}

TEST_F(ArenaObjectsTest, OnlyThePlayersOwnHitsOnAGateShowABubble) {
    ASSERT_TRUE(RunUntil(15, [] { return bool(GameProgram().Session()->GetLocalPlayer()); }));
    BreakableBase& gate = *Battle().BreakableManager->GetObjects<ZR_Core::World::BreakableGate>()[0];
    const auto renderer = GetBattleRenderer().TryGetRenderer<BreakableGateRenderer>(gate);
    const auto hasBubble = [&] {
        return std::ranges::any_of(renderer->GetObject().GetAllInChildren<EffectInfo>(),
                                   [](const auto& effect) { return effect->EffectName().starts_with("gate_bubble"); });
    };
    PunchInfo punch;
    punch.m_damageDone = 1;
    for (int i = 0; i < 3; i++) gate.TakeHit(punch);
    EXPECT_FALSE(hasBubble());
    punch.m_enemy = GameProgram().Session()->GetLocalPlayer(); // the attacker
    for (const bool isExpected : {false, false, true}) {       // every third hit
        gate.TakeHit(punch);
        EXPECT_EQ(hasBubble(), isExpected);
    }
}

/// The shadow of a hidden character would reveal its position.
TEST_F(ArenaObjectsTest, OnlyVisibleFightersHaveAShadow) {
    ASSERT_TRUE(RunUntil(15, [] { return bool(GameProgram().Session()->GetLocalPlayer()); }));
    Wait(0.5);
    CharacterRenderer& hero = GetBattleRenderer().GetControllerItem(*GameProgram().Session()->GetLocalPlayer());
    const auto shadow = hero.GetObject().GetInChildren<FakeShadowController>(engine::Inactive::Included);
    EXPECT_TRUE(shadow->Active());
    hero.CurrentInvisibilityAlpha = hero.TargetInvisibilityAlpha = 0.4f;
    Wait(1);
    EXPECT_FALSE(shadow->Active());
    hero.TargetInvisibilityAlpha = 1;
    Wait(1);
    EXPECT_TRUE(shadow->Active());
}

TEST_F(ArenaObjectsTest, APriestIsOnlyMarkedAsAnEnemyWhileTheyCarryTheGrail) {
    IMapZoneController& zones = GameProgram().SceneController()->ScenarioManager()->Zones();
    zones.EnableZone(zones.GetZoneInPoint({-4, 3.6f, 30.5f}));
    base::Ptr<CharacterHuman> priest;
    ASSERT_TRUE(RunUntil(15, [&] {
        for (const auto& human : Battle().CharacterManager->Humans())
            if (human->ViewType == CharacterViewType::Priest) priest = human;
        return priest;
    }));
    priest->ForceDetected = true;
    const auto ring = GetBattleRenderer().GetControllerItem(*priest).GetObject().Find("shadow/team_ring");
    EXPECT_TRUE(RunUntil(2, [&] { return ring->IsActive(); }));
    priest->DropGrail(priest->Position());
    EXPECT_TRUE(RunUntil(1, [&] { return !ring->IsActive(); }));
}

TEST_F(ArenaObjectsTest, TheHerosTargetIsOutlinedAndStaysSolid) {
    const BattleSessionBase& session = *GameProgram().Session();
    base::Ptr<CharacterHuman> enemy;
    ASSERT_TRUE(RunUntil(15, [&] {
        for (const auto& human : Battle().CharacterManager->Objects)
            if (human->TeamUID() == session.GetEnemyTeam().TeamUID) enemy = human.Get();
        return enemy && session.GetLocalPlayer();
    }));
    // Stops the bots, because a fight would also keep the enemy solid.
    GameProgram().SceneController()->BehaviourManager()->RemoveListener();
    const CharacterRenderer& renderer = GetBattleRenderer().GetControllerItem(*enemy);
    const auto isClearlyVisible = [&] {
        MoveInFrontOfHero(*enemy);
        return renderer.Renderer()->Highlight && !renderer.IsMostlyTransparent();
    };
    ASSERT_TRUE(RunUntil(5, isClearlyVisible));
    EXPECT_FALSE(RunUntil(3, [&] { return !isClearlyVisible(); }));
}

TEST_F(ArenaObjectsTest, CharactersInFrontOfThePlayersHeroFadeUnlessTheyFight) {
    ASSERT_TRUE(RunUntil(15, [] { return bool(GameProgram().Session()->GetLocalPlayer()); }));
    CharacterHuman& hero = *GameProgram().Session()->GetLocalPlayer();
    const auto* const other = Battle().CharacterManager->Objects.Find(
        [&](const auto& human) { return human.Get() != &hero && human->TeamUID() == hero.TeamUID(); });
    ASSERT_TRUE(other);
    const auto isTransparent = [&] {
        MoveInFrontOfHero(**other);
        return GetBattleRenderer().GetControllerItem(**other).IsMostlyTransparent();
    };
    EXPECT_TRUE(RunUntil(1, isTransparent));
    const auto spot = GetBattleRenderer().GetControllerItem(**other).GetObject().FindInChildren("spot");
    EXPECT_LT(spot->Get<engine::SpriteRenderer>()->Color.Opacity, 0.3f) << "its shadow must not darken its legs";
    PunchInfo punch;
    punch.m_damageDone = 1;
    punch.m_enemy = &hero; // the attacker
    (*other)->TakeHit(punch);
    EXPECT_TRUE(RunUntil(0.5, [&] { return !isTransparent(); }));
    EXPECT_FALSE(RunUntil(0.8, isTransparent));
    EXPECT_TRUE(RunUntil(1, isTransparent)) << "the fight is over";
    punch.m_enemy = other->Get();
    hero.TakeHit(punch);
    EXPECT_TRUE(RunUntil(0.5, [&] { return !isTransparent(); }))
        << "a character that hits the hero is part of the fight";
}

TEST_F(ArenaObjectsTest, AnArenaLooksAsTheQualityAllows) {
    BattleLocationQuality& quality = QualityManager::Instance().LocationQuality;
    const ShadowSettings& shadows = QualityManager::Instance().Settings().Shadows;
    const auto wind = engine::Scene::FindFirst<engine::WindZone>();
    for (const bool isPlain : {true, false}) {
        quality.DisableGrass = quality.DisableWind = isPlain;
        quality.TreeDistance = isPlain ? 70.0f : 300.0f;
        engine::Quality::Current().ShadowDistance = 1;
        BattleLocationRenderer::DeInit();
        wind->GetObject().SetActive(true);
        BattleLocationRenderer::Init();
        EXPECT_EQ(engine::Terrain::Active()->HasDetails, !isPlain);
        EXPECT_EQ(wind->GetObject().IsActive(), !isPlain);
        EXPECT_EQ(engine::Quality::Current().ShadowDistance, shadows.BattleShadowDistance);
        for (const auto& part : engine::Scene::FindAll<engine::TerrainPart>())
            if (part->Kind == engine::TerrainPartKind::Trees) EXPECT_EQ(part->Reach(), quality.TreeDistance);
    }
}

TEST_F(TrainingBattleTest, AControlPointHasTheColourOfItsTeam) {
    const auto renderer = AssetProvider::Instance().LoadSceneObject<ZR_Client::ControlPointRenderer>(
        "entity/renderers/control_points/stones");
    const auto point = renderer->GetObject().Get<Vevozu::Engine::ControlPoint>();
    renderer->Init();
    const engine::Color neutral = renderer->CurrentColor();
    const TeamType ownTeam = Battle->GetLocalPlayerSessionInfo().TeamUID;
    const auto colorFor = [&](TeamType team) {
        point->Capture(team);
        renderer->Tick();
        return renderer->CurrentColor();
    };
    EXPECT_GT(colorFor(ownTeam).Blue, 0.7f);
    EXPECT_GT(colorFor(ownTeam == TeamType::Team1 ? TeamType::Team2 : TeamType::Team1).Red, 0.7f);
    EXPECT_EQ(colorFor(TeamType::Neutral), neutral);

    ZR_Core::ControlPointSyncData state(point->Id());
    state.SetCurrentState(ControlPointState::Capturing);
    state.SetCapturingTeam(ownTeam);
    state.CaptureProgress = 0.25f;
    point->Sync(state, /*isInitial*/ false);
    renderer->Tick();
    const float blue = neutral.Blue + (0.808f - neutral.Blue) / 4; // a quarter of the way to the team's colour
    EXPECT_NEAR(renderer->CurrentColor().Blue, blue, 0.01f);
    EXPECT_FALSE(point->State().HasStateChanges) << "the change has been shown";
}

}
