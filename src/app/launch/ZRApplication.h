#pragma once

#include "base/Action.h"
#include "core/utils/Singleton.h"

#include <string>

namespace Vevozu::Engine {

/// The running application. Implemented by the launcher.
struct IApplication {
    virtual ~IApplication() = default;
    /// Must be off while frames are irregular, for example while a level is loaded, so that a long frame isn't reported
    /// as a hang.
    virtual void SetHangReportsEnabled(bool isEnabled) = 0;
    /// True as soon as the program starts to exit.
    virtual bool IsQuitting() const = 0;
    /// True if the launch has completed and no restart is in progress.
    virtual bool Launched() const = 0;
    /// Replaces the main manager with a new one. The action, which may be empty, runs in between.
    virtual void BeginRestart(base::Action action) = 0;
    /// Adds lines about the application to a report. Thread-safe.
    virtual void AppendInfo(std::string& builder) = 0;
};

/// Access to the launcher. Throws NullReferenceException if there is none. Main thread only, except for AppendInfo.
struct ZRApplication {
    static bool IsQuitting() { return Current()->IsQuitting(); }
    static bool Launched() { return Current()->Launched(); }
    static void SetHangReportsEnabled(bool isEnabled) { Current()->SetHangReportsEnabled(isEnabled); }
    /// Restarts the game. If a restart is pending already, the call is ignored.
    static void BeginRestart(base::Action action = {}) { Current()->BeginRestart(std::move(action)); }
    /// Does nothing if there is no launcher.
    static void AppendInfo(std::string& builder) {
        if (const auto application = Current()) application->AppendInfo(builder);
    }

    // Properties of this build. They are the same in headless mode.
    static constexpr bool IsRendererEnabled() { return true; }
    static constexpr bool IsSceneBundleUsed() { return true; }
    static constexpr bool IsDevelopmentEnabled() { return false; }
    static constexpr bool IsAnimationUsed() { return true; }
    static constexpr bool IsClient() { return true; }
    static constexpr bool IsNetworkProfilingEnabled() { return false; }
    static constexpr bool IsRateUsEnabled() { return true; }

private:
    static base::Ptr<IApplication> Current() { return BX::Core::SingletonManual<IApplication>::Instance(); }
};

}

using Vevozu::Engine::ZRApplication;
