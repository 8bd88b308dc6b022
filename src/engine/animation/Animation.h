#pragma once

#include "engine/animation/Animations.h"
#include "engine/animation/Pose.h"

namespace engine {

/// How a clip plays on one object. Callers may set its time and speed at any moment.
class AnimationState final : public base::Object {
public:
    AnimationState(std::string name, base::Ref<AnimationClip> clip)
        : Name(std::move(name)), Clip(std::move(clip)), Wrap(Clip->Wrap) {}

    const std::string Name;
    const base::Ref<AnimationClip> Clip;
    WrapMode Wrap;
    float Time = 0;  // in seconds; in a loop it grows on
    float Speed = 1; // backwards below 0
    float Weight = 0;

    float Length() const noexcept { return Clip->Length; }
    float NormalizedTime() const noexcept { return Length() > 0 ? Time / Length() : 0; }
    void SetNormalizedTime(float time) noexcept { Time = time * Length(); }
    bool IsPlaying() const noexcept { return m_isPlaying; }

private:
    friend class Animation;
    /// The place in the clip that the time stands for.
    float TimeInClip() const;
    void Stop() noexcept;

    bool m_isPlaying = false;
    float m_fade = 0;      // how much weight it gains in a second
    float m_shownTime = 0; // in the clip, when the pose was set last
    std::optional<Pose::Places> m_places;
};

/// Plays clips on its object and all below.
///
///     animation.Play("open");                        // from the time that its state has, the others stop
///     animation.State("run")->Speed = 1.2f;
///     animation.CrossFade("run", 0.2f);              // comes in over 0.2 s while the others go
///
/// A clip that has ended begins anew with the next Play. Names that it doesn't know play nothing. Poses are set after
/// all OnFrame and routines, and before OnLate; then the events of the clips are raised.
class Animation : public Component, public IAnimated {
public:
    Animation();
    ~Animation() override;

    /// The usual one, also found by its name.
    base::Ref<AnimationClip> Clip;
    BXList<base::Ref<AnimationClip>> Clips;
    bool PlaysAutomatically = true; // the usual one, when its object is switched on

    /// In the order in which the clips were added.
    const std::vector<base::Ref<AnimationState>>& States() const;
    /// Null for an unknown name.
    base::Ref<AnimationState> State(std::string_view name) const;
    /// In place of another with that name.
    void AddClip(base::Ref<AnimationClip> clip, std::string name);
    void RemoveClip(std::string_view name);

    /// False when there is no such clip.
    bool Play() { return Clip && Play(Clip->Name()); }
    bool Play(std::string_view name);
    /// One that plays already may have got another time: then it comes out of its own pose.
    void CrossFade(std::string_view name, float seconds = 0.3f);
    /// When those that play now have ended.
    void PlayQueued(std::string_view name) { CrossFadeQueued(name, 0); }
    /// Begins shortly before those that play now end, so that the fade ends together with them.
    void CrossFadeQueued(std::string_view name, float seconds = 0.3f);
    /// Moves the bones below that part once, while the others go on. It comes and goes over that many seconds.
    void PlayOver(base::Ref<AnimationClip> clip, const SceneObject& part, float seconds = 0.2f);
    /// Lets it go now.
    void EndOver();
    void Stop();
    void Stop(std::string_view name);
    void Rewind();
    void Rewind(std::string_view name);
    bool IsPlaying() const;
    bool IsPlaying(std::string_view name) const;
    /// Plays and isn't switched off. Whoever waits for its end asks this, or he might wait for ever.
    bool IsMoving() const { return IsActiveAndEnabled() && IsPlaying(); }
    /// Sets the pose now.
    void Sample();

    void Advance(float seconds) override;
    RECORD(Animation)

private:
    struct Queued {
        base::Ref<AnimationState> State;
        float Fade;
    };
    struct Cover {
        base::Ref<AnimationClip> Clip; // none: nothing is covered
        Pose::Places Places;
        float Fade, Time, End; // in seconds
        float Share() const { return std::clamp(std::min(Time, End - Time) / Fade, 0.0f, 1.0f); }
    };
    void OnEngineEnabled() final;
    void OnEngineDisabled() final;
    void Begin(AnimationState& state, float fade);
    void BeginQueued();
    void Move(AnimationState& state, float seconds);

    mutable std::vector<base::Ref<AnimationState>> m_states;
    mutable bool m_hasStates = false; // of the designers' clips
    std::vector<Queued> m_queue;
    Pose m_pose;
    Cover m_over{};
    float m_kept = 0, m_keptFade = 0; // the share of an old pose that is still seen, and what it loses in a second
    std::vector<AnimationClip::Event> m_events; // that are due
};

}
