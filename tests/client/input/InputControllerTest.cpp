#include "client/input/InputController.h"

#include "WaitUntil.h"
#include "base/Describe.h"
#include "client/battle/TrainingBattle.h"
#include "engine/input/Input.h"
#include "engine/navigation/Navigation.h"
#include "game/characters/CharacterManager.h"
#include "ui/devices/CursorController.h"

namespace {

using engine::FingerDown;
using engine::FingerUp;
using engine::Key;
using engine::KeyChange;

/// The visible part of an enemy, which players can tap.
struct Figure final : engine::Component, IRendererTarget {
    base::Ptr<ITarget> ShownTarget;
    base::Ptr<ITarget> Target() const override { return ShownTarget; }
    RECORD(Figure)
};
DESCRIBE(Figure, Base<engine::Component>)

/// A camera above the field. Only the left edge of the screen is covered.
struct TestBattleView : IBattleView {
    TestBattleView() {
        Camera->GetObject().SetPosition({0, 40, -40});
        Camera->GetObject().SetRotation(Quaternion::LookRotation({0, -1, 1}));
        BX::Core::SingletonManual<IBattleView>::SetInstance(this);
    }
    ~TestBattleView() override { BX::Core::SingletonManual<IBattleView>::SetInstance(nullptr); }
    engine::Handle<engine::Camera> MainCamera() const override { return Camera; }
    bool IsUI(Vector2f point) const override { return point.X < 10; }
    bool IsOverDebugMenu(Vector2f) const override { return false; }
    base::Ptr<IRendererTarget> RendererOf(const Character&) const override { return {}; }
    Vector2f ScreenPointOf(Vector3f position) const {
        const Vector3f point = Camera->WorldToScreen(position);
        return {point.X, point.Y};
    }

    engine::Handle<engine::Camera> Camera = engine::Scene::Create("camera").Add<engine::Camera>();
};

/// The player's hero has spawned, and bots don't attack it.
struct InputControllerTest : TrainingBattleTest {
    explicit InputControllerTest(int32_t totalBattles = 0) : TrainingBattleTest(totalBattles) {
        (void)CursorController::CreateInstanceAsync();
        WaitUntil([&] { return CursorController::Inited(); }, [&] { Program.Step(); });
        SpawnHero();
        Battle->SceneController->BehaviourManager()->RemoveListener(); // the decisions of bots are now ignored
        // All other characters are moved away from the hero.
        for (const auto& human : Battle->BattleController->CharacterManager->Humans())
            if (human != &Hero())
                human->Relocate(human->Position() + Vector3f(0, 0, human->Position().Z > 0 ? 20 : -20));
    }
    ~InputControllerTest() override { (void)CursorController::DisposeInstanceAsync(); }

    /// Reports these events, if any, and runs a frame.
    template <class... Events> void Report(Events... events) {
        (engine::Input::Current().Report(events), ...);
        Program.Step();
        Tick();
    }
    void Wait(float seconds) {
        for (const float end = Now + seconds; Now < end;) Report();
    }
    void Tap(Vector2f point, float seconds = 0.1f, bool isCancelled = false) {
        Report(FingerDown{1, point});
        Wait(seconds);
        Report(FingerUp{1, isCancelled});
        Report();
    }
    /// Returns the position that the hero runs to, or nullopt.
    std::optional<Vector3f> GetMoveTarget() const {
        const auto& target = Hero().Target();
        return target ? std::optional(target->Position()) : std::nullopt;
    }
    CharacterHuman& Hero() const { return *Input.Player(); }
    CharacterHuman& Enemy() const {
        return **Battle->BattleController->CharacterManager->Humans().Find(
            [&](const auto& human) { return human->TeamUID() != Hero().TeamUID(); });
    }

