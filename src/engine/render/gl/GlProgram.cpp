#include "engine/render/gl/GlProgram.h"

#include "base/Errors.h"

namespace engine {

template <class Get, class GetLog> static void Check(GLuint name, GLenum what, Get get, GetLog getLog) {
    GLint isRight = 0;
    get(name, what, &isRight);
    if (isRight) return;
    std::string log(4000, '\0');
    GLsizei size = 0;
    getLog(name, GLsizei(log.size()), &size, log.data());
    log.resize(size);
    throw base::InvalidOperationException("The graphics card refuses a program: " + log);
}

GlProgram::GlProgram(const char* vertexSource, const char* fragmentSource, const char* choices) {
    Attach(GL_VERTEX_SHADER, choices, vertexSource);
    Attach(GL_FRAGMENT_SHADER, choices, fragmentSource);
    glLinkProgram(m_name);
    Check(m_name, GL_LINK_STATUS, glGetProgramiv, glGetProgramInfoLog);
}

void GlProgram::Attach(GLenum kind, const char* choices, const char* source) const {
    const GLuint shader = glCreateShader(kind);
    const char* const parts[] = {"#version 330 core\n", choices, source};
    glShaderSource(shader, 3, parts, nullptr);
    glCompileShader(shader);
    glAttachShader(m_name, shader);
    glDeleteShader(shader); // goes with the program
    Check(shader, GL_COMPILE_STATUS, glGetShaderiv, glGetShaderInfoLog);
}

}
