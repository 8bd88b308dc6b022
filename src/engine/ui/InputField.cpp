#include "engine/ui/InputField.h"

#include "base/Describe.h"
#include "base/Text.h"
#include "engine/input/Clipboard.h"
#include "engine/input/Input.h"
#include "engine/routine/Time.h"
#include "engine/ui/CanvasEvents.h"

namespace engine {

DESCRIBE(InputField, Base<Selectable>, Shown, Placeholder, CaretArea, CharacterLimit, IsSecret, WhenChanged, WhenEnded,
         Named(m_text, "Text"))

static bool IsHighSurrogate(char16_t unit) { return unit >= 0xD800 && unit < 0xDC00; }
static bool IsLowSurrogate(char16_t unit) { return unit >= 0xDC00 && unit < 0xE000; }

void InputField::OnEngineEnabled() {
    Selectable::OnEngineEnabled();
    UpdateDisplay();
}
void InputField::OnEngineDisabled() {
    Selectable::OnEngineDisabled();
    EndEditing();
}

// ---- Text

void InputField::SetText(std::string text) {
    if (text != m_text) Write(std::move(text), std::numeric_limits<int32_t>::max());
}

/// Raises EventChanged last, because a subscriber may set another text, which also moves the caret.
void InputField::Write(std::string text, int32_t caret) {
    const bool isNew = text != m_text;
    SetTextWithoutEvent(std::move(text));
    SetCaret(caret);
    if (isNew) Raise(EventChanged, WhenChanged, m_text);
}

void InputField::SetTextWithoutEvent(std::string text) {
    if (text == m_text) return;
    m_text = CharacterLimit > 0 ? base::Utf16Substring(text, 0, size_t(CharacterLimit)) : std::move(text);
    SetCaret(int32_t(base::Utf16Length(m_text)));
}

void InputField::SetCaret(int32_t position) {
    m_caret = std::clamp(position, 0, int32_t(base::Utf16Length(m_text)));
    m_isAllSelected = false;
    m_blinkStart = Time::SinceStart();
    UpdateDisplay();
}
void InputField::SelectAll() {
    SetCaret(std::numeric_limits<int32_t>::max());
    m_isAllSelected = m_caret > 0;
    UpdateDisplay();
}

int32_t InputField::Step(int32_t from, int32_t by) const {
    const std::u16string units = base::ToUtf16(m_text);
    int32_t position = std::clamp(from + by, 0, int32_t(units.size()));
    if (position > 0 && position < int32_t(units.size()) && IsLowSurrogate(units[position])) position += by;
    return position;
}

void InputField::Erase(int32_t from, int32_t to) {
    if (from >= to) return;
    const std::string before = base::Utf16Substring(m_text, 0, size_t(from));
    Write(before + base::Utf16Substring(m_text, size_t(to)), from);
}

void InputField::EraseAtCaret(int32_t by) {
    if (m_isAllSelected) return Erase(0, m_caret);
    const int32_t end = Step(m_caret, by);
    Erase(std::min(m_caret, end), std::max(m_caret, end));
}

void InputField::Insert(std::u16string_view text) {
    std::u16string units = m_isAllSelected ? u"" : base::ToUtf16(m_text);
    const int32_t start = std::min(m_caret, int32_t(units.size()));
    int32_t caret = start;
    for (char16_t unit : text) {
        const int32_t needed = IsHighSurrogate(unit) ? 2 : 1;
        if (CharacterLimit > 0 && int32_t(units.size()) + needed > CharacterLimit) break;
        if (Validate) unit = Validate(base::ToUtf8(units), caret, unit);
        if (unit != 0) units.insert(units.begin() + caret++, unit);
    }
    if (caret == start) return; // nothing was inserted, so a selected text stays
    Write(base::ToUtf8(units), caret);
}

// ---- Editing

void InputField::OnSelect() {
    Selectable::OnSelect();
    BeginEditing();
}

void InputField::BeginEditing() {
    if (m_isEditing || !IsInteractable()) return;
    m_isEditing = true;
    SetCaret(int32_t(base::Utf16Length(m_text)));
}

void InputField::OnDeselect() {
    Selectable::OnDeselect();
    EndEditing();
}

void InputField::EndEditing() {
    if (!std::exchange(m_isEditing, false)) return;
    UpdateDisplay();
    Raise(EventEnded, WhenEnded, m_text);
}

void InputField::OnPointerClick(PointerEvent& event) {
    BeginEditing(); // it may have been selected while it was disabled
    const auto point = Shown ? event.PositionOn(Shown->GetObject()) : std::nullopt;
    const Handle<Rectangle> area = Shown ? Shown->GetObject().Get<Rectangle>() : nullptr;
    if (!point || !area || !m_isEditing) return;
    const Rect rect = area->Area();
    SetCaret(Shown->Layout().CharacterAt({point->X - rect.Min.X, point->Y - rect.Max.Y}));
}

void InputField::OnTextInput() {
    if (!m_isEditing) return;
    Input::Current().IsTyping = true;
    HandleKeys();
    if (m_isEditing) HandleTypedText();
    UpdateDisplay(); // makes the caret blink
}

void InputField::HandleKeys() {
    const KeyButtons& keys = Input::Current().Keys();
    if (keys.WentDown(Key::Home)) SetCaret(0);
    if (keys.WentDown(Key::End)) SetCaret(std::numeric_limits<int32_t>::max());
    if (keys.WentDown(Key::Escape)) CanvasEvents::Current().Select(nullptr);
}

static bool IsCommand(char16_t unit) { return unit < u' '; }

void InputField::HandleTypedText() {
    const std::u16string typed = base::ToUtf16(Input::Current().Typed());
    for (auto from = typed.begin(); from != typed.end() && m_isEditing;) {
        const auto to = std::find_if(from, typed.end(), IsCommand);
        if (to != from) Insert({from, to});
        if (to == typed.end()) return;
        HandleCommand(*to);
        from = to + 1;
    }
}

void InputField::HandleCommand(char16_t command) {
    switch (command) {
    case u'\b': return EraseAtCaret(-1);
    case TypedText::Delete: return EraseAtCaret(1);
    case TypedText::Left: return SetCaret(Step(m_caret, -1));
    case TypedText::Right: return SetCaret(Step(m_caret, 1));
    case u'\n': return Enter();
    case TypedText::SelectAll: return SelectAll();
    case TypedText::Paste: return Paste();
    case TypedText::Copy:
    case TypedText::Cut:
        if (!IsSecret) Clipboard::Set(m_text); // all of it, even if it isn't selected
        if (command == TypedText::Cut && m_isAllSelected && !IsSecret) Erase(0, m_caret);
    }
}

/// Converts the text to a single line.
void InputField::Paste() {
    std::u16string text = base::ToUtf16(Clipboard::Text());
    std::erase(text, u'\r');
    while (!text.empty() && IsCommand(text.back())) text.pop_back();
    std::ranges::replace_if(text, IsCommand, u' ');
    Insert(text);
}

/// Ends editing. A subscriber of EventEnded may let the player continue.
void InputField::Enter() {
    m_isEntered = true;
    CanvasEvents::Current().Select(nullptr);
    m_isEntered = false;
}

// ---- Display

void InputField::UpdateDisplay() {
    if (Shown) Shown->SetText(IsSecret ? std::string(base::Utf16Length(m_text), '*') : m_text);
    if (Placeholder) Placeholder->SetOn(m_text.empty() && !m_isEditing);
    if (CaretArea) UpdateCaret();
}

/// If the text is selected, the caret covers all of it.
void InputField::UpdateCaret() {
    constexpr double BlinkTime = 0.53;
    constexpr float SelectionOpacity = 0.4f;
    const bool isLit = m_isAllSelected || std::fmod(Time::SinceStart() - m_blinkStart, BlinkTime * 2) < BlinkTime;
    CaretArea->GetObject().SetActive(m_isEditing && isLit);
    const Handle<Rectangle> area = Shown ? Shown->GetObject().Get<Rectangle>() : nullptr;
    if (!m_isEditing || !area) return;
    const TextLayout::Caret caret = Shown->Layout().CaretBefore(m_caret);
    const float selected = m_isAllSelected ? caret.Top.X - Shown->Layout().CaretBefore(0).Top.X : 0;
    if (!m_caretSize) m_caretSize = CaretArea->SizeDelta();
    CaretArea->SetSizeDelta({m_caretSize->X + selected, m_caretSize->Y});
    if (const auto caretWidget = CaretArea->GetObject().Get<Widget>())
        caretWidget->Color.Opacity = selected > 0 ? SelectionOpacity : 1;
    const Rect rect = area->Area();
    const Vector3f center{rect.Min.X + caret.Top.X - selected / 2, rect.Max.Y + caret.Top.Y - caret.Height / 2, 0};
    CaretArea->GetObject().SetPosition(Shown->GetObject().ToWorld().Point(center));
}

}
