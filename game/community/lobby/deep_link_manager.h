#pragma once
#include "engine/scene/node.h"
#include "engine/scene/timer.h"

class LinkTarget;

/// Follows links that reach the game from outside into the room to which they lead, or to a club or a tournament, as
/// soon as the player is free. Only the latest counts, and not for ever. A service.
class DeepLinkManager : public Node {
public:
    static constexpr double PENDING_TTL_SEC = 600, RETRY_DELAY_SEC = 0.5;
    static constexpr int RETRY_MAX = 20;
    /// What keeps the player from it. Before he has accepted the terms of use, nothing leads online.
    static constexpr char BUSY_TERMS[] = "terms", BUSY_NAVIGATING[] = "navigating", BUSY_MATCH[] = "match",
                          BUSY_ONLINE[] = "online";

    /// False when it is none of the game's links; then nothing has changed. It opens nothing by itself.
    bool submit_url(const std::string& url);
    bool has_pending() const { return !pending_code.empty() && !pending_expired(); }
    bool pending_expired() const;
    /// "" when he is free.
    std::string busy_reason() const;
    /// Now, or when the player is free.
    void try_open_pending();
    std::string pending_code; ///< of what it leads to; "" when there is no link

    /// How a phone tells by which link it has opened the game; `key` names that occasion.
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
