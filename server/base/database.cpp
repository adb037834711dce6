/*
 * Runs SQL on one SQLite connection, with nested transactions and a record of changed rows for
 * copying them elsewhere. A statement passes through `_prepare`, the `_bind_…` methods, `_next`
 * and `_finish`, which share `_current`, so only one can be in progress. A failure doesn't throw
 * but sets `_is_spoilt`; later writes of the transaction are then skipped, and its end rolls it
 * back. BEGIN is put off until the first statement, and inner transactions are savepoints. While
 * copying is on, a hook collects row numbers in memory, and `_commit` stores them in the same
 * transaction as the changes.
 */
#include "server/base/database.h"
#include "engine/base/log.h"
#include <algorithm>
#define SQLITE_ENABLE_PREUPDATE_HOOK
#include <sqlite3.h>

Database::Database(const std::filesystem::path& file) : _path(file)
{
    const std::string name = file.empty() ? ":memory:" : file.string();
    if (sqlite3_open(name.c_str(), &_file) != SQLITE_OK)
        _fail("open " + name);
    sqlite3_busy_timeout(_file, 5000);
    _execute("PRAGMA foreign_keys = ON");
    // The owner of the back end flushes changes to disk and writes them from the log to the file: this thread has no
    // time for that.
    if (file.empty())
        return;
    // SQLite answers with the mode that is really in force, which may not be the one asked for.
    _is_complete = first<std::string>("PRAGMA journal_mode = WAL") == "wal";
    _execute("PRAGMA synchronous = NORMAL");
    const auto note = [](void* log_pages, sqlite3*, const char*, int pages) {
        *static_cast<int*>(log_pages) = pages;
        return SQLITE_OK;
    };
    sqlite3_wal_hook(_file, note, &_log_pages); // replaces SQLite's own hook, which would write them to the file here
    // The table is left from an earlier run in which copying was on, so watching must resume
    // before anything changes.
    if (first<int>("SELECT 1 FROM sqlite_master WHERE name = 'changed_beside'"))
        _watch_changed_rows();
}

Database::~Database()
{
    // SQLite refuses to close a connection that still has prepared statements.
    for (const auto& [sql, statement] : _known)
        sqlite3_finalize(statement);
    sqlite3_close(_file);
}

bool Database::is_damaged(const std::filesystem::path& file)
{
    sqlite3* tried = nullptr;
    // Without the flag for creating files, a missing file isn't created; it gives another error
    // and doesn't count as damaged. Neither does a file that is merely locked.
    int result = sqlite3_open_v2(file.c_str(), &tried, SQLITE_OPEN_READWRITE, nullptr);
    bool is_whole = true;
    const auto read = [](void* is_whole, int, char** verdict, char**) {
        *static_cast<bool*>(is_whole) = std::string_view(verdict[0]) == "ok";
        return 0;
    };
    if (result == SQLITE_OK)
        result = sqlite3_exec(tried, "PRAGMA quick_check(1)", read, &is_whole, nullptr);
    sqlite3_close(tried);
    return result == SQLITE_NOTADB || result == SQLITE_CORRUPT || !is_whole;
}

void Database::lay_out(std::string_view module, const std::vector<const char*>& steps)
{
    if (!_modules.emplace(module).second)
        log_error("Database: two modules use the name \"{}\"; tables of the second one may be missing.", module);
    Transaction change(*this);
    run("CREATE TABLE IF NOT EXISTS rooms (name TEXT PRIMARY KEY, steps BIGINT NOT NULL)");
    const int done = _is_spoilt ? 0 : first<int>("SELECT steps FROM rooms WHERE name = $1", module).value_or(0);
    // `rooms` stores how many steps a module has done. With 3 stored and 5 given, steps 3 and 4
    // (counted from 0) run, and 5 is stored. So new steps must go at the end, and changing one
    // that has run has no effect on existing files.
    for (std::size_t i = std::size_t(done); i < steps.size() && !_is_spoilt; i++) {
        if (std::string_view(steps[i]).find("WITHOUT ROWID") != std::string_view::npos)
            log_error("Database: \"{}\" creates a table WITHOUT ROWID, which cannot be replicated.", module);
        _execute(steps[i]);
    }
    if (done < int(steps.size()))
        run("INSERT INTO rooms (name, steps) VALUES ($1, $2) ON CONFLICT (name) DO UPDATE SET steps = excluded.steps",
            module, steps.size());
    // `keep` stands first so that it is called even if `_is_complete` is already false; otherwise
    // the steps would be rolled back.
    _is_complete = change.keep() && _is_complete;
}

