#pragma once
#include "engine/ui/widgets/panel.h"
#include "game/interface/theme/game_theme.h"

/// White paper for what waits for this very player, with letters and signs of ink. One kind of paper on a screen.
class PaperPanel : public PanelBox {
public:
    PaperPanel() : PanelBox("Paper") { set_theme(on_paper()); }
};
