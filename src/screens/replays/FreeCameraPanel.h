#pragma once

#include "client/hud/joystick/Joysticks.h"
#include "ui/touch/Clickers.h"
#include "ui/touch/ControlInput.h"

/// Lets the player fly the main camera of a battle or the village. A stick and the keys W, A, S and D move it, another
/// stick and the arrow keys rotate it. The panel only has to be added to a scene: it has its own input and exists as
/// long as its object.
class FreeCameraPanel final : public Panel {
public:
    void OnInit() override;
    void OnTick() override { TickKeys(); }

    /// Handles all pressed keys. The left Shift key doubles the speed of movement, but not of rotation. The camera
    /// moves the same distance in each frame, regardless of its duration.
    void TickKeys();
    void OnLeftStickMoved(float x, float y);  ///< moves sideways and forwards
    void OnRightStickMoved(float x, float y); ///< rotates about the world's up axis, then about the camera's right axis
    RECORD(FreeCameraPanel)

private:
    using ControlInput = BX::Core::Engine::UILegacy::ControlInput;
    using RaycastClicker = BX::Core::Engine::UILegacy::RaycastClicker;

    void OnStarted() override;
    void OnFrame() override;
    void OnDestroyed() override;

    engine::Handle<engine::Camera> m_camera2D; // renders the sticks
    engine::Handle<ControlInput> m_input;
    RaycastClicker::Desc m_clickerDesc;
    engine::Handle<CameraJoysctick> m_leftStick, m_rightStick;
    // In metres and degrees per frame, for a fully deflected stick.
    Vector2f m_cameraMoveSencitivity, m_cameraRotateSencitivity;

    BXList<base::Ref<RaycastClicker>> m_clickers;
};
