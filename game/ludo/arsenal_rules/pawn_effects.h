#pragma once
#include "engine/base/json.h"
#include "game/ludo/rules/move_modifiers.h"
#include "game/ludo/rules/pawn.h"

/// What items have done to single pawns. The rules ask it how each pawn may move.
class PawnEffects : public MoveModifiers {
public:
    /// Takes one blow; gone at the end of its owner's next turn.
    struct Shield {
        int pawn_id = -1;
        int owner = -1;
        int activated_serial = 0; ///< the turn in which it was put on
    };
    /// Moves backwards until its owner's turn ends.
    struct Reverse {
        int pawn_id = -1;
        int owner = -1;
        int serial = 0;
    };
    struct Freeze {
        int pawn_id = -1;
        int owner = -1; ///< whose pawn it is
        int owner_turns_left = 0; ///< that have to end before it thaws
    };

    // At most one of each for a pawn, in the order in which they came
    Few<Shield, 16> shields;
    Few<Reverse, 16> reversed;
    Few<Freeze, 16> frozen;

    int direction_for(const Pawn& pawn) const override;
    std::string_view move_block_reason(const Pawn& pawn) const override;

    bool has_shield(int pawn_id) const;
    bool is_reversed(int pawn_id) const;
    bool is_frozen(int pawn_id) const;
    void add_shield(int pawn_id, int owner, int serial);
    void add_reverse(int pawn_id, int owner, int serial);
    /// `current_seat`: whose turn it is. In its own turn the pawn misses the next one, too.
    void freeze(int pawn_id, int owner, int current_seat);
    /// True when a shield was spent on the blow.
    bool absorb(int pawn_id);

    // Both return events of what has ended.
    Json on_turn_end(int seat, int serial);
    Json prune_captured(const PawnList& all_pawns);
    void clear_seat(int seat);

    Json to_dict() const;
    void load_dict(const Json& effects);
};
