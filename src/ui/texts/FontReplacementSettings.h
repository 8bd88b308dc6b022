#pragma once

#include "core/collections/BXList.h"
#include "engine/assets/Asset.h"
#include "engine/text/TextStyle.h"

/// How texts in one font look.
struct FontPresetSettings {
    base::Ref<engine::Material> Material; ///< none: the text keeps its own
    bool IsBold = false, IsItalic = false;
    std::optional<engine::Color> Gradient; ///< the colour at the letters' feet, if they change to another
    RECORD(FontPresetSettings)
};

struct FontMaterialReplacementSet {
    base::Ref<engine::Font> Font; ///< none: the game's own
    FontPresetSettings Original, Replacement;
    RECORD(FontMaterialReplacementSet)
};

/// The names of some players look better than others.
class FontReplacementSettings final : public engine::Asset {
public:
    /// The text is anything with a style, and keeps its font. One whose font has no set stays as it is.
    template <class T> void SwapFont(T& text, bool useReplacement) const {
        engine::TextStyle style = text.Style();
        if (Change(style, useReplacement)) text.SetStyle(std::move(style));
    }
    /// As the player wrote it. That of the local player is bold, unless it looks special anyway. `looks` may be none.
    template <class T>
    static void ShowPlayerName(T& text, const std::string& name, const base::Ref<FontReplacementSettings>& looks,
                               bool isPremium, bool isLocalPlayer) {
        if (looks) looks->SwapFont(text, isPremium);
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
