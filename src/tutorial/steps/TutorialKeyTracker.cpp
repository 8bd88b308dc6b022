/*
 * Connects one pair of callbacks at a time to the shared container of tutorial keys, with
 * m_isTracking telling whether there is anything to disconnect.
 */
#include "tutorial/steps/TutorialKeyTracker.h"

using Keys = BX::Core::SingletonManual<TutorialComponentsContainer>;

TutorialKeyTracker::~TutorialKeyTracker() {
    m_onRemoved = nullptr;
    Stop();
}

void TutorialKeyTracker::Track(Callback onAdded, Callback onRemoved) {
    Stop();
    const auto keys = Keys::Instance();
    if (!keys) return;
    // Set before StartCollection, which reports existing keys immediately, so that Stop already
    // works inside onAdded.
    m_isTracking = true;
    m_onAdded = std::move(onAdded);
    m_onRemoved = std::move(onRemoved);
    keys->StartCollection(Method<&TutorialKeyTracker::OnRegistered>(this),
                          Method<&TutorialKeyTracker::OnDeregistered>(this));
}

void TutorialKeyTracker::Stop() {
    if (!std::exchange(m_isTracking, false)) return;
    m_onAdded = nullptr; // if m_onAdded has called Stop, it gets no further keys
    if (const auto keys = Keys::Instance())
        keys->StopCollection(Method<&TutorialKeyTracker::OnRegistered>(this),
                             Method<&TutorialKeyTracker::OnDeregistered>(this));
    // Cleared last, because StopCollection reports the remaining keys through it.
    m_onRemoved = nullptr;
}
