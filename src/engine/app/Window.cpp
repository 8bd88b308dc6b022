#include "engine/app/Window.h"

#include "base/Errors.h"
#include "engine/app/DesktopBus.h"
#include "engine/render/gl/GlContext.h"

#include <SDL.h>

namespace engine {

static bool IsOffscreen() { return SDL_GetCurrentVideoDriver() == std::string_view("offscreen"); }

/// Connects SDL to the display. Returns false if there is none; SDL itself would fall back to a driver without output.
static bool FindDisplay() {
    const DesktopBus hiddenIfUnresponsive; // because SDL would wait minutes for it
    if (!std::getenv("XDG_RUNTIME_DIR"))   // there is no Wayland, and its library would print an error
        setenv("WAYLAND_DISPLAY", "/dev/null", false);
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) return false;
    if (SDL_GetHint(SDL_HINT_VIDEODRIVER) || !IsOffscreen()) return true;
    SDL_SetError("There is no display.");
    return false;
}

/// Returns true if the window fits on the display, next to panels and docks. Otherwise, reduces `size` to the available
/// space.
static bool FitToDisplay(Vector2i& size) {
    SDL_Rect available;
    if (IsOffscreen()) return true; // whatever size that driver reports
    if (SDL_GetDisplayUsableBounds(0, &available) != 0 || (size.X <= available.w && size.Y <= available.h)) return true;
    size = {available.w, available.h};
    return false;
}

Window::Window(const std::string& title, Vector2i size) {
    SDL_SetHint(SDL_HINT_APP_NAME, title.c_str()); // shown by the desktop as the program that keeps the display awake
    if (!FindDisplay()) {
        const std::string reason = SDL_GetError();
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
        throw base::InvalidOperationException("Can't open a window: " + reason);
    }
    GlContext::Prepare();
    const bool fits = FitToDisplay(size);
    m_window = SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, size.X, size.Y,
                                SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
    if (!m_window) {
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
        GlContext::ThrowMissing();
    }
    m_wasMaximized = !fits; // for the return from full screen, if the game starts in it
    // Not maximised by SDL_CreateWindow, because Weston terminates programs whose first frame is larger than the space
    // beside its panel.
    if (m_wasMaximized) SDL_MaximizeWindow(m_window);
    m_devices.emplace(m_window);
    s_current = m_window;
}

Window::~Window() {
    s_current = nullptr;
    m_devices.reset();
    SDL_DestroyWindow(m_window);
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

bool Window::IsOnDisplay() { return s_current && !IsOffscreen(); }
void Window::Raise() {
    if (!s_current) return;
    if (SDL_GetWindowFlags(s_current) & SDL_WINDOW_MINIMIZED) SDL_RestoreWindow(s_current);
    SDL_RaiseWindow(s_current);
}

void Window::Apply(const SDL_WindowEvent& event) {
    switch (event.event) {
    case SDL_WINDOWEVENT_MINIMIZED: m_state.IsMinimized = true; break;
    case SDL_WINDOWEVENT_MAXIMIZED:
    case SDL_WINDOWEVENT_RESTORED: m_state.IsMinimized = false; break;
    case SDL_WINDOWEVENT_MOVED:
        if (std::exchange(m_hasLeftFullScreen, false)) StayOnMonitor();
        m_corner = {event.data1, event.data2};
        break;
    case SDL_WINDOWEVENT_FOCUS_GAINED: m_state.HasFocus = true; break;
    case SDL_WINDOWEVENT_FOCUS_LOST: m_state.HasFocus = false; break;
    }
}

/// F11 or Alt+Enter, as in other games.
static bool IsFullScreenKey(const SDL_Event& event) {
    if (event.type != SDL_KEYDOWN || event.key.repeat) return false;
    const SDL_Keysym& key = event.key.keysym;
    return key.sym == SDLK_F11 || (key.sym == SDLK_RETURN && key.mod & KMOD_ALT);
}

void Window::ToggleFullScreen() {
    const uint32_t flags = SDL_GetWindowFlags(m_window);
    const bool isFull = flags & SDL_WINDOW_FULLSCREEN;
    if (isFull)
        SDL_GetWindowSize(m_window, &m_monitorSize.X, &m_monitorSize.Y);
    else
        m_wasMaximized = flags & SDL_WINDOW_MAXIMIZED;
    SDL_SetWindowFullscreen(m_window, isFull ? 0 : SDL_WINDOW_FULLSCREEN_DESKTOP);
    if (isFull && m_wasMaximized) SDL_MaximizeWindow(m_window); // SDL doesn't do it, and the window wouldn't fit
    m_hasLeftFullScreen = isFull;
}

static bool IsOnAnyMonitor(SDL_Point point) {
    for (int32_t display = 0; display < SDL_GetNumVideoDisplays(); ++display) {
        SDL_Rect monitor; // SDL_GetDisplayBounds would return the size before a change of the resolution
        if (SDL_GetDisplayUsableBounds(display, &monitor) == 0 && SDL_PointInRect(&point, &monitor)) return true;
    }
    return false;
}

/// The window returns to its previous position. If that is on another monitor, or partly outside because a monitor has
/// been disconnected or become smaller, the window is centred on the monitor that it filled.
void Window::StayOnMonitor() const {
    const SDL_Rect monitor{m_corner.X, m_corner.Y, m_monitorSize.X, m_monitorSize.Y};
    SDL_Rect window;
    SDL_GetWindowPosition(m_window, &window.x, &window.y);
    SDL_GetWindowSize(m_window, &window.w, &window.h);
    const SDL_Point end{window.x + window.w - 1, window.y + window.h - 1};
    if (SDL_HasIntersection(&window, &monitor) && IsOnAnyMonitor({window.x, window.y}) && IsOnAnyMonitor(end)) return;
    const int32_t width = std::min(window.w, monitor.w), height = std::min(window.h, monitor.h);
    SDL_SetWindowSize(m_window, width, height);
    SDL_SetWindowPosition(m_window, monitor.x + (monitor.w - width) / 2, monitor.y + (monitor.h - height) / 2);
}

const WindowState& Window::ReadEvents() {
    m_devices->UpdateKeyboard();
    for (SDL_Event event; SDL_PollEvent(&event);) {
        if (event.type == SDL_QUIT) m_state.IsClosed = true;
        if (event.type == SDL_WINDOWEVENT) Apply(event.window);
        IsFullScreenKey(event) ? ToggleFullScreen() : m_devices->HandleEvent(event);
    }
    return m_state;
}

}
