#pragma once

struct SDL_Window;

namespace engine {

/// OpenGL 3.3 for one window. All other objects of this folder need it.
class GlContext {
public:
    /// Throws InvalidOperationException when the machine lacks it.
    explicit GlContext(SDL_Window* window);
    GlContext(const GlContext&) = delete;
    ~GlContext();

    /// Before the window is made: what it must be able to do.
    static void Prepare();
    [[noreturn]] static void ThrowMissing();

private:
    void* const m_context;
};

}
