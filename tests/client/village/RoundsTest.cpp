#include "client/NoLessons.h"
#include "client/ShortBattles.h"
#include "client/village/ByHand.h"
#include "client/village/LeagueControllerClient.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "screens/shared/SubpanelsContainer.h"
#include "ui/screens/PanelType.h"

namespace {

/// Multiplayer battles. Their hosts and the servers are separate programs, so everything runs in real time.
struct RoundsTest : private ShortBattles, ByHand {
    RoundsTest() : ShortBattles(3) {
        Game->Start();
        Come();
    }
    ~RoundsTest() override {
        End();
        Game.reset();
    }
    using ByHand::Step;
    void Step(double seconds) override {
        std::this_thread::sleep_until(m_last + std::chrono::microseconds(int(1e6 * std::min(seconds, 0.033))));
        const auto now = std::chrono::steady_clock::now();
        RunFrame(std::chrono::duration<double>(now - std::exchange(m_last, now)).count());
    }
    void WaitFor(const std::string& screen) {
        RunUntil([&] { return Seen() == screen; });
    }

    static std::string Fortune() {
        const VillageControllerClient& village = ::Village();
        return base::Format("silver {0}, gold {1}, valor {2}, trophies {3}", village.Silver(), village.Gold(),
                            village.BattlePoints(), PlayersLeague().Trophies());
    }

    const NoLessons Lessons;

private:
    std::chrono::steady_clock::time_point m_last = std::chrono::steady_clock::now();
};

/// ROUNDS=20 in the environment plays more rounds.
TEST_F(RoundsTest, LeadFromTheVillageIntoABattleAndHome) {
    for (int round = Wish("ROUNDS", 1); round > 0; --round) {
        PressAll();
        const std::string before = Fortune();
        Press("things/battle/play");
        Settle();
        PressFirst("play");
        WaitFor("BattleQueuePanel");
        SubpanelsContainer::Open(PanelType::CommunicationsPanel); // chats until the battle starts: nobody has to accept
        WaitFor("BattleSubpanels");
        while (Seen() == "BattleSubpanels") { // the button takes a while to appear
            Play(1);
            Press("buttons/village");
        }
        Come();
        const auto pressed = PressAll();
        const std::string after = Fortune();
        EXPECT_THAT(pressed, testing::Contains("BattleResultsPanel"));

        ZRApplication::BeginRestart(); // the host sends the player's data again
        RunUntil([] { return !PlayedProgram::IsHome(); });
        Come();
        EXPECT_EQ(Fortune(), after);
    }
}

}
