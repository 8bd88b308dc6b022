/*
 * Drags the camera over the ground with a finger or the gamepad's stick, lets it glide on and
 * pulls it back when it has gone too far. The touch handlers record positions and states; Tick
 * compares m_destPosition with m_prevPosition and passes the difference to the virtual Move, which
 * has to make both equal again, or the same distance would be applied in each frame. SetPostion
 * then limits how far the look point gets from the village center. CameraMoveBehaviour::Tick runs
 * the base step first, then the return, then the gamepad, so the stick's input moves the camera
 * one frame later.
 */
#include "client/presentation/camera/village/CameraMoveBehaviour.h"

#include "base/Describe.h"
#include "engine/routine/Time.h"
#include "ui/devices/InputUtils.h"

DESCRIBE(CameraOneFingerBehaviour, Base<CameraBehaviour>, m_fingerTypeReaction)
DESCRIBE(CameraMoveBehaviour, Base<CameraOneFingerBehaviour>, EventCameraMoved, m_maxReturnTime, m_gamepadSensitivity)

// ---- One finger

void CameraOneFingerBehaviour::Init(CameraInput& input) {
    CameraBehaviour::Init(input);
    m_inputs.Add(input.EventTouchStart, Method<&CameraOneFingerBehaviour::OnTouchStart>(this));
    m_inputs.Add(input.EventTouchUpdate, Method<&CameraOneFingerBehaviour::OnTouchUpdate>(this));
    m_inputs.Add(input.EventTouchFinish, Method<&CameraOneFingerBehaviour::OnTouchFinish>(this));
}
void CameraOneFingerBehaviour::DeInit() {
    // A touch left in here would make the first touch after another Init look like a second
    // finger.
    m_touches.Clear();
    m_fingerID = NoTouch;
    m_inProgress = m_isWaitMove = false;
    CameraBehaviour::DeInit();
}

bool CameraOneFingerBehaviour::CanReactOnTouch(int32_t touchId) const {
    return m_fingerTypeReaction == FingerTypeReaction::Any || touchId == CameraInput::LeftMouseButtonId;
}

/// The finger has to move some way before the camera does.
void CameraOneFingerBehaviour::TrackFinger(int32_t id, Vector3f pos) {
    m_fingerID = id;
    m_prevPosition = m_destPosition = pos;
    m_isWaitMove = true;
    m_inProgress = false;
}

void CameraOneFingerBehaviour::OnTouchStart(int32_t id, Vector3f pos) {
    // Filtering here is enough, because updates and finishes of an ID that isn't in m_touches are
    // ignored.
    if (!CanReactOnTouch(id)) return;
    m_touches.Set(id, pos);
    if (m_touches.Count() > 1) {
        m_inProgress = m_isWaitMove = false;
        return;
    }
    StopInertia();
    TrackFinger(id, pos);
}

void CameraOneFingerBehaviour::OnTouchUpdate(int32_t id, Vector3f delta) {
    // All accepted fingers are kept up to date, not just the followed one, so that OnTouchFinish
    // can go on with whichever remains.
    Vector3f* const position = m_touches.Find(id);
    if (!position) return;
    *position += delta;
    if (id == m_fingerID) m_destPosition += delta;
}

void CameraOneFingerBehaviour::OnTouchFinish(int32_t id, Vector3f) {
    if (!m_touches.Remove(id)) return;
    // Back from two fingers to one: the remaining finger is followed from where it is now, so the
    // camera doesn't jump, and it has to move some way again.
    if (m_touches.Count() == 1) return TrackFinger(m_touches.begin()->Key, m_touches.begin()->Value);
    if (!m_touches.empty()) return;
    m_fingerID = NoTouch;
    m_isWaitMove = false;
    // Glides only if the camera was being dragged, with the last frame's movement as the speed. A
    // mere tap leaves m_inProgress false.
    if (std::exchange(m_inProgress, false)) CalcInertiaTime(std::hypot(m_lastDelta.X, m_lastDelta.Y));
}

void CameraOneFingerBehaviour::Tick() {
    if (m_isWaitMove && CheckStartShift(Vector3f::Distance(m_prevPosition, m_destPosition))) {
        m_isWaitMove = false;
        m_inProgress = true;
        // Drops the distance that was needed to start, so that the camera doesn't jump by it in
        // the first frame.
        m_prevPosition = m_destPosition;
    }
    if (m_inProgress) {
        m_lastDelta = m_prevPosition - m_destPosition;
        Move(m_lastDelta);
    } else if (m_currentInertiaTime < m_inertiaTime) {
        Glide();
    }
}

