/*
 * Drives the application from engine events. OnCreated installs the main thread's queue and posts
 * the launch to it, and each frame ticks the queue, which moves the launch, restarts and other
 * tasks forward. Launches and restarts hold a Track of the same tracker, so a restart waits until
 * the work before it has ended. The launched flag is set only when such work has succeeded, and it
 * decides whether pause and focus events reach the derived class. Quitting sets a flag that stops
 * new launches and restarts, then runs the cleanup with a time limit.
 */
#include "app/launch/Launcher.h"

#include "app/crashes/ZRCrashReporter.h"
#include "app/launch/EngineStaticSettings.h"
#include "app/singletons/EngineAsync.h"
#include "app/singletons/RoutineRunner.h"
#include "app/singletons/TickableManager.h"
#include "async/TaskFunctions.h"
#include "engine/routine/MainThreadWork.h"
#include "logging/AotLog.h"

namespace Vevozu::Engine {

using namespace Duskel::Async;
using Aldermoor::Logging::AotLog;
using BX::Core::Engine::RoutineRunner;
using BX::Core::Engine::TickableManager;

void Launcher::OnCreated() {
    m_registered.emplace(*this);
    GetObject().KeepAcrossScenes();
    // The queue doesn't exist yet, so overrides of HandleAwake must not call
    // SetHangReportsEnabled, which uses it.
    HandleAwake();
    m_syncContext = base::Make<ThreadSyncContext>();
    m_syncContext->SetCallbackTimeout(std::chrono::milliseconds(EngineStaticSettings::TickReponseTimeout));
    m_syncContext->SetTickingRunMode(true); // while it is on, a frame that takes too long is reported
    base::SyncContext::SetCurrent(m_syncContext);
    // Posted, so that the launch starts from the queue and not inside OnCreated. The lambda holds
    // a reference, which keeps the launcher alive until then.
    m_syncContext->Post([self = base::Ref(this)] { self->BeginLaunch(); });
}

void Launcher::OnFrame() {
    HandleUpdate();
    m_syncContext->Tick();
}

/// Next comes the display, which can block the frame for hours, for example while the computer sleeps.
void Launcher::OnLate() { m_syncContext->SuspendWatchdog(); }

void Launcher::OnDestroyed() {
    base::SyncContext::SetCurrent(nullptr);
    m_syncContext = nullptr; // also ends the tasks that are still waiting
    m_registered.reset();
}

void Launcher::SetHangReportsEnabled(bool isEnabled) { m_syncContext->SetTickingRunMode(isEnabled); }

// ---- Engine events

void Launcher::OnPause(bool isPaused) {
    m_syncContext->SetTickingRunMode(!isPaused);
    AotLog::Information("OnPause: isPaused:{IsPaused}, IsTracking:{IsTracking}", isPaused,
                        m_launchTaskTracker.IsTracking());
    // An event during a launch or restart is dropped; it isn't delivered later.
    if (m_isLaunched) HandlePause(isPaused);
}

void Launcher::OnFocus(bool hasFocus) {
    AotLog::Information("OnFocus: hasFocus:{HasFocus}, IsTracking:{IsTracking}", hasFocus,
                        m_launchTaskTracker.IsTracking());
    if (m_isLaunched) HandleFocus(hasFocus);
}

void Launcher::OnQuit() {
    // Set before the cleanup runs, because tasks continue during it and could otherwise begin a
    // launch or restart.
    m_isQuitting = true;
    m_syncContext->RunTask([this] { return DisposeAsync(); });
    m_syncContext->SetTickingRunMode(false);
}

Task<> Launcher::DisposeAsync() {
    try {
        const Task<> quit = QuitApplicationAsync();
        base::CancellationSource timeout;
        // WhenAny returns the index of the task that ended first. If quitting takes one second,
        // that is 0; if it takes longer than DisposeTimeout, it is 1, and an error is logged. The
        // quit task isn't cancelled then, only no longer awaited.
        const bool isInTime = co_await WhenAny({quit, Delay(DisposeTimeout, timeout.Token())}) == 0;
        timeout.Cancel();
        // WhenAny tells only which task ended, so GetResult is needed to rethrow an exception of
        // the quit task into the handler below.
        if (isInTime)
            quit.GetResult();
        else
            AotLog::Error("Launcher disposing is timed out.");
    } catch (...) {
        AotLog::Error("Launcher disposing is failed.{Error}", base::ErrorText(std::current_exception()));
        throw;
    }
}

// ---- Launch and restart

/// Once a launch or restart begins, frames follow each other without a delay for this time. Usually, the player is
/// logged in by then.
constexpr base::TimeSpan ExpectedStartDuration = std::chrono::seconds(5);

FireAndForget Launcher::BeginLaunch() {
    if (m_isQuitting) co_return;
    // Lives until the coroutine ends, so a restart that is requested during the launch waits for
    // all of it, including the flag below.
    const Track launch = m_launchTaskTracker.Track();
    engine::MainThreadWork::Expect(ExpectedStartDuration);
    co_await LaunchAsync();
    m_isLaunched = true;
}

Task<> Launcher::LaunchAsync() {
    InitStaticSettings();
    ZRCrashReporter::HandleMemoryCrashReport();
    ZRCrashReporter::InitInstance();
    co_await HandleLaunch();
    TickableManager::Enabled = false; // otherwise the first services would tick before the others exist
    co_await CreateMainManagerAsync();
    TickableManager::Enabled = true;
}

FireAndForget Launcher::BeginRestartAsync(base::Action action) {
    // At most one restart waits at a time. If A, B and C are requested during the launch, A waits,
    // and B and C are dropped together with their actions. Once A is running, the flag is clear
    // again, so one further request can wait for A to end.
    if (m_isWaitingToRestart || m_isQuitting) co_return;
    m_isWaitingToRestart = true;
    co_await m_launchTaskTracker.WhenCompleted();
    m_isWaitingToRestart = false;
    const Track restart = m_launchTaskTracker.Track();
    engine::MainThreadWork::Expect(ExpectedStartDuration);
    m_isLaunched = false;
    co_await RestartAsync(std::move(action));
    m_isLaunched = true;
}

Task<> Launcher::RestartAsync(base::Action action) {
    // Lets the code that requested the restart return first, since the services it belongs to may
    // be destroyed below.
    co_await EngineAsync::Update();
    AotLog::Information("Launcher:BeginRestartAsync!");
    co_await WhenReadyToRestart();
    // Routines and ticks stop before the disposal, or they could use services that are already
    // gone.
    RoutineRunner::Instance().StopAllRoutines();
    TickableManager::Enabled = false;
    AotLog::Information("Launcher: DisposeMainManagerAsync!");
    co_await DisposeMainManagerAsync();
    AotLog::Information("Launcher: Callback!");
    // At this point the old main manager has been disposed of and the new one doesn't exist yet,
    // so the action must not rely on either.
    if (action) action();
    AotLog::Information("Launcher: CreateMainManagerAsync!");
    co_await CreateMainManagerAsync();
    TickableManager::Enabled = true;
    SetHangReportsEnabled(true); // a failed level load leaves it off
}

}
