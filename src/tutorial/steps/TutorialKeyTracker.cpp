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
    m_isOn = true;
    m_onAdded = std::move(onAdded);
    m_onRemoved = std::move(onRemoved);
    keys->StartCollection(Method<&TutorialKeyTracker::OnRegistered>(this),
                          Method<&TutorialKeyTracker::OnDeregistered>(this));
}

void TutorialKeyTracker::Stop() {
    if (!std::exchange(m_isOn, false)) return;
    m_onAdded = nullptr; // stops further calls if the first one has ended the subscription
    if (const auto keys = Keys::Instance())
        keys->StopCollection(Method<&TutorialKeyTracker::OnRegistered>(this),
                             Method<&TutorialKeyTracker::OnDeregistered>(this));
    m_onRemoved = nullptr;
}
