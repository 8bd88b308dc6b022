/*
 * Plays sounds at the markers of a character's tasks, and graphic effects at given fractions of
 * them. An effect that implements ICharacterEffectAnimated announces its tasks;
 * OnStartCharacterTask then reads the markers and plays the slots for TaskStart. From then on Tick
 * compares the task's progress with the marker times and the slot marks. Flags in the sounds and
 * slots keep what has already been played from starting again at the next tick.
 */
#include "client/presentation/characters/effects/CharacterEffectRendererAnimated.h"

#include "base/Describe.h"

using Animated = CharacterEffectRendererAnimated;

DESCRIBE(CharacterEffectRendererSound::CharacterTaskSound, m_playMarkerName, m_stopMarkerName, m_sound, m_needPlay,
         m_needStop)
DESCRIBE(CharacterEffectRendererSound, Base<CharacterEffectRenderer>, m_characterTaskSounds)
DESCRIBE(CharacterEffectRendererAnimated, Base<CharacterEffectRendererSound>)

// ---- Sounds

void CharacterEffectRendererSound::CharacterTaskSound::Play(engine::SceneObject& source) {
    if (!m_sound.IsPlaying()) m_sound.TryPlay(source, source);
}
bool CharacterEffectRendererSound::CharacterTaskSound::PlayIfNeed(engine::SceneObject& source) {
    if (!m_needPlay) return false;
    Play(source);
    m_needPlay = false;
    return true;
}
bool CharacterEffectRendererSound::CharacterTaskSound::StopIfNeed() {
    if (!m_needStop) return false;
    Stop();
    m_needStop = false;
    return true;
}
void CharacterEffectRendererSound::CharacterTaskSound::ResetPlayState() {
    m_needPlay = m_needPlayDefault;
    m_needStop = m_needStopDefault;
}

void CharacterEffectRendererSound::CharacterTaskSound::OnTaskStarted(const CharacterTask& task) {
    m_playTime = task.GetMarkers().GetMarkerFrameTry(m_playMarkerName);
    m_stopTime = task.GetMarkers().GetMarkerFrameTry(m_stopMarkerName);
    m_needPlayDefault = m_playTime >= 0;
    m_needStopDefault = m_stopTime >= 0;
    ResetPlayState();
}
// A missing marker has a negative time, which progress passes at once; the flags that
// OnTaskStarted leaves false keep it without effect. Playing comes before stopping, so a sound
// whose two markers are passed in one tick still ends up stopped.
void CharacterEffectRendererSound::CharacterTaskSound::Update(float progress, engine::SceneObject& source) {
    if (progress >= m_playTime) PlayIfNeed(source);
    if (progress >= m_stopTime) StopIfNeed();
}

void CharacterEffectRendererSound::DeInit() {
    for (CharacterTaskSound& sound : m_characterTaskSounds) sound.StopIfNeed();
    CharacterEffectRenderer::DeInit();
}
void CharacterEffectRendererSound::PlaySounds() {
    for (CharacterTaskSound& sound : m_characterTaskSounds) sound.Play(GetObject());
}

// ---- Tasks

void CharacterEffectRendererAnimated::Init(::CharacterEffect& effect, CharacterRendererHuman& renderer) {
    CharacterEffectRendererSound::Init(effect, renderer);
    // For other effects CurrentTask stays null, and Tick does nothing.
    if (auto* const animated = effect.As<ICharacterEffectAnimated>())
        m_subscriptions.Add(animated->EventStartCharacterTask, Method<&Animated::OnStartCharacterTask>(this));
}

void CharacterEffectRendererAnimated::OnStartCharacterTask(ICharacterEffectAnimated&, CharacterTask& task) {
    // If the last tick was at 0.85 and the old task has since passed a marker at 0.9, that sound
    // would be lost once OnTaskStarted overwrites the times.
    if (CurrentTask) UpdateSounds(); // the sounds that the old task still has to play
    CurrentTask = &task;
    for (CharacterTaskSound& sound : m_characterTaskSounds) sound.OnTaskStarted(task);
    // TaskMark slots keep their flag and so play once per effect. Tick doesn't clear the flags
    // when a looped task starts again.
    for (Slot& slot : m_slots)
        if (slot.When & EachTaskMark) slot.IsMarkPassed = false;
    PlayAll(TaskStart);
}

void CharacterEffectRendererAnimated::Tick() {
    if (!CurrentTask) return;
    UpdateSounds();
    const float progress = CurrentTask->GetCurrentTime();
    // Progress that falls, say from 0.95 to 0.05, means that the loop has begun again, so the
    // markers count anew from the next tick.
    if (CurrentTask->GetDesc().m_type == CharacterTaskDesc::Type::Looped && progress < m_currentTime)
        for (CharacterTaskSound& sound : m_characterTaskSounds) sound.ResetPlayState();
    m_currentTime = progress;

    for (Slot& slot : m_slots) {
        if (!slot.Mark || slot.IsMarkPassed || progress <= *slot.Mark) continue;
        slot.IsMarkPassed = true; // if the character isn't visible now, the effect isn't played later
        if (IsVisible()) Play(slot);
    }
}

void CharacterEffectRendererAnimated::UpdateSounds() {
    const float progress = CurrentTask->GetCurrentTime();
    for (CharacterTaskSound& sound : m_characterTaskSounds) sound.Update(progress, GetObject());
}