void Database::_execute(const char* sql)
{
    if (sqlite3_exec(_file, sql, nullptr, nullptr, nullptr) != SQLITE_OK)
        _fail(sql);
}

// ---------------------------------------------------------------------------------------------------------------------
// One statement

void Database::_prepare(std::string_view sql)
{
    _current = nullptr;
    // Outside a transaction, each statement starts with a clean slate. Inside one, the first
    // statement sends the BEGIN, so a transaction without statements never touches the file.
    if (_open_transactions == 0)
        _is_spoilt = _is_refused = false;
    else if (!std::exchange(_has_begun, true))
        _execute(_begin_sql);
    // The failed transaction may have been rolled back already, so this statement would take effect on its own.
    if (_is_spoilt) {
        // Writes can be skipped silently, but a skipped SELECT would look like an empty result.
        // The test needs the word in capitals at the very start.
        if (sql.starts_with("SELECT"))
            throw std::runtime_error("cannot SELECT, as an earlier statement of this transaction has failed");
        return;
    }
    if (const auto found = _known.find(sql); found != _known.end())
        _current = found->second;
    else {
        sqlite3_prepare_v3(_file, sql.data(), int(sql.size()), SQLITE_PREPARE_PERSISTENT, &_current, nullptr);
        if (!_current)
            return _fail(sql);
        _known.emplace(sql, _current);
    }
    // A single change needs a transaction too, as the record of its changed rows belongs to it.
    if (_is_copied && _open_transactions == 0 && !sqlite3_stmt_readonly(_current)) {
        _execute("BEGIN");
        _has_begun = true;
    }
}

/// SQLite treats "$2" as a name, and numbers names in the order in which they appear.
static int _place_of(sqlite3_stmt* statement, int place)
{
    // For place 12 this gives "$12"; two digits suffice up to 99. In "SET name = $2 WHERE id =
    // $1", SQLite gives "$2" the index 1, hence the search by name.
    const char name[] = {'$', char('0' + place / 10), char('0' + place % 10), 0};
    const char short_name[] = {'$', char('0' + place), 0};
    return sqlite3_bind_parameter_index(statement, place < 10 ? short_name : name);
}

void Database::_bind_text(int place, std::string_view value)
{
    const char* text = value.empty() ? "" : value.data(); // a null pointer would be NULL
    sqlite3_bind_text64(_current, _place_of(_current, place), text, value.size(), SQLITE_TRANSIENT, SQLITE_UTF8);
}

void Database::_bind_real(int place, double value)
{
    sqlite3_bind_double(_current, _place_of(_current, place), value);
}

void Database::_bind_whole(int place, std::int64_t value)
{
    sqlite3_bind_int64(_current, _place_of(_current, place), value);
}

bool Database::_next()
{
    if (!_current)
        return false;
    const int result = sqlite3_step(_current);
    if (result != SQLITE_ROW && result != SQLITE_DONE)
        _fail(sqlite3_sql(_current));
    return result == SQLITE_ROW;
}

