/*
 * Turns the input of each frame into a smoothed turn and a zoom. Tick clears the targets, lets the
 * device used last set them again, and eases both axes towards them. For touch, the finger that
 * turns the camera and the pair that zooms are remembered by id between frames and tracked
 * separately, so one finger can have both roles. Init has to come first, since the touch code asks
 * the camera manager about the stick and about locked fingers.
 */
#include "client/presentation/camera/FollowCameraInput.h"

#include "arena/bridge/IBattleView.h"
#include "base/Describe.h"
#include "client/IBattleSessionClient.h"
#include "client/input/InputController.h"
#include "client/presentation/camera/CameraManager.h"
#include "engine/device/Screen.h"
#include "engine/routine/Time.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleSessionBase.h"
#include "ui/devices/CursorController.h"
#include "ui/devices/InputHACK.h"
#include "ui/devices/InputUtils.h"

using engine::Input;
using engine::Touch;
using engine::TouchPhase;
using Device = CursorController::InputType;

DESCRIBE(FollowCameraInput, Base<engine::Component>, m_battleMoveCameraX, m_battleMoveCameraY, m_axisSensitivity,
         m_axisSensitivityForTouch, m_zoomSpeed, m_zoomSpeedForTouch, m_inertionDampingAccelerationLerp,
         m_inertionDampingBrakingLerp)

namespace {

Device CurrentDevice() {
    // Until the cursor controller exists, mouse and keyboard are assumed.
    return CursorController::Inited() ? CursorController::Instance().LastInputType() : Device::MouseKeyboard;
}

base::Ptr<InputController> BattleInput() {
    // The cast throws if the session is not a client's battle session. Callers don't come here in
    // a replay.
    return dynamic_cast<IBattleSessionClient&>(*GameProgram().Session()).InputController();
}

/// True while the mouse moves a cursor, and so doesn't turn the camera.
bool IsPointing() {
    if (!CursorController::Inited()) return false;
    // In a replay a visible cursor doesn't stop the turning; only the space key does.
    const bool isCursorShown = !GameProgram().IsReplay() && Input::Current().MouseCursor().IsVisible();
    return CursorController::Instance().AlternativeKeyboardInput() || // the space key is held
           (isCursorShown && CurrentDevice() == Device::MouseKeyboard);
}

// Gives null for a finger that is no longer on the screen. Keep the id between frames, not the
// pointer.
const Touch* FindTouch(int32_t fingerId) {
    const auto& touches = Input::Current().Touches();
    const auto found = std::ranges::find(touches, fingerId, &Touch::FingerId);
    return found == touches.end() ? nullptr : &*found;
}

}

void FollowCameraInput::Init(const CameraManager& cameras, int32_t accountID) {
    m_cameras = &cameras;
    if (GameProgram().Session()->PlayersGameplayInfo.ContainsKey(accountID)) {
        // An unknown account keeps the current input type and is only logged.
        SetInputType(InputHACK::GetCameraInputTypeHACK());
    } else {
        const int32_t localId = GameProgram().Session()->GetLocalPlayerSessionInfo().AccountID;
        // An old text, which should say "not found".
        GameProgram().SaveClientCrashLog("Player account info now found! AccountId " + std::to_string(accountID) +
                                         " Local Player Account Id: " + std::to_string(localId));
    }
}

FollowCameraInput::Change FollowCameraInput::Tick(bool isEnabled) {
    // Without new input the targets stay 0, which is what lets a turn ease out, also while the
    // input is disabled.
    m_x.Target = m_y.Target = m_zoom = 0;
    if (isEnabled && CurrentDevice() == Device::Touch) {
        UpdateTouch();
        TickTouchZoom();
    } else if (isEnabled) {
        UpdateGamepadKeyboard();
        TickWheel();
    }
    m_x.Approach(*this);
    m_y.Approach(*this);
    return {{m_x.Current, m_y.Current}, m_zoom};
}

