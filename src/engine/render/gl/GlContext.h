#pragma once

struct SDL_Window;

namespace engine {

/// An OpenGL 3.3 context for a window. All other classes in this folder need it.
class GlContext {
public:
    /// Throws InvalidOperationException if OpenGL 3.3 isn't available.
    explicit GlContext(SDL_Window* window);
    GlContext(const GlContext&) = delete;
    ~GlContext();

    /// Sets the attributes that the window needs. Call it before creating the window.
    static void Prepare();
    [[noreturn]] static void ThrowMissing();

private:
    void* const m_context;
};

}
