#include "server/standby/postgres_copy.h"
#include "engine/base/log.h"
#include "engine/base/secrets.h"
#include <thread>
#include <unistd.h>

using Steady = std::chrono::steady_clock;
using Value = Postgres::Value;

/// The id of PostgreSQL's advisory lock: the letters of "ludo".
static constexpr std::int64_t LOCK = 0x6c75646f;
/// A lost connection must be restored within this time.
static constexpr auto RECONNECT_TIME = std::chrono::seconds(5);
/// Within this time, a leader notices that it has lost its connection.
static constexpr auto PAUSE = std::chrono::milliseconds(250);
/// Standby servers wait so long before they take over, so that a leader that has only lost its connection can come
/// back.
static constexpr auto HEAD_START = std::chrono::milliseconds(750);
/// A server that has just connected waits so long before it takes over. Servers go first that have stood by for longer,
/// or were the leader before PostgreSQL was unavailable for a moment.
static constexpr auto NEWCOMER_DELAY = std::chrono::seconds(3);
/// The pause after a standby server has failed to copy the data.
static constexpr auto RETRY_DELAY = std::chrono::seconds(3);
static constexpr auto HEARTBEAT_INTERVAL = std::chrono::seconds(1);
/// The leader stops deciding if its heartbeats aren't answered for so long. A standby server takes over later, after
/// `TAKEOVER_AFTER` without a heartbeat, so there are never two leaders.
static constexpr auto LONGEST_SILENCE = std::chrono::seconds(4);
static constexpr char TAKEOVER_AFTER[] = "6 seconds";
/// The back end's thread hangs if it hasn't used this class for so long.
static constexpr auto HANGING_AFTER = std::chrono::seconds(10);
/// The names of the connections, for operators. Only a leader with the last one sends heartbeats; an older version
/// never does.
static constexpr char STANDS_BY[] = "ludo-server stands by", DECIDES[] = "ludo-server decides",
                      SERVES[] = "ludo-server serves";

PostgresCopy::PostgresCopy(std::string address, std::function<bool()> waits_on)
    : _address(std::move(address)),
      _waits_on(std::move(waits_on)),
      _mark(secrets::make_id())
{
}

PostgresCopy::~PostgresCopy() = default;

/// This clock also runs while the machine sleeps.
static std::chrono::nanoseconds _time()
{
    timespec time{};
    ::clock_gettime(CLOCK_BOOTTIME, &time);
    return std::chrono::seconds(time.tv_sec) + std::chrono::nanoseconds(time.tv_nsec);
}

static bool _is_true(const std::optional<Postgres::Rows>& answer)
{
    return answer && answer->count() > 0 && answer->text(0, 0) == "\x01";
}

// ---------------------------------------------------------------------------------------------------------------------
// Standing by

bool PostgresCopy::_try_to_lead()
{
    if (!_connection || !_connection->is_open()) {
        const bool was_lost = _connection != nullptr;
        auto fresh = std::make_unique<Postgres>(_address, STANDS_BY);
        if (!fresh->is_open()) {
            if (!_connection || _connection->fault() != fresh->fault())
                log_warning("PostgresCopy: cannot connect to PostgreSQL, retrying: {}", fresh->fault());
            _connection = std::move(fresh);
            return false;
        }
        _connection = std::move(fresh);
        // Servers that have stood by for longer go first. Otherwise a leader that is restarted would become the leader
        // again at once.
        const auto others = _connection->run({"SELECT 1 FROM pg_stat_activity WHERE application_name = $1 "
                                              "AND datname = current_database() AND pid <> pg_backend_pid()",
            {Value(STANDS_BY)}});
        if (was_lost || (others && others->count() > 0))
            _may_lead_from = Steady::now() + NEWCOMER_DELAY;
    }
    // Disconnects a leader that sends no more heartbeats, unless it is waiting for PostgreSQL itself.
    _connection->run({fmt::format("SELECT pg_terminate_backend(pid) FROM pg_stat_activity WHERE application_name = $1 "
                                  "AND datname = current_database() AND wait_event = 'ClientRead' "
                                  "AND state_change < clock_timestamp() - interval '{}'",
                          TAKEOVER_AFTER),
        {Value(SERVES)}});
    const auto holders = _connection->run({"SELECT 1 FROM pg_locks JOIN pg_database ON database = pg_database.oid "
                                           "WHERE datname = current_database() AND locktype = 'advisory' "
                                           "AND objid::bigint = $1",
        {LOCK}});
    const bool is_taken = !holders || holders->count() > 0;
    if (std::exchange(_was_taken, is_taken) && !is_taken)
        _may_lead_from = std::max(_may_lead_from, Steady::now() + HEAD_START);
    return !is_taken && Steady::now() >= _may_lead_from
        && _is_true(_connection->run({"SELECT pg_try_advisory_lock($1)", {LOCK}}));
}

