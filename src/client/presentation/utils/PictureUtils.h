#pragma once

#include "base/Bytes.h"
#include "engine/assets/Sprite.h"
#include "engine/ui/Image.h"

/// Pictures that are made while the game runs.
struct TextureUtils {
    using Texture = base::Ref<engine::Texture>;

    /// The whole texture.
    static base::Ref<engine::Sprite> GetSprite(Texture texture, Vector2f pivot = {0.5f, 0.5f}) {
        return base::Make<engine::Sprite>(std::move(texture), pivot);
    }
    /// Reads a PNG or JPEG file. Throws FormatException for anything else.
    static Texture GetTexture(base::ByteView bytes) {
        return base::Make<engine::Texture>(engine::Picture::FromFile(bytes));
    }
    /// The colours of one and the opacity of the other. Throws ArgumentException when the mask is smaller.
    static Texture GetTexture(const engine::Texture& texture, const engine::Texture& textureMask);
    static Texture GetTexture(base::ByteView bytes, base::ByteView maskBytes) {
        return GetTexture(*GetTexture(bytes), *GetTexture(maskBytes));
    }
};

struct ImageUtils {
    /// A new one with the same shader and values.
    static base::Ref<engine::Material> CopyOf(const engine::Material& material);
    /// The material of a widget. Where it looks as usual, it gets one that looks so.
    static base::Ref<engine::Material> MaterialOf(const engine::Widget& widget);
    /// Changes the image's material, and so all images that share it.
    static void EnabledDesaturation(engine::Image& image, bool enabled);
    /// Images that had the same material share the new one too.
    static void SetOutline(engine::Image& image, engine::Color color);
};
