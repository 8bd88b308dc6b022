/*
 * Moves the camera towards its look point or away from it, by a pinch, the wheel or the gamepad's
 * triggers; positive amounts zoom in. Input sets m_deltaDistance and the state flags, and Tick
 * picks one step from them: zooming, waiting for the pinch to get going, returning into the range
 * or gliding. Each of these steps moves the camera through Move, which applies the outer limits,
 * while MovementOf chooses the direction. The triggers are read last, so they take effect in the
 * next frame.
 */
#include "client/presentation/camera/village/CameraZoomBehaviour.h"

#include "app/utils/Utils.h"
#include "base/Describe.h"
#include "engine/routine/Time.h"
#include "ui/devices/InputUtils.h"

DESCRIBE(CameraZoomBehaviour, Base<CameraBehaviour>, EventCameraZoomed, m_isPCInput, m_isLocalZoomIn, m_maxZoomOut,
         m_maxZoomIn, m_maxOverZoomOut, m_maxOverZoomIn, m_overZoomReturnTime, m_gamepadSensitivity)

void CameraZoomBehaviour::Init(CameraInput& input) {
    CameraBehaviour::Init(input);
    if (m_isPCInput) m_inputs.Add(input.EventWheelMoved, Method<&CameraZoomBehaviour::OnWheelMoved>(this));
    m_inputs.Add(input.EventTouchStart, Method<&CameraZoomBehaviour::OnTouchStart>(this));
    m_inputs.Add(input.EventTouchUpdate, [this](int32_t id, Vector3f delta) { m_fingers.Move(id, delta); });
    m_inputs.Add(input.EventTouchFinish, Method<&CameraZoomBehaviour::OnTouchFinish>(this));
}
void CameraZoomBehaviour::DeInit() {
    m_fingers = {};
    m_inProgress = m_isWaitStartShift = m_isLastInputGamepad = false;
    CameraBehaviour::DeInit();
}

// ---- Input

void CameraZoomBehaviour::OnTouchStart(int32_t id, Vector3f pos) {
    m_fingers.Start(id, pos);
    if (!m_fingers.IsTwoFingersPressed() || m_inProgress || m_isWaitStartShift) return;
    m_isWaitStartShift = true;
    m_startSwipe = 0;
    // Set once per pinch, so the zoom keeps aiming at the spot where the pinch began, even if the
    // fingers wander.
    m_centerPoint = (m_fingers.First.Position + m_fingers.Second.Position) / 2;
    m_distance = Vector3f::Distance(m_fingers.First.Position, m_fingers.Second.Position);
    m_deltaDistance = 0;
}

void CameraZoomBehaviour::OnTouchFinish(int32_t id, Vector3f) {
    m_fingers.Finish(id);
    if (m_fingers.IsNoFingersPressed()) StopInertia();
    if (!m_fingers.IsOnlyOneFinger() || !(m_inProgress || m_isWaitStartShift)) return;
    m_inProgress = m_isWaitStartShift = false;
    // The first of the two fingers was lifted: Glide continues with the last change of their
    // distance.
    CalcInertiaTime(m_deltaDistance);
}

void CameraZoomBehaviour::OnWheelMoved(float delta, Vector3f mousePosition) {
    m_inProgress = true;
    m_deltaDistance = delta;
    m_centerPoint = mousePosition;
    m_currentInertiaTime = 0; // restarts the return into the range
}

void CameraZoomBehaviour::UpdateDistance() {
    const float distance = Vector3f::Distance(m_fingers.First.Position, m_fingers.Second.Position);
    // If the distance grows from 0.30 to 0.35 since the last call, the change is 0.05 and zooms
    // in.
    m_deltaDistance = distance - std::exchange(m_distance, distance);
}

// ---- Each frame

void CameraZoomBehaviour::Tick() {
    if (m_inProgress)
        ContinueZoom();
    else if (m_isWaitStartShift)
        WaitForStart();
    else if (m_fingers.IsNoFingersPressed())
        ReturnIntoRange();
    else
        Glide();
    TickTriggers();
}

/// Each turn of the wheel lasts for one frame.
void CameraZoomBehaviour::ContinueZoom() {
    const bool isPinch = m_fingers.IsTwoFingersPressed() && !m_isLastInputGamepad;
    if (isPinch) UpdateDistance();
    // Has to run before m_inProgress is cleared, because MovementOf would otherwise take a turn of
    // the wheel for a return into the range and not aim at the mouse.
    Move(m_deltaDistance);
    m_inProgress = isPinch || m_isLastInputGamepad;
}

void CameraZoomBehaviour::WaitForStart() {
    UpdateDistance();
    // Adds up changes in both directions, so 0.01 apart and 0.01 together count as 0.02. Fingers
    // that move in parallel keep their distance and don't start a zoom.
    m_startSwipe += std::abs(m_deltaDistance);
    if (!CheckStartShift(m_startSwipe)) return;
    m_isWaitStartShift = false;
    m_inProgress = true;
    // If a finger is lifted before the next frame, there is nothing to glide with.
    m_deltaDistance = 0;
}

