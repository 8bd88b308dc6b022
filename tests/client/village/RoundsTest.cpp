#include "client/DisabledTutorial.h"
#include "client/ShortBattles.h"
#include "client/village/GameUiTest.h"
#include "client/village/LeagueControllerClient.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/actions/FriendActions.h"
#include "protocol/metagame/StatisticCommands.h"
#include "screens/shared/SubpanelsContainer.h"
#include "ui/screens/PanelType.h"

namespace {

/// Multiplayer battles of three seconds. Their hosts and the servers are separate programs, so everything runs in real
/// time.
struct RoundsTest : private ShortBattles, GameUiTest {
    RoundsTest() : ShortBattles(3) {
        Game->Start();
        WaitForVillage();
    }
    ~RoundsTest() override {
        CloseGame();
        Game.reset();
    }
    using GameUiTest::Step;
    void Step(double seconds) override {
        std::this_thread::sleep_until(m_lastFrame + std::chrono::microseconds(int(1e6 * std::min(seconds, 0.033))));
        const auto now = std::chrono::steady_clock::now();
        RunFrame(std::chrono::duration<double>(now - std::exchange(m_lastFrame, now)).count());
    }
    void WaitFor(const std::string& screen) {
        RunUntil([&] { return ShownScreen() == screen; });
    }

    static std::string DescribePossessions() {
        const VillageControllerClient& village = ::Village();
        return base::Format("silver {0}, gold {1}, fame {2}, trophies {3}", village.Silver(), village.Gold(),
                            village.BattlePoints(), PlayerLeague().Trophies());
    }

    /// Likes another player of the battle. Returns their account.
    static int32_t LikeSomebody() {
        const auto& otherPlayer = *Session().SessionInfoPlayers.Find(
            [](const auto& player) { return player->AccountID != Session().AccountID(); });
        BattleClient().SetAccountRateType(*otherPlayer, ZR_Core::RateAccountType::Like);
        return otherPlayer->AccountID;
    }
    /// Returns the number of likes on the player's page.
    int32_t CountLikes(int32_t account) {
        const auto page = PlayerActions::GetPlayerStatisticInfo(account, {});
        RunUntil([&] { return page.IsCompleted(); });
        return page.GetResult()->LikesCount;
    }

    const DisabledTutorial NoTutorial;

private:
    std::chrono::steady_clock::time_point m_lastFrame = std::chrono::steady_clock::now();
};

/// ROUNDS=20 in the environment plays more rounds.
TEST_F(RoundsTest, LeadFromTheVillageIntoABattleAndHome) {
    for (int round = EnvironmentNumber("ROUNDS", 1); round > 0; --round) {
        AnswerAllBoards();
        Press("things/battle/play");
        WaitUntilStable();
        PressFirst("play");
        WaitFor("BattleQueuePanel");
        // The player chats until the battle starts. Nobody has to accept a battle with a single human player.
        SubpanelsContainer::Open(PanelType::CommunicationsPanel);
        WaitFor("BattleSubpanels");
        const int32_t likedPlayer = LikeSomebody();
        while (ShownScreen() == "BattleSubpanels") { // the button takes a while to appear
            RunFor(1);
            Press("buttons/village");
        }
        WaitForVillage();
        const auto answeredBoards = AnswerAllBoards();
        const std::string possessions = DescribePossessions();
        EXPECT_THAT(answeredBoards, testing::Contains("BattleResultsPanel"));
        EXPECT_GT(CountLikes(likedPlayer), 0);

        ZRApplication::BeginRestart(); // the host sends the player's data again
        RunUntil([] { return !ClientProgram::IsVillageShown(); });
        WaitForVillage();
        EXPECT_EQ(DescribePossessions(), possessions);
    }
}

}
