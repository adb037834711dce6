#pragma once
#include "server/host/second_place.h"
#include "server/standby/follower.h"
#include <atomic>
#include <condition_variable>
#include <mutex>
#include <thread>

/// Copies all data to PostgreSQL.
///
/// The server that holds an advisory lock in PostgreSQL is the leader, and only the leader may decide. It writes over
/// the connection that holds the lock, so without the lock it can't write anything. Changed rows are sent in order,
/// several changes in one transaction, together with their row ids for the standby servers.
///
/// The leader also sends a heartbeat each second. If it stops doing so, for example because its process is suspended,
/// it loses the lock to a standby server. When it wakes up, it decides nothing before its next heartbeat is answered.
class PostgresCopy final : public SecondPlace {
public:
    /// While this server stands by, `waits_on` is called again and again. It should take a fraction of a second, and
    /// return false to end the wait.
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
    struct Batch {
        std::uint64_t up_to = 0; ///< the last change that it contains
        std::vector<Postgres::Statement> statements = {}; ///< none for a heartbeat
    };

    // Standing by
    bool _try_to_lead();
    std::string _take_over(const std::filesystem::path& file, Follower& follower);

    // As the leader
    bool _lay_out(Database& database);
    bool _copy_layout(Database& database);
    bool _copy_all(Database& database, const std::string& name);
    std::vector<Postgres::Statement> _write_changes(const Database::Rows& changed);
    void _send_heartbeat();
    void _run();
    bool _send(const Batch& batch);
    std::optional<std::int64_t> _reconnect();
    void _set_right(Right right);

    const std::string _address;
    const std::function<bool()> _waits_on;
    std::function<void()> _has_news;

    std::unique_ptr<Postgres> _connection;
    std::chrono::steady_clock::time_point _may_lead_from; ///< when this server may become the leader
    bool _was_taken = false; ///< another server had the lock
    std::map<std::string, std::unique_ptr<CopiedTable>> _tables;
    std::int64_t _era = 0; ///< how many leaders there have been so far
    const std::string _mark; ///< marks all changes of this server
    Database::Moment _moment; ///< after the last batch that PostgreSQL has
    std::uint64_t _taken_up_to = 0; ///< the last change that is sent or being sent
    std::atomic<std::uint64_t> _kept_up_to = 0;
    std::atomic<bool> _checks_file = true; ///< for changes that other programs have made to the file

    std::mutex _mutex; ///< also guards the connection while nothing is being sent
    std::condition_variable _has_changed;
    std::optional<Batch> _batch; ///< being sent
    Right _right = Right::HELD;
    std::chrono::nanoseconds _last_heartbeat{}; ///< when the last heartbeat or batch was sent that has been answered
    bool _is_behind = false; ///< PostgreSQL lacks earlier data, so everything must be copied anew
    bool _is_ending = false;
    std::thread _thread;
};
