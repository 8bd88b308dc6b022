#pragma once

#include "app/launch/ZRApplication.h"
#include "async/ThreadSyncContext.h"
#include "async/Tracker.h"
#include "base/DateTime.h"
#include "engine/scene/Component.h"

namespace Vevozu::Engine {

/// The engine's entry point into the game: a component of the first scene that exists until the program ends. It
/// creates the queue of the main thread, and launches, restarts and ends the application. The game defines what to
/// launch in a derived class.
class Launcher : public engine::Component, public IApplication {
public:
    /// How long the program waits for the game at exit.
    static constexpr base::TimeSpan DisposeTimeout = std::chrono::seconds(3);

    void SetHangReportsEnabled(bool isEnabled) override;
    bool IsQuitting() const override { return m_isQuitting; }
    bool Launched() const override { return m_isLaunched; }
    void BeginRestart(base::Action action) override { BeginRestartAsync(std::move(action)); }
    void AppendInfo(std::string& builder) override { AppendApplicationInfo(builder); }

protected:
    // The steps of the launch, in order. An exception ends the launch and counts as unhandled.
    virtual void InitStaticSettings() = 0;
    /// Runs before the main manager is created.
    virtual Duskel::Async::Task<> HandleLaunch() = 0;
    /// Nothing ticks until this has completed.
    virtual Duskel::Async::Task<> CreateMainManagerAsync() = 0;

    // A restart runs these two, then creates the main manager again.
    virtual Duskel::Async::Task<> WhenReadyToRestart() = 0;
    virtual Duskel::Async::Task<> DisposeMainManagerAsync() = 0;

    /// Cleans up before the program ends. There are no more frames, but tasks continue.
    virtual Duskel::Async::Task<> QuitApplicationAsync() = 0;
    virtual void AppendApplicationInfo(std::string& builder) = 0;

    /// Called when the launcher has been added to the scene.
    virtual void HandleAwake() {}
    /// Called each frame, before all other components.
    virtual void HandleUpdate() {}
    // These aren't called during a launch or restart.
    virtual void HandlePause(bool isPaused) {}
    virtual void HandleFocus(bool hasFocus) {}

    void OnCreated() override;
    void OnFrame() override;
    void OnLate() override;
    void OnPause(bool isPaused) override;
    void OnFocus(bool hasFocus) override;
    void OnQuit() override;
    void OnDestroyed() override;

private:
    int32_t Order() const override { return -2; } // before TickableManager

    Duskel::Async::FireAndForget BeginLaunch();
    Duskel::Async::Task<> LaunchAsync();
    Duskel::Async::FireAndForget BeginRestartAsync(base::Action action);
    Duskel::Async::Task<> RestartAsync(base::Action action);
    Duskel::Async::Task<> DisposeAsync();

    base::Ref<Duskel::Async::ThreadSyncContext> m_syncContext;
    Duskel::Async::Tracker m_launchTaskTracker; // also tracks restarts
    bool m_isWaitingToRestart = false;
    bool m_isQuitting = false;
    bool m_isLaunched = false;
    std::optional<BX::Core::Registered<IApplication>> m_registered;
};

}
