#include "engine/app/Window.h"

#include "base/Errors.h"

#include <SDL.h>

namespace engine {

Window::Window(const std::string& title, Vector2i size) {
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) == 0)
        m_window = SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, size.X, size.Y,
                                    SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
    if (m_window) return;
    const std::string reason = SDL_GetError();
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
    throw base::InvalidOperationException("Can't open a window: " + reason);
}

Window::~Window() {
    SDL_DestroyWindow(m_window);
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

WindowChanges Window::ReadEvents() {
    WindowChanges changes;
    for (SDL_Event event; SDL_PollEvent(&event);) {
        if (event.type == SDL_QUIT) changes.IsClosed = true;
        if (event.type == SDL_WINDOWEVENT && event.window.event == SDL_WINDOWEVENT_SIZE_CHANGED)
            changes.IsResized = true;
    }
    const uint32_t flags = SDL_GetWindowFlags(m_window);
    changes.HasFocus = flags & SDL_WINDOW_INPUT_FOCUS;
    changes.IsMinimized = flags & SDL_WINDOW_MINIMIZED;
    return changes;
}

}
