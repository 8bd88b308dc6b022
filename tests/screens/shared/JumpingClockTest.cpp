#include "screens/FilledVillageTest.h"

namespace {

/// Whatever happens to the clock, an end that occurs on the screen must be sent to the host exactly once.
struct JumpingClockTest : FilledVillageTest, testing::WithParamInterface<const char*> {
    /// Counts the received messages by name.
    std::map<std::string, int> CountPoppedMessages() {
        std::map<std::string, int> words;
        for (int i = 0; i < 30; ++i) {
            RunFrames(2);
            for (const std::string& message : Host->PopMessages()) {
                ++words[message.substr(0, message.find(' '))];
                AnswerRequest(message);
            }
        }
        return words;
    }
};

TEST_P(JumpingClockTest, TheHostIsAskedOnce) {
    Open(std::string("templates/scripts/ui/panels/") + GetParam());
    CountPoppedMessages();
    for (const int32_t hours : {1, 24, 24 * 31, -24 * 32, 24 * 32}) {
        World->Clock.Advance(base::TimeSpan::FromHours(hours));
        for (const auto& [message, count] : CountPoppedMessages())
            EXPECT_EQ(count, 1) << message << " after " << hours << " hours";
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
