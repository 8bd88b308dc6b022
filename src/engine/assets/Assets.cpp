/*
 * Describes the fields of assets and sprites, fills in a sprite from its texture's metadata, and
 * gives text assets a view without the byte order mark.
 */
#include "base/Describe.h"
#include "base/Text.h"
#include "engine/assets/Sprite.h"
#include "engine/assets/TextAsset.h"

namespace engine {

DESCRIBE(Asset, Base<Object>)
DESCRIBE(Sprite, Base<Asset>, Texture, Corner, Size, Pivot, PixelsPerUnit, LowerBorder, UpperBorder)

const base::Ref<Sprite>& Sprite::White() {
    constexpr int32_t Side = 4;
    // Never deleted, so the reference stays valid while other static objects are destroyed at
    // exit.
    static const auto& sprite = *new base::Ref(base::Make<Sprite>(base::Make<engine::Texture>(
        Picture{{Side, Side}, std::vector<Picture::Pixel>(Side * Side, {255, 255, 255, 255}), {}})));
    return sprite;
}

// Needs a texture, not null. Size reads the member, which is declared first, because the parameter
// has already been moved from.
Sprite::Sprite(base::Ref<engine::Texture> texture, Vector2f pivot)
    : Texture(std::move(texture)), Size(Texture->Size()), Pivot(pivot) {
    const auto& metadata = Texture->Metadata();
    const auto readNumbers = [&](const char* name) {
        const auto found = metadata.find(name);
        return base::Split(found == metadata.end() ? std::string_view() : found->second, " ");
    };
    if (const auto scale = readNumbers("PixelsPerUnit"); scale.size() == 1)
        PixelsPerUnit = base::TryParse<float>(scale[0]).value_or(PixelsPerUnit);
    // In the order left, lower, right, upper: "4 6 5 8" gives LowerBorder (4, 6) and UpperBorder
    // (5, 8). With any other count the borders keep their defaults, and a part that can't be
    // parsed becomes 0.
    if (const auto border = readNumbers("Border"); border.size() == 4) {
        const auto side = [&](int index) { return base::TryParse<int32_t>(border[index]).value_or(0); };
        LowerBorder = {side(0), side(1)};
        UpperBorder = {side(2), side(3)};
    }
}

std::string_view TextAsset::Text() const noexcept {
    const std::string_view text = base::AsText(m_content);
    constexpr std::string_view ByteOrderMark = "\xEF\xBB\xBF";
    return text.starts_with(ByteOrderMark) ? text.substr(ByteOrderMark.size()) : text;
}

}
