#pragma once

#include "ui/navigation/GamepadPanelBehaviour.h"
#include "ui/navigation/SelectableItem.h"

/// Adds the items of subpanels to their screen, so that gamepads can select them. Parts with a GamepadBase of their
/// own, such as lists, are navigated separately. For the screen, such a part is a single item, its frame: the
/// SelectableItem on the same object as the GamepadBase.
class GamepadFrames {
public:
    explicit GamepadFrames(const engine::Handle<GamepadPanelBehaviour>& screen) : m_screen(screen) {}
    GamepadFrames(const GamepadFrames&) = delete;

    void AddSubpanel(Panel& subpanel) {
        subpanel.StartBehaviourCollection(Method<&GamepadFrames::Add>(this), Method<&GamepadFrames::Remove>(this));
    }
    void RemoveSubpanel(Panel& subpanel) {
        subpanel.StopBehaviourCollection(Method<&GamepadFrames::Add>(this), Method<&GamepadFrames::Remove>(this));
    }

private:
    static engine::Handle<SelectableItem> ItemOf(const Panel& subpanel, UIBehaviourBase& widget) {
        if (dynamic_cast<const ZR_Client::UI::Common::IPanel*>(&widget)) // a part that is navigated separately
            return widget.GetObject().Get<SelectableItem>();
        const auto part =
            widget.GetObject().GetInParents<ZR_Client::UI::Common::GamepadBase>(engine::Inactive::Included);
        if (part && part->GetObject().IsPartOf(subpanel.GetObject())) return {};
        return engine::As<SelectableItem>(engine::Handle(widget));
    }
    void Add(Panel& subpanel, UIBehaviourBase& widget) {
        if (const auto item = ItemOf(subpanel, widget); item && m_screen)
            m_screen->ExternalAddComponent(subpanel, *item);
    }
    void Remove(Panel& subpanel, UIBehaviourBase& widget) {
        if (const auto item = ItemOf(subpanel, widget); item && m_screen)
            m_screen->ExternalRemoveComponent(subpanel, *item);
    }

    const engine::Handle<GamepadPanelBehaviour>& m_screen; // set later, by the template
};
