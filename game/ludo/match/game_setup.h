#pragma once
#include "engine/scene/node.h"
#include "game/ludo/match/online_match_type.h"
#include "game/ludo/rules/ai_strategy.h"
#include "game/ludo/rules/freestyle_variant.h"
#include "game/ludo/rules/match_rules.h"
#include <optional>

/// The settings of the next or current match: seats, mode, rules. Setup screens write them, the match reads them.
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
    std::string freestyle_variant; ///< one of FreestyleVariant, or empty for a match without one
    std::vector<std::string> playable_variants; ///< the module of each variant adds its own when it is opened
    Mode mode = LOCAL;
    std::array<PlayerType, 4> player_types{};
    std::array<AiDifficulty, 4> ai_difficulties{}; ///< only used for computer seats

    // Online
    int local_seat = -1; ///< the seat that this device plays; -1 for a spectator and offline
    OnlineMatchType::Kind online_match_type = OnlineMatchType::UNKNOWN;
    std::string active_event_id; ///< empty unless the match belongs to an event
    bool online_server_defers_moves = false; ///< the server accepts a whole turn at once
    bool spectating = false;
    bool has_come_late = false; ///< this device has joined a running match, perhaps to return to its own seat
    Json spectate_live = Json::object(); ///< the current turn, for a device that `has_come_late`
    std::string spectate_target_user_id;

    /// The win format of the rules, as the type that setup screens use.
    WinMode win_mode() const { return WinMode(rules.win_format); }
    void set_win_mode(WinMode mode) { rules.win_format = WinFormat(mode); }

    // Who plays the seats. An invalid seat belongs neither to the computer nor to another device.
    Seats get_active_players() const;
    bool is_ai(int seat) const;
    bool is_local_seat(int seat) const { return mode == ONLINE && BoardConfig::is_seat(seat) && seat == local_seat; }
    bool is_remote(int seat) const { return mode == ONLINE && BoardConfig::is_seat(seat) && seat != local_seat; }
    /// True for people's seats in a match against the computer, and for this device's own seat online.
    bool is_local_player(int seat) const;
    /// True if a person plays the seat on this device. On a shared device, that applies to all people.
    bool is_played_here(int seat) const { return !is_ai(seat) && !is_remote(seat); }
    bool is_same_device_multiplayer() const;
    AiDifficulty difficulty_for(int seat) const;

    // What the match counts as
    bool is_freestyle_selected() const { return FreestyleVariant::is_known(freestyle_variant); }
    bool counts_for_local_profile(int seat) const;
    bool missions_count_this_match() const { return !spectating && mode == ONLINE; }
    OnlineMatchType::Kind current_online_match_type() const;
    /// True if moves may wait for the player's confirmation, provided that the player's settings ask for it.
    bool allows_move_validation() const;

    void end_spectating();

    // Seats handed to the computer during a match. When the match ends, restore_seat_handoffs() restores them all.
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
    Seats _profile_excluded_seats; ///< seats that were handed to the computer, even if reclaimed since
};
