#pragma once

#include "engine/assets/Picture.h"
#include "engine/render/gl/GlObject.h"

namespace engine {

/// Copies the colours, the depths or both from one framebuffer to another. Scales them if the sizes differ.
void CopyPixels(GLuint from, Vector2i size, GLuint to, Vector2i newSize, GLbitfield parts);

/// A render target. Its picture can be shown, read, or used as a texture.
class GlTarget {
public:
    explicit GlTarget(Vector2i size, bool hasDepthBuffer = true);

    Vector2i Size() const noexcept { return m_size; }
    const GlTexture& Texture() const noexcept { return m_texture; }
    const GlRenderbuffer& Depth() const noexcept { return m_depth; }
    const GlFramebuffer& Framebuffer() const noexcept { return m_framebuffer; }
    void Use() const { glBindFramebuffer(GL_FRAMEBUFFER, m_framebuffer); }
    /// Also sets the viewport to the whole target.
    void UseFullViewport() const {
        Use();
        glViewport(0, 0, m_size.X, m_size.Y);
    }
    void ShowInWindow() const;
    /// Copies only the colours.
    void CopyTo(const GlTarget& other) const;
    Picture Read() const;

private:
    friend class DepthTexture;
    Vector2i m_size;
    GlTexture m_texture = GlTexture::New();
    GlRenderbuffer m_depth;
    GlFramebuffer m_framebuffer = GlFramebuffer::New();
};

/// A copy of a target's depth buffer, for use as a texture.
class DepthTexture {
public:
    /// Copies the depth buffer of the target and leaves the target bound.
    void CopyFrom(const GlTarget& from);
    const GlTexture& Texture() const noexcept { return m_texture; }

private:
    Vector2i m_size;
    GlTexture m_texture;
    GlFramebuffer m_framebuffer = GlFramebuffer::New();
};

}
