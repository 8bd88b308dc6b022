#pragma once

#include "base/DateTime.h"
#include "base/Enum.h"
#include "base/File.h"
#include "base/Thread.h"
#include "servers/Database.h"

#include <filesystem>

// The file of a store, and a good copy next to it. Even if the servers are killed or the disk fills up at any moment,
// the next start finds the newest readable data: no file is replaced before its successor is completely on disk.
//
//     servers.db            the players' data
//     servers.db.copy       a good copy, some seconds or minutes old. Delete it if you restore an older servers.db
//     servers.db.next       what was recovered from a damaged servers.db. Replaces it, at the latest at the next start
//     servers.db.damaged-…  the latest damaged file, kept for analysis
//     servers.db.new        is being written, and of no use yet

namespace GameServers {

/// The data that players have lost. SinceTheCopy: the changes since the copy was made. SomeRecords: some records, which
/// are now missing or outdated.
ENUM(StoreLoss, int32_t, None, SinceTheCopy, SomeRecords)

/// Called before work that may take minutes: "check" or "repair". Set by the program.
inline void (*ReportStoreWork)(std::string_view work) = [](std::string_view) {};

/// Locks the file for this process. Throws FileInUseException if another process keeps it locked.
base::File LockStoreFile(const std::filesystem::path& file);
/// Opens or creates the file. If it is damaged, recovers what can be read and takes the rest from the copy.
Database OpenStoreFile(const std::filesystem::path& file);

/// Keeps the copy up to date while the servers run. Verifies it on another thread.
class StoreBackup {
public:
    StoreBackup(Database& store, std::filesystem::path file) : m_store(store), m_file(std::move(file)) {}
    StoreBackup(const StoreBackup&) = delete;
    /// Waits for the other thread.
    ~StoreBackup();

    /// Called when the store has changed. Urgent if something was deleted that must not remain in the copy.
    void MarkChanged(bool isUrgent);
    /// Begins the next copy if it is time for that. Must not be called during a transaction of the store.
    void Continue();
    /// Copies the last changes.
    void Finish();

private:
    bool Copy() noexcept;

    Database& m_store;
    const std::filesystem::path m_file;
    bool m_isOutdated = true;
    base::TimeSpan m_nextTime;              // when the next copy may begin
    base::Ref<base::Thread> m_verifyThread; // the thread that verifies and renames a complete copy
};

}
