/*
 * Fetches pixels on demand: a render target is read back at each call of Picture, and released
 * pixels are restored through m_read.
 */
#include "engine/resources/Texture.h"

#include "engine/render/Drawing.h"

namespace engine {

const Picture& Texture::Picture() const {
    if (m_isTarget) m_picture = Drawing::Current().ReadTarget(*this);
    if (m_picture.Pixels.empty() && m_read) m_picture.Pixels = m_read().Pixels;
    return m_picture;
}

void Texture::SetPicture(engine::Picture picture) {
    m_picture = std::move(picture);
    m_size = m_picture.Size;
    m_isTarget = false;
    // The old reader would bring back the previous picture's pixels.
    m_read = nullptr;
    ++m_version;
}

void Texture::ReleasePixels(std::function<engine::Picture()> read) { m_read = std::move(read); }

void Texture::OnDrawn() const {
    // Pixels without a reader stay, because they couldn't be restored.
    if (m_read) m_picture.Pixels = std::vector<Picture::Pixel>(); // `= {}` would keep the memory
}

}
