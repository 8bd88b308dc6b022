#include "client/NoLessons.h"
#include "client/ShortBattles.h"
#include "client/village/ByHand.h"
#include "client/village/LeagueControllerClient.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "screens/shared/SubpanelsContainer.h"
#include "ui/screens/PanelType.h"

namespace {

/// Battles against others. Their hosts and the servers are programs of their own, so that time passes as on the wall.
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

/// ROUNDS=20 in the environment asks for more of them.
TEST_F(RoundsTest, LeadFromTheVillageIntoABattleAndHome) {
    for (int round = Wish("ROUNDS", 1); round > 0; --round) {
        PressAll();
        const std::string before = Fortune();
        Press("things/battle/play");
        Settle();
        PressFirst("play");
        WaitFor("BattleQueuePanel");
        SubpanelsContainer::Open(PanelType::CommunicationsPanel); // he chats until it begins: no other has to accept
        WaitFor("BattleSubpanels");
        while (Seen() == "BattleSubpanels") { // it comes slowly
            Play(1);
            Press("buttons/village");
        }
        Come();
        const auto pressed = PressAll();
        const std::string after = Fortune();
        EXPECT_THAT(pressed, testing::Contains("BattleResultsPanel"));

        ZRApplication::BeginRestart(); // his host tells him anew what he has
        RunUntil([] { return !PlayedProgram::IsHome(); });
        Come();
        EXPECT_EQ(Fortune(), after);
    }
}

}
