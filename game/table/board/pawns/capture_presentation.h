#pragma once
#include "game/table/board/board_tuning.h"
#include "game/table/board/pawns/pawn_figure.h"

/// The two animations of a captured pawn: it is squashed and sinks into the board where it was hit, then emerges in its
/// captor's prison.
struct CapturePresentation {
    /// How long the capturing move waits, and how long the animation goes on after that.
    static double blocking_duration(const BoardTuning& tuning);
    static double trailing_duration(const BoardTuning& tuning);
    static double total_duration(const BoardTuning& tuning)
    {
        return blocking_duration(tuning) + trailing_duration(tuning);
    }

    /// Leaves the victim hidden below the board. The caller then moves it to where it emerges.
    static Tween build_sink(PawnFigure& victim, const BoardTuning& tuning);
    static Tween build_emerge(PawnFigure& victim, const BoardTuning& tuning);
};
