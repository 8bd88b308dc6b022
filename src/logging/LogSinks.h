#pragma once

#include "logging/LogEvent.h"

namespace Aldermoor::Logging {

/// A log that consists of files named Folder/Name + Stamp + ".log". Missing folders are created.
struct LogFile {
    std::string Folder;
    std::string Name;  // all files in the folder with this prefix belong to the log
    std::string Stamp; // distinguishes the files of this run from those of others
    LogEventLevel MinimumLevel{};
    std::string OutputTemplate;
    size_t SizeLimit = 10 << 20;   // a file that would exceed it is renamed with a number
    size_t RetainedFileCount = 31; // older files are deleted

    std::string Path() const { return Folder + "/" + Name + Stamp + ".log"; }
    /// Deletes the oldest files until fewer than RetainedFileCount are left, so that there is room for a new one.
    void DeleteOldFiles() const;
};

/// Events are buffered and written by a thread of the sink, so that logging never blocks the game. If the buffer of
/// 10,000 events is full, the oldest one is dropped. If the file can't be written, the program continues without it,
/// and doesn't report that: the game reads the first line that its servers print.
base::Ref<LogSink> MakeFileSink(const LogFile& file);

/// Writes to stdout immediately.
base::Ref<LogSink> MakeConsoleSink(LogEventLevel minimumLevel, std::string outputTemplate);

}
