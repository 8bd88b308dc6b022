#include "battlehost/Guest.h"
#include "battlehost/HostManager.h"
#include "battlehost/TestOrder.h"
#include "client/battle/WholeBattle.h"
#include "game/balance/BalanceManager.h"
#include "game/balance/GameSettingsLoader.h"
#include "game/battle/score/ScoreController.h"
#include "protocol/battle/Replays.h"
#include "ui/manager/UIManager.h"
#include "ui/screens/BattleContainers.h"

namespace {

/// A battle whose player has only looked on, for the other test. A host and a client need a process each.
TEST(ReplayTest, DISABLED_IsRecorded) {
    base::ManualClock clock;
    Program<PlainLauncher> program;
    ZR_Core::Managers::BalanceManager::Instance().Load(ZR_Core::GameSettingsLoader(),
                                                       engine::Folders::Content / "balance");
    HostManager host(TestOrder(1), *program.Application);
    const ZR_MultiplayerCore::Guest player(host.Url(), 20001, "in 1");
    while (!host.Report()) {
        clock.Advance(base::TimeSpan::FromSeconds(HostManager::FrameTime));
        host.Frame(HostManager::FrameTime);
    }
    host.Report()->Write(std::getenv("BATTLE_FOLDER"));
    std::fflush(stdout);
    _exit(0);
}

TEST(ReplayTest, EndsLikeItsBattle) {
    const TempFolder folder;
    const std::string program = std::filesystem::read_symlink("/proc/self/exe");
    ASSERT_EQ(std::system(("GTEST_TOTAL_SHARDS=1 GTEST_SHARD_INDEX=0 BATTLE_FOLDER=" + folder.Path + " " + program +
                           " --gtest_also_run_disabled_tests --gtest_filter=ReplayTest.DISABLED_IsRecorded >" +
                           folder.Path + "/log 2>&1")
                              .c_str()),
              0);
    const BattleReport report = BattleReport::Read(folder.Path).value();

    UIManager::UIReplayFrontend.Serve<UIDebug>(); // until replays have a screen of their own
    PlayedProgram client;
    ZR_Client::ClientWorkflow::LogIn = [&](ZR_Client::ClientWorkflow& workflow) {
        ZR_Core::Managers::BalanceManager::Instance().Load(ZR_Core::GameSettingsLoader(),
                                                           engine::Folders::Content / "balance");
        workflow.LoadReplayBattle(ZR_Core::ReplayUtils::DeserializeReplay(report.Replay), 20001);
    };
    ASSERT_TRUE(client.RunUntil(600, [] { return PlayedProgram::IsIn(BattleSessionState::BattleFinished); }))
        << testing::PrintToString(client.Errors);
    const auto& scores = *Battle().ScoreController;
    EXPECT_EQ(scores.GetScoresByTeam(TeamType::Team1), report.Result.Team1TotalScore);
    EXPECT_EQ(scores.GetScoresByTeam(TeamType::Team2), report.Result.Team2TotalScore);
    EXPECT_EQ(Session().Team1->IsTeamWin, report.Result.Team1Win);
    EXPECT_EQ(Session().Team2->IsTeamWin, report.Result.Team2Win);
    EXPECT_EQ(Session().SessionController->EndReason, report.Result.EndReason);
    EXPECT_THAT(client.Errors, testing::IsEmpty());
}

}