int Database::_finish()
{
    if (!_current)
        return 0;
    const bool writes = !sqlite3_stmt_readonly(_current);
    // SQLite keeps the count of the last change, so after a SELECT or a failure it would be that
    // of an earlier statement.
    const int changed = writes && !_is_spoilt ? sqlite3_changes(_file) : 0;
    // The statement must be reset before the commit below, which also needs `_current` for its own
    // statements.
    sqlite3_reset(std::exchange(_current, nullptr));
    if (_open_transactions > 0)
        return changed;
    if (sqlite3_get_autocommit(_file)) {
        _changes += changed > 0;
        return changed;
    }
    // `_prepare` has sent a BEGIN for this single change. Counting it as an open transaction stops
    // the statements in `_commit` from clearing `_is_spoilt` or ending up here again.
    _open_transactions = 1;
    const bool is_kept = _commit(changed > 0);
    _open_transactions = 0;
    return is_kept ? changed : 0;
}

std::string Database::_text(int place) const
{
    const auto* text = reinterpret_cast<const char*>(sqlite3_column_text(_current, place));
    return text ? std::string(text, std::size_t(sqlite3_column_bytes(_current, place))) : "";
}

double Database::_real(int place) const
{
    return sqlite3_column_double(_current, place);
}

std::int64_t Database::_whole(int place) const
{
    return sqlite3_column_int64(_current, place);
}

void Database::_fail(std::string_view sql)
{
    constexpr int REFUSALS[] = {
        SQLITE_FULL, SQLITE_IOERR, SQLITE_BUSY, SQLITE_CANTOPEN, SQLITE_READONLY, SQLITE_NOMEM, SQLITE_CORRUPT};
    _is_spoilt = true;
    // These errors come from the file, the disk or memory rather than from the statement, and
    // SQLite may answer some by rolling back everything. `_is_refused` makes them count once per
    // transaction, and tells `_end_inner` not to rely on its savepoint.
    if (std::ranges::find(REFUSALS, sqlite3_errcode(_file)) != std::end(REFUSALS) && !std::exchange(_is_refused, true))
        _refusals++;
    log_warning("Database: SQLite failed: {} ({})", sqlite3_errmsg(_file), sql);
}

// ---------------------------------------------------------------------------------------------------------------------
// Copying to another database

/// The hook also reports rows that change through foreign keys. Rows of a transaction that is rolled back later are
/// recorded as well: copying a row once more does no harm.
void Database::_watch_changed_rows()
{
    _is_copied = true;
    const auto note = [](void* changed, sqlite3*, int operation, const char*, const char* table, sqlite3_int64 before,
                          sqlite3_int64 after) {
        // Storing the record changes these tables itself; noting that would produce new entries
        // with every commit.
        if (std::string_view(table) == "changed_beside" || std::string_view(table) == "copied_up_to")
            return;
        auto& rows = *static_cast<Rows*>(changed);
        auto found = rows.find(std::string_view(table));
        if (found == rows.end())
            found = rows.emplace(table, std::set<std::int64_t>()).first;
        // An update that moves row 5 to 9 notes both numbers. An insertion has only a number after
        // it, a deletion only one before it.
        if (operation != SQLITE_INSERT)
            found->second.insert(before);
        if (operation != SQLITE_DELETE)
            found->second.insert(after);
    };
    sqlite3_preupdate_hook(_file, note, &_changed_rows);
}

void Database::begin_copying()
{
    _execute(COPYING_TABLES);
    _watch_changed_rows();
}

void Database::end_copying()
{
    // Watching ends before the tables are dropped, as a commit with noted rows would write to
    // `changed_beside`.
    _is_copied = false;
    sqlite3_preupdate_hook(_file, nullptr, nullptr);
    _changed_rows.clear();
    run("DROP TABLE IF EXISTS changed_beside");
    run("DROP TABLE IF EXISTS copied_up_to");
}

Database::Rows Database::take_changed_rows()
{
    Rows changed;
    std::int64_t last = 0;
    for (const auto& [name, number, place] :
        all<std::string, std::int64_t, std::int64_t>("SELECT name, number, rowid FROM changed_beside ORDER BY rowid")) {
        changed[name].insert(number);
        last = place;
    }
    // Nothing is deleted yet. If entries 1 to 40 are read and 41 is added during copying,
    // `note_copied` deletes up to 40 and leaves 41 for the next round. After a failure, 0 makes it
    // delete nothing.
    _last_taken = _is_spoilt ? 0 : last;
    return changed;
}

