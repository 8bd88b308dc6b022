#pragma once

#include "ui/lists/UIScrollList.h"
#include "ui/locks/TutorialUniqueComponent.h"
#include "ui/panels/Panel.h"

// Copies of a template have TutorialUniqueComponents with the same keys. So that the tutorial can distinguish them,
// these classes add a number to each key.

/// For an object whose children change: "hero0", "hero1". Children that only change their order keep their keys.
class TutorialLayoutGroupAdapter final : public engine::Component {
    RECORD(TutorialLayoutGroupAdapter)

private:
    struct Registered {
        std::string Key;
        TutorialUniqueComponent::Target Component;
    };
    void OnEnabled() override { RegisterChildren(); }
    void OnFrame() override;
    void OnDisabled() override;
    void RegisterChildren();
    void DeregisterChildren();

    int32_t _childCount = 0; // at the last registration
    BXList<Registered> _childList;
};

/// Gives keys to the items of a list: "sacks_open_0", "sacks_open_1". Each key starts with the key of this component.
/// The number is the item's position in the list. Items without a TutorialUniqueComponent aren't counted, so they must
/// come last.
class TutorialScrollListAdapter final : public TutorialUniqueComponent {
public:
    using TutorialUniqueComponent::Deregister, TutorialUniqueComponent::Register;
    void Register() override;
    void Deregister() override;
    Target GetThis(const std::string& key) override;
    RECORD(TutorialScrollListAdapter)

private:
    void OnBehaviourRegistered(Panel& panel, UIBehaviourBase& behaviour);
    void OnBehaviourDeregistered(Panel& panel, UIBehaviourBase& behaviour);
    std::string KeyOf(const TutorialUniqueComponent& component, int32_t number) const;

    engine::Handle<Panel> m_panel; // the panel that contains the list
    engine::Handle<UIScrollList> m_scrollList;
    BXList<engine::Handle<UIBehaviourBase>> m_scrollItems; // items with keys, in the order in which they were added
};