std::string PostgresCopy::prepare(const std::filesystem::path& file)
{
    Follower follower(file);
    auto next_look = Steady::now();
    for (bool is_told = false; !_try_to_lead();) {
        if (_connection->is_open() && !std::exchange(is_told, true))
            log_info("PostgresCopy: running as a standby server; it takes over when there is no leader.");
        const bool may_follow = _connection->is_open() && Steady::now() >= next_look && !Follower::is_of_its_own(file);
        // Otherwise everything would be copied again and again while the disk is full.
        if (may_follow && !follower.follow(*_connection))
            next_look = Steady::now() + RETRY_DELAY;
        if (!_waits_on())
            return "stopped while running as a standby server.";
    }
    return _take_over(file, follower);
}

std::string PostgresCopy::_take_over(const std::filesystem::path& file, Follower& follower)
{
    constexpr char OWN_TABLES[] = R"(
        CREATE SCHEMA IF NOT EXISTS ludo;
        CREATE TABLE IF NOT EXISTS _server (era bigint, change bigint, layout bigint, served_by text, since timestamptz);
        CREATE TABLE IF NOT EXISTS _layout (number bigint PRIMARY KEY, name text, sql text);
        CREATE TABLE IF NOT EXISTS _changed (change bigint, name text, numbers bigint[], PRIMARY KEY (change, name));
        ALTER TABLE _changed ADD COLUMN IF NOT EXISTS mark text;
)";
    const auto fail = [&] { return fmt::format("cannot use the PostgreSQL database: {}", _connection->fault()); };
    const auto encoding = _connection->run({"SELECT getdatabaseencoding()::text"});
    if (encoding && encoding->text(0, 0) != "UTF8")
        return fmt::format(
            "the PostgreSQL database has the encoding {}; create it with the encoding UTF8.", encoding->text(0, 0));
    if (!encoding || !_connection->execute(OWN_TABLES)
        || !_connection->execute(fmt::format("SET application_name = '{}'", DECIDES).c_str()))
        return fail();
    const auto state = _connection->run({"SELECT era FROM _server"});
    if (!state)
        return fail();
    if (state->count() == 0)
        return ""; // `begin` will copy the whole file to PostgreSQL
    if (Follower::is_of_its_own(file))
        return fmt::format("{0} and the PostgreSQL database contain different data. Move {0} and {0}-wal away to use "
                           "PostgreSQL's data, or empty the PostgreSQL database to use the file's.",
            file.string());
    if (!follower.follow(*_connection) || !follower.finish())
        return fmt::format("cannot copy the data from PostgreSQL to {}.", file.string());
    _era = state->whole(0, 0);
    _moment = follower.moment();
    return "";
}

// ---------------------------------------------------------------------------------------------------------------------
// Sending changes

std::string PostgresCopy::begin(Database& database, std::function<void()> has_news)
{
    _has_news = std::move(has_news);
    _era++;
    if (!_lay_out(database) || !_connection->execute(fmt::format("SET application_name = '{}'", SERVES).c_str()))
        return fmt::format("cannot copy the data to PostgreSQL: {}", _connection->fault());
    _thread = std::thread([this] { _run(); });
    return "";
}

static std::int64_t _schema_of(Database& database)
{
    return database.first<std::int64_t>("PRAGMA schema_version").value_or(-1);
}

