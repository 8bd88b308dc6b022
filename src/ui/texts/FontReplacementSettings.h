#pragma once

#include "core/collections/BXList.h"
#include "engine/assets/Asset.h"
#include "engine/text/TextStyle.h"

/// The style of texts in one font.
struct FontPresetSettings {
    base::Ref<engine::Material> Material; ///< null: the text keeps its material
    bool IsBold = false, IsItalic = false;
    std::optional<engine::Color> Gradient; ///< the colour at the bottom of the characters; nullopt: no gradient
    RECORD(FontPresetSettings)
};

struct FontMaterialReplacementSet {
    base::Ref<engine::Font> Font; ///< null: the default font of the game
    FontPresetSettings Original, Replacement;
    RECORD(FontMaterialReplacementSet)
};

/// Special text styles for the names of some players.
class FontReplacementSettings final : public engine::Asset {
public:
    /// Gives a text the replacement style or the original style for its font. The font itself doesn't change, and texts
    /// whose font has no such styles stay as they are.
    template <class T> void SwapFont(T& text, bool useReplacement) const {
        engine::TextStyle style = text.Style();
        if (Change(style, useReplacement)) text.SetStyle(std::move(style));
    }
    /// Shows the name without interpreting any tags. The local player's name is bold unless it has the premium style.
    /// `settings` can be null.
    template <class T>
    static void ShowPlayerName(T& text, const std::string& name, const base::Ref<FontReplacementSettings>& settings,
                               bool isPremium, bool isLocalPlayer) {
        if (settings) settings->SwapFont(text, isPremium);
        engine::TextStyle style = text.Style();
        if (!isPremium) style.IsBold = isLocalPlayer;
        style.HasTags = false;
        text.SetStyle(std::move(style));
        text.SetText(name);
    }
    RECORD(FontReplacementSettings)

private:
    bool Change(engine::TextStyle& style, bool useReplacement) const;

    BXList<FontMaterialReplacementSet> _fontSets;
};
