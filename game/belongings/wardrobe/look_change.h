#pragma once
#include "engine/scene/node.h"
#include "engine/scene/timer.h"

/// Changes the player's looks during a match. On a single device, this happens at once. Online, the server decides
/// about pawns and yards and informs all players. Dice are only seen by their own player.
class LookChange : public Node {
public:
    static constexpr int ONLINE_MAX_CHANGES = 3, ONLINE_COOLDOWN_MS = 20'000;
    static constexpr double ANSWER_TIMEOUT_SEC = 8;

    /// `place` is "skin", "yard" or "die".
    static bool is_server_decided(std::string_view place);
    int changes_left() const { return _changes_left; }
    /// True while the server hasn't answered the last request.
    bool is_awaited() const { return !_awaited_place.empty(); }
    /// Returns the seconds until the player may change something again, rounded up.
    int wait_s() const;
    /// Returns a message for the player if this can't be changed now, else "".
    std::string blocked_reason(std::string_view place) const;

    /// Returns a message for the player if the change is refused, or "" if it is done or in progress.
    std::string ask(const std::string& place, const std::string& id);
    /// Emitted when the player wears the new look.
    Signal<> equip_done;
    /// Emitted when one of the values above has changed. The argument is a message if a change was refused, else "".
    Signal<std::string> changed;

private:
    void ready() override;
    void _on_changed(int seat, const std::string& skin, const std::string& yard, int changes_left);
    void _end_waiting(const std::string& refusal);

    int _changes_left = ONLINE_MAX_CHANGES; ///< as counted by the server
    std::int64_t _last_change_ms = -ONLINE_COOLDOWN_MS;
    std::string _awaited_place, _awaited_id;
    Timer _patience; ///< until the request counts as failed
};
