#pragma once

#include "engine/ui/Label.h"

namespace BX::Core::Engine {

/// A label that can be translated, supports colour codes ("^CRRGGBBAA"), and can be truncated with "..." when it has
/// too many lines.
class ZRText : public engine::Label {
public:
    static constexpr const char* TripleDots = "...";

    void SetText(std::string text) override;
    /// Keeps the other settings of the style.
    void SetStyleColor(engine::Color color);
    /// Empty if the text isn't translated.
    std::string LocalizationId() const { return m_translate ? m_localizationId : ""; }

    /// Replaces colour codes with tags. Incomplete codes stay as they are.
    static std::string GetRichTextString(std::string text);
    static std::string GetConvertedColorString(std::string_view code);
    static std::string RemoveTags(std::string_view text);

    /// Returns the text, truncated if it has too many lines.
    std::string SetCharactersOnLabel(const std::string& text) const;
    /// Returns the number of characters on the allowed lines.
    int32_t GetLineEndPosition(const engine::TextLayout& layout) const;
    /// Shortens a text without tags, so that it fits on the allowed lines together with the dots. `end` is the result
    /// of GetLineEndPosition for `text`.
    std::string FitToSize(int32_t end, const std::string& text) const;
    /// Inserts the tags of the full text into the shortened one.
    static std::string CreateCuttingStringWithTags(std::string_view shortened, std::string_view full);
    RECORD(ZRText)

private:
    void OnCreated() override;

    bool m_translate = false;
    std::string m_localizationId;
    bool m_cuttingLines = false;
    int32_t m_maxCountOfLines = 0; // at least 1 is used
};

}

using BX::Core::Engine::ZRText;
