#include "standin/Store.h"

#include "base/Clock.h"
#include "logging/AotLog.h"

namespace StandIn {

using Aldermoor::Logging::AotLog;

static Database OpenWhole(const std::filesystem::path& file) {
    Database database(file);
    database.Run("CREATE TABLE IF NOT EXISTS records (kind TEXT NOT NULL, id INTEGER NOT NULL, key TEXT, "
                 "record TEXT NOT NULL, PRIMARY KEY (kind, id), UNIQUE (kind, key))");
    database.Run("CREATE TABLE IF NOT EXISTS numbers (kind TEXT PRIMARY KEY, last INTEGER NOT NULL)");
    database.Run("CREATE TABLE IF NOT EXISTS damaged (kind TEXT, id INTEGER, key TEXT, record TEXT)");
    return database;
}

/// Mostly a page is bad, and some records with it. They are read one by one, since a search ends at the first bad one.
/// Without the numbers it is no use: new things would get those that others have.
static void Rescue(const std::string& damaged, Database& into) {
    Database from(damaged, false);
    into.Run("BEGIN");
    for (const auto& number : from.Run("SELECT kind, last FROM numbers"))
        into.Run("INSERT INTO numbers VALUES (?, ?)", number);
    const auto last = std::get<int64_t>(from.Run("SELECT ifnull(max(rowid), 0) FROM records").at(0).at(0));
    int64_t saved = 0;
    for (int64_t row = 1; row <= last; ++row) try {
            for (const auto& record : from.Run("SELECT kind, id, key, record FROM records WHERE rowid = ?", {row})) {
                into.Run("INSERT INTO records VALUES (?, ?, ?, ?)", record);
                ++saved;
            }
        } catch (const DatabaseException&) { // it is lost
        }
    into.Run("COMMIT");
    AotLog::Warning("{Count} records could be saved.", saved);
}

/// A file that is no whole database would keep everybody out for ever.
static Database Open(const std::filesystem::path& file) {
    std::string aside;
    try {
        return OpenWhole(file);
    } catch (const DatabaseException& error) {
        if (!error.IsDamaged) throw;
        aside = file.string() + ".damaged-" + base::Clock::Device().UtcNow().ToString("yyyy-MM-ddTHHmmss");
        AotLog::Error(std::current_exception(), "The accounts in {File} are damaged. They now lie in {Aside}.",
                      file.string(), aside);
    }
    std::filesystem::rename(file, aside);
    std::filesystem::remove(file.string() + "-shm");
    if (std::filesystem::exists(file.string() + "-wal")) // the last changes
        std::filesystem::rename(file.string() + "-wal", aside + "-wal");
    Database fresh = OpenWhole(file);
    try {
        Rescue(aside, fresh);
    } catch (const DatabaseException&) {
        AotLog::Error(std::current_exception(), "Nothing could be saved.");
        if (fresh.IsInTransaction()) fresh.Run("ROLLBACK");
    }
    return fresh;
}

Store::Store(const std::filesystem::path& file, base::Ref<base::SyncContext> thread)
    : Thread(std::move(thread)), m_isInMemory(file == InMemory), m_database(Open(file)),
      m_saveSoon([store = base::Weak(this), thread = Thread] {
          thread->Post([store] { // who has closed it by then has saved it
              if (const auto here = store.Lock()) here->Save();
          });
      }) {}

Store::~Store() {
    try {
        Save();
    } catch (const std::exception&) {
        AotLog::Error(std::current_exception(), "The last changes could not be saved.");
    }
}

// ---- Turns

Store::Turn::Turn(Store& store) : m_store(&store), m_toldBefore(store.m_told.size()) {
    store.Begin(); // or else the end of the turn would write it at once
    store.m_database.Run("SAVEPOINT turn");
    ++store.m_turns;
}

void Store::Turn::Keep() {
    m_store->m_database.Run("RELEASE turn");
    m_isOpen = false;
    if (--m_store->m_turns == 0 && !m_store->m_told.empty()) m_store->Save();
}

Store::Turn::~Turn() {
    if (!m_isOpen) return;
    --m_store->m_turns;
    m_store->m_told.erase(m_store->m_told.begin() + m_toldBefore, m_store->m_told.end());
    try {
        m_store->m_database.Run("ROLLBACK TO turn");
        m_store->m_database.Run("RELEASE turn");
    } catch (const std::exception&) {
        AotLog::Error(std::current_exception(), "A turn could not be taken back.");
        m_store->Undo();
    }
    m_store->EventUndone.SafeInvoke();
}

void Store::Tell(base::Action tell) {
    m_told.push_back(std::move(tell));
    if (m_turns == 0) Save();
}

void Store::Save() {
    if (m_turns > 0) return; // its end saves
    m_saveSoon.Stop();
    std::vector<base::Action> told = std::exchange(m_told, {});
    try {
        if (m_database.IsInTransaction()) m_database.Run("COMMIT");
    } catch (...) {
        Undo();
        throw;
    }
    m_isChanged = false;
    if (std::exchange(m_leavesNoTrace, false)) EmptyLog();
    for (base::Action& tell : told) tell();
}

/// What it held is on the disk already.
void Store::EmptyLog() noexcept {
    try {
        m_database.Run("PRAGMA wal_checkpoint(TRUNCATE)");
    } catch (const std::exception&) {
        AotLog::Error(std::current_exception(), "The log of the database can't be emptied.");
    }
}

/// The disk is full, or worse.
void Store::Undo() noexcept {
    try {
        if (m_database.IsInTransaction()) m_database.Run("ROLLBACK");
    } catch (const std::exception&) {
        AotLog::Error(std::current_exception(), "Changes could not be taken back.");
    }
    m_isChanged = false;
}

void Store::Begin() {
    if (!m_database.IsInTransaction()) m_database.Run("BEGIN");
}

std::vector<Database::Row> Store::Write(Sql statement, const std::vector<Database::Value>& values) {
    Begin();
    if (!std::exchange(m_isChanged, true) && !m_isInMemory) m_saveSoon.Start(std::chrono::seconds(1));
    return m_database.Run(statement, values);
}

// ---- Records

static std::vector<Store::Found> Texts(std::vector<Database::Row> rows) {
    std::vector<Store::Found> found;
    for (Database::Row& row : rows)
        found.push_back({std::get<int64_t>(row[0]), std::get<std::string>(std::move(row[1]))});
    return found;
}

std::vector<Store::Found> Store::Find(const std::string& kind) {
    return Texts(m_database.Run("SELECT id, record FROM records WHERE kind = ? ORDER BY id", {kind}));
}
std::vector<Store::Found> Store::Find(const std::string& kind, int64_t id) {
    return Texts(m_database.Run("SELECT id, record FROM records WHERE kind = ? AND id = ?", {kind, id}));
}
std::vector<Store::Found> Store::Find(const std::string& kind, const std::string& key) {
    return Texts(m_database.Run("SELECT id, record FROM records WHERE kind = ? AND key = ?", {kind, key}));
}

void Store::Put(const std::string& kind, int64_t id, const std::string& key, const std::string& text) {
    Write("INSERT INTO records VALUES (?, ?, ?, ?) "
          "ON CONFLICT (kind, id) DO UPDATE SET key = excluded.key, record = excluded.record "
          "WHERE record <> excluded.record OR key IS NOT excluded.key", // or else the disk has it already
          {kind, id, key.empty() ? Database::Value() : Database::Value(key), text});
}

void Store::Remove(const std::string& kind, int64_t id) {
    Write("DELETE FROM records WHERE kind = ? AND id = ?", {kind, id});
}

void Store::PutAside(const std::string& kind, int64_t id, const std::exception_ptr& reason) {
    AotLog::Error(reason, "Record {Id} of the {Kind} can't be read. It was put aside.", id, kind);
    Write("INSERT INTO damaged SELECT * FROM records WHERE kind = ? AND id = ?", {kind, id});
    Remove(kind, id);
}

int64_t Store::NewId(const std::string& kind, int64_t first) {
    const auto rows = Write("INSERT INTO numbers VALUES (?, ?) ON CONFLICT (kind) DO UPDATE SET last = last + 1 "
                            "RETURNING last",
                            {kind, first});
    return std::get<int64_t>(rows.at(0).at(0));
}

}
