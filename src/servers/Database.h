#pragma once

#include "base/Errors.h"

#include <filesystem>
#include <memory>
#include <string>
#include <variant>
#include <vector>

struct sqlite3;
struct sqlite3_stmt;

namespace GameServers {

/// An error from SQLite. `IsDamaged` is true if the file isn't a database, is corrupt, or isn't one of ours.
class DatabaseException : public base::IOException {
public:
    DatabaseException(std::string message, bool isDamaged) : IOException(std::move(message)), IsDamaged(isDamaged) {}
    const bool IsDamaged;
};

/// A statement that is known at compile time. Text that is built at run time doesn't convert to it, so external input
/// can't change what a statement does: it has to be passed as a value.
struct Sql {
    consteval Sql(const char* text) : Text(text) {}
    const char* Text;
};

/// An SQLite file that this process opens exclusively. Not thread-safe.
class Database {
public:
    using Value = std::variant<std::monostate, int64_t, std::string>;
    using Row = std::vector<Value>;

    /// Creates the file if it doesn't exist; ":memory:" uses no file. Throws FileInUseException if another process has
    /// opened it, and DatabaseException if it can't be opened. Also calls CheckIntegrity if `mustBeWhole` is true.
    explicit Database(const std::string& file, bool mustBeWhole = true);
    /// Opens a file read-only, without creating other files next to it. The file must not change while it is open.
    static Database OpenToRead(const std::filesystem::path& file);

    /// The values replace the "?" placeholders of the statement, in order.
    std::vector<Row> Run(Sql statement, const std::vector<Value>& values = {});
    bool IsInTransaction() const noexcept;
    /// Copies everything to a file, though it may not be flushed to disk yet. Must not be called in a transaction.
    void CopyTo(const std::filesystem::path& file);
    /// Throws DatabaseException if the integrity check fails.
    void CheckIntegrity();

private:
    Database() = default;
    void Open(const std::string& file, int flags);
    struct Close {
        void operator()(sqlite3* database) const;
        void operator()(sqlite3_stmt* statement) const;
    };
    struct Statement {
        const char* Text;
        std::unique_ptr<sqlite3_stmt, Close> Prepared;
    };
    sqlite3_stmt* Prepare(Sql statement);
    void Bind(sqlite3_stmt* statement, const std::vector<Value>& values);
    void Check(int result) const;

    std::unique_ptr<sqlite3, Close> m_database;
    std::vector<Statement> m_statements; // searched linearly: there are few
};

}
