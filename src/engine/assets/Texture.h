#pragma once

#include "engine/assets/Asset.h"
#include "engine/assets/Picture.h"

#include <functional>

namespace engine {

class Texture;

/// Reads back what a camera has drawn into a texture. Implemented and registered by the renderer.
struct ITargetReader {
    virtual ~ITargetReader() = default;
    virtual engine::Picture ReadTarget(const Texture& target) const = 0;
};

/// A texture: a picture, or the output of a camera.
class Texture final : public Asset {
public:
    explicit Texture(engine::Picture picture) noexcept : m_picture(std::move(picture)), m_size(m_picture.Size) {}
    /// Creates an empty render target: see Camera::Target.
    explicit Texture(Vector2i size) : m_size(size), m_isTarget(true) {}

    Vector2i Size() const noexcept { return m_size; }
    bool IsTarget() const noexcept { return m_isTarget; }

    /// The pixels. For a render target they are read back from the graphics card, and after ReleasePixels they are
    /// loaded again; both are slow. Empty for a render target if there is no graphics card.
    const engine::Picture& Picture() const;
    void SetPicture(engine::Picture picture);
    /// The picture's metadata, which is kept when its pixels are released.
    const std::map<std::string, std::string>& Metadata() const noexcept { return m_picture.Metadata; }
    /// Sets the function that reloads the pixels after ReleasePixels.
    void SetReader(std::function<engine::Picture()> read) { m_reload = std::move(read); }
    /// Frees the memory of the pixels if they can be reloaded. Called once they are on the graphics card, or if they
    /// aren't needed.
    void ReleasePixels() const;
    bool HasPixels() const noexcept { return !m_picture.Pixels.empty() || m_reload; }
    /// The size of its pixels, wherever they are stored.
    size_t MemorySize() const override { return size_t(m_size.X) * m_size.Y * sizeof(Picture::Pixel); }

    // ---- For the renderer

    /// Incremented when the picture changes.
    uint32_t Version() const noexcept { return m_version; }
    /// Its entry in the SpriteAtlas.
    mutable int32_t Slot = -1;

private:
    mutable engine::Picture m_picture;
    Vector2i m_size;
    uint32_t m_version = 0;
    bool m_isTarget = false;
    std::function<engine::Picture()> m_reload; // empty: the pixels stay in memory
};

}
