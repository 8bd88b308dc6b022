#include "ui/inputs/UITextInput.h"

#include "app/utils/Assert.h"
#include "base/Describe.h"
#include "base/Rounding.h"
#include "base/Text.h"
#include "engine/input/Input.h"
#include "engine/routine/Time.h"
#include "ui/touch/Control.h"

namespace BX::Core::Engine::UILegacy {

DESCRIBE(UITextInput, Base<UIBehaviourBase>, m_inputLabel, m_emptyLabel, m_cursor, m_fieldLength, m_multilineHeight,
         m_maxCharacterLength, m_isMultiline, m_isCursorBlinkEnabled, m_cursorBlinkDuration, m_cursorOffset)

void UITextInput::OnInit() {
    m_cursor->SetActive(Control()->Focused());
    ShowEmptyLabel(true);
    m_subscriptions.Add(Control()->EventFocusGain, Method<&UITextInput::OnFocusGain>(this));
    m_subscriptions.Add(Control()->EventFocusLost, Method<&UITextInput::OnFocusLost>(this));
}

void UITextInput::OnDeInit() {
    if (m_listenForKeyboardText) UITextInput::OnFocusLost();
}

/// Shortens the text to `length` UTF-16 units without splitting a character.
static std::string Truncate(const std::string& text, size_t length) {
    std::u16string units = base::ToUtf16(text);
    if (units.size() <= length) return text;
    units.resize(length);
    if (!units.empty() && (units.back() & 0xFC00) == 0xD800) units.pop_back();
    return base::ToUtf8(units);
}

void UITextInput::SetText(std::string text) {
    text = PreProcessText(std::move(text));
    if (text == m_text) return;
    m_text = std::move(text);
    EventTextChanged.SafeInvoke(*this);
    m_text = Truncate(m_text, m_maxCharacterLength);
    FormatTextForDisplay(m_text);
    if (Control()->Focused()) SetCursorPosition();
}

void UITextInput::SetEmptyLabelText(std::string text) {
    if (text != m_emptyLabel->Text()) m_emptyLabel->SetText(std::move(text));
}

// ---- Text input

void UITextInput::Tick() {
    if (!Control()->Focused()) return;
    engine::Input::Current().IsTyping = true;
    ReadTypedText();
    if (m_isCursorBlinkEnabled) Blink();
}

void UITextInput::ReadTypedText() {
    std::u16string text = base::ToUtf16(m_text);
    for (const char16_t unit : base::ToUtf16(engine::Input::Current().Typed())) {
        if (unit == '\b') {
            const bool isSurrogatePair = text.size() > 1 && (text.back() & 0xFC00) == 0xDC00;
            text.resize(text.size() - std::min<size_t>(text.size(), isSurrogatePair ? 2 : 1));
        } else if (unit >= ' ') {
            text += unit;
        }
    }
    SetText(base::ToUtf8(text));
}

void UITextInput::OnFocusGain() {
    m_cursorBlinkTimer = 0;
    m_listenForKeyboardText = true;
    if (m_text.empty()) ShowEmptyLabel(false);
    m_cursor->SetActive(true);
    SetCursorPosition();
}

void UITextInput::OnFocusLost() {
    m_cursorBlinkTimer = 0;
    m_listenForKeyboardText = false;
    if (m_text.empty()) ShowEmptyLabel(true);
    m_cursor->SetActive(false);
}

// ---- Display

void UITextInput::ShowEmptyLabel(bool isShown) {
    m_emptyLabel->GetObject().SetActive(isShown);
    m_inputLabel->GetObject().SetActive(!isShown);
}

void UITextInput::FormatTextForDisplay(std::string_view text) {
    for (;; base::PopCharacter(text)) { // removes the first letters until the rest fits
        m_inputLabel->SetText(std::string(text));
        SpriteText::Commit();
        if (text.empty() || FitsField()) break;
    }
    ShowEmptyLabel(text.empty() && !m_listenForKeyboardText);
}

bool UITextInput::FitsField() const {
    if (!m_isMultiline) return m_inputLabel->Box().Size().X <= m_fieldLength * GetObject().LocalScale().X;
    return m_inputLabel->GetEstimatedMeshBoundsForString(m_inputLabel->FormattedText()).Size().Y <= m_multilineHeight;
}

/// Places the caret after the last letter, or before the first one if the text is to the left of the label's position
/// (see SpriteTextData::Anchor).
void UITextInput::SetCursorPosition() {
    static constexpr float Sides[] = {-2, 1, 2}; // in halves of the text's width, by horizontal anchor
    const float side = Sides[static_cast<int32_t>(m_inputLabel->Data().Anchor) % 3];
    const Vector3f label = m_inputLabel->GetObject().Position();
    const engine::Bounds text = m_inputLabel->Box();
    float halfWidth = text.Extents.X, y = label.Y;
    if (m_isMultiline) {
        halfWidth = m_inputLabel->GetEstimatedMeshBoundsForString(m_inputLabel->GetLastLineString()).Extents.X;
        const float lines = m_inputLabel->GetLinesCount(), height = text.Size().Y;
        if (lines > 1) y += height / lines - height;
    }
    m_cursor->SetPosition({label.X + side * (halfWidth + m_cursorOffset), y, m_cursor->Position().Z});
}

void UITextInput::Blink() {
    m_cursorBlinkTimer += engine::Time::RealFrameTime();
    if (m_cursorBlinkTimer < m_cursorBlinkDuration) return;
    m_cursorBlinkTimer -= m_cursorBlinkDuration;
    const auto caret = m_cursor->Get<engine::Renderer>();
    caret->SetOn(!caret->IsOn());
}

void UITextInput::FitInputLabelsFrameWidth() {
    if (!m_inputLabel) return Assert::Throw("'Input Label' field is not assigned!", this); // only logs
    // A single line must be able to exceed the field, otherwise FitsField would always return true.
    const float width = m_isMultiline ? m_fieldLength : m_fieldLength * 2;
    m_inputLabel->SetTextFrameWidth(base::Rounded(width / m_inputLabel->Data().Font->TexelSize.X));
}

}

namespace ZR_Client::UI::Common {

DESCRIBE(PasswordInput, Base<UITextInput>, m_timeToHideSymbol)

void PasswordInput::FormatTextForDisplay(std::string_view text) {
    UITextInput::FormatTextForDisplay(text);
    const size_t length = base::Utf16Length(text);
    const bool hasGrown = length > std::exchange(m_lastCharactersCount, length);
    m_currentTime = hasGrown ? m_timeToHideSymbol : -1;
    MaskText(hasGrown ? 1 : 0);
}

void PasswordInput::Tick() {
    UITextInput::Tick();
    if (m_currentTime <= 0) return;
    m_currentTime -= engine::Time::RealFrameTime();
    if (m_currentTime > 0) return;
    MaskText(0);
    if (Control()->Focused()) SetCursorPosition();
}

void PasswordInput::MaskText(size_t visibleCharacters) {
    const std::string text = InputLabel()->Text();
    const size_t length = base::Utf16Length(text), hidden = length - std::min(length, visibleCharacters);
    InputLabel()->SetText(std::string(hidden, '*') + base::Utf16Substring(text, hidden));
    SpriteText::Commit();
}

}
