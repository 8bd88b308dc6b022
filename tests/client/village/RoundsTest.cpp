#include "base/File.h"
#include "client/NoLessons.h"
#include "client/village/ByHand.h"
#include "client/village/LeagueControllerClient.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "engine/device/Folders.h"

#include <fstream>
#include <regex>

namespace {

/// The game's content, with battles that take seconds and begin and end at once.
struct ShortBattles : TempFolder {
    ShortBattles() {
        namespace fs = std::filesystem;
        for (const auto& part : fs::directory_iterator("content"))
            if (part.path().filename() != "balance")
                fs::create_symlink(fs::absolute(part.path()), fs::path(Path) / part.path().filename());
        fs::copy("content/balance", fs::path(Path) / "balance", fs::copy_options::recursive);
        Set("battle_settings", "BattleTime", 3);
        Set("battle_settings", "TimeToStartBattle", 500); // milliseconds
        Set("battle_settings", "DelayAfterBattleEnd", 1);
        Set("general_settings", "BattlePostPrepareTime", 300); // milliseconds
    }

private:
    void Set(const std::string& table, const std::string& name, int value) const {
        const std::string path = Path + "/balance/" + table + ".json";
        const std::regex old("(\"" + name + "\": )[0-9]+");
        const std::string text = std::regex_replace(base::ReadTextFile(path), old, "$01" + std::to_string(value));
        std::ofstream(path) << text;
    }
};

/// Battles against others. Their hosts and the servers are programs of their own, so that time passes as on the wall.
struct RoundsTest : ByHand {
    RoundsTest() {
        engine::Folders::Content = Content.Path;
        Game->Start();
        Come();
    }
    ~RoundsTest() override {
        End();
        Game.reset();
        engine::Folders::Content = m_contentBefore;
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

    ShortBattles Content;
    const NoLessons Lessons;

private:
    const std::filesystem::path m_contentBefore = engine::Folders::Content;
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
        Press("buttons/accept");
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
