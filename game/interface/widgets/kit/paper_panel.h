#pragma once
#include "engine/ui/widgets/panel.h"
#include "game/interface/theme/game_theme.h"

/// White paper with dark text and icons, for something that waits for the player. Use only one kind of paper on a
/// screen.
class PaperPanel : public PanelBox {
public:
    PaperPanel() : PanelBox("Paper") { set_theme(on_paper()); }
};
