#pragma once
#include <string_view>

struct Pawn;

/// How a variant changes the moves of single pawns. This one changes nothing.
class MoveModifiers {
public:
    static constexpr int FORWARD = 1;
    static constexpr int REVERSE = -1;

    virtual ~MoveModifiers() = default;
    /// Asked for pawns on the ring only.
    virtual int direction_for(const Pawn&) const { return FORWARD; }
    /// Why the pawn may not move at all; empty when it may. The text must outlive the move results that carry it.
    virtual std::string_view move_block_reason(const Pawn&) const { return {}; }
};
