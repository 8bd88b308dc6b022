#pragma once

#include "core/math/SmallVectors.h"
#include "engine/audio/Speakers.h"

#include <limits>
#include <memory>
#include <string>

namespace engine {

struct ApplicationOptions {
    bool IsHeadless = false;    // no window and no sound; everything else works as usual
    bool IsMouseFinger = false; // simulates a touch screen
    std::string Title = "Rimehold";
    Vector2i Size{1280, 720};
    engine::Speakers::Kind Speakers = engine::Speakers::Kind::Device; // ignored in headless mode
};

/// The running program: its scene, clocks and frame loop. Only one can exist at a time. The thread that creates it is
/// the main thread until it is destroyed.
///
/// Every frame has these steps, always in this order:
///
///   1. Input: window events; pause, focus and screen size.
///   2. Time: the frame number and the frame times are updated.
///   3. OnStarted of new components.
///   4. Zero or more fixed steps, each with OnFixed, physics, and the routines that wait for a fixed step.
///   5. Navigation.
///   6. Canvas events.
///   7. OnFrame.
///   8. Completion of loads and web requests, then one step of each routine.
///   9. Animation.
///  10. OnStarted again, then OnLate.
///  11. Objects that are marked for destruction are destroyed.
///  12. Layout, text, particles and sounds are updated.
///  13. Cameras and developer tools are drawn, and the frame is shown.
///  14. More marked objects are destroyed, and the memory of all destroyed objects is freed.
class Application {
public:
    /// Throws InvalidOperationException if another application is running, or if a window is needed and there is no
    /// display.
    explicit Application(const ApplicationOptions& options = {});
    Application(const Application&) = delete;
    /// Calls OnQuit if that hasn't happened yet, then destroys all objects.
    ~Application();

    /// Runs frames until Quit is called, the user closes the window or the system asks the program to exit, then calls
    /// OnQuit. For tests of the whole program, it also stops after `frameLimit` drawn frames.
    void Run(int64_t frameLimit = std::numeric_limits<int64_t>::max());
    /// For tests: runs exactly one frame, `seconds` of real time after the previous one. Does nothing after Quit.
    void Step(double seconds);

    // ---- For game code

    /// Makes the current frame the last one. Throws InvalidOperationException if not called on the main thread.
    static void Quit();
    /// True from OnQuit on, even after the application has ended. Thread-safe.
    static bool IsQuitting() noexcept;
    /// True if the window has the keyboard focus. Always true without a window.
    static bool HasFocus() noexcept;
    /// False in headless mode.
    static bool HasWindow() noexcept;

private:
    class State;
    std::unique_ptr<State> m_state;
};

}
