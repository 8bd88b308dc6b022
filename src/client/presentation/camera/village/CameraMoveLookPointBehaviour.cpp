/*
 * Moves the camera by an offset in world space, at once or spread over some seconds. Both kinds of
 * request, moving and zooming, are turned into such an offset and a duration, and MoveBy carries
 * them out. Running routines share nothing but m_moveCounter, which decides between Idle and
 * Moving.
 */
#include "client/presentation/camera/village/CameraMoveLookPointBehaviour.h"

#include "base/Describe.h"
#include "engine/routine/Time.h"

DESCRIBE(CameraMoveLookPointBehaviour, Base<CameraBehaviourBase>, EventMoveLookPointStateChanged, m_settings,
         m_minDistance, m_minMovingTime, m_maxDistance, m_maxMovingTime, m_minZoomDistance, m_minZoomingTime,
         m_maxZoomDistance, m_maxZoomingTime)

/// Updates the look point first, because the camera may have moved while its input was disabled.
Vector3f CameraMoveLookPointBehaviour::LookPoint() const {
    m_settings->UpdateLookPoint();
    return m_settings->LookPoint();
}

void CameraMoveLookPointBehaviour::MoveLookPoint(Vector3f targetPos, bool isImmediately) {
    // The camera keeps its rotation, so over level ground a horizontal shift moves the look point
    // equally far. The target's height is ignored.
    const Vector3f offset = targetPos - LookPoint(), level{offset.X, 0, offset.Z};
    MoveBy(level, GetMoveTime(level.magnitude()), isImmediately);
}
void CameraMoveLookPointBehaviour::ZoomCamera(float distance, bool isImmediately) {
    ZoomCamera(LookPoint(), distance, isImmediately);
}
void CameraMoveLookPointBehaviour::ZoomCamera(Vector3f lookPoint, float distance, bool isImmediately) {
    // Keeps the direction and changes the length: from 10 away to a distance of 25, the offset is
    // 15 backwards.
    const Vector3f fromLookPoint = Eye().Position() - lookPoint,
                   offset = fromLookPoint.normalized() * distance - fromLookPoint;
    MoveBy(offset, GetZoomTime(offset.magnitude()), isImmediately);
}

// With the default limits for moving, 20.5 is halfway between 1 and 40 and takes 0.665 seconds.
// The two distances must differ, since their difference is the divisor.
static float InterpolateTime(float distance, float shortest, float shortestTime, float longest, float longestTime) {
    return std::lerp(shortestTime, longestTime, Mathf::Clamp01((distance - shortest) / (longest - shortest)));
}
float CameraMoveLookPointBehaviour::GetMoveTime(float dist) const {
    return InterpolateTime(dist, m_minDistance, m_minMovingTime, m_maxDistance, m_maxMovingTime);
}
float CameraMoveLookPointBehaviour::GetZoomTime(float dist) const {
    return InterpolateTime(dist, m_minZoomDistance, m_minZoomingTime, m_maxZoomDistance, m_maxZoomingTime);
}

// ---- Movement

void CameraMoveLookPointBehaviour::MoveBy(Vector3f offset, float seconds, bool isImmediately) {
    if (isImmediately)
        Eye().Move(offset, engine::Axes::World);
    else
        StartRoutine(MoveAsync(offset, seconds));
}

engine::Routine<> CameraMoveLookPointBehaviour::MoveAsync(Vector3f offset, float seconds) {
    CountMoves(1);
    Vector3f previousOffset;
    for (float timer = 0; timer < seconds; co_await engine::NextFrame()) {
        timer += engine::Time::FrameTime();
        const Vector3f next = HermiteLerp(Vector3f(), offset, timer / seconds);
        // Applies just the progress since the last frame instead of setting a position, so that
        // simultaneous movements don't overwrite each other.
        Eye().Move(next - std::exchange(previousOffset, next), engine::Axes::World);
    }
    CountMoves(-1);
}

void CameraMoveLookPointBehaviour::CountMoves(int32_t change) {
    const State previousState = CurrentState();
    m_moveCounter += change;
    // Raised when the counter leaves or reaches 0, but not when a second movement joins the first.
    if (CurrentState() != previousState) EventMoveLookPointStateChanged.SafeInvoke(*this, CurrentState());
}

/// Interrupted movements count as finished.
void CameraMoveLookPointBehaviour::OnDisabled() {
    StopAllRoutines();
    // The stopped routines don't get to their own CountMoves(-1), so the state would stay Moving
    // without this.
    CountMoves(-m_moveCounter);
}
