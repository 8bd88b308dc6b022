/*
 * Builds the "Logger" submenu, which mutes logs, removes and restores their filters, manages
 * stored log files and tests the loading of archives. Muting and filter removal are both
 * exchanges: the current object is put aside, and the next click puts it back. The archive tests
 * are coroutines started by a click. The local one reports through a field that a label displays,
 * the web one through an assertion for each URL.
 */
#include "app/crashes/ZRCrashReporter.h"
#include "app/launch/EngineStaticSettings.h"
#include "app/launch/ZRApplication.h"
#include "app/loading/SceneTypeUtils.h"
#include "app/utils/Assert.h"
#include "app/web/HttpHeadersFunctions.h"
#include "base/Clock.h"
#include "client/presentation/battle/BattleRenderer.h"
#include "client/presentation/characters/CharactersRenderer.h"
#include "devtools/console/Console.h"
#include "devtools/menus/ZRDebugMenu.h"
#include "engine/device/Folders.h"
#include "engine/device/Log.h"
#include "engine/resources/Archive.h"
#include "game/data/kinds/Arenas.h"
#include "logging/AotLog.h"
#include "logging/Debug.h"
#include "net/core/MPLogger.h"

using engine::Archive;

namespace {
/// Replaces the engine's log handler and discards all messages. Exceptions are still logged.
class MutedLog final : public engine::ILogHandler {
public:
    // The engine's handler pointer is itself the state, so there is no separate flag that could
    // disagree with it.
    bool IsInUse() const { return engine::Log::Handler == this; }
    void Switch() {
        // The engine's handler is saved before this object takes its place. In the other order, an
        // exception logged in between would reach LogException while there is no handler to
        // forward it to.
        if (!IsInUse()) m_mutedHandler = engine::Log::Handler.load();
        // The condition still sees the old handler: if this object is in use, the saved handler
        // returns, otherwise this object is installed.
        engine::Log::Handler = IsInUse() ? m_mutedHandler.load() : this;
    }

private:
    void LogFormat(engine::LogType, const base::Object*, std::string_view,
                   std::span<const base::FormatArgument>) override {}
    void LogException(const std::exception_ptr& error, const base::Object* context) override {
        m_mutedHandler.load()->LogException(error, context);
    }
    // Atomic, because other threads may log while the menu switches the handler.
    std::atomic<engine::ILogHandler*> m_mutedHandler = nullptr;
};
}

/// Adds an item that removes the filter of a log, and restores it with the next click.
template <class Get, class Set>
static void AddFilterSwitch(DebugSubMenu& menu, const std::string& name, Get get, Set set) {
    // The label tells whether a filter is set right now, so it also reflects changes made outside
    // this menu.
    menu.Add([=] { return base::Format("{0}.Filter exist {1}", name, bool(get())); },
             [=, removedFilter = std::make_shared<decltype(get())>()] {
                 // Exchanges the active filter with the stored one, which is empty at first. With
                 // filter F set, the first click stores F and sets an empty filter; the second
                 // sets F and stores the empty one.
                 auto current = get();
                 set(std::exchange(*removedFilter, current));
             });
}