/// Creates the same tables in PostgreSQL. Those that look different there are copied anew, all in one transaction.
bool PostgresCopy::_lay_out(Database& database)
{
    char machine[256] = {};
    ::gethostname(machine, sizeof machine - 1);
    const std::string name = fmt::format("{}, process {}", machine, ::getpid());
    _moment.schema = _schema_of(database);
    const bool is_good = _connection->execute("BEGIN") && _copy_layout(database)
        && _connection->execute("DELETE FROM _server")
        && _connection->run(
            {"INSERT INTO _server (era, change, layout, served_by, since) VALUES ($1, $2, $3, $4, now())",
                {_era, _moment.change, _moment.layout, name}})
        && _connection->execute("COMMIT");
    if (!is_good) {
        log_warning("PostgresCopy: cannot copy the tables to PostgreSQL: {}", _connection->fault());
        _connection->execute("ROLLBACK");
    }
    _is_behind = !is_good;
    _last_heartbeat = _time();
    return is_good;
}

bool PostgresCopy::_copy_layout(Database& database)
{
    using Layout = std::vector<std::pair<std::string, std::string>>;
    Layout local, remote;
    for (const auto& [name, sql] : database.all<std::string, std::string>(
             fmt::format("SELECT name, sql FROM sqlite_master WHERE sql <> '' AND NOT {} "
                         "ORDER BY type <> 'table', rowid", // in the order in which standby servers create them
                 Database::IS_COPYING_TABLE)))
        local.emplace_back(name, sql);
    const auto rows = _connection->run({"SELECT name, sql FROM _layout ORDER BY number"});
    for (int i = 0; rows && i < rows->count(); i++)
        remote.emplace_back(rows->text(i, 0), rows->text(i, 1));
    const auto is_table = [](const auto& part) { return part.second.starts_with("CREATE TABLE"); };
    const auto drop = [&](const std::string& name) {
        return _connection->execute(fmt::format("DROP TABLE IF EXISTS \"{}\"", name).c_str());
    };
    _tables.clear();
    for (const auto& part : local)
        if (is_table(part))
            _tables[part.first] = std::make_unique<CopiedTable>(database.connection(), part.first);
    if (!rows || (local == remote && !_is_behind))
        return rows.has_value(); // changed rows are sent as usual
    bool is_good = true;
    for (const auto& part : remote)
        if (is_table(part) && !_tables.contains(part.first))
            is_good = is_good && drop(part.first);
    Database::Rows changed = database.take_changed_rows();
    for (const auto& part : local) {
        if (!is_table(part) || (!_is_behind && std::ranges::find(remote, part) != remote.end()))
            continue;
        changed.erase(part.first);
        is_good = is_good && drop(part.first) && _connection->execute(_tables[part.first]->creation_sql().c_str())
            && _copy_all(database, part.first);
    }
    for (const Postgres::Statement& statement : _write_changes(changed))
        is_good = is_good && _connection->run(statement);
    _moment.layout++;
    _moment.change++;
    _moment.mark = _mark;
    is_good = is_good && _connection->execute("DELETE FROM _layout; DELETE FROM _changed")
        && _connection->run({"INSERT INTO _changed (change, name, numbers, mark) VALUES ($1, '', $2, $3)",
            {_moment.change, as_list({}), Value(_mark)}});
    for (std::size_t i = 0; i < local.size(); i++)
        is_good = is_good
            && _connection->run({"INSERT INTO _layout (number, name, sql) VALUES ($1, $2, $3)",
                {std::int64_t(i), local[i].first, local[i].second}});
    return is_good;
}

/// Copies the table in parts, as a whole table may not fit into memory.
bool PostgresCopy::_copy_all(Database& database, const std::string& name)
{
    const std::string next = fmt::format("SELECT rowid FROM \"{}\" WHERE rowid > $1 ORDER BY rowid LIMIT $2", name);
    std::int64_t last = std::numeric_limits<std::int64_t>::min();
    while (true) {
        const auto ids = database.all<std::int64_t>(next, last, CopiedTable::MOST_AT_ONCE);
        if (ids.empty())
            return true;
        last = ids.back();
        std::vector<Postgres::Statement> statements;
        _tables[name]->write_changes({ids.begin(), ids.end()}, statements);
        for (const Postgres::Statement& statement : statements)
            if (!_connection->run(statement))
                return false;
    }
}

