/*
 * Checks how characters are detected, ticked and removed in a running battle. The detection tests
 * move one enemy and read which teams have detected it after the next detection run. The other
 * tests hook into events of the characters or the manager, to throw errors, to ask for further
 * removals or to count requests. Removals are queued by Deregister and carried out by Tick, so a
 * test has to tick before it looks at the result.
 */
#include "game/data/kinds/EffectTypes.h"
#include "game/effects/EffectFight.h"

#include <gtest/gtest.h>

namespace {

/// A hero searches for an enemy, who can be invisible.
struct DetectionTest : testing::Test {
    // An interval of 0.35 seconds contains at least one detection run with the new position and
    // visibility. Both stay set for whatever the test does next.
    bool IsDetected(float distance, float visibility = 1) {
        Field.Enemy->SetPosition({0, 0, distance});
        Field.Enemy->InvisibilityRangeModifier = visibility;
        Field.Run(0.35f);
        return HasAnyFlag(Field.Enemy->Detected(), TeamType::Team1);
    }
    // The enemy starts far outside the range of 30, so the hero's team has not detected it yet.
    EffectFight Field{CharacterViewType::Swordsman, /*distance*/ 100};
};

TEST_F(DetectionTest, DependsOnTheDistance) {
    EXPECT_EQ(Field.Enemy->Detected(), TeamType::Team2 | TeamType::Neutral);
    EXPECT_TRUE(IsDetected(29));
    Field.Enemy->SetPosition({0, 0, 31});
    Field.Run(0.1f);
    EXPECT_TRUE(HasAnyFlag(Field.Enemy->Detected(), TeamType::Team1)) << "detection only runs every 0.3 seconds";
    EXPECT_FALSE(IsDetected(31));
    EXPECT_FALSE(IsDetected(2, 0));
    // Forced detection overrules both the distance and the visibility of 0, each of which hides
    // the enemy by itself.
    Field.Enemy->ForceDetected = true;
    EXPECT_TRUE(IsDetected(31, 0));
}

TEST_F(DetectionTest, GrowsWithRevealingEffects) {
    ASSERT_TRUE(Field.Start(CharacterEffectType::Perceptive, R"({"DetectionRangeModifier":50})", *Field.Hero));
    EXPECT_TRUE(IsDetected(36)); // the square root of 1.5, times 30
    EXPECT_FALSE(IsDetected(37));
}

TEST(CharacterManager, AFailingCharacterDoesNotStopOthers) {
    int ticks = 0;
    EffectFight fight;
    // The handler throws in each of the three ticks, so three errors are logged while the enemy's
    // handler keeps counting.
    fight.Hero->StateController().EventTick += [](auto&&...) { throw base::Exception("No luck"); };
    fight.Enemy->StateController().EventTick += [&](auto&&...) { ticks++; };
    fight.Run(3 * Fight::Step);
    EXPECT_EQ(ticks, 3);
    EXPECT_EQ(fight.LoggedErrors.size(), 3u);
}

TEST(CharacterManager, RemovingABodyDoesNotAffectThePlayersNextHero) {
    Fight fight;
    CharacterHuman& hero = fight.Add(CharacterViewType::Swordsman, TeamType::Team1, {}, Vector3f::forward);
    CharacterHuman& other = fight.Add(CharacterViewType::Swordsman, TeamType::Team1, {5, 0, 0}, Vector3f::forward);
    ZR_Core::SessionInfo& sessionInfo = *hero.SessionInfo;
    sessionInfo.SetCharacterUID(777); // the player's next hero has spawned, while this body is still there
    CharacterManager& manager = *fight.Battle().CharacterManager;
    // This adds to the queue while it is being processed, and the single Tick below must still
    // empty the list.
    manager.EventObjectDeregistered += [&](CharacterHuman& removed) {
        if (&removed == &hero) manager.Deregister(other); // queued during the removals, but must be removed too
    };
    manager.Deregister(hero);
    manager.Tick();
    // 777 is not the UID of the removed body, so the removal must not clear it.
    EXPECT_EQ(sessionInfo.CharacterUID(), 777u);
    EXPECT_TRUE(manager.Objects.empty());
}

/// In a client's copy of the battle, the host decides when characters are removed.
TEST(CharacterManager, RepeatsUnansweredRemovalRequests) {
    Fight fight;
    CharacterHuman& hero = fight.Add(CharacterViewType::Swordsman, TeamType::Team1, {}, Vector3f::forward);
    CharacterManager& manager = *fight.Battle().CharacterManager;
    EXPECT_FALSE(manager.IsPlayerDead(hero.AccountID()));
    EXPECT_FALSE(manager.IsPlayerDead(1)); // not in this battle
    // Dropping the attached handlers leaves the requests unanswered, so the body stays and the
    // manager has to ask again. Forced requests are not counted below.
    manager.EventNeedDeregister = {};
    int requestCount = 0;
    manager.EventNeedDeregister += [&](CharacterHuman&, bool forced) { requestCount += !forced; };
    hero.OnDead({});
    EXPECT_TRUE(manager.IsPlayerDead(hero.AccountID()));
    while (requestCount == 0 && fight.Now < 10) fight.Run(Fight::Step);
    // The loop stops at the first request, and a single further tick must bring the second.
    fight.Run(Fight::Step);
    EXPECT_EQ(requestCount, 2);
    EXPECT_THROW(manager.GetCharacterHuman(999), base::KeyNotFoundException);
}

}
