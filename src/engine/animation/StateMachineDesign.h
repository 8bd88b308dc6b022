#pragma once

#include "engine/animation/AnimationClip.h"

namespace engine {

/// How a condition tests a parameter.
ENUM(ParameterTest, int32_t, IsSet, IsNotSet, IsAbove, IsBelow, Equals)

/// The states of an animated object and the transitions between them. Written by designers:
///
///     { "type": "StateMachineDesign", "Layers": [ {
///       "States": [ { "Name": "Idle" }, { "Name": "Bought", "Clip": "res:..." } ],
///       "Transitions": [ { "From": "Idle", "To": "Bought", "When": [ { "Parameter": "BuyCard" } ] } ] } ] }
class StateMachineDesign : public Asset {
public:
    struct State {
        std::string Name;
        base::Ref<AnimationClip> Clip; // null: animates nothing, and its length is 0
        float Speed = 1;
        RECORD(State)
    };
    struct Condition {
        std::string Parameter;
        ParameterTest Test{};
        float Value = 0;
        RECORD(Condition)
    };
    /// Happens as soon as all its conditions are true.
    struct Transition {
        std::string From; // empty: from any other state
        std::string To;
        BXList<Condition> When;
        std::optional<float> AfterRounds; // the minimum number of times the clip must have played; 0.5 is its middle
        float FadeSeconds = 0;
        RECORD(Transition)
    };
    struct Layer {
        BXList<State> States; // the first one is the initial state
        BXList<Transition> Transitions;
        RECORD(Layer)
    };
    BXList<Layer> Layers;
    RECORD(StateMachineDesign)
};

}
