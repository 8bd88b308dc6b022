#include "ui/inputs/InputFieldAdapter.h"

#include "base/Describe.h"
#include "engine/input/Input.h"
#include "engine/ui/CanvasEvents.h"
#include "ui/devices/CursorController.h"
#include "ui/manager/UIManager.h"
#include "ui/navigation/GamepadPanelBehaviour.h"
#include "ui/navigation/InputableButton.h"

DESCRIBE(ZRInputField, Base<engine::InputField>, OPERATION(OnValueChanged), OPERATION(CommitText))

void ZRInputField::OnCreated() {
    m_subscriptions.Add(EventChanged, Method<&ZRInputField::OnValueChanged>(this));
    m_subscriptions.Add(EventEnded, Method<&ZRInputField::CommitText>(this));
}

namespace ZR_Client::UI::Common {

DESCRIBE(InputFieldAdapter, Base<SelectableBehaviour>, m_inputField, m_useEnterCommit, m_clearTextOnCommit)

void InputFieldAdapter::OnInit() {
    SelectableBehaviour::OnInit();
    if (const auto background = m_inputField->Background()) m_defaultColor = background->Color;
    if (Control()) m_subscriptions.Add(Control()->EventClick, Method<&InputFieldAdapter::OnClick>(this));
    SubscribeToPanel();
}

static bool IsBoard(const engine::SceneObject& screen) { return bool(screen.Get<MessageBoardGamepad>()); }

/// Selects the first input field of a message board automatically. Doesn't do this while the player uses a touch
/// screen, because the on-screen keyboard would cover the board.
static void SelectOnBoard(const engine::SceneObject& screen, ZRInputField& field) {
    const bool hasKeyboard = CursorController::Instance().IsKeyboardGamepadPresent();
    if (!hasKeyboard || !IsBoard(screen) || screen.GetInChildren<ZRInputField>().Get() != &field) return;
    engine::CanvasEvents::Current().Select(field.GetObject());
    field.SelectAll();
}

void InputFieldAdapter::OnAppearStart() {
    m_shownSubscriptions.Add(m_inputField->EventValueChanged, Method<&InputFieldAdapter::OnValueChanged>(this));
    m_shownSubscriptions.Add(m_inputField->EventTextCommitted, Method<&InputFieldAdapter::OnFieldCommitted>(this));
    // Rejects emoji and other characters that need two UTF-16 code units.
    m_inputField->Validate = [](const std::string&, int32_t, char16_t character) {
        const bool isSurrogate = character >= 0xD800 && character < 0xE000;
        return isSurrogate ? char16_t(0) : character;
    };
    SetBackground(m_defaultColor);
    m_shownSubscriptions.Add(Panel()->EventAppearFinish,
                             [this] { SelectOnBoard(Panel()->GetObject(), *m_inputField); });
}

void InputFieldAdapter::OnHideStart() { m_inputField->Validate = nullptr; }

// ---- Text input

/// Fingers select the field through its canvas, so this is only for keys.
void InputFieldAdapter::OnClick() {
    if (Control()->Touch.FingerId == BX::Core::Engine::UILegacy::ControlTouch::NoFinger)
        engine::CanvasEvents::Current().Select(m_inputField->GetObject());
}

/// Passes on a key that the field has consumed, because the screen may have a button for it.
static void ForwardKey(const char* key, const engine::SceneObject& screen) {
    for (const auto& button : screen.GetAllInChildren<InputableItem>()) {
        if (button->ButtonName() != key || !button->IsCanReact()) continue;
        button->OnButtonDown(key);
        return button->OnButtonUp(key);
    }
}

/// Called for the Enter key. If there is no other empty field, it presses the default button, except on message boards,
/// where that button may cost something.
static void SelectNextField(const ZRInputField& field, const engine::SceneObject& screen) {
    for (const auto& next : screen.GetAllInChildren<ZRInputField>())
        if (next.Get() != &field && next->Text().empty())
            return engine::CanvasEvents::Current().Select(next->GetObject());
    if (!IsBoard(screen)) ForwardKey("KeyboardConfirm", screen);
}

void InputFieldAdapter::OnFieldCommitted(const std::string& text) {
    const engine::SceneObject& screen = Panel()->GetObject();
    if (engine::Input::Current().Keys().WentDown(engine::Key::Escape) && IsBoard(screen))
        return ForwardKey("Escape", screen);
    const bool hasListener = bool(EventTextCommitted), isEntered = m_inputField->IsEntered();
    if (isEntered || !m_useEnterCommit) OnTextCommitted(text);
    if (isEntered && !hasListener) SelectNextField(*m_inputField, screen);
    // In a chat, another message may follow, so the field stays selected.
    const bool isSent = isEntered && hasListener && m_clearTextOnCommit;
    if (isSent) engine::CanvasEvents::Current().Select(m_inputField->GetObject());
}

void InputFieldAdapter::OnTextCommitted(const std::string& text) {
    EventTextCommitted.SafeInvoke(text);
    if (m_clearTextOnCommit) m_inputField->SetText("");
}

void InputFieldAdapter::OnValueChanged(const std::string& text) {
    if (std::exchange(m_isError, false)) SetBackground(m_defaultColor);
    EventValueChanged.SafeInvoke(text);
}

// ---- Appearance

void InputFieldAdapter::SetErrorColor() {
    m_isError = true;
    SetBackground(UIManager::Instance().ColorSettings().GetErrorField());
}

void InputFieldAdapter::SetBackground(engine::Color color) {
    if (const auto background = m_inputField->Background()) background->Color = color;
}

std::string InputFieldAdapter::PlaceholderText() const {
    const auto label = engine::As<engine::Label>(m_inputField->Placeholder);
    return label ? label->Text() : "";
}

void InputFieldAdapter::SetPlaceholderText(std::string text) {
    if (const auto label = engine::As<engine::Label>(m_inputField->Placeholder)) label->SetText(std::move(text));
}

// ---- Gamepad

void InputFieldAdapter::SetSelectionState(SelectionState state) {
    const auto control = Control();
    switch (state) {
    case SelectionState::Idle:
        m_state = state;
        if (control && control->Focused()) control->FocusLost();
        if (control) control->HoverOut();
        if (m_inputField->IsEditing()) engine::CanvasEvents::Current().Select(nullptr);
        break;
    case SelectionState::Selected:
        m_state = state;
        if (control) control->HoverIn();
        if (control) control->FocusGain();
        break;
    case SelectionState::Pressed: break;
    case SelectionState::Activated: Activate(); break;
    }
    EventSelectionStateChanged.SafeInvoke(*this, m_state);
}

/// Starts or ends text input.
void InputFieldAdapter::Activate() {
    const bool isEditing = m_inputField->IsEditing();
    engine::CanvasEvents::Current().Select(isEditing ? nullptr : engine::Handle(m_inputField->GetObject()));
    // Without m_useEnterCommit, ending the input has committed the text already.
    if (isEditing && m_useEnterCommit) OnTextCommitted(m_inputField->Text());
}

}
