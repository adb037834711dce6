#pragma once
#include <chrono>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_set>
#include <vector>

struct pg_conn;
struct pg_result;

/// A connection to PostgreSQL, for one thread at a time. Nothing throws: what fails gives nothing, and `fault` says
/// why.
class Postgres {
public:
    /// It never repeats the address: a password may stand there.
    static bool is_address(const std::string& address);
    /// `name` is what an operator sees among the connections.
    Postgres(const std::string& address, const std::string& name);
    ~Postgres();
    Postgres(const Postgres&) = delete;

    /// As far as can be known without asking.
    bool is_open();
    /// An answer that takes longer ends the connection.
    std::chrono::milliseconds patience = std::chrono::seconds(10);
    /// Why the last thing failed.
    const std::string& fault() const { return _fault; }
    /// The process that serves it over there.
    int process() const { return _process; }

    /// Values travel as their bytes, never within SQL.
    enum Type : unsigned {
        WHOLE = 20,
        REAL = 701,
        TEXT = 25,
        BYTES = 17,
        WHOLES = 1016,
        REALS = 1022,
        TEXTS = 1009,
        MANY_BYTES = 1001
    };
    struct Value {
        Value(std::int64_t whole);
        Value(std::string text) : type(TEXT), bytes(std::move(text)) { }
        Value(Type type, std::string bytes) : type(type), bytes(std::move(bytes)) { }
        Type type;
        std::string bytes;
    };
    struct Statement {
        std::string sql;
        std::vector<Value> values = {};
    };
    class Rows {
    public:
        explicit Rows(pg_result* result) : _result(result) { }
        int count() const;
        bool is_null(int row, int column) const;
        std::string_view text(int row, int column) const;
        std::int64_t whole(int row, int column) const;
        double real(int row, int column) const;

    private:
        friend class Postgres;
        struct Clear {
            void operator()(pg_result* result) const;
        };
        std::unique_ptr<pg_result, Clear> _result;
    };

    std::optional<Rows> run(const Statement& statement);
    /// Several statements without values.
    bool execute(const char* sql);
    /// All of them or none, with a single way there and back. They are remembered, so that the next time takes less.
    bool run_together(const std::vector<Statement>& statements);

private:
    pg_result* _next_result();
    Rows _answer();
    bool _is_good(const Rows& rows);

    pg_conn* _connection;
    int _process = 0;
    std::string _fault;
    std::unordered_set<std::string> _known; ///< statements
};

/// A whole number as it travels.
std::string big_endian(std::uint64_t number, int bytes);
void add_big_endian(std::string& text, std::uint64_t number, int bytes);
