#pragma once
#include "engine/ui/control.h"

/// A placeholder for a screen that the game doesn't have yet.
class ComingSoonScreen : public Control {
public:
    static constexpr std::string_view SCENE = "scenes/ui/coming_soon_screen";

    /// `title_text` says what the screen will be.
    explicit ComingSoonScreen(std::string title_text = "Bientôt disponible");
};
