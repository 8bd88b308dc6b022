#include "app/texts/TextManager.h"
#include "battlehost/Guest.h"
#include "battlehost/HostManager.h"
#include "battlehost/TestOrder.h"
#include "client/battle/WholeBattle.h"
#include "game/balance/BalanceManager.h"
#include "game/balance/GameSettingsLoader.h"
#include "game/battle/score/ScoreController.h"
#include "protocol/battle/ReplayRecorder.h"
#include "screens/ScreenFaults.h"
#include "screens/replays/ReplayMainPanel.h"
#include "screens/replays/ReplaySubpanels.h"
#include "screens/replays/UIReplayFrontend.h"
#include "ui/touch/Control.h"

namespace {

/// A battle whose player has only looked on, for the other test. A host and a client need a process each.
TEST(ReplayTest, DISABLED_IsRecorded) {
    base::ManualClock clock;
    Program<PlainLauncher> program;
    ZR_Core::Managers::BalanceManager::Instance().Load(ZR_Core::GameSettingsLoader(),
                                                       engine::Folders::Content / "balance");
    HostManager host(TestOrder(1), *program.Application);
    const ZR_MultiplayerCore::Guest player(host.Url(), 20001, "in 1");
    while (!host.IsOver()) {
        if (!player.IsPlaying()) base::Thread::Sleep(std::chrono::milliseconds(10)); // the network has its own clock
        clock.Advance(base::TimeSpan::FromSeconds(HostManager::FrameTime));
        host.Frame(HostManager::FrameTime);
    }
    host.Report()->Write(std::getenv("BATTLE_FOLDER"));
    BattleReport::WriteReplay(std::getenv("BATTLE_FOLDER"), host.Replay());
    std::fflush(stdout);
    _exit(0);
}

template <class P> P* Shown() { return dynamic_cast<P*>(ReplayFrontend()->CurrentPanel().Get()); }
void Press(const engine::SceneObject& panel, const char* button) {
    ASSERT_TRUE(panel.Find(button)->IsActiveInHierarchy()) << button;
    auto& control = *panel.Find(button)->Get<BX::Core::Engine::UILegacy::Control>();
    control.Down();
    control.Lift();
}
void Wait(PlayedProgram& client, double seconds) {
    client.RunUntil(seconds, [] { return false; });
}

/// Whatever the display, and in both languages.
void ExpectScreensFit(PlayedProgram& client) {
    for (const char* language : {"russian", "english"}) {
        BX::Core::Engine::TextManager::Instance().SetCurrentLanguage(language);
        EXPECT_THAT(ScreenFaults::FindOnAllDisplays([&] { Wait(client, 0.1); }), testing::IsEmpty()) << language;
    }
}

/// With each player, at each speed, and not at all.
void WatchAsTheyLike(PlayedProgram& client) {
    const engine::SceneObject& panel = Shown<ReplayMainPanel>()->GetObject();
    ExpectScreensFit(client);
    const auto passes = [&client](double seconds) {
        const float before = Battle().CurrBattleTime();
        Wait(client, seconds);
        return Battle().CurrBattleTime() - before;
    };
    Press(panel, "pause");
    EXPECT_EQ(passes(2), 0);
    Press(panel, "pause");
    for (const auto& [name, factor] : {std::pair("X2", 2), {"X4", 4}, {"X1", 1}, {"X2", 2}, {"X4", 4}}) {
        Press(panel, "speed");
        EXPECT_EQ(panel.Find("speed/text")->Get<ZRText>()->Text(), name);
        EXPECT_NEAR(passes(2), 2 * factor, 0.3);
    }
    const int32_t first = Session().AccountID();
    std::set<int32_t> watched;
    for (size_t i = 0; i < size_t(Session().SessionInfoPlayers.Count()); ++i) {
        Press(panel, "watched/next");
        watched.insert(Session().AccountID());
        EXPECT_EQ(panel.Find("watched/next/name")->Get<ZRText>()->Text(), Session().GetLocalPlayerSessionInfo().Name());
        Wait(client, 1);
    }
    EXPECT_EQ(watched.size(), size_t(Session().SessionInfoPlayers.Count()));
    EXPECT_EQ(Session().AccountID(), first);

    Press(panel, "map");
    ASSERT_TRUE(client.RunUntil(5, [] { return Shown<ReplaySubpanels>(); }));
    EXPECT_FALSE(Shown<ReplaySubpanels>()->GetObject().Find("village")->IsActive());
    ASSERT_TRUE(client.RunUntil(5, [] { return IsShow(Shown<ReplaySubpanels>()->State()); }));
    ExpectScreensFit(client);
    Press(Shown<ReplaySubpanels>()->GetObject(), "holder/map/close");
    ASSERT_TRUE(client.RunUntil(5, [] { return Shown<ReplayMainPanel>(); }));
    Press(panel, "map"); // it stays open, until the result takes its place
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

    PlayedProgram client;
    client.Village.WantsBattles = false;
    ASSERT_TRUE(client.RunUntil(60, PlayedProgram::IsHome));
    MainManager::Instance()->Workflow().LoadReplayBattle(
        7, ZR_Core::ReplayUtils::DeserializeReplay(BattleReport::ReadReplay(folder.Path)), 20001);
    ASSERT_TRUE(client.RunUntil(600, [] { return PlayedProgram::IsIn(BattleSessionState::Battle); }))
        << testing::PrintToString(client.Errors);
    WatchAsTheyLike(client);
    ASSERT_TRUE(client.RunUntil(600, [] { return PlayedProgram::IsIn(BattleSessionState::BattleFinished); }))
        << testing::PrintToString(client.Errors);
    const auto& scores = *Battle().ScoreController;
    EXPECT_EQ(scores.GetScoresByTeam(TeamType::Team1), report.Result.Team1TotalScore);
    EXPECT_EQ(scores.GetScoresByTeam(TeamType::Team2), report.Result.Team2TotalScore);
    EXPECT_EQ(Session().Team1->IsTeamWin, report.Result.Team1Win);
    EXPECT_EQ(Session().Team2->IsTeamWin, report.Result.Team2Win);
    EXPECT_EQ(Session().SessionController->EndReason, report.Result.EndReason);

    const engine::SceneObject& menu = Shown<ReplaySubpanels>()->GetObject();
    EXPECT_TRUE(client.RunUntil(10, [&] { return IsShow(menu.Find("holder/statistics")->Get<Subpanel>()->State()); }));
    EXPECT_FALSE(menu.Find("holder/map")->IsActive());
    Wait(client, 3); // the result has settled
    ExpectScreensFit(client);
    EXPECT_EQ(Battle().Speed(), ReplaySpeed::X1);
    Press(menu, "village");
    EXPECT_TRUE(client.RunUntil(60, PlayedProgram::IsHome));
    EXPECT_THAT(client.Errors, testing::IsEmpty());
}

}
