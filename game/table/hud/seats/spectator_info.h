#pragma once
#include "engine/ui/containers.h"
#include "engine/ui/widgets/panel.h"

class Button;
class Label;

/// Whose match a spectator watches, with the way out; a player reads how many watch him.
class SpectatorInfo : public PanelBox {
public:
    SpectatorInfo();
    /// This device only watches.
    void watch();
    /// Beside the board, or above it on an upright screen.
    void stand_below(float top);

    Signal<> quit_requested;

private:
    void ready() override;
    void _show_count(int count);
    void _fold(bool is_folded);

    Row& _row;
    Label& _label;
    Button& _quit;
};
