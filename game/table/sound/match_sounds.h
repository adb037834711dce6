/*
 * Turns match events into sound effects; a counter of consecutive steps by the same pawn makes the
 * pitch climb up to a limit.
 */
#pragma once
#include "engine/scene/node.h"
#include "game/ludo/match/turns/shown_pawn.h"

class AudioManager;

/// Plays the sounds of a match.
class MatchSounds : public Node {
public:
    explicit MatchSounds(AudioManager& audio) : _audio(audio) { }

private:
    void ready() override;
    void _first_has_finished(int seat);
    void _turn_was_busted();
    void _pawn_steps(const ShownPawn& pawn);

    AudioManager& _audio;
    int _stepping_pawn = -1;
    int _steps = 0;
};
