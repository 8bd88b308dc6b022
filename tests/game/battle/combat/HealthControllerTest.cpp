/*
 * Checks the limits of a hero's health and the timing of bleeding wounds. The fixture logs each
 * health change and each wound that ends, and the tests compare this log with the expected order.
 */
#include "game/battle/Fight.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;

struct HealthTest : testing::Test {
    HealthTest() {
        Health.EventHealthChange += [this](HealthController&, float delta, auto&&) { LogEvent(base::ToText(delta)); };
        Health.EventBleedingFinished += [this](Punchable&, PunchInfo&) { LogEvent("stops bleeding"); };
    }
    void LogEvent(std::string what) { EventLog.push_back(std::move(what)); }

    // The order of these members matters: Hero is created by Field, and Health belongs to Hero.
    Fight Field;
    CharacterHuman& Hero = Field.Add(CharacterViewType::Swordsman, TeamType::Team1, {}, Vector3f::forward);
    CharacterHealthController& Health = *Hero.HealthController;
    std::vector<std::string> EventLog;
};

TEST_F(HealthTest, StaysBetweenZeroAndMaximum) {
    Health.SetInitialValue(std::numeric_limits<float>::max()); // full health, 1000; not logged as a change
    Health.DecreaseHealth(970, nullptr);
    Health.GodMode = true;
    Health.DecreaseHealth(10, nullptr);
    Health.IncreaseHealth(5);
    Health.GodMode = false;
    Health.DecreaseHealth(50, nullptr);
    EXPECT_TRUE(Health.IsDead() && Hero.Alive) << "the battle decides when the character dies";
    Health.IncreaseHealth(100); // does nothing after death
    Health.SetInitialValue(1000);
    Health.MinHealthPercent = 0.1f;
    Health.DecreaseHealth(5000, nullptr);
    // 970 damage leaves 30. God mode blocks the 10 but not the healing, so 35 are left, and the
    // hit of 50 takes just those. Later, the minimum of 10% stops the hit of 5000 at 100 health.
    EXPECT_THAT(EventLog, ElementsAre("-970", "5", "-35", "-900"));
    Health.GodMode = true;
    Health.MinHealthPercent = 0;
    Health.SetInitialValue(50, 1000); // a value from the host, which applies even in god mode
    EXPECT_EQ(Health.CurrentHealth(), 50);
}

TEST_F(HealthTest, WoundsBleedOnceASecond) {
    Health.StartBleeding(/*power*/ 10, /*time*/ 2, Hero);
    Field.Run(0.5f);
    Health.StartBleeding(5, 3, Hero); // uses the same timer
    // After 1.1 seconds in total, the first wound's timer has fired once, for both wounds.
    Field.Run(0.6f);
    EXPECT_THAT(EventLog, ElementsAre("-10", "-5"));
    EventLog.clear();
    TimeManager::DeltaTime = 2; // a long frame applies all missed damage
    Health.Tick();
    // The first wound has one of its 2 hits left, the second has two of its 3.
    EXPECT_THAT(EventLog, ElementsAre("-10", "-5", "-5", "stops bleeding", "stops bleeding"));

    Health.StartBleeding(5, 3, Hero);
    Health.DecreaseHealth(5000, nullptr);
    Health.Tick();
    EXPECT_FALSE(Health.IsBleeding());
}

}