    TestBattleView Screen;
    InputController& Input = *Battle->InputController();
};

TEST_F(InputControllerTest, OnlyAShortTapOnTheBattlefieldSendsTheHeroThere) {
    const Vector3f position = Hero().Position() + Vector3f(6, 0, -3);
    const Vector2f point = Screen.ScreenPointOf(position);
    Tap({5, point.Y});
    Tap(point, 0.3f);
    Tap(point, 0.1f, /*isCancelled*/ true);
    EXPECT_FALSE(GetMoveTarget()) << "taps on screens, long presses and cancelled touches are ignored";
    Input.LockMove = true;
    Tap(point);
    EXPECT_FALSE(GetMoveTarget());
    Input.LockMove = false;
    Tap(point);
    ASSERT_TRUE(GetMoveTarget());
    EXPECT_LT(Vector3f::Distance(*GetMoveTarget(), position), 0.1f);

    Screen.Camera = nullptr;
    Tap(point);
    EXPECT_THAT(Errors, testing::IsEmpty()) << "without a camera, taps are ignored";
}

TEST_F(InputControllerTest, ATapHighOnAWallSendsTheHeroToItsFoot) {
    engine::SceneObject& wall = engine::Scene::Create("wall");
    const Vector3f foot = Hero().Position() + Vector3f(0, 0, 8);
    wall.SetPosition(foot + Vector3f::up * 3);
    wall.SetLayer(engine::Layers::Number("Location"));
    wall.Add<engine::BoxCollider>().SetSize({12, 6, 1});
    wall.Add<engine::NavigationObstacle>().Size = {12, 6, 2};
    Report();
    Tap(Screen.ScreenPointOf(foot + Vector3f(0, 4, -0.5f)));
    ASSERT_TRUE(GetMoveTarget());
    EXPECT_LT(Vector3f::Distance(*GetMoveTarget(), foot), 2);
}

TEST_F(InputControllerTest, TheFirstTapAfterKeysAlsoCounts) {
    auto& inputType = CursorController::Instance().ForcedInputType;
    inputType = CursorController::InputType::MouseKeyboard;
    Report(FingerDown{1, Screen.ScreenPointOf(Hero().Position() + Vector3f(6, 0, -3))});
    inputType.reset(); // the touch is noticed a frame later
    Report();
    Report(FingerUp{1, false});
    EXPECT_TRUE(GetMoveTarget());
}

TEST_F(InputControllerTest, ATapOnAnEnemyTargetsTheEnemyNotTheGround) {
    CharacterHuman& enemy = Enemy();
    enemy.Relocate(Hero().Position() + Vector3f(0, 0, -6));
    enemy.SetDetected(Hero().TeamUID());
    engine::SceneObject& figure = engine::Scene::Create("figure");
    figure.SetPosition(enemy.Position());
    figure.Add<Figure>().ShownTarget = &enemy;
    engine::SceneObject& outline = engine::Scene::Create("outline", figure);
    outline.SetLayer(engine::Layers::Number("LockCollider"));
    outline.Add<engine::BoxCollider>().SetSize({1, 4, 1});
    Input.LockInteract = true;
    Tap(Screen.ScreenPointOf(enemy.Position()));
    EXPECT_NE(Hero().Target(), &enemy);
    Input.LockInteract = false;
    Tap(Screen.ScreenPointOf(enemy.Position()));
    EXPECT_EQ(Hero().Target(), &enemy);
}

TEST_F(InputControllerTest, KeysSteerRelativeToTheCamera) {
    const Vector3f start = Hero().Position();
    Report(KeyChange{Key::D, true});
    Wait(1);
    EXPECT_GT(Hero().Position().X, start.X + 2);
    EXPECT_NEAR(Hero().Position().Z, start.Z, 0.5f);
    Report(KeyChange{Key::D, false});
    Wait(0.5f);
    const Vector3f end = Hero().Position();
    Wait(1);
    EXPECT_LT(Vector3f::Distance(Hero().Position(), end), 0.1f);
}

TEST_F(InputControllerTest, TapsAreIgnoredWhileTheStickIsHeld) {
    const Vector2f point = Screen.ScreenPointOf(Hero().Position() + Vector3f(0, 0, -4));
    Input.IsJoystickShown = true;
    Input.UpdateMoveDirection({1, 0, 0}, /*forcedUpdate*/ false);
    Tap(point);
    EXPECT_FALSE(GetMoveTarget());
    Input.UpdateMoveDirection({}, /*forcedUpdate*/ false);
    Tap(point);
    EXPECT_TRUE(GetMoveTarget());
}

TEST_F(InputControllerTest, TheHeroFightsBackUntilThePlayerSteers) {
    CharacterHuman& enemy = Enemy();
    PunchInfo hit;
    hit.m_enemy = &enemy;
    enemy.HealthController->GodMode = true;
    enemy.SetDetected(Hero().TeamUID());
    enemy.Relocate(Hero().Position() + Vector3f(0, 0, -1.2f));
    Hero().EventTakeHit.SafeInvoke(Hero(), &hit);
    EXPECT_EQ(Hero().Target(), &enemy);
    const auto isAttacking = [this] { return Hero().StateIsAttacking(); };
    EXPECT_TRUE(RunUntil(3, isAttacking));
    Input.IsJoystickShown = true;
    Input.UpdateMoveDirection({0.4f, 0, 0}, /*forcedUpdate*/ false); // a slight movement is enough
    Wait(0.5f);
    Input.UpdateMoveDirection({}, /*forcedUpdate*/ false);
    Wait(1); // until the last attack has ended
    EXPECT_FALSE(RunUntil(3, isAttacking));
}

/// After their first battles, players can have two heroes in the fight.
struct ExperiencedPlayersInputTest : InputControllerTest {
    ExperiencedPlayersInputTest() : InputControllerTest(/*totalBattles*/ 100) {}
};

TEST_F(ExperiencedPlayersInputTest, AHeldKeyAlsoSteersTheNextHero) {
    SessionInfoPlayer& player = Battle->GetLocalPlayerSessionInfo();
    SessionInfoAI& companion = *player.AIs()[0];
    const Drakar& ship = *Battle->BattleController->DrakarManager->GetCharacterDrakar(player.AccountID);
    Input.SetNextPlayerToSpawn(player, *ship.Characters[1], /*slot*/ 1, /*fromBot*/ false,
                               /*changeSoulIfNeeded*/ false);
    ASSERT_TRUE(RunUntil(15, [&] { return companion.CharacterValid(); }));
    Report(KeyChange{Key::D, true});
    for (const bool isRunning : {false, true}) {
        CharacterHuman& next = *Battle->BattleController->CharacterManager->GetCharacterHuman(companion.CharacterUID());
        IInputControllerListener& commands = *Battle;
        if (isRunning) commands.OnSetPointTarget(next, next.Position() + Vector3f(-20, 0, 0), /*run*/ true);
        Wait(0.5f);
        Input.ChangeSoul(player, companion);
        ASSERT_EQ(&Hero(), &next);
        const float start = next.Position().X;
        Wait(1);
        EXPECT_GT(next.Position().X, start + 2) << (isRunning ? "the companion was running" : "it was standing");
    }
    Report(KeyChange{Key::D, false});
    Wait(0.5f);
    Tap(Screen.ScreenPointOf(Hero().Position() + Vector3f(0, 0, -4)));
    EXPECT_TRUE(GetMoveTarget()) << "taps work again";
}

}
