#include "client/battle/WholeBattle.h"

namespace {

TEST_F(WholeBattle, IsFoughtToItsResultAndTheNextOneFollows) {
    WaitUntilLoaded();
    EXPECT_TRUE(RunUntil(10, [] { return IsIn(BattleSessionState::Battle); }));
    EXPECT_TRUE(RunUntil(700, [] { return IsIn(BattleSessionState::BattleFinished); }));
    WaitUntilLoaded();
    EXPECT_TRUE(RunUntil(10, [] { return IsIn(BattleSessionState::Battle); }));
    EXPECT_THAT(Errors, testing::IsEmpty());
}

}
