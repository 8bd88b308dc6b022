#pragma once

#include "engine/animation/PoseMixer.h"
#include "engine/scene/Component.h"

namespace engine {

/// How one clip plays in a player. Whoever holds it sees changes at once.
struct ClipState : base::Object {
    std::string Name;
    base::Ref<engine::Clip> Clip;
    float Time = 0;
    float Speed = 1; // negative: backwards
    WrapMode Wrap{}; // Default: the clip's own
    float Weight = 0;
    bool IsPlaying = false;

    float Length() const { return Clip->Length(); }
    /// 1 is the end of the first round.
    float NormalizedTime() const { return Length() > 0 ? Time / Length() : 0; }
    void SetNormalizedTime(float time) { Time = time * Length(); }
    WrapMode ActualWrap() const;
};

/// Plays clips on its object and all below it. Names that it doesn't know play nothing.
class ClipPlayer : public Component {
public:
    BXList<base::Ref<Clip>> Clips; // under their own names, the first being the usual one
    bool PlaysAutomatically = true;

    /// From the time that its state has, in place of all others. Without a name, the usual one.
    void Play(std::string_view name = {});
    /// Takes over from all others within so many seconds. Doesn't rewind.
    void CrossFade(std::string_view name, float seconds = 0.3f);
    /// The same once everything that plays now has ended.
    void PlayQueued(std::string_view name) { CrossFadeQueued(name, 0); }
    void CrossFadeQueued(std::string_view name, float seconds = 0.3f);
    /// All of them, and what is queued. They begin at 0 next time.
    void Stop();
    void Stop(std::string_view name);
    void Rewind();
    void Rewind(std::string_view name);
    bool IsPlaying() const;
    bool IsPlaying(std::string_view name) const;
    /// Takes the pose of this moment at once.
    void Sample();

    /// In place of one with that name.
    ClipState& Add(base::Ref<Clip> clip, std::string name);
    void Remove(std::string_view name);
    /// None for an unknown name.
    base::Ref<ClipState> State(std::string_view name) const;
    /// In the order in which they were added.
    const BXList<base::Ref<ClipState>>& States() const { return EnsureStates(); }

    // ---- For the frame

    void Advance(float seconds);
    void RaiseEvents();
    RECORD(ClipPlayer)

private:
    void OnEngineEnabled() final;
    void OnEngineDisabled() final;
    BXList<base::Ref<ClipState>>& EnsureStates() const;
    void Begin(ClipState& state, float fadeSeconds);
    void Fade(float seconds);
    void Move(ClipState& state, float seconds);
    void CollectEvents(const ClipState& state, float from, float to);
    void End(ClipState& state);

    struct Queued {
        base::Ref<ClipState> State;
        float FadeSeconds;
    };
    mutable BXList<base::Ref<ClipState>> m_states;
    mutable bool m_hasStates = false;
    std::optional<PoseMixer> m_mixer;
    base::Ref<ClipState> m_main; // gains weight while all others lose it
    float m_fadeSpeed = 0;       // weight a second; 0: at once
    std::vector<Queued> m_queue;
    std::vector<Clip::Event> m_events; // of this frame
};

}
