#include "client/battle/WholeBattle.h"
#include "client/input/InputController.h"
#include "game/battle/robbing/RobBuildingController.h"
#include "game/characters/CharacterManager.h"

namespace {

struct CompanionsTest : WholeBattle {};

/// The companion returns to its own goals once it has carried out the player's order.
TEST_F(CompanionsTest, RobAHouseWhileThePlayerStandsBeforeIt) {
    WaitUntilLoaded();
    const InputController& input = *MainManager::Instance()->InputController();
    ASSERT_TRUE(RunUntil(60, [&] { return IsIn(BattleSessionState::Battle) && input.Player(); }));
    LetBotPlay(false);
    CharacterHuman& hero = *input.Player();
    const auto companion = Main().BattleController()->CharacterManager->Humans().Find(
        [&](const auto& other) { return other->AccountID() == hero.AccountID() && other.Get() != &hero; });
    ASSERT_TRUE(companion);
    RobBuilding& house = *Main().BattleController()->RobBuildingController->RobBuildings()[0];
    const Vector3f door = house.Desc->WayPointPosition();
    hero.Relocate(door + Vector3f(0, 0, -5));
    (*companion)->Relocate(door + Vector3f(2, 0, -5));
    EXPECT_TRUE(RunUntil(30, [&] { return house.Character == companion->Get(); }));
    EXPECT_THAT(Errors, testing::IsEmpty());
}

}
