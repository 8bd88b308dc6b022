#include "standin/StoreFile.h"

#include "base/Clock.h"
#include "logging/AotLog.h"

namespace StandIn {

using Aldermoor::Logging::AotLog;

/// The database knows whether its pages belong together, but not whether a text is still the one that was written.
static Database OpenWhole(const std::filesystem::path& file) {
    Database database(file);
    database.Run("CREATE TABLE IF NOT EXISTS records (kind TEXT NOT NULL, id INTEGER NOT NULL, key TEXT, "
                 "record TEXT NOT NULL, PRIMARY KEY (kind, id), UNIQUE (kind, key))");
    database.Run("CREATE TABLE IF NOT EXISTS numbers (kind TEXT PRIMARY KEY, last INTEGER NOT NULL)");
    database.Run("CREATE TABLE IF NOT EXISTS damaged (kind TEXT, id INTEGER, key TEXT, record TEXT)");
    if (!database.Run("SELECT 1 FROM records WHERE NOT json_valid(record) LIMIT 1").empty())
        throw DatabaseException("The records in '" + file.string() + "' are damaged.", true);
    return database;
}

/// Mostly a page is bad, and some records with it. They are read one by one, since a search ends at the first bad one.
/// Without the numbers the rescue is no use: new things would get those that others have.
static void Rescue(const std::string& damaged, Database& into) {
    Database from(damaged, false);
    into.Run("BEGIN");
    for (const auto& number : from.Run("SELECT kind, last FROM numbers"))
        into.Run("INSERT INTO numbers VALUES (?, ?)", number);
    const auto last = std::get<int64_t>(from.Run("SELECT ifnull(max(rowid), 0) FROM records").at(0).at(0));
    int64_t saved = 0;
    for (int64_t row = 1; row <= last; ++row) try {
            for (const auto& record : from.Run("SELECT kind, id, key, record FROM records "
                                               "WHERE rowid = ? AND json_valid(record)",
                                               {row})) {
                into.Run("INSERT INTO records VALUES (?, ?, ?, ?)", record);
                ++saved;
            }
        } catch (const DatabaseException&) { // it is lost
        }
    into.Run("COMMIT");
    AotLog::Warning("{Count} records could be saved.", saved);
}

static std::filesystem::path CopyOf(const std::filesystem::path& file) { return file.string() + ".copy"; }

static void PutFileAside(const std::filesystem::path& file, const std::filesystem::path& aside) {
    AotLog::Error(std::current_exception(), "The accounts in {File} are damaged. They now lie in {Aside}.",
                  file.string(), aside.string());
    std::filesystem::rename(file, aside);
    std::filesystem::remove(file.string() + "-shm");
    if (std::filesystem::exists(file.string() + "-wal")) // the last changes
        std::filesystem::rename(file.string() + "-wal", aside.string() + "-wal");
}

static std::optional<Database> GoBackToCopy(const std::filesystem::path& file) {
    if (!std::filesystem::exists(CopyOf(file))) return {};
    try {
        std::filesystem::copy_file(CopyOf(file), file);
        return OpenWhole(file);
    } catch (const std::exception&) {
        AotLog::Error(std::current_exception(), "Its copy is no use either.");
        std::filesystem::remove(file);
        return {};
    }
}

/// A file that is no whole database would keep everybody out for ever.
Database OpenStoreFile(const std::filesystem::path& file, StoreLoss& loss) {
    const std::string aside =
        file.string() + ".damaged-" + base::Clock::Device().UtcNow().ToString("yyyy-MM-ddTHHmmss");
    try {
        return OpenWhole(file);
    } catch (const DatabaseException& error) {
        if (!error.IsDamaged) throw;
        PutFileAside(file, aside);
    }
    loss = StoreLoss::SinceTheCopy;
    if (std::optional<Database> copy = GoBackToCopy(file)) return *std::move(copy);
    loss = StoreLoss::SomeRecords;
    Database fresh = OpenWhole(file);
    try {
        Rescue(aside, fresh);
    } catch (const DatabaseException&) {
        AotLog::Error(std::current_exception(), "Nothing could be saved.");
        if (fresh.IsInTransaction()) fresh.Run("ROLLBACK");
    }
    return fresh;
}

std::filesystem::file_time_type TimeOfCopy(const std::filesystem::path& file) {
    std::error_code isMissing;
    const auto time = std::filesystem::last_write_time(CopyOf(file), isMissing);
    return isMissing ? std::filesystem::file_time_type::min() : time;
}

void CopyStoreFile(Database& store, const std::filesystem::path& file) {
    const std::string next = CopyOf(file).string() + "-next";
    std::filesystem::remove(next); // the servers were killed
    store.Run("VACUUM INTO ?", {next});
    OpenWhole(next); // it is good, and on the disk
    std::filesystem::rename(next, CopyOf(file));
}

}
