/*
 * Describes the fields of assets and sprites by name, and returns the text of a text asset without
 * its byte order mark.
 */
#include "base/Describe.h"
#include "base/Text.h"
#include "engine/resources/Sprite.h"
#include "engine/resources/TextAsset.h"

namespace engine {

DESCRIBE(Asset, Base<Object>)
DESCRIBE(Sprite, Base<Asset>, Texture, Corner, Size, Pivot, PixelsPerUnit)

Sprite::Sprite(base::Ref<engine::Texture> texture, Vector2f pivot)
    : Texture(std::move(texture)), Size(Texture->Size()), Pivot(pivot) {}

std::string_view TextAsset::Text() const noexcept {
    const std::string_view text = base::AsText(m_content);
    constexpr std::string_view ByteOrderMark = "\xEF\xBB\xBF";
    // The mark takes three bytes, so a file of five bytes that starts with it yields two.
    return text.starts_with(ByteOrderMark) ? text.substr(ByteOrderMark.size()) : text;
}

}
