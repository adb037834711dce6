/*
 * Moves the rows of one table between an SQLite file and PostgreSQL, in both directions. The
 * constructor reads the columns from SQLite and prepares from them the SQL for both sides; the
 * order of _columns is also that of the lists, parameters and result columns. On the way out,
 * write_changes gathers the values of each column in a List, so that one statement carries many
 * rows. On the way back, remove and then take change the SQLite file, inside a transaction that
 * their caller has to provide.
 */
#include "server/standby/copied_table.h"
#include "engine/base/base64.h"
#include "engine/base/text.h"
#include <bit>
#include <fmt/format.h>
#include <fmt/ranges.h>
#include <sqlite3.h>
#include <unicode/utf8.h>

using Type = Postgres::Type;

static std::string _quoted(const std::string& name)
{
    return fmt::format("\"{}\"", replaced(name, "\"", "\"\""));
}

/// SQLite also derives a column's type from parts of the declared name, but accepts values of any other type.
static Type _type_of(std::string declared)
{
    declared = upper(declared);
    const auto holds = [&](std::string_view part) { return declared.find(part) != declared.npos; };
    // The order of these tests matters, as in SQLite: INT wins over the rest, so "FLOATING POINT"
    // counts as whole numbers.
    if (holds("INT"))
        return Type::WHOLE;
    if (holds("REAL") || holds("FLOA") || holds("DOUB"))
        return Type::REAL;
    // A column declared without a type holds bytes. Names that match nothing, such as VARCHAR or
    // NUMERIC, become text.
    return holds("BLOB") || holds("BYTEA") || declared.empty() ? Type::BYTES : Type::TEXT;
}

static const char* _name_of(Type type)
{
    switch (type) {
    case Type::WHOLE:
        return "bigint";
    case Type::REAL:
        return "double precision";
    case Type::BYTES:
        return "bytea";
    default:
        return "text";
    }
}

static Type _list_of(Type type)
{
    switch (type) {
    case Type::WHOLE:
        return Type::WHOLES;
    case Type::REAL:
        return Type::REALS;
    case Type::BYTES:
        return Type::MANY_BYTES;
    default:
        return Type::TEXTS;
    }
}

// ---------------------------------------------------------------------------------------------------------------------
// Values

static constexpr char ENCODED = '\x01';

/// PostgreSQL refuses texts that are invalid UTF-8 or contain null characters, while SQLite accepts them. Such texts
/// are sent as Base64, after the character ENCODED.
static std::string _as_text(std::string_view text)
{
    // A text that happens to start with ENCODED must be encoded, too, or _from_text would take it
    // for Base64: "\x01a" is sent as ENCODED followed by "AWE=".
    bool can_be_sent = !text.starts_with(ENCODED);
    const auto size = std::int32_t(text.size());
    for (std::int32_t i = 0; i < size && can_be_sent;) {
        UChar32 character = 0;
        U8_NEXT(text.data(), i, size, character);
        // U8_NEXT yields a negative number for invalid UTF-8, and 0 for a null character. Either
        // ends the loop.
        can_be_sent = character > 0;
    }
    return can_be_sent ? std::string(text) : ENCODED + to_base64(text);
}

static std::string _from_text(std::string_view text)
{
    return text.starts_with(ENCODED) ? from_base64(text.substr(1)) : std::string(text);
}

namespace {

/// The values of one column in many rows, as an array for PostgreSQL.
class List {
public:
    explicit List(Type type) : _type(type)
    {
        // PostgreSQL's binary arrays start with five numbers of four bytes each. The fourth is the
        // count, which is still 0 here; value() overwrites it at COUNT_AT, behind three numbers: 3
        // * 4 = 12.
        constexpr int DIMENSIONS = 1, HAS_NULLS = 1, FIRST_INDEX = 1;
        for (const std::uint64_t part : {DIMENSIONS, HAS_NULLS, int(type), _count, FIRST_INDEX})
            add_big_endian(_bytes, part, 4);
    }

