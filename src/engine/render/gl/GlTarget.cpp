#include "engine/render/gl/GlTarget.h"

namespace engine {

GlTarget::GlTarget(Vector2i size) : m_size(size) {
    glBindTexture(GL_TEXTURE_2D, m_texture);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, size.X, size.Y, 0, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
    for (const GLenum filter : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
        glTexParameteri(GL_TEXTURE_2D, filter, GL_LINEAR);
    for (const GLenum wrap : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T})
        glTexParameteri(GL_TEXTURE_2D, wrap, GL_CLAMP_TO_EDGE);
    glBindRenderbuffer(GL_RENDERBUFFER, m_depth);
    glRenderbufferStorage(GL_RENDERBUFFER, GL_DEPTH24_STENCIL8, size.X, size.Y);
    Use();
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, m_texture, 0);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_RENDERBUFFER, m_depth);
    glClearColor(0, 0, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
}

static void Copy(GLuint from, GLuint to, Vector2i size) {
    glBindFramebuffer(GL_READ_FRAMEBUFFER, from);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, to);
    glBlitFramebuffer(0, 0, size.X, size.Y, 0, 0, size.X, size.Y, GL_COLOR_BUFFER_BIT, GL_NEAREST);
}
void GlTarget::ShowInWindow() const { Copy(m_target, 0, m_size); }
void GlTarget::CopyTo(const GlTarget& other) const { Copy(m_target, other.m_target, m_size); }

void DepthPicture::Take(const GlTarget& from) {
    if (std::exchange(m_size, from.m_size) != from.m_size) {
        m_texture = GlTexture::New();
        glBindTexture(GL_TEXTURE_2D, m_texture);
        glTexImage2D(GL_TEXTURE_2D, 0, GL_DEPTH24_STENCIL8, m_size.X, m_size.Y, 0, GL_DEPTH_STENCIL,
                     GL_UNSIGNED_INT_24_8, nullptr);
        for (const GLenum filter : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
            glTexParameteri(GL_TEXTURE_2D, filter, GL_NEAREST);
        glBindFramebuffer(GL_FRAMEBUFFER, m_frame);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, m_texture, 0);
        glDrawBuffer(GL_NONE);
    }
    glBindFramebuffer(GL_READ_FRAMEBUFFER, from.m_target);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, m_frame);
    glBlitFramebuffer(0, 0, m_size.X, m_size.Y, 0, 0, m_size.X, m_size.Y, GL_DEPTH_BUFFER_BIT, GL_NEAREST);
    from.Use();
}

Picture GlTarget::Read() const {
    Picture picture{m_size, std::vector<Picture::Pixel>(size_t(m_size.X) * m_size.Y), {}};
    glBindFramebuffer(GL_READ_FRAMEBUFFER, m_target);
    glReadPixels(0, 0, m_size.X, m_size.Y, GL_RGBA, GL_UNSIGNED_BYTE, picture.Pixels.data());
    return picture;
}

}
