#pragma once

#include "ui/panels/UIBehaviour.h"
#include "ui/texts/SpriteText.h"

namespace BX::Core::Engine::UILegacy {

/// An input field with a sprite font. While its control has the focus, the player types at the end of the text, and the
/// field shows the end of the text. The maximum length is in UTF-16 units.
class UITextInput : public UIBehaviourBase {
public:
    ActionNative<UITextInput&> EventTextChanged; ///< raised before the text is truncated to the maximum length

    void OnInit() override;
    void OnDeInit() override;
    void Tick() override;

    const std::string& Text() const noexcept { return m_text; }
    void SetText(std::string text);
    /// Shown while the field is empty and doesn't have the focus.
    const std::string& EmptyLabelText() const { return m_emptyLabel->Text(); }
    void SetEmptyLabelText(std::string text);

    const engine::Handle<SpriteText>& InputLabel() const noexcept { return m_inputLabel; }
    const engine::Handle<engine::SceneObject>& Cursor() const noexcept { return m_cursor; }
    bool IsMultiline() const noexcept { return m_isMultiline; }
    bool IsCursorBlinkEnabled() const noexcept { return m_isCursorBlinkEnabled; }
    float FieldLength() const noexcept { return m_fieldLength; }
    void SetFieldLength(float length) { m_fieldLength = length; }
    float MultilineHeight() const noexcept { return m_multilineHeight; }
    void SetMultilineHeight(float height) { m_multilineHeight = height; }
    float CursorBlinkDuration() const noexcept { return m_cursorBlinkDuration; }
    void SetCursorBlinkDuration(float seconds) { m_cursorBlinkDuration = seconds; }
    float CursorOffset() const noexcept { return m_cursorOffset; }
    void SetCursorOffset(float offset) { m_cursorOffset = offset; }
    /// Sets the width at which the text wraps. In a multiline field, this is the width of the field. In other fields it
    /// is double that, because they cut off the start of a long text instead of wrapping it.
    void FitInputLabelsFrameWidth();
    RECORD(UITextInput)

protected:
    /// Shows the end of the text.
    virtual void FormatTextForDisplay(std::string_view text);
    virtual void OnFocusGain();
    virtual void OnFocusLost();
    virtual std::string PreProcessText(std::string text) { return text; }
    void SetCursorPosition();

private:
    void ReadTypedText();
    void Blink();
    bool FitsField() const;
    void ShowEmptyLabel(bool isShown);

    engine::Handle<SpriteText> m_inputLabel, m_emptyLabel;
    engine::Handle<engine::SceneObject> m_cursor;   // the caret
    float m_fieldLength = 1, m_multilineHeight = 1; // the visible size
    int32_t m_maxCharacterLength = 30;
    bool m_isMultiline = false;
    bool m_isCursorBlinkEnabled = false;
    float m_cursorBlinkDuration = 0.5f; // seconds
    float m_cursorOffset = 0.002f;      // the distance from the text

    std::string m_text;
    bool m_listenForKeyboardText = false; // true while the field has the focus
    float m_cursorBlinkTimer = 0;
};

}

namespace ZR_Client::UI::Common {

/// Shows stars instead of letters, except for the last letter, which is visible for a moment.
class PasswordInput final : public BX::Core::Engine::UILegacy::UITextInput {
public:
    void Tick() override;
    RECORD(PasswordInput)

private:
    void FormatTextForDisplay(std::string_view text) override;
    void MaskText(size_t visibleCharacters);

    float m_timeToHideSymbol = 1.5f; // seconds
    float m_currentTime = -1;        // seconds until the last letter is hidden
    size_t m_lastCharactersCount = 0;
};

}

using BX::Core::Engine::UILegacy::UITextInput;
using ZR_Client::UI::Common::PasswordInput;
