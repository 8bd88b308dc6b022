/*
 * Passes the keys that come and go in the container on to two callbacks, holding at most one
 * subscription at a time.
 */
#include "tutorial/steps/KeyWatch.h"

using Keys = BX::Core::SingletonManual<TutorialComponentsContainer>;

KeyWatch::~KeyWatch() {
    // Emptied before Stop, so that the owner isn't called back while it is being destroyed.
    m_go = nullptr;
    Stop();
}

void KeyWatch::Follow(Callback come, Callback go) {
    Stop();
    const auto keys = Keys::Instance();
    if (!keys) return;
    // Set before StartCollection, because a callback may already call Stop during it.
    m_isOn = true;
    m_come = std::move(come);
    m_go = std::move(go);
    keys->StartCollection(Method<&KeyWatch::OnRegistered>(this), Method<&KeyWatch::OnDeregistered>(this));
}

void KeyWatch::Stop() {
    if (!std::exchange(m_isOn, false)) return;
    m_come = nullptr; // stops further calls if the first one has ended the subscription
    if (const auto keys = Keys::Instance())
        keys->StopCollection(Method<&KeyWatch::OnRegistered>(this), Method<&KeyWatch::OnDeregistered>(this));
    m_go = nullptr;
}
