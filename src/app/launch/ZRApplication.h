#pragma once

#include "base/Action.h"
#include "core/utils/Singleton.h"

#include <string>

namespace Vevozu::Engine {

/// The running application, as its launcher offers it.
struct IApplication {
    virtual ~IApplication() = default;
    /// Off while frames don't come as they should, as during the load of a level: nobody then takes a long one for a
    /// hang.
    virtual void SetTickingRunModeEnabled(bool isEnabled) = 0;
    /// True from the moment that the program ends.
    virtual bool IsQuitting() const = 0;
    /// Whether everything has been started, and nothing is being restarted.
    virtual bool Launched() const = 0;
    /// Ends the main manager and makes another. The action, which may be none, runs in between.
    virtual void BeginRestart(base::Action action) = 0;
    /// Adds lines about the application to a report. Any thread.
    virtual void AppendInfo(std::string& builder) = 0;
};

/// How everybody reaches the launcher. Throws NullReferenceException while there is none. Main thread only, but for
/// AppendInfo.
struct ZRApplication {
    static bool IsQuitting() { return Current()->IsQuitting(); }
    static bool Launched() { return Current()->Launched(); }
    static void SetTickingRunModeEnabled(bool isEnabled) { Current()->SetTickingRunModeEnabled(isEnabled); }
    /// Starts the game anew. Where several requests wait, the first counts.
    static void BeginRestart(base::Action action = {}) { Current()->BeginRestart(std::move(action)); }
    /// Nothing while there is no launcher.
    static void AppendInfo(std::string& builder) {
        if (const auto application = Current()) application->AppendInfo(builder);
    }

    // What this build is. It answers the same without a window.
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