void ZRDebugMenu::AddLoggerMenu(Menu& parent) {
    using BX::Core::Engine::Console;
    using BX::Network::MPLogger;
    Menu& menu = parent.AddMenu("Logger");
    AddBundleTests(menu);
    menu.Add(
        [] {
            return std::string("Developer Console: ") + (Debug::developerConsoleVisible() ? "Visible" : "Invisible");
        },
        [] { Debug::SetDeveloperConsoleVisible(!Debug::developerConsoleVisible()); });
    // Static, because the engine's handler can still point to it after the menu is gone. The
    // lambdas can also use it without a capture.
    static MutedLog muted;
    menu.Add([] { return std::string("Engine Logger: ") + (muted.IsInUse() ? "Disabled" : "Enabled"); },
             [] { muted.Switch(); });
    menu.Add([] { return base::Format("Console Inited {0}", bool(Console::TryInstance())); },
             [] { Console::InitInstance(); });
    AddFilterSwitch(
        menu, "EngineLogger", [] { return EngineStaticSettings::EngineFilteredLogger().Filter(); },
        [](auto filter) { EngineStaticSettings::EngineFilteredLogger().SetFilter(std::move(filter)); });
    AddFilterSwitch(menu, "MPLogger", &MPLogger::Filter, &MPLogger::SetFilter);
    menu.Add("Print info about logs", [] {
        BX::Core::Logger::LogWarning(base::Format("Logs and crash reports: {0} files, {1} bytes",
                                                  ZRCrashReporter::Instance().GetAllLogsAndCrashes().Count(),
                                                  ZRCrashReporter::Instance().CheckLogs()));
    });
    menu.Add("Remove all logs", [] { ZRCrashReporter::Instance().DeleteLogs(); });
    menu.Add("Log Animation Stats",
             [] { GetBattleRenderer().CharactersRenderer->AnimationManager.LogAnimationStats(); });
}

// ---- Bundles

void ZRDebugMenu::AddBundleTests(Menu& menu) {
    // Decided once, when the menu is built. Without a scene bundle the two local items don't exist
    // at all.
    if (ZRApplication::IsSceneBundleUsed()) {
        menu.Add([this] { return "Local Bundle Last Test: " + _localBundleLoadResult; });
        menu.Add("Local Bundle Load Test", [this] { StartRoutine(TestLocalBundleLoad()); });
    }
    menu.Add("Web Bundle Load Test", [this] {
        // Starts a routine for each URL without waiting for the previous one, so the downloads can
        // overlap and their results may arrive in a different order.
        for (const std::string& url : _testBundleUrls) StartRoutine(TestBundleLoad(url));
    });
}

/// Measures how long it takes to open an arena's archive.
engine::Routine<> ZRDebugMenu::TestLocalBundleLoad() {
    // Sets the flag and reads its old value in one step. A click during a running test ends here
    // and leaves that test and its result alone.
    if (std::exchange(_isLoadingLocalBundle, true)) co_return;
    // Taken before the archive is requested, so the measured time covers the whole opening.
    const base::TimeSpan start = base::Clock::Device().Elapsed();
    const auto opening = Archive::OpenAsync(engine::Folders::StreamingAssets() / "scenes" /
                                            SceneTypeUtils::ToSceneName(ArenaType::Nemeton));
    co_await opening;
    // Reset before the result is examined. If this came after the early exit below, one failure
    // would block every later test.
    _isLoadingLocalBundle = false;
    // The default result, which the early exit leaves in place and a success overwrites.
    _localBundleLoadResult = "Failed";
    if (!opening->Opened()) co_return; // the error is in the log
    const double seconds = (base::Clock::Device().Elapsed() - start).TotalSeconds();
    _localBundleLoadResult = base::Format("{0} sec", seconds);
    Aldermoor::Logging::AotLog::Information("Loaded test bundle! Time passed: {Seconds} sec", seconds);
}

/// Tests whether players can download the comics at this URL. Logs every result as a failed assertion, even success.
engine::Routine<> ZRDebugMenu::TestBundleLoad(std::string url) {
    // The routine has its own copy of the URL, which stays valid across the wait and is used again
    // in the final message.
    const auto request = HttpHeadersFunctions::Get(url);
    co_await request;
    std::string error;
    // The body is examined only if the request itself succeeded; otherwise an error answer would
    // be reported as a broken archive.
    if (const base::HttpResponse& answer = request->Response(); answer.IsNetworkError() || answer.IsHttpError())
        error = "DownloadComics failed. Request Exception: " + answer.Error;
    else if (!Archive::Open(answer.Body))
        error = "DownloadComics failed. cannot load bundle:It isn't an archive.";
    // An empty error text means success, so each failing case above has to set it.
    BX::Core::Engine::Assert::Throw(error.empty() ? "Success to load bundle for url: " + url
                                                  : "Failed to load bundle for url: " + url + " Error: " + error);
}
