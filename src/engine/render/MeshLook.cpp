#include "engine/render/MeshLook.h"

#include <cmath>

namespace engine {

/// Designers choose colours in sRGB; lighting is computed in linear space.
static Color Linear(Color color) {
    const auto part = [](float value) { return std::pow(std::max(value, 0.0f), 2.2f); };
    return {part(color.Red), part(color.Green), part(color.Blue), color.Opacity};
}

MeshLook LookOf(const Material* material, const PropertyBlock& block) {
    static const PropertyBlock::Key color("_Color"), tint("_TintColor"), alpha("_Alpha"), team("_TeamColor"),
        emission("_EmissionColor"), rim("_RimColor"), rimPower("_RimPow"), brightness("_Brightness"),
        grey("_Desaturation"), dissolved("_DissolveValue"), outline("_Outline"), outlineColor("_OutlineColor");
    MeshLook look;
    const auto apply = [&](const PropertyBlock& values) {
        for (const auto& [key, value] : values.Entries()) {
            if (const Color* shade = std::get_if<Color>(&value)) {
                if (key == color || key == tint) look.Tint = Linear(*shade);
                if (key == team) look.Team = Linear(*shade);
                if (key == emission) look.Emission = Linear(*shade);
                if (key == rim) look.Rim = Linear(*shade);
                if (key == outlineColor) look.OutlineColor = *shade; // not lit
            } else if (const float* number = std::get_if<float>(&value)) {
                if (key == alpha) look.Tint.Opacity = *number;
                if (key == rimPower) look.RimPower = *number;
                if (key == brightness) look.Brightness = *number;
                if (key == grey) look.Grey = *number;
                if (key == dissolved) look.Dissolved = *number;
                if (key == outline) look.Outline = *number;
            }
        }
    };
    if (material) apply(material->Values);
    apply(block);
    return look;
}

}
