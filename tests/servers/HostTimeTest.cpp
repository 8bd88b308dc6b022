#include "servers/HostTime.h"

#include "base/ManualClock.h"

#include <gtest/gtest.h>

namespace GameServers {
namespace {

using namespace std::chrono_literals;

/// The servers' time in several sessions: the servers only run while somebody plays.
struct HostTimeTest : testing::Test {
    HostTimeTest() { Clock.Sleep(30 * 24h); }

    base::ManualClock Clock;
    /// Returns the time as the servers load it when they start.
    base::Ref<HostTime> LoadTime() const { return base::Make<HostTime>(Database); }
    const base::Ref<Store> Database = base::Make<Store>();

    /// Runs the servers for five minutes, and shifts the machine's clock in between. Returns the time at the end.
    base::DateTime RunSession(base::TimeSpan clockShift = {}) {
        const auto time = LoadTime();
        for (int second = 0; second < 300; ++second) {
            if (second == 100) Clock.ShiftDate(clockShift);
            const base::DateTime before = time->UtcNow();
            Clock.Advance(1s);
            EXPECT_GT(time->UtcNow(), before);
            time->Update(/*isAnybodyHere*/ true);
        }
        return time->UtcNow();
    }
    /// The next session is after another boot, or on another machine. Its uptime can be longer than the stored one. The
    /// previous version of the servers stored no boot ID.
    void SwitchMachineOff() const {
        Records<KnownTime> records(Database, "time");
        KnownTime storedTime = records.Find(1).value();
        storedTime.SinceBoot = Clock.SinceBoot() - 20 * 24h;
        storedTime.BootId = {};
        records.Put(1, storedTime);
    }
    /// Returns by how many hours the servers' time is later than `then`.
    double HoursSince(base::DateTime then) const { return (LoadTime()->UtcNow() - then).TotalHours(); }
};

TEST_F(HostTimeTest, TimePassesBetweenSessionsAfterTheClockWasAhead) {
    for (const base::TimeSpan ahead : {base::TimeSpan(10h), base::TimeSpan(60 * 24h)})
        for (const bool isCorrectedWhilePlaying : {false, true})
            for (const bool isSwitchedOff : {false, true}) {
                SCOPED_TRACE(base::Format("ahead by {0}, corrected while playing: {1}, switched off: {2}",
                                          ahead.ToString(), isCorrectedWhilePlaying, isSwitchedOff));
                Clock.ShiftDate(ahead);
                RunSession(isCorrectedWhilePlaying ? -ahead : base::TimeSpan());
                if (!isCorrectedWhilePlaying) Clock.ShiftDate(-ahead);
                for (int visit = 0; visit < 2; ++visit) {
                    const base::DateTime sessionEnd = RunSession();
                    if (isSwitchedOff) SwitchMachineOff();
                    Clock.Advance(8h);
                    EXPECT_NEAR(HoursSince(sessionEnd), 8, 0.1);
                }
                const base::TimeSpan previousSetback = LoadTime()->TotalClockSetback();
                Clock.Advance(24h); // after a day, the corrected clock is accepted
                EXPECT_NEAR(HoursSince(Clock.UtcNow()), 0, 0.1);
                EXPECT_NEAR((LoadTime()->TotalClockSetback() - previousSetback).TotalHours(), ahead.TotalHours(), 0.1);
            }
}

/// A second operating system sets the clock wrong before each start.
TEST_F(HostTimeTest, AClockThatIsAheadAtEachStartCausesNoSetback) {
    for (int start = 0; start < 5; ++start) {
        Clock.ShiftDate(10h);
        RunSession(-10h);
        EXPECT_NEAR(HoursSince(Clock.UtcNow()), 10, 0.1);
        SwitchMachineOff();
        Clock.Advance(2h);
    }
    EXPECT_EQ(LoadTime()->TotalClockSetback(), base::TimeSpan()) << "running upgrades would end that much too early";
}

TEST_F(HostTimeTest, ContinuesWhileTheMachineSleeps) {
    Clock.ShiftDate(10h);
    RunSession(-10h);
    const auto time = LoadTime();
    const base::DateTime before = time->UtcNow();
    Clock.Sleep(8h);
    EXPECT_NEAR((time->UtcNow() - before).TotalHours(), 8, 0.1);
}

TEST_F(HostTimeTest, AClockThatWasBehindHasNoLastingEffect) {
    for (const base::TimeSpan behind : {base::TimeSpan(8h), base::TimeSpan(40 * 24h)}) {
        const base::DateTime before = RunSession();
        Clock.ShiftDate(-behind);
        EXPECT_GE(RunSession(), before);
        SwitchMachineOff();
        Clock.ShiftDate(behind);
        EXPECT_NEAR(HoursSince(Clock.UtcNow()), 0, 0.1);
    }
}

/// Earlier versions of the servers stored neither Lead nor SinceBoot.
TEST_F(HostTimeTest, ContinuesFromATimeStoredByAnEarlierVersion) {
    const base::DateTime latest = Clock.UtcNow() + 10h;
    Database->Put("time", 1, "",
                  base::Format("{{\"Latest\": \"{0}\", \"BackSince\": \"{1}\", \"Start\": \"4f0c\", \"Counted\": 9}}",
                               latest.ToString(base::DateTime::Iso8601),
                               Clock.UtcNow().ToString(base::DateTime::Iso8601)));
    EXPECT_NEAR(HoursSince(latest), 0, 0.1);
    const base::DateTime sessionEnd = RunSession();
    SwitchMachineOff();
    Clock.Advance(8h);
    EXPECT_NEAR(HoursSince(sessionEnd), 8, 0.1);
}

}
}
