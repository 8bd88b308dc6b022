#include "app/crashes/CrashReporter.h"
#include "app/device/BXInfoHelperCombo.h"
#include "app/launch/EngineStaticSettings.h"
#include "app/launch/ZRApplication.h"
#include "app/profile/FriendLink.h"
#include "base/Errors.h"
#include "base/File.h"
#include "base/Text.h"
#include "base/Thread.h"
#include "base/Unhandled.h"
#include "client/commentary/Commentator.h"
#include "client/connection/LocalServers.h"
#include "engine/app/AllocatorSettings.h"
#include "engine/app/Application.h"
#include "engine/device/DeviceStore.h"
#include "engine/device/Folders.h"
#include "engine/device/Screen.h"
#include "engine/resources/Scenes.h"
#include "engine/routine/MainThread.h"
#include "engine/scene/Project.h"
#include "game/effects/Abilities.h"
#include "logging/AotLog.h"
#include "logging/NativeCrashes.h"
#include "net/core/LocalPort.h"
#include "net/core/Uri.h"

#include <signal.h>

namespace {
using Aldermoor::Logging::AotLog;

constexpr char Usage[] = "Usage: %s [--listen ADDRESS | --server LINK] [--headless] [--log] [--touch] [--frames N]\n"
                         "  --listen ADDRESS\n"
                         "              let friends join you. ADDRESS is this machine's address, such as\n"
                         "              192.168.1.20. Send them the link that is printed\n"
                         "  --server LINK\n"
                         "              join a friend. The game remembers the link until you use --listen\n"
                         "              or --server none\n"
                         "  --headless  run without a window: a bot plays, and the terminal reports what happens\n"
                         "  --log       show the full log in the terminal\n"
                         "  --touch     treat the mouse as a finger, as on a phone\n"
                         "  --frames N  quit after N frames\n";

struct Options {
    bool WantsHelp = false;
    bool IsHeadless = false;
    bool ShowsLog = false;
    bool IsMouseFinger = false;
    std::string Listen, Server; ///< empty if not given
    int64_t FrameLimit = std::numeric_limits<int64_t>::max();
};

/// Returns nullopt if the arguments are invalid.
std::optional<Options> ReadOptions(std::span<char*> arguments) {
    Options options;
    for (size_t i = 0; i < arguments.size(); ++i) {
        const std::string_view argument = arguments[i];
        if (argument == "--help" || argument == "-h") {
            options.WantsHelp = true;
        } else if (argument == "--headless") {
            options.IsHeadless = true;
        } else if (argument == "--log") {
            options.ShowsLog = true;
        } else if (argument == "--touch") {
            options.IsMouseFinger = true;
        } else if (argument == "--frames" && ++i < arguments.size()) {
            options.FrameLimit = base::TryParse<int64_t>(arguments[i]).value_or(-1);
            if (options.FrameLimit < 0) return {};
        } else if (argument == "--listen" && ++i < arguments.size()) {
            options.Listen = arguments[i];
        } else if (argument == "--server" && ++i < arguments.size()) {
            options.Server = arguments[i];
        } else {
            return {};
        }
    }
    if (!options.Listen.empty() && !options.Server.empty()) return {};
    return options;
}

/// Prints a line in the terminal.
void PrintMessage(const std::string& line) {
    std::puts(base::WithoutControls(line).c_str());
    std::fflush(stdout);
}

/// Throws if friends can't reach this machine at the address. The servers of the last game may still be ending.
void RequireReachable(const std::string& address) {
    std::optional<base::File> request;
    for (int tries = 50;; --tries) try {
            return BX::Network::RequireReachable(address, BX::Network::FriendsPort);
        } catch (const BX::Network::PortTakenException&) {
            if (tries == 0) throw;
            if (!request) request = LocalServers::RequestFolder();
            base::Thread::Sleep(std::chrono::milliseconds(100));
        }
}

/// Selects the servers that store the player's village: those on this machine, or a friend's.
void ChooseServers(const Options& options) {
    if (!options.Listen.empty()) {
        auto& servers = LocalServers::Instance();
        servers.FriendsAddress = options.Listen;
        servers.EventOpenToFriends +=
            [](const std::string& link) { PrintMessage("Friends join you with: ./run --server " + link); };
    } else {
        FriendLink::Choose(options.Server); // without this option, the last choice stays
    }
    if (const std::string link = FriendLink::Current(); !link.empty())
        PrintMessage("You are playing on the servers at " + BX::Network::Uri::Parse(link).Host +
                     ". To go back to your own village: ./run --server none");
}

/// Prevents a second instance with the same data folder. The two could share its settings (see engine::DeviceStore),
/// but not its other files.
base::File LockDataFolder() {
    engine::Folders::MakePersistentData();
    try {
        return base::File(engine::Folders::PersistentData / "running", base::File::Access::Update);
    } catch (const base::FileInUseException&) {
        throw base::Exception("Another copy is already running.");
    } catch (const base::IOException&) {
        throw base::Exception("The game can't write to '" + engine::Folders::PersistentData.string() + "'.");
    }
}

/// Loads the first scene, whose launcher starts the game. Remembers whether the player uses full screen.
void RunApplication(const Options& options, engine::DeviceStore& settings) {
    constexpr const char* FullScreen = "FullScreen";
    std::optional<engine::Application> application;
    try {
        application.emplace(
            engine::ApplicationOptions{.IsHeadless = options.IsHeadless, .IsMouseFinger = options.IsMouseFinger});
    } catch (const base::InvalidOperationException& error) {
        throw base::Exception(error.Message() + "\nTo watch a bot play without a window: ./run --headless");
    }
    PrintMessage("Rimehold " + BXInfoHelperCombo::BundleVersion() + ". Its log is in " +
                 (engine::Folders::PersistentData / "logs").string());
    if (options.IsHeadless) {
        PrintMessage("A bot plays for you, one battle after another. Ctrl+C ends the game.");
        Commentator::Say = PrintMessage;
    }
    engine::Screen& screen = engine::Screen::Current();
    if (!options.IsHeadless && settings.GetInt(FullScreen)) screen.SetSize(screen.NativeSize(), /*isFullScreen*/ true);
    engine::Scenes::LoadAsync("launcher")->EventCompleted += [] {
        if (!BX::Core::SingletonManual<Vevozu::Engine::IApplication>::Instance())
            throw base::Exception("The first scene contains no launcher.");
    };
    application->Run(options.FrameLimit);
    if (!options.IsHeadless) settings.SetInt(FullScreen, screen.IsFullScreen());
}

/// Returns false if the settings couldn't be saved.
bool Run(const Options& options) {
    ChooseServers(options);
    const base::File lock = LockDataFolder();
    if (!options.Listen.empty()) {
        RequireReachable(options.Listen); // after the lock, because another copy would use the port
        FriendLink::Choose("none");       // players who invite friends play in their own village
    }
    EngineStaticSettings::IsLogInTerminal = options.ShowsLog;
    EngineStaticSettings::Init();
    Aldermoor::Logging::NativeCrashes::ReportTo(engine::Folders::PersistentData / "Crashes",
                                                BX::Analytics::Client::CrashReporter::CrashPrefix,
                                                "Rimehold " + BXInfoHelperCombo::BundleVersion());
    AotLog::Information("Rimehold {Version} is starting. Its files are in {Folder}.",
                        BXInfoHelperCombo::BundleVersion(), engine::Folders::PersistentData.string());
    engine::Project::Current(); // throws if the content is missing
    engine::DeviceStore settings(engine::Folders::PersistentData);
    RunApplication(options, settings);
    settings.Save();
    AotLog::Information("Rimehold ends.");
    return settings.IsSaved();
}
}

