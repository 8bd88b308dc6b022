#include "client/hud/joystick/Joysticks.h"

#include "base/Describe.h"
#include "client/IMainManagerClient.h"
#include "client/input/InputController.h"
#include "client/presentation/battle/BattleRenderer.h"
#include "client/presentation/camera/CameraManager.h"
#include "game/battle/session/BattleSessionBase.h"
#include "ui/manager/UIManager.h"

DESCRIBE(JoystickThumb, Base<UIDragBehaviour>, m_radiusJoystick, m_radiusBlindSpot)
DESCRIBE(JoystickThumbDragBehaviour, Base<JoystickThumb>)
DESCRIBE(CameraJoysctick, Base<JoystickThumb>, EventJoystickMoved)
DESCRIBE(CameraLockBehaviour, Base<UIBehaviourBase>)

using Device = CursorController::InputType;

namespace {

CameraManager& Cameras() { return *CameraManager::Instance(); }

bool IsBattleOn() { return IsBattlable(GameProgram().Session()->SessionState()); }

}

// ---- The thumb

void JoystickThumb::PlaceAt(Vector3f position) {
    GetObject().SetPosition({position.X, position.Y, GetObject().Position().Z});
}

void JoystickThumb::BeginTravel() {
    m_down = true;
    m_touchPoint = {Control()->Touch.WorldPosition.X, Control()->Touch.WorldPosition.Y, 0};
    GetObject().SetLocalPosition({});
}

bool JoystickThumb::FollowFinger(bool isKeptOnRim) {
    constexpr float Stillness = 1e-10f;
    const Vector3f finger = Control()->Touch.WorldPosition;
    if ((finger - m_lastPosition).sqrMagnitude() < Stillness) return false;
    const Vector3f offset{finger.X - m_touchPoint.X, finger.Y - m_touchPoint.Y, 0};
    if (!isKeptOnRim && offset.magnitude() <= Radius()) {
        UIDragBehaviour::OnMove();
    } else {
        m_lastPosition = m_touchPoint + Vector3f::Normalize(offset) * Radius();
        PlaceAt(m_lastPosition);
    }
    return true;
}

Vector3f JoystickThumb::Offset() const {
    return {(m_lastPosition.X - m_touchPoint.X) / Radius(), 0, (m_lastPosition.Y - m_touchPoint.Y) / Radius()};
}

bool JoystickThumb::IsInBlindSpot() const {
    const Vector3f offset = Offset();
    return offset == Vector3f() || offset.magnitude() * m_radiusJoystick < m_radiusBlindSpot;
}

// ---- Steering

void JoystickThumbDragBehaviour::OnInit() {
    JoystickThumb::OnInit();
    m_inputController = MainManager::Instance()->InputController();
    Stick().SetActive(false);
    CursorController& cursor = CursorController::Instance();
    m_subscriptions.Add(cursor.EventLastInputChanged, Method<&JoystickThumbDragBehaviour::OnLastInputChanged>(this));
    m_subscriptions.Add(m_inputController->EventBreakAttackOnMovementAttempt,
                        Method<&JoystickThumbDragBehaviour::OnBreakAttackOnMovementAttempt>(this));
    m_subscriptions.Add(MainManager::Instance()->EventApplicationFocus,
                        Method<&JoystickThumbDragBehaviour::OnApplicationFocus>(this));
    OnLastInputChanged(cursor.LastInputType());
}

void JoystickThumbDragBehaviour::OnDeInit() {
    Stick().SetActive(false);
    m_inputController->IsJoystickShown = false;
    m_inputController->IgnoreTouchesByStick = false;
    m_inputController = nullptr;
    JoystickThumb::OnDeInit();
}

bool JoystickThumbDragBehaviour::CanSteer() const {
    const auto player = m_inputController->Player();
    return Control()->GetObject().IsActive() && player && !player->Dead();
}

void JoystickThumbDragBehaviour::EventControlDown() {
    if (m_fingerId != NoFinger || !CanSteer()) return;
    JoystickThumb::EventControlDown();
    m_fingerId = Control()->Touch.FingerId;
    BeginTravel();
}

void JoystickThumbDragBehaviour::EventControlDownOnHoverIn() {
    if (!m_down) return; // EventControlDown, which is called first, has ignored the finger
    ControlWasDownByHoverIn = true;
    UIManager::Instance().ControlInput().SensabilityEnabled = false; // no move is too small
}

void JoystickThumbDragBehaviour::OnMove() {
    if (Control()->Touch.FingerId != m_fingerId || !CanSteer()) return;
    Cameras().StickTouchFingerId = m_fingerId;
    if (const auto camera = Cameras().WatchingCamera(); camera && !Stick().IsActive()) {
        Stick().SetActive(true);
        const Vector3f forward = camera->GetObject().Forward();
        SetMove(forward.X, forward.Z, /*forcedUpdate*/ true);
    }
    m_inputController->IgnoreTouchesByStick = true;
    FollowFinger(ControlWasDownByHoverIn);
}

