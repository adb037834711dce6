#pragma once
#include "game/interface/widgets/kit/icon_button.h"

/// Switches between the 3D view of the board and the view from above.
class ViewModeToggleButton : public IconButton {
public:
    ViewModeToggleButton();
    /// "2d" or "3d"
    std::string get_visual_state() const { return is_on() ? "2d" : "3d"; }

private:
    void ready() override;
    void _refresh();
};
