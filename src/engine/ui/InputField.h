#pragma once

#include "engine/ui/Label.h"
#include "engine/ui/Rectangle.h"
#include "engine/ui/Selectable.h"

namespace engine {

/// A text field. Editing starts when it is selected, and ends with Return, Escape or the selection of something else.
/// Characters are counted in UTF-16 units.
class InputField : public Selectable, public IPointerClick, public ITextInput {
public:
    Handle<Label> Shown;                    // displays the text
    Handle<Widget> Placeholder;             // shown while the text is empty
    Handle<Rectangle> CaretArea;            // placed at the position of the next character
    int32_t CharacterLimit = 0;             // 0: no limit
    bool IsSecret = false;                  // shown as asterisks
    BXList<Binding> WhenChanged, WhenEnded; // set by designers; code uses the events
    ActionNative<const std::string&> EventChanged, EventEnded;
    /// Called for each added character, with the text and the position. Returns the character to insert instead, or 0
    /// for none.
    std::function<char16_t(const std::string& text, int32_t position, char16_t character)> Validate;

    const std::string& Text() const noexcept { return m_text; }
    void SetText(std::string text);
    /// Moves the caret to the end, unless the text is the same.
    void SetTextWithoutEvent(std::string text);
    int32_t Caret() const noexcept { return m_caret; }
    void SetCaret(int32_t position);
    /// The next input replaces the selected text.
    void SelectAll();
    /// True while the player is editing the text.
    bool IsEditing() const noexcept { return m_isEditing; }
    /// Call it in EventEnded: true if the player pressed Return, rather than just leaving the field.
    bool IsEntered() const noexcept { return m_isEntered; }

    void OnSelect() override;
    void OnDeselect() override;
    /// Moves the caret to the clicked position.
    void OnPointerClick(PointerEvent& event) override;
    void OnTextInput() final;
    RECORD(InputField)

protected:
    void OnEngineEnabled() final;
    void OnEngineDisabled() final;

private:
    void HandleTypedText();
    void HandleCommand(char16_t command);
    void HandleKeys();
    void Enter();
    void Write(std::string text, int32_t caret);
    void Insert(std::u16string_view text);
    void Paste();
    void Erase(int32_t from, int32_t to);
    /// Deletes the selection, or else a character next to the caret.
    void EraseAtCaret(int32_t by);
    void BeginEditing();
    void EndEditing();
    void UpdateDisplay();
    void UpdateCaret();
    /// Returns the next position that isn't inside a surrogate pair.
    int32_t Step(int32_t from, int32_t by) const;

    std::string m_text;
    int32_t m_caret = 0;
    bool m_isEditing = false, m_isAllSelected = false, m_isEntered = false;
    std::optional<Vector2f> m_caretSize; // the original size of CaretArea
    double m_blinkStart = 0;             // the caret blinks from this time on
};

}
