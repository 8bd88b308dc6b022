/*
 * Plays a whole battle between bots, runs the host until the session reports that the battle has
 * finished, and then checks the scores and the host's errors.
 */
#include "arena/session/LocalBattleSession.h"

#include "arena/BotsBattle.h"
#include "game/battle/score/ScoreController.h"
#include "game/data/kinds/Arenas.h"

#include <gmock/gmock.h>

namespace {

TEST(LocalBattleSession, RunsABattleWithoutGraphicsAndPlayers) {
    BotsBattle host;
    host.Begin(ArenaType::Breendalen);
    EXPECT_TRUE(
        host.RunUntil(600, [&] { return host.BotSession->SessionState() == BattleSessionState::BattleFinished; }));
    // EXPECT_GT is strict, so a team with exactly 500 points fails.
    const auto& scores = *host.BotSession->BattleController->ScoreController;
    // Both teams fight: defeating a hero brings 100 points.
    for (const TeamType team : {TeamType::Team1, TeamType::Team2}) EXPECT_GT(scores.GetScoresByTeam(team), 500);
    EXPECT_THAT(host.Errors, testing::IsEmpty());
}

}
