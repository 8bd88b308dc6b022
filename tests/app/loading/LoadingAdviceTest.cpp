/*
 * Checks which advice the loading screen shows and how long its callbacks are held back. The
 * advice depends on the kind of screen, the arena and counters that move on with each call, so the
 * order of the calls in a test matters. The delay depends on the length of frames, which the tests
 * set step by step.
 */
#include "app/loading/LoadingAdvice.h"

#include "TempFolder.h"
#include "app/loading/HACKDelayLoadingScreenController.h"
#include "app/profile/Profile.h"
#include "base/RecordJson.h"
#include "engine/Headless.h"
#include "engine/device/DeviceStore.h"
#include "game/data/kinds/Arenas.h"

#include <gmock/gmock.h>

namespace {

using testing::AnyOf;
using testing::ElementsAre;
using ViewType = LoadingScreen::ViewType;

struct LoadingAdviceTest : engine::Headless {
    std::string BattleAdvice(ArenaType arena) const { return Advice.Next(ViewType::Battle, arena); }

    const TempFolder Folder;
    // Uses the folder, so it is declared after it and closed before the folder is removed.
    engine::DeviceStore Settings{Folder.Path};
    // Arena 1 is Lindisfarne, 4 Trollheim, 8 Breendalen, and 16 Nemeton. The texts are numbered from 0. The first two
    // settings are the highest numbers, but MaxAdviceNumber is how many texts an arena has.
    const LoadingAdvice Advice = base::FromJson<LoadingAdvice>(R"({
        "m_maxLoadingVillageAdviceNumber": 2, "m_maxLoadingBattleGenericAdviceNumber": 2, "m_battleAdviceSettings": [
            { "ArenaType": 8, "MaxAdviceNumber": 1, "CombinedArenaTypes": [1, 16] },
            { "ArenaType": 1, "MaxAdviceNumber": 1 }, { "ArenaType": 4 } ] })");
};

TEST_F(LoadingAdviceTest, GeneralAdviceAndAdviceForTheArenaAlternateInBattles) {
    const std::string prefix = "loading_battle_advice_trollheim_"; // general advice, not only for Trollheim
    EXPECT_EQ(BattleAdvice(ArenaType::Breendalen), prefix + "0");
    // Breendalen has one text and is combined with arenas 1 and 16. Lindisfarne adds one more, but
    // Nemeton has no settings of its own and adds none, which leaves two candidates.
    EXPECT_THAT(BattleAdvice(ArenaType::Breendalen),
                AnyOf("loading_battle_advice_breendalen_0", "loading_battle_advice_lindisfarne_0"));
    EXPECT_EQ(BattleAdvice(ArenaType::Breendalen), prefix + "1");
    // Trollheim has no advice of its own.
    for (const std::string number : {"2", "0", "1"}) EXPECT_EQ(BattleAdvice(ArenaType::Trollheim), prefix + number);
    // The general texts go 0, 1, 2 and start again at 0. They continue across arenas, so Paris
    // gets the one after Trollheim's last.
    EXPECT_EQ(BattleAdvice(ArenaType::Paris), prefix + "2") << "there are no settings for this arena";
    EXPECT_EQ(Advice.Next(ViewType::Training, {}), "loading_training_battle_advice");
    EXPECT_EQ(Advice.Next(ViewType::TutorialNemetonBattle, {}), "");
}

TEST_F(LoadingAdviceTest, ContinuesWithTheNextAdviceInTheVillage) {
    // A reference into the profile, so the test sees and sets the stored number itself.
    int32_t& next = Profile::Instance().MiscSettings.CurrentLoadingVillageAdviceNumber;
    Advice.Next(ViewType::Village, {});
    EXPECT_EQ(next, 0) << "before the first login, the advice is random";
    // A player ID marks the player as logged in, and from then on the stored number decides.
    // Starting at 1 with a highest number of 2, it wraps to 0 after two calls.
    Profile::Instance().AuthenticationSettings.PlayerID = 5;
    next = 1;
    for (const std::string number : {"1", "2", "0"})
        EXPECT_EQ(Advice.Next(ViewType::Village, {}), "loading_village_advice_" + number);
}

struct LoadingDelayTest : engine::Headless {
    void Step(double seconds) {
        App->Step(seconds);
        // Comes after the application's step, so it sees the length of the frame that was just
        // made.
        Delay.Tick();
    }
    HACKDelayLoadingScreenController Delay;
};

TEST_F(LoadingDelayTest, CallbacksWaitForAShortFrameButOneSecondAtMost) {
    const auto addCallback = [&](const char* name) {
        Delay.AddDelayLoadingScreen([name] { engine::CallLog::Add(name); });
    };
    Delay.Init();
    addCallback("one");
    addCallback("two");
    Step(0.01); // the first frame is ignored, however short it is
    // Half a second is too long for a short frame, so both callbacks keep waiting. The frame of
    // 0.05 seconds then releases them in the order they were added.
    Step(0.5);
    EXPECT_TRUE(Delay.Enable()); // callbacks are waiting
    Step(0.05);
    EXPECT_THAT(engine::CallLog::PopLines(), ElementsAre("one", "two"));
    EXPECT_FALSE(Delay.Enable());

    addCallback("late");
    // Frames of 0.24 seconds aren't short either. Four of them make 0.96 seconds, just below the
    // limit, and the fifth reaches 1.2.
    for (int i = 0; i < 4; i++) Step(0.24);
    EXPECT_THAT(engine::CallLog::PopLines(), ElementsAre());
    Step(0.24);
    EXPECT_THAT(engine::CallLog::PopLines(), ElementsAre("late")) << "no short frame came within a second";
}

}
