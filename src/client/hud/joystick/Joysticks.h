#pragma once

#include "client/presentation/camera/CameraManager.h"
#include "ui/bars/UIDragBehaviour.h"
#include "ui/devices/CursorController.h"
#include "ui/panels/Panel.h"
#include "ui/touch/Control.h"

class InputController;

/// The thumb of an on-screen stick. Follows the finger, but only up to the rim. Its parent is the base of the stick,
/// which appears where the finger touches the screen.
class JoystickThumb : public UIDragBehaviour {
public:
    RECORD(JoystickThumb)

protected:
    static constexpr int32_t NoFinger = BX::Core::Engine::UILegacy::ControlTouch::NoFinger;

    engine::SceneObject& Stick() const { return *GetObject().Parent(); }
    void BeginTravel();
    /// With `isKeptOnRim`, the thumb stays on the rim even if the finger is closer to the middle. Returns false if the
    /// finger hasn't moved.
    bool FollowFinger(bool isKeptOnRim);
    void ReturnToTouchPoint() { PlaceAt(m_touchPoint); }
    /// The offset from the middle, to the right as X and up as Z; 1 is the rim.
    Vector3f Offset() const;
    bool IsInBlindSpot() const;

    bool m_down = false; // a finger is holding it

private:
    void PlaceAt(Vector3f position);
    float Radius() const { return m_radiusJoystick * Stick().LocalScale().X; }

    float m_radiusJoystick = 0.5f, m_radiusBlindSpot = 0.5f; // in world units, at the original size of the stick
    Vector3f m_touchPoint;
};

/// Controls the player's hero. Up on the screen is the direction in which the battle's camera looks.
class JoystickThumbDragBehaviour final : public JoystickThumb {
public:
    bool ControlWasDownByHoverIn = false; ///< the finger slid onto the stick

    void OnInit() override;
    void OnDeInit() override;
    void Tick() override;

    void EventControlDown() override;
    void EventControlDownOnHoverIn() override;
    void EventControlRelease() override;
    void OnMove() override;

    /// Moves along X and Z of the world. Before the fight, the input is stored until it begins.
    void SetMove(float x, float y, bool forcedUpdate);
    void EndDrag();    ///< not enough if the finger slid onto the stick
    void CancelDrag(); ///< ends any drag
    RECORD(JoystickThumbDragBehaviour)

private:
    bool CanSteer() const;
    void Steer();
    void OnLastInputChanged(CursorController::InputType inputType);
    void OnApplicationFocus(bool hasFocus);
    void OnBreakAttackOnMovementAttempt(bool willBreakAttack);

    base::Ptr<InputController> m_inputController;
    int32_t m_fingerId = NoFinger;
    Vector3f m_lastDirection;
    std::optional<Vector2f> m_lastInputForApply; // the stored input from before the fight
};

/// A stick of the free camera. It only reports its position.
class CameraJoysctick final : public JoystickThumb {
public:
    ActionNative<float, float> EventJoystickMoved; ///< to the right and up; 1 is the rim

    void Tick() override;
    void EventControlDown() override;
    void EventControlRelease() override;
    void OnMove() override;
    void SetMove(float x, float y) { EventJoystickMoved.SafeInvoke(x, y); }
    RECORD(CameraJoysctick)
};

/// On a button: the finger that presses it doesn't turn the camera.
class CameraLockBehaviour final : public UIBehaviourBase, public ICameraLock {
public:
    void OnInit() override;
    void OnDeInit() override;
    int32_t FingerId() const override;
    bool Pressed() const override { return m_pressed; }
    void SetPressed(bool isPressed) { m_pressed = isPressed; }
    RECORD(CameraLockBehaviour)

private:
    bool m_pressed = false;
};
