#include "engine/device/Screen.h"

#include <SDL.h>

namespace engine {

Screen::Screen(Vector2i size, SDL_Window* window) : m_window(window), m_firstSize(size), m_size(size) { Update(); }

/// SDL uses points for window sizes; on a high-DPI display, a point is several pixels.
static Vector2i ToPoints(SDL_Window* window, Vector2i pixels) {
    Vector2i currentPoints, currentPixels;
    SDL_GetWindowSize(window, &currentPoints.X, &currentPoints.Y);
    SDL_GetWindowSizeInPixels(window, &currentPixels.X, &currentPixels.Y);
    const float scale = currentPixels.X > 0 ? float(currentPoints.X) / float(currentPixels.X) : 1;
    return {int32_t(std::lround(pixels.X * scale)), int32_t(std::lround(pixels.Y * scale))};
}

void Screen::SetSize(Vector2i size, bool isFullScreen) {
    m_isFullScreen = isFullScreen;
    if (!m_window) return UpdateSize(size);
    SDL_SetWindowFullscreen(m_window, isFullScreen ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0);
    if (!isFullScreen) {
        const Vector2i points = ToPoints(m_window, size);
        SDL_SetWindowSize(m_window, points.X, points.Y);
    }
    Update();
}

void Screen::Update() {
    if (!m_window) return;
    Vector2i size;
    SDL_GetWindowSizeInPixels(m_window, &size.X, &size.Y);
    m_isFullScreen = SDL_GetWindowFlags(m_window) & SDL_WINDOW_FULLSCREEN; // players can change it too
    UpdateSize(size);
}

void Screen::UpdateSize(Vector2i size) {
    if (std::exchange(m_size, size) != size) EventSizeChanged.SafeInvoke(size);
}

void Screen::SetTitle(std::string title) {
    m_title = std::move(title);
    if (m_window) SDL_SetWindowTitle(m_window, m_title.c_str());
}

Vector2i Screen::NativeSize() const {
    SDL_DisplayMode mode;
    const bool isKnown = m_window && SDL_GetDesktopDisplayMode(SDL_GetWindowDisplayIndex(m_window), &mode) == 0;
    return isKnown ? Vector2i{mode.w, mode.h} : m_firstSize;
}

BXList<Vector2i> Screen::Resolutions() const {
    const int display = m_window ? SDL_GetWindowDisplayIndex(m_window) : -1;
    BXList<Vector2i> sizes;
    SDL_DisplayMode mode;
    for (int i = m_window ? SDL_GetNumDisplayModes(display) - 1 : -1; i >= 0; --i) // the list starts with the largest
        if (SDL_GetDisplayMode(display, i, &mode) == 0 && !sizes.Contains({mode.w, mode.h}))
            sizes.Add({mode.w, mode.h});
    if (sizes.empty()) sizes.Add(m_firstSize);
    return sizes;
}

float Screen::DotsPerInch() const {
    float diagonal = 0;
    if (m_window) SDL_GetDisplayDPI(SDL_GetWindowDisplayIndex(m_window), &diagonal, nullptr, nullptr);
    return diagonal;
}

void Screen::SetSleepTimeout(int32_t seconds) {
    m_sleepTimeout = seconds;
    if (m_window) (seconds == NeverSleep ? SDL_DisableScreenSaver : SDL_EnableScreenSaver)();
}

}
