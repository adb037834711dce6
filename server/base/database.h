#pragma once
#include <filesystem>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <tuple>
#include <unordered_map>
#include <vector>

struct sqlite3;
struct sqlite3_stmt;

/// The permanent data of the back end, in SQLite. All SQL goes through this class and uses only what SQLite and
/// PostgreSQL have in common, with $1, $2 for values:
///
///     const auto found = database.first<std::string, int>("SELECT name, coins FROM users WHERE id = $1", id);
///     database.run("UPDATE users SET coins = coins + $1 WHERE id = $2", 40, id);
///
/// A statement that fails, for example on a full disk, is logged and spoils its transaction: none of its changes are
/// kept. Only a later SELECT in that transaction throws an exception, as an empty result would look like lost data.
class Database {
public:
    /// Without a file, the database stays in memory.
    explicit Database(const std::filesystem::path& file = {});
    ~Database();
    Database(const Database&) = delete;

    const std::filesystem::path& path() const { return _path; }
    /// True if the file exists but is no database, or one that can't be read any more.
    static bool is_damaged(const std::filesystem::path& file);

    /// Creates the tables of a module, which must have a name of its own. Each step is executed once in the life of a
    /// file; later versions add their steps at the end.
    void lay_out(std::string_view module, const std::vector<const char*>& steps);
    /// True if the file can be used and the tables of all modules exist.
    bool is_complete() const { return _is_complete; }

    /// Returns the number of rows that the statement changed.
    template <class... Values> int run(std::string_view sql, const Values&... values)
    {
        _begin(sql, values...);
        while (_next()) { }
        return _finish();
    }
    /// Returns all rows: values if one column is selected, tuples if there are several.
    template <class... Columns, class... Values> auto all(std::string_view sql, const Values&... values)
    {
        std::vector<Row<Columns...>> rows;
        _begin(sql, values...);
        while (_next())
            rows.push_back(_row<Columns...>(std::index_sequence_for<Columns...>()));
        _finish();
        return rows;
    }
    /// Returns the first row, or nothing if there is none.
    template <class... Columns, class... Values> auto first(std::string_view sql, const Values&... values)
    {
        std::optional<Row<Columns...>> row;
        _begin(sql, values...);
        if (_next())
            row = _row<Columns...>(std::index_sequence_for<Columns...>());
        _finish();
        return row;
    }

    /// True if a statement has failed since the transaction began.
    bool is_spoilt() const { return _is_spoilt; }
    /// The number of transactions that were lost because the disk or another program refused them.
    std::uint64_t refusals() const { return _refusals; }
    /// The number of committed transactions that changed something.
    std::uint64_t changes() const { return _changes; }
    /// The length of SQLite's write-ahead log, in pages: changes that are not in the file yet.
    int log_pages() const { return _log_pages; }
    /// For a file to which several programs write, such as a server and an operator's commands. From now on, a
    /// transaction waits for the write lock before it reads anything. Otherwise its data could be out of date by the
    /// time it writes, and SQLite would refuse it.
    void take_turns() { _begin_sql = "BEGIN IMMEDIATE"; }

    // Copying to another database. Every process that changes rows records them in the same transaction, for the one
    // process that copies them. So even after a crash it is certain which rows the copy lacks.
    /// SQLite's row ids, by table.
    using Rows = std::map<std::string, std::set<std::int64_t>, std::less<>>;
    void begin_copying();
    /// Returns the rows that have changed since `note_copied`, or may have.
    Rows take_changed_rows();
    /// A state of the copy, as the other database identifies it.
    struct Moment {
        std::string mark; ///< "" if the state can't be recognised later
        std::int64_t change = 0, layout = 0;
        std::int64_t schema = 0; ///< SQLite's own version number of the tables' definitions
        bool operator==(const Moment&) const = default;
    };
    /// All rows that were taken have arrived in the copy, which is now in this state. The file remembers that, unless
    /// its disk is full: then some rows are copied once more than needed.
    void note_copied(const Moment& moment);
    /// Stops recording changes, as there is no copy any more.
    void end_copying();
    bool is_copied() const { return _is_copied; }
    /// True if all changes that this process has made to the file are copied.
    bool is_all_copied();
    /// The two tables that copying needs. They are never copied themselves.
    static constexpr char COPYING_TABLES[] =
        "CREATE TABLE IF NOT EXISTS changed_beside (name TEXT NOT NULL, number BIGINT NOT NULL);"
        "CREATE TABLE IF NOT EXISTS copied_up_to (mark TEXT NOT NULL, change BIGINT NOT NULL, layout BIGINT NOT NULL, "
        "schema BIGINT NOT NULL);";
    static constexpr char IS_COPYING_TABLE[] = "name IN ('changed_beside', 'copied_up_to')";
    /// For code that copies rows without knowing their columns.
    sqlite3* connection() const { return _file; }

private:
    friend class Transaction;

