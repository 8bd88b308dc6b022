#include "ui/devices/CursorController.h"

#include "base/Describe.h"
#include "engine/devgui/DevGui.h"
#include "engine/input/Input.h"
#include "engine/ui/CanvasEvents.h"
#include "ui/devices/JoystickInputController.h"

using engine::Input;
using engine::MouseButton;

DESCRIBE(CursorController, Base<engine::Component>, m_cursorIcon, m_cursorIconDown, m_cursorIconPivot)
DESCRIBE(LockGamepadInputBehaviour, Base<engine::Component>)

std::span<const char* const> GamepadAxis::GetAllAxis() {
    static constexpr const char* axes[] = {PrimaryAxisX, PrimaryAxisY, SecondaryAxisX, SecondaryAxisY, Triggers,
                                           ButtonA,      ButtonB,      ButtonX,        ButtonY,        ButtonBack,
                                           ButtonStart,  ButtonLB,     ButtonRB};
    return axes;
}

static bool IsMouseUsed() {
    const Input& input = Input::Current();
    return !input.IsMobile() && input.Mouse().IsHeld(MouseButton::Left);
}

Duskel::Async::Task<> CursorController::InitAsync() {
    const Input& input = Input::Current();
    m_lastInputType = input.IsMobile()       ? InputType::Touch
                      : input.Pads().empty() ? InputType::MouseKeyboard
                                             : InputType::Gamepad;
    UpdatePicture();
    SetIsNeedShowCursor(true);
    m_keyHints.emplace();
    return {};
}

Duskel::Async::Task<> CursorController::DisposeAsync() {
    EventDeInited.SafeInvoke(*this);
    return {};
}

void CursorController::OnFrame() {
    const Input& input = Input::Current();
    m_isSomeControlFocused = HasFocusedControl();
    if (m_isNeedReact) {
        if (!input.Touches().empty())
            m_isKeyboardUsed = false;
        else if (!input.IsMobile() && input.Keys().AnyWentDown())
            m_isKeyboardUsed = true;
    }
    SetAlternativeKeyboardInput(input.Keys().IsHeld(engine::Key::Space) && !m_isSomeControlFocused);
    if (!m_isNeedReact) return;
    UpdateLastInput();
    UpdateKeyNavigation();
    UpdatePicture();
}

bool CursorController::HasFocusedControl() {
    if (!engine::DevGui::Current().FocusedField().empty()) return true;
    const auto selected = engine::CanvasEvents::Current().Selected();
    return selected && selected->Get<LockGamepadInputBehaviour>();
}

bool CursorController::IsGamepadPressed() {
    return std::ranges::any_of(GamepadAxis::GetAllAxis(),
                               [](const char* axis) { return Input::Current().RawAxis(axis) != 0; });
}

/// Gamepads take precedence over touch, and touch over mouse and keyboard.
void CursorController::UpdateLastInput() {
    if (ForcedInputType) return SetLastInputType(*ForcedInputType);
    if (IsGamepadPressed())
        SetLastInputType(InputType::Gamepad);
    else if (!Input::Current().Touches().empty())
        SetLastInputType(InputType::Touch);
    else if (!m_isSomeControlFocused && (IsMouseUsed() || m_isKeyboardUsed))
        SetLastInputType(InputType::MouseKeyboard);
    m_isKeyboardUsed = false;
}

void CursorController::SetLastInputType(InputType type) {
    if (std::exchange(m_lastInputType, type) == type) return;
    EventLastInputChanged.SafeInvoke(type);
    for (IInputListener* listener : BXList(m_listeners)) listener->OnLastInputChanged(type);
    UpdatePicture();
    UpdateVisibility(/*keepsPosition*/ true);
}

static bool AreArrowKeysUsed() {
    static const auto keys = JoysticKeyboardAxis::KeysOf(GamepadAxis::PrimaryAxisX, GamepadAxis::PrimaryAxisY);
    return keys.Exists([](const std::string& key) { return Input::Current().RawAxis(key) != 0; });
}

static bool IsMouseMoved() {
    const Input& input = Input::Current();
    return input.RawAxis("Mouse X") != 0 || input.RawAxis("Mouse Y") != 0 || IsMouseUsed();
}

