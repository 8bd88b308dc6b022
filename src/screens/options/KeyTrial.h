#pragma once

#include "engine/input/KeysAndButtons.h"
#include "ui/panels/UIBehaviour.h"

/// Lights up as long as the player presses what it tells of: a key, a button or a stick.
class KeyTrial final : public UIBehaviourBase {
public:
    void Tick() override;
    RECORD(KeyTrial)

private:
    // Any of them.
    BXList<std::string> m_axes;
    BXList<engine::Key> m_keys;
    BXList<engine::MouseButton> m_mouseButtons;
    engine::Handle<engine::SceneObject> m_pressed;
};
