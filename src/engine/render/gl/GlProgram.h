#pragma once

#include "engine/render/Matrix.h"
#include "engine/render/gl/GlObject.h"

#include <map>
#include <string>

namespace engine {

/// A shader program, made of two sources. The line with the version is added to both.
class GlProgram {
public:
    /// Throws InvalidOperationException with the compiler's message.
    GlProgram(const std::string& vertexSource, const std::string& fragmentSource);
    GlProgram(const GlProgram&) = delete;
    ~GlProgram() { glDeleteProgram(m_name); }

    /// Frees the memory that the driver's compiler keeps for further programs.
    static void ReleaseCompiler();

    void Use() const { glUseProgram(m_name); }
    // Set a uniform. The program must be in use.
    void Set(const char* name, int value) const { glUniform1i(UniformLocation(name), value); }
    void Set(const char* name, float value) const { glUniform1f(UniformLocation(name), value); }
    void Set(const char* name, Vector3f value) const { glUniform3f(UniformLocation(name), value.X, value.Y, value.Z); }
    void Set(const char* name, Vector3f value, float fourth) const {
        glUniform4f(UniformLocation(name), value.X, value.Y, value.Z, fourth);
    }
    void Set(const char* name, const Matrix& value) const {
        glUniformMatrix4fv(UniformLocation(name), 1, GL_FALSE, value.Columns.data());
    }
    /// Does nothing if the program has no such block.
    void BindBlock(const char* name, GLuint binding) const {
        const GLuint block = glGetUniformBlockIndex(m_name, name);
        if (block != GL_INVALID_INDEX) glUniformBlockBinding(m_name, block, binding);
    }

private:
    GLint UniformLocation(const char* name) const;
    GLuint Attach(GLenum type, const std::string& source) const;

    const GLuint m_name = glCreateProgram();
    mutable std::map<std::string, GLint, std::less<>> m_uniformLocations; // a cache
};

/// A program that draws over a whole picture. Its fragment shader gets the position in the picture as `in vec2 at`,
/// from 0 to 1. If the uniforms `forward`, `right` and `up` are set, it also gets the view direction there as
/// `in vec3 view_direction`.
class FullScreenProgram : public GlProgram {
public:
    explicit FullScreenProgram(const std::string& fragmentSource);
    /// Fills the viewport. The program must be in use.
    void Fill() const;

private:
    const GlVertexArray m_emptyLayout = GlVertexArray::New();
};

}
