#pragma once
#include "engine/base/object.h"
#include "game/ludo/match/game_setup.h"
#include "game/ludo/rules/move_result.h"

class GameEvents;

/// Counts captures, losses and other events of each seat during a match, and afterwards selects the highlights. Moves
/// that were taken back don't count.
class MatchHighlights : public Object {
public:
    static constexpr int MAX_CARDS = 3;
    static constexpr int COMEBACK_MIN_LOSSES = 3, MIN_BARRIERS = 2, MIN_HITS_TAKEN = 2;

    /// Starts counting. Each match starts at 0.
    void attach(GameEvents& events);
    void reset() { _tallies = {}; }

    // Invalid seats are ignored
    void record_capture(int victim_seat, int captor_seat);
    /// A pawn has come out through an enemy barrier and captured that many pawns.
    void record_door(int seat, int victims);
    void record_barriers(int seat, int created);

    int captures(int seat) const { return _tally(seat).captures; }
    int losses(int seat) const { return _tally(seat).losses; }
    int barriers(int seat) const { return _tally(seat).barriers; }
    int doors(int seat) const { return _tally(seat).doors; }
    bool is_comeback(int seat, bool won) const { return won && losses(seat) >= COMEBACK_MIN_LOSSES; }
    bool has_rare(int seat) const { return doors(seat) > 0; }
    static std::string_view capture_heat_label(int captures);

    /// In order of importance, which decides what is left out.
    enum Kind { COMEBACK, RARE, HEAT, BARRIERS, HITS_TAKEN };
    struct Card {
        Kind id;
        std::string title, value, caption; ///< in the player's language
        bool rare = false;
    };
    /// Returns the highlights in the order in which they are shown: the most important last.
    std::vector<Card> moments_for(int seat, bool won) const;

private:
    struct Tally {
        int captures = 0, losses = 0, doors = 0, barriers = 0;
        int most_at_door = 0; ///< the most pawns captured by coming out through one barrier
    };
    void _on_move_validated(const Pawn& pawn, int value, const MoveResult& result);
    Tally _tally(int seat) const { return BoardConfig::is_seat(seat) ? _tallies[std::size_t(seat)] : Tally(); }

    std::array<Tally, BoardConfig::PLAYER_COUNT> _tallies;
};