/// The arrow keys start navigating only if they have no other function: while no cursor is needed, they turn the
/// camera, and in an input field, they move the caret. While the player is typing, moving the mouse shows the
/// cursor, but doesn't end the navigation, because the field would lose the focus.
void CursorController::UpdateKeyNavigation() {
    const bool isTyping = m_isSomeControlFocused, isMouseMoved = IsMouseMoved();
    const bool isPossible =
        IsKeyboardPresent() && IsNeedShowCursor() && !m_alternativeKeyboardInput && (isTyping || !isMouseMoved);
    const bool isNavigating = isPossible && (m_isNavigatingByKeys || (!isTyping && AreArrowKeysUsed()));
    const bool hidesCursor = isNavigating && !(isTyping && (isMouseMoved || !m_isCursorHiddenByKeys));
    const bool hasModeChanged = std::exchange(m_isNavigatingByKeys, isNavigating) != isNavigating;
    const bool hasCursorChanged = std::exchange(m_isCursorHiddenByKeys, hidesCursor) != hidesCursor;
    if (hasModeChanged)
        for (IInputListener* listener : BXList(m_listeners)) listener->OnLastInputChanged(m_lastInputType);
    if (hasModeChanged || hasCursorChanged) UpdateVisibility(/*keepsPosition*/ true);
}

// ---- The cursor

void CursorController::SetIsNeedShowCursor(bool isNeeded) {
    m_needShowCursor += isNeeded ? 1 : -1;
    if (m_needShowCursor == 0 || m_needShowCursor == 1) UpdateVisibility();
}

void CursorController::SetAlternativeKeyboardInput(bool isHeld) {
    if (std::exchange(m_alternativeKeyboardInput, isHeld) == isHeld) return;
    SetIsNeedShowCursor(isHeld);
    EventAlternativeKeyboardInput.SafeInvoke(isHeld);
}

void CursorController::SetIsNeedCursorReact(bool isNeeded) {
    m_isNeedReact = isNeeded;
    SetCurrentCursor(isNeeded ? m_cursorIcon : nullptr);
}

/// While the mouse controls the camera, the cursor is hidden and locked to the window. When it reappears, it is moved
/// to where players find it, unless they have just switched from a gamepad and want to click at the current position.
/// During keyboard navigation, the cursor is hidden, so that it doesn't select another widget, but it isn't locked.
void CursorController::UpdateVisibility(bool keepsPosition) {
    // Between the score and the heroes among whom players choose after a death: they may still be clicking to strike.
    constexpr Vector2f VisiblePosition(0.5f, 0.23f);
    engine::Cursor& cursor = Input::Current().MouseCursor();
    const bool wasLocked = cursor.IsLocked();
    cursor.SetVisible(IsNeedShowCursor() && m_lastInputType == InputType::MouseKeyboard && !m_isCursorHiddenByKeys);
    cursor.SetLocked(!cursor.IsVisible() && m_lastInputType != InputType::Touch && !m_isNavigatingByKeys);
    if (wasLocked && !cursor.IsLocked() && !keepsPosition) cursor.MoveTo(VisiblePosition);
    ShowPicture();
}

void CursorController::OnFocus(bool hasFocus) {
    if (hasFocus) return UpdateVisibility();
    Input::Current().MouseCursor().SetVisible(true);
    Input::Current().MouseCursor().SetLocked(false);
}

void CursorController::UpdatePicture() {
    if (m_lastInputType != InputType::MouseKeyboard) return SetCurrentCursor(nullptr);
    SetCurrentCursor(IsMouseUsed() ? m_cursorIconDown : m_cursorIcon);
}

void CursorController::SetCurrentCursor(base::Ref<engine::Texture> cursor) {
    if (m_currentCursorTexture == cursor) return;
    m_currentCursorTexture = std::move(cursor);
    ShowPicture();
}

void CursorController::ShowPicture() {
    engine::Cursor& cursor = Input::Current().MouseCursor();
    if (!cursor.IsVisible()) return;
    const float width = m_currentCursorTexture ? float(m_currentCursorTexture->Size().X) : 0;
    cursor.SetPicture(m_currentCursorTexture, {m_cursorIconPivot.X * width, m_cursorIconPivot.Y * width});
}
