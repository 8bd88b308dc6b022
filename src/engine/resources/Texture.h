/*
 * Holds the pixels in main memory and derives the size and memory use from them at each call, so
 * both follow SetPicture at once. With 4 bytes per pixel, 256 x 256 pixels count as 262144 bytes.
 */
#pragma once

#include "engine/resources/Asset.h"
#include "engine/resources/Picture.h"

namespace engine {

/// A picture that can be drawn.
class Texture final : public Asset {
public:
    explicit Texture(engine::Picture picture) noexcept : m_picture(std::move(picture)) {}

    const engine::Picture& Picture() const noexcept { return m_picture; }
    Vector2i Size() const noexcept { return m_picture.Size; }
    void SetPicture(engine::Picture picture) { m_picture = std::move(picture); }
    size_t MemorySize() const override { return m_picture.Pixels.size() * sizeof m_picture.Pixels[0]; }

private:
    engine::Picture m_picture;
};

}
