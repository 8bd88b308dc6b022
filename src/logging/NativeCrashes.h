#pragma once

#include "logging/LogEvent.h"

namespace Aldermoor::Logging {

/// Writes a report if the process is killed by SIGSEGV, SIGABRT or a similar signal, as CrashLogger does for unhandled
/// exceptions. The report contains the signal, the stack trace and the last lines of the log.
struct NativeCrashes {
    /// Enables the reports. `description` is the name and version of the program. A crash creates the file in `folder`;
    /// its name consists of `prefix`, the time of this call and ".log".
    static void ReportTo(const std::string& folder, const std::string& prefix, const std::string& description);

    /// Creates the sink that keeps the last lines for the report.
    static base::Ref<LogSink> MakeSink(LogEventLevel minimumLevel, std::string outputTemplate);
};

}
