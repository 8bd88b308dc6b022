#pragma once

#include "engine/animation/AnimationClip.h"

namespace engine {

/// What a condition asks of a parameter.
ENUM(ParameterTest, int32_t, IsSet, IsNotSet, IsAbove, IsBelow, Equals)

/// The states of something animated, and the ways between them. Made by designers:
///
///     { "type": "StateMachineDesign", "Layers": [ { "States": [ { "Name": "Idle" }, { "Name": "Bought", "Clip":
///     "res:..." } ],
///       "Transitions": [ { "From": "Idle", "To": "Bought", "When": [ { "Parameter": "BuyCard" } ] } ] } ] }
class StateMachineDesign : public Asset {
public:
    struct State {
        std::string Name;
        base::Ref<AnimationClip> Clip; // none: it moves nothing, and lasts for ever
        float Speed = 1;
        RECORD(State)
    };
    struct Condition {
        std::string Parameter;
        ParameterTest Test{};
        float Value = 0;
        RECORD(Condition)
    };
    /// Taken as soon as all its conditions hold.
    struct Transition {
        std::string From; // empty: from any other state
        std::string To;
        BXList<Condition> When;
        std::optional<float> AfterRounds; // not before the state's clip has been played as often; 0.5 is its middle
        float FadeSeconds = 0;
        RECORD(Transition)
    };
    struct Layer {
        BXList<State> States; // it begins with the first
        BXList<Transition> Transitions;
        RECORD(Layer)
    };
    BXList<Layer> Layers;
    RECORD(StateMachineDesign)
};

}
