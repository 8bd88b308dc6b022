#pragma once

#include "engine/input/KeysAndButtons.h"
#include "ui/panels/UIBehaviour.h"

/// Lights up while the player presses a certain key, button or stick.
class KeyTester final : public UIBehaviourBase {
public:
    void Tick() override;
    RECORD(KeyTester)

private:
    // Any of these inputs shows m_pressed.
    BXList<std::string> m_axes;
    BXList<engine::Key> m_keys;
    BXList<engine::MouseButton> m_mouseButtons;
    engine::Handle<engine::SceneObject> m_pressed;
};
