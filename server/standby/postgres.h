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

/// A connection to PostgreSQL, for one thread at a time. It throws no exceptions: what fails returns nothing or false,
/// and `fault` tells why.
class Postgres {
public:
    /// Doesn't report what is wrong with the address, as that could reveal the password in it.
    static bool is_address(const std::string& address);
    /// `name` is shown to operators in PostgreSQL's list of connections.
    Postgres(const std::string& address, const std::string& name);
    ~Postgres();
    Postgres(const Postgres&) = delete;

    /// Returns false if the connection is known to be lost. Sends nothing to find out.
    bool is_open();
    /// If a reply takes longer, the connection is closed.
    std::chrono::milliseconds patience = std::chrono::seconds(10);
    /// Why the last operation has failed.
    const std::string& fault() const { return _fault; }
    /// The id of PostgreSQL's process for this connection.
    int process() const { return _process; }

    /// PostgreSQL's ids of the types. Values are sent as bytes, never as a part of the SQL.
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
    /// Executes one or several statements without values.
    bool execute(const char* sql);
    /// Executes all statements or none, in a single round trip. They stay prepared, so that they are faster the next
    /// time.
    bool run_together(const std::vector<Statement>& statements);

private:
    pg_result* _next_result();
    Rows _answer();
    bool _is_good(const Rows& rows);

    pg_conn* _connection;
    int _process = 0;
    std::string _fault;
    std::unordered_set<std::string> _known; ///< prepared statements
};

/// The number in network byte order.
std::string big_endian(std::uint64_t number, int bytes);
void add_big_endian(std::string& text, std::uint64_t number, int bytes);
