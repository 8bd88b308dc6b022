#include "engine/render/gl/GlProgram.h"

#include "base/Errors.h"

namespace engine {

template <class Get, class GetLog> static void Check(GLuint name, GLenum status, Get get, GetLog getLog) {
    GLint isSuccessful = 0;
    get(name, status, &isSuccessful);
    if (isSuccessful) return;
    std::string log(4000, '\0');
    GLsizei size = 0;
    getLog(name, GLsizei(log.size()), &size, log.data());
    log.resize(size);
    throw base::InvalidOperationException("The graphics driver has rejected a shader program: " + log);
}

static bool s_hasCompiled = false; // since the compiler was released

void GlProgram::ReleaseCompiler() {
    if (std::exchange(s_hasCompiled, false) && epoxy_has_gl_extension("GL_ARB_ES2_compatibility"))
        glReleaseShaderCompiler();
}

GlProgram::GlProgram(const std::string& vertexSource, const std::string& fragmentSource) {
    s_hasCompiled = true;
    const GLuint shaders[] = {Attach(GL_VERTEX_SHADER, vertexSource), Attach(GL_FRAGMENT_SHADER, fragmentSource)};
    glLinkProgram(m_name);
    Check(m_name, GL_LINK_STATUS, glGetProgramiv, glGetProgramInfoLog);
    for (const GLuint shader : shaders) glDetachShader(m_name, shader); // not needed after linking, and large
}

/// Cached, since the driver may finish all pending work before it answers.
GLint GlProgram::UniformLocation(const char* name) const {
    const auto cached = m_uniformLocations.find(std::string_view(name));
    if (cached != m_uniformLocations.end()) return cached->second;
    return m_uniformLocations.emplace(name, glGetUniformLocation(m_name, name)).first->second;
}

GLuint GlProgram::Attach(GLenum type, const std::string& source) const {
    const GLuint shader = glCreateShader(type);
    const char* const parts[] = {"#version 330 core\n", source.c_str()};
    glShaderSource(shader, 2, parts, nullptr);
    glCompileShader(shader);
    glAttachShader(m_name, shader);
    glDeleteShader(shader); // takes effect when it is detached
    Check(shader, GL_COMPILE_STATUS, glGetShaderiv, glGetShaderInfoLog);
    return shader;
}

// Draws a triangle that covers the whole viewport.
FullScreenProgram::FullScreenProgram(const std::string& fragmentSource)
    : GlProgram(R"(
uniform vec3 forward, right, up;
out vec2 at;
out vec3 view_direction;
void main() {
    vec2 corner = vec2((gl_VertexID & 1) * 4 - 1, (gl_VertexID & 2) * 2 - 1);
    at = corner * 0.5 + 0.5;
    view_direction = forward + right * corner.x + up * corner.y;
    gl_Position = vec4(corner, 1, 1); // behind all objects
})",
                fragmentSource) {}

void FullScreenProgram::Fill() const {
    glBindVertexArray(m_emptyLayout);
    glDrawArrays(GL_TRIANGLES, 0, 3);
}

}
