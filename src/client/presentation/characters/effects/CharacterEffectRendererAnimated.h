#pragma once

#include "app/sound/SoundItem.h"
#include "client/presentation/characters/effects/CharacterEffectRenderer.h"
#include "game/characters/animation/CharacterTask.h"

/// Is heard, too.
class CharacterEffectRendererSound : public CharacterEffectRenderer {
public:
    /// A sound that begins and ends at markers of the tasks that the effect plays, each time that they pass.
    class CharacterTaskSound {
    public:
        void Play(engine::SceneObject& place);
        /// Whether it was still to be played.
        bool PlayIfNeed(engine::SceneObject& place);
        void Stop() { m_sound.Stop(); }
        bool StopIfNeed();
        /// Begins the next round of a looped task.
        void ResetPlayState();

        void OnTaskStarted(const CharacterTask& task);
        void Update(float progress, engine::SceneObject& place);
        RECORD(CharacterTaskSound)

    private:
        std::string m_playMarkerName, m_stopMarkerName;
        SoundItem m_sound;
        float m_playTime = -1, m_stopTime = -1; // parts of the task
        bool m_needPlay = false, m_needStop = false;
        bool m_needPlayDefault = false, m_needStopDefault = false;
    };

    /// Stops only the sounds that have to be stopped.
    void DeInit() override;
    RECORD(CharacterEffectRendererSound)

protected:
    /// Plays the sounds of effects without tasks.
    void PlaySounds();

    BXList<CharacterTaskSound> m_characterTaskSounds;
};

/// Follows the tasks that an effect plays on who has it.
class CharacterEffectRendererAnimated : public CharacterEffectRendererSound {
public:
    base::Ptr<CharacterTask> CurrentTask; ///< none before the first

    void Init(::CharacterEffect& effect, CharacterRendererHuman& renderer) override;
    void Tick() override;
    virtual void OnStartCharacterTask(ICharacterEffectAnimated& effect, CharacterTask& task);
    RECORD(CharacterEffectRendererAnimated)

private:
    void UpdateSounds();

    float m_currentTime = 0; // of the task, at the last tick
};
