/*
 * These behaviours turn the time that a comics item has spent in a state into visible or audible
 * effects. Init subscribes to the item, and both of its events end in OnTimeInStateChanged, which
 * converts the time to a progress from 0 to 1 and passes it to the virtual SetProgress. Derived
 * classes supply the length and apply the progress, calling the base SetProgress first. Those that
 * prepare elements or clips do so before they call the base Init, so that everything is ready when
 * events arrive. A separate routine at the end changes a sound's volume frame by frame,
 * independently of any item.
 */
#include "tutorial/comics/ComicsBehaviour.h"

#include "app/utils/ColorExt.h"
#include "base/Describe.h"
#include "engine/animation/Animation.h"
#include "engine/render/ParticleSystem.h"
#include "tutorial/comics/ComicsEffects.h"

DESCRIBE(ComicsBehaviour, Base<UIBehaviourBase>, m_onState, m_startTime)

void ComicsBehaviour::Init(::ComicsItem& item) {
    // Without this, a second Init with the same item would leave the old subscriptions active, and
    // each event would be handled twice.
    m_itemSubscriptions.Clear(); // the panel can be shown again
    m_item = item;
    m_itemSubscriptions.Add(item.EventItemStateChanged, Method<&ComicsBehaviour::OnItemStateChanged>(this));
    m_itemSubscriptions.Add(item.EventTimeInStateChanged, Method<&ComicsBehaviour::OnTimeInStateChanged>(this));
    m_isFinished = m_onState == ComicsItemState::Hidden; // nothing runs while the item is hidden
}

void ComicsBehaviour::OnItemStateChanged(::ComicsItem& item, ComicsItemState) {
    // Clearing the flag lets a behaviour whose state has already passed jump to its end again at
    // each later state change. The direct call below applies the new state at once, without
    // waiting for the next time event.
    m_isFinished = false;
    OnTimeInStateChanged(item, item.TimeInState());
}

/// If the item leaves the state early, the behaviour jumps to its end.
void ComicsBehaviour::OnTimeInStateChanged(::ComicsItem& item, float time) {
    if (item.State() == ComicsItemState::Hidden) return;
    // This relies on the order of the ComicsItemState values. In its own state the behaviour
    // follows the time, in a later one it jumps to the end unless it is already finished, and in
    // an earlier one nothing happens.
    if (item.State() == m_onState)
        SetProgress(GetNormalizedBehaviourTime(time));
    else if (m_onState < item.State() && !m_isFinished)
        SetProgress(1);
}

float ComicsBehaviour::ProgressLength() const {
    const float length = BehaviourLength();
    // The length is used as a divisor, so a length of practically zero is replaced by 1.
    return std::abs(length) < 1e-6f ? 1 : length;
}

float ComicsBehaviour::GetNormalizedBehaviourTime(float timeInState) const {
    // With a start time of 0.5 and a length of 2, a time of 1.5 gives 0.5. Times up to 0.5 give 0,
    // and times from 2.5 on give 1.
    return std::clamp(std::max(timeInState - m_startTime, 0.0f) / ProgressLength(), 0.0f, 1.0f);
}

// ---- Behaviours

/// Fades all pictures and texts of the item in or out.
class ComicsItemFade final : public ComicsBehaviour {
public:
    INNER_ENUM(Mode, int32_t, Show, Hide)

    using ComicsBehaviour::Init;
    void Init(::ComicsItem& item) override {
        const engine::SceneObject& object = item.GetObject();
        // Inactive elements are included so that those switched on later have the right alpha too.
        // Elements added after Init are not in the lists and don't fade.
        m_spriteTexts = object.GetAllInChildren<SpriteText>(engine::Inactive::Included);
        m_spriteRenderers = object.GetAllInChildren<engine::SpriteRenderer>(engine::Inactive::Included);
        m_widgets = object.GetAllInChildren<engine::Widget>(engine::Inactive::Included);
        ComicsBehaviour::Init(item);
    }
    float BehaviourLength() const override { return m_time; }
    RECORD(ComicsItemFade)

private:
    void SetProgress(float normTime) override {
        ComicsBehaviour::SetProgress(normTime);
        // At progress 0.25, Show gives an alpha of 0.25 and Hide gives 0.75. Progress stays 0
        // until the start time, so Show keeps the elements transparent during that delay.
        const float alpha = m_mode == Mode::Show ? normTime : 1 - normTime;
        const auto setAll = [alpha](const auto& elements) {
            for (const auto& element : elements)
                if (element) RendererExt::SetAlpha(*element, alpha);
        };
        setAll(m_spriteTexts);
        setAll(m_spriteRenderers);
        setAll(m_widgets);
    }

    Mode m_mode = Mode::Hide;
    float m_time = 1;
    BXList<engine::Handle<SpriteText>> m_spriteTexts;
    BXList<engine::Handle<engine::SpriteRenderer>> m_spriteRenderers;
    BXList<engine::Handle<engine::Widget>> m_widgets; // texts and pictures on canvases
};
DESCRIBE(ComicsItemFade, Base<ComicsBehaviour>, m_mode, m_time)