void JoystickThumbDragBehaviour::Tick() {
    JoystickThumb::Tick();
    m_inputController->IsJoystickShown = Stick().IsActive();
    if (m_lastInputForApply && IsBattleOn()) {
        const Vector2f pendingInput = *std::exchange(m_lastInputForApply, std::nullopt);
        SetMove(pendingInput.X, pendingInput.Y, /*forcedUpdate*/ true);
    }
    if (m_down && Stick().IsActive()) Steer();
}

/// If the thumb is in the middle of the stick, the hero runs straight ahead.
void JoystickThumbDragBehaviour::Steer() {
    const auto camera = Cameras().WatchingCamera();
    if (!camera) return;
    const Vector3f offset = !ControlWasDownByHoverIn && IsInBlindSpot() ? Vector3f::forward : Offset();
    m_lastDirection = camera->GetObject().Rotation() * offset;
    SetMove(m_lastDirection.X, m_lastDirection.Z, /*forcedUpdate*/ false);
}

void JoystickThumbDragBehaviour::SetMove(float x, float y, bool forcedUpdate) {
    if (IsBattleOn())
        m_inputController->UpdateMoveDirection({x, 0, y}, forcedUpdate);
    else
        m_lastInputForApply = Vector2f{x, y};
}

void JoystickThumbDragBehaviour::EventControlRelease() {
    if (m_fingerId == NoFinger || Control()->Touch.FingerId != m_fingerId) return;
    JoystickThumb::EventControlRelease();
    CancelDrag();
}

void JoystickThumbDragBehaviour::CancelDrag() {
    if (std::exchange(ControlWasDownByHoverIn, false)) UIManager::Instance().ControlInput().SensabilityEnabled = true;
    EndDrag();
}

void JoystickThumbDragBehaviour::EndDrag() {
    ReturnToTouchPoint();
    if (Stick().IsActive()) {
        SetMove(0, 0, /*forcedUpdate*/ true);
        m_lastInputForApply.reset();
    }
    m_inputController->IgnoreTouchesByStick = false;
    m_down = false;
    m_fingerId = NoFinger;
}

void JoystickThumbDragBehaviour::OnLastInputChanged(Device inputType) {
    const bool isTouch = inputType == Device::Touch;
    if (!isTouch && Stick().IsActive()) CancelDrag();
    Stick().SetActive(isTouch);
    Control()->GetObject().SetActive(isTouch);
    m_inputController->IsJoystickShown = isTouch;
}

void JoystickThumbDragBehaviour::OnApplicationFocus(bool hasFocus) {
    if (hasFocus || !m_down) return;
    JoystickThumb::EventControlRelease();
    CancelDrag();
    Cameras().StickTouchFingerId.reset();
    Stick().SetActive(false);
}

/// `willBreakAttack` says whether steering will break off the current attack. It is false when steering has just done
/// so: then the hero keeps running if the stick is still held.
void JoystickThumbDragBehaviour::OnBreakAttackOnMovementAttempt(bool willBreakAttack) {
    if (!willBreakAttack && m_inputController->IgnoreTouchesByStick)
        SetMove(m_lastDirection.X, m_lastDirection.Z, /*forcedUpdate*/ true);
}

// ---- A stick that only reports its position

void CameraJoysctick::EventControlDown() {
    JoystickThumb::EventControlDown();
    BeginTravel();
    const Vector3f finger = Control()->Touch.WorldPosition;
    Stick().SetPosition({finger.X, finger.Y, Stick().Position().Z});
}

void CameraJoysctick::OnMove() {
    Stick().SetActive(true);
    FollowFinger(/*isKeptOnRim*/ false);
}

void CameraJoysctick::Tick() {
    JoystickThumb::Tick();
    if (!m_down || !Stick().IsActive() || IsInBlindSpot()) return;
    const Vector3f offset = Offset();
    SetMove(offset.X, offset.Z);
}

void CameraJoysctick::EventControlRelease() {
    JoystickThumb::EventControlRelease();
    ReturnToTouchPoint();
    if (Stick().IsActive()) SetMove(0, 0);
    m_down = false;
}

// ---- Buttons whose finger doesn't turn the camera

void CameraLockBehaviour::OnInit() {
    Cameras().CameraLockers.Add({this, this}); // a handle: the interface, and the object that it belongs to
    m_subscriptions.Add(Control()->EventDown, [this] { SetPressed(true); });
    m_subscriptions.Add(Control()->EventRelease, [this] { SetPressed(false); });
}

void CameraLockBehaviour::OnDeInit() {
    if (BattleRenderer::TryInstance()) Cameras().CameraLockers.Remove({this, this}); // the renderer owns the cameras
    m_pressed = false;
}

int32_t CameraLockBehaviour::FingerId() const { return Control()->Touch.FingerId; }