void Database::note_copied(const Moment& moment)
{
    if (_last_taken == 0 && moment == _copied_up_to)
        return;
    Transaction note(*this);
    run("DELETE FROM changed_beside WHERE rowid <= $1", _last_taken);
    run("INSERT OR REPLACE INTO copied_up_to (rowid, mark, change, layout, schema) VALUES (1, $1, $2, $3, $4)",
        moment.mark, moment.change, moment.layout, moment.schema);
    // Memory only follows once the commit has succeeded, so after a failure the next call tries
    // again.
    if (note.keep())
        _last_taken = 0, _copied_up_to = moment;
}

void Database::_record_changed_rows()
{
    // The map is emptied first, so rows noted in a transaction that fails don't carry over into
    // the next one.
    for (const auto& [name, numbers] : std::exchange(_changed_rows, {}))
        for (const std::int64_t number : numbers) {
            run("INSERT INTO changed_beside (name, number) VALUES ($1, $2)", name, number);
            if (!_is_spoilt) // otherwise the last row may be one of another table
                _last_recorded = sqlite3_last_insert_rowid(_file);
        }
}

bool Database::is_all_copied()
{
    return !first<int>("SELECT 1 FROM changed_beside WHERE rowid <= $1", _last_recorded);
}

// ---------------------------------------------------------------------------------------------------------------------
// Transactions

Transaction::Transaction(Database& database)
    : _database(database),
      _is_outermost(database._open_transactions++ == 0),
      _was_spoilt(!_is_outermost && database._is_spoilt),
      _changed_rows_before(sqlite3_total_changes(database._file))
{
    _database._is_spoilt = _was_spoilt;
    _database._is_refused = !_is_outermost && _database._is_refused;
    // The outermost transaction only notes that its BEGIN is due. SAVEPOINT goes through
    // `_prepare`, which sends that BEGIN first. Savepoints may share a name, as SQLite picks the
    // innermost.
    if (_is_outermost)
        _database._has_begun = false;
    else
        _database.run("SAVEPOINT inner_one");
}

Transaction::~Transaction()
{
    if (!_is_over) {
        // Leaving the scope without `keep` counts as a failure, which makes `_end` roll back.
        _database._is_spoilt = true;
        _end();
    }
}

bool Transaction::_end()
{
    _is_over = true;
    const bool is_kept = _is_outermost
        ? _database._commit(sqlite3_total_changes(_database._file) != _changed_rows_before)
        : _end_inner();
    // This must come last: with a count of 0, `_prepare` would clear `_is_spoilt` before the
    // closing statements.
    _database._open_transactions--;
    return is_kept;
}

bool Database::_commit(bool has_changed_rows)
{
    if (!_has_begun)
        return !_is_spoilt;
    _record_changed_rows();
    run("COMMIT");
    // `_changes` grows by one per commit that changed rows, not per row. If SQLite has already
    // rolled back by itself, autocommit is on again and a ROLLBACK would be an error.
    if (!_is_spoilt)
        _changes += has_changed_rows;
    else if (!sqlite3_get_autocommit(_file))
        _execute("ROLLBACK");
    return !_is_spoilt;
}

bool Transaction::_end_inner()
{
    const bool has_failed = _database._is_spoilt;
    if (_was_spoilt || _database._is_refused)
        return false; // SQLite may have rolled back everything by itself
    // `run` would skip the next statements while the flag is set. Clearing it also lets the outer
    // transaction go on after, say, a violated constraint in the inner one. ROLLBACK TO undoes the
    // changes but leaves the savepoint open, so RELEASE is needed either way.
    _database._is_spoilt = false;
    if (has_failed)
        _database.run("ROLLBACK TO inner_one");
    _database.run("RELEASE inner_one");
    return !has_failed && !_database._is_spoilt;
}