// Blends from the value at the start of a stretch to the target, by the curve's progress at the
// elapsed time. From 0 towards 10, a progress of 0.3 gives 0 * 0.7 + 0.3 * 10 = 3.
void FollowCameraInput::Easing::Approach(const FollowCameraInput& curves) {
    if (Current == Target) {
        m_time = 0;
        m_lastTarget = Target;
        return;
    }
    // Compares sizes without sign, so left and right behave alike. A target that merely holds its
    // value uses the braking curve.
    const bool isSpeedingUp = std::abs(Target) > std::abs(m_lastTarget);
    // A change of curve starts a new stretch from the current value; otherwise the turn would jump
    // to the other curve's progress.
    if (std::exchange(m_isSpeedingUp, isSpeedingUp) != isSpeedingUp) m_time = 0;
    // Has to come before the time is advanced, as a time of 0 marks a new stretch.
    if (m_time == 0) m_start = Current;
    m_time += engine::Time::FrameTime();
    const auto& curve = isSpeedingUp ? curves.m_inertionDampingAccelerationLerp : curves.m_inertionDampingBrakingLerp;
    const float fraction = curve.At(m_time);
    Current = m_start * (1 - fraction) + fraction * Target;
    m_lastTarget = Target;
}

// ---- Mouse, keys and gamepad

void FollowCameraInput::UpdateGamepadKeyboard() {
    if (IsPointing()) return;
    if (!GameProgram().IsReplay() && BattleInput()->AISelection()) return; // the player chooses a hero
    const Input& input = Input::Current();
    const Vector2i screen = engine::Screen::Current().Size();
    // Dividing by the screen size makes the turn relative to it: an axis value of 2 on a width of
    // 1100 gives 2 * 550 / 1100 = 1.
    m_x.Target = input.Axis(m_battleMoveCameraX) * m_axisSensitivity / float(screen.X);
    if (m_currentInputType == CameraInputType::Third)
        m_y.Target = input.Axis(m_battleMoveCameraY) * m_axisSensitivity / float(screen.Y);
}

void FollowCameraInput::TickWheel() {
    if (m_currentInputType == CameraInputType::Second)
        m_zoom = m_zoomSpeed * Input::Current().Axis("MouseWheel") * engine::Time::FrameTime();
}

// ---- One finger turns the camera

bool FollowCameraInput::IsStick(const Touch& touch) const { return m_cameras->StickTouchFingerId == touch.FingerId; }

/// The whole screen, or only its right half if the left one belongs to the movement stick.
bool FollowCameraInput::IsCameraControlArea(Vector2f position) const {
    const Vector2i screen = engine::Screen::Current().Size();
    // The range is always one screen wide. For the right half of a 1000 pixel screen it is 500 to
    // 1500, and the part beyond the edge simply gets no touches.
    const auto isWithin = [&](float left) {
        return position.X >= left && position.X < left + float(screen.X) && position.Y >= 0 &&
               position.Y < float(screen.Y);
    };
    const InputType steering =
        GameProgram().IsReplay() ? InputHACK::GetInputTypeHACK() : BattleInput()->CurrentInputType();
    switch (steering) {
    case InputType::First: return isWithin(0);
    case InputType::Second:
    case InputType::Third:
    case InputType::Keyboard: return isWithin(float(screen.X) / 2);
    }
    throw base::ArgumentOutOfRangeException("CurrentInputType", base::EnumText(steering));
}

void FollowCameraInput::UpdateTouch() {
    // The finger may have been lifted while the input was disabled and nothing was tracked.
    if (!FindTouch(m_touchCameraId)) m_touchCameraId = NoFinger;
    for (const Touch& touch : Input::Current().Touches()) {
        const bool isTurningFinger = touch.FingerId == m_touchCameraId;
        if (IsStick(touch) || touch.HasEnded()) {
            // Freed within the loop, so that a later touch in the list can take over in the same
            // frame.
            if (isTurningFinger) m_touchCameraId = NoFinger;
            continue;
        }
        if (m_touchCameraId == NoFinger && IsCameraControlArea(touch.Position) &&
            !m_cameras->IsLockFinger(touch.FingerId)) // a locked finger presses a button
            m_touchCameraId = touch.FingerId;
        // The area is tested again because the finger may have slid out of it. It then keeps its
        // role, but doesn't turn the camera until it is back.
        if (touch.FingerId == m_touchCameraId && touch.Phase == TouchPhase::Moved &&
            IsCameraControlArea(touch.Position))
            Drag(touch);
    }
}

