#pragma once
#include "server/host/second_place.h"
#include "server/standby/follower.h"
#include <atomic>
#include <condition_variable>
#include <mutex>
#include <thread>

/// All data in PostgreSQL as well.
///
/// Whoever holds its lock decides, and writes over the same connection: without the lock, nothing can be written. What
/// each row has become is sent along in order, several changes as one transaction, and told by the numbers of the rows
/// to those who stand by.
///
/// He also says a word there each second. Whoever is silent for longer stands still, as a stopped process does, and
/// loses the lock to one who stands by; when he wakes up, he decides nothing before his next word is answered.
class PostgresCopy final : public SecondPlace {
public:
    /// While this stands by, `waits_on` is asked again and again, and takes a fraction of a second; false ends it.
    PostgresCopy(std::string address, std::function<bool()> waits_on);
    ~PostgresCopy() override;

    std::string prepare(const std::filesystem::path& file) override;
    std::string begin(Database& database, std::function<void()> has_news) override;
    bool may_decide() override;
    void take(Database& database) override;
    void end(Database& database) override;
    std::uint64_t kept_up_to() const override { return _kept_up_to; }

private:
    enum class Right { HELD, IN_DOUBT, LOST };
    struct Parcel {
        std::uint64_t up_to = 0; ///< all changes up to this one
        std::vector<Postgres::Statement> statements = {}; ///< without any, it is but a word
    };

    // Standing by
    bool _is_our_turn();
    std::string _take_over(const std::filesystem::path& file, Follower& follower);

    // Deciding
    bool _lay_out(Database& database);
    bool _copy_layout(Database& database);
    bool _copy_all(Database& database, const std::string& name);
    std::vector<Postgres::Statement> _write_changes(const Database::Rows& changed);
    void _say_word();
    void _run();
    bool _deliver(const Parcel& parcel);
    std::optional<std::int64_t> _get_back();
    void _set_right(Right right);

    const std::string _address;
    const std::function<bool()> _waits_on;
    std::function<void()> _has_news;

    std::unique_ptr<Postgres> _connection;
    std::chrono::steady_clock::time_point _not_before; ///< may this one decide
    bool _was_taken = false; ///< the lock, by somebody else
    std::map<std::string, std::unique_ptr<CopiedTable>> _tables;
    std::int64_t _era = 0; ///< how many servers have decided so far
    const std::string _mark; ///< of all that this one changes
    Database::Moment _moment; ///< of the last parcel that is there
    std::uint64_t _taken_up_to = 0;
    std::atomic<std::uint64_t> _kept_up_to = 0;
    std::atomic<bool> _looks_around = true; ///< for what others have changed in the file

    std::mutex _mutex; ///< for the connection, too, while nothing is under way
    std::condition_variable _has_changed;
    std::optional<Parcel> _parcel; ///< under way
    Right _right = Right::HELD;
    std::chrono::nanoseconds _heard_at{}; ///< when the last word was said that has been answered
    bool _is_behind = false; ///< PostgreSQL has lost what it had, or never got it
    bool _is_ending = false;
    std::thread _thread;
};
