/*
 * Turns the camera around its look point and keeps its angles within limits relative to those at
 * Init. Derived classes collect their gesture's movement between frames and hand it over in
 * ProcessRotate, which Tick calls while m_inProgress is set. Input is clamped to the wide limits;
 * once it ends and CanRotateBack agrees, SpringBack returns the camera to the narrow ones. The
 * gamepad shares m_inProgress with the gestures, and m_isLastInputGamepad remembers which of them
 * set it.
 */
#include "client/presentation/camera/village/CameraRotateBehaviours.h"

#include "base/Describe.h"
#include "engine/routine/Time.h"
#include "ui/devices/InputUtils.h"

DESCRIBE(BaseCameraRotateBehaviour, Base<CameraBehaviour>, EventCameraRotated, m_isActiveBehaviour,
         m_limitRotationYLeft, m_limitRotationYRight, m_limitRotationXUp, m_limitRotationXDown, m_overRotationXDelta,
         m_overRotationYDelta, m_returnTime, m_gamepadSensitivity)
DESCRIBE(CameraRotateByTouchBehaviour, Base<BaseCameraRotateBehaviour>)
DESCRIBE(CameraRotateByMouseBehaviour, Base<BaseCameraRotateBehaviour>)

void BaseCameraRotateBehaviour::Init(CameraInput& input) {
    CameraBehaviour::Init(input);
    const Vector3f angles = Eye().EulerAngles();
    m_startYaw = angles.Y;
    // Makes 350 degrees -10, because the upper limit of the pitch is calculated from this value.
    // The yaw is used only in a difference, which is wrapped later.
    m_startPitch = std::remainder(angles.X, 360.f);
}

BaseCameraRotateBehaviour::Angles BaseCameraRotateBehaviour::AnglesFromStart() const {
    const Vector3f angles = Eye().EulerAngles();
    // Wraps around: from a start of 350 degrees to 10 degrees is a turn by 20, not by -340.
    return {std::remainder(angles.Y - m_startYaw, 360.f), std::remainder(angles.X - m_startPitch, 360.f)};
}

/// Dragging up lowers the camera, so that it looks further up. It never tips over.
BaseCameraRotateBehaviour::Angles
BaseCameraRotateBehaviour::ConvertInputRotationToCameraRotation(Vector3f inputDeltaRotation,
                                                                float inputSensivity) const {
    const auto [yaw, pitch] = AnglesFromStart();
    // The limits are named after the axis of the rotation, m_over... after the direction of the drag.
    const float left = -m_limitRotationYLeft - m_overRotationXDelta;
    const float right = m_limitRotationYRight + m_overRotationXDelta;
    // Stops just short of looking straight down. With a start pitch of 55, the camera can rise by
    // 34 degrees instead of the default 30 + 10.
    const float maxPitch = std::min(m_limitRotationXUp + m_overRotationYDelta, 89 - m_startPitch);
    // Returns the change that is still allowed, not the new angle: at a yaw of 45 with a limit of
    // 50, a drag by 20 degrees yields 5. Downwards there is no extra range.
    return {Mathf::Clamp(yaw + inputDeltaRotation.X * inputSensivity, left, right) - yaw,
            Mathf::Clamp(pitch - inputDeltaRotation.Y * inputSensivity, -m_limitRotationXDown, maxPitch) - pitch};
}

void BaseCameraRotateBehaviour::Rotate(Vector3f inputDeltaRotation) {
    Turn(ConvertInputRotationToCameraRotation(inputDeltaRotation, m_sensibility));
}
void BaseCameraRotateBehaviour::Turn(Angles change) {
    Move(change.Yaw, Vector3f::up, /*isLocalAxis*/ false);
    // Must come after the yaw, because that changes the camera's right axis. With the old axis,
    // the camera would end up tilted sideways.
    Move(change.Pitch, Eye().Right(), /*isLocalAxis*/ true);
}
void BaseCameraRotateBehaviour::Move(float delta, Vector3f axis, bool isLocalAxis) {
    const Vector3f lookPoint = m_settings->LookPoint();
    Eye().RotateAround(lookPoint, axis, delta);
    EventCameraRotated.SafeInvoke(lookPoint, axis, delta, isLocalAxis);
}

// ---- Each frame

void BaseCameraRotateBehaviour::Tick() {
    if (!m_isActiveBehaviour) return;
    // Comes first, so that SpringBack doesn't work against the stick in the same frame.
    CheckGamepad();
    if (m_inProgress)
        ProcessRotate();
    else if (CanRotateBack())
        SpringBack();
}

