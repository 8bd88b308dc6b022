#pragma once

#include "engine/animation/Animations.h"
#include "engine/animation/Pose.h"

namespace engine {

/// The playback state of a clip on one object. Callers may change its time and speed at any time.
class AnimationState final : public base::Object {
public:
    AnimationState(std::string name, base::Ref<AnimationClip> clip)
        : Name(std::move(name)), Clip(std::move(clip)), Wrap(Clip->Wrap) {}

    const std::string Name;
    const base::Ref<AnimationClip> Clip;
    WrapMode Wrap;
    float Time = 0;  // in seconds; keeps growing in a loop
    float Speed = 1; // negative: plays backwards
    float Weight = 0;

    float Length() const noexcept { return Clip->Length; }
    float NormalizedTime() const noexcept { return Length() > 0 ? Time / Length() : 0; }
    void SetNormalizedTime(float time) noexcept { Time = time * Length(); }
    bool IsPlaying() const noexcept { return m_isPlaying; }

private:
    friend class Animation;
    /// The time within the clip, from 0 to its length.
    float TimeInClip() const;
    void Stop() noexcept;

    bool m_isPlaying = false;
    float m_fade = 0;      // change of the weight per second
    float m_shownTime = 0; // the time in the clip when the pose was last set
    std::optional<Pose::TrackTargets> m_targets;
};

/// Plays clips on its object and the object's children.
///
///     animation.Play("open");                        // starts at the current time of its state and stops the others
///     animation.State("run")->Speed = 1.2f;
///     animation.CrossFade("run", 0.2f);              // fades in over 0.2 s while the others fade out
///
/// If a clip has ended, Play restarts it. Unknown names are ignored. Poses are set after all OnFrame callbacks and
/// routines and before OnLate; then the events of the clips are raised.
class Animation : public Component, public IAnimated {
public:
    Animation();
    ~Animation() override;

    /// The default clip, which can also be found by its name.
    base::Ref<AnimationClip> Clip;
    BXList<base::Ref<AnimationClip>> Clips;
    bool PlaysAutomatically = true; // plays the default clip when its object is activated

    /// In the order in which the clips were added.
    const std::vector<base::Ref<AnimationState>>& States() const;
    /// Null if the name is unknown.
    base::Ref<AnimationState> State(std::string_view name) const;
    /// Replaces a clip with the same name.
    void AddClip(base::Ref<AnimationClip> clip, std::string name);
    void RemoveClip(std::string_view name);

    /// Returns false if there is no such clip.
    bool Play() { return Clip && Play(Clip->Name()); }
    bool Play(std::string_view name);
    /// Also hides the jump if the caller has changed the time of a clip that is already playing.
    void CrossFade(std::string_view name, float seconds = 0.3f);
    /// Starts when the current clips have ended. Play and CrossFade clear the queue.
    void PlayQueued(std::string_view name) { CrossFadeQueued(name, 0); }
    /// Starts shortly before the current clips end, so that the fade is complete at that moment.
    void CrossFadeQueued(std::string_view name, float seconds = 0.3f);
    /// Plays a clip once on the bones under `part`, while the other clips continue. It fades in and out over `seconds`.
    void PlayOverlay(base::Ref<AnimationClip> clip, const SceneObject& part, float seconds = 0.2f);
    /// Starts to fade out the clip of PlayOverlay.
    void FadeOutOverlay();
    void Stop();
    void Stop(std::string_view name);
    void Rewind();
    void Rewind(std::string_view name);
    bool IsPlaying() const;
    bool IsPlaying(std::string_view name) const;
    /// True if it is playing and enabled. To wait for the end of a clip, check this, since a disabled component never
    /// finishes.
    bool IsMoving() const { return IsActiveAndEnabled() && IsPlaying(); }
    /// Applies the current pose immediately.
    void Sample();

    void Advance(float seconds) override;
    RECORD(Animation)

private:
    struct Queued {
        base::Ref<AnimationState> State;
        float Fade;
    };
    struct Overlay {
        base::Ref<AnimationClip> Clip; // null: no overlay is playing
        Pose::TrackTargets Targets;
        float Fade, Time, End; // in seconds
        float Weight() const { return std::clamp(std::min(Time, End - Time) / Fade, 0.0f, 1.0f); }
    };
    void OnEngineEnabled() final;
    void OnEngineDisabled() final;
    void Start(AnimationState& state, float fadeSeconds);
    void StartQueued();
    void AdvanceState(AnimationState& state, float seconds);

    mutable std::vector<base::Ref<AnimationState>> m_states;
    mutable bool m_hasStates = false; // true once the designers' clips have states
    std::vector<Queued> m_queue;
    Pose m_pose;
    Overlay m_overlay{};
    float m_keptPoseWeight = 0, m_keptPoseFade = 0; // the weight of the previous pose, and how fast it fades
    std::vector<AnimationClip::Event> m_events;     // due in this frame
};

}
