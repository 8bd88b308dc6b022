/*
 * Turns a material and its overrides into the colour settings of 2D content, and a placed
 * rectangle into a world-space box. Overrides are merged into the material's values before
 * anything touches the tint.
 */
#include "engine/render/FlatLook.h"

namespace engine {

static Tint Apply(const PropertyBlock& values, Tint tint) {
    static const PropertyBlock::Key color("_Color"), tintColor("_TintColor"), alpha("_Alpha"),
        desaturation("_Desaturation"), cutoff("_Cutoff");
    for (const PropertyBlock::Entry& entry : values.Entries()) {
        const float* number = std::get_if<float>(&entry.Value);
        const Color* factor = std::get_if<Color>(&entry.Value);
        if (factor && (entry.Key == color || entry.Key == tintColor)) tint.Color = tint.Color * *factor;
        if (number && entry.Key == alpha) tint.Color.Opacity *= *number;
        if (number && entry.Key == desaturation) tint.Grey = *number;
        if (number && entry.Key == cutoff) tint.AlphaCutoff = *number;
    }
    return tint;
}

Tint TintOf(Color color, const Material* material, const PropertyBlock& block) {
    const Tint tint{.Color = color};
    if (!material) return block.IsEmpty() ? tint : Apply(block, tint);
    if (block.IsEmpty()) return Apply(material->Values, tint);
    // Merging in a copy lets an override replace the material's value and leaves the shared
    // material unchanged. Applying both in turn would multiply their colours: 0.5 and 0.5 would
    // give 0.25.
    PropertyBlock values = material->Values;
    for (const PropertyBlock::Entry& entry : block.Entries()) values.Set(entry.Key, entry.Value);
    return Apply(values, tint);
}

Bounds BoxOf(const Affine& toWorld, const Rect& rectangle) {
    const Vector2f middle = rectangle.PointAt(0.5f, 0.5f), size = rectangle.Size();
    // Half the extent along one world axis. A 4 by 2 rectangle turned by 45 degrees reaches (0.707
    // * 4 + 0.707 * 2) / 2 = 2.12 along x.
    const auto reach = [&](float x, float y) { return (std::abs(x) * size.X + std::abs(y) * size.Y) / 2; };
    return {toWorld.Point({middle.X, middle.Y, 0}),
            {reach(toWorld.X.X, toWorld.Y.X), reach(toWorld.X.Y, toWorld.Y.Y), reach(toWorld.X.Z, toWorld.Y.Z)}};
}

}
