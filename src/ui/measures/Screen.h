#pragma once

#include "base/Enum.h"
#include "core/events/Event.h"
#include "engine/device/Screen.h"

namespace BX::Core::Engine::UILegacy {

ENUM(ScreenOrientation, int32_t, AutoRotation, Portrait, PortraitUpsideDown, LandscapeLeft, LandscapeRight)

/// The display as widgets know it: its size changes when the game says so, not in the middle of a gesture. Main thread
/// only.
class Screen {
public:
    /// Width and height, after the change.
    [[clang::no_destroy]] static constinit inline ActionNative<int32_t, int32_t> EventResolutionChange;
    static inline bool ResolutionChangedLastFrame = false;

    static int32_t Width() { return Sizes().Used.X; }
    static int32_t Height() { return Sizes().Used.Y; }
    /// The size that it had at first.
    static Vector2i FirstSize() { return Sizes().First; }
    static void SetFirstSize(Vector2i size) { Sizes().First = size; }
    static int32_t OrigWidth() { return Sizes().Native.X; }
    static int32_t OrigHeight() { return Sizes().Native.Y; }
    /// "1920x1080", of the whole display.
    static std::string OrigResolution();

    static void SetResolution(int32_t width, int32_t height);
    /// The player has changed the window.
    static void Follow(Vector2i size);
    /// Takes over what the player has made of the window. Right after a change it only notes that it has seen it.
    static void CheckResolutionChange();

    // ---- What the display itself knows

    static bool FullScreen() { return Display().IsFullScreen(); }
    static void SetFullScreen(bool isFullScreen) { Display().SetSize(Display().Size(), isFullScreen); }
    static int32_t SleepTimeout() { return Display().SleepTimeout(); }
    static void SetSleepTimeout(int32_t seconds) { Display().SetSleepTimeout(seconds); }
    static Vector2i CurrentResolution() { return Display().NativeSize(); }
    static BXList<Vector2i> Resolutions() { return Display().Resolutions(); }
    static BXList<Vector2i> GetResolution() { return Resolutions(); }
    static float Dpi() { return Display().DotsPerInch(); }
    static engine::Screen::Area SafeArea() { return Display().SafeArea(); }

    // Wishes for displays that can be turned. A desktop's stays as it stands.
    static inline bool AutorotateToLandscapeLeft = true, AutorotateToLandscapeRight = true;
    static inline bool AutorotateToPortrait = false, AutorotateToPortraitUpsideDown = false;
    static inline ScreenOrientation Orientation = ScreenOrientation::LandscapeLeft;

private:
    struct KnownSizes {
        Vector2i Used, First, Native;
    };
    /// Read from the display when somebody first asks.
    static KnownSizes& Sizes();
    static engine::Screen& Display() { return engine::Screen::Current(); }
};

}
