#include "engine/render/gl/GlTarget.h"

namespace engine {

GlTarget::GlTarget(Vector2i size, bool hasDepthBuffer) : m_size(size) {
    glBindTexture(GL_TEXTURE_2D, m_texture);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, size.X, size.Y, 0, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
    Smooth(); // interpolates between the pixels of the texture
    Use();
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, m_texture, 0);
    if (hasDepthBuffer) {
        m_depth = GlRenderbuffer::New();
        glBindRenderbuffer(GL_RENDERBUFFER, m_depth);
        glRenderbufferStorage(GL_RENDERBUFFER, GL_DEPTH24_STENCIL8, size.X, size.Y);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_RENDERBUFFER, m_depth);
    }
    glClearColor(0, 0, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
}

void CopyPixels(GLuint from, Vector2i size, GLuint to, Vector2i newSize, GLbitfield parts) {
    glBindFramebuffer(GL_READ_FRAMEBUFFER, from);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, to);
    for (const GLbitfield part : {GL_COLOR_BUFFER_BIT, GL_DEPTH_BUFFER_BIT})
        if (parts & part) glBlitFramebuffer(0, 0, size.X, size.Y, 0, 0, newSize.X, newSize.Y, part, GL_NEAREST);
}
void GlTarget::ShowInWindow() const { CopyPixels(m_framebuffer, m_size, 0, m_size, GL_COLOR_BUFFER_BIT); }
void GlTarget::CopyTo(const GlTarget& other) const {
    CopyPixels(m_framebuffer, m_size, other.m_framebuffer, m_size, GL_COLOR_BUFFER_BIT);
}

void DepthTexture::CopyFrom(const GlTarget& from) {
    if (std::exchange(m_size, from.m_size) != from.m_size) {
        m_texture = GlTexture::New();
        glBindTexture(GL_TEXTURE_2D, m_texture);
        glTexImage2D(GL_TEXTURE_2D, 0, GL_DEPTH24_STENCIL8, m_size.X, m_size.Y, 0, GL_DEPTH_STENCIL,
                     GL_UNSIGNED_INT_24_8, nullptr);
        SetFilter(GL_NEAREST);
        glBindFramebuffer(GL_FRAMEBUFFER, m_framebuffer);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, m_texture, 0);
        glDrawBuffer(GL_NONE);
        glReadBuffer(GL_NONE);
    }
    CopyPixels(from.m_framebuffer, m_size, m_framebuffer, m_size, GL_DEPTH_BUFFER_BIT);
    from.Use();
}

Picture GlTarget::Read() const {
    Picture picture{m_size, std::vector<Picture::Pixel>(size_t(m_size.X) * m_size.Y), {}};
    glBindFramebuffer(GL_READ_FRAMEBUFFER, m_framebuffer);
    glReadPixels(0, 0, m_size.X, m_size.Y, GL_RGBA, GL_UNSIGNED_BYTE, picture.Pixels.data());
    return picture;
}

}
