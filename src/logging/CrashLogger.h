#pragma once

#include "base/Enum.h"
#include "base/Errors.h"

namespace Aldermoor::Logging {

ENUM(CrashLogWriteCondition, int32_t, Never, Always, IfGlobalLoggerMissed)

struct CrashLoggerOptions {
    CrashLogWriteCondition writeToConsole{};
    CrashLogWriteCondition writeToFile{};
    std::string crashLogRootPath;

    /// A file in "logs/crashes" beside the program, and the console as well when the shared logger is silent.
    static CrashLoggerOptions Version2();

    bool operator==(const CrashLoggerOptions&) const = default;
    std::string ToString() const;
};

/// Stands in the log for a thrown value that is no exception; its message is the value's text.
BASE_EXCEPTION(NonNativeException, base::Exception, "A value of unknown type was thrown.")

/// Writes every error that nobody handled to the shared logger and, as the options say, to a file of its own and to the
/// console. When the process ends, it closes the shared logger, so that queued events reach their files.
class CrashLogger {
public:
    /// Keeps the options in force; the first time these are Version2.
    static void Activate();
    /// Throws ArgumentException for options that can't work, and then changes nothing.
    static void Activate(CrashLoggerOptions options);
};

}
