#pragma once

#include "client/hud/joystick/Joysticks.h"

// Touch controls that the player can try out on the options page.

/// A stick for practice. Like the one in battles, it appears where the finger touches the screen.
class PracticeStick final : public JoystickThumb {
public:
    void OnInit() override;
    void EventControlDown() override;
    void EventControlRelease() override;
    void OnMove() override { FollowFinger(/*isKeptOnRim*/ false); }
    RECORD(PracticeStick)

private:
    Vector3f m_restPosition;
};

/// A small copy of the battle buttons in the selected layout.
class ButtonLayoutPreview final : public UIBehaviourBase {
public:
    void Refresh();
    RECORD(ButtonLayoutPreview)

private:
    void AddButton(const engine::SceneObject& original);

    base::Ref<engine::SceneObject> m_buttonPrototype;
    float m_scale = 0.5f;
    BXList<std::string> m_names; // the buttons to show

    BXList<engine::Handle<engine::SceneObject>> m_buttons;
};