int main(int count, char** arguments) {
    const auto options = ReadOptions({arguments + 1, size_t(count - 1)});
    if (!options || options->WantsHelp) {
        std::fprintf(options ? stdout : stderr, Usage, arguments[0]);
        return options ? 0 : 2;
    }
    ZR_Core::Ability::CooldownsIgnored = std::getenv("COOLDOWNS_IGNORED"); // for developers: see docs/battle.md
    engine::AllocatorSettings::Configure();
    signal(SIGPIPE, SIG_IGN); // writing to a closed terminal or connection should be an ordinary error
    std::atomic<bool> hasFailed = false;
    const auto errors = base::Unhandled::Subscribe([&](base::UnhandledKind kind, const std::exception_ptr&) {
        if (!base::IsFatal(kind)) return;
        hasFailed = true;
        engine::MainThread::Post(&engine::Application::Quit); // the crash reporter does the same, but may not exist yet
    });
    try {
        if (!Run(*options)) {
            std::fprintf(stderr, "Rimehold couldn't save its settings in '%s'.\n",
                         engine::Folders::PersistentData.c_str());
            return 1;
        }
    } catch (const std::exception& error) {
        std::fprintf(stderr, "Rimehold can't start. %s\n", error.what());
        return 1;
    }
    if (hasFailed)
        std::fprintf(stderr, "Rimehold ended after an error. Its log is in '%s/logs'.\n",
                     engine::Folders::PersistentData.c_str());
    return hasFailed;
}
