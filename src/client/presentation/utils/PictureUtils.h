#pragma once

#include "base/Bytes.h"
#include "engine/assets/Sprite.h"
#include "engine/ui/Image.h"

/// Creates textures at run time.
struct TextureUtils {
    using Texture = base::Ref<engine::Texture>;

    /// A sprite of the whole texture.
    static base::Ref<engine::Sprite> GetSprite(Texture texture, Vector2f pivot = {0.5f, 0.5f}) {
        return base::Make<engine::Sprite>(std::move(texture), pivot);
    }
    /// Reads a PNG or JPEG file. Throws FormatException for anything else.
    static Texture GetTexture(base::ByteView bytes) {
        return base::Make<engine::Texture>(engine::Picture::FromFile(bytes));
    }
    /// Combines the colours of one texture with the opacity of the other. Throws ArgumentException if the mask is
    /// smaller.
    static Texture GetTexture(const engine::Texture& texture, const engine::Texture& textureMask);
    static Texture GetTexture(base::ByteView bytes, base::ByteView maskBytes) {
        return GetTexture(*GetTexture(bytes), *GetTexture(maskBytes));
    }
};

struct ImageUtils {
    /// Creates a material with the same shader and values.
    static base::Ref<engine::Material> CopyOf(const engine::Material& material);
    /// Returns the widget's material. If it has none, returns a shared one that looks the same.
    static base::Ref<engine::Material> MaterialOf(const engine::Widget& widget);
    /// Changes the image's material, and so all images that share it.
    static void EnabledDesaturation(engine::Image& image, bool enabled);
    /// Replaces the material with an outlined copy. Later calls for the same material and colour reuse this copy.
    static void SetOutline(engine::Image& image, engine::Color color);
};
