#pragma once
#include "engine/scene/node.h"
#include "game/ludo/match/online_match_type.h"
#include "game/ludo/rules/ai_strategy.h"
#include "game/ludo/rules/freestyle_variant.h"
#include "game/ludo/rules/match_rules.h"
#include <optional>

/// What the next or current match is: seats, mode, rules. Set-up screens fill it in, the match reads it.
class GameSetup : public Node {
public:
    enum Mode {
        LOCAL, ///< people passing one device around
        VS_COMPUTER, ///< people and computer seats on one device
        ONLINE,
    };
    enum WinMode { FIRST_WINNER, FULL_RANKING };
    enum PlayerType { HUMAN, AI, REMOTE };

    int player_count = 4;
    MatchRules rules;
    std::string freestyle_variant;
    std::vector<std::string> playable_variants; ///< each variant's room adds its own when it is opened
    Mode mode = LOCAL;
    std::array<PlayerType, 4> player_types{};
    std::array<AiDifficulty, 4> ai_difficulties{}; ///< of the seats that are computer seats

    // Online
    int local_seat = -1; ///< the seat that this device plays; -1 for a spectator and offline
    OnlineMatchType::Kind online_match_type = OnlineMatchType::UNKNOWN;
    std::string active_event_id;
    bool online_server_defers_moves = false; ///< a whole turn may be validated at once
    bool spectating = false;
    bool has_come_late = false; ///< into the middle of the match, be it back to his own seat
    Json spectate_live = Json::object(); ///< for whoever has come late: the turn under way
    std::string spectate_target_user_id;

    /// The win format of the rules, under the name that set-ups use.
    WinMode win_mode() const { return WinMode(rules.win_format); }
    void set_win_mode(WinMode mode) { rules.win_format = WinFormat(mode); }

    // Who plays what. Seats out of range are nobody's.
    Seats get_active_players() const;
    bool is_ai(int seat) const;
    bool is_local_seat(int seat) const { return mode == ONLINE && BoardConfig::is_seat(seat) && seat == local_seat; }
    bool is_remote(int seat) const { return mode == ONLINE && BoardConfig::is_seat(seat) && seat != local_seat; }
    /// Against the computer, a person's seat; online, this device's.
    bool is_local_player(int seat) const;
    /// By a person at this device; on a shared one that is everybody.
    bool is_played_here(int seat) const { return !is_ai(seat) && !is_remote(seat); }
    bool is_same_device_multiplayer() const;
    AiDifficulty difficulty_for(int seat) const;

    // What the match counts as
    bool is_freestyle_selected() const { return FreestyleVariant::is_known(freestyle_variant); }
    bool counts_for_local_profile(int seat) const;
    bool missions_count_this_match() const { return !spectating && mode == ONLINE; }
    OnlineMatchType::Kind current_online_match_type() const;
    /// Moves may wait for the player's confirmation, if he wishes so.
    bool allows_move_validation() const;

    void end_spectating();

    // Seats handed to the computer during a match; all return to what they were when it ends.
    void hand_seat_to_ai(int seat, AiDifficulty difficulty);
    void reclaim_seat(int seat);
    void restore_seat_handoffs();
    bool is_seat_handed_to_ai(int seat) const { return _handed_to_ai_seats.contains(seat); }
    bool can_reclaim_handed_seats() const { return _backup && _backup->mode == LOCAL; }
    const Seats& handed_to_ai_seats() const { return _handed_to_ai_seats; }

private:
    struct Backup {
        Mode mode;
        std::array<PlayerType, 4> player_types;
        std::array<AiDifficulty, 4> ai_difficulties;
    };

    std::optional<Backup> _backup;
    Seats _handed_to_ai_seats;
    Seats _profile_excluded_seats;
};
