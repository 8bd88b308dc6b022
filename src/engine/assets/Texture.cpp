#include "engine/assets/Texture.h"

#include "core/utils/Ask.h"

namespace engine {

const Picture& Texture::Picture() const {
    if (m_isTarget) m_picture = Ask(&ITargetReader::ReadTarget, *this);
    if (m_picture.Pixels.empty() && m_read) m_picture.Pixels = m_read().Pixels;
    return m_picture;
}

void Texture::SetPicture(engine::Picture picture) {
    m_picture = std::move(picture);
    m_size = m_picture.Size;
    m_isTarget = false;
    m_read = nullptr;
    ++m_version;
}

void Texture::ReleasePixels() const {
    if (m_read) m_picture.Pixels = std::vector<Picture::Pixel>(); // `= {}` would keep the memory allocated
}

}
