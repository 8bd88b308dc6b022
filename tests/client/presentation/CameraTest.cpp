/*
 * Checks the cameras of a training battle: which one is the main camera, where it stands, what it
 * hides and how it reacts to input. The basic fixture is itself the camera stage and the source of
 * message board events, so the camera manager works against it, and tests read the results from
 * the camera object and the follow camera. They let time pass with RunFrames, which advances the
 * program and the battle before the cameras. The input fixture adds a battle view and a cursor
 * controller and feeds device events to the engine. The last test checks the camera maths without
 * a battle.
 */
#include "arena/bridge/IBattleView.h"
#include "client/battle/TrainingBattle.h"
#include "client/presentation/camera/CameraManager.h"
#include "client/presentation/camera/CameraPostEffects.h"
#include "client/presentation/camera/MathCamera.h"
#include "engine/device/Screen.h"
#include "engine/input/Input.h"
#include "engine/physics/Collider.h"
#include "engine/scene/Scene.h"
#include "game/battle/session/ChangeSoulController.h"
#include "ui/boards/IMessageBoardEvents.h"
#include "ui/devices/CursorController.h"

namespace {

using BX::Core::SingletonManual;
using CameraType = CameraManager::CameraType;

// Stands in for a rendered fighter: the position comes straight from the battle's character, and
// the view counts as visible throughout. Fighter must be set before the view is handed to others,
// since Character() dereferences it.
struct ShownFighter : engine::Component, ICharacterView {
    base::Ptr<CharacterHuman> Fighter;
    CharacterHuman& Character() const override { return *Fighter; }
    Vector3f GetActualPosition() const override { return Fighter->Position(); }
    Quaternion GetRotation() const override { return Quaternion::identity; }
    bool IsRenderVisible() const override { return true; }
    bool Disappearing() const override { return false; }
    bool PreparedForDeregister() const override { return false; }
    RECORD(ShownFighter)
};
DESCRIBE(ShownFighter, Base<engine::Component>)

/// A battle whose cameras exist before the player's hero.
struct CameraTest : TrainingBattleTest, ICameraStage, IMessageBoardEvents {
    CameraTest() {
        // Both interfaces must point to this fixture before Init, so that the cameras can find
        // them from the start.
        SingletonManual<ICameraStage>::SetInstance(this);
        SingletonManual<IMessageBoardEvents>::SetInstance(this);
        Cameras.Init(*Battle->BattleController);
    }
    ~CameraTest() override {
        // The cameras shut down while the stage and the events are still registered. Only then are
        // the pointers cleared, because this object is about to disappear.
        Cameras.DeInit();
        SingletonManual<ICameraStage>::SetInstance(nullptr);
        SingletonManual<IMessageBoardEvents>::SetInstance(nullptr);
    }
    const BXList<engine::Handle<ICharacterView>>& Characters() const override { return ShownCharacters; }
    // Counts calls, not distinct objects, and one object may be reported in several frames. Tests
    // therefore reset the counter and only compare it with zero.
    void HideObject(engine::Collider&) override { HiddenObjectCount++; }
    void RunCameraRobbing(const CharacterHuman&) override {}

    CharacterHuman& ShowHero() {
        CharacterHuman& hero = SpawnHero();
        auto& view = engine::Scene::Create("hero").Add<ShownFighter>();
        // The order matters: the view needs its fighter before it enters the list, and it must be
        // in the list before the event announces it, because listeners may use both at once.
        view.Fighter = &hero;
        ShownCharacters.Add(engine::Handle<ICharacterView>(view));
        EventCharacterRegistered.SafeInvoke(view);
        return hero;
    }
    void RunFrames(int32_t frames = 1) {
        for (; frames > 0; frames--) {
            // The cameras come after the program and the battle, so they follow the positions of
            // this frame and not those of the previous one.
            Program.Step();
            Tick();
            Cameras.Tick();
            Cameras.LateTick();
        }
    }
    IntellectualCameraController& GetFollowCamera() { return *Cameras.IntellectualCameraController(); }
    engine::SceneObject& GetCameraObject() { return Cameras.MainCamera->GetObject(); }

