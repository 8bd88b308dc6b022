/*
 * Connects a collection of renderers to the ships of a training battle and checks that views come
 * and go with the ships. Init creates a view for each ship that is already there, Tick and
 * LateTick are passed on to the views, and the collection follows the manager until DeInit removes
 * the remaining views.
 */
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
    /// This template has no file, so the engine generates it.
    std::string GetTemplatePath(const Drakar&) const override { return "templates/scripts/ShownShip"; }
};

TEST_F(TrainingBattleTest, EveryShipIsShownUntilItLeaves) {
    auto& manager = *Battle->BattleController->DrakarManager;
    // With at least two ships, a view is left when the first ship goes.
    ASSERT_TRUE(RunUntil(5, [&] { return manager.Objects.Count() > 1; }));
    const auto shownShips = base::Make<ShownShips>();
    shownShips->Init(*Battle->BattleController);
    const int32_t count = manager.Objects.Count();
    EXPECT_EQ(shownShips->Renderers().Count(), count);

    int32_t rendererCount = 0;
    const Handler<ShownShip&> add = [&](ShownShip&) { rendererCount++; }, remove = [&](ShownShip&) { rendererCount--; };
    // Views that exist already are reported through add at once, and StopRenderersCollection
    // reports the remaining ones through remove, so the count returns to 0.
    shownShips->StartRenderersCollection(add, remove);
    EXPECT_EQ(rendererCount, count);

    const base::Ref<Drakar> ship = manager.Objects[0];
    const auto view = shownShips->GetRenderer<ShownShip>(*ship);
    ASSERT_TRUE(view);
    EXPECT_EQ(view->GetRuntime<Drakar>(), ship.Get());
    EXPECT_EQ(view->GetObject().Position(), ship->Position());
    shownShips->Tick();
    shownShips->LateTick();
    EXPECT_TRUE(view->Ticks == 1 && view->LateTicks == 1);

    // The view has to go within this call, without another tick.
    manager.DeregisterImmediate(*ship);
    EXPECT_FALSE(shownShips->GetRenderer<ShownShip>(*ship));
    EXPECT_EQ(rendererCount, count - 1);
    shownShips->StopRenderersCollection(add, remove);
    EXPECT_EQ(rendererCount, 0);
    shownShips->DeInit();
    EXPECT_EQ(shownShips->Renderers().Count(), 0);
}

}
