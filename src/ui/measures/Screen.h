#pragma once

#include "base/Enum.h"
#include "core/events/Event.h"
#include "engine/device/Screen.h"

namespace BX::Core::Engine::UILegacy {

ENUM(ScreenOrientation, int32_t, AutoRotation, Portrait, PortraitUpsideDown, LandscapeLeft, LandscapeRight)

/// The display as widgets see it. Main thread only.
class Screen {
public:
    /// Width and height; raised after the change.
    [[clang::no_destroy]] static constinit inline ActionNative<int32_t, int32_t> EventResolutionChange;
    static inline bool ResolutionChangedLastFrame = false;

    static int32_t Width() { return Sizes().Used.X; }
    static int32_t Height() { return Sizes().Used.Y; }
    /// The size at the start of the game.
    static Vector2i InitialSize() { return Sizes().Initial; }
    static void SetInitialSize(Vector2i size) { Sizes().Initial = size; }
    static int32_t OrigWidth() { return Sizes().Native.X; }
    static int32_t OrigHeight() { return Sizes().Native.Y; }
    /// The native resolution of the display, such as "1920x1080".
    static std::string OrigResolution();

    static void SetResolution(int32_t width, int32_t height);
    /// Called when the player has resized the window.
    static void OnWindowResized(Vector2i size);
    /// Calls SetResolution if the window has a new size. The first call after SetResolution only resets
    /// ResolutionChangedLastFrame.
    static void CheckResolutionChange();

    // ---- Forwarded to the display

    static bool FullScreen() { return Display().IsFullScreen(); }
    static void SetFullScreen(bool isFullScreen) { Display().SetSize(Display().Size(), isFullScreen); }
    static int32_t SleepTimeout() { return Display().SleepTimeout(); }
    static void SetSleepTimeout(int32_t seconds) { Display().SetSleepTimeout(seconds); }
    /// The size of the whole display, even if the window is smaller.
    static Vector2i CurrentResolution() { return Display().NativeSize(); }
    static BXList<Vector2i> Resolutions() { return Display().Resolutions(); }
    static BXList<Vector2i> GetResolution() { return Resolutions(); } ///< all of them, in spite of its name
    static float Dpi() { return Display().DotsPerInch(); }
    static engine::Screen::Area SafeArea() { return Display().SafeArea(); }

    // Preferences for displays that can be rotated. They have no effect on desktops.
    static inline bool AutorotateToLandscapeLeft = true, AutorotateToLandscapeRight = true;
    static inline bool AutorotateToPortrait = false, AutorotateToPortraitUpsideDown = false;
    static inline ScreenOrientation Orientation = ScreenOrientation::LandscapeLeft;

private:
    struct KnownSizes {
        Vector2i Used, Initial, Native;
    };
    /// Initialised from the display on first use.
    static KnownSizes& Sizes();
    static engine::Screen& Display() { return engine::Screen::Current(); }
};

}
