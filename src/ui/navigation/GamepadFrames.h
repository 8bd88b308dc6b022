#pragma once

#include "ui/navigation/GamepadPanelBehaviour.h"
#include "ui/navigation/SelectableItem.h"

/// For a screen whose parts are moved in by gamepads each on its own: on the screen, such a part is one item, its
/// frame.
class GamepadFrames {
public:
    explicit GamepadFrames(const engine::Handle<GamepadPanelBehaviour>& screen) : m_screen(screen) {}
    GamepadFrames(const GamepadFrames&) = delete;

    void Follow(Panel& part) {
        part.StartBehaviourCollection(Method<&GamepadFrames::Add>(this), Method<&GamepadFrames::Remove>(this));
    }
    void Leave(Panel& part) {
        part.StopBehaviourCollection(Method<&GamepadFrames::Add>(this), Method<&GamepadFrames::Remove>(this));
    }

private:
    static engine::Handle<SelectableItem> FrameOf(const UIBehaviourBase& widget) {
        return dynamic_cast<const ZR_Client::UI::Common::IPanel*>(&widget) ? widget.GetObject().Get<SelectableItem>()
                                                                           : nullptr;
    }
    void Add(Panel& part, UIBehaviourBase& widget) {
        if (const auto frame = FrameOf(widget); frame && m_screen) m_screen->ExternalAddComponent(part, *frame);
    }
    void Remove(Panel& part, UIBehaviourBase& widget) {
        if (const auto frame = FrameOf(widget); frame && m_screen) m_screen->ExternalRemoveComponent(part, *frame);
    }

    const engine::Handle<GamepadPanelBehaviour>& m_screen; // set later, by the template
};
