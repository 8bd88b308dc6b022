/*
 * Connects a text to a getter, and optionally an event, that are looked up by name at run time.
 * OnInit resolves the names and subscribes UpdateText to the event and to the panel's appearance.
 * UpdateText in the derived classes then calls Value and writes the string to their own kind of
 * label.
 */
#include "ui/texts/UIDynamicTextBehaviour.h"

#include "app/utils/SceneBehaviourExtensions.h"
#include "base/Describe.h"
#include "core/events/EventReference.h"
#include "ui/panels/Panel.h"

namespace BX::Core::Engine::UILegacy {

DESCRIBE(UIDynamicTextBehaviourBase, Base<UIBehaviourBase>, m_getterComponent, m_eventComponent, m_getterName,
         m_eventName)
DESCRIBE(UIDynamicTextBehaviour, Base<UIDynamicTextBehaviourBase>, m_text)
DESCRIBE(UIDynamicSpriteTextBehaviour, Base<UIDynamicTextBehaviourBase>, m_text)

void UIDynamicTextBehaviourBase::OnInit() {
    if (!m_eventName.empty()) {
        EventReference event = EventReference::Find(m_eventComponent->AsRecord(), m_eventName);
        if (!event)
            throw base::Exception("Null eventInfo on " + SceneBehaviourExtensions::GetFullName(m_eventComponent) + " " +
                                  m_eventName + " owner is " + SceneBehaviourExtensions::GetFullName(*this));
        event += Method<&UIDynamicTextBehaviourBase::UpdateText>(this);
        m_subscribedComponent = m_eventComponent;
        m_subscribedEvent = m_eventName;
    }
    // Looked up once, so a later SetGetterName has no effect until OnInit runs again.
    m_valueGetter = m_getterComponent->AsRecord().Type.FindOperation(m_getterName);
    m_subscriptions.Add(Panel()->EventAppearStart, Method<&UIDynamicTextBehaviourBase::UpdateText>(this));
}

void UIDynamicTextBehaviourBase::OnDeInit() {
    // Null if OnInit had no event name, and then there is nothing to detach.
    if (m_subscribedComponent) {
        EventReference event = EventReference::Find(m_subscribedComponent->AsRecord(), m_subscribedEvent);
        event -= Method<&UIDynamicTextBehaviourBase::UpdateText>(this);
    }
    m_subscribedComponent = nullptr;
}

std::string UIDynamicTextBehaviourBase::Value() const {
    if (!m_valueGetter) base::ThrowNullReference();
    const base::AnyRecord record = m_getterComponent->AsRecord();
    // The function must return exactly a std::string, since any_cast throws for other types, even
    // for a const char*.
    return std::any_cast<std::string>(m_valueGetter->Call(const_cast<void*>(record.Object)));
}

void UIDynamicSpriteTextBehaviour::FillSample() {
    if (!m_text) m_text = GetObject().Get<SpriteText>();
}

}
