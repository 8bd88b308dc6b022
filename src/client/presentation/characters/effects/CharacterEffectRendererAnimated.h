#pragma once

#include "app/sound/SoundItem.h"
#include "client/presentation/characters/effects/CharacterEffectRenderer.h"
#include "game/characters/animation/CharacterTask.h"

/// Renders an effect that also has sounds.
class CharacterEffectRendererSound : public CharacterEffectRenderer {
public:
    /// A sound that starts and stops at the markers of each task that the effect plays.
    class CharacterTaskSound {
    public:
        void Play(engine::SceneObject& source);
        /// Returns false if the task has already played the sound, or doesn't play it.
        bool PlayIfNeed(engine::SceneObject& source);
        void Stop() { m_sound.Stop(); }
        bool StopIfNeed();
        /// Called when a looped task starts again.
        void ResetPlayState();

        void OnTaskStarted(const CharacterTask& task);
        void Update(float progress, engine::SceneObject& source);
        RECORD(CharacterTaskSound)

    private:
        std::string m_playMarkerName, m_stopMarkerName;
        SoundItem m_sound;
        float m_playTime = -1, m_stopTime = -1; // fractions of the task
        bool m_needPlay = false, m_needStop = false;
        bool m_needPlayDefault = false, m_needStopDefault = false; // whether the task has the markers
    };

    /// Stops the sounds that are still waiting for their stop marker. All others play to their end.
    void DeInit() override;
    RECORD(CharacterEffectRendererSound)

protected:
    /// Plays all sounds immediately, without waiting for a task.
    void PlaySounds();

    BXList<CharacterTaskSound> m_characterTaskSounds;
};

/// Follows the tasks that an effect plays on its character.
class CharacterEffectRendererAnimated : public CharacterEffectRendererSound {
public:
    base::Ptr<CharacterTask> CurrentTask; ///< null before the first one

    void Init(::CharacterEffect& effect, CharacterRendererHuman& renderer) override;
    void Tick() override;
    virtual void OnStartCharacterTask(ICharacterEffectAnimated& effect, CharacterTask& task);
    RECORD(CharacterEffectRendererAnimated)

private:
    void UpdateSounds();

    float m_currentTime = 0; // of the task, at the last tick
};
