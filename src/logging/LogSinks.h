#pragma once

#include "logging/LogEvent.h"

namespace Aldermoor::Logging {

/// A log kept in files Folder/Name + Stamp + ".log". Folders are made when missing.
struct LogFile {
    std::string Folder;
    std::string Name;  // all files of the folder whose names begin so belong to this log
    std::string Stamp; // tells this start's files from those of others
    LogEventLevel MinimumLevel{};
    std::string OutputTemplate;
    size_t SizeLimit = 10 << 20;   // a file that would grow beyond it is put aside under a number
    size_t RetainedFileCount = 31; // the newest ones stay

    std::string Path() const { return Folder + "/" + Name + Stamp + ".log"; }
    /// Deletes the oldest files until fewer than RetainedFileCount are left, so that there is room for a new one.
    void MakeRoom() const;
};

/// Events wait in a buffer of 10,000 and are written by a thread of the sink. When the buffer is full, the oldest event
/// gives way, so that logging never holds up the game. A file that can't be written is reported on the error output,
/// and the game goes on without it.
base::Ref<LogSink> MakeFileSink(const LogFile& file);

/// Writes to the standard output at once.
base::Ref<LogSink> MakeConsoleSink(LogEventLevel minimumLevel, std::string outputTemplate);

}
