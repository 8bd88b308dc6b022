#pragma once

#include "base/DateTime.h"
#include "base/Enum.h"
#include "base/File.h"
#include "base/Thread.h"
#include "standin/Database.h"

#include <filesystem>

// The file of a store, and the good copy beside it. Whatever kills the servers or fills the disk, and at whatever step,
// the next start finds the newest that can be read: nothing gives way before its successor lies on the disk whole.
//
//     servers.db            what players have
//     servers.db.copy       a good copy, mostly some seconds old. Who puts an older servers.db there takes it away
//     servers.db.next       what could be read of a damaged servers.db. It counts as long as it is there
//     servers.db.damaged-…  such a one, for people to look at
//     servers.db.new        is being written, and worth nothing yet

namespace StandIn {

/// What players have lost: all of the time since the copy, or some records, of which the copy had an earlier state at
/// best.
ENUM(StoreLoss, int32_t, None, SinceTheCopy, SomeRecords)

/// Hears of work that may take minutes: "check" or "repair". Set by the program.
inline void (*TellStoreWork)(std::string_view work) = [](std::string_view) {};

/// Whoever has it may use the file. Throws FileInUseException when others don't end.
base::File LockStoreFile(const std::filesystem::path& file);
/// Opens or makes it. In place of a damaged one comes what can be read of it, and for the rest the copy.
Database OpenStoreFile(const std::filesystem::path& file);

/// Keeps the copy up to date while players go on: it grows by a few pages at a time, and is checked on another thread.
class StoreCopy {
public:
    StoreCopy(Database& store, std::filesystem::path file) : m_store(store), m_file(std::move(file)) {}
    StoreCopy(const StoreCopy&) = delete;
    /// Waits for the other thread.
    ~StoreCopy();

    /// Something has changed. It is urgent when something has gone that nobody must find any more.
    void Note(bool isUrgent);
    /// Does a little, if there is anything to do. Not while the store is in a transaction.
    void GoOn();
    /// Does it all.
    void Finish();

private:
    bool Grow(base::TimeSpan latest) noexcept;

    Database& m_store;
    const std::filesystem::path m_file;
    bool m_isOld = true;
    base::TimeSpan m_next; // when another one may begin
    std::optional<DatabaseCopy> m_growing;
    base::Ref<base::Thread> m_naming; // it has all pages
};

}
