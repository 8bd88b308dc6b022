#include "client/battle/TrainingBattle.h"
#include "client/presentation/camera/CameraManager.h"
#include "engine/physics/Collider.h"
#include "engine/scene/Scene.h"
#include "game/battle/session/ChangeSoulController.h"

namespace {

using BX::Core::SingletonManual;
using CameraType = CameraManager::CameraType;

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

/// A battle whose cameras are there before the player's hero.
struct CameraTest : TrainingBattleTest, ICameraStage, IMessageBoardEvents {
    CameraTest() {
        SingletonManual<ICameraStage>::SetInstance(this);
        SingletonManual<IMessageBoardEvents>::SetInstance(this);
        Cameras.Init(*Battle->BattleController);
    }
    ~CameraTest() override {
        Cameras.DeInit();
        SingletonManual<ICameraStage>::SetInstance(nullptr);
        SingletonManual<IMessageBoardEvents>::SetInstance(nullptr);
    }
    const BXList<engine::Handle<ICharacterView>>& Characters() const override { return Shown; }
    void HideObject(engine::Collider&) override {}
    void RunCameraRobbing(const CharacterHuman&) override {}

    CharacterHuman& ShowHero() {
        CharacterHuman& hero = SendHero();
        auto& view = engine::Scene::Create("hero").Add<ShownFighter>();
        view.Fighter = &hero;
        Shown.Add(engine::Handle<ICharacterView>(view));
        EventCharacterRegistered.SafeInvoke(view);
        return hero;
    }
    void LateTick(int32_t frames = 1) {
        for (; frames > 0; frames--) {
            Application.Step();
            Tick();
            Cameras.Tick();
            Cameras.LateTick();
        }
    }
    IntellectualCameraController& Follow() { return *Cameras.IntellectualCameraController(); }
    engine::SceneObject& Eye() { return Cameras.MainCamera->GetObject(); }

    CameraManager Cameras;
    BXList<engine::Handle<ICharacterView>> Shown;
};

TEST_F(CameraTest, TheOverviewGivesWayToACameraBehindThePlayersHero) {
    EXPECT_TRUE(Cameras.IsMain(CameraType::Spectator));
    const CharacterHuman& hero = ShowHero();
    ASSERT_TRUE(Cameras.IsMain(CameraType::Intellectual));
    LateTick(60);
    const Vector3f way = Follow().CurrentViewPoint() - Eye().Position();
    EXPECT_LT(Vector3f::Distance(Follow().CurrentViewPoint(), hero.Position() + Vector3f::up), 1);
    EXPECT_NEAR(way.magnitude(), 7, 0.1);
    EXPECT_NEAR(Follow().CurrentAngle(), 30, 0.1);
    EXPECT_GT(way.Z, 5) << "from behind";
    EXPECT_LT(way.Y, -3) << "from above";
    EXPECT_LT(Vector3f::Angle(way, Eye().Forward()), 1);

    Cameras.SetMainCamera(CameraType::None);
    EXPECT_FALSE(Cameras.MainCamera || Cameras.MainCameraPosition());
    LateTick();
    Cameras.SetMainCamera({.CameraHolder = "camera_free", .TagPos = {1, 2, 3}});
    EXPECT_TRUE(Cameras.IsMain(CameraType::Free));
    EXPECT_EQ(Cameras.MainCameraPosition(), Vector3f(1, 2, 3));
    Cameras.SetMainCamera(CameraType::Animated);
    LateTick();
    EXPECT_TRUE(Cameras.IsMain(CameraType::Intellectual)) << "when the clip is over";
}

TEST_F(CameraTest, EveryArenaHasAnOverview) {
    for (const std::string arena : {"lindisfarne", "paris", "trollheim", "breendalen", "nemeton"})
        EXPECT_EQ(Cameras.LoadCamera(CameraType::Spectator, "camera_battle_spectator_" + arena, true)->Cameras.Count(),
                  1);
}

TEST_F(CameraTest, AWallKeepsTheCameraNear) {
    ShowHero();
    LateTick();
    engine::SceneObject& wall = engine::Scene::Create("wall");
    wall.SetLayer(engine::Layers::Number("Location"));
    wall.SetPosition(Follow().CurrentViewPoint() - Vector3f(0, 0, 3.5f));
    wall.Add<engine::BoxCollider>().SetSize({60, 60, 1});
    LateTick(2);
    const Vector3f way = Follow().CurrentViewPoint() - Eye().Position();
    EXPECT_LT(way.Z, 3);
    EXPECT_GT(way.Z, 1);
}

TEST_F(CameraTest, ACutOffZoomLeavesNoTrace) {
    CharacterHuman& hero = ShowHero();
    LateTick(60);
    const float usual = Cameras.MainCamera->FieldOfView;
    Follow().ChangeSoul(hero);
    LateTick(10);
    EXPECT_GT(Cameras.MainCamera->FieldOfView, usual);
    Cameras.SetTargetCharacter(base::Make<PointCameraTarget>(Vector3f(5, 0, 5), 1, Quaternion::identity));
    LateTick(60);
    EXPECT_FLOAT_EQ(Cameras.MainCamera->FieldOfView, usual);
    EXPECT_LT(Vector3f::Distance(Follow().CurrentViewPoint(), {5, 1, 5}), 0.1);
}

TEST_F(CameraTest, EachBoardThatGoesGivesTheCameraBack) {
    ShowHero();
    EventHideMessage.SafeInvoke();
    EXPECT_TRUE(Cameras.IsEnabledStateController());
    EventShowMessage.SafeInvoke();
    EventShowMessage.SafeInvoke();
    EventHideMessage.SafeInvoke();
    EXPECT_FALSE(Cameras.IsEnabledStateController());
    EventAllMessageBoardsHidden.SafeInvoke();
    EXPECT_TRUE(Cameras.IsEnabledStateController());
}

TEST(MathCamera, GoesBackUntilItSeesAnEnemy) {
    const MathCamera square(1, 90);
    EXPECT_NEAR(square.GetCameraDeviation({3, 0, 1}, {}, {}), 2, 1e-4);
    EXPECT_NEAR(square.GetCameraDeviation({1, 0, 3}, {}, {}), 0, 1e-4);
    EXPECT_NEAR(square.GetCameraDeviation({1, 0, 3}, {}, {0, 90, 0}), 2, 1e-4) << "it looks along x";
}

}
