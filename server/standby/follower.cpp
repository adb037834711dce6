/*
 * Brings an SQLite file to the state of PostgreSQL, within one read-only transaction per call of
 * follow. If the file's history fits, _take_changes replaces the rows that may differ; otherwise,
 * or if that fails, _take_all builds a new file and puts it in place of the old one. _moment tells
 * which state the file holds. _note stores the same in the file, in the transaction that writes
 * the rows, so that a later process can go on from there.
 */
#include "server/standby/follower.h"
#include "engine/base/log.h"
#include <cstring>
#include <fcntl.h>
#include <sqlite3.h>
#include <sys/stat.h>
#include <unistd.h>

Follower::~Follower()
{
    _close();
}

void Follower::_close()
{
    // The statements of the tables must be finalized first, or SQLite wouldn't close the database.
    // The null pointer left behind makes the next call of follow read the file's moment again.
    _tables.clear();
    sqlite3_close(std::exchange(_database, nullptr));
}

bool Follower::is_of_its_own(const std::filesystem::path& file)
{
    sqlite3* database = nullptr;
    bool is_own = false;
    const auto note = [](void* is_own, int, char**, char**) {
        *static_cast<bool*>(is_own) = true;
        return 0;
    };
    constexpr char QUESTION[] = "SELECT 1 FROM sqlite_master WHERE name = 'rooms' "
                                "AND NOT EXISTS (SELECT 1 FROM sqlite_master WHERE name = 'changed_beside')";
    // Without SQLITE_OPEN_CREATE, a missing file isn't created, and the answer remains false.
    if (sqlite3_open_v2(file.c_str(), &database, SQLITE_OPEN_READWRITE, nullptr) == SQLITE_OK)
        sqlite3_exec(database, QUESTION, note, &is_own, nullptr);
    sqlite3_close(database);
    return is_own;
}

static bool _execute(sqlite3* database, const std::string& sql)
{
    if (sqlite3_exec(database, sql.c_str(), nullptr, nullptr, nullptr) == SQLITE_OK)
        return true;
    log_warning("Follower: SQLite failed: {} ({})", sqlite3_errmsg(database), sql);
    return false;
}

/// Everything is read from the same state of PostgreSQL.
bool Follower::follow(Postgres& source)
{
    if (!_database)
        _open_former();
    // An older leader doesn't write marks, and its table has no column for them.
    constexpr char STATE[] = R"(
        SELECT layout, change,
            COALESCE((SELECT to_jsonb(last) ->> 'mark' FROM _changed last WHERE last.change = _server.change LIMIT 1), ''),
            COALESCE((SELECT to_jsonb(ours) ->> 'mark' FROM _changed ours WHERE ours.change = $1 LIMIT 1), '')
        FROM _server)";
    source.execute("BEGIN ISOLATION LEVEL REPEATABLE READ READ ONLY");
    const auto state = source.run({STATE, {Postgres::Value(_moment.change)}});
    bool is_good = state && state->count() > 0;
    if (is_good) {
        const Database::Moment present{std::string(state->text(0, 2)), state->whole(0, 1), state->whole(0, 0)};
        // The file may only be continued if PostgreSQL still has the same mark for the file's last
        // change. If the file is at change 40 with mark "a", but change 40 is now marked "b", the
        // histories differ and everything is copied.
        const bool has_our_past = _database && present.layout == _moment.layout && present.change >= _moment.change
            && state->text(0, 3) == _moment.mark;
        // If the connection is lost, a full copy couldn't succeed either, so the present file
        // isn't closed for it.
        is_good = (has_our_past && _take_changes(source, present)) || (source.is_open() && _take_all(source, present));
        if (is_good)
            _moment = present;
    }
    source.execute("ROLLBACK");
    return is_good;
}

static bool _sync_to_disk(const std::filesystem::path& path)
{
    const int file = ::open(path.c_str(), O_RDWR | O_CLOEXEC);
    const bool is_safe = ::fsync(file) == 0;
    ::close(file);
    return is_safe;
}

