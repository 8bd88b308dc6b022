#pragma once

#include "core/events/Event.h"
#include "engine/animation/Animations.h"
#include "engine/animation/Pose.h"
#include "engine/animation/StateMachineDesign.h"
#include "engine/scene/Component.h"

#include <map>

namespace engine {

/// Plays the clip of its current state and changes state as its design specifies. Requests from code take effect in the
/// animation step of the frame.
class StateMachine : public Component, public IAnimated {
public:
    base::Ref<StateMachineDesign> Design;
    float Speed = 1;

    /// Enters a state, starting at a fraction of its clip. Unknown names are ignored.
    void Play(std::string_view state, int32_t layer = 0, float normalizedTime = 0);
    void Play(int32_t stateHash, int32_t layer = 0, float normalizedTime = 0);
    static int32_t HashOf(std::string_view state);

    // Parameters, by name. A trigger is reset by the transition that it causes.
    void SetTrigger(const std::string& name) { m_parameters[name] = {1, true}; }
    void SetFlag(const std::string& name, bool value) { m_parameters[name] = {float(value), false}; }
    void SetNumber(const std::string& name, float value) { m_parameters[name] = {value, false}; }
    float Number(const std::string& name) const;
    bool Flag(const std::string& name) const { return Number(name) != 0; }

    /// Empty before the first update, or if there is no design.
    const std::string& StateName(int32_t layer = 0) const;
    /// 1 is the end of the first loop.
    float NormalizedTime(int32_t layer = 0) const;
    /// Raised with the name of the state.
    ActionNative<const std::string&> EventEntered, EventUpdated, EventLeft;

    void Advance(float seconds) override;
    RECORD(StateMachine)

private:
    using State = StateMachineDesign::State;
    struct Playing {
        const engine::StateMachineDesign::State* State = nullptr;
        float Time = 0;
    };
    struct Layer {
        Playing Current, Previous;
        float FadeLeft = 0, FadeSeconds = 0;
        std::optional<Playing> Requested;
    };
    struct Parameter {
        float Value = 0;
        bool IsTrigger = false;
    };
    struct Change {
        const ActionNative<const std::string&>* Event;
        std::string State;
    };

    void OnEngineEnabled() final;
    void OnEngineDisabled() final;
    void Prepare();
    template <class F> void Request(int32_t layer, float normalizedTime, F isWanted);
    void AdvanceClip(Playing& playing, float seconds);
    void ApplyTransitions(const StateMachineDesign::Layer& design, Layer& layer);
    bool IsSatisfied(const StateMachineDesign::Transition& transition, const Layer& layer) const;
    void Enter(Layer& layer, Playing next, float fadeSeconds);
    void Blend(const Layer& layer);

    std::vector<Layer> m_layers;
    std::map<std::string, Parameter> m_parameters;
    Pose m_pose;
    std::map<const AnimationClip*, Pose::TrackTargets> m_trackTargets;
    std::vector<Change> m_changes; // in this frame
    std::vector<AnimationClip::Event> m_events;
    base::Ref<StateMachineDesign> m_prepared; // the design that m_layers was created for
};

}
