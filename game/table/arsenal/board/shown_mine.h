#pragma once
#include "game/table/variant_marks/mine_figure.h"

/// A mine that the player may see. Dots in front of it show how many cycles it will stay.
class ShownMine : public MineFigure {
public:
    ShownMine(int ring_index, int owner, int lifetime_cycles);
    void set_cycles_left(int cycles);

    const int ring_index;
    const int owner;
    /// When the match removed the mine, in seconds of the view's animation; -1 if the mine still exists. A removed mine
    /// stays visible until the board has shown what became of it.
    double pending_since = -1;

private:
    int _dot_count;
    MeshInstance& _dots;
};
