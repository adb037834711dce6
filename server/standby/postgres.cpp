#include "server/standby/postgres.h"
#include "engine/base/text.h"
#include <bit>
#include <libpq-fe.h>
#include <poll.h>
#include <sys/socket.h>

void add_big_endian(std::string& text, std::uint64_t number, int bytes)
{
    char written[8];
    for (int i = 0; i < bytes; i++)
        written[i] = char(number >> (bytes - 1 - i) * 8);
    text.append(written, std::size_t(bytes));
}

std::string big_endian(std::uint64_t number, int bytes)
{
    std::string written;
    add_big_endian(written, number, bytes);
    return written;
}

static std::uint64_t _number(std::string_view bytes)
{
    std::uint64_t number = 0;
    for (const char byte : bytes)
        number = number << 8 | std::uint8_t(byte);
    return number;
}

// ---------------------------------------------------------------------------------------------------------------------
// The connection

bool Postgres::is_address(const std::string& address)
{
    PQconninfoOption* parts = PQconninfoParse(address.c_str(), nullptr);
    PQconninfoFree(parts);
    return parts != nullptr;
}

/// This server notices after three seconds that PostgreSQL's machine has vanished, and PostgreSQL notices the same of
/// this server after six: no other server may decide before this one has stopped. Options in the address take
/// precedence.
Postgres::Postgres(const std::string& address, const std::string& name)
{
    const std::pair<const char*, const char*> parts[] = {{"application_name", name.c_str()}, {"connect_timeout", "2"},
        {"keepalives_idle", "1"}, {"keepalives_interval", "1"}, {"keepalives_count", "2"}, {"tcp_user_timeout", "3000"},
        {"dbname", address.c_str()}, {"client_encoding", "UTF8"}, {nullptr, nullptr}};
    const char *names[std::size(parts)], *values[std::size(parts)];
    for (std::size_t i = 0; i < std::size(parts); i++)
        std::tie(names[i], values[i]) = parts[i];
    _connection = PQconnectdbParams(names, values, true);
    _process = PQbackendPID(_connection);
    PQsetNoticeProcessor(_connection, [](void*, const char*) { }, nullptr);
    if (PQstatus(_connection) != CONNECTION_OK) {
        _fault = trimmed(PQerrorMessage(_connection));
        return;
    }
    PQsetnonblocking(_connection, true);
    // Few rows are changed at a time, and always by their row ids: compiling the statements first would take 40 ms.
    execute("SET enable_seqscan = off; SET jit = off; SET synchronous_commit = on; SET search_path = ludo; "
            "SET tcp_keepalives_idle = 3; SET tcp_keepalives_interval = 1; SET tcp_keepalives_count = 3; "
            "SET tcp_user_timeout = 6000; SET lock_timeout = 0; SET statement_timeout = 0; "
            "SET idle_in_transaction_session_timeout = 0; SET idle_session_timeout = 0");
}

Postgres::~Postgres()
{
    PQfinish(_connection);
}

bool Postgres::is_open()
{
    pollfd line{PQsocket(_connection), POLLIN, 0};
    // The end of the connection comes after the last data, and is only found by looking once more.
    while (line.fd >= 0 && ::poll(&line, 1, 0) > 0 && PQconsumeInput(_connection)) { }
    return PQstatus(_connection) == CONNECTION_OK;
}

// ---------------------------------------------------------------------------------------------------------------------
// Statements

Postgres::Value::Value(std::int64_t whole) : type(WHOLE), bytes(big_endian(std::uint64_t(whole), 8)) { }

namespace {

/// Values in the form that the library expects.
struct Given {
    explicit Given(const std::vector<Postgres::Value>& values)
    {
        for (const Postgres::Value& value : values) {
            types.push_back(value.type);
            bytes.push_back(value.bytes.data());
            sizes.push_back(int(value.bytes.size()));
            formats.push_back(1);
        }
    }
    std::vector<Oid> types;
    std::vector<const char*> bytes;
    std::vector<int> sizes, formats;
};

}

