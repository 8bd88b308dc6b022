#pragma once

#include "client/hud/joystick/Joysticks.h"
#include "ui/touch/Clickers.h"
#include "ui/touch/ControlInput.h"

/// Flies the main camera of a battle or of the village: a stick and the keys W, A, S and D move it, another stick and
/// the arrow keys turn it. Whoever puts it into a scene needs nothing else: it has an input of its own, and lives as
/// long as its object.
class FreeCameraPanel final : public Panel {
public:
    void OnInit() override;
    void OnTick() override { TickKeys(); }

    /// All that are held act. The left Shift key doubles the way, in each frame the same.
    void TickKeys();
    void OnLeftStickMoved(float x, float y);  ///< sideways and ahead
    void OnRightStickMoved(float x, float y); ///< about the world's upright, then about the camera's right
    RECORD(FreeCameraPanel)

private:
    using ControlInput = BX::Core::Engine::UILegacy::ControlInput;
    using RaycastClicker = BX::Core::Engine::UILegacy::RaycastClicker;

    void OnStarted() override;
    void OnFrame() override;
    void OnDestroyed() override;

    engine::Handle<engine::Camera> m_camera2D; // sees the sticks
    engine::Handle<ControlInput> m_input;
    RaycastClicker::Desc m_clickerDesc;
    engine::Handle<CameraJoysctick> m_leftStick, m_rightStick;
    Vector2f m_cameraMoveSencitivity, m_cameraRotateSencitivity; // metres and degrees for a stick at its rim

    BXList<base::Ref<RaycastClicker>> m_clickers;
};
