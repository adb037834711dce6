#include "server/standby/follower.h"
#include "engine/base/log.h"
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
    if (sqlite3_open_v2(file.c_str(), &database, SQLITE_OPEN_READWRITE, nullptr) == SQLITE_OK)
        sqlite3_exec(database, QUESTION, note, &is_own, nullptr);
    sqlite3_close(database);
    return is_own;
}

/// All that is read belongs to one moment.
bool Follower::follow(Postgres& source)
{
    source.execute("BEGIN ISOLATION LEVEL REPEATABLE READ READ ONLY");
    const auto state = source.run({"SELECT layout, change FROM _server"});
    bool is_good = state && state->count() > 0;
    if (is_good) {
        const std::int64_t layout = state->whole(0, 0), change = state->whole(0, 1);
        if (!_database || layout != _layout || change < _change) // it was restored
            is_good = _take_all(source);
        else if (change != _change)
            is_good = _take_changes(source) || (source.is_open() && _take_all(source));
        if (is_good)
            _layout = layout, _change = change;
    }
    source.execute("ROLLBACK");
    return is_good;
}

static bool _do(sqlite3* database, const std::string& sql)
{
    if (sqlite3_exec(database, sql.c_str(), nullptr, nullptr, nullptr) == SQLITE_OK)
        return true;
    log_warning("Follower : {} ({})", sqlite3_errmsg(database), sql);
    return false;
}

/// Into a new file, which takes the place of the old one once it is whole.
bool Follower::_take_all(Postgres& source)
{
    _close();
    const std::filesystem::path fresh = _file.string() + "-new";
    std::error_code error;
    std::filesystem::remove(fresh, error);
    ::close(::open(fresh.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600));
    sqlite3_open(fresh.c_str(), &_database);
    const auto layout = source.run({"SELECT sql, name FROM _layout ORDER BY number"});
    bool is_good = layout && _do(_database, "PRAGMA synchronous = OFF") && _do(_database, "BEGIN");
    const auto lay_out = [&](bool tables) {
        for (int i = 0; is_good && i < layout->count(); i++)
            if (layout->text(i, 0).starts_with("CREATE TABLE") == tables)
                is_good = _do(_database, std::string(layout->text(i, 0)));
    };
    lay_out(true);
    const std::string fetch = fmt::format("FETCH {} FROM copied", CopiedTable::MOST_AT_ONCE);
    for (int i = 0; is_good && i < layout->count(); i++) {
        if (!layout->text(i, 0).starts_with("CREATE TABLE"))
            continue;
        const std::string name(layout->text(i, 1));
        CopiedTable table(_database, name);
        is_good = source.execute(("DECLARE copied NO SCROLL CURSOR FOR " + table.question()).c_str());
        for (int count = 1; is_good && count > 0;) {
            const auto rows = source.run({fetch});
            is_good = rows && table.take(*rows);
            count = rows ? rows->count() : 0;
        }
        is_good = is_good && source.execute("CLOSE copied");
    }
    lay_out(false); // what helps to find rows is made faster once they are all there
    is_good = is_good && _do(_database, "CREATE TABLE changed_beside (name TEXT NOT NULL, number BIGINT NOT NULL)")
        && _do(_database, "COMMIT");
    _close();
    if (!is_good) {
        log_warning("Follower : copie interrompue ({})", source.fault());
        return false;
    }
    for (const char* rest : {"-wal", "-shm", "-journal"})
        std::filesystem::remove(_file.string() + rest, error);
    std::filesystem::rename(fresh, _file, error);
    return !error && _open();
}

bool Follower::_open()
{
    const auto note = [](void* self, int, char** name, char**) {
        auto& follower = *static_cast<Follower*>(self);
        follower._tables[name[0]] = std::make_unique<CopiedTable>(follower._database, name[0]);
        return 0;
    };
    return sqlite3_open(_file.c_str(), &_database) == SQLITE_OK && _do(_database, "PRAGMA synchronous = OFF")
        && sqlite3_exec(_database, "SELECT name FROM sqlite_master WHERE type = 'table'", note, this, nullptr)
        == SQLITE_OK;
}

bool Follower::_take_changes(Postgres& source)
{
    const auto first = source.run({"SELECT COALESCE(MIN(change), 0) FROM _changed"});
    const auto changed =
        source.run({"SELECT name, unnest(numbers) FROM _changed WHERE change > $1", {Postgres::Value(_change)}});
    if (!first || !changed || first->whole(0, 0) > _change + 1)
        return false;
    std::map<std::string, std::set<std::int64_t>> numbers;
    for (int i = 0; i < changed->count(); i++)
        numbers[std::string(changed->text(i, 0))].insert(changed->whole(i, 1));
    bool is_good = _do(_database, "BEGIN");
    for (const auto& [name, those] : numbers) // a row may want what another one has had
        is_good = is_good && _tables.contains(name) && _tables[name]->remove(those);
    for (const auto& [name, those] : numbers) {
        if (!is_good)
            break;
        const auto rows = source.run({_tables[name]->question() + "WHERE rowid = ANY ($1)", {as_list(those)}});
        is_good = rows && _tables[name]->take(*rows);
    }
    return _do(_database, is_good ? "COMMIT" : "ROLLBACK") && is_good;
}

bool Follower::finish()
{
    _close();
    const int file = ::open(_file.c_str(), O_RDWR | O_CLOEXEC);
    const bool is_safe = ::fsync(file) == 0;
    ::close(file);
    return is_safe;
}