    template <class... Columns> struct RowOf {
        using Type = std::tuple<Columns...>;
    };
    template <class Column> struct RowOf<Column> {
        using Type = Column;
    };
    template <class... Columns> using Row = typename RowOf<Columns...>::Type;

    template <class... Values> void _begin(std::string_view sql, const Values&... values)
    {
        _prepare(sql);
        int place = 0;
        (_bind(++place, values), ...);
    }
    template <class... Columns, std::size_t... places> Row<Columns...> _row(std::index_sequence<places...>)
    {
        return Row<Columns...>(_column<Columns>(int(places))...);
    }
    template <class T> T _column(int place)
    {
        if constexpr (std::is_same_v<T, std::string>)
            return _text(place);
        else if constexpr (std::is_floating_point_v<T>)
            return T(_real(place));
        else
            return T(_whole(place));
    }
    template <class T> void _bind(int place, const T& value)
    {
        if constexpr (std::is_convertible_v<const T&, std::string_view>)
            _bind_text(place, value);
        else if constexpr (std::is_floating_point_v<T>)
            _bind_real(place, value);
        else
            _bind_whole(place, std::int64_t(value));
    }

    void _execute(const char* sql);
    void _prepare(std::string_view sql);
    void _bind_text(int place, std::string_view value);
    void _bind_real(int place, double value);
    void _bind_whole(int place, std::int64_t value);
    bool _next();
    int _finish();
    std::string _text(int place) const;
    double _real(int place) const;
    std::int64_t _whole(int place) const;
    void _fail(std::string_view sql);
    bool _commit(bool has_changed_rows);
    void _watch_changed_rows();
    void _record_changed_rows();

    struct TextHash {
        using is_transparent = void;
        std::size_t operator()(std::string_view text) const { return std::hash<std::string_view>()(text); }
    };

    const std::filesystem::path _path;
    sqlite3* _file = nullptr;
    std::unordered_map<std::string, sqlite3_stmt*, TextHash, std::equal_to<>> _known;
    sqlite3_stmt* _current = nullptr;
    std::set<std::string, std::less<>> _modules; ///< whose tables have been created
    std::uint64_t _changes = 0, _refusals = 0;
    int _log_pages = 0;
    int _open_transactions = 0;
    const char* _begin_sql = "BEGIN";
    bool _has_begun = false; ///< BEGIN is only executed with the first statement, as many transactions have none
    bool _is_spoilt = false;
    /// The transaction failed because of the disk or another program, not because of a wrong statement.
    bool _is_refused = false;
    bool _is_complete = true;
    bool _is_copied = false;
    Rows _changed_rows; ///< in the current transaction
    std::int64_t _last_recorded = 0, _last_taken = 0;
    Moment _copied_up_to;
};

/// All changes made before `keep` take effect together, or not at all. A transaction within another only lasts if the
/// outer one does; if the inner one fails, the outer one goes on as if the inner one had never begun. On a full disk
/// both fail: otherwise the outer one would be stored for good without a part of its changes.
class Transaction {
public:
    explicit Transaction(Database& database);
    ~Transaction();
    Transaction(const Transaction&) = delete;

    /// Commits. Returns false if that failed, and nothing has changed.
    [[nodiscard]] bool keep() { return _end(); }

private:
    bool _end();
    bool _end_inner();

    Database& _database;
    const bool _is_outermost, _was_spoilt;
    const int _changed_rows_before;
    bool _is_over = false;
};
