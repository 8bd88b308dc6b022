#include "client/battle/Ground.h"
#include "client/hud/ShownBattle.h"
#include "client/presentation/battle/BattleRenderer.h"
#include "client/presentation/camera/CameraManager.h"
#include "client/presentation/camera/IntellectualCameraController.h"
#include "game/battle/loot/LootController.h"
#include "game/battle/robbing/RobBuildingController.h"
#include "game/battle/targeting/LockManager.h"
#include "game/battle/world/Breakables.h"
#include "game/battle/world/Drakar.h"
#include "game/battle/world/Fires.h"
#include "game/battle/world/Keys.h"
#include "game/characters/CharacterManager.h"

namespace {

using engine::Key;
using engine::KeyChange;
using engine::MouseButton;
using engine::MouseClick;
using engine::MouseMove;

/// A player without enemies around, who holds Space to click.
struct BattlefieldClicksTest : ShownBattle {
    BattlefieldClicksTest() {
        TakeControl();
        GameProgram().SceneController()->BehaviourManager()->RemoveListener(); // stops the bots
        for (const auto& human : GameProgram().BattleController()->CharacterManager->Humans())
            if (human != &Hero()) human->Relocate({60, 0, 60});
    }
    static CharacterHuman& Hero() { return *MainManager::Instance()->InputController()->Player(); }
    void Wait(double seconds) {
        RunUntil(seconds, [] { return false; });
    }
    void PlaceHero(Vector3f position, Vector3f lookAt) {
        GameProgram().BattleController()->LockManager->TryUnLock(Hero());
        Wait(2);
        Hero().Relocate(position);
        Wait(1);
        BattleRenderer::Instance().CameraManager().IntellectualCameraController()->ChangeLookPoint(lookAt, 0);
        Wait(1);
    }
    void Click(Vector3f position, double frameTime = 1.0 / 30, int32_t framesHeld = 0) {
        engine::Input& devices = engine::Input::Current();
        const Vector3f screenPosition =
            BattleRenderer::Instance().CameraManager().GetMainCamera()->WorldToScreen(position);
        devices.Report(KeyChange{Key::Space, true});
        for (int frames = 0; frames < 3; ++frames) Step(frameTime);
        devices.Report(MouseMove{{screenPosition.X, screenPosition.Y}, {}});
        devices.Report(MouseClick{MouseButton::Left, true});
        for (int frames = 0; frames < framesHeld; ++frames) Step(frameTime);
        devices.Report(MouseClick{MouseButton::Left, false});
        devices.Report(KeyChange{Key::Space, false});
        for (int frames = 0; frames < 5; ++frames) Step(frameTime);
    }
};

TEST_F(BattlefieldClicksTest, LeadToAnyPartOfTheGateAndToAnyOtherPlace) {
    auto& gate = *GameProgram().BattleController()->BreakableManager->GetObjects<ZR_Core::World::BreakableGate>()[0];
    struct ClickCase {
        const char* Name;
        Vector3f ClickPosition, HeroPosition = OnGround(0, -8),
                                LookAt = OnGround(5, 4); // beside the gate, so that the score doesn't cover it
    };
    for (const auto& [name, clickPosition, heroPosition, lookAt] :
         {ClickCase{"a door of the gate", OnGround(1, 3.7f) + Vector3f(0, 1.5f, 0)},
          ClickCase{"a tower", OnGround(-4.4f, 3) + Vector3f(0, 3.5f, 0)},
          ClickCase{"the beam", OnGround(0.5f, 4) + Vector3f(0, 4.3f, 0)}}) {
        PlaceHero(heroPosition, lookAt);
        gate.SetDurability(15);
        Click(clickPosition);
        Wait(7);
        EXPECT_LT(gate.Durability, 15) << name;
    }
    gate.ApplyRespawnData(0); // destroys it
    for (const auto& [name, clickPosition, heroPosition, lookAt] :
         {ClickCase{"the rubble", OnGround(0, 4), OnGround(-3, -5), OnGround(3, 4)},
          ClickCase{"the palisade's foot", OnGround(9, 3), OnGround(11, -3), OnGround(9, 3)},
          ClickCase{"next to the ship", OnGround(-28, -17), OnGround(-28, -12), OnGround(-28, -17)},
          ClickCase{"beside a fire", OnGround(-20, -9), OnGround(-22, -14), OnGround(-20, -9)},
          ClickCase{"away from the arena's edge", OnGround(-39, -5), OnGround(-45, -8), OnGround(-39, -5)},
          ClickCase{"away from a house", OnGround(-27, 26), OnGround(-22, 29), OnGround(-27, 26)}}) {
        PlaceHero(heroPosition, lookAt);
        Click(clickPosition);
        Wait(7);
        EXPECT_LT(Vector3f::Distance(Hero().Position(), clickPosition), 2) << name;
    }
}

TEST_F(BattlefieldClicksTest, LeadToABarredGateAndOpenItWithAKey) {
    const BattleController& battle = *GameProgram().BattleController();
    const auto& gate = *battle.InteractivObjectManager->GetObjects<ZR_Core::Interactive::KeyGate>()[0];
    const auto key = base::Make<ZR_Core::Interactive::Key>();
    for (const bool hasKey : {false, true}) {
        if (hasKey) battle.LootController->GetAccountLootItem(Hero().AccountID()).Keys.Add(key.Get());
        PlaceHero(OnGround(4, 19), gate.Position());
        Click(gate.Position() + Vector3f(0, 1.5f, 0));
        Wait(7);
        EXPECT_LT(Vector3f::Distance(Hero().Position(), gate.Position()), 4);
        EXPECT_EQ(gate.IsOpened, hasKey);
    }
}

TEST_F(BattlefieldClicksTest, LeadToADoorBetweenTheCameraAndTheHero) {
    const auto& house = *GameProgram().BattleController()->RobBuildingController->RobBuildings()[0];
    const Vector3f door = house.Desc->WayPointPosition(), inwards = house.Desc->WayPointRotation() * Vector3f::forward;
    const Vector3f along = Vector3f::Cross(inwards, Vector3f::up), hero = OnGround(door - inwards * 2 + along * 4);
    PlaceHero(hero, hero + along);
    Click(door + inwards * 1.4f + Vector3f::up);
    EXPECT_TRUE(RunUntil(5, [] { return Hero().StateIsRobbing(); }));
}

TEST_F(BattlefieldClicksTest, LeadToAShipOnlyWhereItIsPressed) {
    const BattleController& battle = *GameProgram().BattleController();
    const Drakar& ship = *battle.DrakarManager->GetEnemyDrakars(Hero().TeamUID())[0];
    const Vector3f middle = ship.Position();
    const auto besideShip = [&](float distance) { return OnGround(middle.X, middle.Z + distance); };
    PlaceHero(besideShip(16), middle);
    ZR_Core::Interactive::GiveTorch(Hero());
    Click(besideShip(10));
    EXPECT_TRUE(Hero().Target() && Hero().Target()->IsTerrain())
        << "a click next to the ship only sends the hero to that place";
    Wait(3);
    EXPECT_TRUE(Hero().HasTorch());
    Click(middle + Vector3f(0, 1.5f, 3));
    EXPECT_TRUE(RunUntil(5, [&] { return ship.HealthController->IsBleeding(); })); // it burns
}

TEST_F(BattlefieldClicksTest, WorkOnASlowMachine) {
    const Vector3f position = OnGround(0, -4);
    struct ClickCase {
        double FrameTime;
        int32_t FramesHeld = 0;
    };
    for (const auto& [frameTime, framesHeld] :
         {ClickCase{0.02}, ClickCase{0.1}, ClickCase{0.3}, ClickCase{0.11, 2}, ClickCase{0.3, 1}}) {
        PlaceHero(OnGround(0, -8), position);
        Click(position, frameTime, framesHeld);
        Wait(2);
        EXPECT_LT(Vector3f::Distance(Hero().Position(), position), 2)
            << frameTime << " s per frame, button held for " << framesHeld << " frames";
    }
}

TEST_F(BattlefieldClicksTest, ClickTargetsDoNotBlockWeapons) {
    auto& house = *GameProgram().BattleController()->RobBuildingController->RobBuildings()[0];
    const Vector3f door = house.Desc->WayPointPosition();
    const Vector3f outwards = house.Desc->WayPointRotation() * Vector3f(0, 0, -1); // robbers there face the door
    const auto& humans = GameProgram().BattleController()->CharacterManager->Humans();
    CharacterHuman& enemy = **humans.Find([](const auto& human) { return human->TeamUID() != Hero().TeamUID(); });
    enemy.Relocate(door);
    for (const float distanceToDoor : {2.0f, 3.0f, 4.0f}) {
        Hero().Relocate(OnGround(door + outwards * distanceToDoor));
        Wait(0.2);
        EXPECT_TRUE(Character::RaycastMeleeHitLineOfSight(Hero(), enemy)) << distanceToDoor;
    }
}

}