/// Writing down many changes takes long, for example when a season begins. Without heartbeats, the other servers would
/// take this one for dead.
void PostgresCopy::_send_heartbeat()
{
    const auto sent_at = _time();
    if (sent_at - _last_heartbeat > HEARTBEAT_INTERVAL && _connection->run_together({}))
        _last_heartbeat = sent_at;
}

std::vector<Postgres::Statement> PostgresCopy::_write_changes(const Database::Rows& changed)
{
    std::vector<Postgres::Statement> statements;
    for (const auto& [name, numbers] : changed) {
        const auto table = _tables.find(name);
        if (table == _tables.end())
            continue; // the table has been deleted
        CopiedTable::Numbers part;
        for (const std::int64_t number : numbers) {
            part.insert(number);
            if (part.size() == CopiedTable::MOST_AT_ONCE) {
                table->second->write_changes(std::exchange(part, {}), statements);
                _send_heartbeat();
            }
        }
        if (!part.empty())
            table->second->write_changes(part, statements);
        statements.push_back({"INSERT INTO _changed (change, name, numbers, mark) VALUES ($1, $2, $3, $4)",
            {_moment.change + 1, name, as_list(numbers), Value(_mark)}});
    }
    return statements;
}

void PostgresCopy::take(Database& database)
{
    std::unique_lock lock(_mutex);
    if (_batch || _right != Right::HELD)
        return;
    const bool checks_file = _checks_file.exchange(false);
    if (database.changes() == _taken_up_to && !checks_file && !_is_behind)
        return;
    if (!_is_behind)
        database.note_copied(_moment);
    std::vector<Postgres::Statement> statements;
    {
        Transaction look(database); // otherwise SQLite would lock the file for each row
        const bool has_other_ids = _schema_of(database) != _moment.schema; // after VACUUM
        if (!_is_behind && !has_other_ids)
            statements = _write_changes(database.take_changed_rows());
        if (database.is_spoilt())
            return; // nobody knows which rows have changed
        _is_behind = _is_behind || has_other_ids;
        std::ignore = look.keep();
    }
    if (_is_behind && !_lay_out(database)) {
        if (_connection->is_open()) // PostgreSQL refuses the tables, and would do so again
            _right = Right::LOST;
        return;
    }
    _taken_up_to = database.changes();
    if (statements.empty()) {
        _kept_up_to = _taken_up_to;
        return;
    }
    constexpr std::int64_t KEPT = 100'000, SOME = 1'000; // for standby servers that are late
    if (_moment.change % SOME == 0)
        statements.push_back({"DELETE FROM _changed WHERE change <= $1", {_moment.change - KEPT}});
    statements.push_back({"UPDATE _server SET change = $1", {_moment.change + 1}});
    _batch = Batch{_taken_up_to, std::move(statements)};
    lock.unlock();
    _has_changed.notify_all();
}

// ---------------------------------------------------------------------------------------------------------------------
// The thread that sends changes

void PostgresCopy::_run()
{
    auto unseen = std::chrono::milliseconds(0);
    std::unique_lock lock(_mutex);
    while (_right == Right::HELD) {
        if (!_has_changed.wait_for(lock, PAUSE, [this] { return _batch || _is_ending; }))
            unseen = _checks_file.exchange(true) ? unseen + PAUSE : PAUSE;
        if (unseen > HANGING_AFTER) {
            log_warning("PostgresCopy: this server has hung for {} seconds; aborting, so that a standby can take over.",
                HANGING_AFTER.count());
            std::abort(); // no other thread could end it
        }
        if (!_batch && _is_ending)
            return;
        if (!_batch && _time() - _last_heartbeat > HEARTBEAT_INTERVAL)
            _batch = Batch{_kept_up_to};
        if (_batch) {
            lock.unlock(); // no other thread uses the batch or the connection until the batch is sent
            const auto sent_at = _time();
            const bool is_answered = _send(*_batch);
            lock.lock();
            _batch.reset();
            if (is_answered)
                _last_heartbeat = sent_at;
        } else if (!_connection->is_open()) {
            lock.unlock();
            _reconnect();
            lock.lock();
        }
        lock.unlock();
        _has_changed.notify_all();
        _has_news();
        lock.lock();
    }
}