void CameraZoomBehaviour::ReturnIntoRange() {
    const float distance = Vector3f::Distance(Eye().Position(), m_settings->LookPoint());
    // These limits are distances from the look point, so m_maxZoomIn is the smaller one and must
    // not exceed m_maxZoomOut.
    const float nearest = std::clamp(distance, m_maxZoomIn, m_maxZoomOut);
    if (distance == nearest) return;
    // The same timer serves Glide, but here it runs against m_overZoomReturnTime.
    m_currentInertiaTime += engine::Time::FrameTime();
    const float fraction = std::min(m_currentInertiaTime / m_overZoomReturnTime, 1.f);
    // At a distance of 45 with a limit of 40, halfway through the time, the camera moves 2.5
    // closer. Dividing by the sensibility cancels the multiplication in Move.
    Move((distance - nearest) * fraction / m_sensibility);
}

/// After two fingers have zoomed, the movement fades out while one of them is still down.
void CameraZoomBehaviour::Glide() {
    if (m_currentInertiaTime >= m_inertiaTime) return;
    m_currentInertiaTime += engine::Time::FrameTime();
    const float step = m_deltaDistance * (1 - std::min(m_currentInertiaTime / m_inertiaTime, 1.f));
    Move(step);
    if (step != 0 && m_currentInertiaTime <= m_inertiaTime) return;
    StopInertia();
    m_deltaDistance = 0;
}

void CameraZoomBehaviour::TickTriggers() {
    const int32_t direction = InputUtils::GetAxisInt(GamepadAxis::Triggers);
    if (direction != 0) {
        // Takes over from a pinch that is still waiting, but not from a running one: there,
        // ContinueZoom replaces m_deltaDistance with the fingers' change before it moves.
        if (!std::exchange(m_inProgress, true)) {
            m_isWaitStartShift = false;
            m_isLastInputGamepad = true;
        }
        m_deltaDistance = m_gamepadSensitivity * float(direction);
    } else if (std::exchange(m_isLastInputGamepad, false)) {
        m_inProgress = false;
        m_currentInertiaTime = 0; // restarts the return into the range
    }
}

// ---- The camera

/// Zooming in can go towards the mouse or the fingers, as long as this keeps the look point within MaxShift.
Vector3f CameraZoomBehaviour::MovementOf(float step) const {
    const Vector3f forward = Eye().Forward() * step;
    const bool isReturning = !m_inProgress && m_fingers.IsNoFingersPressed();
    const bool isPointing = m_fingers.IsTwoFingersPressed() || (m_isPCInput && !isReturning);
    if (m_isLastInputGamepad || m_isLocalZoomIn || step <= 0 || !isPointing) return forward;
    const Vector3f pixel = Vector3Extensions::FromCorrectedPercent(m_centerPoint);
    const Vector3f movement = m_camera->RayThrough({pixel.X, pixel.Y}).Direction * step, eye = Eye().Position();
    // Moving towards a point off the screen's center shifts the look point sideways, so its new
    // place is checked before the movement is accepted.
    const Vector3f next = m_settings->GetLookPoint(eye + movement, Eye().Rotation());
    if (Vector3f::Distance(next, m_settings->StartLookPointPosition()) <= m_settings->MaxShift()) return movement;
    return (m_settings->LookPoint() - eye).normalized() * step;
}

void CameraZoomBehaviour::Move(float dist) {
    const float step = m_sensibility * dist;
    const Vector3f eye = Eye().Position(), lookPoint = m_settings->LookPoint(), back = eye - lookPoint;
    Vector3f next = eye + MovementOf(step);
    // Such a step is dropped as a whole, without an event: from 10 away, a step of 12 straight
    // ahead leaves the camera where it is.
    if (Vector3f::Angle(next - lookPoint, back) > 90) return; // past the look point
    const float previousDistance = back.magnitude(), newDistance = Vector3f::Distance(next, lookPoint);
    // Limits a step only in its own direction, so a camera beyond a limit can still come back.
    // With a limit of 5, a step of 4 from 8 away ends at 5, not at 4.
    if (newDistance < previousDistance && newDistance <= m_maxOverZoomIn)
        next = lookPoint + back.normalized() * m_maxOverZoomIn;
    else if (newDistance > previousDistance && newDistance >= m_maxOverZoomOut)
        next = lookPoint + back.normalized() * m_maxOverZoomOut;
    // The far plane stays at the same place in the scene.
    m_camera->FarPlane += Vector3f::Distance(next, eye) * (newDistance < previousDistance ? -1.f : 1.f);
    Eye().SetPosition(next);
    // Reports the requested step, even if a limit has shortened the actual movement.
    EventCameraZoomed.SafeInvoke(step);
}
