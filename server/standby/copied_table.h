#pragma once
#include "server/standby/postgres.h"
#include <set>

struct sqlite3;
struct sqlite3_stmt;

/// A table of SQLite's as it stands in PostgreSQL: with the same columns, each row under the number that SQLite has
/// given it. Keys, references and indexes stay with SQLite, so any table that SQLite takes can be copied.
class CopiedTable {
public:
    using Numbers = std::set<std::int64_t>;
    /// This many rows travel as one message: there may be pictures in them.
    static constexpr std::size_t MOST_AT_ONCE = 500;

    CopiedTable(sqlite3* file, const std::string& name);
    ~CopiedTable();
    CopiedTable(const CopiedTable&) = delete;

    /// The SQL that makes PostgreSQL's.
    std::string creation() const;
    /// What has to be done there about these rows, whether they were changed, are new or gone.
    void write_changes(const Numbers& numbers, std::vector<Postgres::Statement>& statements);

    /// The SQL that reads PostgreSQL's, to be gone on with.
    std::string question() const;
    /// Puts into SQLite what has come of it.
    bool take(const Postgres::Rows& rows);
    /// Those that are not in PostgreSQL any more must go before those are taken that have come.
    bool remove(const Numbers& numbers);

private:
    struct Column {
        std::string name; ///< in quotation marks
        Postgres::Type type;
    };
    sqlite3_stmt* _prepare(const std::string& sql) const;

    sqlite3* const _file;
    const std::string _name;
    std::vector<Column> _columns; ///< the number comes first
    std::string _names; ///< of all, as SQL lists them
    std::string _put_there, _remove_there; ///< PostgreSQL's SQL
    sqlite3_stmt *_read, *_insert, *_remove;
};

/// The list that PostgreSQL takes for `= ANY ($1)`.
Postgres::Value as_list(const std::set<std::int64_t>& numbers);
