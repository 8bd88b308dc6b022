#pragma once

#include "engine/ui/Label.h"

namespace BX::Core::Engine {

/// A label that can be translated, knows the colour codes of players' names, "^CRRGGBBAA", and can end with "..." where
/// its lines run out.
class ZRText : public engine::Label {
public:
    static constexpr const char* TripleDots = "...";

    void SetText(std::string text) override;
    /// The rest of its style stays.
    void SetStyleColor(engine::Color color);
    /// Empty when it isn't translated.
    std::string LocalizationId() const { return m_translate ? m_localizationId : ""; }

    /// With tags in place of colour codes. One that is cut off stays as it is.
    static std::string GetRichTextString(std::string text);
    static std::string GetConvertedColorString(std::string_view code);
    static std::string RemoveTags(std::string_view text);

    /// As much of the text as its lines hold.
    std::string SetCharactersOnLabel(const std::string& text) const;
    /// How many characters stand on the lines that it may have.
    int32_t GetLineEndPosition(const engine::TextLayout& layout) const;
    /// The start of a text without tags, with dots in place of what comes after `end`.
    std::string FitToSize(int32_t end, const std::string& text) const;
    /// Puts the tags of the full text back around what is left of it.
    static std::string CreateCuttingStringWithTags(std::string_view message, std::string_view full);
    RECORD(ZRText)

private:
    void OnCreated() override;

    bool m_translate = false;
    std::string m_localizationId;
    bool m_cuttingLines = false;
    int32_t m_maxCountOfLines = 0; // there is always one
};

}

using BX::Core::Engine::ZRText;