void CameraOneFingerBehaviour::Glide() {
    m_currentInertiaTime += engine::Time::FrameTime();
    // Fades the last movement of the finger out to zero. If the finger was at rest when lifted,
    // the first step is already zero and the glide ends at once.
    const Vector3f step = Sinerp(m_lastDelta, Vector3f(), m_currentInertiaTime / m_inertiaTime);
    Move(step);
    if (m_currentInertiaTime > m_inertiaTime || step == Vector3f()) StopInertia();
}

// ---- Over the village

void CameraMoveBehaviour::Move(Vector3f delta) {
    // Uses the yaw alone, so that the camera's tilt doesn't turn a vertical drag into a change of
    // height.
    const Quaternion yaw = Quaternion::AngleAxis(Eye().EulerAngles().Y, Vector3f::up);
    SetPostion(Eye().Position() + yaw * Vector3f(delta.X, 0, delta.Y) * m_sensibility);
    m_prevPosition = m_destPosition;
}

Vector3f CameraMoveBehaviour::Center() const {
    return {m_settings->VillageCenter.X, m_settings->LookPoint().Y, m_settings->VillageCenter.Z};
}

void CameraMoveBehaviour::SetPostion(Vector3f pos) {
    const Vector3f lookPoint = m_settings->LookPoint();
    // Where the look point would end up, relative to the center, if it shifted along with the
    // camera. With a MaxOverShift of 10, a look point at 8 and a move by 5, this gives 13, is cut
    // to 10, and the offset becomes 2.
    Vector3f fromCenter = lookPoint + pos - Eye().Position() - Center();
    if (fromCenter.magnitude() > m_settings->MaxOverShift())
        fromCenter = fromCenter.normalized() * m_settings->MaxOverShift();
    const Vector3f offset = Center() + fromCenter - lookPoint;
    // Listeners are called before the camera moves, so they still find it at its old position.
    EventCameraMoved.SafeInvoke(offset);
    Eye().Move(offset, engine::Axes::World);
}

void CameraMoveBehaviour::Tick() {
    CameraOneFingerBehaviour::Tick();
    if (m_inProgress)
        m_currentMaxReturnTime = NoReturn;
    else
        SpringBack();
    TickGamepad();
}

void CameraMoveBehaviour::SpringBack() {
    const Vector3f fromCenter = m_settings->LookPoint() - Center();
    const float maxShift = m_settings->MaxShift(), distance = fromCenter.magnitude();
    if (distance * distance <= maxShift * maxShift + 0.0011f) { // allows for rounding errors
        m_currentMaxReturnTime = NoReturn;
        return;
    }
    // A negative time means that no return is running yet. The duration depends on the excess:
    // with limits of 10 and 12 and a distance of 11, it is half of m_maxReturnTime.
    if (m_currentMaxReturnTime < 0) {
        StopInertia();
        m_currentReturnTime = 0;
        m_currentMaxReturnTime = m_maxReturnTime * (distance - maxShift) / (m_settings->MaxOverShift() - maxShift);
    }
    m_currentReturnTime += engine::Time::FrameTime();
    const Vector3f end = Center() + fromCenter.normalized() * maxShift;
    // Starts from the current look point in each frame, not from where the return began, so the
    // growing fraction applies to what is left of the way.
    const Vector3f next = HermiteLerp(m_settings->LookPoint(), end, m_currentReturnTime / m_currentMaxReturnTime);
    if (m_currentReturnTime >= m_currentMaxReturnTime) m_currentMaxReturnTime = NoReturn;
    SetPostion(Eye().Position() + next - m_settings->LookPoint());
}

/// While the gamepad's shoulder button is held, the stick turns the camera instead.
void CameraMoveBehaviour::TickGamepad() {
    const bool isTurning = engine::Input::Current().Axis(GamepadAxis::ButtonRB) != 0;
    const int32_t x = isTurning ? 0 : InputUtils::GetAxisInt(GamepadAxis::SecondaryAxisX);
    const int32_t y = isTurning ? 0 : InputUtils::GetAxisInt(GamepadAxis::SecondaryAxisY);
    if (x != 0 || y != 0) {
        // If a finger is already dragging, the stick just adds to its movement, and letting go of
        // the stick doesn't end the drag.
        if (!std::exchange(m_inProgress, true)) {
            m_isWaitMove = false;
            m_isLastInputGamepad = true;
        }
        // Subtracted, because Move gets m_prevPosition - m_destPosition: the camera goes where the
        // stick points, but against a finger.
        m_destPosition -= Vector3f(float(x), float(y), 0) * m_gamepadSensitivity;
    } else if (std::exchange(m_isLastInputGamepad, false)) {
        m_isWaitMove = true; // a finger that is still down has to move some way again
        m_inProgress = false;
    }
}
