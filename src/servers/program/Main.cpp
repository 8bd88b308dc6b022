#include "async/ThreadSyncContext.h"
#include "base/Clock.h"
#include "base/EndSignal.h"
#include "base/File.h"
#include "base/Limits.h"
#include "base/Text.h"
#include "base/Unhandled.h"
#include "game/balance/BalanceManager.h"
#include "game/data/web/ZRCryptoUtils.h"
#include "logging/AotLog.h"
#include "logging/LogSinks.h"
#include "net/core/LocalPort.h"
#include "servers/program/Servers.h"

#include <sys/stat.h>

// The servers of the game, for players on this machine and for friends on other machines. The game starts this program
// and reads its address from the output. It doesn't have to stop the program, which ends together with the game.

namespace {
using namespace Aldermoor::Logging;

constexpr char Usage[] =
    "Usage: %s FOLDER [--content DIR] [--port N] [--alone | --listen ADDRESS]\n"
    "  FOLDER         where accounts, villages, friends and clans are kept\n"
    "  --content DIR  the game's content (default: ./content)\n"
    "  --port N       the port to listen on. The default is 8470 with --listen, and otherwise the last one\n"
    "                 used, or any free one\n"
    "  --alone        for a single player: simulate the logins of Facebook, VK and Apple, where you can sign in\n"
    "                 as anybody\n"
    "  --listen ADDRESS\n"
    "                 let friends on other machines play too. ADDRESS is this machine's address, such as\n"
    "                 192.168.1.20. Send them the link that is printed. They connect to TCP port N and to the next\n"
    "                 eight UDP ports\n";

struct Options {
    std::filesystem::path Folder;
    std::filesystem::path Content = "content";
    std::optional<uint16_t> Port;
    bool IsAlone = false;
    std::string Listen; ///< if empty, only players on this machine can connect
};

/// Returns nullopt if the arguments are invalid.
std::optional<Options> ReadOptions(std::span<char*> arguments) {
    Options options;
    for (size_t i = 0; i < arguments.size(); ++i) {
        const std::string_view argument = arguments[i];
        if (argument == "--content" && ++i < arguments.size())
            options.Content = arguments[i];
        else if (argument == "--port" && ++i < arguments.size() && base::TryParse<uint16_t>(arguments[i]))
            options.Port = base::TryParse<uint16_t>(arguments[i]);
        else if (argument == "--alone")
            options.IsAlone = true;
        else if (argument == "--listen" && ++i < arguments.size())
            options.Listen = arguments[i];
        else if (options.Folder.empty() && !argument.starts_with("-"))
            options.Folder = argument;
        else
            return {};
    }
    const bool isConsistent = !options.IsAlone || options.Listen.empty();
    return !options.Folder.empty() && isConsistent ? std::optional(options) : std::nullopt;
}

/// Returns the secret from the last link for friends, so that the link stays the same until somebody deletes its file.
base::Bytes ReadInviteSecret(const std::filesystem::path& folder) {
    const auto link = folder / "link";
    const auto key = exists(link) ? base::InviteKey::FindIn(base::ReadTextFile(link)) : std::nullopt;
    return key ? key->Secret : base::Bytes();
}

/// Returns the port for friends, or nullopt if they can't connect.
std::optional<GameServers::Servers::Options::FriendsPort> MakeFriendsPort(const Options& options) {
    if (options.Listen.empty()) return {};
    BX::Network::RequireReachable(options.Listen);
    return {{.Address = options.Listen,
             .Port = options.Port.value_or(BX::Network::FriendsPort),
             .Key = base::Make<BX::Network::WebSockets::ServerKey>(options.Folder / "key.pem",
                                                                   ReadInviteSecret(options.Folder))}};
}

void StartLog(const std::filesystem::path& folder) {
    AotLog::SetLogger(
        AotLogger({MakeFileSink({.Folder = folder / "logs",
                                 .Name = "Servers_",
                                 .Stamp = base::Clock::Device().Now().ToString("yyyy-MM-ddTHHmmss.fff"),
                                 .MinimumLevel = LogEventLevel::Information,
                                 .OutputTemplate = "{Timestamp} {Level:u3} {Message:lj}{NewLine}{Exception}"})},
                  {}));
}

/// Reads the key that clients also use.
void ReadKeys(const std::filesystem::path& content) {
    const base::Json keys = base::Json::Parse(base::ReadTextFile(content / "keys.json"), base::JsonSource::HandWritten);
    ZR_Core::ZRCryptoUtils::Init({.DeviceInfoIntegrity = keys["DeviceInfoIntegrity"].Get<std::string>()});
}

void LogFailure() { AotLog::Error(std::current_exception(), "An error occurred in a server. It continues."); }

/// True if the player has started the game again.
bool IsRequested(const std::filesystem::path& folder) {
    try {
        base::File(folder / base::RequestFile, base::File::Access::Update);
    } catch (const base::FileInUseException&) {
        return true;
    } catch (const base::IOException&) { // the disk is full
    }
    return false;
}

/// When the player closes the game, friends may still be in a battle. Runs the servers until it is over and the friends
/// have had time to see its result in their villages, but no longer than until the player starts the game again. No
/// other battles begin.
void RunForFriends(GameServers::Servers& servers, Duskel::Async::ThreadSyncContext& thread,
                   const std::filesystem::path& folder, const base::CancellationToken& end) {
    constexpr std::chrono::minutes TimeForResult(1), TimeForBattle(15); // without the limit, a full disk would delay it
    const base::Clock& clock = base::Clock::Device();
    const base::TimeSpan latestEnd = clock.Elapsed() + TimeForBattle;
    const auto runWhile = [&](auto isNeeded) {
        while (!end.IsCancellationRequested() && !IsRequested(folder) && isNeeded()) {
            thread.Tick(&LogFailure);
            base::Thread::Sleep(std::chrono::milliseconds(10));
        }
    };
    runWhile([&] { return servers.Lobby->IsStartingBattle(); }); // its players get its address from the lobby
    servers.Battles->Close();
    thread.RunTask([&] { return servers.Lobby->StopAsync(); }, &LogFailure);
    runWhile([&, deadline = clock.Elapsed()]() mutable {
        if (!servers.Battles->IsEmpty()) deadline = std::min(clock.Elapsed() + TimeForResult, latestEnd);
        return clock.Elapsed() < deadline;
    });
}

void Run(const Options& options) {
    umask(S_IRWXG | S_IRWXO); // only the current user can read the accounts
    // While starting takes long, the game shows the reason.
    GameServers::ReportStoreWork = &base::ReportProgressToParent;
    std::filesystem::create_directories(options.Folder);
    const base::EndSignals end = base::WatchForTermination();
    StartLog(options.Folder);
    const auto errors = base::Unhandled::Subscribe(
        [](base::UnhandledKind, const std::exception_ptr& error) { AotLog::Error(error, "Unhandled error."); });
    ReadKeys(options.Content);
    // This also limits the size of messages after decompression.
    BX::Network::NetMessageRaw::MaxReceivedSize = base::Limits::VillageMessage;
    const GameServers::BalanceSite balance(options.Content / "balance");
    ZR_Core::Managers::BalanceManager::Instance().Load(balance, {});

    const auto thread = base::Make<Duskel::Async::ThreadSyncContext>();
    const base::SyncContextScope scope(thread);
    GameServers::Servers servers({.Content = options.Content,
                                  .SimulatesExternalLogins = options.IsAlone,
                                  .StartsWithTutorial = true,
                                  .File = options.Folder / "servers.db",
                                  .ReportsFolder = options.Folder / "reports",
                                  .LettersFolder = options.Folder / "letters",
                                  .Port = options.Listen.empty() ? options.Port : std::nullopt,
                                  .Friends = MakeFriendsPort(options),
                                  .Thread = thread,
                                  .Balance = balance,
                                  // Battle hosts read their own copy of the balance.
                                  .Battles = GameServers::Battles::Settings{.Folder = options.Folder / "battles",
                                                                            .Content = options.Content,
                                                                            .Balance = options.Folder / "balance"},
                                  .HasSocialBots = true,
                                  .SetsGameTime = true});
    servers.Store->EnableBackups();
    const std::string& link = servers.Link();
    if (!link.empty()) base::WriteFile(options.Folder / "link", base::AsBytes(link), base::FilePermissions::OwnerOnly);
    base::ReportToParent(servers.Url()); // the game reads the link from its file
    if (!link.empty()) std::printf("Friends join with: ./run --server %s\n", link.c_str());
    std::fflush(stdout);
    AotLog::Information("The servers are listening at {Url}.", servers.Url());
    thread->Run(end.ParentEnded, &LogFailure);
    if (!link.empty()) RunForFriends(servers, *thread, options.Folder, end.ExitRequested);
    thread->RunTask([&] { return servers.StopAsync(); }, &LogFailure);
    thread->Tick(&LogFailure); // runs the tasks that are left, which would otherwise keep the servers alive
    AotLog::Information("The servers have stopped.");
}
}

int main(int count, char** arguments) {
    const auto options = ReadOptions({arguments + 1, size_t(count - 1)});
    if (!options) {
        std::fprintf(stderr, Usage, arguments[0]);
        return 2;
    }
    try {
        Run(*options);
        AotLog::Logger().Dispose();
        return 0;
    } catch (const base::FileInUseException&) {
        std::fprintf(stderr, "%s '%s'.\n", base::FolderInUse.data(), options->Folder.c_str());
    } catch (const std::exception& error) {
        std::fprintf(stderr, "The servers can't start. %s\n", error.what());
    }
    return 1;
}
