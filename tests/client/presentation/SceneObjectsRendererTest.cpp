#include "client/presentation/battle/SceneObjectsRenderer.h"

#include "client/battle/TrainingBattle.h"

namespace {

struct ShownShip : RendererObject {
    void Tick(Vector3f, base::Ptr<Character>) override { Ticks++; }
    void LateTick() override { LateTicks++; }
    int32_t Ticks = 0, LateTicks = 0;
    RECORD(ShownShip)
};
DESCRIBE(ShownShip, Base<RendererObject>)

struct ShownShips : SceneObjectsRenderer<ShownShip, Drakar> {
    ZR_Core::Managers::ObjectManager<Drakar>& GetManager() const override { return *BattleController->DrakarManager; }
    std::string ControllerHolderName() const override { return "ShownShips"; }
    std::string GetTemplatePath(const Drakar&) const override { return "templates/scripts/ShownShip"; }
};

TEST_F(TrainingBattleTest, EveryShipIsShownUntilItLeaves) {
    auto& manager = *Battle->BattleController->DrakarManager;
    ASSERT_TRUE(RunUntil(5, [&] { return manager.Objects.Count() > 1; }));
    const auto shown = base::Make<ShownShips>();
    shown->Init(*Battle->BattleController);
    const int32_t count = manager.Objects.Count();
    EXPECT_EQ(shown->Renderers().Count(), count);

    int32_t known = 0;
    const Handler<ShownShip&> add = [&](ShownShip&) { known++; }, remove = [&](ShownShip&) { known--; };
    shown->StartRenderersCollection(add, remove);
    EXPECT_EQ(known, count);

    const base::Ref<Drakar> ship = manager.Objects[0];
    const auto view = shown->GetRenderer<ShownShip>(*ship);
    ASSERT_TRUE(view);
    EXPECT_EQ(view->GetRuntime<Drakar>(), ship.Get());
    EXPECT_EQ(view->GetObject().Position(), ship->Position());
    shown->Tick();
    shown->LateTick();
    EXPECT_TRUE(view->Ticks == 1 && view->LateTicks == 1);

    manager.DeregisterImmediate(*ship);
    EXPECT_FALSE(shown->GetRenderer<ShownShip>(*ship));
    EXPECT_EQ(known, count - 1);
    shown->StopRenderersCollection(add, remove);
    EXPECT_EQ(known, 0);
    shown->DeInit();
    EXPECT_EQ(shown->Renderers().Count(), 0);
}

}
