#pragma once

#include "engine/input/OnScreenKeyboard.h"
#include "engine/ui/Label.h"
#include "engine/ui/Rectangle.h"
#include "engine/ui/Selectable.h"

namespace engine {

/// A text that the player writes: from its selection until Return, Escape or the selection of something else.
/// Characters are counted in UTF-16 units.
class InputField : public Selectable, public IPointerClick, public IWriting {
public:
    Handle<Label> Shown;
    Handle<Widget> Placeholder;  // shown while there is no text
    Handle<Rectangle> CaretArea; // stands where the next character comes
    int32_t CharacterLimit = 0;  // none
    bool IsSecret = false;       // shown as stars
    BXList<Binding> WhenChanged, WhenEnded;
    ActionNative<const std::string&> EventChanged, EventEnded;
    /// Asked for each character that is added: what comes in its place, 0 being nothing. Gets the text and the place.
    std::function<char16_t(const std::string& text, int32_t place, char16_t character)> Validate;

    const std::string& Text() const noexcept { return m_text; }
    void SetText(std::string text);
    /// The caret goes behind it, unless it stands there already.
    void SetTextWithoutEvent(std::string text);
    int32_t Caret() const noexcept { return m_caret; }
    void SetCaret(int32_t place);
    /// What is written next replaces it.
    void SelectAll();
    /// Whether the player is writing.
    bool IsEditing() const noexcept { return m_isEditing; }
    /// At EventEnded: whether he has pressed Enter, of which the keys may tell later, and not only left the field.
    bool IsEntered() const;
    /// The system's own, while the player writes.
    const base::Ref<OnScreenKeyboard>& Keyboard() const noexcept { return m_keyboard; }

    void OnSelect() override;
    void OnDeselect() override;
    /// Puts the caret there.
    void OnPointerClick(PointerEvent& event) override;
    void OnWrite() final;
    RECORD(InputField)

protected:
    void OnEngineEnabled() final;
    void OnEngineDisabled() final;

private:
    void TakeTyped();
    void Obey(char16_t command);
    void TakeKeys();
    void TakeKeyboard();
    void Enter();
    void Write(std::string text, int32_t caret);
    void Insert(std::u16string_view text);
    void Paste();
    void Erase(int32_t from, int32_t to);
    /// What is selected, or else a character.
    void EraseBeside(int32_t by);
    void Begin();
    void End();
    void Show();
    void ShowCaret();
    /// The next place that is no middle of a character.
    int32_t Step(int32_t from, int32_t by) const;

    std::string m_text;
    int32_t m_caret = 0;
    bool m_isEditing = false, m_isAllSelected = false, m_isEntered = false;
    std::optional<Vector2f> m_caretSize;
    double m_editedAt = 0; // the caret blinks from then on
    base::Ref<OnScreenKeyboard> m_keyboard;
};

}
