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

/// What the back end must not forget. All SQL passes here and stays within what SQLite and PostgreSQL share, with $1,
/// $2 for values:
///
///     const auto found = database.first<std::string, int>("SELECT name, coins FROM users WHERE id = $1", id);
///     database.run("UPDATE users SET coins = coins + $1 WHERE id = $2", 40, id);
///
/// A statement that fails, on a full disk for one, is told in the log and spoils its transaction: nothing of that is
/// kept. Only whoever then looks for something there hears an exception: all would seem to be gone.
class Database {
public:
    /// Without a file, all stays in memory.
    explicit Database(const std::filesystem::path& file = {});
    ~Database();
    Database(const Database&) = delete;

    const std::filesystem::path& path() const { return _path; }
    /// The file is there, and no database or one that nobody can read any more.
    static bool is_damaged(const std::filesystem::path& file);

    /// Gives a room its tables; each has a name of its own. Each step is taken once in the life of a file; later
    /// versions add theirs at the end.
    void lay_out(std::string_view room, const std::vector<const char*>& steps);
    /// The file can be used, and every room has got its tables.
    bool is_complete() const { return _is_complete; }

    /// The number of rows that it changed.
    template <class... Values> int run(std::string_view sql, const Values&... values)
    {
        _begin(sql, values...);
        while (_next()) { }
        return _finish();
    }
    /// Every row: a value where one column is asked for, a tuple for several.
    template <class... Columns, class... Values> auto all(std::string_view sql, const Values&... values)
    {
        std::vector<Row<Columns...>> rows;
        _begin(sql, values...);
        while (_next())
            rows.push_back(_row<Columns...>(std::index_sequence_for<Columns...>()));
        _finish();
        return rows;
    }
    /// The first row, if there is one.
    template <class... Columns, class... Values> auto first(std::string_view sql, const Values&... values)
    {
        std::optional<Row<Columns...>> row;
        _begin(sql, values...);
        if (_next())
            row = _row<Columns...>(std::index_sequence_for<Columns...>());
        _finish();
        return row;
    }

    /// Something has failed since the transaction began.
    bool is_spoilt() const { return _is_spoilt; }
    /// Counts the transactions that were lost as the disk, or another program, refused them.
    std::uint64_t refusals() const { return _refusals; }
    /// Counts the transactions that changed something and were kept.
    std::uint64_t changes() const { return _changes; }
    /// How long the log is that SQLite keeps beside the file, of changes that the file does not hold yet.
    int log_pages() const { return _log_pages; }
    /// A server and an operator's commands write to the same file: from now on, each transaction waits for its turn
    /// before it reads anything, or that could be out of date by the time it writes, and be refused.
    void take_turns() { _begin_words = "BEGIN IMMEDIATE"; }

    // A copy elsewhere. Whoever changes something in the file writes down in the same transaction which rows those are,
    // for the one process that hands them on: in what the file has beyond its copy, no crash can make a mistake.
    /// Rows by table, each under the number that SQLite has given it.
    using Rows = std::map<std::string, std::set<std::int64_t>, std::less<>>;
    void begin_copying();
    /// Those that have changed since `note_copied`, or may have.
    Rows take_changed_rows();
    /// A moment in the life of the copy, as it is told there.
    struct Moment {
        std::string mark; ///< "": none that could be found again
        std::int64_t change = 0, layout = 0;
        std::int64_t schema = 0; ///< SQLite's own number for how its tables look
        bool operator==(const Moment&) const = default;
    };
    /// All that was taken has come there by then. The file remembers it, unless its disk is full: then more is copied
    /// once more than needed.
    void note_copied(const Moment& moment);
    /// There is no copy any more.
    void end_copying();
    bool is_copied() const { return _is_copied; }
    /// Whether all that this process has changed in the file has been handed on.
    bool is_handed_on();
    /// Both are only about copying, and are never copied.
    static constexpr char ITS_TABLES[] =
        "CREATE TABLE IF NOT EXISTS changed_beside (name TEXT NOT NULL, number BIGINT NOT NULL);"
        "CREATE TABLE IF NOT EXISTS copied_up_to (mark TEXT NOT NULL, change BIGINT NOT NULL, layout BIGINT NOT NULL, "
        "schema BIGINT NOT NULL);";
    static constexpr char IS_ONE_OF_THEM[] = "name IN ('changed_beside', 'copied_up_to')";
    /// For whoever copies rows without knowing their columns.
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
    void _listen_for_changed_rows();
    void _write_down_changed_rows();

    struct TextHash {
        using is_transparent = void;
        std::size_t operator()(std::string_view text) const { return std::hash<std::string_view>()(text); }
    };

    const std::filesystem::path _path;
    sqlite3* _file = nullptr;
    std::unordered_map<std::string, sqlite3_stmt*, TextHash, std::equal_to<>> _known;
    sqlite3_stmt* _current = nullptr;
    std::set<std::string, std::less<>> _rooms; ///< that have got their tables
    std::uint64_t _changes = 0, _refusals = 0;
    int _log_pages = 0;
    int _open_transactions = 0;
    const char* _begin_words = "BEGIN";
    bool _has_begun = false; ///< the transaction under way; many have no statement with which they would
    bool _is_spoilt = false;
    bool _is_refused = false; ///< and that is no mistake of whoever asks
    bool _is_complete = true;
    bool _is_copied = false;
    Rows _changed_rows; ///< in the transaction under way
    std::int64_t _last_written_down = 0, _last_taken = 0;
    Moment _copied_up_to;
};

/// What happens before `keep` happens as a whole, or not at all. One within another lasts only if that one does; when
/// it fails, the other goes on as if it had never begun. On a full disk all of them fail together: what one lacks would
/// be lost for good if the rest stayed.
class Transaction {
public:
    explicit Transaction(Database& database);
    ~Transaction();
    Transaction(const Transaction&) = delete;

    /// False when it could not be kept: nothing of it happened.
    [[nodiscard]] bool keep() { return _end(); }

private:
    bool _end();
    bool _end_inner();

    Database& _database;
    const bool _is_outermost, _was_spoilt;
    const int _changed_rows_before;
    bool _is_over = false;
};
