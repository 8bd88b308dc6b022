#pragma once

#include "engine/animation/Curve.h"
#include "engine/input/Input.h"
#include "engine/scene/Component.h"
#include "game/data/kinds/Metagame.h"

class CameraManager;

/// On the object of the follow camera: turns the input of fingers, mouse, keys and gamepad into rotation and zoom. What
/// is possible depends on the player's settings:
///
///     CameraInputType::First   turns the camera sideways
///     CameraInputType::Second  turns it sideways, and zooms with two fingers or the wheel
///     CameraInputType::Third   turns it sideways, and up and down; on a touchscreen, up and down needs two fingers
class FollowCameraInput final : public engine::Component {
public:
    /// The changes in one frame.
    struct Change {
        Vector2f Turn;  ///< to the right and up; the camera scales it by its own sensitivity
        float Zoom = 0; ///< in degrees; increases the pitch, which also moves the camera away
    };

    void Init(const CameraManager& cameras, int32_t accountID);
    /// A turn eases out while the input is disabled.
    Change Tick(bool isEnabled);
    /// Ends a turn immediately.
    void EndTurn() { m_x = m_y = {}; }
    void SetInputType(CameraInputType type) noexcept { m_currentInputType = type; }
    RECORD(FollowCameraInput)

private:
    static constexpr int32_t NoFinger = -1;

    /// One axis of a turn, which accelerates and slows down smoothly.
    struct Easing {
        float Target = 0, Current = 0;
        void Approach(const FollowCameraInput& curves);

    private:
        float m_start = 0, m_lastTarget = 0, m_time = 0;
        bool m_isSpeedingUp = false;
    };

    void UpdateGamepadKeyboard();
    void TickWheel();
    void UpdateTouch();
    void Drag(const engine::Touch& touch);
    void TickTouchZoom();
    void TrackPinch();
    void ReadPinch();

    bool IsStick(const engine::Touch& touch) const;
    bool IsCameraControlArea(Vector2f position) const;
    bool CanPinch(const engine::Touch& touch) const;
    bool HasPinch() const noexcept { return m_firstFingerId != NoFinger && m_secondFingerId != NoFinger; }

    // Set by designers.
    std::string m_battleMoveCameraX = "BattleMoveCameraX", m_battleMoveCameraY = "BattleMoveCameraY";
    float m_axisSensitivity = 550, m_axisSensitivityForTouch = 1100;
    float m_zoomSpeed = 1500, m_zoomSpeedForTouch = 1500; // degrees per second for one unit of the wheel, or one pixel
    engine::Curve m_inertionDampingAccelerationLerp, m_inertionDampingBrakingLerp; // progress, by seconds

    base::Ptr<const CameraManager> m_cameras;
    CameraInputType m_currentInputType = CameraInputType::Second;
    Easing m_x, m_y;
    float m_zoom = 0; // in this frame

    int32_t m_touchCameraId = NoFinger; // the finger that turns the camera
    int32_t m_firstFingerId = NoFinger, m_secondFingerId = NoFinger;
    float m_lastZoomDistance = 0; // between the two fingers
};