/// Plays a clip at its own speed. If it is interrupted, it jumps to the last pose.
class ComicsAnimation : public ComicsBehaviour {
public:
    using ComicsBehaviour::Init;
    void Init(::ComicsItem& item) override {
        // The clip is registered under its own name because SetProgress plays it and looks up its
        // state by that name.
        m_animation->AddClip(m_clip, m_clip->Name());
        m_animation->Clip = m_clip;
        ComicsBehaviour::Init(item);
    }
    float BehaviourLength() const override { return m_clip->Length; }
    RECORD(ComicsAnimation)

protected:
    // A derived class that supplies its own animation has to call this before
    // ComicsAnimation::Init, which already uses it.
    void SetAnimation(engine::Handle<engine::Animation> animation) { m_animation = std::move(animation); }

private:
    void SetProgress(float normTime) override {
        // Read before the base call, which can change the flag; otherwise the moment of finishing
        // couldn't be detected.
        const bool wasFinished = IsFinished();
        ComicsBehaviour::SetProgress(normTime);
        const bool hasJustFinished = IsFinished() && !wasFinished; // possibly without having started
        // Between 0 and 1 the animation runs by itself and the progress isn't applied to the pose.
        // On a jump to the end, Play comes first and the next line then moves the clip to its last
        // pose.
        if (normTime == 0 || hasJustFinished) m_animation->Play(m_clip->Name());
        if (normTime >= 1) m_animation->State(m_clip->Name())->SetNormalizedTime(1);
    }

    engine::Handle<engine::Animation> m_animation;
    base::Ref<engine::AnimationClip> m_clip;
};
DESCRIBE(ComicsAnimation, Base<ComicsBehaviour>, m_animation, m_clip)

/// Animates the camera that shows the story. Not used by any template yet.
class ComicsCameraAnimation final : public ComicsAnimation {
public:
    using ComicsAnimation::Init;
    void Init(::ComicsItem& item) override {
        engine::SceneObject& camera = Panel()->Camera()->GetObject();
        auto animation = camera.Get<engine::Animation>();
        // Added only if missing, so that showing the panel again reuses the same component.
        if (!animation) animation = camera.Add<engine::Animation>();
        // The clip should start through SetProgress, not as soon as the component becomes active.
        animation->PlaysAutomatically = false;
        SetAnimation(animation);
        ComicsAnimation::Init(item);
    }
    RECORD(ComicsCameraAnimation)
};
DESCRIBE(ComicsCameraAnimation, Base<ComicsAnimation>)

/// Not used by any template yet.
class ComicsParticle final : public ComicsBehaviour {
public:
    float BehaviourLength() const override { return m_particle->Duration; }
    RECORD(ComicsParticle)

private:
    void SetProgress(float normTime) override {
        ComicsBehaviour::SetProgress(normTime);
        if (normTime >= 1)
            m_particle->Stop();
        else if (!m_particle->IsPlaying())
            m_particle->Play();
    }

    engine::Handle<engine::ParticleSystem> m_particle;
};
DESCRIBE(ComicsParticle, Base<ComicsBehaviour>, m_particle)

/// Plays part of a sound clip. Not used by any template yet.
class ComicsSound final : public ComicsBehaviour {
public:
    float BehaviourLength() const override {
        // For a clip of 10 seconds that starts at 4, the length is 6 if no duration is set.
        return m_endSec > 0 ? m_endSec : m_audioSource->Clip->Length() - m_startSec;
    }
    RECORD(ComicsSound)

private:
    void SetProgress(float normTime) override {
        ComicsBehaviour::SetProgress(normTime);
        // Both limits are excluded, so nothing plays during the start delay or after the end.
        if (normTime > 0 && normTime < 1 && !m_audioSource->IsPlaying()) {
            m_audioSource->Play();
            // With a start of 2, a length of 6 and a progress of 0.5, playback begins at second 5.
            m_audioSource->SetTime(m_startSec + ProgressLength() * normTime); // playback can start in the middle
        }
        // The fade time as a share of the length: 0.5 of 2 seconds is 0.25, so the volume is 0.5
        // at progress 0.125 and, for the end fade, at 0.875. A share of 0 is skipped below to
        // avoid dividing by zero. If the two fades overlap, the end fade wins because it is
        // assigned last.
        const float fade = m_fadeTime / ProgressLength();
        if (m_startFade && fade > 0 && normTime <= fade) m_audioSource->Volume = normTime / fade;
        if (m_endFade && fade > 0 && normTime > 1 - fade) m_audioSource->Volume = (1 - normTime) / fade;
        if (normTime >= 1) m_audioSource->Stop();
    }

    engine::Handle<engine::AudioSource> m_audioSource;
    float m_startSec = 0, m_endSec = 0; // m_endSec is the duration; 0: until the end of the clip
    float m_fadeTime = 0.5f;
    bool m_startFade = false, m_endFade = false;
};
DESCRIBE(ComicsSound, Base<ComicsBehaviour>, m_audioSource, m_startSec, m_endSec, m_fadeTime, m_startFade, m_endFade)

// ---- Changes over time

engine::Routine<> EffectHelper::InterpolateSoundVolume(engine::Handle<engine::AudioSource> source, float from, float to,
                                                       float totalTime) {
    // The handle is checked again after each frame because the source can be destroyed while the
    // routine waits. A total time of zero or less skips the loop, so the volume stays unchanged
    // and nothing is divided by zero.
    for (float time = 0; time < totalTime && source; time += engine::Time::FrameTime()) {
        // From 1 to 0 in 2 seconds, the volume is 0.75 after half a second.
        source->Volume = from + (to - from) * time / totalTime;
        co_await engine::NextFrame();
    }
}
