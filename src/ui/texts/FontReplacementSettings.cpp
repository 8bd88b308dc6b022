/*
 * Finds the first set for the text's font and copies its original or replacement preset into the
 * style.
 */
#include "ui/texts/FontReplacementSettings.h"

#include "base/Describe.h"

DESCRIBE(FontPresetSettings, Material, IsBold, IsItalic, Gradient)
DESCRIBE(FontMaterialReplacementSet, Font, Original, Replacement)
DESCRIBE(FontReplacementSettings, Base<engine::Asset>, _fontSets)

bool FontReplacementSettings::Change(engine::TextStyle& style, bool useReplacement) const {
    const auto* set = _fontSets.Find([&](const auto& each) { return each.Font == style.Font; });
    // SwapFont then doesn't set the style at all.
    if (!set) return false;
    const FontPresetSettings& preset = useReplacement ? set->Replacement : set->Original;
    // The other settings are overwritten even if the preset has no material.
    if (preset.Material) style.Material = preset.Material;
    style.IsBold = preset.IsBold;
    style.IsItalic = preset.IsItalic;
    style.LowerColor = preset.Gradient;
    return true;
}
