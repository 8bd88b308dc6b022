#include "client/presentation/utils/PictureUtils.h"

#include "base/Errors.h"
#include "client/presentation/utils/ShaderUtils.h"
#include "engine/ui/Label.h"

using engine::Material;

TextureUtils::Texture TextureUtils::GetTexture(const engine::Texture& texture, const engine::Texture& textureMask) {
    engine::Picture picture = texture.Picture();
    const engine::Picture& mask = textureMask.Picture();
    if (mask.Size.X < picture.Size.X || mask.Size.Y < picture.Size.Y)
        throw base::ArgumentException("The mask is smaller than the picture.", "textureMask");
    for (int32_t y = 0; y < picture.Size.Y; y++)
        for (int32_t x = 0; x < picture.Size.X; x++)
            picture.Pixels[size_t(y) * picture.Size.X + x].Opacity = mask.Pixels[size_t(y) * mask.Size.X + x].Opacity;
    return base::Make<engine::Texture>(std::move(picture));
}

// ---- Materials of images

base::Ref<Material> ImageUtils::MaterialOf(const engine::Widget& widget) {
    static const auto& picture = *new base::Ref(base::Make<Material>("Sprites/Default"));
    static const auto& text = *new base::Ref(base::Make<Material>("ZR/Text/Default"));
    if (widget.Material) return widget.Material;
    return dynamic_cast<const engine::Label*>(&widget) ? text : picture;
}

base::Ref<Material> ImageUtils::CopyOf(const Material& material) {
    auto copy = base::Make<Material>(material.Shader());
    copy->Values = material.Values;
    return copy;
}

void ImageUtils::EnabledDesaturation(engine::Image& image, bool enabled) {
    if (!image.Material) image.Material = CopyOf(*MaterialOf(image));
    image.Material->SetNumber(ShaderUtils::DesaturationID, enabled ? 1 : 0);
}

void ImageUtils::SetOutline(engine::Image& image, engine::Color color) {
    struct Outline {
        base::Ref<Material> Base, WithOutline;
        engine::Color Color;
    };
    static auto& outlines = *new BXList<Outline>();

    base::Ref<Material> material = MaterialOf(image);
    for (const Outline& outline : outlines)
        if (outline.WithOutline == material) material = outline.Base;
    const auto existing = std::ranges::find_if(
        outlines, [&](const Outline& outline) { return outline.Base == material && outline.Color == color; });
    if (existing != outlines.end()) {
        image.Material = existing->WithOutline;
        return;
    }
    const auto outlined = CopyOf(*material);
    outlined->SetColor(ShaderUtils::OutlineColorID, color);
    outlines.Add({material, outlined, color});
    image.Material = outlined;
}
