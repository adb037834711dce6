#pragma once
#include <string_view>

struct Pawn;

/// Lets a variant change how single pawns move. This base class changes nothing.
class MoveModifiers {
public:
    static constexpr int FORWARD = 1;
    static constexpr int REVERSE = -1;

    virtual ~MoveModifiers() = default;
    /// Only called for pawns on the ring.
    virtual int direction_for(const Pawn&) const { return FORWARD; }
    /// Returns why the pawn may not move, or an empty text. The text must outlive all move results that contain it.
    virtual std::string_view move_block_reason(const Pawn&) const { return {}; }
};
