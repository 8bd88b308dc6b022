/*
 * Moves the cameras that follow no character. The free camera applies the input of each frame
 * directly. The flight is planned once: StartFlying turns its three legs into durations and one
 * direction, and LateTick then spends frame time on whichever legs are running. A leg can start
 * before the previous one is over, and their movements then add up.
 */
#include "client/presentation/camera/FlyingCameras.h"

#include "base/Describe.h"
#include "engine/input/Input.h"
#include "engine/routine/Time.h"

DESCRIBE(FreeCameraController, Base<CameraController>, m_speedMultiplier, m_movementSpeed, m_rotationSpeed, m_panSpeed)
DESCRIBE(MovingCameraController, Base<CameraController>, m_climbSpeed, m_flyingSpeed, m_downhillSpeed,
         m_startFlyingPercent, m_finishFlyingPercent, EventFinishMoving)

void FreeCameraController::LateTick() {
    const auto& input = engine::Input::Current();
    engine::SceneObject& eye = GetObject();
    const float move = m_movementSpeed * m_speedMultiplier;
    eye.Move({input.Axis("Horizontal") * move, 0, input.Axis("Vertical") * move});
    const Vector2f mouse{input.Axis("Mouse X") * m_speedMultiplier, input.Axis("Mouse Y") * m_speedMultiplier};
    // The minus signs move the camera against the mouse, as if the scene itself were dragged.
    if (input.Mouse().IsHeld(engine::MouseButton::Right)) eye.Move({-mouse.X * m_panSpeed, -mouse.Y * m_panSpeed, 0});
    if (input.Mouse().IsHeld(engine::MouseButton::Left))
        eye.SetEulerAngles(eye.EulerAngles() + Vector3f(-mouse.Y * m_rotationSpeed, mouse.X * m_rotationSpeed, 0));
}

// ---- A flight

float MovingCameraController::Phase::ConsumeTime(float frame) {
    // Capped at the time left, so a leg covers its planned length at any frame rate. With 0.01
    // left and a frame of 0.016, it returns 0.01 and the phase is over.
    const float part = std::min(frame, Left);
    Left -= part;
    if (Left <= 0) State = Over;
    return part;
}

void MovingCameraController::StartFlying(Vector3f startViewPoint, Vector3f finishViewPoint, float finishViewPointHeight,
                                         float climbHeight, float downhillHeight) {
    m_startViewPoint = startViewPoint;
    const Vector3f top = GetObject().Position() + Vector3f::up * climbHeight;
    // The direction of view at the end of the climb. The later legs don't rotate the camera, so it
    // also fixes where the flight must end.
    const Vector3f view = (startViewPoint - top).normalized();
    // Steps back from the finish point along the view, so that the camera ends up looking at it,
    // then aims `downhillHeight` above that place.
    const Vector3f offset = finishViewPoint - view * finishViewPointHeight + Vector3f::up * downhillHeight - top;
    m_flyingDirection = offset.normalized();
    // Also sets the state back to Waiting and fills the time left, so a new flight can follow an
    // old one. A height of 10 at speed 5 takes 2 seconds.
    m_climb = {climbHeight / m_climbSpeed};
    m_flight = {offset.magnitude() / m_flyingSpeed};
    m_downhill = {downhillHeight / m_downhillSpeed};
    m_climb.Begin();
}

void MovingCameraController::LateTick() {
    const float frame = engine::Time::FrameTime();
    engine::SceneObject& eye = GetObject();
    if (m_climb.State == Phase::Running) {
        eye.Move(Vector3f::up * (m_climb.ConsumeTime(frame) * m_climbSpeed), engine::Axes::World);
        eye.LookAt(m_startViewPoint);
        // At a fraction of 0.75, a climb of 2 seconds starts the flight once 0.5 seconds are left.
        // The flight then already moves in this frame.
        if (m_climb.IsPast(m_startFlyingPercent)) m_flight.Begin();
    }
    if (m_flight.State == Phase::Running) {
        eye.Move(m_flyingDirection * (m_flight.ConsumeTime(frame) * m_flyingSpeed), engine::Axes::World);
        if (m_flight.IsPast(m_finishFlyingPercent)) m_downhill.Begin();
    }
    if (m_downhill.State == Phase::Running) {
        eye.Move(Vector3f::down * (m_downhill.ConsumeTime(frame) * m_downhillSpeed), engine::Axes::World);
        // Reached only in the frame that ends the descent, so it is raised once per flight.
        if (m_downhill.State == Phase::Over) EventFinishMoving.SafeInvoke();
    }
}
