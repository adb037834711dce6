#pragma once
#include "engine/ui/control.h"

/// Stands for a screen that the game does not have yet.
class ComingSoonScreen : public Control {
public:
    static constexpr std::string_view SCENE = "scenes/ui/coming_soon_screen";

    /// `title_text`: what will be here.
    explicit ComingSoonScreen(std::string title_text = "Bientôt disponible");
};