    void add_whole(std::int64_t whole)
    {
        // An element is its length in four bytes, then its bytes. Here the length is 8, for a
        // bigint or a double.
        add_big_endian(_bytes, 8, 4);
        add_big_endian(_bytes, std::uint64_t(whole), 8);
        _count++;
    }
    void add(std::string_view bytes)
    {
        add_big_endian(_bytes, bytes.size(), 4);
        _bytes += bytes;
        _count++;
    }
    void add_null()
    {
        // The length -1 marks a null, and no bytes follow it.
        add_big_endian(_bytes, std::uint32_t(-1), 4);
        _count++;
    }
    /// Nothing can be added after this call.
    Postgres::Value value()
    {
        _bytes.replace(COUNT_AT, 4, big_endian(std::uint64_t(_count), 4));
        return {_list_of(_type), std::move(_bytes)};
    }
    bool is_empty() const { return _count == 0; }

private:
    static constexpr std::size_t COUNT_AT = 12;

    const Type _type;
    std::string _bytes;
    int _count = 0;
};

}

Postgres::Value as_list(const std::set<std::int64_t>& numbers)
{
    List list(Type::WHOLE);
    for (const std::int64_t number : numbers)
        list.add_whole(number);
    return list.value();
}

static void _add_column(List& list, Type type, sqlite3_stmt* row, int column)
{
    if (sqlite3_column_type(row, column) == SQLITE_NULL)
        return list.add_null();
    if (type == Type::WHOLE)
        return list.add_whole(sqlite3_column_int64(row, column));
    // The bits of a double, written as a big-endian number, are PostgreSQL's binary form of it.
    if (type == Type::REAL)
        return list.add_whole(std::bit_cast<std::int64_t>(sqlite3_column_double(row, column)));
    // The bytes must be fetched before their size, as this call may convert the value, such as a
    // number in a text column. It returns null for an empty blob.
    const auto* bytes = static_cast<const char*>(sqlite3_column_blob(row, column));
    const std::string_view text(bytes ? bytes : "", std::size_t(sqlite3_column_bytes(row, column)));
    type == Type::BYTES ? list.add(text) : list.add(_as_text(text));
}

static void _bind(sqlite3_stmt* statement, int place, Type type, const Postgres::Rows& rows, int row)
{
    // SQLite counts parameters from 1, while result columns count from 0.
    const int column = place - 1;
    if (rows.is_null(row, column)) {
        sqlite3_bind_null(statement, place);
    } else if (type == Type::WHOLE) {
        sqlite3_bind_int64(statement, place, rows.whole(row, column));
    } else if (type == Type::REAL) {
        sqlite3_bind_double(statement, place, rows.real(row, column));
    } else { // the back end stores bytes as text, too
        const std::string text =
            type == Type::BYTES ? std::string(rows.text(row, column)) : _from_text(rows.text(row, column));
        // SQLite has to copy the text (SQLITE_TRANSIENT), because it is gone at the end of this
        // block, before the statement runs.
        sqlite3_bind_text64(statement, place, text.data(), text.size(), SQLITE_TRANSIENT, SQLITE_UTF8);
    }
}

// ---------------------------------------------------------------------------------------------------------------------

CopiedTable::CopiedTable(sqlite3* file, const std::string& name) : _file(file), _name(_quoted(name))
{
    // The table must already exist in SQLite, or the statements prepared below stay null. The row
    // id has to come first: creation_sql skips the first column, and write_changes looks at the
    // first list to see if there are rows.
    _columns.push_back({"rowid", Type::WHOLE});
    sqlite3_stmt* columns = _prepare("SELECT name, type FROM pragma_table_info(?)");
    sqlite3_bind_text(columns, 1, name.c_str(), -1, SQLITE_TRANSIENT);
    const auto text = [&](int column) { return reinterpret_cast<const char*>(sqlite3_column_text(columns, column)); };
    while (sqlite3_step(columns) == SQLITE_ROW)
        _columns.push_back({_quoted(text(0)), _type_of(text(1))});
    sqlite3_finalize(columns);
    std::vector<std::string> names, places, lists, renewals;
    for (const Column& column : _columns) {
        names.push_back(column.name);
        places.push_back("?");
        lists.push_back(fmt::format("${}", names.size()));
        renewals.push_back(fmt::format("{0} = excluded.{0}", column.name));
    }
    _names = fmt::format("{}", fmt::join(names, ", "));
    // PostgreSQL's unnest turns the lists back into rows: with $1 = {3, 8} and $2 = {'a', 'b'}, it
    // yields (3, 'a') and (8, 'b'). So the number of parameters depends on the columns, not on the
    // rows.
    _upsert = fmt::format("INSERT INTO {} ({}) SELECT * FROM unnest({}) ON CONFLICT (rowid) DO UPDATE SET {}", _name,
        _names, fmt::join(lists, ", "), fmt::join(renewals, ", "));
    _delete = fmt::format("DELETE FROM {} WHERE rowid = ANY ($1)", _name);
    _read = _prepare(fmt::format("SELECT {} FROM {} WHERE rowid = ?", _names, _name));
    _insert = _prepare(fmt::format("INSERT INTO {} ({}) VALUES ({})", _name, _names, fmt::join(places, ", ")));
    _remove = _prepare(fmt::format("DELETE FROM {} WHERE rowid = ?", _name));
}

