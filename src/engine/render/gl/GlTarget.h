#pragma once

#include "engine/assets/Picture.h"
#include "engine/render/gl/GlObject.h"

namespace engine {

/// Copies the colours, the depths, or both, from a frame to another. Sizes that differ are stretched.
void CopyPixels(GLuint from, Vector2i size, GLuint to, Vector2i newSize, GLbitfield parts);

/// Something to draw into, which can then be shown, read, or drawn itself.
class GlTarget {
public:
    explicit GlTarget(Vector2i size, bool hasDepths = true);

    Vector2i Size() const noexcept { return m_size; }
    const GlTexture& Texture() const noexcept { return m_texture; }
    const GlRenderbuffer& Depth() const noexcept { return m_depth; }
    const GlFramebuffer& Frame() const noexcept { return m_target; }
    void Use() const { glBindFramebuffer(GL_FRAMEBUFFER, m_target); }
    /// Also makes it the viewport.
    void UseWhole() const {
        Use();
        glViewport(0, 0, m_size.X, m_size.Y);
    }
    void ShowInWindow() const;
    /// Without its depths.
    void CopyTo(const GlTarget& other) const;
    Picture Read() const;

private:
    friend class DepthPicture;
    Vector2i m_size;
    GlTexture m_texture = GlTexture::New();
    GlRenderbuffer m_depth;
    GlFramebuffer m_target = GlFramebuffer::New();
};

/// How far off things are in a target, for programs to read.
class DepthPicture {
public:
    /// The target is the one in use afterwards.
    void Take(const GlTarget& from);
    const GlTexture& Texture() const noexcept { return m_texture; }

private:
    Vector2i m_size;
    GlTexture m_texture;
    GlFramebuffer m_frame = GlFramebuffer::New();
};

}
