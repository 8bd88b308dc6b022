/*
 * Forwards text and colour to one of two kinds of text component. The getters and setters test the
 * SpriteText handle first and the label second, so the precedence is the same throughout, and the
 * setters do nothing without a component.
 */
#include "ui/texts/TextAdapter.h"

#include "base/Describe.h"
#include "base/Text.h"

namespace BX::Core::Engine {

DESCRIBE(TextAdapter, m_spriteText, m_label)

engine::Handle<engine::Component> TextAdapter::Component() const {
    if (m_spriteText) return m_spriteText;
    return m_label;
}

void TextAdapter::SetComponent(const engine::Handle<engine::Component>& component) {
    // A cast gives null for the other type, so each call overwrites both handles and leaves no
    // earlier component behind.
    m_spriteText = dynamic_cast<SpriteText*>(component.Get());
    m_label = dynamic_cast<engine::Label*>(component.Get());
}

std::string TextAdapter::Text() const { return m_spriteText ? m_spriteText->Text() : m_label ? m_label->Text() : ""; }

void TextAdapter::SetText(std::string text) {
    if (base::Utf16Length(text) > MaxLength) text = base::Utf16Substring(text, 0, MaxLength);
    if (m_spriteText)
        m_spriteText->SetText(std::move(text));
    else if (m_label)
        m_label->SetText(std::move(text));
}

engine::Color TextAdapter::Color() const {
    return m_spriteText ? m_spriteText->Color() : m_label ? m_label->Color : engine::Color{0, 0, 0, 1};
}

void TextAdapter::SetColor(engine::Color color) {
    if (m_spriteText)
        m_spriteText->SetColor(color);
    else if (m_label)
        m_label->Color = color;
}

}