    CameraManager Cameras;
    BXList<engine::Handle<ICharacterView>> ShownCharacters;
    int32_t HiddenObjectCount = 0;
};

TEST_F(CameraTest, ACameraBehindThePlayersHeroReplacesTheOverview) {
    EXPECT_TRUE(Cameras.IsMain(CameraType::Spectator));
    const CharacterHuman& hero = ShowHero();
    ASSERT_TRUE(Cameras.IsMain(CameraType::Intellectual));
    int32_t changes = 0;
    Subscriptions counting;
    // Subscribed only after ShowHero, so the switch from the overview to the hero's camera isn't
    // counted.
    counting.Add(Cameras.EventMainCameraChanged, [&](const auto&) { changes++; });
    RunFrames(60);
    EXPECT_EQ(changes, 0) << "the main camera doesn't change";
    // Points from the camera to the view point, so a positive Z means that the camera is behind,
    // and a negative Y that it is above. With a length of 7.8 and an angle of 20 degrees, Y is
    // about -7.8 * sin(20°) = -2.7 and Z about 7.8 * cos(20°) = 7.3, which satisfies the limits
    // below.
    const Vector3f offset = GetFollowCamera().CurrentViewPoint() - GetCameraObject().Position();
    EXPECT_LT(Vector3f::Distance(GetFollowCamera().CurrentViewPoint(), hero.Position() + Vector3f::up * 2), 1);
    EXPECT_NEAR(offset.magnitude(), 7.8, 0.1);
    EXPECT_NEAR(GetFollowCamera().CurrentAngle(), 20, 0.1);
    EXPECT_GT(offset.Z, 5) << "the camera is behind the hero";
    EXPECT_LT(offset.Y, -2) << "the camera is above the hero";
    EXPECT_LT(Vector3f::Angle(offset, GetCameraObject().Forward()), 1);

    Cameras.SetMainCamera(CameraType::None);
    EXPECT_FALSE(Cameras.MainCamera || Cameras.MainCameraPosition());
    RunFrames();
    Cameras.SetMainCamera({.CameraHolder = "camera_free", .TagPos = {1, 2, 3}});
    EXPECT_TRUE(Cameras.IsMain(CameraType::Free));
    EXPECT_EQ(Cameras.MainCameraPosition(), Vector3f(1, 2, 3));
    // No clip is named here, so one frame is enough for the hero's camera to return.
    Cameras.SetMainCamera(CameraType::Animated);
    RunFrames();
    EXPECT_TRUE(Cameras.IsMain(CameraType::Intellectual)) << "the hero's camera returns after the clip";
}

TEST_F(CameraTest, EveryArenaHasAnOverview) {
    // The loop variable is a std::string because the + below couldn't join two string literals.
    // Exactly one camera must be found under each name, for example camera_battle_spectator_paris.
    for (const std::string arena : {"lindisfarne", "paris", "trollheim", "breendalen", "nemeton"})
        EXPECT_EQ(
            Cameras.LoadCamera(CameraType::Spectator, "camera_battle_spectator_" + arena, /*useArenaEffects*/ true)
                ->Cameras.Count(),
            1);
}

TEST_F(CameraTest, TheOverviewIsInFrontOfThePlayersShips) {
    // The second -30 checks that the camera also returns to a side it has left, so the newest ship
    // decides, not the first one.
    for (const float side : {-30.0f, 30.0f, -30.0f}) {
        DrakarRespawnData ship;
        ship.UID = Battle->BattleController->TargetController->ReserveTargetUID();
        ship.AccountID = Battle->AccountID();
        ship.Position = {side, 0, -20};
        Battle->BattleController->DrakarManager->Create(ship);
        // A positive product means the same sign: for a ship at -30, the camera's X must be
        // negative too, while its forward direction must have a positive X to look back to the
        // middle.
        EXPECT_GT(GetCameraObject().Position().X * side, 0);
        EXPECT_LT(GetCameraObject().Forward().X * side, 0) << "the camera looks inwards";
        EXPECT_LT(GetCameraObject().Forward().Z, 0) << "the camera looks to the sea";
    }
}

TEST_F(CameraTest, AWallKeepsTheCameraNear) {
    ShowHero();
    RunFrames();
    engine::SceneObject& wall = engine::Scene::Create("wall");
    wall.SetLayer(engine::Layers::Number("Terrain"));
    // The box is 1 thick and centred 3.5 behind the view point, so its near face is 3 behind it.
    // The camera, usually more than 5 behind, must come closer than 3 but not collapse into the
    // character.
    wall.SetPosition(GetFollowCamera().CurrentViewPoint() - Vector3f(0, 0, 3.5f));
    wall.Add<engine::BoxCollider>().SetSize({60, 60, 1});
    RunFrames(2);
    const Vector3f offset = GetFollowCamera().CurrentViewPoint() - GetCameraObject().Position();
    EXPECT_LT(offset.Z, 3);
    EXPECT_GT(offset.Z, 1);
    // Now the near face is only 0.8 - 0.5 = 0.3 behind the view point. The camera has hardly any
    // room left, yet its offset must stay positive, or it would look at the hero from the front.
    wall.SetPosition(GetFollowCamera().CurrentViewPoint() - Vector3f(0, 0, 0.8f));
    RunFrames(2);
    EXPECT_GT((GetFollowCamera().CurrentViewPoint() - GetCameraObject().Position()).Z, 0)
        << "the camera never moves past the character";
}

TEST_F(CameraTest, ObjectsThatCoverARobberyOrADeadHeroAreHidden) {
    const base::Ref<CharacterHuman> hero(&ShowHero());
    RunFrames();
    engine::SceneObject& fence = engine::Scene::Create("fence");
    // Unlike the Terrain wall of the previous test, a box on this layer is reported to HideObject.
    fence.SetLayer(engine::Layers::Number("NoCollision"));
    fence.SetPosition(GetFollowCamera().CurrentViewPoint() - Vector3f(0, 0, 2));
    fence.Add<engine::BoxCollider>().SetSize({60, 60, 1});
    RunFrames(2);
    EXPECT_GT(HiddenObjectCount, 0);
    // The robbery camera takes the place of the follow camera, so the same fence is still between
    // it and the hero.
    Cameras.SetMainCamera({.CameraType = CameraType::Robbing,
                           .StartClip = "camera_robbery_great_hall",
                           .TagPos = GetCameraObject().Position()});
    // Without this reset, the calls made for the follow camera would satisfy the check below.
    HiddenObjectCount = 0;
    RunFrames(2);
    EXPECT_TRUE(Cameras.IsMain(CameraType::Robbing));
    EXPECT_GT(HiddenObjectCount, 0);
    Cameras.SetMainCamera(CameraType::Intellectual);
    Battle->BattleController->CharacterManager->DeregisterImmediate(*hero);
    // Makes sure that the follow camera has really lost its hero. Otherwise the last check would
    // only repeat the first one with a living hero.
    ASSERT_FALSE(GetFollowCamera().IsCoreValid());
    HiddenObjectCount = 0;
    RunFrames(2);
    EXPECT_GT(HiddenObjectCount, 0);
}

TEST_F(CameraTest, ANarrowWindowMovesTheCameraBackToShowEnemies) {
    const CharacterHuman& hero = ShowHero();
    Battle->SceneController->BehaviourManager()->RemoveListener(); // stops the bots
    // The result points to an element of the list, which is itself a pointer, hence the double
    // dereference below. It is null if nobody belongs to another team.
    const auto* found = Battle->BattleController->CharacterManager->Humans().Find(
        [&](const auto& human) { return human->TeamUID() != hero.TeamUID(); });
    ASSERT_TRUE(found);
    CharacterHuman& enemy = **found;
    auto& view = engine::Scene::Create("enemy").Add<ShownFighter>();
    view.Fighter = &enemy;
    // The enemy's view is only added to the list, without the registration event. That is enough
    // for the follow camera to count the enemy among the fighting characters.
    ShownCharacters.Add(engine::Handle<ICharacterView>(view));
    const auto getDistance = [&] {
        // The enemy is put back to the same place beside and in front of the hero before each
        // measurement, so only the window size differs between the two distances. The 30 frames
        // give the camera time to settle.
        enemy.Relocate(hero.Position() + Vector3f(1.5f, 0, 2.2f));
        RunFrames(30);
        EXPECT_EQ(GetFollowCamera().FightingCharacters().Count(), 1);
        return Vector3f::Distance(GetFollowCamera().CurrentViewPoint(), GetCameraObject().Position());
    };
    const float usualDistance = getDistance();
    // The aspect ratio becomes 600 / 800 = 0.75, so the picture is narrower than it is high, and
    // an enemy at the side only fits in from further away.
    engine::Screen::Current().SetSize({600, 800}, /*isFullScreen*/ false);
    EXPECT_GT(getDistance(), usualDistance + 0.5f);
}

TEST_F(CameraTest, AnInterruptedZoomIsUndone) {
    CharacterHuman& hero = ShowHero();
    RunFrames(60);
    const float usualFieldOfView = Cameras.MainCamera->FieldOfView;
    GetFollowCamera().ChangeSoul(hero);
    RunFrames(10);
    // Proves that the zoom is still in progress when the target changes below. If it had already
    // ended, the test would show nothing about an interruption.
    EXPECT_GT(Cameras.MainCamera->FieldOfView, usualFieldOfView);
    // The new target is a fixed point instead of a character. The camera looks 2 above it, as it
    // does with the hero, so {5, 0, 5} leads to a view point of {5, 2, 5}.
    Cameras.SetTargetCharacter(
        base::Make<PointCameraTarget>(Vector3f(5, 0, 5), hero.AccountID(), Quaternion::identity));
    RunFrames(60);
    // This comparison allows only rounding errors, so the old value must be restored, not just
    // approached.
    EXPECT_FLOAT_EQ(Cameras.MainCamera->FieldOfView, usualFieldOfView);
    EXPECT_LT(Vector3f::Distance(GetFollowCamera().CurrentViewPoint(), {5, 2, 5}), 0.1);
}

TEST_F(CameraTest, TheCameraIsLockedUntilAllBoardsAreClosed) {
    ShowHero();
    // A hide without a show mustn't be remembered. If it were counted as -1, the two shows and one
    // hide below would add up to 0 and unlock the camera, although one board is still open.
    EventHideMessage.SafeInvoke();
    EXPECT_TRUE(Cameras.IsEnabledStateController());
    EventShowMessage.SafeInvoke();
    EventShowMessage.SafeInvoke();
    EventHideMessage.SafeInvoke();
    EXPECT_FALSE(Cameras.IsEnabledStateController());
    // Unlocks the camera although one show has had no matching hide, so this event overrides the
    // count.
    EventAllMessageBoardsHidden.SafeInvoke();
    EXPECT_TRUE(Cameras.IsEnabledStateController());
}

/// Records the colour with which an effect tints the edges of the picture.
struct RecordingPostEffectTarget final : engine::PostEffectTarget {
    engine::Color LastEdgeColor;
    // Each call overwrites the colour, so the one that remains belongs to the last material
    // applied in the pass.
    void Apply(const engine::Material& material) override { LastEdgeColor = material.ColorOf("_VignetteColor"); }
    void Blur(int32_t, float) override {}
    void AddShafts(Vector2f, engine::Color, engine::Color, float) override {}
    void ApplyAmbientOcclusion(const engine::AmbientOcclusion&) override {}
};

TEST_F(CameraTest, PostEffectsShowTheStateOfTheFighter) {
    CharacterHuman& hero = ShowHero();
    const auto effects = GetCameraObject().Get<CameraPostEffects>();
    const auto getEdgeColor = [&](int32_t frames) {
        RunFrames(frames);
        // A new target for each measurement, so that no colour from an earlier one can be mistaken
        // for the current one.
        RecordingPostEffectTarget picture;
        static_cast<engine::IPostEffect&>(*effects).OnPostProcess(picture);
        return picture.LastEdgeColor;
    };
    const auto hitAndGetRedness = [&](float fraction, bool isBlocked) {
        PunchInfo punch;
        // The damage is a fraction of the full health, so the expected flash doesn't depend on the
        // hero's balance values. The event is raised directly: the effects see a hit, without a
        // real attack.
        punch.m_damageDone = hero.HealthController->MaxHealth() * fraction;
        punch.m_beBlocked = isBlocked;
        hero.EventCharacterPunched.SafeInvoke(hero, hero, punch);
        // Three frames after the hit, the flash must still be visible. After 30 more frames, a
        // check below expects the usual colour again.
        return getEdgeColor(3).Red;
    };
    const engine::Color usualColor = getEdgeColor(1);
    EXPECT_FLOAT_EQ(hitAndGetRedness(0, true), usualColor.Red)
        << "the edges don't flash if a hit was blocked completely";
    const float slight = hitAndGetRedness(0.05f, false);
    EXPECT_GT(slight, usualColor.Red + 0.2f);
    EXPECT_GT(hitAndGetRedness(0.5f, false), slight);
    EXPECT_EQ(getEdgeColor(30), usualColor);
    // From here on, the tint comes from a lasting state and not from a fading flash, so only a
    // change of the target can explain its end below.
    hero.ModifyInvisibilityState(InvisibilityState::Invisible, {});
    EXPECT_NE(getEdgeColor(1), usualColor);
    Cameras.SetTargetCharacter(base::Make<PointCameraTarget>(Vector3f(), hero.AccountID(), Quaternion::identity));
    EXPECT_EQ(getEdgeColor(1), usualColor) << "the camera doesn't follow a character any more";
}

// ---- The player's input

/// The follow camera of a player whose screens cover the lower edge of the display. FollowCameraInput.h explains the
/// input types.
struct CameraInputTest : CameraTest, IBattleView {
    CameraInputTest() {
        BX::Core::SingletonManual<IBattleView>::SetInstance(this);
        (void)CursorController::CreateInstanceAsync();
        ShowHero();
        // Lets the camera come to rest, so that later differences in yaw and pitch are caused by
        // the input alone.
        RunFrames(60);
        CursorController::Instance().SetIsNeedShowCursor(false); // as in a battle
        UseInputType(CameraInputType::Second);
    }
    // Undoes the constructor in reverse: the cursor controller goes first, while the battle view
    // is still registered.
    ~CameraInputTest() override {
        (void)CursorController::DisposeInstanceAsync();
        BX::Core::SingletonManual<IBattleView>::SetInstance(nullptr);
    }
    engine::Handle<engine::Camera> MainCamera() const override { return Cameras.MainCamera; }
    // The lowest ten pixels belong to the screens. A finger at ScreenPoint(0.8f, 0) is therefore
    // on a button, while one at half the height is not.
    bool IsUI(Vector2f point) const override { return point.Y < 10; }
    /// In a replay, this is false, so taps on the battlefield do nothing. The camera must still turn.
    bool IsBattlefieldVisible() const override { return false; }
    bool IsOverDebugMenu(Vector2f) const override { return false; }
    base::Ptr<IRendererTarget> RendererOf(const Character&) const override { return {}; }

