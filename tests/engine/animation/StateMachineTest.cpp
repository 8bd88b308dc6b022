/*
 * Reads a small state machine from JSON and steps it frame by frame, covering a trigger, a
 * transition after one full round of a clip, one on a number from any state, and a direct Play.
 * The EventEntered log proves the whole order at the end.
 */
#include "engine/animation/StateMachine.h"

#include "engine/Headless.h"
#include "engine/template/DesignFile.h"

#include <gmock/gmock.h>

namespace engine {
namespace {

using testing::ElementsAre;

struct StateMachineTest : Headless {};

TEST_F(StateMachineTest, FollowsItsTransitions) {
    SceneObject& card = Scene::Create("card");
    auto& machine = card.Add<StateMachine>();
    DesignFile file{.Path = "card"};
    machine.Design = base::As<StateMachineDesign>(ReadDataAsset(R"({ "type": "StateMachineDesign", "Layers": [ {
        "States": [ { "Name": "Idle" }, { "Name": "Buying" }, { "Name": "Bought" } ],
        "Transitions": [ { "From": "Idle", "To": "Buying", "When": [ { "Parameter": "BuyCard" } ] },
                         { "From": "Buying", "To": "Bought", "AfterRounds": 1, "FadeSeconds": 0.2 },
                         { "To": "Idle", "When": [ { "Parameter": "count", "Test": "IsAbove", "Value": 2 } ] } ] } ] })",
                                                                file));
    EXPECT_THAT(file.Errors, ElementsAre());
    const auto clip = base::Make<AnimationClip>();
    clip->Length = 1;
    clip->Curves.Add({.Field = "position.X", .Curve = Curve::Linear(0, 0, 1, 10)});
    // Only "Buying" gets a clip. Its length of one second defines the round after which "Bought"
    // follows.
    machine.Design->Layers[0].States[1].Clip = clip;
    machine.EventEntered += [](const std::string& state) { CallLog::Add(state); };

    App->Step(0.1);
    EXPECT_EQ(machine.StateName(), "Idle");
    machine.SetTrigger("BuyCard");
    EXPECT_EQ(machine.StateName(), "Idle") << "the state changes in the next frame";
    App->Step(0.1);
    EXPECT_EQ(machine.StateName(), "Buying");
    EXPECT_FALSE(machine.Flag("BuyCard")) << "the transition resets its trigger";
    App->Step(0.5);
    // The frame that entered "Buying" didn't advance its clip, so this step alone brings it to 0.5
    // and x to 5.
    EXPECT_FLOAT_EQ(card.LocalPosition().X, 5);
    EXPECT_FLOAT_EQ(machine.NormalizedTime(), 0.5f);
    // Completes the round, so "Bought" is entered.
    App->Step(0.5);
    machine.SetNumber("count", 3);
    // The transition without "From" applies in any state: 3 is above 2, so "Idle" follows.
    App->Step(0.1);
    machine.Play("Bought"); // has priority over the transition to "Idle"
    machine.Play("Sold");   // ignored, because there is no such state
    App->Step(0.1);
    // `count` is still 3 in the last step, so without the priority of Play the final entry would
    // be missing.
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("Idle", "Buying", "Bought", "Idle", "Bought"));
}

}
}
