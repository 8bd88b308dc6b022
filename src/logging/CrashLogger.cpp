/*
 * Reports errors that nothing caught, both to the shared logger and to a crash log of its own.
 * Activation creates the one Worker, which subscribes to unhandled errors and installs a terminate
 * handler. Both lead to OnCrash, which builds a Fatal event, passes it to AotLog and then lets
 * WriteOwnLog decide about the console and a file. When the process ends, the shared logger is
 * disposed of, so that queued events are still written.
 */
#include "logging/CrashLogger.h"

#include "base/Clock.h"
#include "base/ErrorThrottle.h"
#include "base/File.h"
#include "base/Text.h"
#include "base/Unhandled.h"
#include "logging/LogSinks.h"
#include "logging/MessageTemplate.h"
#include "logging/OutputTemplate.h"

#include <unistd.h>

namespace Aldermoor::Logging {

namespace {
namespace files = std::filesystem;

files::path ProgramPath() {
    std::error_code error;
    // The link leads to the running executable. If it can't be read, a fixed name in the current
    // folder is used, as callers need a file name and a parent folder.
    const files::path path = files::read_symlink("/proc/self/exe", error);
    return error ? files::current_path() / "rimehold" : path;
}

void ValidateWriteCondition(CrashLogWriteCondition condition, const char* argumentName) {
    // A value cast from an integer may lack a name, which marks it as invalid.
    if (base::EnumName(condition).empty())
        throw base::ArgumentException("Crash log write condition " + base::EnumText(condition) + " is not valid.",
                                      argumentName);
}

void ValidatePath(const std::string& path, const char* argumentName) {
    if (path.empty()) throw base::ArgumentException("Path is null or empty.", argumentName);
    // The system reads paths as C strings, so it would cut the path off at this character.
    if (const size_t at = path.find('\0'); at != path.npos)
        throw base::ArgumentException(
            base::Format("Path '{0}' contains invalid character '{1}' at {2}.", path, path[at], at), argumentName);
}

/// If the thrown value is a T, formats it and returns true.
template <class T> bool TryRead(const std::exception_ptr& thrown, std::string& text) {
    // The type inside an exception_ptr shows only when it is rethrown and a handler matches.
    try {
        std::rethrow_exception(thrown);
    } catch (T value) { // by value: with Clang, catching a rethrown pointer by reference crashes
        text = base::Format("{0}", value);
        return true;
    } catch (...) {
        return false;
    }
}

/// Wraps thrown values that aren't exceptions.
std::exception_ptr AsException(const std::exception_ptr& thrown) {
    if (base::ErrorAs<std::exception>(thrown)) return thrown;
    const auto read = [&thrown]<class... T>(std::type_identity<T>...) {
        std::string text;
        // Stops at the first type that matches. Handlers don't convert between arithmetic types,
        // so a thrown 42 passes bool and char and is read as int, giving "42".
        const bool isKnown = (TryRead<T>(thrown, text) || ...);
        return std::make_exception_ptr(isKnown ? NonNativeException(text) : NonNativeException());
    };
    return read(std::type_identity<std::string>(), std::type_identity<const char*>(),
                std::type_identity<std::string_view>(), std::type_identity<bool>(), std::type_identity<char>(),
                std::type_identity<int>(), std::type_identity<unsigned>(), std::type_identity<long>(),
                std::type_identity<unsigned long>(), std::type_identity<long long>(),
                std::type_identity<unsigned long long>(), std::type_identity<float>(), std::type_identity<double>());
}

/// Uses dark red in terminals.
void WriteToConsole(const std::string& text) {
    const bool isTerminal = isatty(STDOUT_FILENO);
    // Cleans the text before adding the colour codes, so that these stay intact. Redirected output
    // gets no codes.
    std::fputs(((isTerminal ? "\033[31m" : "") + base::WithoutControls(text) + (isTerminal ? "\033[0m" : "")).c_str(),
               stdout);
    // The process may be about to abort, which needn't flush stdout.
    std::fflush(stdout);
}

/// The file name contains the time on a 12-hour clock. If the file exists already, the text is appended.
void WriteToFile(const std::string& folder, const char* crashName, base::DateTime time, const std::string& text) {
    LogFile file{.Folder = folder, .Name = base::Replace(ProgramPath().filename().string(), ":", "-") + "_"};
    // A crash at 15:04:05.678 UTC gives a stamp that ends in "T030405.678".
    file.Stamp = crashName + time.ToUniversalTime().ToString("_yyyy-MM-ddThhmmss.fff");
    files::create_directories(folder);
    file.DeleteOldFiles();
    base::File(file.Path(), base::File::Access::Append).Write(base::AsBytes(text));
}

bool ShouldWrite(CrashLogWriteCondition condition, bool isGlobalLoggerDisabled) {
    // Never matches neither test, so it gives false.
    return condition == CrashLogWriteCondition::Always ||
           (condition == CrashLogWriteCondition::IfGlobalLoggerMissed && isGlobalLoggerDisabled);
}

/// The process-wide state. Exists from the first activation until the process ends.
class Worker {
public:
    static Worker& Get() {
        // Never destroyed, because the handlers may still use it while the process shuts down.
        static Worker& worker = *new Worker;
        return worker;
    }

