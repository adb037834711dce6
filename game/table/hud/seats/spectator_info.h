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
    /// On narrow screens it has a line of its own above the buttons; gives its height there, else nothing.
    float line_height() const;

    Signal<> quit_requested;

private:
    void ready() override;
    void _show_count(int count);
    void _make_way();
    bool _is_folded() const;
    void _fold(bool is_folded);

    Row& _row;
    Label& _label;
    Button& _quit;
};