    void UseInputType(CameraInputType type) {
        GetFollowCamera().GetObject().Get<FollowCameraInput>()->SetInputType(type);
    }
    template <class... Events> void Report(Events... events) {
        (engine::Input::Current().Report(events), ...);
        // All events of one call arrive in the same frame. Ten calls with one event each take ten
        // frames.
        RunFrames();
    }
    /// Converts fractions of the screen size to pixels.
    static Vector2f ScreenPoint(float x, float y) {
        const Vector2i size = engine::Screen::Current().Size();
        return {x * float(size.X), y * float(size.Y)};
    }
    /// Moves the finger in ten steps.
    void Drag(int64_t finger, Vector2f from, Vector2f to) {
        // No FingerUp follows the moves, so the finger stays on the screen after the drag. The
        // pinch test relies on this: its second finger joins one that was dragged before.
        Report(engine::FingerDown{finger, from});
        for (int i = 1; i <= 10; i++) {
            const float fraction = float(i) / 10;
            Report(
                engine::FingerMove{finger, {from.X + (to.X - from.X) * fraction, from.Y + (to.Y - from.Y) * fraction}});
        }
    }
    float Yaw() { return GetCameraObject().EulerAngles().Y; }
    float Pitch() { return GetFollowCamera().CurrentAngle(); }
};

TEST_F(CameraInputTest, AMouseTurnsAndItsWheelZooms) {
    const float yaw = Yaw(), pitch = Pitch();
    // Ten moves of 0.01 add up to a tenth of the screen in both directions. With this input type,
    // only the horizontal part has an effect, so the pitch must stay the same.
    for (int i = 0; i < 10; i++) Report(engine::MouseMove{ScreenPoint(0.5f, 0.5f), ScreenPoint(0.01f, 0.01f)});
    RunFrames(20);
    EXPECT_NEAR(Yaw() - yaw, 22, 4) << "the mouse moved by a tenth of the screen";
    EXPECT_NEAR(Pitch(), pitch, 0.01f);
    Report(engine::WheelTurn{1});
    EXPECT_NEAR(Pitch(), pitch - 6, 0.1f) << "the wheel moves the camera nearer";

    UseInputType(CameraInputType::Third);
    for (int i = 0; i < 10; i++) Report(engine::MouseMove{ScreenPoint(0.5f, 0.5f), ScreenPoint(0, 0.01f)});
    Report(engine::WheelTurn{1});
    RunFrames(20);
    // The 6 degrees are left from the wheel step above, and the mouse takes away about 13 more.
    // The tolerance of 3 is smaller than a wheel step, so a wheel that still worked would be
    // noticed.
    EXPECT_NEAR(Pitch(), pitch - 6 - 13, 3) << "now the mouse changes the pitch, and the wheel doesn't";

    const float previousYaw = Yaw();
    // The key is never released, so the cursor is still shown during the moves below.
    Report(engine::KeyChange{engine::Key::Space, true}); // shows the cursor
    for (int i = 0; i < 10; i++) Report(engine::MouseMove{ScreenPoint(0.5f, 0.5f), ScreenPoint(0.01f, 0)});
    EXPECT_NEAR(Yaw(), previousYaw, 0.01f);
}

TEST_F(CameraInputTest, AStickTurnsBackAtOnce) {
    const float yaw = Yaw();
    const auto turn = [&](float x) {
        Report(engine::PadChange{engine::PadPart::RightStickX, x});
        // Together with the frame in Report, the stick is held for 30 frames. The result is
        // measured from the initial yaw, not from the previous turn, so an equally long turn back
        // must end near 0.
        RunFrames(29);
        return Yaw() - yaw;
    };
    EXPECT_NEAR(turn(1), 92, 8) << "the camera turns by 90 degrees in 0.6 seconds";
    EXPECT_NEAR(turn(-1), 0, 12);
    Cameras.EnableInput(false);
    // The stick is still pushed, but input is off. These 30 frames let any remaining movement fade
    // out, and the ten after them must not change the yaw.
    const float disabledOffset = turn(-1);
    RunFrames(10);
    EXPECT_NEAR(Yaw() - yaw, disabledOffset, 0.01f);
}

TEST_F(CameraInputTest, FingersTurnAndPinchOnTheirHalfOfTheScreen) {
    const float yaw = Yaw(), pitch = Pitch();
    Drag(1, ScreenPoint(0.1f, 0.5f), ScreenPoint(0.4f, 0.5f));
    EXPECT_NEAR(Yaw(), yaw, 0.01f) << "the left half is for the stick";
    // The finger moves by a tenth of the screen in both directions and turns the camera as far as
    // the mouse does. The vertical part is ignored here too.
    Drag(2, ScreenPoint(0.6f, 0.5f), ScreenPoint(0.7f, 0.6f));
    RunFrames(20);
    EXPECT_NEAR(Yaw() - yaw, 22, 4);
    EXPECT_NEAR(Pitch(), pitch, 0.01f);

    // The second finger still rests at 0.7, so the distance between the two grows from 0.1 to 0.95
    // - 0.7 = 0.25 of the width. The first finger, on the left half, takes no part.
    Report(engine::FingerDown{3, ScreenPoint(0.8f, 0.6f)});
    const float turnedYaw = Yaw();
    for (int i = 1; i <= 5; i++) Report(engine::FingerMove{3, ScreenPoint(0.8f + 0.03f * float(i), 0.6f)});
    RunFrames(20);
    EXPECT_LT(Pitch(), pitch - 5) << "the camera zooms in while the fingers move apart";
    EXPECT_NEAR(Yaw(), turnedYaw, 0.01f);

    const float zoomedPitch = Pitch();
    Report(engine::FingerUp{3});
    Report(engine::FingerDown{4, ScreenPoint(0.8f, 0)}); // on a button
    // The same movement as in the pinch above, next to the same resting finger. Only the start on
    // a button differs, so that must be why nothing zooms.
    for (int i = 1; i <= 5; i++) Report(engine::FingerMove{4, ScreenPoint(0.8f + 0.03f * float(i), 0)});
    EXPECT_NEAR(Pitch(), zoomedPitch, 0.01f);
}

TEST(MathCamera, GoesBackUntilItSeesAnEnemy) {
    // With 90 degrees and a square picture, the view reaches 45 degrees to each side, so a point
    // is visible if its sideways offset is at most its depth.
    const MathCamera square(/*aspect*/ 1, /*fieldOfView*/ 90);
    // The offset is 3 and the depth 1, so the camera must go back by 3 - 1 = 2.
    EXPECT_NEAR(square.GetCameraDeviation({3, 0, 1}, /*cameraPos*/ {}, /*eulerCameraAngle*/ {}), 2, 1e-4);
    // An offset of 1 at a depth of 3 is already visible, and the result is 0, not negative.
    EXPECT_NEAR(square.GetCameraDeviation({1, 0, 3}, /*cameraPos*/ {}, /*eulerCameraAngle*/ {}), 0, 1e-4);
    // Turned by 90 degrees, the camera sees the same point at a depth of 1 with an offset of 3, so
    // 2 is needed again.
    EXPECT_NEAR(square.GetCameraDeviation({1, 0, 3}, /*cameraPos*/ {}, /*eulerCameraAngle*/ {0, 90, 0}), 2, 1e-4)
        << "the camera looks along the x axis";
}

}
