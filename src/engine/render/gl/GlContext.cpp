#include "engine/render/gl/GlContext.h"

#include "base/Errors.h"
#include "logging/Debug.h"

#include <SDL.h>
#include <dlfcn.h>
#include <epoxy/gl.h>

namespace engine {

/// By default, X11 errors caused by broken drivers would end the process inside SDL.
static void IgnoreX11Errors() {
    using Handler = int (*)(void*, void*);
    void* const library = dlopen("libX11.so.6", RTLD_LAZY | RTLD_NOLOAD);
    if (!library) return;
    if (const auto set = reinterpret_cast<Handler (*)(Handler)>(dlsym(library, "XSetErrorHandler")))
        set([](void*, void*) { return 0; });
    dlclose(library);
}

void GlContext::Prepare() {
    IgnoreX11Errors();
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_CORE);
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0); // the window only shows finished pictures
}

/// The program writes "Rimehold can't start." before this text.
void GlContext::ThrowMissing() {
    throw base::InvalidOperationException("It needs OpenGL 3.3: install the driver of your graphics card, or "
                                          "libgl1-mesa-dri to draw without one.");
}

static void APIENTRY Report(GLenum, GLenum type, GLuint, GLenum, GLsizei, const char* text, const void*) {
    if (type == GL_DEBUG_TYPE_ERROR) Debug::LogError(std::string("OpenGL: ") + text);
}

GlContext::GlContext(SDL_Window* window) : m_context(SDL_GL_CreateContext(window)) {
    if (!m_context) ThrowMissing();
    if (!epoxy_has_gl_extension("GL_KHR_debug")) return;
    glEnable(GL_DEBUG_OUTPUT);
    glDebugMessageCallback(&Report, nullptr);
}
GlContext::~GlContext() { SDL_GL_DeleteContext(m_context); }

}
