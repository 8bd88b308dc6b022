/*
 * Runs the program frame by frame: Run measures the real time, asks FramePacer how long the frame
 * must last and whether it is drawn, and has State take the subsystems through one frame in a
 * fixed order. Quitting has two stages: a request is only noted, and Advance passes it on to the
 * world once the running frame has ended. The quit and focus flags are static, outlive an
 * application and are reset when the next one starts.
 */
#include "engine/app/Application.h"

#include "base/Clock.h"
#include "base/Errors.h"
#include "engine/animation/Animations.h"
#include "engine/app/TerminationSignals.h"
#include "engine/app/Window.h"
#include "engine/audio/Audio.h"
#include "engine/devgui/DevGui.h"
#include "engine/device/Device.h"
#include "engine/device/Log.h"
#include "engine/device/Screen.h"
#include "engine/input/Input.h"
#include "engine/navigation/NavigationWorld.h"
#include "engine/physics/PhysicsWorld.h"
#include "engine/render/Drawing.h"
#include "engine/render/Quality.h"
#include "engine/resources/AssetLibrary.h"
#include "engine/routine/FrameClock.h"
#include "engine/routine/MainThread.h"
#include "engine/routine/MainThreadWork.h"
#include "engine/routine/Time.h"
#include "engine/scene/World.h"
#include "engine/ui/CanvasEvents.h"

namespace engine {

using namespace std::chrono_literals;

namespace {
/// The minimum length of a frame. If no frame rate is set, it only matters while no window is visible, or if the
/// display's vertical sync doesn't limit the frame rate.
base::TimeSpan MinFrameTime(bool isWindowVisible) {
    constexpr int32_t RateWithoutWindow = 60, RateOfFastDisplays = 240;
    const int32_t wanted = Quality::Current().TargetFrameRate;
    // A positive target rate takes precedence. Otherwise a frame lasts at least about 4.2 ms with
    // a visible window and 16.7 ms without.
    return base::TimeSpan(base::TimeSpan::TicksPerSecond / (wanted > 0        ? wanted
                                                            : isWindowVisible ? RateOfFastDisplays
                                                                              : RateWithoutWindow));
}
/// Limits the simulated time, so that the game doesn't jump ahead after a long loading step.
constexpr base::TimeSpan MaxFrameTime(base::TimeSpan::TicksPerSecond / 3);

constinit std::atomic<bool> s_isRunning = false, s_isQuitting = false, s_hasFocus = true, s_hasWindow = false;
// Not atomic: only the main thread may touch it, which Application::Quit checks.
constinit bool s_isQuitRequested = false;

/// Loading advances in each frame. So while something is loading, frames follow each other immediately, and only
/// some of them are drawn.
class FramePacer {
public:
    struct Frame {
        base::TimeSpan Length; // minimum
        bool IsShown;
    };
    // Must be called once per frame, at its start, as it measures drawing by the time that has
    // passed since an earlier call.
    Frame Next(base::TimeSpan now, bool isWindowVisible) {
        constexpr base::TimeSpan MaxLoadingPause = 50ms, LoadingFrameTime = 1ms, MinTimeBetweenShown = 30ms;
        // Short gaps between loads don't end the loading mode, which lasts until 50 ms after work
        // was last expected.
        if (MainThreadWork::IsExpected()) m_loadsUntil = now + MaxLoadingPause;
        const bool isLoading = now < m_loadsUntil;
        // Software rendering is slow, and only finishes a picture in the next frame.
        const bool isFinishedLater = m_wasShown && !Device::Current().Facts.HasGraphicsChip;
        // Has to come before the history below is updated. If drawing took 20 ms, the next picture
        // during loading waits until 80 ms after the last one; at 5 ms, the minimum of 30 ms
        // applies.
        if (m_isShown || isFinishedLater) m_drawingTime = now - m_lastShown;
        m_wasShown = m_isShown;
        // Drawing gets at most a quarter of the time, so that loading continues.
        m_isShown =
            !isLoading || now - m_lastShown >= std::max(MinTimeBetweenShown, base::TimeSpan(4 * m_drawingTime.Ticks()));
        if (m_isShown) m_lastShown = now;
        return {isLoading ? LoadingFrameTime : MinFrameTime(isWindowVisible), m_isShown};
    }

private:
    base::TimeSpan m_loadsUntil, m_lastShown, m_drawingTime;
    bool m_isShown = false, m_wasShown = false; // the last frame, and the one before it
};

/// Created first and destroyed last by an application.
struct MainThreadScope {
    MainThreadScope() {
        // If this throws, the destructor doesn't run, so the other application keeps its flag.
        if (s_isRunning.exchange(true))
            throw base::InvalidOperationException("Another application is already running in this process.");
        MainThreadWork::Open();
        s_isQuitting = s_isQuitRequested = false;
        s_hasFocus = true;
    }
    MainThreadScope(const MainThreadScope&) = delete;
    ~MainThreadScope() {
        // Closing comes first, so that a new application can't open its work before this one has
        // closed.
        MainThreadWork::Close();
        s_isRunning = false;
    }
};
}

class Application::State {
public:
    explicit State(const ApplicationOptions& options)
        : m_window(options.IsHeadless ? nullptr : std::make_unique<Window>(options.Title, options.Size)),
          m_screen(options.Size, m_window ? m_window->Native() : nullptr), m_input(options.IsMouseFinger),
          m_drawing(m_window ? m_window->Native() : nullptr),
          m_audio(options.IsHeadless ? Speakers::Kind::None : options.Speakers) {
        s_hasWindow = !options.IsHeadless;
        Log::Start();
    }
    // The members are still alive here, so the world can use the subsystems while it quits.
    ~State() { Quit(); }

