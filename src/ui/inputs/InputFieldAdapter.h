#pragma once

#include "engine/ui/InputField.h"
#include "ui/navigation/SelectableItem.h"

/// The input field of a canvas.
class ZRInputField final : public engine::InputField {
public:
    ActionNative<std::string> EventValueChanged;
    ActionNative<std::string> EventTextCommitted; ///< raised whenever text input ends

    void OnValueChanged(const std::string& text) { EventValueChanged.SafeInvoke(text); }
    void CommitText(const std::string& text) { EventTextCommitted.SafeInvoke(text); }
    /// Null if designers have left it out.
    engine::Handle<engine::Widget> Background() const { return TargetWidget(); }
    RECORD(ZRInputField)

private:
    void OnCreated() override;
    Subscriptions m_subscriptions;
};

namespace ZR_Client::UI::Common {

/// An input field as a widget of a panel. Gamepads can select it, start typing and commit the text. Characters outside
/// the basic multilingual plane, such as emoji, are rejected.
class InputFieldAdapter : public SelectableBehaviour {
public:
    ActionNative<std::string> EventTextCommitted, EventValueChanged;

    void OnInit() override;

    const std::string& Text() const { return m_inputField->Text(); }
    void SetText(std::string text) { m_inputField->SetText(std::move(text)); }
    /// Empty if the placeholder isn't a text. SetPlaceholderText then does nothing.
    std::string PlaceholderText() const;
    void SetPlaceholderText(std::string text);
    int32_t CharactersLimit() const { return m_inputField->CharacterLimit; }
    void SetCharactersLimit(int32_t limit) { m_inputField->CharacterLimit = limit; }
    /// Marks the text as invalid until it changes.
    void SetErrorColor();

    void SetSelectionState(SelectionState state) override;
    RECORD(InputFieldAdapter)

protected:
    virtual void OnTextCommitted(const std::string& text);
    virtual void OnValueChanged(const std::string& text);

private:
    void OnAppearStart() override;
    void OnHideStart() override;
    void OnClick();
    void OnFieldCommitted(const std::string& text);
    void Activate();
    void SetBackground(engine::Color color);

    engine::Handle<ZRInputField> m_inputField;
    bool m_useEnterCommit = true; // false: ending the input in any way commits the text
    bool m_clearTextOnCommit = true;

    SelectionState m_state = SelectionState::Idle;
    engine::Color m_defaultColor{0, 0, 0, 1}; // of the background
    bool m_isError = false;
};

}

using ZR_Client::UI::Common::InputFieldAdapter;
