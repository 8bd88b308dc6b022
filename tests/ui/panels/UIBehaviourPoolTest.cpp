/*
 * Takes widgets from a pool, gives them to a panel and checks both ways back: the panel releases a
 * widget and has returned it after its next tick, or the caller returns it directly. Returned
 * widgets wait, inactive and without a parent, until they are taken again or destroyed with the
 * pool.
 */
#include "ui/panels/UIBehaviourPool.h"

#include "engine/Headless.h"

namespace BX::Core::Engine::test {

struct TestCoin : UIBehaviourBase {
    RECORD(TestCoin)
};
DESCRIBE(TestCoin, Base<UIBehaviourBase>)

namespace {

struct UIBehaviourPoolTest : engine::Headless {};

TEST_F(UIBehaviourPoolTest, WidgetsReturnWhenTheirPanelReleasesThem) {
    auto& prototype = engine::Scene::Create("coin");
    prototype.Add<TestCoin>();
    Panel& panel = engine::Scene::Create("panel").Add<Panel>();
    panel.GetObject().SetLocalScale({0.01f, 0.01f, 0.01f}); // as on a canvas
    panel.Init(nullptr);
    const auto pool = base::Make<UIBehaviourPool<TestCoin>>();
    pool->Init(prototype, panel, 1);

    TestCoin& first = pool->GetFromPool();
    TestCoin& second = pool->GetFromPool();
    for (TestCoin* coin : {&first, &second}) {
        coin->GetObject().SetParent(panel.GetObject(), engine::Keep::LocalTransform);
        panel.AddBehaviour(*coin);
    }
    panel.RemoveBehaviour(first);
    panel.Tick();
    EXPECT_EQ(pool->CurrentPoolObjectCount(), 1);
    EXPECT_FALSE(first.GetObject().IsActive());
    EXPECT_FALSE(first.GetObject().Parent());
    // If leaving the panel kept the world size, the scale would go from 1 to 0.01, and to 0.0001
    // after the next use.
    EXPECT_EQ(first.GetObject().LocalScale(), Vector3f(1, 1, 1)) << "otherwise widgets would shrink with each use";
    pool->ReturnToPool(second);
    EXPECT_FALSE(second.IsInited());
    EXPECT_EQ(pool->TakenPoolObjectCount(), 0);
    EXPECT_EQ(&pool->GetFromPool(), &second) << "the widget that was returned last";

    // The first coin is still in the pool, since the second one was just taken out again.
    const engine::Handle<TestCoin> unusedCoin = first;
    pool->DeInit();
    EXPECT_FALSE(unusedCoin) << "it should be destroyed with the pool";
    panel.DeInit();
}

}

}
