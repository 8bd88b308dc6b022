#pragma once

#include "engine/assets/Texture.h"

struct SDL_Cursor;

namespace engine {

/// The mouse cursor. Without a window, it only stores its settings.
class Cursor {
public:
    Cursor() = default;
    Cursor(const Cursor&) = delete;
    ~Cursor();

    bool IsVisible() const noexcept { return m_isVisible; }
    void SetVisible(bool isVisible);
    /// A locked cursor is hidden and can't leave the window, but the mouse still reports all of its movement.
    bool IsLocked() const noexcept { return m_isLocked; }
    void SetLocked(bool isLocked);
    /// The position is a fraction of the window, from its upper left corner.
    void MoveTo(Vector2f position) const;

    /// Null restores the system cursor. The hot spot is in pixels from the upper left corner.
    void SetPicture(base::Ref<Texture> picture, Vector2f hotSpot = {});
    const base::Ref<Texture>& Picture() const noexcept { return m_picture; }

private:
    void Show(SDL_Cursor* cursor);

    base::Ref<Texture> m_picture;
    SDL_Cursor* m_cursor = nullptr;
    bool m_isVisible = true;
    bool m_isLocked = false;
};

}
