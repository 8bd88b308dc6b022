#include "game/battle/Fight.h"

#include <gtest/gtest.h>

namespace {

TEST(HostPositionTest, SmallDifferencesAreKeptAfterStoppingUnlessThereIsAWall) {
    Fight field;
    field.IsRemote = true;
    CharacterHuman& hero = field.Add(CharacterViewType::Swordsman, TeamType::Team1, {}, Vector3f::forward);
    const Vector3f there(0, 0, 2);
    hero.SetHostPosition(there);
    field.Run(3);
    EXPECT_EQ(hero.Position(), Vector3f());
    static_cast<FlatScene&>(*field.SceneController()).Scenario.WallZ = 1;
    field.Run(0.5f);
    EXPECT_EQ(hero.Position(), Vector3f()) << "the hero may be running around a corner";
    field.Run(1);
    EXPECT_EQ(hero.Position(), there);
}

TEST(HostPositionTest, ACharacterThatRunsIntoAWallStaysInFrontOfIt) {
    Fight field;
    field.IsRemote = true;
    field.Ground.WallZ = 1;
    CharacterHuman& hero = field.Add(CharacterViewType::Swordsman, TeamType::Team1, {}, Vector3f::forward);
    hero.SetHostPosition({});
    hero.StateController().SetState(CharacterAction::MoveY, 1.0f);
    for (int i = 0; i < 10; i++) {
        field.Run(0.2f);
        hero.SetHostPosition({0, 0, 0.7f}); // the host sends its position
    }
    EXPECT_NEAR(hero.Position().Z, 0.7f, 0.02f);
}

}
