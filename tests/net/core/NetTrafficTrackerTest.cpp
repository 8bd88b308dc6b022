/*
 * Checks that traffic is summed per message type and per second, and that a tracker passes its
 * counts on to its parent. Time moves only through the manual clock, which the trackers use
 * without being given it.
 */
#include "net/core/NetTrafficTracker.h"

#include "base/ManualClock.h"
#include "net/core/BuiltInMessages.h"

#include <gmock/gmock.h>

namespace BX::Network {
namespace {

using testing::AllOf;
using testing::Each;
using testing::ElementsAre;
using namespace std::chrono_literals;

TEST(NetTrafficTracker, CountsByTypeAndSecond) {
    base::ManualClock clock;
    NetTrafficTracker parent;
    NetTrafficTracker tracker(&parent);
    const auto& ping = NetMessageModule::GetNetMessageTypeInfo<CmdPingDesc>();
    const auto& answer = NetMessageModule::GetNetMessageTypeInfo<CmdPingAnswerDesc>();

    tracker.OnMessageSent(ping, 10);
    tracker.OnMessageSent(ping, 20);
    tracker.OnMessageReceived(answer, 7);
    EXPECT_EQ(tracker.MessageTraffic(ping).SentMessagesCount, 2);
    EXPECT_EQ(tracker.MessageTraffic(ping).SentBytesCount, 30);
    EXPECT_EQ(tracker.MessageTraffic(ping).ReceivedBytesCount, 0);
    EXPECT_EQ(parent.TotalTraffic().ReceivedBytesCount, 7);

    clock.Advance(2500ms);
    tracker.OnMessageSent(ping, 5);
    clock.Advance(500ms);
    // 30 bytes were sent in second 0 and 5 at 2.5 seconds. The clock is now at 3.0, and the second
    // that has just begun isn't listed.
    EXPECT_THAT(tracker.SendBandwidth(), ElementsAre(30, 0, 5));
    EXPECT_THAT(tracker.ReceiveBandwidth(), ElementsAre(7, 0, 0));
    clock.Advance(24h);
    EXPECT_THAT(tracker.SendBandwidth(), AllOf(testing::SizeIs(64), Each(0))) << "the last 64 seconds are kept";
}

}
}
