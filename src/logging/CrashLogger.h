#pragma once

#include "base/Enum.h"
#include "base/Errors.h"

namespace Aldermoor::Logging {

ENUM(CrashLogWriteCondition, int32_t, Never, Always, IfGlobalLoggerMissed)

struct CrashLoggerOptions {
    CrashLogWriteCondition writeToConsole{};
    CrashLogWriteCondition writeToFile{};
    std::string crashLogRootPath;

    /// Writes a file to "logs/crashes" next to the program, and also to the console if the shared logger is disabled.
    static CrashLoggerOptions Version2();

    bool operator==(const CrashLoggerOptions&) const = default;
    std::string ToString() const;
};

/// Logged instead of a thrown value that isn't an exception. The message is the value's text, if it has one.
BASE_EXCEPTION(NonNativeException, base::Exception, "A value of unknown type was thrown.")

/// Writes every unhandled exception to the shared logger and, depending on the options, to a file of its own and to the
/// console. When the process exits, it closes the shared logger, so that queued events reach their files.
class CrashLogger {
public:
    /// Keeps the current options, which are Version2 by default.
    static void Activate();
    /// Throws ArgumentException if the options are invalid, and keeps the current ones.
    static void Activate(CrashLoggerOptions options);
};

}
