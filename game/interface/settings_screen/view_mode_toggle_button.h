#pragma once
#include "game/interface/widgets/kit/icon_button.h"

/// Shows the board from above, or in space.
class ViewModeToggleButton : public IconButton {
public:
    ViewModeToggleButton();
    /// "2d" or "3d"
    std::string get_visual_state() const { return is_on() ? "2d" : "3d"; }

private:
    void ready() override;
    void _refresh();
};
