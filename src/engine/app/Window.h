#pragma once

#include "engine/input/Devices.h"

#include <optional>
#include <string>

struct SDL_Window;
struct SDL_WindowEvent;

namespace engine {

struct WindowState {
    bool IsClosed = false; // the user wants the program to end
    bool HasFocus = true;
    bool IsMinimized = false;
};

/// The window of the game. Main thread only.
class Window {
public:
    /// Throws InvalidOperationException when there is no display, or nothing that could draw on it.
    Window(const std::string& title, Vector2i size);
    Window(const Window&) = delete;
    ~Window();

    SDL_Window* Native() const noexcept { return m_window; }
    /// Reads what the user has done meanwhile, to the window and with its devices.
    const WindowState& ReadEvents();

    // What the window of the running program does, for those who don't have it.

    /// False without one, and where it only seems to be, as in tests.
    static bool IsOnDisplay();
    /// Brings it before all others, and the keys to it. Does nothing without one.
    static void Raise();

private:
    void Apply(const SDL_WindowEvent& event);
    void ToggleFullScreen();
    void StayOnMonitor() const;

    WindowState m_state;
    bool m_hasLeftFullScreen = false; // and its place isn't known yet
    Vector2i m_corner;      // as the desktop says: for a window in full screen, SDL names a monitor that may have gone
    Vector2i m_monitorSize; // when it was last full screen
    bool m_wasMaximized = false; // before it went full screen
    SDL_Window* m_window = nullptr;
    static inline SDL_Window* s_current = nullptr;
    std::optional<Devices> m_devices;
};

}
