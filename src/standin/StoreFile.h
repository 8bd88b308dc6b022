#pragma once

#include "base/DateTime.h"
#include "base/Enum.h"
#include "base/File.h"
#include "base/Thread.h"
#include "standin/Database.h"

#include <filesystem>

// The file of a store, and a good copy next to it. Even if the servers are killed or the disk fills up at any moment,
// the next start finds the newest readable data: no file is replaced before its successor is completely on disk.
//
//     servers.db            the players' data
//     servers.db.copy       a good copy, usually some seconds old. Delete it if you restore an older servers.db
//     servers.db.next       what could be recovered from a damaged servers.db. Replaces it at the next start
//     servers.db.damaged-…  a damaged file, kept for analysis
//     servers.db.new        is being written, and of no use yet

namespace StandIn {

/// The data that players have lost: everything since the copy was made, or some records, of which the copy had at best
/// an earlier version.
ENUM(StoreLoss, int32_t, None, SinceTheCopy, SomeRecords)

/// Called before work that may take minutes: "check" or "repair". Set by the program.
inline void (*TellStoreWork)(std::string_view work) = [](std::string_view) {};

/// Locks the file for this process. Throws FileInUseException if another process keeps it locked.
base::File LockStoreFile(const std::filesystem::path& file);
/// Opens or creates the file. If it is damaged, recovers what can be read and takes the rest from the copy.
Database OpenStoreFile(const std::filesystem::path& file);

/// Keeps the copy up to date while the servers run: writes a few pages at a time, and verifies the result on another
/// thread.
class StoreCopy {
public:
    StoreCopy(Database& store, std::filesystem::path file) : m_store(store), m_file(std::move(file)) {}
    StoreCopy(const StoreCopy&) = delete;
    /// Waits for the other thread.
    ~StoreCopy();

    /// Called when the store has changed. Urgent if something was deleted that must not remain in the copy.
    void Note(bool isUrgent);
    /// Copies a little, if there is anything to do. Must not be called during a transaction of the store.
    void GoOn();
    /// Completes the copy.
    void Finish();

private:
    bool Grow(base::TimeSpan latest) noexcept;

    Database& m_store;
    const std::filesystem::path m_file;
    bool m_isOld = true;
    base::TimeSpan m_next; // when the next copy may begin
    std::optional<DatabaseCopy> m_growing;
    base::Ref<base::Thread> m_naming; // the thread that verifies and renames a complete copy
};

}
