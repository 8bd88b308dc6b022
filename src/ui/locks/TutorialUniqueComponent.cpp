/*
 * Ties the registration of a key to the time in which its component is enabled. The virtual
 * Register and Deregister let a subclass register other keys instead, while the static ones pass a
 * single key to the container.
 */
#include "ui/locks/TutorialUniqueComponent.h"

#include "base/Describe.h"
#include "core/utils/CallIfRegistered.h"
#include "engine/app/Application.h"
#include "ui/locks/TutorialComponentsContainer.h"

DESCRIBE(TutorialUniqueComponent, Base<engine::Component>, m_uniqueKey, m_registerOnEnable)
DESCRIBE(TutorialKeyBase, Base<engine::Component>)

void TutorialUniqueComponent::Register(const std::string& key, const Target& component) {
    CallIfRegistered(&TutorialComponentsContainer::Register, key, component);
}
void TutorialUniqueComponent::Deregister(const std::string& key, const Target& component) {
    CallIfRegistered(&TutorialComponentsContainer::Deregister, key, component);
}

void TutorialUniqueComponent::OnEnabled() {
    if (m_registerOnEnable) Register();
}
void TutorialUniqueComponent::OnDisabled() {
    // Checks the same flag as OnEnabled: the container removes a key whoever holds it, so a
    // component that hasn't registered itself on enabling must not remove one here.
    if (m_registerOnEnable && !engine::Application::IsQuitting()) Deregister();
}
