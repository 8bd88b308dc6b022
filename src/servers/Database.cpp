/*
 * Wraps an SQLite connection and turns its error codes into exceptions. Run does the main work: it
 * takes a statement from the cache of Prepare, binds the values, steps through the result and
 * copies each row out. Check sits behind nearly every SQLite call and decides which exception a
 * code becomes. Open serves the exclusive connection for writing, the one for reading and the
 * target of CopyTo.
 */
#include "servers/Database.h"

#include "base/Text.h"

#include <sqlite3.h>

namespace GameServers {

namespace {
Database::Value ValueIn(sqlite3_stmt* row, int column) {
    switch (sqlite3_column_type(row, column)) {
    case SQLITE_NULL: return {};
    case SQLITE_INTEGER: return int64_t(sqlite3_column_int64(row, column));
    // Text, blobs and floating-point numbers all end up here as strings, so 1.5 is returned as
    // "1.5". The bytes are copied because SQLite's pointer is valid only until the next step or
    // reset.
    default: {
        const auto* text = static_cast<const char*>(sqlite3_column_blob(row, column));
        return std::string(text, sqlite3_column_bytes(row, column));
    }
    }
}

Database::Row RowOf(sqlite3_stmt* statement) {
    Database::Row row;
    for (int i = 0; i < sqlite3_column_count(statement); ++i) row.push_back(ValueIn(statement, i));
    return row;
}
}

// sqlite3_close refuses to close a connection that still has prepared statements, so the cached
// ones must be finalized before it.
void Database::Close::operator()(sqlite3* database) const { sqlite3_close(database); }
void Database::Close::operator()(sqlite3_stmt* statement) const { sqlite3_finalize(statement); }

void Database::Open(const std::string& file, int flags) {
    sqlite3* database = nullptr;
    // Extended codes are needed by Check, which looks for one particular kind of I/O error.
    const int result = sqlite3_open_v2(file.c_str(), &database, flags | SQLITE_OPEN_EXRESCODE, nullptr);
    // Storing the handle before Check also lets Check read the detailed message, and gets the
    // handle closed if it throws.
    m_database.reset(database); // SQLite sets it even if opening fails
    Check(result);
}
constexpr int ForWriting = SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE;

Database::Database(const std::string& file, bool mustBeWhole) {
    Open(file, ForWriting);
    sqlite3_busy_timeout(m_database.get(), 1000); // the previous process may still be closing it
    Run("PRAGMA locking_mode = EXCLUSIVE");
    Run("PRAGMA journal_mode = WAL");
    Run("PRAGMA synchronous = FULL"); // a commit survives a power failure
    Run("PRAGMA secure_delete = ON"); // overwrites deleted data
    if (mustBeWhole) CheckIntegrity();
}

Database Database::OpenToRead(const std::filesystem::path& file) {
    // For example, "50%?.db" becomes "50%25?.db" and then "50%25%3f.db". A bare "?" would start
    // the parameters of the URL, and "#" would cut it off.
    std::string url = base::Replace(file.string(), "%", "%25"); // first, since the next two insert more "%"
    url = base::Replace(base::Replace(url, "?", "%3f"), "#", "%23");
    Database database;
    // With "immutable", SQLite takes no locks and doesn't look for changes, so the file must not
    // be modified while it is open.
    database.Open("file:" + url + "?immutable=1", SQLITE_OPEN_READONLY | SQLITE_OPEN_URI);
    return database;
}

void Database::CheckIntegrity() {
    if (Run("PRAGMA integrity_check(1)").at(0).at(0) != Value("ok"))
        throw DatabaseException("The integrity check of the database has failed.", /*isDamaged*/ true);
}

/// Journal and sync are off because an unfinished copy is worthless anyway.
void Database::CopyTo(const std::filesystem::path& file) {
    Database copy;
    copy.Open(file, ForWriting);
    copy.Run("PRAGMA journal_mode = OFF");
    copy.Run("PRAGMA synchronous = OFF");
    sqlite3_backup* const backup = sqlite3_backup_init(copy.m_database.get(), "main", m_database.get(), "main");
    // A failed start is reported in the target's connection, not in the source's.
    if (!backup) copy.Check(sqlite3_errcode(copy.m_database.get()));
    const int result = sqlite3_backup_step(backup, /*all pages*/ -1);
    // Comes before Check so that the backup is released even if Check throws.
    sqlite3_backup_finish(backup); // stores the error in the copy's connection
    copy.Check(result);
}

// Autocommit is off between BEGIN and the end of the transaction. Asking SQLite also covers errors
// after which it has rolled back by itself.
bool Database::IsInTransaction() const noexcept { return !sqlite3_get_autocommit(m_database.get()); }

void Database::Check(int result) const {
    if (result == SQLITE_OK || result == SQLITE_ROW || result == SQLITE_DONE) return;
    const std::string reason = m_database ? sqlite3_errmsg(m_database.get()) : sqlite3_errstr(result);
    // The low byte is the general code: SQLITE_BUSY_SNAPSHOT, 517, gives 5, which is SQLITE_BUSY.
    const int kind = result & 0xFF;
    if (kind == SQLITE_BUSY) throw base::FileInUseException("Another process is using the database.");
    // SQLITE_ERROR means that the file lacks an expected table or column.
    constexpr int DamageCodes[] = {SQLITE_CORRUPT, SQLITE_NOTADB, SQLITE_ERROR};
    const bool isUnreadable = result == SQLITE_IOERR_CORRUPTFS; // a bad part of the disk
    throw DatabaseException("The database failed: " + reason + ".",
                            isUnreadable || std::ranges::find(DamageCodes, kind) != std::end(DamageCodes));
}

sqlite3_stmt* Database::Prepare(Sql statement) {
    for (const auto& cached : m_statements)
        if (cached.Text == statement.Text) return cached.Prepared.get();
    sqlite3_stmt* prepared = nullptr;
    // Only the first statement of a text is compiled, so each one needs its own call. The cache
    // keeps ownership of the returned pointer.
    Check(sqlite3_prepare_v3(m_database.get(), statement.Text, -1, SQLITE_PREPARE_PERSISTENT, &prepared, nullptr));
    m_statements.push_back({statement.Text, std::unique_ptr<sqlite3_stmt, Close>(prepared)});
    return prepared;
}

void Database::Bind(sqlite3_stmt* statement, const std::vector<Value>& values) {
    // SQLite numbers parameters from 1. SQLITE_STATIC means that text isn't copied, so `values`
    // must outlive the execution.
    for (int i = 0; const Value& value : values) {
        ++i;
        if (const auto* text = std::get_if<std::string>(&value))
            Check(sqlite3_bind_text64(statement, i, text->data(), text->size(), SQLITE_STATIC, SQLITE_UTF8));
        else if (const auto* number = std::get_if<int64_t>(&value))
            Check(sqlite3_bind_int64(statement, i, *number));
        else
            Check(sqlite3_bind_null(statement, i));
    }
}

std::vector<Database::Row> Database::Run(Sql text, const std::vector<Value>& values) {
    sqlite3_stmt* statement = Prepare(text);
    // Created before Bind so that an exception there or later also resets the statement; one left
    // in mid-run would keep its lock and couldn't be bound again.
    const std::unique_ptr<sqlite3_stmt, decltype(&sqlite3_reset)> resetGuard(statement, &sqlite3_reset);
    Bind(statement, values);
    std::vector<Row> rows;
    int result;
    while ((result = sqlite3_step(statement)) == SQLITE_ROW) rows.push_back(RowOf(statement));
    // The loop ends on an error as well as on SQLITE_DONE. An error throws here, and the rows read
    // so far are dropped.
    Check(result);
    return rows;
}

}