    void SetOptions(CrashLoggerOptions options) {
        std::lock_guard guard(m_lock);
        m_options = std::move(options);
    }

private:
    Worker() {
        m_errors = base::Unhandled::Subscribe([this](base::UnhandledKind kind, const std::exception_ptr& error) {
            // Screen errors that the throttle already knows are dropped; other kinds are reported
            // each time.
            if (kind == base::UnhandledKind::Screen && !m_screenErrorThrottle.IsNew(error)) return;
            OnCrash(kind == base::UnhandledKind::Unobserved ? "UnobservedTaskException" : "UnhandledException", error);
        });
        m_nextTerminateHandler = std::set_terminate(&OnTerminate);
        // Looks up the logger at exit, so it closes the one that was set last.
        std::atexit([] { AotLog::Logger().Dispose(); });
    }

    /// Logs exceptions that can't be caught anywhere, such as one thrown by a destructor.
    static void OnTerminate() {
        static std::atomic<bool> wasCalled = false; // prevents recursion if the code below fails
        if (!wasCalled.exchange(true)) {
            // Null if std::terminate was called without an active exception; then the logger is
            // just closed.
            if (const auto error = std::current_exception()) Get().OnCrash("UnhandledException", error);
            // Functions registered with atexit don't run on abort, so the queue has to be written
            // here.
            AotLog::Logger().Dispose();
        }
        // A terminate handler must not return. The previous one, by default abort, ends the
        // process.
        Get().m_nextTerminateHandler();
    }

    void OnCrash(const char* crashName, const std::exception_ptr& thrown) {
        const base::DateTime now = base::Clock::Device().Now();
        // Takes a copy of the options, so the lock isn't held during slow writes.
        const auto [options, previous] = RecordRaise(now);
        LogEvent event{LogEventLevel::Fatal,
                       now,
                       "Unhandled exception raised at {RaiseTimestamp}.",
                       AsException(thrown),
                       {{"RaiseTimestamp", now.ToString(TimestampPattern)}}};
        if (previous) {
            event.MessageTemplate += " Previous raise was at {PreviousRaiseTimestamp}.";
            event.Properties.push_back({"PreviousRaiseTimestamp", previous->ToString(TimestampPattern)});
        }
        AotLog::Logger().Write(event);
        WriteOwnLog(options, crashName, event);
    }

    /// Returns the current options and the time of the previous crash.
    std::pair<CrashLoggerOptions, std::optional<base::DateTime>> RecordRaise(base::DateTime now) {
        std::lock_guard guard(m_lock);
        // Reads and replaces the time under one lock, so simultaneous crashes don't both claim the
        // same predecessor. The first crash gets nullopt, the second the time of the first.
        return {m_options, std::exchange(m_previousRaise, now)};
    }

    static void WriteOwnLog(const CrashLoggerOptions& options, const char* crashName, const LogEvent& event) {
        const std::string text = OutputTemplate("[[CRASH]] {Message:lj}{NewLine}{Exception}{NewLine}").Render(event);
        // Fatal is the highest level, so a logger that disables it writes nothing. This holds for
        // AotLogger::None, which is in place until SetLogger is called.
        const bool isGlobalLoggerDisabled = !AotLog::Logger().IsEnabled(LogEventLevel::Fatal);
        if (ShouldWrite(options.writeToConsole, isGlobalLoggerDisabled)) WriteToConsole(text);
        if (!ShouldWrite(options.writeToFile, isGlobalLoggerDisabled)) return;
        try {
            WriteToFile(options.crashLogRootPath, crashName, event.Timestamp, text);
        } catch (const std::exception& error) {
            // Includes the crash text, so that it isn't lost along with the file.
            std::fprintf(stderr, "%sThe crash log can't be written: %s\n", text.c_str(), error.what());
        }
    }

    // Guards m_options and m_previousRaise.
    std::mutex m_lock;
    CrashLoggerOptions m_options = CrashLoggerOptions::Version2();
    std::optional<base::DateTime> m_previousRaise;
    base::ErrorThrottle m_screenErrorThrottle;
    base::Unhandled::Subscription m_errors;
    std::terminate_handler m_nextTerminateHandler = nullptr;
};
}

CrashLoggerOptions CrashLoggerOptions::Version2() {
    return {CrashLogWriteCondition::IfGlobalLoggerMissed, CrashLogWriteCondition::Always,
            ProgramPath().parent_path() / "logs/crashes"};
}

std::string CrashLoggerOptions::ToString() const {
    return base::Format("CrashLoggerOptions {{ writeToConsole = {0}, writeToFile = {1}, crashLogRootPath = {2} }}",
                        writeToConsole, writeToFile, crashLogRootPath);
}

// If the worker exists already, this changes nothing and keeps its options.
void CrashLogger::Activate() { Worker::Get(); }

void CrashLogger::Activate(CrashLoggerOptions options) {
    // Checked before Get(), so invalid options throw before handlers are installed or earlier
    // options replaced.
    ValidateWriteCondition(options.writeToConsole, "options.writeToConsole");
    ValidateWriteCondition(options.writeToFile, "options.writeToFile");
    // With Never, the path isn't used and may be empty.
    if (options.writeToFile != CrashLogWriteCondition::Never)
        ValidatePath(options.crashLogRootPath, "options.crashLogRootPath");
    Worker::Get().SetOptions(std::move(options));
}

}
