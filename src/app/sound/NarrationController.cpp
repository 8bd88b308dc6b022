/*
 * Decides which narration of a battle is played next. Init connects the narrations to a new queue,
 * except in the tutorial. Each Tick first updates the narrations, which may enqueue themselves,
 * and then the queue, which drops expired entries and starts the first waiting one if none is
 * playing.
 */
#include "app/sound/NarrationController.h"

#include "app/texts/TextManager.h"
#include "base/Describe.h"
#include "core/utils/RandomUtils.h"
#include "game/battle/session/BattleSessionBase.h"

DESCRIBE(NarrationController, _narrations, _gameEndingNarration)

std::string NarrationController::NarrationSoundScheme() const {
    return BX::Core::Engine::TextManager::Instance().CurrentLanguage() == "russian"
               ? "audio/schemes/battle_narration_rus"
               : "audio/schemes/battle_narration_eng";
}

void NarrationController::Init() {
    m_isActive = IsActiveFor(GameProgram().Session()->BattleMode());
    if (!m_isActive) return;
    // The queue must exist first, since each narration keeps a pointer to it.
    m_queue.emplace(*this);
    for (const base::Ref<NarrationItem>& narration : _narrations) narration->Init(*m_queue);
}

void NarrationController::DeInit() {
    // A second call, or one after an inactive Init, does nothing. The narrations are reset before
    // the queue that they point to is destroyed.
    if (!std::exchange(m_isActive, false)) return;
    for (const base::Ref<NarrationItem>& narration : _narrations) narration->DeInit();
    m_queue.reset();
}

void NarrationController::Tick() {
    if (!m_isActive) return;
    for (const base::Ref<NarrationItem>& narration : _narrations) narration->Tick();
    m_queue->Tick();
}

bool NarrationController::IsPlayingNarration() const {
    return m_activeNarration && m_activeNarration->NarrationState() == NarrationItem::State::Playing;
}
void NarrationController::StopActiveNarration() {
    if (m_activeNarration) m_activeNarration->Stop();
}

// ---- The queue

void NarrationController::Queue::Tick() {
    DequeueNarrations([](const NarrationItem& narration) { return narration.HasExpired(); });
    if (m_queuedNarrations.empty() || m_controller.IsPlayingNarration()) return;
    m_controller.m_activeNarration = m_queuedNarrations[0];
    // If Play gets no sound source, the narration becomes idle again, and the next tick tries the
    // next entry.
    m_controller.m_activeNarration->Play();
    m_queuedNarrations.RemoveAt(0);
}

bool NarrationController::Queue::EnqueueNarration(NarrationItem& narration) {
    const base::Ref<NarrationItem>& gameEnding = m_controller._gameEndingNarration;
    if (gameEnding->AlreadyStarted || narration.NarrationState() != NarrationItem::State::Idle) return false;
    // With a chance of 0.25, a draw of 0.2 passes and 0.6 is rejected. Each attempt draws anew.
    if (narration.TriggerChance() < 1 && BX::Core::RandomUtils::GetRandomNumber(0.0f, 1.0f) > narration.TriggerChance())
        return false;
    // The ending clears the waiting narrations, but one that is already playing continues.
    if (gameEnding == &narration) DequeueNarrations([](const NarrationItem&) { return true; });
    // Lower numbers are played first.
    const auto position = std::ranges::find_if(
        m_queuedNarrations, [&](const auto& waiting) { return waiting->Priority() >= narration.Priority(); });
    // A new narration goes ahead of waiting ones with the same priority: 2 inserted into 1, 2, 3
    // lands at index 1.
    m_queuedNarrations.Insert(int32_t(position - m_queuedNarrations.begin()), base::Ref(&narration));
    return true;
}

void NarrationController::Queue::DequeueNarrations(const Predicate& predicate) {
    // Runs backwards, so that a removal doesn't shift the entries still to be checked.
    for (int32_t i = int32_t(m_queuedNarrations.size()) - 1; i >= 0; --i) {
        if (!predicate(*m_queuedNarrations[i])) continue;
        // Returns the narration to Idle, otherwise it could never be enqueued again.
        m_queuedNarrations[i]->Stop();
        m_queuedNarrations.RemoveAt(i);
    }
}
void NarrationController::Queue::DequeueNarrations(const BXList<base::Ref<NarrationItem>>& narrations) {
    // Listed narrations that aren't waiting are left alone, even one that is playing.
    for (const base::Ref<NarrationItem>& narration : narrations)
        DequeueNarrations([&](const NarrationItem& waiting) { return narration == &waiting; });
}
void NarrationController::Queue::CancelNarrations(const Predicate& predicate) {
    if (m_controller.IsPlayingNarration() && predicate(*m_controller.m_activeNarration))
        m_controller.StopActiveNarration();
}
