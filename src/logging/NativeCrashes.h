#pragma once

#include "logging/LogEvent.h"

namespace Aldermoor::Logging {

/// What an error that nobody handled leaves behind, a crash of the program itself leaves too: when SIGSEGV, SIGABRT or
/// their like end it, a report tells the signal, the stack and the last lines of the log.
struct NativeCrashes {
    /// From now on. `description` says what has crashed, and in which version. The report is made in `folder` and named
    /// `prefix`, the time of this call and ".log".
    static void ReportTo(const std::string& folder, const std::string& prefix, const std::string& description);

    /// Keeps the last lines for the report.
    static base::Ref<LogSink> MakeSink(LogEventLevel minimumLevel, std::string outputTemplate);
};

}