/// Copies everything to a new file, which replaces the old one once it is complete.
bool Follower::_take_all(Postgres& source, const Database::Moment& present)
{
    _close();
    const std::filesystem::path fresh = _file.string() + "-new";
    std::error_code error;
    // Removes what an interrupted copy has left. The new file is then created with mode 0600
    // before SQLite opens it, so that other users can't read it.
    std::filesystem::remove(fresh, error);
    ::close(::open(fresh.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600));
    sqlite3_open(fresh.c_str(), &_database);
    const auto layout = source.run({"SELECT sql, name FROM _layout ORDER BY number"});
    // SQLite needn't sync while it writes, since nobody uses this file before _sync_to_disk has
    // succeeded.
    bool is_good = layout && _execute(_database, "PRAGMA synchronous = OFF") && _execute(_database, "BEGIN");
    const auto lay_out = [&](bool tables) {
        for (int i = 0; is_good && i < layout->count(); i++)
            if (layout->text(i, 0).starts_with("CREATE TABLE") == tables)
                is_good = _execute(_database, std::string(layout->text(i, 0)));
    };
    lay_out(true);
    const std::string fetch = fmt::format("FETCH {} FROM copied", CopiedTable::MOST_AT_ONCE);
    for (int i = 0; is_good && i < layout->count(); i++) {
        if (!layout->text(i, 0).starts_with("CREATE TABLE"))
            continue;
        const std::string name(layout->text(i, 1));
        CopiedTable table(_database, name);
        is_good = source.execute(("DECLARE copied NO SCROLL CURSOR FOR " + table.select_sql()).c_str());
        // Fetches until a reply has no rows: 1200 rows take four fetches, of 500, 500, 200 and 0.
        // The cursor lives in the transaction that follow has begun.
        for (int count = 1; is_good && count > 0;) {
            const auto rows = source.run({fetch});
            is_good = rows && table.take(*rows);
            count = rows ? rows->count() : 0;
        }
        is_good = is_good && source.execute("CLOSE copied");
    }
    lay_out(false); // indexes are created faster once all rows are there
    // _note comes after all other tables and indexes are created, as it stores the schema version,
    // which each of them changes.
    is_good =
        is_good && _execute(_database, Database::COPYING_TABLES) && _note(present) && _execute(_database, "COMMIT");
    // The message must be copied before _close, which frees the connection it belongs to.
    const std::string fault = source.fault().empty() ? sqlite3_errmsg(_database) : source.fault();
    _close();
    if (!is_good || !_sync_to_disk(fresh)) {
        log_warning("Follower: cannot copy the data from PostgreSQL to {}: {}", fresh.string(),
            is_good ? std::strerror(errno) : fault);
        return false;
    }
    // In this order: without its log, the old file may be damaged.
    for (const char* part : {"", "-wal", "-shm", "-journal"})
        std::filesystem::remove(_file.string() + part, error);
    // If the server stops just before this, there is no file, and the next one copies everything
    // again.
    std::filesystem::rename(fresh, _file, error);
    return !error && _open();
}

/// Uses the file that a previous server has left, if the file tells how far it is up to date and nobody has changed its
/// tables since.
void Follower::_open_former()
{
    const auto read = [](void* moment, int, char** values, char**) {
        *static_cast<Database::Moment*>(moment) = {values[0], std::atoll(values[1]), std::atoll(values[2])};
        return 0;
    };
    constexpr char MOMENT[] = "SELECT mark, change, layout FROM copied_up_to, pragma_schema_version "
                              "WHERE mark <> '' AND schema = schema_version";
    _moment = {};
    if (sqlite3_open_v2(_file.c_str(), &_database, SQLITE_OPEN_READWRITE, nullptr) == SQLITE_OK)
        sqlite3_exec(_database, MOMENT, read, &_moment, nullptr);
    _close();
    // _open would create a missing file, so it is only called once a moment was read from it. If
    // it fails, closing makes follow copy everything.
    if (!_moment.mark.empty() && !_open())
        _close();
}