    /// Runs one frame, unless Quit was called.
    void Advance(base::TimeSpan realTime, bool isShown = true) {
        if (!s_isQuitRequested) RunFrame(realTime, isShown);
        if (s_isQuitRequested) Quit();
    }

    bool IsWindowVisible() const { return m_window && !m_isPaused; }

private:
    void Quit() {
        // Both Advance and the destructor get here; the exchange lets the world quit once, with
        // IsQuitting already true.
        if (!s_isQuitting.exchange(true)) m_world.Quit();
    }

    void RunFrame(base::TimeSpan realTime, bool isShown) {
        ReadWindow();
        m_drawing.SetHidden(m_isPaused || !isShown);
        m_input.BeginFrame(float(realTime.TotalSeconds()));
        m_clock.Advance(realTime);
        m_world.Start();
        while (m_clock.ConsumeFixedStep()) RunFixedStep();
        m_navigation.Step(Time::FrameTime());
        m_canvasEvents.Step(Time::RealFrameTime());
        m_world.RunFrame();
        MainThreadWork::Run();
        m_world.StepRoutines(Pace::Frame);
        m_animations.Advance(Time::FrameTime());
        // Starts components that were added since the first call, before RunLate.
        m_world.Start();
        m_world.RunLate();
        m_canvasEvents.UpdateInertia(Time::RealFrameTime());
        m_world.DestroyMarked();
        m_audio.Advance(Time::RealFrameTime());
        m_drawing.DrawFrame();
        m_developerGui.Run();
        m_drawing.Show();
        m_world.DestroyMarked();
        m_world.FreeDestroyed();
    }

    void ReadWindow() {
        if (!m_window) return;
        const WindowState& window = m_window->ReadEvents();
        if (window.IsClosed) s_isQuitRequested = true;
        m_screen.Update();
        // Acts only on a change. While the window is minimized, frames go on without being drawn.
        if (std::exchange(m_isPaused, window.IsMinimized) != window.IsMinimized) {
            m_audio.Output().SetSilent(m_isPaused);
            m_world.Pause(m_isPaused);
        }
        if (s_hasFocus.exchange(window.HasFocus) != window.HasFocus) m_world.Focus(window.HasFocus);
    }

    void RunFixedStep() {
        m_world.RunFixed();
        // Runs between the two, so that physics sees what RunFixed changed, and routines see the
        // result of the step.
        m_physics.Step();
        m_world.StepRoutines(Pace::FixedStep);
    }

    const MainThreadScope m_mainThread;
    const std::unique_ptr<Window> m_window;
    Screen m_screen;
    Input m_input;
    FrameClock m_clock;
    Drawing m_drawing;
    DevGui m_developerGui;
    AssetLibrary m_assets;
    CanvasEvents m_canvasEvents;
    Audio m_audio;
    Animations m_animations;
    PhysicsWorld m_physics;
    NavigationWorld m_navigation;
    // Members are destroyed in reverse order, so the world goes before the subsystems above, and
    // its objects can still use them.
    World m_world;
    bool m_isPaused = false;
};

Application::Application(const ApplicationOptions& options) : m_state(std::make_unique<State>(options)) {}
Application::~Application() = default;

void Application::Run(int64_t frameLimit) {
    const TerminationSignals signals;
    const base::Clock& clock = base::Clock::Device();
    FramePacer pacer;
    for (base::TimeSpan last = clock.Elapsed(); !s_isQuitting;) {
        const base::TimeSpan start = clock.Elapsed();
        const FramePacer::Frame frame = pacer.Next(start, m_state->IsWindowVisible());
        // Only drawn frames count. With a limit of 2, the third drawn frame finds 0 and requests
        // the end, so Advance quits without running it.
        if ((frame.IsShown && frameLimit-- <= 0) || TerminationSignals::WasRaised()) Quit();
        // The variable `last` takes the real start, so time beyond the limit is dropped instead of
        // being caught up later.
        m_state->Advance(std::min(start - std::exchange(last, start), MaxFrameTime), frame.IsShown);
        if (frameLimit > 0) // not after the last frame
            std::this_thread::sleep_for(std::chrono::nanoseconds(frame.Length - (clock.Elapsed() - start)));
    }
}

// Passes the time on without the limit that Run applies, rounded to the nearest tick.
void Application::Step(double seconds) {
    m_state->Advance(base::TimeSpan(std::llround(seconds * base::TimeSpan::TicksPerSecond)));
}

void Application::Quit() {
    MainThread::Check();
    s_isQuitRequested = true;
}
bool Application::IsQuitting() noexcept { return s_isQuitting; }
bool Application::HasFocus() noexcept { return s_hasFocus; }
bool Application::HasWindow() noexcept { return s_hasWindow; }

}
