#pragma once
#include "server/standby/postgres.h"
#include <set>

struct sqlite3;
struct sqlite3_stmt;

/// The copy of an SQLite table in PostgreSQL. It has the same columns, and SQLite's row id as its key. Other keys,
/// references and indexes only exist in SQLite, so any table can be copied.
class CopiedTable {
public:
    using Numbers = std::set<std::int64_t>; ///< row ids
    /// Rows per message. They may contain pictures.
    static constexpr std::size_t MOST_AT_ONCE = 500;

    CopiedTable(sqlite3* file, const std::string& name);
    ~CopiedTable();
    CopiedTable(const CopiedTable&) = delete;

    /// The SQL that creates the table in PostgreSQL.
    std::string creation_sql() const;
    /// Adds the statements that bring these rows up to date in PostgreSQL, whether they were changed, added or deleted.
    void write_changes(const Numbers& numbers, std::vector<Postgres::Statement>& statements);

    /// The SQL that reads the rows from PostgreSQL. A condition may be appended.
    std::string select_sql() const;
    /// Inserts the rows into SQLite. Returns false if SQLite refuses one.
    bool take(const Postgres::Rows& rows);
    /// Deletes rows from SQLite. Call this before `take`, as new rows may have unique values of deleted ones.
    bool remove(const Numbers& numbers);

private:
    struct Column {
        std::string name; ///< quoted
        Postgres::Type type;
    };
    sqlite3_stmt* _prepare(const std::string& sql) const;

    sqlite3* const _file;
    const std::string _name;
    std::vector<Column> _columns; ///< the row id comes first
    std::string _names; ///< of all columns, as SQL lists them
    std::string _upsert, _delete; ///< SQL for PostgreSQL
    sqlite3_stmt *_read, *_insert, *_remove;
};

/// The array that PostgreSQL expects for `= ANY ($1)`.
Postgres::Value as_list(const std::set<std::int64_t>& numbers);
