#pragma once

#include "core/events/Event.h"
#include "core/math/SmallVectors.h"
#include "core/utils/Singleton.h"

struct SDL_Window;

namespace engine {

/// The area that the game is shown in. Sizes are in pixels. Main thread only.
class Screen {
public:
    struct Area {
        Vector2i Corner; // lower left
        Vector2i Size;
    };
    static constexpr int32_t NeverSleep = -1, SystemSetting = -2; // sleep timeouts

    /// Without a window, the screen has the size that was set.
    explicit Screen(Vector2i size, SDL_Window* window = nullptr);
    Screen(const Screen&) = delete;
    /// The screen of the running program.
    static Screen& Current() { return *BX::Core::SingletonManual<Screen>::Instance(); }

    Vector2i Size() const noexcept { return m_size; }
    bool IsFullScreen() const noexcept { return m_isFullScreen; }
    /// In full screen, the window ignores `size` and covers the desktop, since another resolution would affect all
    /// programs.
    void SetSize(Vector2i size, bool isFullScreen);
    /// Raised inside SetSize, and when the user resizes the window.
    ActionNative<Vector2i> EventSizeChanged;

    /// The window's title.
    const std::string& Title() const noexcept { return m_title; }
    void SetTitle(std::string title);

    /// The size of the whole display.
    Vector2i NativeSize() const;
    /// The resolutions that the display supports, in ascending order.
    BXList<Vector2i> Resolutions() const;
    /// The area that isn't covered by a notch or rounded corners.
    Area SafeArea() const { return {{}, m_size}; }
    /// 0 if unknown.
    float DotsPerInch() const;

    /// NeverSleep keeps the display on. With any other value it turns off when the system's settings say so, since
    /// programs can't set a time for that.
    int32_t SleepTimeout() const noexcept { return m_sleepTimeout; }
    void SetSleepTimeout(int32_t seconds);

    /// Called by the application in each frame.
    void Update();

private:
    void UpdateSize(Vector2i size);

    SDL_Window* const m_window;
    const Vector2i m_firstSize;
    Vector2i m_size;
    std::string m_title;
    bool m_isFullScreen = false;
    int32_t m_sleepTimeout = SystemSetting;
    BX::Core::Registered<Screen> m_registered{*this};
};

}
