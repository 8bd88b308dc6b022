#pragma once

#include "core/math/SmallVectors.h"

#include <memory>
#include <vector>

struct SDL_Window;
union SDL_Event;
struct _SDL_GameController;

namespace engine {

/// The touch screen, mouse, keyboard and gamepads of a window. Reports their events to Input.
class Devices {
public:
    explicit Devices(SDL_Window* window);
    Devices(const Devices&) = delete;
    ~Devices();

    void HandleEvent(const SDL_Event& event);
    /// Opens or closes the on-screen keyboard. Called once per frame, so that it stays open from one field to the next,
    /// and before the frame's events, so that the first letter isn't lost.
    void UpdateKeyboard();

private:
    using Pad = std::unique_ptr<_SDL_GameController, void (*)(_SDL_GameController*)>;

    Vector2f MousePosition(int32_t x, int32_t y) const;
    /// Converts the normalised coordinates that SDL reports for touches.
    Vector2f FingerPosition(float x, float y) const;
    float PixelsPerPoint() const;
    void Add(int32_t device);
    void Remove(int32_t id);
    void ReportPads() const;
    void ReportPadAxis(int32_t id, uint8_t axis) const;

    SDL_Window* const m_window;
    std::vector<Pad> m_pads;
    bool m_isKeyboardOpen = false;
    int32_t m_modifiers = 0; // held at the last key event. By now, the player may have released them
};

}
