#pragma once

#include "ui/lists/UIScrollList.h"
#include "ui/locks/TutorialUniqueComponent.h"
#include "ui/panels/Panel.h"

// Keys for what is made while the game runs: those of the components below each child or item, with its number.

/// On an object with children that come and go: "hero0", "hero1". Children that only change places keep their keys.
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

/// Gives keys to the items of a list: "sacks_open_0", "sacks_open_1". Its own key comes first. The numbers are those of
/// the items that have keys, without gaps.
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

    engine::Handle<Panel> m_panel; // that has the list
    engine::Handle<UIScrollList> m_scrollList;
    BXList<engine::Handle<UIBehaviourBase>> m_scrollItems; // with keys, as they have come
};
