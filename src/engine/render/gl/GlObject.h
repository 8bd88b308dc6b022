#pragma once

#include <utility>

#include <epoxy/gl.h>

namespace engine {

/// Owns an OpenGL object. The context must outlive it.
template <class Kind> class GlObject {
public:
    GlObject() noexcept = default; // null
    static GlObject New() {
        GlObject object;
        Kind::Make(1, &object.m_name);
        return object;
    }
    GlObject(GlObject&& other) noexcept : m_name(std::exchange(other.m_name, 0)) {}
    GlObject& operator=(GlObject&& other) noexcept {
        std::swap(m_name, other.m_name);
        return *this;
    }
    ~GlObject() {
        if (m_name) Kind::Free(1, &m_name);
    }
    operator GLuint() const noexcept { return m_name; }

private:
    GLuint m_name = 0;
};

struct GlTextureFunctions {
    static void Make(GLsizei count, GLuint* names) { glGenTextures(count, names); }
    static void Free(GLsizei count, const GLuint* names) { glDeleteTextures(count, names); }
};
struct GlBufferFunctions {
    static void Make(GLsizei count, GLuint* names) { glGenBuffers(count, names); }
    static void Free(GLsizei count, const GLuint* names) { glDeleteBuffers(count, names); }
};
struct GlVertexArrayFunctions {
    static void Make(GLsizei count, GLuint* names) { glGenVertexArrays(count, names); }
    static void Free(GLsizei count, const GLuint* names) { glDeleteVertexArrays(count, names); }
};
struct GlFramebufferFunctions {
    static void Make(GLsizei count, GLuint* names) { glGenFramebuffers(count, names); }
    static void Free(GLsizei count, const GLuint* names) { glDeleteFramebuffers(count, names); }
};
struct GlRenderbufferFunctions {
    static void Make(GLsizei count, GLuint* names) { glGenRenderbuffers(count, names); }
    static void Free(GLsizei count, const GLuint* names) { glDeleteRenderbuffers(count, names); }
};
using GlTexture = GlObject<GlTextureFunctions>;
using GlBuffer = GlObject<GlBufferFunctions>;
using GlVertexArray = GlObject<GlVertexArrayFunctions>;
using GlFramebuffer = GlObject<GlFramebufferFunctions>;
using GlRenderbuffer = GlObject<GlRenderbufferFunctions>;

/// Sets the filter of the bound texture: GL_LINEAR interpolates between pixels, GL_NEAREST doesn't.
inline void SetFilter(GLint filter, GLenum target = GL_TEXTURE_2D) {
    glTexParameteri(target, GL_TEXTURE_MIN_FILTER, filter);
    glTexParameteri(target, GL_TEXTURE_MAG_FILTER, filter);
}
/// Enables interpolation for the bound texture, and clamps texture coordinates to its edges.
inline void Smooth(GLenum target = GL_TEXTURE_2D, GLint whenSmaller = GL_LINEAR) {
    SetFilter(GL_LINEAR, target);
    glTexParameteri(target, GL_TEXTURE_MIN_FILTER, whenSmaller);
    glTexParameteri(target, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(target, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
}

}
