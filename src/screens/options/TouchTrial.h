#pragma once

#include "client/hud/joystick/Joysticks.h"

// What fingers have in a battle, to try it where it is explained.

/// A stick that steers nobody. Like the one of a battle it comes where the finger goes down.
class StickTrial final : public JoystickThumb {
public:
    void OnInit() override;
    void EventControlDown() override;
    void EventControlRelease() override;
    void OnMove() override { Follow(false); }
    RECORD(StickTrial)

private:
    Vector3f m_home;
};

/// The buttons of a battle, smaller, as the player has chosen to have them.
class ButtonsTrial final : public UIBehaviourBase {
public:
    void Refresh();
    RECORD(ButtonsTrial)

private:
    void Add(const engine::SceneObject& original);

    base::Ref<engine::SceneObject> m_buttonPrototype;
    float m_scale = 0.5f;
    BXList<std::string> m_names; // those that never stand in each other's place

    BXList<engine::Handle<engine::SceneObject>> m_buttons;
};
