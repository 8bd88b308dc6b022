/*
 * Starts flights and slides of a hero and checks where the hero is while they last and after they
 * end. The tests talk to the springboard controller of the hero's normal mode directly, then
 * advance the fight and compare positions. Flights are started either with a duration or with
 * start and end times to synchronize with.
 */
#include "game/battle/Fight.h"

#include <gtest/gtest.h>

namespace {

struct SpringboardTest : testing::Test {
    Fight Field;
    CharacterHuman& Hero = Field.Add(CharacterViewType::Swordsman, TeamType::Team1, {}, Vector3f::forward);
    ZR_Core::SpringboardController& Flight = Hero.Locomotion().ModeNormal->SpringboardController();
};

TEST_F(SpringboardTest, ThrowsTheCharacterInAnArc) {
    Flight.StartMovement({0, 0, 10}, /*minTime*/ 0.2f, /*baseTime*/ 1, /*height*/ 4, /*isSliding*/ false);
    EXPECT_FALSE(Hero.NavMeshAgent->Enabled());
    // Half of the base time puts the hero halfway: 5 of 10 forward, and 3 of the height 4.
    Field.Run(0.5f);
    EXPECT_NEAR(Hero.Position().Y, 3, 0.01f); // the curve reaches three quarters of the given height
    EXPECT_NEAR(Hero.Position().Z, 5, 0.1f);
    // 1.05 seconds after the start, the flight is over, and the hero is exactly at the
    // destination.
    Field.Run(0.55f);
    EXPECT_EQ(Hero.Position(), Vector3f(0, 0, 10));
    EXPECT_TRUE(Hero.NavMeshAgent->Enabled());
    EXPECT_TRUE(Hero.Locomotion().ModeNormal->WasFallingRecently());
    Field.Run(1);
    EXPECT_FALSE(Hero.Locomotion().ModeNormal->WasFallingRecently());
}

TEST_F(SpringboardTest, ALateFlightTakesTheMinimumTime) {
    // The flight should have ended at time 2, which is long past. It then lasts 0.3 seconds from
    // now, so it still runs after 0.25 and is over after 0.35.
    Field.Run(5);
    Flight.SyncMovement({0, 0, 10}, /*startTime*/ 1, /*endTime*/ 2, /*minTime*/ 0.3f, /*height*/ 4,
                        /*isSliding*/ false);
    Field.Run(0.25f);
    EXPECT_TRUE(Flight.IsOnSpringboard);
    Field.Run(0.1f);
    EXPECT_FALSE(Flight.IsOnSpringboard);
}

TEST_F(SpringboardTest, InvisibleCharactersFlyFromTheirPositionOnTheHost) {
    Field.IsRemote = true;
    Hero.SetRenderVisible(false);
    Hero.UseHostPosition = true;
    Hero.SetHostPosition({0, 0, 20});
    Field.Run(0.1f);
    Flight.SyncMovement({0, 0, 30}, /*startTime*/ 0, /*endTime*/ 1, /*minTime*/ 0.2f, /*height*/ 0,
                        /*isSliding*/ false);
    Field.Run(0.5f);
    // Halfway from 20 to 30 is 25. A flight from the hero's own position at 0 would only be near
    // 15.
    EXPECT_NEAR(Hero.HostPositionBlended.Z, 25, 1);
    Field.Run(0.6f);
    EXPECT_EQ(Hero.HostPositionBlended, Vector3f(0, 0, 30));
}

TEST_F(SpringboardTest, TheCharacterSlidesThroughOthers) {
    // This enemy stands in the path of the slide, which ends at 2.5.
    Field.Add(CharacterViewType::Swordsman, TeamType::Team2, {0, 0, 1}, -Vector3f::forward);
    Flight.SlideForward(2.5f, /*minBlinkTime*/ 0.1f, /*blinkTime*/ 0.2f, /*blinkHeight*/ 0,
                        /*useTargetDirection*/ false);
    EXPECT_EQ(Hero.Position(), Vector3f());
    // Slightly longer than the slide's 0.2 seconds, so it has ended.
    Field.Run(0.25f);
    EXPECT_NEAR(Hero.Position().Z, 2.5f, 0.01f);
}

}
