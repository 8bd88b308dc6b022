#include "ui/texts/ZRText.h"

#include "app/texts/StringExt.h"
#include "base/Describe.h"
#include "base/Text.h"

namespace BX::Core::Engine {

DESCRIBE(ZRText, Base<engine::Label>, m_translate, m_localizationId, m_cuttingLines, m_maxCountOfLines)

namespace {

constexpr std::string_view ColorCode = "^C", ColorEnd = "</color>";
constexpr size_t ColorCodeLength = 10; // as in "^CFF0000FF"

/// Returns the length of the tag at the start of a text. 0 if there is none.
size_t TagLength(std::string_view text) { return text.starts_with('<') ? text.find('>') + 1 : 0; }

size_t CharacterLength(std::string_view text) {
    std::string_view rest = text;
    base::PopCharacter(rest);
    return text.size() - rest.size();
}

}

void ZRText::OnCreated() {
    if (m_translate) SetText(StringExt::Translate(m_localizationId));
}

void ZRText::SetStyleColor(engine::Color color) {
    engine::TextStyle style = Style();
    style.Color = color;
    SetStyle(std::move(style));
}

/// If the style has no tags, as for texts by players, colour codes are shown as they were written.
void ZRText::SetText(std::string text) {
    if (Style().HasTags) text = GetRichTextString(std::move(text));
    Label::SetText(SetCharactersOnLabel(text));
}

std::string ZRText::GetConvertedColorString(std::string_view code) {
    return "<color=#" + std::string(code.substr(ColorCode.size())) + ">";
}

std::string ZRText::GetRichTextString(std::string text) {
    bool isOpen = false;
    for (size_t position = 0; (position = text.find(ColorCode, position)) != std::string::npos; isOpen = true) {
        if (isOpen) {
            text.insert(position, ColorEnd);
            position += ColorEnd.size();
        }
        const std::string_view rest = std::string_view(text).substr(position);
        if (base::Utf16Length(rest) < ColorCodeLength) return text;
        const std::string code = base::Utf16Substring(rest, 0, ColorCodeLength);
        text.replace(position, code.size(), GetConvertedColorString(code));
    }
    return isOpen ? text.append(ColorEnd) : text;
}

std::string ZRText::RemoveTags(std::string_view text) {
    std::string plain;
    while (!text.empty()) {
        const size_t tag = TagLength(text);
        if (!tag) plain += text[0];
        text.remove_prefix(tag ? tag : 1);
    }
    return plain;
}

int32_t ZRText::GetLineEndPosition(const engine::TextLayout& layout) const {
    const size_t allowed = std::max(m_maxCountOfLines, 1);
    return layout.Lines().size() > allowed ? layout.Lines()[allowed].FirstCharacter : layout.CharacterCount();
}

std::string ZRText::SetCharactersOnLabel(const std::string& text) const {
    if (!m_cuttingLines) return text;
    const bool hasTags = Style().HasTags;
    const std::string plain = hasTags ? RemoveTags(text) : text;
    const engine::TextLayout layout = LayoutOf(plain);
    const int32_t end = GetLineEndPosition(layout);
    if (end >= layout.CharacterCount()) return text;
    const std::string cut = FitToSize(end, plain);
    return hasTags ? CreateCuttingStringWithTags(cut, text) : cut;
}

std::string ZRText::FitToSize(int32_t end, const std::string& text) const {
    // Finds the shortest beginning of the text that doesn't fit. It may include a part of the word after `end`, since
    // that part may still fit on the last line.
    int32_t shortest = end + 1, longest = int32_t(base::Utf16Length(text));
    while (shortest < longest) {
        const int32_t middle = std::midpoint(shortest, longest);
        if (GetLineEndPosition(LayoutOf(base::Utf16Substring(text, 0, middle))) == end)
            longest = middle;
        else
            shortest = middle + 1;
    }
    // Without its last character, it fits. The dots replace three more.
    return base::Utf16Substring(text, 0, std::max(shortest - 4, 0)) + TripleDots;
}

std::string ZRText::CreateCuttingStringWithTags(std::string_view shortened, std::string_view full) {
    std::string result;
    while (!full.empty()) {
        const size_t tag = TagLength(full);
        result += full.substr(0, tag);
        if (!tag && !shortened.empty()) {
            const size_t length = CharacterLength(shortened);
            result += shortened.substr(0, length);
            shortened.remove_prefix(length);
        }
        full.remove_prefix(tag ? tag : CharacterLength(full));
    }
    return result.append(shortened);
}

}
