#pragma once
#include "engine/scene/node.h"
#include "engine/scene/timer.h"

class LinkTarget;

/// A service that follows links from outside the game: to a room, a club or a tournament. If the player is busy, it
/// waits until they are free. Only the latest link is kept, and only for some time.
class DeepLinkManager : public Node {
public:
    static constexpr double PENDING_TTL_SEC = 600, RETRY_DELAY_SEC = 0.5;
    static constexpr int RETRY_MAX = 20;
    /// Reasons to wait. Before the player has accepted the terms of use, no link is followed online.
    static constexpr char BUSY_TERMS[] = "terms", BUSY_NAVIGATING[] = "navigating", BUSY_MATCH[] = "match",
                          BUSY_ONLINE[] = "online";

    /// Notes a link without opening it. Returns false if it isn't one of the game's links; then nothing has changed.
    bool submit_url(const std::string& url);
    bool has_pending() const { return !pending_code.empty() && !pending_expired(); }
    bool pending_expired() const;
    /// Returns "" if the player is free.
    std::string busy_reason() const;
    /// Opens the link now or, if the player is busy, later.
    void try_open_pending();
    std::string pending_code; ///< the code in the link, or "" if there is no link

    /// The link with which the phone has opened the game. `key` identifies this event, as the phone may report it
    /// repeatedly.
    struct Intent {
        std::string key, url;
    };
    std::function<Intent()> intent_reader;

private:
    enum Kind { ROOM, CLUB, TOURNAMENT };
    static LinkTarget* _target_of(Kind kind);
    bool _note(Kind kind, const std::string& code, const std::string& url);

    void ready() override;
    void _poll_intent();
    Task<> _get_online_and_open();
    void _open();
    void _try_later();
    void _announce_wait();

    Kind _kind = ROOM;
    std::string _url;
    std::int64_t _pending_since = 0; ///< by the game's clock, in milliseconds
    std::string _last_intent;
    bool _is_announced = false, _is_opening = false;
    int _retries = 0;
    Timer _retry;
};
