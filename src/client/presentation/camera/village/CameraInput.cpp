/*
 * Turns the state of fingers, mouse buttons and wheel into start, update, finish and wheel events.
 * Tick picks the reader for the current device, and the readers compare what is pressed now with
 * _currentTouches, the map of running touches and their last positions. Each touch is entered in
 * the map when it starts and taken out when it finishes, and updates report the difference from
 * the stored position. Readers pass pixels; the map and the events hold fractions of the screen.
 */
#include "client/presentation/camera/village/CameraInput.h"

#include "app/utils/Utils.h"
#include "base/Text.h"
#include "core/diagnostics/Assert.h"
#include "engine/device/Screen.h"
#include "engine/input/Input.h"

using BX::Core::Assert;
using engine::Input;
using engine::MouseButton;
using engine::TouchPhase;

static Vector3f ToFractions(Vector2f pixels) { return Vector3Extensions::ToCorrectedPercent({pixels.X, pixels.Y, 0}); }
static Vector2f ToPixels(Vector3f fractions) {
    const Vector3f pixels = Vector3Extensions::FromCorrectedPercent(fractions);
    return {pixels.X, pixels.Y};
}

/// Ends all touches when the player changes the input device, since the old one no longer reports their end.
void CameraInput::Tick() {
    const auto source = CursorController::Instance().LastInputType();
    if (std::exchange(m_source, source) != source) ResetInput();
    switch (source) {
    case CursorController::InputType::Touch: return TickTouch();
    case CursorController::InputType::MouseKeyboard: return TickPC();
    case CursorController::InputType::Gamepad: return; // each behaviour reads its own axes
    }
}

// ---- Touches

void CameraInput::StartTouch(int32_t id, Vector2f pos) {
    EventTouchStart.SafeInvoke(id, _currentTouches.Add(id, ToFractions(pos)));
}
void CameraInput::RestartTouch(int32_t id, Vector2f pos) {
    // Listeners get a finish for the old touch before the start of the new one, so starts and
    // finishes stay paired for each ID.
    if (IsTracked(id)) FinishTouch(id);
    StartTouch(id, pos);
}
void CameraInput::UpdateTouch(int32_t id, Vector2f pos) {
    const Vector3f position = ToFractions(pos);
    // Stores the new position and subtracts the old one: a move from 0.30 to 0.32 reports 0.02. An
    // update in the same frame as the start reports zero.
    EventTouchUpdate.SafeInvoke(id, position - std::exchange(_currentTouches[id], position));
}
void CameraInput::FinishTouch(int32_t id) {
    const Vector3f position = _currentTouches[id];
    // Removed before the event is raised, so a listener that calls ResetInput doesn't finish this
    // touch a second time.
    _currentTouches.Remove(id);
    EventTouchFinish.SafeInvoke(id, position);
}

void CameraInput::ResetInput() {
    // The map is emptied before the first event, and the loop runs over the old contents, so
    // listeners may start or reset touches meanwhile. Fingers still on the screen count as new at
    // the next TickTouch.
    for (const auto& [id, position] : std::exchange(_currentTouches, {})) EventTouchFinish.SafeInvoke(id, position);
}

void CameraInput::AddTouch(int32_t id, Vector2f pos) {
    if (IsTracked(id))
        Assert::Throw("You try add existing click " + base::ToText(id));
    else
        StartTouch(id, pos);
}
void CameraInput::CheckTouch() {
    // A finger that is just being lifted is skipped, since it would start a touch that has no
    // further movement.
    for (const engine::Touch& touch : Input::Current().Touches())
        if (!touch.HasEnded()) AddTouch(touch.FingerId, touch.Position);
}
void CameraInput::CheckPC() {
    for (const MouseButton button : {MouseButton::Left, MouseButton::Right})
        if (Input::Current().Mouse().IsHeld(button)) AddTouch(int32_t(button), Input::Current().MousePosition());
}

// ---- Each frame

void CameraInput::TickTouch() {
    for (const engine::Touch& touch : Input::Current().Touches()) {
        // Starts a touch in any phase if it isn't tracked, as after ResetInput. This also makes
        // sure that the position exists in the map before FinishTouch or UpdateTouch reads it,
        // even if the finger came and went within one frame.
        if (touch.Phase == TouchPhase::Began || !IsTracked(touch.FingerId))
            RestartTouch(touch.FingerId, touch.Position);
        if (touch.HasEnded())
            FinishTouch(touch.FingerId);
        else
            UpdateTouch(touch.FingerId, touch.Position);
    }
}

static bool IsOnScreen(Vector2f position) {
    const Vector2i screen = engine::Screen::Current().Size();
    return position.X >= 0 && position.X <= float(screen.X) && position.Y >= 0 && position.Y <= float(screen.Y);
}

void CameraInput::TickPC() {
    const auto& mouse = Input::Current().Mouse();
    const Vector2f position = Input::Current().MousePosition();
    for (const MouseButton button : {MouseButton::Left, MouseButton::Right}) {
        const auto id = int32_t(button);
        const bool isDrag = mouse.IsHeld(button) && IsOnScreen(position);
        // A drag ends when the pointer leaves the screen and starts anew when it returns with the
        // button still held. A press that is no longer held when it is read starts here and
        // finishes below, so listeners still get both events.
        if (mouse.WentDown(button) || (isDrag && !IsTracked(id))) RestartTouch(id, position);
        if (!IsTracked(id)) continue;
        if (isDrag)
            UpdateTouch(id, position);
        else
            FinishTouch(id);
    }
    TickTestFinger();
    TickWheel();
}

/// While D is held, W and S move a second finger, so that two-finger gestures can be tested with a mouse.
/// Failed assertions are only logged.
void CameraInput::TickTestFinger() {
    const auto& keys = Input::Current().Keys();
    const Vector2f position = Input::Current().MousePosition();
    if (keys.WentDown(engine::Key::D)) {
        if (IsTracked(TestFingerId)) Assert::Throw("You try add existing click KeyCode.D");
        RestartTouch(TestFingerId, position);
    } else if (keys.IsHeld(engine::Key::D) && !IsTracked(TestFingerId)) {
        // Reached when D is held but its touch has been ended, for example by ResetInput; the
        // touch then starts again at the pointer.
        Assert::Throw("Touch with id KeyCode.D exists but it not started!");
        StartTouch(TestFingerId, position);
    }
    if (!IsTracked(TestFingerId)) return;
    if (!keys.IsHeld(engine::Key::D)) {
        if (!keys.WentUp(engine::Key::D))
            Assert::Throw("Touch with id KeyCode.D already not exists but it not finished!");
        return FinishTouch(TestFingerId);
    }
    constexpr Vector3f Step{0, 0.01f, 0};
    // UpdateTouch expects pixels, so the new position is converted there and back. Each frame
    // moves the finger by 0.01 of the longer side, which is 19.2 pixels on a screen 1920 pixels
    // wide and 1080 high. The finger doesn't follow the mouse after its start.
    if (keys.IsHeld(engine::Key::W)) UpdateTouch(TestFingerId, ToPixels(_currentTouches[TestFingerId] + Step));
    if (keys.IsHeld(engine::Key::S)) UpdateTouch(TestFingerId, ToPixels(_currentTouches[TestFingerId] - Step));
}

void CameraInput::TickWheel() {
    const float delta = Input::Current().Axis("MouseWheel");
    if (delta != 0) EventWheelMoved.SafeInvoke(delta, ToFractions(Input::Current().MousePosition()));
}
