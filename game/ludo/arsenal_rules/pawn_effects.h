#pragma once
#include "engine/base/json.h"
#include "game/ludo/rules/move_modifiers.h"
#include "game/ludo/rules/pawn.h"

/// The effects of items on single pawns, which change how the rules let these pawns move.
class PawnEffects : public MoveModifiers {
public:
    /// Absorbs one attack by an item, but no capture by a pawn. Lasts until the end of its owner's next turn.
    struct Shield {
        int pawn_id = -1;
        int owner = -1;
        int activated_serial = 0; ///< the `turn_serial` of the session when the item was used
    };
    /// The pawn moves backwards until its owner's turn ends.
    struct Reverse {
        int pawn_id = -1;
        int owner = -1;
        int serial = 0; ///< like `activated_serial`
    };
    struct Freeze {
        int pawn_id = -1;
        int owner = -1; ///< the seat of the pawn
        int owner_turns_left = 0; ///< ends of the owner's turns until the pawn can move again
    };

    // At most one of each kind for a pawn, in the order in which they were added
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
    /// If it is the owner's turn (`current_seat`), the pawn also misses the owner's next turn.
    void freeze(int pawn_id, int owner, int current_seat);
    /// Returns true if the pawn had a shield, which is then used up.
    bool absorb(int pawn_id);

    // Both functions return events for the effects that have ended
    Json on_turn_end(int seat, int serial);
    /// Ends the freezes of pawns that have left the ring and, without an event, the shields of hostages.
    Json prune_captured(const PawnList& all_pawns);
    void clear_seat(int seat);

    Json to_dict() const;
    void load_dict(const Json& effects);
};
