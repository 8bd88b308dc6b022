#pragma once

#include "core/events/Event.h"
#include "core/math/SmallVectors.h"
#include "core/utils/Singleton.h"

struct SDL_Window;

namespace engine {

/// What the game shows itself on. Sizes are in pixels. Main thread only.
class Screen {
public:
    struct Area {
        Vector2i Corner; // the lower left one
        Vector2i Size;
    };
    static constexpr int32_t NeverSleep = -1, SystemSetting = -2; // time-outs

    /// Without a window, the screen is as large as it is told to be.
    explicit Screen(Vector2i size, SDL_Window* window = nullptr);
    Screen(const Screen&) = delete;
    /// The one of the running program.
    static Screen& Current() { return *BX::Core::SingletonManual<Screen>::Instance(); }

    Vector2i Size() const noexcept { return m_size; }
    bool IsFullScreen() const noexcept { return m_isFullScreen; }
    /// A window in full screen is as large as the desktop: another resolution would hold for all programs.
    void SetSize(Vector2i size, bool isFullScreen);
    /// Raised inside SetSize, and when the user changes the window.
    ActionNative<Vector2i> EventSizeChanged;

    /// What stands over the window.
    const std::string& Title() const noexcept { return m_title; }
    void SetTitle(std::string title);

    /// The size of the display, whatever part of it the game has.
    Vector2i NativeSize() const;
    /// Sizes that the display can switch to, small ones first.
    BXList<Vector2i> Resolutions() const;
    /// What no notch or rounded corner covers.
    Area SafeArea() const { return {{}, m_size}; }
    /// 0 when the display doesn't tell.
    float DotsPerInch() const;

    /// Seconds without input before the display may go dark, NeverSleep or SystemSetting.
    int32_t SleepTimeout() const noexcept { return m_sleepTimeout; }
    void SetSleepTimeout(int32_t seconds);

    /// The application calls it when the window has changed.
    void Update();

private:
    void Take(Vector2i size);

    SDL_Window* const m_window;
    const Vector2i m_firstSize;
    Vector2i m_size;
    std::string m_title;
    bool m_isFullScreen = false;
    int32_t m_sleepTimeout = SystemSetting;
    BX::Core::Registered<Screen> m_registered{*this};
};

}
