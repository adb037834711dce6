#pragma once
#include "server/events/event_scores.h"

/// A tournament that a player has founded.
struct Tournament {
    static constexpr char ARENA[] = "ARENA", ELIMINATION[] = "ELIMINATION", SWISS[] = "SWISS";
    /// Before its beginning, until its podium stands, and after; or without one.
    enum State { OPEN, RUNNING, OVER, CANCELLED, WITHDRAWN };

    std::string id, code; ///< the code leads others there
    std::string organizer_id; ///< "" once his account is deleted
    std::string name, description, theme_color;
    std::string format = ARENA;
    bool is_public = false;
    int party_size = 2, max_players = 32;
    int entry_fee = 0;
    int round_minutes = 30;
    std::int64_t starts_at = 0, ends_at = 0; ///< Unix seconds

    // What becomes of it
    std::int64_t next_at = 0; ///< when it begins, when its round ends, or when all is over
    State state = OPEN;
    int round = 0, rounds = 0; ///< the present one, and how many there are; 0 in an arena
    std::string reason = {}; ///< why staff has withdrawn it
    int pot = 0; ///< what was paid for coming in
    std::string refund = {}; ///< why all was given back: "cancelled", "delisted" or "too_few"
    int qualified = -1; ///< players who have really taken part, without newcomers; -1 until it is over
    int same_phone = 0; ///< how many of them aren't counted

    /// By rounds in which players meet by twos.
    bool has_rounds() const { return format != ARENA; }
    bool is_over() const { return state >= OVER; }
    /// By what matches count in it.
    EventScoring scoring() const;

    static constexpr int CHECK_IN_SECONDS = 15 * 60, MIN_QUALIFIED = 4, RAKE_PERCENT = 10;
    /// What the first three get of the pot, less the game's part. Not a coin is lost.
    std::array<int, 3> prizes() const;
};