bool Postgres::_is_good(const Rows& rows)
{
    const auto status = PQresultStatus(rows._result.get());
    if (status == PGRES_COMMAND_OK || status == PGRES_TUPLES_OK)
        return true;
    if (status != PGRES_PIPELINE_ABORTED) // an earlier statement has failed, and has set the fault
        _fault = trimmed(rows._result ? PQresultErrorMessage(rows._result.get()) : PQerrorMessage(_connection));
    return false;
}

/// The library would wait forever for a machine that can be reached but doesn't respond.
pg_result* Postgres::_next_result()
{
    while (true) {
        const bool has_more_to_say = PQflush(_connection) > 0;
        if (!has_more_to_say && !PQisBusy(_connection))
            break;
        pollfd line{PQsocket(_connection), short(has_more_to_say ? POLLIN | POLLOUT : POLLIN), 0};
        if (::poll(&line, 1, int(patience.count())) == 0)
            ::shutdown(line.fd, SHUT_RDWR);
        if (!PQconsumeInput(_connection))
            break;
    }
    return PQgetResult(_connection);
}

Postgres::Rows Postgres::_answer()
{
    Rows last(nullptr);
    while (pg_result* next = _next_result())
        last = Rows(next);
    return last;
}

std::optional<Postgres::Rows> Postgres::run(const Statement& statement)
{
    const Given given(statement.values);
    PQsendQueryParams(_connection, statement.sql.c_str(), int(given.types.size()), given.types.data(),
        given.bytes.data(), given.sizes.data(), given.formats.data(), 1);
    Rows rows = _answer();
    return _is_good(rows) ? std::optional(std::move(rows)) : std::nullopt;
}

bool Postgres::execute(const char* sql)
{
    PQsendQuery(_connection, sql);
    return _is_good(_answer());
}

bool Postgres::run_together(const std::vector<Statement>& statements)
{
    PQenterPipelineMode(_connection);
    for (const Statement& statement : statements) {
        const Given given(statement.values);
        const std::string name = std::to_string(std::hash<std::string>()(statement.sql));
        if (_known.insert(name).second)
            PQsendPrepare(
                _connection, name.c_str(), statement.sql.c_str(), int(given.types.size()), given.types.data());
        PQsendQueryPrepared(_connection, name.c_str(), int(given.types.size()), given.bytes.data(), given.sizes.data(),
            given.formats.data(), 1);
    }
    PQpipelineSync(_connection); // ends the transaction
    bool is_good = true, is_over = false;
    // Each reply is followed by one null result; two of them mean that nobody answers.
    for (int silences = 0; !is_over && silences < 2;) {
        const Rows rows(_next_result());
        silences = rows._result ? 0 : silences + 1;
        is_over = PQresultStatus(rows._result.get()) == PGRES_PIPELINE_SYNC;
        if (rows._result && !is_over)
            is_good = _is_good(rows) && is_good;
    }
    PQexitPipelineMode(_connection);
    if (is_good && is_over)
        return true;
    _known.clear(); // some statements may not have been prepared
    if (is_over)
        execute("DEALLOCATE ALL");
    return false;
}

// ---------------------------------------------------------------------------------------------------------------------
// Results

void Postgres::Rows::Clear::operator()(pg_result* result) const
{
    PQclear(result);
}

int Postgres::Rows::count() const
{
    return PQntuples(_result.get());
}

bool Postgres::Rows::is_null(int row, int column) const
{
    return PQgetisnull(_result.get(), row, column);
}

std::string_view Postgres::Rows::text(int row, int column) const
{
    return {PQgetvalue(_result.get(), row, column), std::size_t(PQgetlength(_result.get(), row, column))};
}

std::int64_t Postgres::Rows::whole(int row, int column) const
{
    return std::int64_t(_number(text(row, column)));
}

double Postgres::Rows::real(int row, int column) const
{
    return std::bit_cast<double>(_number(text(row, column)));
}