// The fixed row id 1 keeps a single row in the table. Call this in the transaction that changes
// the data, or a crash could leave a moment that doesn't match the rows.
bool Follower::_note(const Database::Moment& present)
{
    sqlite3_stmt* note = nullptr;
    sqlite3_prepare_v2(_database,
        "INSERT OR REPLACE INTO copied_up_to (rowid, mark, change, layout, schema) "
        "SELECT 1, ?, ?, ?, schema_version FROM pragma_schema_version",
        -1, &note, nullptr);
    sqlite3_bind_text(note, 1, present.mark.c_str(), -1, SQLITE_TRANSIENT);
    sqlite3_bind_int64(note, 2, present.change);
    sqlite3_bind_int64(note, 3, present.layout);
    const bool is_noted = sqlite3_step(note) == SQLITE_DONE;
    sqlite3_finalize(note);
    return is_noted;
}

/// As the log is written in order, a crash of the machine leaves the file in a state that it had at some moment.
bool Follower::_open()
{
    const auto note = [](void* self, int, char** name, char**) {
        auto& follower = *static_cast<Follower*>(self);
        follower._tables[name[0]] = std::make_unique<CopiedTable>(follower._database, name[0]);
        return 0;
    };
    return sqlite3_open(_file.c_str(), &_database) == SQLITE_OK
        && _execute(_database, "PRAGMA journal_mode = WAL; PRAGMA synchronous = NORMAL")
        && sqlite3_exec(_database, "SELECT name FROM sqlite_master WHERE type = 'table'", note, this, nullptr)
        == SQLITE_OK;
}

/// Also takes the rows that a leader has changed in this file: PostgreSQL may never have got these changes.
bool Follower::_take_changes(Postgres& source, const Database::Moment& present)
{
    Database::Rows numbers;
    const auto note = [](void* numbers, int, char** values, char**) {
        (*static_cast<Database::Rows*>(numbers))[values[0]].insert(std::atoll(values[1]));
        return 0;
    };
    if (sqlite3_exec(_database, "SELECT name, number FROM changed_beside", note, &numbers, nullptr) != SQLITE_OK)
        return false;
    // Even at the same change, rows noted in changed_beside must be fetched again.
    if (present == _moment && numbers.empty())
        return true;
    const auto first = source.run({"SELECT COALESCE(MIN(change), 0) FROM _changed"});
    const auto changed =
        source.run({"SELECT name, unnest(numbers) FROM _changed WHERE change > $1", {Postgres::Value(_moment.change)}});
    // The changes must follow on the file's own without a gap. At change 40, an oldest kept change
    // of 41 is fine, but with 42, change 41 is lost and a full copy is needed.
    if (!first || !changed || first->whole(0, 0) > _moment.change + 1)
        return false;
    for (int i = 0; i < changed->count(); i++)
        numbers[std::string(changed->text(i, 0))].insert(changed->whole(i, 1));
    bool is_good = _execute(_database, "BEGIN");
    for (const auto& [name, ids] : numbers) // a new row may have a unique value of a deleted one
        is_good = is_good && _tables.contains(name) && _tables[name]->remove(ids);
    for (const auto& [name, ids] : numbers) {
        if (!is_good)
            break;
        // Rows that were deleted in PostgreSQL don't come back here, so their removal above is
        // final. Of {3, 5}, both are removed, and just 3 returns if 5 was deleted.
        const auto rows = source.run({_tables[name]->select_sql() + "WHERE rowid = ANY ($1)", {as_list(ids)}});
        is_good = rows && _tables[name]->take(*rows);
    }
    // The rows in changed_beside now equal those in PostgreSQL. Forgetting them, the new rows and
    // the new moment take effect together or not at all.
    is_good = is_good && _execute(_database, "DELETE FROM changed_beside") && _note(present);
    return _execute(_database, is_good ? "COMMIT" : "ROLLBACK") && is_good;
}

bool Follower::finish()
{
    // When the last connection closes, SQLite moves its log into the file, so the sync has to come
    // afterwards.
    _close();
    return _sync_to_disk(_file);
}
