#pragma once

#include "engine/assets/Texture.h"

struct SDL_Cursor;

namespace engine {

/// The arrow that the mouse moves. Without a window it only keeps what it was told.
class Cursor {
public:
    Cursor() = default;
    Cursor(const Cursor&) = delete;
    ~Cursor();

    bool IsVisible() const noexcept { return m_isVisible; }
    void SetVisible(bool isVisible);
    /// Held in the middle of the window. The mouse still reports how far it moves.
    bool IsLocked() const noexcept { return m_isLocked; }
    void SetLocked(bool isLocked);
    void PutInMiddle() const;

    /// None gives the system's. The hot spot is what points: pixels from the upper left corner.
    void SetPicture(base::Ref<Texture> picture, Vector2f hotSpot = {});
    const base::Ref<Texture>& Picture() const noexcept { return m_picture; }

private:
    void Show(SDL_Cursor* cursor);

    base::Ref<Texture> m_picture;
    SDL_Cursor* m_shown = nullptr;
    bool m_isVisible = true;
    bool m_isLocked = false;
};

}
