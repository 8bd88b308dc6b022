/*
 * Tracks one announcement from Idle to Queued when the queue accepts it, then to Playing and back
 * to Idle. Tick counts down the timers, notices the end of the sound and gives an idle narration
 * the chance to enqueue itself through ProcessNarration. The queue calls Play and Stop, and Init
 * must run first because it supplies the queue.
 */
#include "app/sound/NarrationItem.h"

#include "app/sound/SoundManager.h"
#include "base/Describe.h"
#include "core/utils/RandomUtils.h"
#include "engine/routine/Time.h"

using BX::Core::RandomUtils;

DESCRIBE(NarrationItem, Base<engine::Asset>, _priority, _triggerChance, _expirationTime, _cooldownTime, _canExpire,
         _hasCooldown, _isOneShot, _defaultSoundName, _alternativeSoundNames, _dequeueOnActivation)

std::string NarrationItem::SoundName() const {
    const int32_t count = int32_t(_alternativeSoundNames.size());
    // With two alternatives, 0 and 1 select one of them and 2 the default. Without alternatives, 0
    // equals the count, which selects the default, too.
    const int32_t chosen = count == 0 ? 0 : RandomUtils::GetRandomNumber(0, count + 1);
    return chosen == count ? _defaultSoundName : _alternativeSoundNames[chosen];
}

void NarrationItem::Reset() {
    m_cooldownTimeLeft = m_expirationTimeLeft = 0;
    NarrationQueue = nullptr;
    m_narrationState = State::Idle;
    AlreadyStarted = false;
}

void NarrationItem::Init(INarrationQueue& narrationQueue) {
    Reset();
    NarrationQueue = &narrationQueue;
}

void NarrationItem::Tick() {
    for (float* timeLeft : {&m_cooldownTimeLeft, &m_expirationTimeLeft})
        if (*timeLeft > 0) *timeLeft -= engine::Time::FrameTime();
    // Stop starts the cooldown, so the check below already sees it in the same frame.
    if (m_narrationState == State::Playing && !m_sourceController->IsPlaying()) Stop();
    if (m_narrationState == State::Idle && !HasCooldown() && !(_isOneShot && AlreadyStarted)) ProcessNarration();
}

bool NarrationItem::EnqueueNarration() {
    if (!NarrationQueue->EnqueueNarration(*this)) return false;
    AlreadyStarted = true;
    m_narrationState = State::Queued;
    m_expirationTimeLeft = _expirationTime;
    // Comes after the acceptance, so a rejected narration doesn't displace others.
    NarrationQueue->DequeueNarrations(_dequeueOnActivation);
    return true;
}

void NarrationItem::Play() {
    m_sourceController = SoundManager::Instance().PlayAudioClip(SoundLevel::BattleNarration, SoundName(), nullptr,
                                                                /*followTransform*/ false, nullptr);
    m_narrationState = m_sourceController ? State::Playing : State::Idle;
}

void NarrationItem::Stop() {
    // Must read the state before it is reset: only a narration that was playing gets a cooldown,
    // not one that is dropped from the queue.
    m_cooldownTimeLeft = m_narrationState == State::Playing ? _cooldownTime : 0;
    m_expirationTimeLeft = 0;
    m_narrationState = State::Idle;
    const auto source = std::exchange(m_sourceController, nullptr);
    if (!source) return;
    constexpr float FadeOutTime = 0.6f; // in seconds, for interrupted narrations
    source->IsPlaying() ? source->Fade(AudioSourceController::FadeSettings{FadeOutTime, 1, 0}) : source->Stop();
}