/// Returns true once PostgreSQL has the batch. Returns false if everything has to be copied anew, or if this server may
/// no longer decide.
bool PostgresCopy::_send(const Batch& batch)
{
    constexpr int MOST_TRIES = 20;
    for (int tries = 0; tries < MOST_TRIES; tries++) {
        bool is_there = _connection->run_together(batch.statements);
        if (!is_there && !_connection->is_open()) {
            const auto last = _reconnect();
            if (!last || (*last != _moment.change && *last != _moment.change + 1))
                return false;
            is_there = *last == _moment.change + 1; // only the reply was lost
        } else if (!is_there) {
            log_warning("PostgresCopy: PostgreSQL rejects changes, retrying: {}", _connection->fault());
            std::this_thread::sleep_for(PAUSE);
        }
        if (is_there && !batch.statements.empty()) {
            _moment.change++;
            _moment.mark = _mark;
            _kept_up_to = batch.up_to;
        }
        if (is_there)
            return true;
    }
    log_warning("PostgresCopy: PostgreSQL still rejects changes; shutting down.");
    _set_right(Right::LOST);
    return false;
}

void PostgresCopy::_set_right(Right right)
{
    {
        const std::lock_guard lock(_mutex);
        _right = right;
    }
    _has_changed.notify_all();
    _has_news();
}

/// Connects again, and returns the number of the last batch that PostgreSQL has. Returns nothing if another server
/// decides by now or nobody answers: then this server must not go on.
std::optional<std::int64_t> PostgresCopy::_reconnect()
{
    log_warning(
        "PostgresCopy: lost the connection to PostgreSQL; trying to reconnect for {} seconds.", RECONNECT_TIME.count());
    const std::int64_t former = _connection->process();
    _set_right(Right::IN_DOUBT);
    for (const auto end = Steady::now() + RECONNECT_TIME; Steady::now() < end;) {
        auto fresh = std::make_unique<Postgres>(_address, SERVES);
        const auto patience = std::exchange(fresh->patience, std::chrono::seconds(1));
        // PostgreSQL may not have noticed that the old connection is dead, which then still holds the lock.
        fresh->run({"SELECT pg_terminate_backend(pid) FROM pg_locks "
                    "WHERE locktype = 'advisory' AND objid::bigint = $1 AND pid = $2",
            {LOCK, former}});
        const bool has_lock = _is_true(fresh->run({"SELECT pg_try_advisory_lock($1)", {LOCK}}));
        const auto state = fresh->run({"SELECT era, change FROM _server"});
        if (state && (state->count() == 0 || state->whole(0, 0) != _era))
            break; // another server has decided since, and players should find it soon
        if (has_lock && state) {
            const std::int64_t last = state->whole(0, 1);
            fresh->patience = patience;
            {
                const std::lock_guard lock(_mutex);
                _connection = std::move(fresh);
                _is_behind |= last != _moment.change && !(_batch && last == _moment.change + 1);
            }
            _set_right(Right::HELD);
            return last;
        }
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
    }
    log_warning("PostgresCopy: another server has become the leader, or PostgreSQL does not respond; shutting down.");
    _set_right(Right::LOST);
    return {};
}

// ---------------------------------------------------------------------------------------------------------------------
// Called on the back end's thread

bool PostgresCopy::may_decide()
{
    std::unique_lock lock(_mutex);
    _has_changed.wait(lock, [this] {
        return _right == Right::LOST || (_right == Right::HELD && _time() - _last_heartbeat < LONGEST_SILENCE);
    });
    return _right == Right::HELD;
}

void PostgresCopy::end(Database& database)
{
    const auto wait = [this] {
        std::unique_lock lock(_mutex);
        _has_changed.wait(lock, [this] { return !_batch || _right == Right::LOST; });
    };
    if (_thread.joinable()) {
        wait();
        _checks_file = true;
        take(database);
        wait();
        {
            const std::lock_guard lock(_mutex);
            _is_ending = true;
        }
        _has_changed.notify_all();
        _thread.join();
    }
    _tables.clear();
    _connection.reset(); // this also releases the lock
}