CopiedTable::~CopiedTable()
{
    // This has to happen before the database is closed, as sqlite3_close refuses while statements
    // are left.
    for (sqlite3_stmt* statement : {_read, _insert, _remove})
        sqlite3_finalize(statement);
}

sqlite3_stmt* CopiedTable::_prepare(const std::string& sql) const
{
    sqlite3_stmt* statement = nullptr;
    sqlite3_prepare_v3(_file, sql.c_str(), -1, SQLITE_PREPARE_PERSISTENT, &statement, nullptr);
    return statement;
}

std::string CopiedTable::creation_sql() const
{
    std::string sql = fmt::format("CREATE TABLE {} (rowid bigint PRIMARY KEY", _name);
    for (const Column& column : std::span(_columns).subspan(1))
        sql += fmt::format(", {} {}", column.name, _name_of(column.type));
    return sql + ")";
}

// Looks up each number in SQLite: a row that is found goes into the lists, a missing one counts as
// deleted. If 5 is gone from {3, 5, 8}, this adds a DELETE for {5} and an upsert with rows 3 and
// 8. A part without rows adds no statement.
void CopiedTable::write_changes(const Numbers& numbers, std::vector<Postgres::Statement>& statements)
{
    std::vector<List> lists;
    for (const Column& column : _columns)
        lists.emplace_back(column.type);
    Numbers deleted;
    for (const std::int64_t number : numbers) {
        sqlite3_bind_int64(_read, 1, number);
        if (sqlite3_step(_read) != SQLITE_ROW)
            deleted.insert(number);
        else
            for (std::size_t i = 0; i < _columns.size(); i++)
                _add_column(lists[i], _columns[i].type, _read, int(i));
        // SQLite refuses to bind the next number until the statement is reset.
        sqlite3_reset(_read);
    }
    if (!deleted.empty())
        statements.push_back({_delete, {as_list(deleted)}});
    if (lists[0].is_empty())
        return;
    Postgres::Statement put{_upsert};
    put.values.reserve(lists.size());
    for (List& list : lists)
        put.values.push_back(list.value());
    statements.push_back(std::move(put));
}

std::string CopiedTable::select_sql() const
{
    return fmt::format("SELECT {} FROM {} ", _names, _name);
}

static bool _do(sqlite3_stmt* statement)
{
    const bool is_done = sqlite3_step(statement) == SQLITE_DONE;
    sqlite3_reset(statement);
    return is_done;
}

// Stops at the first row that SQLite refuses. The rows before it stay inserted unless the caller
// rolls back. As this is a plain INSERT, even a changed row must be removed first.
bool CopiedTable::take(const Postgres::Rows& rows)
{
    bool is_good = true;
    for (int row = 0; row < rows.count() && is_good; row++) {
        for (std::size_t i = 0; i < _columns.size(); i++)
            _bind(_insert, int(i) + 1, _columns[i].type, rows, row);
        is_good = _do(_insert);
    }
    return is_good;
}

bool CopiedTable::remove(const Numbers& numbers)
{
    bool is_good = true;
    for (const std::int64_t number : numbers) {
        sqlite3_bind_int64(_remove, 1, number);
        // Deleting a row that doesn't exist counts as success. After a failure, the other rows are
        // still tried.
        is_good = _do(_remove) && is_good;
    }
    return is_good;
}
