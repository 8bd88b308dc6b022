#include "servers/StoreFile.h"

#include "base/Clock.h"
#include "base/File.h"
#include "logging/AotLog.h"

namespace GameServers {

using Aldermoor::Logging::AotLog;
using std::filesystem::path;

static path BackupPath(const path& file) { return file.string() + ".copy"; }
static path RepairedPath(const path& file) { return file.string() + ".next"; }
static path TemporaryPath(const path& file) { return file.string() + ".new"; }

static bool HasContent(const path& file) { return exists(file) && file_size(file) > 0; }
/// Frees the space, in case the disk is full.
static void DeleteTemporary(const path& file) noexcept {
    std::error_code ignored;
    std::filesystem::remove(TemporaryPath(file), ignored);
}

base::File LockStoreFile(const path& file) {
    for (int tries = 100;; --tries) try {
            return base::File(file.string() + ".lock", base::File::Access::Update, base::FilePermissions::OwnerOnly);
        } catch (const base::FileInUseException&) {
            if (tries == 0) throw;
            base::Thread::Sleep(std::chrono::milliseconds(10)); // the process that has locked it may be ending
        }
}

// ---- Intact databases

static void MakeTables(Database& database) {
    database.Run("CREATE TABLE IF NOT EXISTS records (kind TEXT NOT NULL, id INTEGER NOT NULL, key TEXT, "
                 "record TEXT NOT NULL, PRIMARY KEY (kind, id), UNIQUE (kind, key))");
    database.Run("CREATE TABLE IF NOT EXISTS numbers (kind TEXT PRIMARY KEY, last INTEGER NOT NULL)"); // last IDs
    database.Run("CREATE TABLE IF NOT EXISTS damaged (kind TEXT, id INTEGER, key TEXT, record TEXT)"); // for analysis
    database.Run("CREATE TABLE IF NOT EXISTS losses (loss INTEGER NOT NULL)"); // not reported to players yet
}

/// Records keep their row numbers, because MergeRecords compares them.
constexpr Sql InsertRecord = "INSERT OR IGNORE INTO records (rowid, kind, id, key, record) VALUES (?, ?, ?, ?, ?)";

/// SQLite's check covers the structure of the pages, but not whether the texts are still valid.
static void CheckRecords(Database& database) {
    if (!database.Run("SELECT 1 FROM records WHERE json_valid(record) IS NOT 1 LIMIT 1").empty())
        throw DatabaseException("Some records are damaged.", /*isDamaged*/ true);
}

/// Gives the new file its final name once it is verified and flushed to disk.
static void VerifyAndRename(const path& file, const path& name) {
    Database content = Database::OpenToRead(TemporaryPath(file));
    content.CheckIntegrity();
    CheckRecords(content);
    base::File(TemporaryPath(file), base::File::Access::Append).FlushToDisk();
    std::filesystem::rename(TemporaryPath(file), name);
}

// ---- Damaged databases

/// Each copy has its own number. The store has the same number or a later one.
constexpr Sql NextBackupNumber =
    "INSERT INTO numbers VALUES ('copies', 1) ON CONFLICT (kind) DO UPDATE SET last = last + 1";
/// Also reads the number without the index, because half a damaged page of that may hide it.
constexpr Sql BackupNumber = "SELECT CAST(ifnull(max(last), 0) AS INTEGER) FROM "
                             "(SELECT last FROM numbers WHERE kind = 'copies' UNION ALL "
                             "SELECT last FROM numbers NOT INDEXED WHERE kind = 'copies')";
/// An upper limit for the records that are added between two copies.
constexpr int64_t MaxRecordsSinceBackup = 1'000;

namespace {
/// A database in which some or all pages may be damaged.
class DamagedDatabase {
public:
    using Rows = std::vector<Database::Row>;

