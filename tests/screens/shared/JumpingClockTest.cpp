#include "screens/FilledVillageTest.h"

namespace {

/// When a countdown ends, the client may have to request new data from the host. It must send each request only once,
/// even if the clock jumps.
struct JumpingClockTest : FilledVillageTest, testing::WithParamInterface<const char*> {
    /// Runs some frames, in which the host answers the client. Returns how often each message was received.
    std::map<std::string, int> AnswerAndCountMessages() {
        std::map<std::string, int> counts;
        for (int i = 0; i < 30; ++i) {
            RunFrames(2);
            for (const std::string& message : Host->PopMessages()) {
                ++counts[message.substr(0, message.find(' '))];
                AnswerRequest(message);
            }
        }
        return counts;
    }
};

TEST_P(JumpingClockTest, NoRequestIsSentTwice) {
    Open(std::string("templates/scripts/ui/panels/") + GetParam());
    AnswerAndCountMessages();
    for (const int32_t hours : {1, 24, 24 * 31, -24 * 32, 24 * 32}) {
        Environment->Clock.Advance(base::TimeSpan::FromHours(hours));
        const auto counts = AnswerAndCountMessages();
        for (const auto& [message, count] : counts) EXPECT_EQ(count, 1) << message << " after " << hours << " hours";
        if (hours == 24 && std::string_view(GetParam()).ends_with("KnorrAmmunition"))
            EXPECT_TRUE(counts.contains("CmdGetKnorrEquipmentDesc")) << "there are new items for sale each day";
        WaitForScreens();
        EXPECT_TRUE(IsInputFree());
    }
    EXPECT_THAT(Errors, testing::IsEmpty());
}
INSTANTIATE_TEST_SUITE_P(On, JumpingClockTest,
                         testing::Values("VillageSubpanels/KnorrAmmunition", "VillageSubpanels/KnorrCardsStore",
                                         "UIVillageFrontend/VidezevudPanel", "SubpanelsContainer/ChallengesPanel"),
                         [](const auto& screen) {
                             const std::string path = screen.param;
                             return path.substr(path.find('/') + 1);
                         });

}
