#pragma once
#include "server/events/event_scores.h"

/// A tournament that a player organises.
struct Tournament {
    static constexpr char ARENA[] = "ARENA", ELIMINATION[] = "ELIMINATION", SWISS[] = "SWISS";
    /// OPEN before the beginning, RUNNING until the podium is known, and OVER after that. The last two have no podium.
    enum State { OPEN, RUNNING, OVER, CANCELLED, WITHDRAWN };

    std::string id, code; ///< players join by the code
    std::string organizer_id; ///< "" after the organiser's account was deleted
    std::string name, description, theme_color;
    std::string format = ARENA;
    bool is_public = false;
    int party_size = 2; ///< players in each match
    int max_players = 32;
    int entry_fee = 0; ///< in coins
    int round_minutes = 30;
    std::int64_t starts_at = 0, ends_at = 0; ///< Unix seconds

    // The course of the tournament
    std::int64_t next_at = 0; ///< when it begins, when the current round ends, or when everything is over
    State state = OPEN;
    int round = 0, rounds = 0; ///< the current round, and how many there are; 0 in an arena
    std::string reason = {}; ///< why the operator has withdrawn it
    int pot = 0; ///< the sum of all entry fees
    std::string refund = {}; ///< why the fees were given back: "cancelled", "delisted" or "too_few"
    int qualified = -1; ///< players who have really taken part, without newcomers; -1 until it is over
    int same_phone = 0; ///< players who weren't counted, as another one has the same phone

    /// True if players meet in pairs, round by round.
    bool has_rounds() const { return format != ARENA; }
    bool is_over() const { return state >= OVER; }
    /// How matches count in this tournament.
    EventScoring scoring() const;

    static constexpr int CHECK_IN_SECONDS = 15 * 60; ///< before the start, if there are rounds
    static constexpr int MIN_QUALIFIED = 4; ///< if fewer have really taken part, the entry fees are given back
    static constexpr int RAKE_PERCENT = 10; ///< the game's part of the pot
    /// What the first three get from the pot, after the game's part. Rounding loses no coin.
    std::array<int, 3> prizes() const;
};
