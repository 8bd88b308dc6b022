/*
 * Feeds moves and actions into a hero's state controller and checks what it keeps, ignores or
 * reports. The fixture places one swordsman in a fight and records the notifications about
 * significant changes of the move as text. Most tests set an input, let the fight run for a step
 * or longer and then read the controller's state.
 */
#include "game/battle/Fight.h"
#include "game/characters/TargetTerrain.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;
using enum CharacterAction;

struct InputTest : testing::Test {
    InputTest() {
        Input.EventSignificantChangeMove += [this](CharacterHuman&, Vector2f move, bool, bool resets) {
            Notifications.push_back(base::ToText(move.X) + (resets ? " ends the run" : ""));
        };
    }
    // Sets a move along X and runs one step, so the checks that follow see its result.
    void Move(float x, bool byStick = true, float hostTime = -1) {
        Input.SetNextMove(x, 0, byStick, /*needResetRunToTarget*/ false, hostTime);
        Field.Run(Fight::Step);
    }
    // The order of these members matters: Hero is created by Field, and Input belongs to Hero.
    Fight Field;
    CharacterHuman& Hero = Field.Add(CharacterViewType::Swordsman, TeamType::Team1, {}, Vector3f::forward);
    CharacterStateControllerHuman& Input = Hero.StateController();
    std::vector<std::string> Notifications;
};

TEST_F(InputTest, OnlyLargeChangesOfAMoveAreSent) {
    Move(0.3f);
    EXPECT_EQ(Input.StateMoveX(), 0.3f);
    // The change from 0 to 0.3 was too small to report, but 0.6 is reported. After that, 0.9 is
    // again only 0.3 away, while the stop at 0 is reported.
    Move(0.6f);
    Move(0.9f);
    Move(0);
    EXPECT_THAT(Notifications, ElementsAre("0.6", "0"));
    // A move that isn't a number counts as no move.
    Move(std::nanf(""));
    EXPECT_EQ(Input.StateMoveX(), 0);
}

TEST_F(InputTest, OldMovesFromTheHostAreIgnored) {
    Move(1, /*byStick*/ false, 5);
    Move(-1, /*byStick*/ false, 4); // older than the previous message
    EXPECT_EQ(Input.StateMoveX(), 1);
    Hero.ControlType = CharacterControlType::LocalPlayer; // the host can stop this hero, but not move it
    // The times 6 and 7 are newer than 5, so this move is ignored because of the control type and
    // not because of its age.
    Move(-1, /*byStick*/ false, 6);
    EXPECT_EQ(Input.StateMoveX(), 1);
    Move(0, /*byStick*/ false, 7);
    EXPECT_EQ(Input.StateMoveX(), 0);
}

TEST_F(InputTest, TheStickEndsARunToATarget) {
    Hero.SetTarget(base::Make<TargetTerrain>(Vector3f(0, 0, 50)));
    Hero.Locomotion().ModeNormal->RunToTarget(/*run*/ true);
    Field.Run(0.5f);
    EXPECT_GT(Hero.Position().Z, 0.5f);
    // Drops what was reported during the run, so that only the stick's own notification remains.
    Notifications.clear();
    Move(1);
    EXPECT_FALSE(Input.IsRunToTarget);
    EXPECT_EQ(Input.StateMoveX(), 1);
    EXPECT_THAT(Notifications, ElementsAre("1 ends the run"));
}

TEST_F(InputTest, OnlyHeldActionsOutlastATick) {
    Input.SetState(Attack1, true);
    Input.SetState(Attack2, true);
    // When both attacks are pressed, the first one wins. AbilityEnd, pressed later, takes
    // precedence over both.
    EXPECT_EQ(Input.GetPressedAttack(), Attack1);
    Input.SetState(AbilityEnd, true);
    EXPECT_EQ(Input.GetPressedAttack(), AbilityEnd);
    Input.SetState(Block, true);
    Input.SetState(CharacterAction{200}, true); // an unknown value from the network
    Field.Run(Fight::Step);
    EXPECT_THAT(Input.GetActiveStates(), ElementsAre(uint8_t(Block)));
    EXPECT_EQ(Input.GetActionByName("Strafe"), Strafe);
    EXPECT_EQ(Input.GetActionByName("Fly"), Number) << "Number means that there is no such action";
}

TEST_F(InputTest, TheHeroWalksToAPointAutomatically) {
    // Counts the calls instead of setting a flag, so a repeated event would fail the test as well.
    int reached = 0;
    Hero.EventReachMovePoint += [&](CharacterHuman&) { reached++; };
    Input.SetMoveToPoint(true, base::Make<TargetTerrain>(Vector3f(4, 0, 0)));
    // On the way, the hero can't be targeted, and goes straight to the point.
    EXPECT_FALSE(Hero.IsValid() || Hero.NavMeshAgent->Enabled());
    Field.Run(3);
    EXPECT_EQ(reached, 1);
    EXPECT_TRUE(Hero.IsValid() && Hero.NavMeshAgent->Enabled());
    // The point counts as reached from a short distance.
    EXPECT_NEAR(Vector3f::Distance(Hero.Position(), {4, 0, 0}), 1.3f, 0.4f);
}

}
