#pragma once

#include "core/math/SmallVectors.h"
#include "engine/audio/Speakers.h"

#include <limits>
#include <memory>
#include <string>

namespace engine {

struct ApplicationOptions {
    bool IsHeadless = false;    // no window; everything else is real
    bool IsMouseFinger = false; // as on a phone
    std::string Title = "Rimehold";
    Vector2i Size{1280, 720};
    engine::Speakers::Kind Speakers = engine::Speakers::Kind::Device; // none in a headless run
};

/// The running program: its scene, its clocks and its frames. There is one at a time. The thread that makes it is the
/// main thread until its end.
///
/// A frame does all of this, in this order, always:
///
///   1. Input: events of the window; pause, focus and screen size.
///   2. Time: the frame number grows, frame times are set.
///   3. OnStarted of components that haven't had it.
///   4. Fixed steps, none or several, each with OnFixed, physics and the routines that wait for a fixed step.
///   5. Navigation.
///   6. Canvas events.
///   7. OnFrame.
///   8. Finished loads and web requests are announced, then routines take their step.
///   9. Animation.
///  10. OnStarted again, then OnLate.
///  11. Objects go that were to be destroyed.
///  12. Layout, texts, particles and sounds are brought up to date.
///  13. Cameras draw, then the tools of developers, and the picture is shown.
///  14. Objects go again, and the memory of all that went is freed.
class Application {
public:
    /// Throws InvalidOperationException while another one runs, and when a window is wanted and there is no display.
    explicit Application(const ApplicationOptions& options = {});
    Application(const Application&) = delete;
    /// Calls OnQuit if nobody did, then destroys all objects.
    ~Application();

    /// Runs frame after frame until Quit is called, the user closes the window or the system asks the program to end,
    /// then calls OnQuit. For tests of the whole program, it ends after so many frames too.
    void Run(int64_t frameLimit = std::numeric_limits<int64_t>::max());
    /// Exactly one frame, this many real seconds after the one before. None after Quit. Tests go by it.
    void Step(double seconds);

    // ---- For game code

    /// No frame follows the present one. Throws InvalidOperationException on other threads than the main thread.
    static void Quit();
    /// True from OnQuit on, also after the end. Any thread.
    static bool IsQuitting() noexcept;
    /// Whether the window gets what the user types. Without a window always.
    static bool HasFocus() noexcept;
    /// False in a headless run, where nobody sees or does anything.
    static bool HasWindow() noexcept;

private:
    class State;
    std::unique_ptr<State> m_state;
};

}
