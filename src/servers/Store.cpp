#include "servers/Store.h"

#include "logging/AotLog.h"

namespace GameServers {

using Aldermoor::Logging::AotLog;

Store::Store(const std::filesystem::path& file, base::Ref<base::SyncContext> thread)
    : Thread(std::move(thread)), m_file(file),
      m_lock(file == InMemory ? std::nullopt : std::optional(LockStoreFile(file))), m_database(OpenStoreFile(file)),
      m_saveTimer(RunOnThread(Thread, this, [](Store& store) { store.Save(); })),
      m_backupTimer(RunOnThread(Thread, this, [](Store& store) {
          store.Save(); // only committed data can be copied
          store.m_backup->Continue();
      })) {}

Store::~Store() {
    try {
        Save();
    } catch (const std::exception&) {
        AotLog::Error(std::current_exception(), "Failed to save the last changes.");
    }
    if (m_backup) m_backup->Finish();
}

void Store::EnableBackups() {
    if (m_file == InMemory) return;
    // If most of the file is empty, for example because old replays were deleted, returns that space to the disk.
    // SQLite writes all records twice to do so. If the disk has no space for them, trying it would fill the disk at
    // each start.
    const auto canShrink = m_database.Run("SELECT 1 FROM pragma_freelist_count, pragma_page_count, pragma_page_size "
                                          "WHERE freelist_count > page_count / 2 "
                                          "AND 2 * page_size * (page_count - freelist_count) < ?",
                                          {int64_t(space(m_file).available)});
    if (!canShrink.empty()) {
        PurgeLogOnSave();
        Save();
    }
    m_backup.emplace(m_database, m_file);
    m_backupTimer.Start(std::chrono::seconds(1), std::chrono::seconds(1));
}

StoreLoss Store::PopLoss() {
    const auto rows = m_database.Run("SELECT CAST(ifnull(max(loss), 0) AS INTEGER) FROM losses");
    const auto loss = StoreLoss(std::get<int64_t>(rows.at(0).at(0)));
    if (loss != StoreLoss::None) Write("DELETE FROM losses", {});
    return loss;
}

// ---- Transactions

Store::StoreTransaction::StoreTransaction(Store& store)
    : m_store(&store), m_callbackCount(store.m_commitCallbacks.size()) {
    store.Begin(); // otherwise releasing the savepoint would commit immediately
    store.m_database.Run("SAVEPOINT turn");
    if (store.m_openTransactions++ == 0) ++store.m_transactionNumber;
}

void Store::StoreTransaction::Commit() {
    m_store->m_database.Run("RELEASE turn");
    m_isOpen = false;
    if (--m_store->m_openTransactions == 0 && !m_store->m_commitCallbacks.empty()) m_store->Save();
}

Store::StoreTransaction::~StoreTransaction() {
    if (!m_isOpen) return;
    --m_store->m_openTransactions;
    m_store->m_commitCallbacks.erase(m_store->m_commitCallbacks.begin() + m_callbackCount,
                                     m_store->m_commitCallbacks.end());
    try {
        m_store->m_database.Run("ROLLBACK TO turn");
        m_store->m_database.Run("RELEASE turn");
    } catch (const std::exception&) {
        AotLog::Error(std::current_exception(), "Failed to roll back a transaction.");
        m_store->RollBack();
    }
    m_store->EventRolledBack.SafeInvoke(m_store->m_transactionNumber);
}

void Store::RunAfterCommit(base::Action callback) {
    m_commitCallbacks.push_back(std::move(callback));
    if (m_openTransactions == 0) Save();
}

void Store::Save() {
    if (m_openTransactions > 0) return; // saved later, once the outermost transaction has ended
    m_saveTimer.Stop();
    std::vector<base::Action> callbacks = std::exchange(m_commitCallbacks, {});
    try {
        if (m_database.IsInTransaction()) m_database.Run("COMMIT");
    } catch (...) {
        RollBack();
        throw;
    }
    const bool hasChanged = std::exchange(m_isChanged, false), purgesLog = std::exchange(m_purgesLog, false);
    m_savedTransaction = m_transactionNumber;
    if (purgesLog) PurgeLog();
    if (m_backup && hasChanged) m_backup->MarkChanged(purgesLog);
    for (base::Action& callback : callbacks) callback();
}

/// Rewrites the file, since SQLite may leave copies of records that it has moved within a page, then truncates the log.
void Store::PurgeLog() noexcept {
    // VACUUM keeps the row IDs of the records, which the repair of a damaged file needs: SQLite renumbers only the rows
    // of tables without an index.
    for (const Sql step : {Sql("VACUUM"), Sql("PRAGMA wal_checkpoint(TRUNCATE)")}) try {
            m_database.Run(step);
        } catch (const std::exception&) { // the disk may not have enough space
            AotLog::Error(std::current_exception(), "Failed to purge the database. It may still contain deleted data.");
        }
}

/// Rolls back everything that isn't saved yet. Called after a database error, for example because the disk is full.
void Store::RollBack() noexcept {
    try {
        if (m_database.IsInTransaction()) m_database.Run("ROLLBACK");
    } catch (const std::exception&) {
        AotLog::Error(std::current_exception(), "Failed to roll back the unsaved changes.");
    }
    m_isChanged = false;
    EventRolledBack.SafeInvoke(m_savedTransaction + 1);
}

void Store::Begin() {
    if (!m_database.IsInTransaction()) m_database.Run("BEGIN");
}

std::vector<Database::Row> Store::Write(Sql statement, const std::vector<Database::Value>& values) {
    Begin();
    if (!std::exchange(m_isChanged, true) && m_file != InMemory) m_saveTimer.Start(std::chrono::seconds(1));
    return m_database.Run(statement, values);
}

// ---- Records

static std::vector<Store::StoredRecord> ToRecords(std::vector<Database::Row> rows) {
    std::vector<Store::StoredRecord> found;
    for (Database::Row& row : rows)
        found.push_back({std::get<int64_t>(row[0]), std::get<std::string>(std::move(row[1]))});
    return found;
}

std::vector<Store::StoredRecord> Store::Find(const std::string& kind) {
    return ToRecords(m_database.Run("SELECT id, record FROM records WHERE kind = ? ORDER BY id", {kind}));
}
std::vector<Store::StoredRecord> Store::Find(const std::string& kind, int64_t id) {
    return ToRecords(m_database.Run("SELECT id, record FROM records WHERE kind = ? AND id = ?", {kind, id}));
}
std::vector<Store::StoredRecord> Store::Find(const std::string& kind, const std::string& key) {
    return ToRecords(m_database.Run("SELECT id, record FROM records WHERE kind = ? AND key = ?", {kind, key}));
}
std::vector<int64_t> Store::FindIds(const std::string& kind) {
    std::vector<int64_t> ids;
    for (const Database::Row& row : m_database.Run("SELECT id FROM records WHERE kind = ? ORDER BY id", {kind}))
        ids.push_back(std::get<int64_t>(row[0]));
    return ids;
}

void Store::Put(const std::string& kind, int64_t id, const std::string& key, const std::string& text) {
    Write("INSERT INTO records VALUES (?, ?, ?, ?) "
          "ON CONFLICT (kind, id) DO UPDATE SET key = excluded.key, record = excluded.record "
          "WHERE record <> excluded.record OR key IS NOT excluded.key", // skips the write if nothing has changed
          {kind, id, key.empty() ? Database::Value() : Database::Value(key), text});
}

void Store::Remove(const std::string& kind, int64_t id) {
    Write("DELETE FROM records WHERE kind = ? AND id = ?", {kind, id});
}

void Store::KeepNewest(const std::string& kind, int64_t count) {
    Write("DELETE FROM records WHERE kind = ? AND "
          "id NOT IN (SELECT id FROM records WHERE kind = ? ORDER BY id DESC LIMIT ?)",
          {kind, kind, count});
}

void Store::Quarantine(const std::string& kind, int64_t id, const std::exception_ptr& reason) {
    AotLog::Error(reason, "Failed to read record {Id} of the {Kind}. It was moved to a separate table.", id, kind);
    Write("INSERT INTO damaged SELECT * FROM records WHERE kind = ? AND id = ?", {kind, id});
    Remove(kind, id);
    EventDataLost.SafeInvoke(StoreLoss::SomeRecords);
}

int64_t Store::NewId(const std::string& kind, int64_t first) {
    const auto rows = Write("INSERT INTO numbers VALUES (?, ?) ON CONFLICT (kind) DO UPDATE SET last = last + 1 "
                            "RETURNING last",
                            {kind, first});
    return std::get<int64_t>(rows.at(0).at(0));
}

}
