#pragma once
#include "game/table/board/board_tuning.h"
#include "game/table/board/pawns/pawn_figure.h"

/// The two halves of what happens to a captured pawn: it is squashed and sinks into the board where it was hit, then
/// comes up where it is held.
struct CapturePresentation {
    /// How long the move that captured waits, and what follows by itself.
    static double blocking_duration(const BoardTuning& tuning);
    static double trailing_duration(const BoardTuning& tuning);
    static double total_duration(const BoardTuning& tuning)
    {
        return blocking_duration(tuning) + trailing_duration(tuning);
    }

    /// Ends hidden below the board; whoever plays it then moves the victim to where it comes up.
    static Tween build_sink(PawnFigure& victim, const BoardTuning& tuning);
    static Tween build_emerge(PawnFigure& victim, const BoardTuning& tuning);
};
