/*
 * Checks that flags appear in the scene in answer to the input controller's events. The fixture
 * hands the renderer singleton the battle's controller and input, the test raises events on that
 * same input, and the outcome is read back by looking up the cloned flags by their path.
 */
#include "client/presentation/selection/InputRenderer.h"

#include "base/Describe.h"
#include "client/battle/TrainingBattle.h"

namespace {

/// Shows a fighter of the battle.
struct ShownTarget final : RendererITarget {
    base::Ptr<ITarget> Shown;
    base::Ptr<ITarget> Target() const override { return Shown; }
    RECORD(ShownTarget)
};
DESCRIBE(ShownTarget, Base<RendererITarget>)

struct InputRendererTest : TrainingBattleTest {
    InputRendererTest() {
        SendHero();
        InputRenderer::Instance().GameBegin(*Battle->BattleController, Input);
    }
    // The renderer is a singleton, so it is freed here lest the next test inherit this one's
    // flags.
    ~InputRendererTest() override { InputRenderer::FreeInstance(); }
    static const engine::SceneObject* Find(const char* flag) { return engine::Scene::Find(flag).Get(); }

    InputController& Input = *Battle->InputController();
};

TEST_F(InputRendererTest, AFlagHangsOnWhomThePlayerAimsAt) {
    EXPECT_FALSE(Find("/flag_terrain(Clone)")) << "none is to be seen yet";
    Input.EventSpawnTerrainFlag.SafeInvoke({1, 2, 3});
    ASSERT_TRUE(Find("/flag_terrain(Clone)"));
    EXPECT_EQ(Find("/flag_terrain(Clone)")->Position(), Vector3f(1, 2, 3));

    auto& enemy = engine::Scene::Create("enemy").Add<ShownTarget>();
    enemy.TagFlag = enemy.GetObject();
    enemy.Shown = Input.Player();
    Input.EventLockOnTargetRenderer.SafeInvoke(enemy, {});
    EXPECT_TRUE(Find("/enemy/flag_opponent(Clone)"));
    // The target changes from the shown one to none, which takes the flag off. The second lock-on
    // below shows that it can be hung again.
    Input.Player()->EventChangeTarget.SafeInvoke(*Input.Player(), enemy.Shown, nullptr);
    EXPECT_FALSE(Find("/enemy/flag_opponent(Clone)"));
    Input.EventLockOnTargetRenderer.SafeInvoke(enemy, {});
    EXPECT_TRUE(Find("/enemy/flag_opponent(Clone)"));
}

}
