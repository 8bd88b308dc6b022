#pragma once

#include "app/launch/ZRApplication.h"
#include "async/ThreadSyncContext.h"
#include "async/Tracker.h"
#include "base/DateTime.h"
#include "engine/scene/Component.h"

namespace Vevozu::Engine {

/// Where the engine enters the game: a component of the first scene that stays until the program ends. It gives the
/// main thread its queue, and launches, restarts and ends the application. What there is to launch, the game says in a
/// derived class.
class Launcher : public engine::Component, public IApplication {
public:
    /// How long the program waits for the game when it ends.
    static constexpr base::TimeSpan DisposeTimeout = std::chrono::seconds(3);

    void SetTickingRunModeEnabled(bool isEnabled) override;
    bool IsQuitting() const override { return m_isQuitting; }
    bool Launched() const override { return m_isLaunched; }
    void BeginRestart(base::Action action) override { BeginRestartAsync(std::move(action)); }
    void AppendInfo(std::string& builder) override { AppendApplicationInfo(builder); }

protected:
    // The launch, in this order. An error ends it, and counts as unhandled.
    virtual void InitStaticSettings() = 0;
    /// What comes before the main manager.
    virtual Duskel::Async::Task<> HandleLaunch() = 0;
    /// Nobody ticks until it is there.
    virtual Duskel::Async::Task<> CreateMainManagerAsync() = 0;

    // A restart goes on with these two, and then makes a main manager again.
    virtual Duskel::Async::Task<> WhenReadyToRestart() = 0;
    virtual Duskel::Async::Task<> DisposeMainManagerAsync() = 0;

    /// What is to be done before the program ends. No frame follows, but tasks go on.
    virtual Duskel::Async::Task<> QuitApplicationAsync() = 0;
    virtual void AppendApplicationInfo(std::string& builder) = 0;

    /// The launcher has come into the scene.
    virtual void HandleAwake() {}
    /// Called before everybody else has the frame.
    virtual void HandleUpdate() {}
    // Not while the application is launched or restarted.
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
    int32_t Order() const override { return -2; } // before the tick lists

    Duskel::Async::FireAndForget BeginLaunch();
    Duskel::Async::Task<> LaunchAsync();
    Duskel::Async::FireAndForget BeginRestartAsync(base::Action action);
    Duskel::Async::Task<> RestartAsync(base::Action action);
    Duskel::Async::Task<> DisposeAsync();

    base::Ref<Duskel::Async::ThreadSyncContext> m_syncContext;
    Duskel::Async::Tracker m_launchTaskTracker; // also of restarts
    bool m_isWaitingToRestart = false;
    bool m_isQuitting = false;
    bool m_isLaunched = false;
    std::optional<BX::Core::Registered<IApplication>> m_registered;
};

}
