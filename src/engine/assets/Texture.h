#pragma once

#include "engine/assets/Asset.h"
#include "engine/assets/Picture.h"

#include <functional>

namespace engine {

class Texture;

/// Fetches what a camera has drawn into a texture. Whoever draws registers himself.
struct ITargetReader {
    virtual ~ITargetReader() = default;
    virtual engine::Picture ReadTarget(const Texture& target) const = 0;
};

/// Something flat that can be drawn: a picture, or what a camera sees.
class Texture final : public Asset {
public:
    explicit Texture(engine::Picture picture) noexcept : m_picture(std::move(picture)), m_size(m_picture.Size) {}
    /// An empty one, into which a camera draws: see Camera::Target.
    explicit Texture(Vector2i size) : m_size(size), m_isTarget(true) {}

    Vector2i Size() const noexcept { return m_size; }
    bool IsTarget() const noexcept { return m_isTarget; }

    /// What it shows. That of a camera is fetched from the graphics card, and what was released is read again: either
    /// takes a moment. Empty for a camera without a card.
    const engine::Picture& Picture() const;
    void SetPicture(engine::Picture picture);
    /// Notes of the picture, which stay when its pixels go.
    const std::map<std::string, std::string>& Notes() const noexcept { return m_picture.Notes; }
    /// Brings the pixels to who needs them after ReleasePixels.
    void SetReader(std::function<engine::Picture()> read) { m_read = std::move(read); }
    /// Gives their memory back, if they can be read again: the graphics card has them, or nobody looks.
    void ReleasePixels() const;
    bool HasPixels() const noexcept { return !m_picture.Pixels.empty() || m_read; }
    /// The size of its pixels, wherever they are.
    size_t MemorySize() const override { return size_t(m_size.X) * m_size.Y * sizeof(Picture::Pixel); }

    // ---- For the renderer

    /// Grows with each new picture.
    uint32_t Version() const noexcept { return m_version; }
    /// Where the renderer keeps it among its flat pictures.
    mutable int32_t Slot = -1;

private:
    mutable engine::Picture m_picture;
    Vector2i m_size;
    uint32_t m_version = 0;
    bool m_isTarget = false;
    std::function<engine::Picture()> m_read; // none: the pixels stay
};

}
