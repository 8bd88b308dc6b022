/*
 * Checks when the controller sends reports and when it starts to measure, on a clock that the test
 * moves by hand. The run lambda advances that clock by 50 ms and calls Tick, 20 times per
 * simulated second, and TestHostLink records what the controller sends. The clock must be in place
 * before the controller is made and ticked.
 */
#include "client/battle/session/PlayerBattleInfoController.h"

#include "base/ManualClock.h"

#include <gmock/gmock.h>

namespace {

using testing::Each;
using testing::IsEmpty;
using testing::SizeIs;

// Keeps pings and reports in the order of sending. The ping is a constant 40, so the recorded
// values can be compared exactly.
struct TestHostLink : IBattleHostLink {
    std::string Address() const override { return {}; }
    std::optional<int32_t> Ping() const override { return 40; }
    ZR_Core::NetworkReachability Reachability() const override {
        return ZR_Core::NetworkReachability::LocalAreaNetwork;
    }
    void SendPing(int32_t milliseconds) override { Pings.push_back(milliseconds); }
    void SendBattleInfo(const PlayerBattleInfo& info) override { Reports.push_back(info); }

    std::vector<int32_t> Pings;
    std::vector<PlayerBattleInfo> Reports;
};

TEST(PlayerBattleInfoController, ReportsImmediatelyButMeasuresAfterHalfAMinute) {
    base::ManualClock clock;
    TimeManager::FuncRealtimeSinceStartup = [&] { return static_cast<float>(clock.Elapsed().TotalSeconds()); };
    TestHostLink link;
    const auto controller = base::Make<PlayerBattleInfoController>(link, 5); // reports every 5 seconds
    const auto run = [&](int32_t seconds) {
        for (int32_t frame = 0; frame < seconds * 20; frame++) {
            clock.Advance(base::TimeSpan::FromMilliseconds(50));
            controller->Tick();
        }
    };
    run(1);
    ASSERT_THAT(link.Reports, SizeIs(1));

    // This brings the clock to 29 seconds. With a report at the start and one every 5 seconds,
    // those near 0, 5, 10, 15, 20 and 25 make six.
    run(28);
    EXPECT_THAT(link.Reports, SizeIs(6));
    for (const PlayerBattleInfo& report : link.Reports) {
        EXPECT_THAT(report.SMPings, IsEmpty());
        EXPECT_THAT(report.Framerates, IsEmpty());
    }

    link.Reports.clear();
    // The clock goes from 29 to 50 seconds, so the reports near 30, 35, 40 and 45 arrive.
    run(21);
    // Pings were not cleared, so the three cover the whole 50 seconds; more would mean that
    // measuring began too early.
    EXPECT_THAT(link.Pings, testing::ElementsAre(40, 40, 40)); // measured every 10 seconds
    ASSERT_THAT(link.Reports, SizeIs(4));
    EXPECT_THAT(link.Reports.back().Framerates, SizeIs(testing::Ge(4u)));
    EXPECT_THAT(link.Reports.back().Framerates, Each(testing::AnyOf(19, 20))) << "the test runs 20 frames per second";
}

}
