#pragma once
#include "engine/ui/containers.h"
#include "engine/ui/widgets/panel.h"

class Button;
class Label;

/// Tells spectators whose match they watch, with a button to leave it, and players how many spectators they have.
class SpectatorInfo : public PanelBox {
public:
    SpectatorInfo();
    /// Call if this device only watches.
    void watch();
    /// Places the panel below `top`, where the seats' plates end: beside the board, or above it in portrait. On tablets
    /// of 4:3 in landscape, the spectators' button is in the lower corner instead.
    void stand_below(float top);
    /// On narrow screens, the panel has a line of its own above the buttons. Returns its height, or 0 on other screens.
    float line_height() const;

    Signal<> quit_requested;

private:
    void ready() override;
    void language_change() override;
    void _show_count(int count);
    void _hide_behind_chat();
    bool _has_own_line() const;
    void _set_small(bool is_small);

    Row& _row;
    Label& _label;
    Button& _quit;
    int _count = 0; ///< of spectators
};
