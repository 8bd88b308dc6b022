#include "client/battle/TrainingBattle.h"

#include "game/battle/world/Drakar.h"

#include <gmock/gmock.h>

namespace {

TEST(TrainingBattle, IsFoughtToItsEnd) {
    TrainingBattle field;
    field.Begin({});
    TutorialBattleSession& battle = *field.Battle;
    EXPECT_EQ(battle.Team1->Players.Count(), 3);
    EXPECT_EQ(battle.Team2->Players.Count(), 3);
    ASSERT_TRUE(field.RunUntil(5, [&] { return battle.SessionState() == BattleSessionState::Battle; }));

    // The player sends a hero, and steers him once he is there.
    SessionInfoPlayer& me = battle.GetLocalPlayerSessionInfo();
    InputController& input = *battle.InputController();
    Drakar& ship = *battle.BattleController->DrakarManager->GetCharacterDrakar(me.AccountID);
    input.SetNextPlayerToSpawn(me, *ship.Characters[0], 0, false, false);
    ASSERT_TRUE(field.RunUntil(15, [&] { return input.Player() != nullptr; }));
    const Vector3f start = input.Player()->Position();
    input.SetPointTarget(start + Vector3f(4, 0, 0), true);
    EXPECT_TRUE(field.RunUntil(5, [&] { return Vector3f::Distance(input.Player()->Position(), start) > 2; }));

    EXPECT_TRUE(field.RunUntil(200, [&] { return battle.SessionState() == BattleSessionState::BattleFinished; }));
    EXPECT_EQ(field.Village.Rows, 1) << "bots get no result";
    EXPECT_TRUE(field.Village.Reason);
    EXPECT_THAT(field.Errors(), testing::IsEmpty());
}

}
