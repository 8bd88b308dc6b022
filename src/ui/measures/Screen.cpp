/*
 * Remembers the size that widgets use and tells them through EventResolutionChange when code sets
 * it, the player resizes the window or polling finds a difference.
 */
#include "ui/measures/Screen.h"

#include "base/Format.h"

namespace BX::Core::Engine::UILegacy {

Screen::KnownSizes& Screen::Sizes() {
    static KnownSizes sizes{Display().Size(), Display().Size(), Display().NativeSize()};
    return sizes;
}

std::string Screen::OrigResolution() { return base::Format("{0}x{1}", OrigWidth(), OrigHeight()); }

void Screen::SetResolution(int32_t width, int32_t height) {
    // Stored before the display is changed, so an OnWindowResized call with this size finds no
    // difference and raises no second event.
    Sizes().Used = {width, height};
    Display().SetSize({width, height}, FullScreen());
    ResolutionChangedLastFrame = true;
    EventResolutionChange.SafeInvoke(width, height);
}

void Screen::OnWindowResized(Vector2i size) {
    if (std::exchange(Sizes().Used, size) != size) EventResolutionChange.SafeInvoke(size.X, size.Y);
}

void Screen::CheckResolutionChange() {
    if (std::exchange(ResolutionChangedLastFrame, false)) return;
    const Vector2i size = Display().Size();
    if (size != Sizes().Used) SetResolution(size.X, size.Y);
}

}
