#include "engine/input/Cursor.h"

#include <SDL.h>

namespace engine {

static bool HasWindow() { return SDL_WasInit(SDL_INIT_VIDEO); }

Cursor::~Cursor() { Show(nullptr); }

void Cursor::SetVisible(bool isVisible) {
    if (std::exchange(m_isVisible, isVisible) != isVisible && HasWindow())
        SDL_ShowCursor(isVisible ? SDL_ENABLE : SDL_DISABLE);
}

void Cursor::SetLocked(bool isLocked) {
    if (std::exchange(m_isLocked, isLocked) == isLocked || !HasWindow()) return;
    SDL_SetRelativeMouseMode(isLocked ? SDL_TRUE : SDL_FALSE);
}

void Cursor::MoveTo(Vector2f position) const {
    SDL_Window* const window = HasWindow() ? SDL_GetKeyboardFocus() : nullptr;
    if (!window) return;
    int width = 0, height = 0;
    SDL_GetWindowSize(window, &width, &height);
    // Clicks that haven't arrived yet were meant for what was visible before, and would hit the previous position.
    SDL_PumpEvents();
    SDL_FlushEvents(SDL_MOUSEMOTION, SDL_MOUSEBUTTONDOWN);
    SDL_WarpMouseInWindow(window, int(position.X * float(width)), int(position.Y * float(height)));
}

void Cursor::SetPicture(base::Ref<Texture> picture, Vector2f hotSpot) {
    m_picture = std::move(picture);
    if (!HasWindow()) return;
    if (!m_picture) return Show(nullptr);
    engine::Picture pixels = m_picture->Picture(); // SDL needs write access
    SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormatFrom(pixels.Pixels.data(), pixels.Size.X, pixels.Size.Y, 32,
                                                              pixels.Size.X * 4, SDL_PIXELFORMAT_RGBA32);
    Show(SDL_CreateColorCursor(surface, int(hotSpot.X), int(hotSpot.Y)));
    SDL_FreeSurface(surface);
}

void Cursor::Show(SDL_Cursor* cursor) {
    if (!m_cursor && !cursor) return;
    SDL_SetCursor(cursor ? cursor : SDL_GetDefaultCursor());
    if (m_cursor) SDL_FreeCursor(m_cursor);
    m_cursor = cursor;
}

}