    explicit DamagedDatabase(std::optional<Database> database) : m_database(std::move(database)) {}
    /// Returns nullopt if damaged pages prevent the query.
    std::optional<Rows> Read(Sql query, const std::vector<Database::Value>& values = {}) {
        try {
            if (m_database) return m_database->Run(query, values);
        } catch (const DatabaseException& error) {
            if (!error.IsDamaged) throw;
        }
        return std::nullopt;
    }
    std::optional<int64_t> ReadNumber(Sql query) {
        const std::optional<Rows> rows = Read(query);
        return rows ? std::optional(std::get<int64_t>(rows->at(0).at(0))) : std::nullopt;
    }

private:
    std::optional<Database> m_database;
};
}

static DamagedDatabase OpenDamaged(const path& file) {
    if (!HasContent(file)) return DamagedDatabase({}); // opening it would create a file
    try {
        return DamagedDatabase(Database(file, /*mustBeWhole*/ false));
    } catch (const DatabaseException& error) {
        if (!error.IsDamaged) throw;
        return DamagedDatabase({});
    }
}
static DamagedDatabase OpenBackup(const path& file) {
    try {
        return DamagedDatabase(Database::OpenToRead(BackupPath(file)));
    } catch (const DatabaseException&) { // there is no copy
        return DamagedDatabase({});
    }
}

/// Reads the last row ID from the table, or from its index if the table is damaged. Ignores IDs that no store reaches,
/// since a damaged page may contain any number.
static std::optional<int64_t> LastRowOf(DamagedDatabase& from) {
    if (const auto last = from.ReadNumber("SELECT ifnull(max(rowid), 0) FROM records WHERE rowid < 10000000"))
        return last;
    return from.ReadNumber("SELECT ifnull(max(rowid), 0) FROM records INDEXED BY sqlite_autoindex_records_1 "
                           "WHERE rowid < 10000000");
}

/// Copies a single record, since a query over several stops at the first damaged page. Does nothing if it can't be
/// read, or if `newer` has deleted it. A damaged page may seem to lack records, so both indexes must confirm it.
static void CopyRecord(DamagedDatabase& from, int64_t row, DamagedDatabase* newer, Database& into) {
    const auto found = from.Read("SELECT rowid, kind, id, key, record FROM records WHERE rowid = ? AND "
                                 "typeof(kind) = 'text' AND typeof(id) = 'integer' AND json_valid(record) IS 1",
                                 {row});
    for (const Database::Row& record : found.value_or(DamagedDatabase::Rows())) {
        constexpr Sql InIndexes = "SELECT 1 FROM records INDEXED BY sqlite_autoindex_records_1 "
                                  "WHERE kind = ?1 AND id = ?2 UNION ALL "
                                  "SELECT 1 FROM records INDEXED BY sqlite_autoindex_records_2 "
                                  "WHERE kind = ?1 AND key IS ?3 AND rowid = ?4";
        if (newer && newer->Read(InIndexes, {record[1], record[2], record[3], row}) == DamagedDatabase::Rows())
            continue;
        into.Run(InsertRecord, record);
    }
}

/// Skips IDs so that new records don't get those of lost ones, which clients and other records still refer to.
static void SkipNumbers(Database& store, int64_t count) { store.Run("UPDATE numbers SET last = last + ?", {count}); }

/// Records the loss, to tell the players later.
static void RecordLoss(Database& store, StoreLoss loss) {
    store.Run("INSERT INTO losses VALUES (?)", {int64_t(loss)});
    SkipNumbers(store, 10 * MaxRecordsSinceBackup); // one record may refer to many IDs
}

static void MergeNumbers(DamagedDatabase& newer, DamagedDatabase& older, Database& into) {
    constexpr Sql Numbers = "SELECT kind, last FROM numbers WHERE typeof(kind) = 'text' AND typeof(last) = 'integer'";
    const auto current = newer.Read(Numbers), previous = older.Read(Numbers);
    into.Run("INSERT INTO numbers SELECT kind, max(id) FROM records GROUP BY kind");
    for (const auto* const numbers : {&previous, &current})
        for (const Database::Row& number : numbers->value_or(DamagedDatabase::Rows()))
            into.Run("INSERT INTO numbers VALUES (?, ?) "
                     "ON CONFLICT (kind) DO UPDATE SET last = max(last, excluded.last)",
                     number);
}

/// Merges two damaged databases. Records that are unreadable in the newer one come from the older one; records that the
/// newer one has deleted stay deleted.
static StoreLoss MergeRecords(DamagedDatabase& newer, DamagedDatabase& older, Database& into) {
    const auto count = [&] { return std::get<int64_t>(into.Run("SELECT count(*) FROM records").at(0).at(0)); };
    const int64_t previous = LastRowOf(older).value_or(0);
    // A damaged page may also hide the last rows.
    const int64_t last = std::max(previous, LastRowOf(newer).value_or(0)) + MaxRecordsSinceBackup;
    into.Run("BEGIN");
    for (int64_t row = 1; row <= last; ++row) CopyRecord(newer, row, /*newer*/ nullptr, into);
    const int64_t fromNewer = count();
    for (int64_t row = 1; row <= previous; ++row) CopyRecord(older, row, &newer, into);
    const int64_t fromOlder = count() - fromNewer;
    MergeNumbers(newer, older, into);
    into.Run("COMMIT");
    AotLog::Warning("Recovered {Newer} records from the latest version of the file, and {Older} from an earlier one.",
                    fromNewer, fromOlder);
    return fromNewer == 0 && fromOlder > 0 ? StoreLoss::SinceTheCopy : StoreLoss::SomeRecords;
}

static void RepairDatabase(const path& file) {
    DamagedDatabase store = OpenDamaged(file), copy = OpenBackup(file);
    Database merged(":memory:");
    MakeTables(merged);
    const int64_t current = store.ReadNumber(BackupNumber).value_or(std::numeric_limits<int64_t>::max());
    const bool isStoreOlder = current < copy.ReadNumber(BackupNumber);
    const StoreLoss loss = isStoreOlder ? MergeRecords(copy, store, merged) : MergeRecords(store, copy, merged);
    RecordLoss(merged, isStoreOlder ? StoreLoss::SinceTheCopy : loss);
    merged.CopyTo(TemporaryPath(file));
    VerifyAndRename(file, RepairedPath(file));
}

/// Replaces the damaged database with the repaired one. The repaired file is valid as soon as it exists: if the
/// servers stop before this is done, the next start continues here.
static void InstallRepairedFile(const path& file) {
    const std::string prefix = file.string() + ".damaged-",
                      damagedPath = prefix + base::Clock::Device().UtcNow().ToString("yyyy-MM-ddTHHmmss");
    for (const std::string part : {"-wal", "-shm", ""}) // the log first: it would corrupt the new file
        if (exists(path(file.string() + part))) std::filesystem::rename(file.string() + part, damagedPath + part);
    std::filesystem::rename(RepairedPath(file), file);
    AotLog::Warning("The damaged database was moved to {Path}.", damagedPath);
    std::error_code ignored;
    for (const path& other : std::filesystem::directory_iterator(file.parent_path(), ignored))
        if (other.string().starts_with(prefix) && !other.string().starts_with(damagedPath)) remove(other, ignored);
}

/// Returns whether changes are missing. The latest changes are in the write-ahead log, which SQLite reads up to the
/// first damaged page. Checks whether more was written after that.
static bool HasUnreadableLog(const path& file, Database& store) {
    const int64_t readablePages = std::get<int64_t>(store.Run("PRAGMA wal_checkpoint(PASSIVE)").at(0).at(1));
    if (!HasContent(file.string() + "-wal")) return false;
    const base::Bytes log = base::ReadFile(file.string() + "-wal");
    const auto getBytes = [&](size_t offset, size_t size) { return base::ByteView(log).subspan(offset, size); };
    // The log's header is followed by pages, each with its own header. A page's header contains the salt of its log,
    // because pages of earlier logs may follow. On the last page of a transaction, it also contains the new size of the
    // database.
    constexpr size_t Header = 32, Page = 24 + 4096;
    constexpr uint8_t Begin[] = {0x37, 0x7f, 0x06}; // if the header is damaged, there is no salt to compare
    int transactions = 0;
    for (size_t page = Header + readablePages * Page; page + Page <= log.size(); page += Page) {
        const bool isOurs =
            !std::ranges::equal(getBytes(0, 3), Begin) || std::ranges::equal(getBytes(page + 8, 8), getBytes(16, 8));
        transactions += isOurs && std::ranges::any_of(getBytes(page + 4, 4), std::identity());
    }
    return transactions > 1; // a power failure may leave an incomplete one
}

/// Throws DatabaseException if the file is damaged or older than its copy.
static Database OpenIntact(const path& file) {
    constexpr uint64_t LargeSize = 50 << 20;
    const bool hasCopy = exists(BackupPath(file)), hasContent = HasContent(file),
               hasCrashed = exists(path(file.string() + "-wal")); // SQLite deletes the log when it closes the file
    if (hasCopy && !hasContent) throw DatabaseException("The file is missing, but a copy exists.", /*isDamaged*/ true);
    if (hasContent && file_size(file) > LargeSize) ReportStoreWork("check");
    Database store(file);
    const bool isLogCut = HasUnreadableLog(file, store);
    MakeTables(store);
    CheckRecords(store);
    DamagedDatabase copy = OpenBackup(file);
    if (std::get<int64_t>(store.Run(BackupNumber).at(0).at(0)) < copy.ReadNumber(BackupNumber))
        throw DatabaseException("The file is older than its copy.", /*isDamaged*/ true);
    if (hasCrashed) SkipNumbers(store, 100); // the disk may have lost the last changes without a trace
    if (isLogCut) {
        AotLog::Error("The last changes in {File} can't be read.", file.string());
        RecordLoss(store, StoreLoss::SinceTheCopy);
        store.Run("PRAGMA wal_checkpoint(TRUNCATE)"); // otherwise the next start would find the same damage again
    }
    return store;
}

/// Repairs a damaged file instead of failing, which would lock everybody out forever.
Database OpenStoreFile(const path& file) {
    DeleteTemporary(file);
    if (exists(RepairedPath(file))) InstallRepairedFile(file);
    try {
        return OpenIntact(file);
    } catch (const DatabaseException& error) {
        if (!error.IsDamaged) throw;
        AotLog::Error(std::current_exception(), "The database {File} is damaged.", file.string());
    }
    ReportStoreWork("repair");
    try {
        RepairDatabase(file);
    } catch (...) {
        DeleteTemporary(file);
        throw;
    }
    InstallRepairedFile(file);
    return OpenIntact(file);
}

// ---- Copies

static void InstallBackup(const path& file) noexcept {
    try {
        VerifyAndRename(file, BackupPath(file));
    } catch (const std::exception&) {
        AotLog::Error(std::current_exception(), "The new backup of the database is invalid. The previous one is kept.");
        DeleteTemporary(file);
    }
}

StoreBackup::~StoreBackup() {
    if (m_verifyThread) m_verifyThread->Join();
}

void StoreBackup::MarkChanged(bool isUrgent) {
    m_isOutdated = true;
    if (isUrgent) m_nextTime = {};
}

/// Returns true if the copy only has to be verified and renamed.
bool StoreBackup::Copy() noexcept {
    const base::TimeSpan now = base::Clock::Device().Elapsed();
    try {
        if (space(m_file).available < file_size(m_file)) throw base::IOException("It would fill the disk.");
        m_store.Run(NextBackupNumber);
        m_store.CopyTo(TemporaryPath(m_file));
        m_isOutdated = false;
        // Large copies delay the players and wear out the disk.
        m_nextTime = now + std::chrono::seconds(10 + file_size(TemporaryPath(m_file)) / 200'000);
        return true;
    } catch (const std::exception&) {
        AotLog::Error(std::current_exception(), "Failed to back up the database.");
        DeleteTemporary(m_file);
        m_nextTime = now + std::chrono::minutes(1);
        return false;
    }
}

void StoreBackup::Continue() {
    if (m_verifyThread && m_verifyThread->IsAlive()) return;
    if (m_isOutdated && base::Clock::Device().Elapsed() >= m_nextTime && Copy())
        m_verifyThread = base::Thread::Start("Copy", [file = m_file] { InstallBackup(file); });
}

void StoreBackup::Finish() {
    if (m_verifyThread) m_verifyThread->Join();
    if (m_isOutdated && Copy()) InstallBackup(m_file);
}

}
