#include "ui/touch/ControlInput.h"

#include "base/Describe.h"
#include "base/Format.h"
#include "engine/routine/Time.h"
#include "engine/ui/ScrollView.h"
#include "logging/Logger.h"
#include "ui/devices/CursorController.h"
#include "ui/diagnostics/IDeveloperMenu.h"
#include "ui/measures/Screen.h"

namespace BX::Core::Engine::UILegacy {

DESCRIBE(ControlInput, Base<UIBehaviour>, m_correctedSensibility, m_waitDoubleClickTime)

static void ClearControlTouch(const engine::Handle<Control>& control) {
    if (control) control->Touch.Clear();
}

void ControlInput::OnInit() { InstanceID = engine::Handle(*this).HashCode(); }

void ControlInput::Log(std::string_view message) const {
    Logger::Log(base::Format("ControlInput {0}. {1}", InstanceID, message));
}

void ControlInput::OnPause(bool isPaused) {
    if (isPaused) ReleaseAllControls();
}

void ControlInput::OnFocus(bool hasFocus) {
    if (!hasFocus) ReleaseAllControls();
}

void ControlInput::AddClicker(const base::Ref<IClicker>& clicker) {
    const float depth = clicker->Depth();
    const auto* next = m_clickers.Find([depth](const auto& other) { return other->Depth() < depth; });
    m_clickers.Insert(next ? next - m_clickers.data() : m_clickers.size(), clicker);
}

void ControlInput::RemoveClicker(const base::Ref<IClicker>& clicker) {
    const base::Ref<IClicker> removed = clicker; // a copy, since `clicker` can refer to an element of the list
    m_clickers.Remove(removed);
    while (const auto* finger = m_fingers.Find([&](const auto& candidate) { return candidate->Clicker == removed; }))
        RemoveFinger(base::Ref<Finger>(*finger));
}

// ---- Updates every frame

/// The ID of the mouse, which no finger can have.
static constexpr int32_t Mouse = 1000;
/// Fingers only exist while they touch the screen.
static bool IsPressed(int32_t finger) {
    return finger != Mouse || engine::Input::Current().Mouse().IsHeld(engine::MouseButton::Left);
}

void ControlInput::Tick() {
    for (const auto& finger : m_fingers) finger->IsUpdated = false;
    TickTouch();
    if (!engine::Input::Current().IsMobile()) TickPC();
    while (const auto* finger = m_fingers.Find([](const auto& candidate) { return !candidate->IsUpdated; }))
        RemoveFinger(base::Ref<Finger>(*finger));
}

void ControlInput::TickTouch() {
    for (const engine::Touch& touch : engine::Input::Current().Touches())
        UpdateFinger(touch.FingerId, {touch.Position.X, touch.Position.Y, 0},
                     touch.HasEnded()                           ? Change::Ends
                     : touch.Phase == engine::TouchPhase::Began ? Change::Begins
                                                                : Change::None);
}

/// True if the cursor is hidden only because the player is using a gamepad or the arrow keys. A click then shows it.
static bool IsWaitingForClick() {
    if (!CursorController::Inited()) return false;
    const CursorController& cursor = CursorController::Instance();
    return cursor.IsNavigating() && cursor.IsNeedShowCursor();
}

void ControlInput::TickPC() {
    engine::Input& input = engine::Input::Current();
    const auto& buttons = input.Mouse();
    const bool wasPressDelayed = std::exchange(m_isPressDelayed, false);
    if (!input.MouseCursor().IsVisible()) {
        m_isPressDelayed = buttons.WentDown(engine::MouseButton::Left) && IsWaitingForClick();
        return;
    }
    const Vector3f position{input.MousePosition().X, input.MousePosition().Y, 0};
    if (wasPressDelayed) UpdateFinger(Mouse, position, Change::Begins);
    UpdateFinger(Mouse, position,
                 buttons.WentUp(engine::MouseButton::Left)     ? Change::Ends
                 : buttons.WentDown(engine::MouseButton::Left) ? Change::Begins
                                                               : Change::None);
}

void ControlInput::ReleaseAllControls() {
    for (const auto& finger : BXList(m_fingers))
        if (finger->Captured) SetControlRelease(*finger, finger->Captured->Touch.ScreenPosition);
}

/// Releases a control that is used to scroll the view around it.
static void ReleaseScrolledControl(const engine::Handle<Control>& control) {
    if (!control || !control->Pressed()) return;
    const auto view = control->GetObject().GetInParents<engine::ScrollView>();
    if (view && view->IsDragged()) control->Release();
}

void ControlInput::UpdateFinger(int32_t fingerId, Vector3f position, Change change) {
    base::Ref<Finger> finger = FindFinger(fingerId);
    if (!finger) finger = m_fingers.Add(base::Make<Finger>(fingerId));
    finger->IsUpdated = true;

    ReleaseScrolledControl(finger->Captured);
    SetCurrentControl(*finger, position);
    UpdateHover(*finger);
    if (change == Change::Begins) UpdateFocus(*finger);
    if (!finger->Captured && finger->Current) {
        if (change == Change::Begins)
            SetControlDown(*finger, position);
        else if (finger->Current->PressOnHoverIn() && IsPressed(fingerId))
            SetControlDownOnHoverIn(*finger, position);
    } else if (change == Change::Begins && !finger->Current) {
        EventControlDown.SafeInvoke(nullptr);
    }
    if (change != Change::Ends) return SetControlMove(*finger, position);
    SetControlRelease(*finger, position);
    finger->RestoreReleasedControls(); // RemoveFinger does this, too, but the mouse isn't removed after a release
}

// ---- Fingers

base::Ref<ControlInput::Finger> ControlInput::FindFinger(int32_t id) const {
    const auto* finger = m_fingers.Find([id](const auto& candidate) { return candidate->Id == id; });
    return finger ? *finger : nullptr;
}

void ControlInput::Finger::RestoreReleasedControls() {
    for (const auto& control : ReleasedControls)
        if (control) control->Interactable = true;
    ReleasedControls.Clear();
}

void ControlInput::RemoveFinger(const base::Ref<Finger>& finger) {
    m_fingers.Remove(finger);
    finger->RestoreReleasedControls();
    ClearControlTouch(finger->Current);
    finger->Current = nullptr;
    UpdateHover(*finger);
    UpdateFocus(*finger);
    ClearControlTouch(finger->Captured);
    finger->Captured = nullptr;
}

void ControlInput::SetCurrentControl(Finger& finger, Vector3f position) {
    ClearControlTouch(finger.Current);
    finger.Current = nullptr;
    m_hits.Clear();
    if (!CallIfRegistered(&IDeveloperMenu::IsPositionOverMenu, Vector2f(position.X, position.Y)))
        for (const auto& clicker : m_clickers) m_hits.AddRange(clicker->GetAllControls(position));
    if (const ControlHit* hit =
            m_hits.Find([](const ControlHit& candidate) { return candidate.Control->Interactable; })) {
        finger.Current = hit->Control;
        finger.Clicker = hit->Clicker.Lock();
    }
    for (const auto& control : {finger.Current, finger.Captured, finger.Focused})
        UpdateControlTouch(control, finger, position);
}

void ControlInput::UpdateControlTouch(const engine::Handle<Control>& control, const Finger& finger, Vector3f position) {
    if (!control) return;
    ControlTouch& touch = control->Touch;
    touch.FingerId = finger.Id;
    touch.ScreenPosition = position;
    touch.WorldPosition = finger.Clicker ? finger.Clicker->ScreenToWorldPoint(position) : Vector3f();
    touch.AllControls.Clear(); // keeps its memory
    touch.AllControls.AddRange(m_hits);
    touch.CapturedControl = finger.Captured;
    touch.CurrentControl = finger.Current;
    touch.HoverControl = finger.Hover;
    touch.FocusedControl = finger.Focused;
}

void ControlInput::UpdateHover(Finger& finger) {
    if (finger.Hover == finger.Current) return;
    if (const auto previous = std::exchange(finger.Hover, nullptr).Lock()) {
        previous->HoverOut();
        // A control that is being dragged still needs the position.
        if (finger.Captured != previous) previous->Touch.Clear();
        if (previous->Pressed() && previous->ReleaseOnHoverOut()) SetControlRelease(finger, {});
    }
    if (const auto entered = finger.Current.Lock()) {
        finger.Hover = finger.Current;
        entered->HoverIn();
    }
}

/// Called when a press begins, even if it hits no control, and when the finger is removed.
void ControlInput::UpdateFocus(Finger& finger) {
    if (finger.Focused == finger.Current || (finger.Current && !finger.Current->IsCanBeFocused())) return;
    const auto newFocus = finger.Current.Lock();
    if (const auto oldFocus = std::exchange(finger.Focused, finger.Current).Lock()) {
        oldFocus->FocusLost();
        oldFocus->Touch.Clear();
    }
    if (newFocus) newFocus->FocusGain();
}

// ---- Presses

/// Returns false if another finger is pressing the control.
bool ControlInput::Capture(Finger& finger, Vector3f position) {
    if (m_fingers.Exists([&](const auto& other) { return other->Captured == finger.Current; })) return false;
    finger.Captured = finger.Current;
    finger.Position = position;
    finger.HasMoved = false;
    UpdateControlTouch(finger.Captured, finger, position);
    return true;
}

void ControlInput::SetControlDown(Finger& finger, Vector3f position) {
    if (!Capture(finger, position)) return;
    const auto control = finger.Captured.Lock();
    control->Down({position.X, position.Y});
    EventControlDown.SafeInvoke(*control);
}

void ControlInput::SetControlDownOnHoverIn(Finger& finger, Vector3f position) {
    if (!Capture(finger, position)) return;
    const auto control = finger.Captured.Lock();
    control->DownOnHoverIn();
    EventControlDown.SafeInvoke(*control);
}

/// True if the finger has hardly moved, so that a trembling finger doesn't cause a drag.
bool ControlInput::IsWithinMoveThreshold(const Finger& finger, Vector3f position) const {
    if (finger.HasMoved || !SensabilityEnabled) return false;
    const float distance = m_correctedSensibility * std::max(Screen::Width(), Screen::Height());
    return std::hypot(position.X - finger.Position.X, position.Y - finger.Position.Y) < distance;
}

void ControlInput::SetControlMove(Finger& finger, Vector3f position) {
    const auto control = finger.Captured.Lock();
    if (!control || IsWithinMoveThreshold(finger, position)) return;
    finger.Position = position;
    finger.HasMoved = true;
    UpdateControlTouch(finger.Captured, finger, position);
    control->Move();
    EventControlMove.SafeInvoke(*control);
    if (!finger.Captured || !control->ShouldBeReleased({position.X, position.Y})) return;
    control->Interactable = false;
    finger.ReleasedControls.Add(*control);
    SetControlRelease(finger, position);
}

void ControlInput::SetControlRelease(Finger& finger, Vector3f position) {
    const auto control = finger.Captured.Lock();
    if (!control) return;
    UpdateControlTouch(finger.Captured, finger, position);
    if (finger.Current == finger.Captured) {
        control->Up();
        EventControlClick.SafeInvoke(*control);
        UpdateDoubleClick(*control);
    }
    control->Release();
    control->Touch.Clear();
    finger.Captured = nullptr;
    finger.HasMoved = false;
}

void ControlInput::UpdateDoubleClick(Control& control) {
    const double now = engine::Time::SinceSceneLoad();
    if (WaitDoubleClickControl == engine::Handle(control) && now - FirstClickTime < m_waitDoubleClickTime) {
        WaitDoubleClickControl = nullptr;
        control.DoubleClick();
    } else {
        WaitDoubleClickControl = control;
        FirstClickTime = now;
    }
}

}
