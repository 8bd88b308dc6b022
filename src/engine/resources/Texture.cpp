#include "engine/resources/Texture.h"

#include "base/Errors.h"
#include "engine/render/Drawing.h"

namespace engine {

const Picture& Texture::Picture() const {
    if (m_isTarget) m_picture = Drawing::Current().ReadTarget(*this);
    if (m_isReleased && !HasPixels()) throw base::InvalidOperationException("The pixels of the texture were released.");
    return m_picture;
}

void Texture::SetPicture(engine::Picture picture) {
    m_picture = std::move(picture);
    m_size = m_picture.Size;
    m_isTarget = false;
    m_isReleased = m_isOnCard = false;
    ++m_version;
}

void Texture::ReleasePixels() {
    m_isReleased = true;
    if (m_isOnCard) m_picture = {};
}

void Texture::OnDrawn() const {
    m_isOnCard = true;
    if (m_isReleased) m_picture = {};
}

}
