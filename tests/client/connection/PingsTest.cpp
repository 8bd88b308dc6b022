/*
 * Checks how the client measures delays and clock differences, and how it reacts to pauses of the
 * game. Pings to battle hosts are replaced by TestPing objects that a test answers by hand, so it
 * controls when a measurement can go on. The tests of the clock and of pauses enter the village
 * and work with simulated time, so they don't have to wait for minutes.
 */
#include "client/connection/PingTracker.h"
#include "client/connection/ServersTest.h"
#include "engine/device/Device.h"
#include "engine/scene/World.h"
#include "village/session/GameTime.h"

namespace {

using testing::ElementsAre;

struct PingsTest : ServersTest {};

// Stays unfinished with a time of -1 until the test sets IsAnswered; then the time is 40.
struct TestPing final : IPing {
    explicit TestPing(std::string ip) : Address(std::move(ip)) {}
    const std::string& Ip() const override { return Address; }
    int32_t Time() const override { return IsAnswered ? 40 : -1; }
    bool IsDone() override { return IsAnswered; }
    const std::string Address;
    bool IsAnswered = false;
};

TEST_F(PingsTest, MeasureOneClusterAfterAnother) {
    BattleHostsPings& pings = Servers().BattleHostsPings;
    std::vector<base::Ref<TestPing>> startedPings;
    pings.MakePing = [&](const std::string& address) {
        return startedPings.emplace_back(base::Make<TestPing>(address));
    };
    int finishedRounds = 0;
    pings.EventBattleHostsPinged += [&] { ++finishedRounds; };
    pings.PingBattleHosts({{"Local", "127.0.0.1"}, {"North", "10.0.0.1"}, {"South", "10.0.0.2"}});
    for (int i = 0; i < 4; ++i) TickServers();
    EXPECT_TRUE(startedPings.empty()); // the measurement waits until the loading screen is hidden
    Servers().OnLoadingScreenHided();
    for (int i = 0; i < 4; ++i) TickServers();
    // Of the two remote clusters, only one is pinged until its answer arrives.
    ASSERT_EQ(startedPings.size(), 1u);
    EXPECT_EQ(pings.All()["Local"]->Time(), 0); // this machine, which isn't pinged
    startedPings[0]->IsAnswered = true;
    for (int i = 0; i < 4; ++i) TickServers();
    ASSERT_EQ(startedPings.size(), 2u);
    pings.RepeatBattleHostPings(); // ignored, because a measurement is still running
    startedPings[1]->IsAnswered = true;
    for (int i = 0; i < 4; ++i) TickServers();
    EXPECT_EQ(finishedRounds, 1);
    EXPECT_TRUE(pings.ArePingsReady());
    pings.RepeatBattleHostPings();
    EXPECT_FALSE(pings.ArePingsReady());
}

TEST_F(PingsTest, OfAConnectionAreAveragesOfTheLastThree) {
    const PingTracker empty(/*connection*/ nullptr, std::chrono::seconds(90), /*onTimeout*/ {});
    EXPECT_EQ(empty.Time(), 1); // before the first answer
    PingTracker tracker(/*connection*/ nullptr, std::chrono::seconds(90), /*onTimeout*/ {});
    std::vector<int64_t> times;
    // The averages are 30, (30 + 50) / 2 = 40, (30 + 50 + 70) / 3 = 50 and, without the 30, (50 +
    // 70 + 120) / 3 = 80.
    for (const int64_t sample : {30, 50, 70, 120}) {
        tracker.AddPingTimeEntry(sample);
        times.push_back(tracker.Time());
    }
    EXPECT_THAT(times, ElementsAre(30, 40, 50, 80));
}

TEST_F(PingsTest, MeasureHowFarTheClockOfAServerIsAhead) {
    constexpr std::chrono::seconds Difference = std::chrono::years(20);
    // With the client's clock 20 years back, the servers are ahead by that much, and GameTime()
    // must make up for it.
    Environment->Clock.ShiftDate(-Difference); // the servers' time doesn't go back
    EnterVillage();
    EXPECT_NEAR(Servers().HostDeltaTime, Difference.count(), 1);
    EXPECT_NEAR((GameTime() - Environment->UtcNow()).TotalSeconds(), Difference.count(), 1);
}

/// On Android, the game disconnects when it has been in the background for a minute.
TEST_F(PingsTest, APauseEndsConnectionsQuietly) {
    engine::Device& device = engine::Device::Current();
    const std::string platform = std::exchange(device.Facts.Platform, "Android");
    EnterVillage();
    engine::World::Current().Pause(true);
    AdvanceTime(std::chrono::seconds(50));
    engine::World::Current().Pause(false);
    // 50 s in the background and 20 s in the foreground are 70 s in all, but only a single pause
    // of over a minute counts, such as the 62 s below.
    AdvanceTime(std::chrono::seconds(20));
    EXPECT_EQ(SessionEnds, 0);
    engine::World::Current().Pause(true);
    AdvanceTime(std::chrono::seconds(62));
    EXPECT_EQ(SessionEnds, 1);
    Restart();

    EnterVillage();
    engine::World::Current().Pause(true);
    engine::World::Current().Pause(false);
    (void)Host->Client().DisposeAsync(); // as if the connection had been lost during the pause
    // After a pause, a lost connection leads to a restart without a board that the player would
    // have to tap.
    RunUntil([&] { return Restarts == 1; });
    EXPECT_EQ(BoardsShown, 0);
    device.Facts.Platform = platform;
}

}
