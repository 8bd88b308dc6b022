/*
 * Registers numbered keys for repeated copies of a template, so that each copy can be found on its
 * own. The layout adapter registers the components of its children directly and starts over when
 * the number of children changes. The scroll list adapter follows the items that its panel reports
 * and registers itself under their keys; GetThis later turns such a key into a component of the
 * item at that position.
 */
#include "ui/locks/TutorialAdapters.h"

#include "app/utils/Assert.h"
#include "base/Describe.h"
#include "base/Text.h"
#include "engine/app/Application.h"

DESCRIBE(TutorialLayoutGroupAdapter, Base<engine::Component>)
DESCRIBE(TutorialScrollListAdapter, Base<TutorialUniqueComponent>, m_panel, m_scrollList)

// ---- Children of a layout

void TutorialLayoutGroupAdapter::OnFrame() {
    if (GetObject().ChildCount() == _childCount) return;
    DeregisterChildren();
    RegisterChildren();
}

void TutorialLayoutGroupAdapter::OnDisabled() {
    if (!engine::Application::IsQuitting()) DeregisterChildren();
}

void TutorialLayoutGroupAdapter::RegisterChildren() {
    _childCount = GetObject().ChildCount();
    for (int32_t i = 0; i < _childCount; ++i)
        for (const auto& component : TutorialUniqueComponent::GetAllIn(GetObject().Child(i))) {
            // Children without a component still use up an index: if only children 0 and 2 have
            // the key "hero", the keys are "hero0" and "hero2".
            const std::string key = component->UniqueKey() + std::to_string(i);
            TutorialUniqueComponent::Register(key, component);
            // Recorded only after Register returns. A key that was refused as a duplicate must not
            // get into the list, since deregistering it would take it from the component that
            // holds it.
            _childList.Add({key, component});
        }
}

void TutorialLayoutGroupAdapter::DeregisterChildren() {
    // Uses the recorded keys, because the children may have other indices by now. The list is
    // emptied first, so a second call does nothing.
    for (const auto& [key, component] : std::exchange(_childList, {}))
        TutorialUniqueComponent::Deregister(key, component);
}

// ---- Items of a list

void TutorialScrollListAdapter::Register() {
    m_panel->StartBehaviourCollection(Method<&TutorialScrollListAdapter::OnBehaviourRegistered>(this),
                                      Method<&TutorialScrollListAdapter::OnBehaviourDeregistered>(this));
}
void TutorialScrollListAdapter::Deregister() {
    if (m_panel)
        m_panel->StopBehaviourCollection(Method<&TutorialScrollListAdapter::OnBehaviourRegistered>(this),
                                         Method<&TutorialScrollListAdapter::OnBehaviourDeregistered>(this));
}

std::string TutorialScrollListAdapter::KeyOf(const TutorialUniqueComponent& component, int32_t number) const {
    return UniqueKey() + "_" + component.UniqueKey() + "_" + std::to_string(number);
}

void TutorialScrollListAdapter::OnBehaviourRegistered(Panel&, UIBehaviourBase& behaviour) {
    const auto* item = dynamic_cast<UIScrollListItem*>(&behaviour);
    if (!item || item->Owner() != m_scrollList) return;
    const auto components = GetAllIn(item->GetObject());
    if (components.empty()) return;
    // Added before the keys are built, since the number is the count minus one: the first item
    // gets 0.
    m_scrollItems.Add(behaviour);
    for (const Target& component : components) Register(KeyOf(*component, m_scrollItems.Count() - 1), *this);
}

/// Removes the key with the highest number, whichever item was removed: keys belong to positions.
void TutorialScrollListAdapter::OnBehaviourDeregistered(Panel&, UIBehaviourBase& behaviour) {
    if (!m_scrollItems.Contains(behaviour)) return;
    for (const Target& component : GetAllIn(behaviour.GetObject()))
        Deregister(KeyOf(*component, m_scrollItems.Count() - 1), *this);
    // Removed last, so that the keys above still see the old count: with three items, the keys
    // that end in "_2" go.
    m_scrollItems.Remove(behaviour);
}

TutorialUniqueComponent::Target TutorialScrollListAdapter::GetThis(const std::string& key) {
    using BX::Core::Engine::Assert;
    // Reads the digits after the last underscore, so "sacks_open_1" gives 1; without an
    // underscore, the whole key must be a number. KeyOf has to keep the number at the end.
    const auto number = base::TryParse<int32_t>(std::string_view(key).substr(key.rfind('_') + 1));
    if (!number) {
        Assert::Throw("Wrong unique key format! Key " + key, this);
        return nullptr;
    }
    if (const auto item = m_scrollList->GetItem(*number))
        for (const Target& component : GetAllIn(item->GetObject()))
            if (KeyOf(*component, *number) == key) return component;
    Assert::Throw("There are no component for unique key '" + key + "' in adapter " + Name(), this);
    return nullptr;
}
