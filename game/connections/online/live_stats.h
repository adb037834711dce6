#pragma once
#include "engine/base/json.h"
#include "engine/scene/node.h"
#include "engine/scene/timer.h"

class BackendTransport;

/// How many players are online and who has just won, as the back end reports it.
struct LiveRecord {
    struct Online {
        bool show = false;
        int count = 0, in_game = 0;
        bool capped = false; ///< there are more players than `count`
    };
    struct Event {
        int participants = 0;
        bool capped = false; ///< there are more participants
    };
    struct Win {
        std::string name;
        int ago_s = 0;
        std::string mode, event_id;
    };
    struct Feed {
        bool show = false;
        std::vector<Win> entries;
    };

    bool ok = false; ///< false if there was no usable reply
    Online online;
    std::map<std::string, Event> events; ///< by event id
    Feed feed;
};

/// Caches the latest record, so that any number of screens cost one call. A service.
class LiveStats : public Node {
public:
    static constexpr std::string_view RPC_LIVE_STATS = "rpc_live_stats";
    static constexpr int MIN_REFETCH_MSEC = 10'000, MAX_STALE_MSEC = 90'000;

    /// Reads the back end's reply. Returns an empty record if it is unusable.
    static LiveRecord parse(const Json& response);
    /// Returns the cached record while it is new, while another request is running, and without a session.
    Task<LiveRecord> fetch_async(Weak<BackendTransport> transport);
    /// Returns an empty record if the cached one is too old.
    LiveRecord cached() const;

    // Texts for the player
    static std::string format_count(int n, bool capped = false);
    static std::string online_text(int n, bool capped = false);
    static std::string participants_text(int n, bool capped = false);
    static std::string ago_text(int seconds);
    static std::string feed_line(const LiveRecord::Win& entry);

private:
    LiveRecord _cache;
    std::int64_t _cache_at_msec = -1;
    bool _in_flight = false;
};

/// Keeps a screen up to date: fetches a new record every half minute, and whenever the game gets online.
class LiveStatsPoller : public Node {
public:
    static constexpr double DEFAULT_INTERVAL_S = 30;

    explicit LiveStatsPoller(double interval_s = DEFAULT_INTERVAL_S) : _interval_s(interval_s) { }
    Task<> refresh_async();

    Signal<LiveRecord> updated;

private:
    void ready() override;
    void enter() override;
    void leave() override { _timer.stop(); }

    const double _interval_s;
    Timer _timer;
};
