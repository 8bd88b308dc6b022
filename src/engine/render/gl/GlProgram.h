#pragma once

#include "engine/render/Matrix.h"
#include "engine/render/gl/GlObject.h"

#include <map>
#include <string>

namespace engine {

/// A program that runs on the graphics card, made of two sources. Their first line, with the version, is added.
class GlProgram {
public:
    /// Throws InvalidOperationException with what the compiler says.
    GlProgram(const std::string& vertexSource, const std::string& fragmentSource);
    GlProgram(const GlProgram&) = delete;
    ~GlProgram() { glDeleteProgram(m_name); }

    /// Gives back what the driver's compiler has kept for further programs.
    static void ReleaseCompiler();

    void Use() const { glUseProgram(m_name); }
    // Values of the program in use.
    void Set(const char* name, int value) const { glUniform1i(At(name), value); }
    void Set(const char* name, float value) const { glUniform1f(At(name), value); }
    void Set(const char* name, Vector3f value) const { glUniform3f(At(name), value.X, value.Y, value.Z); }
    void Set(const char* name, Vector3f value, float fourth) const {
        glUniform4f(At(name), value.X, value.Y, value.Z, fourth);
    }
    void Set(const char* name, const Matrix& value) const {
        glUniformMatrix4fv(At(name), 1, GL_FALSE, value.Columns.data());
    }
    /// Does nothing when it has no such block.
    void BindBlock(const char* name, GLuint place) const {
        const GLuint block = glGetUniformBlockIndex(m_name, name);
        if (block != GL_INVALID_INDEX) glUniformBlockBinding(m_name, block, place);
    }

private:
    GLint At(const char* name) const;
    GLuint Attach(GLenum kind, const std::string& source) const;

    const GLuint m_name = glCreateProgram();
    mutable std::map<std::string, GLint, std::less<>> m_places; // of its values, as far as they were needed
};

/// Draws over all of a picture. Its source gets the place in it as `in vec2 at`, from 0 to 1, and as `in vec3 way`
/// where a camera looks there whose `forward`, `right` and `up` are set.
class PictureProgram : public GlProgram {
public:
    explicit PictureProgram(const std::string& fragmentSource);
    /// Into the viewport, when it is in use.
    void Fill() const;

private:
    const GlVertexArray m_nothing = GlVertexArray::New();
};

}
