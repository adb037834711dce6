#pragma once
#include "engine/world/node3d.h"

/// The emote of the winner's pawn. Implemented by the emotes module; without it, the pawn only lands and turns.
class VictoryEmotes {
public:
    /// Plays the seat's emote with the figure inside `pawn`, which is 0.7 high and stands at the origin. The emote
    /// removes itself afterwards.
    virtual void play_victory_emote(int seat, Node3D& pawn) = 0;

protected:
    ~VictoryEmotes() = default;
};
