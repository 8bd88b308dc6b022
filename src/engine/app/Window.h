#pragma once

#include "core/math/SmallVectors.h"

#include <memory>
#include <string>

struct SDL_Window;

namespace engine {

/// What the user did to the window since it was last asked.
struct WindowChanges {
    bool IsClosed = false;
    bool IsResized = false;
    bool HasFocus = false;
    bool IsMinimized = false;
};

/// The window of the game. Main thread only.
class Window {
public:
    /// Throws InvalidOperationException when there is no display.
    Window(const std::string& title, Vector2i size);
    Window(const Window&) = delete;
    ~Window();

    SDL_Window* Native() const noexcept { return m_window; }
    WindowChanges ReadEvents();

private:
    SDL_Window* m_window = nullptr;
};

}
