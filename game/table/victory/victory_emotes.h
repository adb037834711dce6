#pragma once
#include "engine/world/node3d.h"

/// What a pawn shows when its seat has won. Provided by the room for emotes; without it pawns only land and turn.
class VictoryEmotes {
public:
    /// Plays what that seat has chosen below `pawn`, which stands 0.7 high on the origin, and takes it away afterwards.
    virtual void play_victory_emote(int seat, Node3D& pawn) = 0;

protected:
    ~VictoryEmotes() = default;
};
