#pragma once
#include "engine/scene/node.h"
#include "game/interface/settings/pawn_motion_style.h"
#include <map>

/// How the pawns of each seat move: by the local player's settings, or as the other players of an online match have
/// announced.
class PawnMotionStyles : public Node {
public:
    PawnMotionStyle for_seat(int seat) const;

    // As announced by the other players
    void clear_remote() { _remote.clear(); }
    void set_remote(int seat, const PawnMotionStyle& style);
    /// Returns the default style if the seat's player hasn't announced any.
    PawnMotionStyle get_remote(int seat) const;

private:
    std::map<int, PawnMotionStyle> _remote;
};
