/*
 * Loads a texture's pixels when they are asked for, and drops them again if a reader can bring
 * them back.
 */
#include "engine/assets/Texture.h"

#include "core/utils/CallIfRegistered.h"

namespace engine {

const Picture& Texture::Picture() const {
    if (m_isTarget) m_picture = CallIfRegistered(&ITargetReader::ReadTarget, *this);
    // Takes only the pixels, since ReleasePixels keeps the size and metadata.
    if (m_picture.Pixels.empty() && m_reload) m_picture.Pixels = m_reload().Pixels;
    return m_picture;
}

void Texture::SetPicture(engine::Picture picture) {
    m_picture = std::move(picture);
    m_size = m_picture.Size;
    m_isTarget = false;
    // The old reader would bring back the previous picture after ReleasePixels.
    m_reload = nullptr;
    ++m_version;
}

void Texture::ReleasePixels() const {
    if (m_reload) m_picture.Pixels = std::vector<Picture::Pixel>(); // `= {}` would keep the memory allocated
}

}
