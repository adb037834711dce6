#pragma once
#include "engine/scene/node.h"
#include "engine/scene/timer.h"

/// Putting on something else in the middle of a match: at once on one device; at an online table the back end decides
/// about pawns and yards, and tells everybody. Dice are seen by their player alone.
class LookChange : public Node {
public:
    static constexpr int ONLINE_MAX_CHANGES = 3, ONLINE_COOLDOWN_MS = 20'000;
    static constexpr double ANSWER_TIMEOUT_SEC = 8;

    /// `place`: "skin", "yard" or "die".
    static bool is_server_decided(std::string_view place);
    int changes_left() const { return _changes_left; }
    bool is_awaited() const { return !_awaited_place.empty(); }
    /// Until he may change again; in whole seconds, rounded up.
    int wait_s() const;
    /// Why he can't change that now, for the player; "" when he can.
    std::string blocked_reason(std::string_view place) const;

    /// Gives why not, for the player; "" when it is done or under way.
    std::string ask(const std::string& place, const std::string& id);
    /// He wears it now.
    Signal<> equip_done;
    /// Something else of the above; with why he didn't get what he asked for, else "".
    Signal<std::string> changed;

private:
    void ready() override;
    void _on_changed(int seat, const std::string& skin, const std::string& yard, int changes_left);
    void _end_waiting(const std::string& refusal);

    int _changes_left = ONLINE_MAX_CHANGES; ///< as the back end counts them
    std::int64_t _last_change_ms = -ONLINE_COOLDOWN_MS;
    std::string _awaited_place, _awaited_id;
    Timer _patience;
};