/// With two fingers, CameraInputType::Second zooms instead, and Third also turns the camera up and down.
void FollowCameraInput::Drag(const Touch& touch) {
    const Vector2f offset = TouchExtensions::deltaPosition(touch);
    const Vector2i screen = engine::Screen::Current().Size();
    // The touch update runs before the pinch is tracked, so HasPinch() still describes the fingers
    // of the previous tracking.
    if (m_currentInputType != CameraInputType::Second || !HasPinch())
        m_x.Target = offset.X * m_axisSensitivityForTouch / float(screen.X);
    if (m_currentInputType == CameraInputType::Third && HasPinch())
        m_y.Target = offset.Y * m_axisSensitivityForTouch / float(screen.Y);
}

// ---- Two fingers zoom

bool FollowCameraInput::CanPinch(const Touch& touch) const {
    return IsCameraControlArea(touch.Position) && !m_cameras->IsLockFinger(touch.FingerId) &&
           !CallIfRegistered(&IBattleView::IsUI, touch.Position);
}

void FollowCameraInput::TickTouchZoom() {
    if (m_currentInputType == CameraInputType::First) return;
    // Third needs the pair as well, for turning up and down in Drag, although it doesn't zoom.
    TrackPinch();
    if (m_currentInputType == CameraInputType::Second && HasPinch()) ReadPinch();
}

// Both fingers must be on the screen. TrackPinch ensures this by dropping missing ones before any
// distance is measured.
static float DistanceBetween(int32_t firstFinger, int32_t secondFinger) {
    const Vector2f first = FindTouch(firstFinger)->Position, second = FindTouch(secondFinger)->Position;
    return std::hypot(first.X - second.X, first.Y - second.Y);
}

void FollowCameraInput::TrackPinch() {
    const std::pair previousFingers(m_firstFingerId, m_secondFingerId);
    for (const Touch& touch : Input::Current().Touches()) {
        // A touch that slides onto the interface is skipped, not released, so it keeps its place
        // in the pair.
        if (!CanPinch(touch)) continue;
        const int32_t finger = touch.FingerId;
        if (IsStick(touch) || touch.HasEnded()) {
            if (m_firstFingerId == finger)
                m_firstFingerId = NoFinger;
            else if (m_secondFingerId == finger)
                m_secondFingerId = NoFinger;
        } else if (m_firstFingerId == NoFinger) {
            // After the first finger is lifted, the second keeps its slot. The test stops it from
            // filling both.
            if (m_secondFingerId != finger) m_firstFingerId = finger;
        } else if (m_secondFingerId == NoFinger && m_firstFingerId != finger) {
            m_secondFingerId = finger;
        }
    }
    // Also catches fingers whose end was skipped above, and those lifted while nothing was
    // tracked.
    for (int32_t* finger : {&m_firstFingerId, &m_secondFingerId})
        if (!FindTouch(*finger)) *finger = NoFinger;
    // A new pair starts from its own distance; compared with that of the old pair, it would zoom
    // at once.
    if (HasPinch() && previousFingers != std::pair(m_firstFingerId, m_secondFingerId))
        m_lastZoomDistance = DistanceBetween(m_firstFingerId, m_secondFingerId);
}

void FollowCameraInput::ReadPinch() {
    const auto hasMoved = [&](int32_t finger) {
        const Touch* touch = FindTouch(finger);
        return touch->Phase == TouchPhase::Moved && CanPinch(*touch);
    };
    if (!hasMoved(m_firstFingerId) && !hasMoved(m_secondFingerId)) return;
    const float distance = DistanceBetween(m_firstFingerId, m_secondFingerId);
    // The new distance is stored even if the change is too small to zoom, so tiny changes don't
    // add up over several frames.
    const float distanceChange = distance - std::exchange(m_lastZoomDistance, distance);
    if (std::abs(distanceChange) > Taps::GetDistanceForMove())
        m_zoom = -distanceChange * m_zoomSpeedForTouch * engine::Time::FrameTime();
}
