#pragma once

#include "engine/input/Devices.h"

#include <optional>
#include <string>

struct SDL_Window;
struct SDL_WindowEvent;

namespace engine {

struct WindowState {
    bool IsClosed = false; // the user closed the window
    bool HasFocus = true;
    bool IsMinimized = false;
};

/// The game's window. Main thread only.
class Window {
public:
    /// Throws InvalidOperationException if there is no display or no way to draw on it.
    Window(const std::string& title, Vector2i size);
    Window(const Window&) = delete;
    ~Window();

    SDL_Window* Native() const noexcept { return m_window; }
    /// Processes the events of the window and its input devices.
    const WindowState& ReadEvents();

    // For code without access to the window of the running program:

    /// False if there is no window, or if it isn't really displayed, as in tests.
    static bool IsOnDisplay();
    /// Brings the window to the front and gives it the focus. Does nothing without a window.
    static void Raise();

private:
    void Apply(const SDL_WindowEvent& event);
    void ToggleFullScreen();
    void StayOnMonitor() const;

    WindowState m_state;
    bool m_hasLeftFullScreen = false; // only until the desktop reports the new position
    /// The window's last position that the desktop has reported. In full screen, that is the corner of its monitor; SDL
    /// itself may return the corner of a disconnected monitor.
    Vector2i m_corner;
    Vector2i m_monitorSize;      // of the monitor that the window last filled
    bool m_wasMaximized = false; // before it went to full screen
    SDL_Window* m_window = nullptr;
    static inline SDL_Window* s_current = nullptr;
    std::optional<Devices> m_devices;
};

}
