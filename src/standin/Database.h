#pragma once

#include "base/Errors.h"

#include <filesystem>
#include <memory>
#include <string>
#include <variant>
#include <vector>

struct sqlite3;
struct sqlite3_backup;
struct sqlite3_stmt;

namespace StandIn {

/// What SQLite refuses. `IsDamaged` when the file is no database, not whole, or not one of ours.
class DatabaseException : public base::IOException {
public:
    DatabaseException(std::string message, bool isDamaged) : IOException(std::move(message)), IsDamaged(isDamaged) {}
    const bool IsDamaged;
};

/// A statement as it stands in the program. Texts that are made while it runs can't become one, so nothing that comes
/// from outside changes what a statement does: it goes in as a value.
struct Sql {
    consteval Sql(const char* text) : Text(text) {}
    const char* Text;
};

/// A file of SQLite, open for this process alone. Not for several threads at once.
class Database {
public:
    using Value = std::variant<std::monostate, int64_t, std::string>;
    using Row = std::vector<Value>;

    /// Makes the file if there is none; ":memory:" is none at all. Throws FileInUseException when another process has
    /// it, and DatabaseException when it is damaged, unless somebody wants what is left of it.
    explicit Database(const std::string& file, bool mustBeWhole = true);
    /// Opens a file that nobody changes, to read it. Doesn't make other files beside it.
    static Database OpenToRead(const std::filesystem::path& file);

    /// The values stand for the "?" of the statement, in their order.
    std::vector<Row> Run(Sql statement, const std::vector<Value>& values = {});
    bool IsInTransaction() const noexcept;
    /// Whether what is deleted is also overwritten. On from the beginning.
    void SetSecureDelete(bool isOn);
    /// Throws DatabaseException when its pages don't belong together.
    void RequireWhole();

private:
    friend class DatabaseCopy;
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
    std::vector<Statement> m_statements; // there are few
};

/// A new file that becomes what a database is, some pages at a time. What changes there meanwhile changes here too.
class DatabaseCopy {
public:
    static constexpr int AllPages = -1;

    DatabaseCopy(Database& from, const std::string& file);
    /// Copies so many pages more. False when the file has everything, though perhaps not yet the disk. The database
    /// must not be in a transaction.
    bool GoOn(int pages = AllPages);

private:
    struct Finish {
        void operator()(sqlite3_backup* backup) const;
    };
    Database m_file;
    std::unique_ptr<sqlite3_backup, Finish> m_backup; // the last member, so that it ends before the file
};

}
