/*
 * Puts a mark into a panel in the scene and checks how it reacts to its distance from the camera,
 * to a wall in between, and to the time that passes while it moves another object. The fixture
 * plays the battle view itself and supplies the camera. Distances take effect in MoveTo(), which
 * steps the physics before the panel ticks, because the sight check depends on up-to-date
 * colliders.
 */
#include "ui/places/ScenePlaces.h"

#include "arena/bridge/IBattleView.h"
#include "engine/physics/Collider.h"
#include "engine/ui/CanvasTest.h"
#include "ui/panels/Panel.h"

namespace {

using ZR_Client::UI::SmoothObjectMover;
using ZR_Client::UI::Common::DistanceBehaviour;

/// A widget in a battle, seen by a camera at the origin.
struct ScenePlacesTest : engine::Headless, IBattleView {
    ScenePlacesTest() { BX::Core::SingletonManual<IBattleView>::SetInstance(this); }
    ~ScenePlacesTest() override {
        // The panel ends while the battle view is still registered. The registration is removed
        // afterwards, since it points to this fixture.
        if (Screen) Screen->DeInit();
        BX::Core::SingletonManual<IBattleView>::SetInstance(nullptr);
    }
    engine::SceneObject& Show(const std::string& component) {
        engine::DesignFile file;
        const auto design = engine::ReadTemplate(
            R"({ "components": [ { "type": "Panel" } ], "children": [ { "name": "mark", "components": [ )" + component +
                R"( ] }, { "name": "thing", "components": [ { "type": "MeshRenderer" } ] } ] })",
            file);
        // A misspelt type or field in a test's design shows up here instead of as a puzzling
        // failure later.
        EXPECT_THAT(file.Errors, testing::ElementsAre());
        Screen = engine::Instantiate(*design).Get<Panel>();
        Screen->Init(nullptr);
        Screen->Show();
        return *Screen->GetObject().Find("mark");
    }
    void MoveTo(engine::SceneObject& mark, float distance) {
        mark.SetPosition({0, 0, distance});
        App->Step(0.02); // updates the physics
        Screen->Tick();
    }

    engine::Handle<engine::Camera> MainCamera() const override { return Camera; }
    bool IsUI(Vector2f) const override { return false; }
    bool IsOverDebugMenu(Vector2f) const override { return false; }
    base::Ptr<IRendererTarget> RendererOf(const Character&) const override { return {}; }

    engine::Handle<engine::Camera> Camera = engine::Scene::Create("camera").Add<engine::Camera>();
    engine::Handle<Panel> Screen;
};

TEST_F(ScenePlacesTest, AMarkGrowsWithTheDistance) {
    auto& mark = Show(R"({ "type": "ScaleToCameraBehaviour", "HideAfterDistance": 20 })");
    // By default, the scale grows from 1 at 0.5 m to 3 at 10 m.
    for (const auto& [distance, scale] : {std::pair(0.1f, 1.0f), {5.25f, 2.0f}, {20.0f, 3.0f}, {20.1f, 0.0f}}) {
        MoveTo(mark, distance);
        // The distance 0.1 is below the range and keeps scale 1. 5.25 is halfway between 0.5 and
        // 10, so it gives 2. At 20 the scale is still 3, as the limit itself is included, and
        // beyond it the mark is hidden by a scale of 0.
        EXPECT_NEAR(mark.LocalScale().X, scale, 0.001f) << distance;
    }
}

TEST_F(ScenePlacesTest, AMarkIsShownNearTheCameraWhenNothingStandsBetween) {
    auto& mark = Show(R"({ "type": "VisibilityByPhysicBehaviour" })");
    MoveTo(mark, 15);
    EXPECT_TRUE(mark.IsActive());
    MoveTo(mark, 15.1f);
    EXPECT_FALSE(mark.IsActive());
    auto& wall = engine::Scene::Create("wall");
    wall.Add<engine::BoxCollider>();
    // The wall is between the camera and a mark at 10, but behind a mark at 3.
    wall.SetPosition({0, 0, 5});
    MoveTo(mark, 10);
    EXPECT_FALSE(mark.IsActive());
    MoveTo(mark, 3);
    EXPECT_TRUE(mark.IsActive());
    // At 99 the mark is far beyond the limit of 15, so an active behaviour would hide it.
    mark.Get<DistanceBehaviour>()->Active = false; // the visibility no longer changes
    MoveTo(mark, 99);
    EXPECT_TRUE(mark.IsActive());
}

TEST_F(ScenePlacesTest, AnObjectFliesToItsTarget) {
    auto& mark = Show(R"({ "type": "SmoothObjectMover", "m_target": "@thing", "m_translationCurve":
        { "Keys": [{ "Time": 0, "Value": 0 }, { "Time": 0.5, "Value": 1 }] } })");
    auto& mover = *mark.Get<SmoothObjectMover>();
    int32_t finished = 0;
    mover.EventMovingFinished += [&](const auto&) { ++finished; };
    auto& coin = engine::Scene::Create("coin");
    coin.SetPosition({10, 0, 0});
    mover.Move(coin);
    // These 12 steps take 0.24 of the curve's 0.5 seconds. About 48% of the way from 10 to 0 is
    // done, which leaves 5.2.
    for (int32_t i = 0; i < 12; ++i) App->Step(0.02);
    EXPECT_NEAR(coin.Position().X, 5.2f, 0.3f);
    EXPECT_EQ(finished, 0);
    // Now 27 steps have passed, or 0.54 seconds, so the movement is over.
    for (int32_t i = 0; i < 15; ++i) App->Step(0.02);
    EXPECT_EQ(coin.Position(), Vector3f());
    // The movement has already ended, so breaking it must not raise the event a second time.
    mover.BreakMovementIfActive();
    EXPECT_EQ(finished, 1);
}

}
