#pragma once
#include "engine/world/mesh_instance.h"
#include "game/ludo/rules/few.h"

class PawnController;
class PawnFigure;

/// Marks selectable pawns with a halo and a pulse, and the selected pawn with a ring.
class OfferMarks {
public:
    explicit OfferMarks(PawnController& pawns) : _pawns(pawns) { }

    void start_pulse(int pawn_id);
    void stop_pulse(int pawn_id);
    /// Makes the pawn's halo fainter, so that the selected pawn and its landings stand out.
    void set_dimmed(int pawn_id, bool is_dimmed);
    void show_ring(int pawn_id);
    void hide_ring();

private:
    PawnController& _pawns;
    Weak<MeshInstance> _ring;
    Tween _ring_motion;
};
