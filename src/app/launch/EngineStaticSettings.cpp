/*
 * Prepares the process once, before the other code runs: folder for persistent data, log, keys,
 * paths, and finally the logger that the game code writes to. The whole sequence is the
 * initialiser of one local static, so the first call to either public function runs it, and later
 * calls just get the finished logger. The steps build on each other: the log files lie in the
 * folder that is made first, and the later steps can already write to the log.
 */
#include "app/launch/EngineStaticSettings.h"

#include "base/Clock.h"
#include "base/Describe.h"
#include "base/RecordJson.h"
#include "engine/device/Folders.h"
#include "game/data/util/Pathes.h"
#include "game/data/web/StaticSettings.h"
#include "logging/CrashLogger.h"
#include "logging/Debug.h"
#include "logging/LogSinks.h"
#include "logging/NativeCrashes.h"

using namespace Aldermoor::Logging;
using BX::Core::DefaultLogFilter;
using BX::Core::FilteredLogger;
using BX::Core::LogType;

/// Creates a sink for a log file with this format. The file name contains the launch time on a 12-hour clock.
static base::Ref<LogSink> MakeFile(const std::string& folder, const char* name, LogEventLevel level,
                                   const char* outputTemplate) {
    // Evaluated once, at the first call, so that all log files of a launch carry the same time and
    // can be matched.
    static const std::string launchTime = base::Clock::Device().Now().ToString("yyyy-MM-ddThhmmss.fff");
    return MakeFileSink({folder, name, launchTime, level, outputTemplate});
}

static void StartLogs(const std::string& folder) {
    CrashLogger::Activate({.writeToFile = CrashLogWriteCondition::Always, .crashLogRootPath = folder + "/crashes"});
    std::vector sinks{
        NativeCrashes::MakeSink(LogEventLevel::Information, "{Timestamp} {Level:u3} {Message:lj}{NewLine}"),
        MakeFile(folder, "ZR_", LogEventLevel::Information,
                 "Timestamp: {Timestamp}{NewLine}Level: {Level}{NewLine}SourceContext: {SourceContext}{NewLine}"
                 "Message: {Message:lj}{NewLine}Properties: {Properties}{NewLine}{Exception}{NewLine}"),
        MakeFile(folder + "/errors", "ZR_errors_", LogEventLevel::Error,
                 "Timestamp: {Timestamp}{NewLine}Message: {Message:lj}{NewLine}Properties: {Properties}{NewLine}"
                 "{Exception}{NewLine}")};
    if (EngineStaticSettings::IsLogInTerminal)
        sinks.push_back(MakeConsoleSink(LogEventLevel::Information,
                                        "[{Level:u3}] {Timestamp} [{SourceContext}]{NewLine}{Message:lj}{NewLine}"
                                        "{NewLine}Properties: {Properties}{NewLine}{Exception}"));
    // The list of sinks is final here, since it is moved into the logger. The terminal flag is
    // therefore read only once, just above.
    AotLog::SetLogger(AotLogger(std::move(sinks), {base::Make<ThreadIdEnricher>(), base::Make<ThreadNameEnricher>()}));
}

namespace {
/// The keys that the client needs.
struct ClientKeys : ZR_Core::CryptoKeys {
    RECORD(ClientKeys)
};
DESCRIBE(ClientKeys, Required(PasswordPublicKey), Required(EditorPublicKey), Required(BalanceIntegrity),
         Required(DeviceInfoIntegrity), Required(InviteFriendsIntegrity))
}

// Reads through ClientKeys, whose description marks the required keys, but returns only the
// CryptoKeys part of it.
static ZR_Core::CryptoKeys ReadKeys() {
    ClientKeys keys;
    base::ReadJsonFile(keys.AsRecord(), engine::Folders::Content / "keys.json");
    return keys;
}

static void SetPaths() {
    using ZR_Core::PlatformUtils::Pathes;
    Pathes::StreamingAssetsPath = engine::Folders::StreamingAssets() / ""; // ends with a slash
    Pathes::ResourcesPath = engine::Folders::Resources();
    Pathes::ConfigPath = engine::Folders::Content / "config";
    Pathes::CertificatesPath = engine::Folders::Content / "Certificates";
}

// Must run only once, because each call would create another logger and subscribe it to EventLog
// as well, so that messages would arrive twice. The static in EngineFilteredLogger ensures this.
static FilteredLogger& MakeEngineLogger() {
    const auto filter = base::Make<DefaultLogFilter>();
    filter->EnableLayer("", LogType::All);
    filter->EnableLayer("MPLogger", LogType::All);
    filter->EnabledLogTypes = RemoveFlag(LogType::All, LogType::Info);
    // Never destroyed, because EventLog refers to it until the process ends.
    auto& logger = *new FilteredLogger(filter, Method<&BX::Core::LoggerOutputEngine::Log>());
    BX::Core::Logger::EventLog += Method<&FilteredLogger::Log>(&logger);
    return logger;
}

FilteredLogger& EngineStaticSettings::EngineFilteredLogger() {
    // If a step throws, the static remains uninitialised, and the next call repeats all steps from
    // the start. The steps must not call Init or EngineFilteredLogger themselves, since entering
    // the initialiser of a local static recursively is undefined behaviour.
    static FilteredLogger& logger = [&]() -> FilteredLogger& {
        engine::Folders::MakePersistentData();
        StartLogs(engine::Folders::PersistentData / "logs");
        ZR_Core::Utils::StaticSettings::Init(ReadKeys());
        SetPaths();
        return MakeEngineLogger();
    }();
    return logger;
}

void EngineStaticSettings::Init() { EngineFilteredLogger(); }