void BaseCameraRotateBehaviour::CheckGamepad() {
    const bool isTurning = engine::Input::Current().Axis(GamepadAxis::ButtonRB) != 0;
    const int32_t x = isTurning ? InputUtils::GetAxisInt(GamepadAxis::SecondaryAxisX) : 0;
    const int32_t y = isTurning ? InputUtils::GetAxisInt(GamepadAxis::SecondaryAxisY) : 0;
    if (x != 0 || y != 0) {
        // Marks the gamepad only if no gesture is under way, so that releasing the stick doesn't
        // end that gesture.
        if (!std::exchange(m_inProgress, true)) m_isLastInputGamepad = true;
        Turn(ConvertInputRotationToCameraRotation({float(x), float(y), 0}, m_gamepadSensitivity));
    } else if (std::exchange(m_isLastInputGamepad, false)) {
        m_inProgress = false;
    }
}

/// Covers a fraction of the remaining distance in each frame. The pitch returns twice as fast while the yaw returns,
/// too.
void BaseCameraRotateBehaviour::SpringBack() {
    const auto [yaw, pitch] = AnglesFromStart();
    // Zero within the limits. At a yaw of 50 with a limit of 20 it is -30, and a frame of 0.02
    // seconds with a return time of 1 second turns the camera by -0.6 degrees. Capping the
    // fraction at 1 keeps a long frame from overshooting.
    const float yawBack = std::clamp(yaw, -m_limitRotationYLeft, m_limitRotationYRight) - yaw;
    const float pitchBack = std::clamp(pitch, -m_limitRotationXDown, m_limitRotationXUp) - pitch;
    const float fraction = engine::Time::FrameTime() / m_returnTime;
    if (yawBack != 0) Move(yawBack * std::min(fraction, 1.f), Vector3f::up, /*isLocalAxis*/ false);
    if (pitchBack != 0)
        Move(pitchBack * std::min(yawBack != 0 ? fraction * 2 : fraction, 1.f), Eye().Right(), /*isLocalAxis*/ true);
}

// ---- Two fingers

void CameraRotateByTouchBehaviour::Init(CameraInput& input) {
    BaseCameraRotateBehaviour::Init(input);
    // An inactive behaviour doesn't subscribe to touches, and Tick skips the gamepad for it as
    // well.
    if (!m_isActiveBehaviour) return;
    m_inputs.Add(input.EventTouchStart, Method<&CameraRotateByTouchBehaviour::OnTouchStart>(this));
    m_inputs.Add(input.EventTouchUpdate, [this](int32_t id, Vector3f delta) { m_fingers.Move(id, delta); });
    m_inputs.Add(input.EventTouchFinish, Method<&CameraRotateByTouchBehaviour::OnTouchFinish>(this));
}
void CameraRotateByTouchBehaviour::DeInit() {
    m_fingers = {};
    m_inProgress = m_isRotationState = false;
    BaseCameraRotateBehaviour::DeInit();
}

void CameraRotateByTouchBehaviour::OnTouchStart(int32_t id, Vector3f) {
    // Starts at zero instead of the touch's position, since the pair collects distances here.
    m_fingers.Start(id, {});
    if (!m_fingers.IsTwoFingersPressed() || m_inProgress || m_isRotationState) return;
    m_inProgress = m_isRotationState = true;
    m_fingers.First.Position = m_fingers.Second.Position = {}; // moves of a single finger don't count
}
void CameraRotateByTouchBehaviour::OnTouchFinish(int32_t id, Vector3f) {
    m_fingers.Finish(id);
    // One lifted finger ends the rotation, but the camera springs back only after the other is
    // lifted, too.
    if (m_fingers.IsOnlyOneFinger() && m_isRotationState) m_inProgress = m_isRotationState = false;
}

void CameraRotateByTouchBehaviour::ProcessRotate() {
    if (!m_isRotationState) return; // a gamepad's stick turns the camera, not two fingers
    // Taking the distances resets them, so each movement counts once. Two fingers that both move
    // by 10 give 20, and 10 and -10 give 0.
    Rotate(std::exchange(m_fingers.First.Position, {}) + std::exchange(m_fingers.Second.Position, {}));
}

// ---- The mouse

void CameraRotateByMouseBehaviour::Init(CameraInput& input) {
    BaseCameraRotateBehaviour::Init(input);
    if (!m_isActiveBehaviour) return;
    m_inputs.Add(input.EventTouchStart, [this](int32_t id, const Vector3f&) {
        if (id == CameraInput::RightMouseButtonId) OnButton(/*isDown*/ true);
    });
    m_inputs.Add(input.EventTouchUpdate, [this](int32_t id, Vector3f delta) {
        // Several updates may arrive between two frames, so they are summed up until ProcessRotate
        // takes them.
        if (id == CameraInput::RightMouseButtonId) m_inputRotateDelta += delta;
    });
    m_inputs.Add(input.EventTouchFinish, [this](int32_t id, const Vector3f&) {
        if (id == CameraInput::RightMouseButtonId) OnButton(/*isDown*/ false);
    });
}
void CameraRotateByMouseBehaviour::OnButton(bool isDown) {
    m_rightMouseButtonDown = m_inProgress = isDown;
    // Each press starts from zero, and a release drops movement that no Tick has used yet.
    m_inputRotateDelta = {};
}
