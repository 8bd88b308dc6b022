#include "game/battle/Fight.h"

#include <gtest/gtest.h>

namespace {

/// In an online battle, a hero's position can differ from the host's.
TEST(HostPositionTest, SmallDifferencesAreKeptAfterStoppingUnlessThereIsAWall) {
    Fight fight;
    fight.IsRemote = true;
    CharacterHuman& hero = fight.Add(CharacterViewType::Swordsman, TeamType::Team1, {}, Vector3f::forward);
    const Vector3f hostPosition(0, 0, 2);
    hero.SetHostPosition(hostPosition);
    fight.Run(3);
    EXPECT_EQ(hero.Position(), Vector3f());
    // Unlike Ground.WallZ, this wall doesn't stop the hero. It only blocks the line of sight to the host's position.
    static_cast<FlatScene&>(*fight.SceneController()).Scenario.WallZ = 1;
    fight.Run(0.5f);
    EXPECT_EQ(hero.Position(), Vector3f()) << "moved too early: at corners, a wall is in between only briefly";
    fight.Run(1);
    EXPECT_EQ(hero.Position(), hostPosition);
}

TEST(HostPositionTest, EnemiesBehindTheCameraAreTargetsWhereTheyAreNow) {
    Fight fight;
    fight.IsRemote = true;
    CharacterHuman& hero = fight.Add(CharacterViewType::Swordsman, TeamType::Team1, {}, Vector3f::forward);
    const auto addEnemy = [&](Vector3f lastSeen, Vector3f position) -> CharacterHuman& {
        CharacterHuman& enemy = fight.Add(CharacterViewType::Swordsman, TeamType::Team2, lastSeen, Vector3f::forward);
        enemy.SetDetected(hero.TeamUID());
        enemy.SetRenderVisible(false);
        enemy.SetHostPosition(position);
        return enemy;
    };
    const Vector3f near(0, 0, -2), far(0, 0, -20);
    addEnemy(near, far);
    const CharacterHuman& attacker = addEnemy(far, near);
    fight.Run(1);
    EXPECT_EQ(hero.Locomotion().ModeNormal->NextTarget(), &attacker);
}

TEST(HostPositionTest, ACharacterThatRunsIntoAWallStaysInFrontOfIt) {
    Fight fight;
    fight.IsRemote = true;
    fight.Ground.WallZ = 1;
    CharacterHuman& hero = fight.Add(CharacterViewType::Swordsman, TeamType::Team1, {}, Vector3f::forward);
    hero.SetHostPosition({});
    hero.StateController().SetState(CharacterAction::MoveY, 1.0f);
    for (int i = 0; i < 10; i++) {
        fight.Run(0.2f);
        hero.SetHostPosition({0, 0, 0.7f}); // on the host, the hero touches the wall: a hero's radius is 0.3
    }
    EXPECT_NEAR(hero.Position().Z, 0.7f, 0.02f);
}

}
