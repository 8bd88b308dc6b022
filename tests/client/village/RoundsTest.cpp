#include "base/File.h"
#include "client/village/ByHand.h"
#include "client/village/VillageControllerClient.h"
#include "engine/device/Folders.h"

#include <fstream>
#include <regex>

namespace {

/// The game's content, with battles that take seconds.
struct ShortBattles : TempFolder {
    ShortBattles() {
        namespace fs = std::filesystem;
        for (const auto& part : fs::directory_iterator("content"))
            if (part.path().filename() != "balance")
                fs::create_symlink(fs::absolute(part.path()), fs::path(Path) / part.path().filename());
        fs::copy("content/balance", fs::path(Path) / "balance", fs::copy_options::recursive);
        const fs::path settings = fs::path(Path) / "balance/battle_settings.json";
        const std::string text =
            std::regex_replace(base::ReadTextFile(settings), std::regex("(\"BattleTime\": )[0-9]+"), "$0112");
        std::ofstream(settings) << text;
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
    void Step(double) override {
        std::this_thread::sleep_until(m_last + std::chrono::milliseconds(33));
        const auto now = std::chrono::steady_clock::now();
        Game->Application->Step(std::chrono::duration<double>(now - std::exchange(m_last, now)).count());
    }
    void WaitFor(const std::string& screen) {
        RunUntil([&] { return Seen() == screen; });
    }

    static std::string Fortune() {
        const VillageControllerClient& village = *VillageSessionClient::Current()->VillageController;
        return base::Format("silver {0}, gold {1}, valor {2}, trophies {3}", village.Silver(), village.Gold(),
                            village.BattlePoints(), VillageSessionClient::Current()->LeagueController().Trophies());
    }

    ShortBattles Content;

private:
    const std::filesystem::path m_contentBefore = engine::Folders::Content;
    std::chrono::steady_clock::time_point m_last = std::chrono::steady_clock::now();
};

/// Each takes half a minute; ROUNDS in the environment says how many there are. It is faster with GALLIUM_NOOP=1, which
/// draws nothing. That needs GALLIUM_THREAD=0 as well, since the driver dies of its own thread after some rounds, and
/// under AddressSanitizer ASAN_OPTIONS=detect_leaks=0, since it keeps gigabytes.
TEST_F(RoundsTest, DISABLED_LeadFromTheVillageIntoABattleAndHome) {
    for (int round = Wish("ROUNDS", 20); round > 0; --round) {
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
